/*
 * Builds a column of pressable rows in one container: the title, the item's preview, the custom
 * view, then the groups of buttons. SetUp appends in that order, and the adding methods put what
 * they get below what is there. A button's press runs its action and then closes the popup or goes
 * back, unless the action has already disposed of the button. Once displayed, the sheet has the
 * drawer around it look for the popup's background.
 */
#include "ui/popups/UIActionSheet.h"

#include <ranges>

#include "items/GameItem.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIActionSheet, UIView)
VIEW_CLASS(UIActionSheetItemPreviewCell, UIView)
VIEW_CLASS(UIActionSheetPerson, UIView)
VIEW_CLASS(UIActionSheetButton, UIView)

Ref<UIActionSheet> UIActionSheet::Instantiate(const Configuration& configuration) {
  auto sheet = UIView::Instantiate<UIActionSheet>();
  sheet->SetUp(configuration);
  return sheet;
}
Ref<UIActionSheet> UIActionSheet::Instantiate(std::vector<Button> buttons) {
  // One group without a title, item or custom view, so the sheet has no separators.
  return Instantiate({.Categories = {{std::move(buttons)}}});
}

void UIActionSheet::SetUp(const Configuration& configuration) {
  if (!configuration.Title.empty()) {
    auto title = Engine::Make<UILabel>();
    title->AddToClassList("action-sheet__title");
    title->SetPrelocalizedText(configuration.Title);
    _container->Add(title);
  }
  if (configuration.Item) {
    _container->Add(UIActionSheetItemPreviewCell::Instantiate(*configuration.Item));
    AddSeparator();
  }
  if (configuration.CustomView) {
    _container->Add(configuration.CustomView);
    AddSeparator();
  }
  // Empty groups go before separators are placed, so none stands beside a gap. Groups of 2, 0 and
  // 1 buttons give two buttons, a separator and one button.
  auto groups = configuration.Categories | std::views::filter([](auto& group) { return !group.Buttons.empty(); });
  for (auto group = groups.begin(); group != groups.end();) {
    auto& category = *group;
    // The increment is here, not in the loop's head: moving on also tells whether another filled
    // group follows. The category was taken before, so it is still the current one.
    AddCategory(category, ++group != groups.end());
  }
}

void UIActionSheet::AddCategory(const Category& category, bool addSeparator) {
  for (auto& button : category.Buttons) AddButton(button);
  if (addSeparator) AddSeparator();
}

void UIActionSheet::AddButton(const Button& button) { _container->Add(UIActionSheetButton::Instantiate(button)); }

void UIActionSheet::AddSeparator() {
  auto separator = Engine::Make<VisualElement>();
  separator->AddToClassList("action-sheet-separator");
  _container->Add(separator);
}

void UIActionSheet::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The drawer searches its ancestors for the popup, so this has to wait until the sheet stands in
  // one. Without a drawer there is nothing to update.
  if (auto* drawer = UIBottomSheet::TryGetDrawer(*this)) drawer->UpdatePopupBackgroundElement();
}

Ref<UIActionSheetItemPreviewCell> UIActionSheetItemPreviewCell::Instantiate(const GameItem& item) {
  auto cell = UIView::Instantiate<UIActionSheetItemPreviewCell>();
  SetRarityClass(*cell, item.Rarity);
  cell->_itemName->SetPrelocalizedText(item.DisplayName());
  LoadItemImage(*cell->_itemImage, item);
  return cell;
}

Ref<UIActionSheetPerson> UIActionSheetPerson::Instantiate(const Ref<User>& user) {
  return Instantiate(user, user->ShownName(), user->Handle());
}

Ref<UIActionSheetPerson> UIActionSheetPerson::Instantiate(const Ref<User>& user, std::string title, std::string about) {
  auto view = UIView::Instantiate<UIActionSheetPerson>();
  view->_figure->Load(user);
  view->_title->SetEmojiPrelocalizedText(std::move(title));
  view->_about->SetEmojiPrelocalizedText(std::move(about));
  return view;
}

Ref<UIActionSheetButton> UIActionSheetButton::Instantiate(const UIActionSheet::Button& button) {
  auto view = UIView::Instantiate<UIActionSheetButton>();
  view->SetUp(button);
  return view;
}

std::string_view UIActionSheetButton::ClassForButtonType(UIActionSheet::ButtonType type) {
  switch (type) {
    case UIActionSheet::ButtonType::Regular: return "action-sheet-button-regular";
    case UIActionSheet::ButtonType::Destructive: return "action-sheet-button-destructive";
  }
  // Both types return above; a number cast to the enum can still get here, and must not run off
  // the end.
  throw Error("An action sheet has no such type of button");
}

void UIActionSheetButton::SetUp(const UIActionSheet::Button& button) {
  // The press reads OnPress when it happens, so a callback set after SetUp is the one that runs.
  // With none, the press still closes the sheet.
  BindPress(*this, [this] {
    const auto self = Share();  // the action may close the sheet
    // Called through a copy: closing the sheet may lead to ForgetCallbacks, which empties OnPress
    // while the action is still running.
    if (auto onPress = OnPress) onPress();
    // If the action has disposed of the button, a second closing could take away what lies
    // beneath.
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  }, {.effect = PressEffect::Highlight});
  _titleLabel->SetPrelocalizedText(button.Title);
  _icon->SetDisplay(!button.Icon.empty());
  if (!button.Icon.empty()) _icon->AddToClassList(button.Icon);
  _rightArrow->SetDisplay(button.HasArrow);
  _valueLabel->SetDisplay(!button.Value.empty());
  _valueLabel->SetPrelocalizedText(button.Value);
  AddToClassList(ClassForButtonType(button.Type));
  // Setting the button up again replaces its costs; without this they would pile up.
  ClearAndDisposeChildren(*_currenciesContainer);
  for (auto& cost : button.Costs) {
    auto currency = Engine::Make<UICurrency>();
    currency->SetCurrency(cost);
    _currenciesContainer->Add(currency);
  }
  OnPress = button.Action;
}

void UIActionSheetButton::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The action may hold on to whatever it captured, even the sheet itself; this lets go of it.
  OnPress = nullptr;
}

}  // namespace Vaziza::UI
