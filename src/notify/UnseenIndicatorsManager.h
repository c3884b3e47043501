#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "net/Changes.h"
#include "net/ISession.h"
#include "social/UnseenIndicators.h"

namespace Vaziza::Indicators {

// Asks the servers when a session begins, and keeps count from then on.
class UnseenIndicatorsManager final : public ModuleOf<UnseenIndicatorsManager, IUnseenIndicatorsManager> {
 public:
  const UnseenIndicators& Unseen() const override { return _indicators; }
  void Update(const std::function<void(UnseenIndicators&)>& change) override;
  void SeeShopItem(ShopTab tab, std::string id) override;
  // These the device keeps: the next reset makes them new again.
  void LuckyWheelViewed();
  void DailyGiftsViewed();
  void ReferralsViewed();
  Task<> FetchUnseenIndicatorsAsync();

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { OnSessionEnd(); }

 private:
  template <class S>
  void UpdateOn(std::function<void(UnseenIndicators&, const S&)> change) {
    ListenWhileLoaded<S>([this, change = std::move(change)](const S& signal) {
      Update([&](UnseenIndicators& unseen) { change(unseen, signal); });
    });
  }
  void Fetch();
  void OnSessionEnd();
  Task<> SendSeenItems();

  INJECT(ISession, _session);
  UnseenIndicators _indicators;
  int _updates = 0;
  UnseenIndicatorsProperty _changed{};  // to be announced in the next frame
  std::vector<std::pair<ShopTab, std::string>> _seenItems;
  Newest _fetching;
  bool _isNewSession = false;  // whose inventory is still to come
  CallsDebouncer _sending{5};
  Changes _changes;
};

bool HadDailyReset(Clock::Utc lastVisited, int resetHour);  // of the day in UTC

}  // namespace Vaziza::Indicators
