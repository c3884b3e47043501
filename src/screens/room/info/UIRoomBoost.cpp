/*
 * Shows a room's boosts and sells new ones. UpdateBoosts recounts twice a second while the view is
 * displayed, because the bar shrinks with the clock and not on a signal; a press builds a menu,
 * whose buttons lead to BoostRoom. The provider has to be bound before SetUpUI or a press, which
 * use it without a test.
 */
#include "screens/room/info/UIRoomBoost.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Shop.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/PlaySound.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/room/info.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/RoomBoost.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "shop/CanPay.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UICountdownLabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomBoost, UIView)

void UIRoomBoost::Bind() {
  BindPress(*this, [this] { OnBoostPress(); });
}

void UIRoomBoost::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_provider) WhileDisplayed(Schedule([this] { UpdateBoosts(); }, {.every = 0.5}));
}

void UIRoomBoost::SetUpUI() {
  SetDisplay(_provider->CanBoostRoom());
  UpdateBoosts();
}

void UIRoomBoost::UpdateBoosts() {
  if (!_provider) return;
  const auto boosts = _provider->Room()->Boosts();
  uint32_t count = 0;
  // Boosts of 1 and 10 make the label read 11x.
  for (auto& boost : boosts) count += boost->Amount;
  EnableInClassList("room-boost__live", !boosts.empty());
  _boostRoomLabel->SetDisplay(!boosts.empty());
  _progress->SetDisplay(!boosts.empty());
  if (boosts.empty()) return _label->SetText(Strings::boost_room);
  _label->SetPrelocalizedText(LocalizedValue(count).Value + "x");
  // Only the first boost drives the bar; the others count in the number alone.
  const std::chrono::duration<float> left = boosts.front()->EndsAt - Clock::Current().UtcNow();
  // 90 s left of a Duration of 120 gives 0.75, a bar of 75%. A Duration of 0 counts as 1 to avoid
  // dividing by zero, and the clamp below holds a boost past its end at 0%.
  const float part = left.count() / float(std::max(boosts.front()->Duration, 1u));
  _progress->Style().SetWidth(Engine::Length::Percent(100 * std::clamp(part, 0.0f, 1.0f)));
}

void UIRoomBoost::OnBoostPress() {
  using Menu = UIGenericMenu;
  const auto boosts = _provider->Room()->Boosts();
  const bool isBoosted = !boosts.empty();
  auto content = Engine::Make<Engine::VisualElement>();
  content->Add(Engine::Make<UILabel>(isBoosted ? Strings::room_boost_info_again : Strings::room_boost_message));
  if (isBoosted) {
    auto timeLeft = Engine::Make<UICountdownLabel>();
    // OnEnd takes a plain pointer: a Ref held in the label's own callback would keep the label
    // alive.
    timeLeft->Start({.End = boosts.front()->EndsAt, .Text = [](int seconds) {
      return Strings::room_boosted_time_remaining.Format(LocalizedValue::HoursMinutesSeconds(seconds));
    }, .OnEnd = [label = timeLeft.get()] { label->SetDisplay(false); }});  // it can still be boosted
    content->Add(timeLeft);
  }
  auto boost = [this](uint32_t amount) {
    return Menu::Button::Cost(Menu::ButtonType::Live25, Strings::room_boost_action.Format(amount),
                              {CurrencyCost::CurrencyType::RoomBoostTokens, int32_t(amount)},
                              WhileThere(*this, [this, amount] { BoostRoom(amount); }));
  };
  Menu::Open({.Title = isBoosted ? Strings::room_boosted_title : Strings::room_boost_title,
              .Icon = Menu::IconType::RoomBoost,
              .Content = content,
              .Buttons = {boost(1), boost(10), Menu::Button::Cancel()}},
             {.WalletConfig = std::make_shared<WalletConfig>(WalletConfig::RoomBoostTokens())});
}

void UIRoomBoost::BoostRoom(uint32_t amount) {
  if (!CanPayOrOffer({CurrencyCost::CurrencyType::RoomBoostTokens, int32_t(amount)})) return;
  // The address is read before the task starts, so the request names the room that was shown at
  // the press. Sound and refresh come only once the request has succeeded.
  RunAsync([address = _provider->Room()->Info()->Address, amount](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<RoomManager>().BoostRoomAsync(address, amount);
    PlaySound("shop/Coin");
    Signal::Dispatch(Signals::RefreshDirectory());  // where the room stands at the top now
  }, {.modal = false});
}

}  // namespace Vaziza::UI
