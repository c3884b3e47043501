/*
 * Keeps a record of a spin in the settings so that its rewards can still be shown after a lost
 * answer or an ended program. Begin writes the user, the machine, its spin count and the item
 * counts; End clears the record once the result is known. When the initial inventory arrives and a
 * record is still there, LookFor compares the counts and queues a reward view for the increase.
 */
#include "screens/gacha/LostSpins.h"

#include "app/UIApplication.h"
#include "base/Numbers.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/SettingsRecords.h"
#include "device/SettingsStore.h"
#include "items/IInventoryManager.h"
#include "net/InBackground.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "social/User.h"
#include "ui/rewards/UIRewardAnimation.h"

namespace Vaziza {

MODULE_CLASS(LostSpins)

namespace {

// Whose spin it was of which machine, how often it had been spun, and how many of each thing the user had.
constexpr Setting<TextMap> SpinUnderWay{"Vaziza.SpinUnderWay"};
// These keys share one map with the item ids that Begin adds, so none of them may equal an item's
// Id.
constexpr std::string_view UserField = "(user)", GachaField = "(gacha)", SpinsField = "(spins)";

std::vector<Ref<const GameItem>> AllThatMayCome(const Shop::Gacha& gacha) {
  std::vector<Ref<const GameItem>> all;
  std::unordered_set<std::string> seen;
  const auto add = [&](const Ref<const GameItem>& item) {
    // An item in several lists is taken once; otherwise LookFor would show its increase twice.
    if (!item->IsCurrency() && seen.insert(item->Id).second) all.push_back(item);
  };
  for (auto* rewards : {&gacha.Rewards, &gacha.SecretRewards}) {
    for (auto& reward : *rewards) add(reward.Item);
  }
  for (auto& item : gacha.KompuRewards) add(item);
  for (auto& reward : gacha.ProgressRewards) {
    for (auto& item : reward.Rewards) add(item);
  }
  if (gacha.LimitedTimeKompu) {
    for (auto& item : gacha.LimitedTimeKompu->Rewards) add(item);
  }
  return all;
}

int CountOf(const GameItem& item) {  // bound to the account or not
  const auto& inventory = Module::Get<IInventoryManager>();
  auto key = item.Key();
  const int count = inventory.GetItemCount(key);
  // The flag is part of the key, so the other kind takes a second lookup: 2 bound and 1 unbound
  // give 3.
  key.IsAccountBound = !key.IsAccountBound;
  return count + inventory.GetItemCount(key);
}

}  // namespace

Task<> LostSpins::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::InventoryUpdated>([this](auto& update) {
    if (!update.Initial || _isSpinning || SpinUnderWay.Get().empty()) return;
    Async::Run([this] { return InBackground("LostSpins.LookFor", LookFor()); });
  });
  co_return;
}

void LostSpins::Begin(const Shop::Gacha& gacha) {
  if (!User::Local()) return;
  TextMap before{{std::string(UserField), User::Local()->Id},
                 {std::string(GachaField), gacha.Id},
                 {std::string(SpinsField), fmt::to_string(gacha.TotalSpinCount)}};
  for (auto& item : AllThatMayCome(gacha)) before[item->Id] = fmt::to_string(CountOf(*item));
  SpinUnderWay.Set(before);
  SettingsStore::Current().Save();
  _isSpinning = true;
}

void LostSpins::End(bool isKnown) {
  _isSpinning = false;
  const auto* application = UIApplication::Instance();
  const bool isClosing = application && (application->IsEnding() || !UIApplication::IsLoaded());  // with all that is open
  // When the program closes the views itself, the rewards may not have been seen, so the record
  // stays even for a known result.
  if (isKnown && !isClosing) SpinUnderWay.Set({});
}

Task<> LostSpins::LookFor() {
  auto before = SpinUnderWay.Get();
  // Another user's record is left alone. Begin writes the three keys together, so reading them
  // with [] adds nothing to the copy, which is compared with the setting below.
  if (!User::Local() || before[std::string(UserField)] != User::Local()->Id) co_return;
  const auto gacha = co_await Module::Get<IGachaManager>().GetGachaAsync(before[std::string(GachaField)]);
  // A spin may have begun during the wait and written its own record, which must stay.
  if (_isSpinning || SpinUnderWay.Get() != before) co_return;
  if (gacha) Signal::Announce(Shop::GachaUpdated{gacha});
  std::vector<Ref<const GameItem>> won;
  if (gacha && gacha->TotalSpinCount > Parse<int>(before[std::string(SpinsField)]).value_or(0)) {
    for (auto& item : AllThatMayCome(*gacha)) {
      const auto known = before.find(item->Id);
      // An item without a recorded count is passed over. With 2 recorded and 3 now, one is shown.
      const int more = known == before.end() ? 0 : CountOf(*item) - Parse<int>(known->second).value_or(0);
      if (more > 0) won.push_back(item->WithAmount(more));
    }
  }
  Log::Info("LostSpins: of {} there are {} things that nobody has seen", before[std::string(GachaField)], won.size());
  if (won.empty()) co_return SpinUnderWay.Set({});
  // The record outlives the view until it is finished, and a newer one isn't cleared in its place.
  const auto show = UI::UIRewardAnimation::Instantiate(won, {.OnFinishedWithItems = [before](auto&) {
    if (SpinUnderWay.Get() == before) SpinUnderWay.Set({});
  }});
  ScheduleCommand(OpenModal{.View = show, .Animation = UI::PopupAnimation::FadeIn, .ShouldBeQueued = true});
}

}  // namespace Vaziza
