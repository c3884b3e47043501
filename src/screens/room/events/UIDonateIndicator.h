#pragma once
#include "core/signals/Types.h"
#include "events/DonateOrder.h"
#include "ui/UIView.h"

namespace Vaziza::Engine {
class ParticleSystem;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;

// Over a bot: what it asks for, how much of that the user has, and how good the bargain is. Enough of it glows.
class UIDonateIndicator final : public UIView {
  VIEW(UIDonateIndicator)

 public:
  using Order = Ref<const Events::DonateOrder>;
  static void Show(VirtualWorld::Avatar2D& bot, Order order, Events::DonateTrack track);
  void SetUp(Engine::Handle<VirtualWorld::Avatar2D> bot, Order order, Events::DonateTrack track);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Open();
  void UpdateAmount();
  void ShowHearts();
  void SetReady(bool ready);
  Engine::Handle<Engine::ParticleSystem> Sparkle(const std::string& effect) const;
  void StopSparkling();
  void Confirm(std::function<void()> onDone);

  BIND(UIImage, _backGlow);
  BIND(UIImage, _remoteImage);
  BIND(UILabel, _progressLabel);
  BIND(VisualElement, _heartsContainer);
  BIND(UILabel, _timerLabel);
  Engine::Handle<VirtualWorld::Avatar2D> _bot;
  Order _order;
  Events::DonateTrack _track{};
  bool _isReady = false;
  Engine::Handle<Engine::ParticleSystem> _sparkles;
  Connection _confirmed;  // what has to follow, even if the sign goes first
  Connection _timer;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
