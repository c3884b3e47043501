/*
 * Shows a text and an icon where a list has no items, with a button if one is added. Code gives
 * the text through Instantiate or Bind, which fill the label at once; markup gives a key, whose
 * text waits in _emptyMessage until display begins.
 */
#include "ui/lists/UIEmptyState.h"

#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/texts/MarkupText.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEmptyState, UIView, {"empty-message", &UIEmptyState::SetEmptyMessage})

Ref<UIEmptyState> UIEmptyState::Instantiate(LocalizedString text) {
  auto view = UIView::Instantiate<UIEmptyState>();
  view->Bind(text);
  return view;
}

void UIEmptyState::Bind(LocalizedString text, std::string_view imageClass) {
  _emptyMessage = text;
  UpdateImageClass(imageClass);
  _emptyLabel->SetPrelocalizedText(_emptyMessage);
}

void UIEmptyState::UpdateImageClass(std::string_view imageClass) {
  if (imageClass.empty()) imageClass = UssIconPrivate;
  // The field must still hold the old class here, or that class would stay on the image beside the
  // new one.
  _emptyImage->RemoveFromClassList(_emptyImageClass);
  _emptyImageClass = imageClass;
  _emptyImage->AddToClassList(_emptyImageClass);
}

void UIEmptyState::SetEmptyMessage(const std::string& key) {
  // An unknown key leaves the earlier message as it was.
  if (auto text = FindText(key)) _emptyMessage = *text;
}

void UIEmptyState::AddButton(LocalizedString text, std::function<void()> onPress) {
  auto button = Engine::Make<UIButton>(text);
  button->SetName("_emptyButton");
  button->AddToClassList("button-primary");
  BindPress(*button, std::move(onPress));
  Add(button);
  AddToClassList("has-button");
}

void UIEmptyState::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_emptyMessage.empty()) _emptyLabel->SetPrelocalizedText(_emptyMessage);
}

}  // namespace Vaziza::UI
