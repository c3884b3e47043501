/*
 * Fades in a bar with a close button, a more button and a wallet as a sheet is drawn up. SetUp
 * stores contents and callbacks, and SetProgress turns the sheet's position into opacity, offset
 * and visibility. SetUp applies the last position again, so new contents show correctly on a sheet
 * that is already up.
 */
#include "screens/items/UIItemInfoExpandedTopBar.h"

#include "ui/VisualElementExtensions.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoExpandedTopBar, UIView)

void UIItemInfoExpandedTopBar::Bind() {
  BindPress(*_background, [] {}, {.effect = PressEffect::NONE, .sound = false});  // the sheet lies below
  // The callback is looked up at the press, so a later SetUp takes effect without binding again.
  BindPress(*_closeButton, [this] { _configuration.OnClose(); });
  BindPress(*_moreButton, [this] { _configuration.OnMore(_moreButton.Get()); });
  SetProgress(0);
}

void UIItemInfoExpandedTopBar::SetUp(Configuration configuration) {
  _configuration = std::move(configuration);
  _wallet->SetCurrencies(_configuration.Wallet);
  SetRarityClass(*this, _configuration.Rarity);
  SetProgress(_progress);
}

void UIItemInfoExpandedTopBar::SetProgress(float progress) {
  _progress = progress;
  // Progress 0.9 gives 0, 0.95 gives 0.5 and 1 gives 1, so the parts sit 20, 10 and 0 units below
  // their place. The background follows progress itself and appears earlier.
  const float shown = std::clamp((progress - 0.9f) * 10, 0.0f, 1.0f);  // on the last tenth of the way
  _background->Style().SetOpacity(progress);
  const std::pair<VisualElement*, bool> parts[] = {
      {&*_closeButton, true}, {&*_moreButton, _configuration.HasMoreButton}, {&*_wallet, !_configuration.Wallet.empty()}};
  for (auto [part, isThere] : parts) {
    part->Style().SetTranslate(Engine::Translate{0, 20 * (1 - shown)});
    part->Style().SetOpacity(shown);
    part->SetDisplay(isThere && shown > 0.01f);
  }
  SetDisplay(progress >= 0.01f);
}

}  // namespace Vaziza::UI
