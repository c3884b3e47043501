/*
 * Fills a hint's label, icon, link and dismiss button from stored fields. The three Instantiate
 * overloads call one another and end in the one that takes a Shop::Hint. UpdateUI brings the
 * fields to the elements; the markup setters only store theirs, and OnDisplayBegin shows them
 * later.
 */
#include "ui/popups/UIHint.h"

#include "shop/Hint.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/texts/MarkupText.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHint, UIView, {"key", &UIHint::SetKey}, {"icon-class", &UIHint::SetIconClass},
           {"show-dismiss", &UIHint::SetShowDismiss})

Ref<UIHint> UIHint::Instantiate(const Shop::Hint* hint) {
  // Without a hint the view comes back with its fields unset, to be filled through the setters.
  auto view = UIView::Instantiate<UIHint>();
  if (!hint) return view;
  if (hint->Text) view->_hintText = *hint->Text;
  view->_prelocalizedHintText = hint->PrelocalizedText;
  view->_hintIconClass = hint->IconClass;
  view->_hintIconUrl = hint->IconUrl;
  view->UpdateUI();
  return view;
}

Ref<UIHint> UIHint::Instantiate(std::optional<LocalizedString> text, std::string hintIconClass) {
  const Shop::Hint hint{.Text = text, .IconClass = std::move(hintIconClass)};
  return Instantiate(&hint);
}

Ref<UIHint> UIHint::Instantiate(LocalizedString text, LocalizedString linkText, std::function<void()> onLinkClick,
                                std::string hintIconClass) {
  auto view = Instantiate(text, std::move(hintIconClass));
  view->SetLink(linkText, std::move(onLinkClick));
  return view;
}

void UIHint::Bind() {
  // Calling an empty std::function throws, so a missing action is skipped. The handlers read the
  // members at the press, so SetLink and SetDismissButton may replace the actions later.
  auto run = [](const std::function<void()>& action) {
    if (action) action();
  };
  BindPress(*_hintLink, [this, run] { run(_onLinkClick); });
  BindPress(*_dismissButton, [this, run] { run(_onDismissClick); }, {.effect = PressEffect::NONE});
  _hintLink->SetDisplay(false);
}

void UIHint::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  UpdateUI();
}

void UIHint::SetText(std::string text) {
  _hintText = std::move(text);
  UpdateUI();
}

void UIHint::SetLink(LocalizedString text, std::function<void()> onClick) {
  _linkText = text;
  _onLinkClick = std::move(onClick);
  UpdateUI();
}

void UIHint::SetDismissButton(bool show, std::function<void()> onClick) {
  _showDismissButton = show;
  _onDismissClick = std::move(onClick);
  UpdateUI();
}

// A key without a text leaves the former text in place.
void UIHint::SetKey(const std::string& key) {
  if (auto text = FindText(key)) _hintText = *text;
}

// Prelocalized text wins over _hintText, and an icon URL over an icon class. Empty fields are
// skipped, so clearing one does not clear what is already shown.
void UIHint::UpdateUI() {
  if (!_prelocalizedHintText.empty()) _hintLabel->SetSocialEmojiText(_prelocalizedHintText);
  else if (!_hintText.empty()) _hintLabel->SetPrelocalizedText(_hintText);
  if (!_hintIconUrl.empty()) {
    _hintIcon->Load(_hintIconUrl);
  } else if (!_hintIconClass.empty()) {
    // Drops the class of the previous icon, together with all others on the element.
    _hintIcon->ClearClassList();
    _hintIcon->AddToClassList(_hintIconClass);
  }
  if (_linkText) {
    _hintLink->SetDisplay(true);
    _hintLink->SetText(*_linkText);
  }
  _dismissContainer->SetDisplay(_showDismissButton);
}

}  // namespace Vaziza::UI
