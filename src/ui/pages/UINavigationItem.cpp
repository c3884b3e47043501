#include "ui/pages/UINavigationItem.h"

#include "ui/UIView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

void UINavigationItem::SetTitle(std::string text) {
  _title = std::move(text);
  auto label = Engine::Make<UILabel>();
  label->SetEmojiPrelocalizedText(_title, {.isTrusted = true});
  label->SetAutoSizingFontSize(20);  // and smaller before it is cut: buttons beside it may be long
  label->SetMinFontSize(14);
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
