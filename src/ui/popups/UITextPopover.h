#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// A bubble with a text, just above the top left corner of another element. It stays where it first was.
class UITextPopover : public UIView {
  VIEW(UITextPopover)

 public:
  static Ref<UITextPopover> Instantiate(LocalizedString text, const Ref<Engine::VisualElement>& anchor);
  void Setup(LocalizedString text, const Ref<Engine::VisualElement>& anchor);

 protected:
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void Place();

  BIND(UILabel, _textContainer);
  Weak<Engine::VisualElement> _anchor;
  Connection _anchorLayout;
};

}  // namespace Vaziza::UI
