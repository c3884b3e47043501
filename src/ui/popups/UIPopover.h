#pragma once
#include "commands/UICommonNavigation.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// Shows a view beside an element, and points at it. A tap anywhere else closes it.
class UIPopover : public UIView {
  VIEW(UIPopover)

 public:
  // Without an origin the content stands in the middle.
  static void Open(Ref<UIView> content, Engine::VisualElement& parent, const Ref<Engine::VisualElement>& origin,
                   const UICommonNavigation& commonNavigation = {});
  static void Close(const Engine::VisualElement& element);  // the one around it
  static bool IsInPopover(const Engine::VisualElement& element) {
    return element.GetFirstAncestor<UIPopover>() != nullptr;
  }

 protected:
  void Bind() override;
  void OnDispose() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void Position();

  BIND(Engine::VisualElement, _contentOverlay);
  BIND(Engine::VisualElement, _contentContainer);
  BIND(Engine::VisualElement, _carrot);
  BIND(UIView, _content);
  Weak<Engine::VisualElement> _origin;
};

}  // namespace Vaziza::UI
