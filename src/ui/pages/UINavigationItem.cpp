#include "ui/pages/UINavigationItem.h"

#include "base/Text.h"
#include "ui/UIView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

void UINavigationItem::SetTitle(std::string text) {
  _title = std::move(text);
  auto label = Engine::Make<UILabel>();
  label->SetEmojiPrelocalizedText(_title, {.isTrusted = true});
  constexpr size_t Long = 22;  // characters that have room in large letters on a small telephone
  label->EnableInClassList("navigation-title--long", Utf16Length(_title) > Long);
  SetMiddle(label);
}

void UINavigationItem::Bind(Element& slot, Element element) {
  if (slot == element) return;
  slot = element;
  if (element) {
    // In the header it keeps the looks that it has in its page.
    if (auto* view = element->GetFirstAncestor<UIView>()) {
      for (auto& sheet : view->StyleSheets()) element->AddStyleSheet(sheet);
    }
    element->RemoveFromHierarchy();
  }
  Changed.Send();
}

void UINavigationItem::Dispose() {
  for (auto* slot : {&_left, &_middle, &_right}) {
    if (auto element = std::exchange(*slot, nullptr)) UIView::DisposeElement(*element);
  }
  OnBack = OnSwipeBack = nullptr;
  Changed.Send();
}

}  // namespace Vaziza::UI
