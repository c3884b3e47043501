/*
 * Builds a settings row in code, from a title label, a badge image and a style sheet. When the row
 * enters a panel or its geometry changes, it looks at its siblings again and sets or removes the
 * class "first".
 */
#include "ui/fields/UISettingElement.h"

#include "engine/ui/StyleSheet.h"
#include "ui/images/UIImage.h"
#include "ui/texts/MarkupText.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISettingElement, UIView, {"title", &UISettingElement::SetTitleAttribute})

void UISettingElement::OnCreated() {
  UIView::OnCreated();
  AddToClassList("setting-element");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/fields/UISettingElement.css"));
  _title = Engine::Make<UILabel>();
  _title->SetName("_title");
  Add(_title);
  auto badge = Engine::Make<UIImage>();
  badge->SetName("_badge");
  Add(badge);
  const auto mark = [this] { EnableInClassList("first", IsFirst()); };
  RegisterCallback<Engine::AttachToPanelEvent>(mark).Keep();
  RegisterCallback<Engine::GeometryChangedEvent>(mark).Keep();  // those above it come and go
}

void UISettingElement::SetTitle(std::string title) { _title->SetPrelocalizedText(std::move(title)); }

void UISettingElement::SetTitleAttribute(const std::string& title) {
  const auto text = FindText(title);
  SetTitle(text ? std::string(*text) : title);
}

// Of those that are seen in its group.
bool UISettingElement::IsFirst() const {
  const auto siblings = Parent()->Children();
  const int index = Parent()->IndexOf(this);
  auto isDisplayed = [](auto& sibling) { return sibling->IsDisplayed(); };
  // A row at index 0 counts as first even when it is hidden. One at index 2 is first only if it is
  // displayed itself and rows 0 and 1 are not. It needs a parent, whose children it asks.
  return index == 0 || (VisualElement::IsDisplayed() && std::ranges::none_of(siblings.first(index), isDisplayed));
}

}  // namespace Vaziza::UI
