#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
struct Hint;
}

namespace UI {

class UIButton;
class UIImage;
class UILabel;

// A line that explains something, with an icon, and maybe a link or a button that dismisses it. Where it stands and
// when it goes is up to its owner.
class UIHint : public UIView {
  VIEW(UIHint)

 public:
  static Ref<UIHint> Instantiate(const Shop::Hint* hint);  // may be none
  static Ref<UIHint> Instantiate(std::optional<LocalizedString> text, std::string hintIconClass = {});
  static Ref<UIHint> Instantiate(LocalizedString text, LocalizedString linkText, std::function<void()> onLinkClick,
                                 std::string hintIconClass = {});

  void SetText(std::string text);
  void SetLink(LocalizedString text, std::function<void()> onClick);
  void SetDismissButton(bool show, std::function<void()> onClick);

  // In markup
  void SetKey(const std::string& key);
  void SetIconClass(std::string name) { _hintIconClass = std::move(name); }
  void SetShowDismiss(bool show) { _showDismissButton = show; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateUI();

  BIND(UILabel, _hintLabel);
  BIND(UILabel, _hintLink);
  BIND(UIImage, _hintIcon);
  BIND(VisualElement, _dismissContainer);
  BIND(UIButton, _dismissButton);
  std::string _hintText, _prelocalizedHintText, _hintIconClass, _hintIconUrl;
  std::optional<LocalizedString> _linkText;
  std::function<void()> _onLinkClick, _onDismissClick;
  bool _showDismissButton = false;
};

}  // namespace UI

}  // namespace Vaziza
