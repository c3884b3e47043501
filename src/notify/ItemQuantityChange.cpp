/*
 * Builds two banners: one that runs an item's count from what the user owns to what the change
 * makes of it, and one that shows the wallet. The banners only hold functions for these parts. The
 * number's view is made when such a function is called, and Run then starts a tween that sets its
 * text step by step.
 */
#include "core/tween/Tween.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "l10n/LocalizedString.h"
#include "notify/Banner.h"
#include "ui/UIView.h"
#include "ui/images/ItemImages.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace UI {

// A number that runs from one amount to another, so that one sees what has changed.
class UIItemQuantityChange : public UIView {
  VIEW(UIItemQuantityChange)

 public:
  void Run(int32_t from, int32_t to) {
    constexpr int32_t few = 10;
    _from = from;
    _to = to;
    SetShown(0);
    // Less than 10 apart takes one second, from 10 on two: 5 to 12 takes one, 5 to 15 two. The
    // difference is taken in 64 bits, as that of two int32_t may not fit into one.
    const float seconds = std::abs(int64_t(to) - from) < few ? 1 : 2;
    auto self = std::static_pointer_cast<UIItemQuantityChange>(Share());
    _running = TweenOf<&UIItemQuantityChange::Shown, &UIItemQuantityChange::SetShown>(self, 0, 1).Delay(0.7f).Duration(seconds).Play();
  }

 protected:
  void OnDispose() override { _running.Stop(false); }

 private:
  float Shown() const { return _shown; }
  void SetShown(float part) {  // of the way
    _shown = part;
    const double amount = _from + (double(_to) - _from) * part;
    // Rounded down, so that counting up reaches the last number only at the very end: halfway from
    // 5 to 8 is 6.5 and shows 6.
    _label->SetPrelocalizedText(LocalizedValue::Numeric(std::floor(amount)));
  }

  BIND(UILabel, _label);
  int32_t _from = 0, _to = 0;
  float _shown = 0;
  Tween _running;
};
VIEW_CLASS(UIItemQuantityChange, UIView)

}  // namespace UI

Ref<Banner> Banner::ItemQuantityChange(const GameItem& change) {
  auto banner = std::make_shared<Banner>();
  const auto* inventory = Module::TryGet<IInventoryManager>();
  // Counted when the banner is made, not when it is shown; without an inventory the number starts
  // at 0.
  const int32_t owned = inventory ? inventory->GetItemCount(change.Key()) : 0;
  banner->Kind = "ItemQuantityChangeBanner";
  banner->Title = change.DisplayName();
  banner->Parts[Position::Left] = {.Item = std::make_shared<GameItem>(change)};
  banner->OwnParts[Position::Right] = [owned, amount = change.Amount] {
    auto number = UI::UIView::Instantiate<UI::UIItemQuantityChange>();
    number->Run(owned, Saturate<int32_t>(int64_t(owned) + amount));
    return number;
  };
  return banner;
}

Ref<Banner> Banner::Wallet() {
  auto banner = std::make_shared<Banner>();
  banner->Kind = "WalletBanner";
  banner->OwnParts[Position::Left] = [] { return UI::UIWallet::Instantiate(UI::WalletConfig::Default()); };
  return banner;
}

}  // namespace Vaziza
