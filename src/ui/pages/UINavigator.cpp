/*
 * Turns the one UINavigatorPage that a UINavigator holds into the bottom of a navigation stack and
 * pushes further pages onto it. Bind builds the stack and keeps its controller, so Push can't
 * place a page before that. The page type looks up its title by key and can have a close button.
 */
#include "ui/pages/UINavigator.h"

#include "engine/ui/StyleSheet.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

VIEW_CLASS(UINavigator, UIView)
VIEW_CLASS(UINavigatorPage, UINavigationView, {"title-global-key", &UINavigatorPage::SetTitleGlobalKey},
           {"close-button", &UINavigatorPage::SetCloseButton})

void UINavigator::OnCreated() {
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/pages/UINavigator.css"));
  _contentContainer->AddToClassList("ui-navigator");
  AddPhysical(_contentContainer);
}

void UINavigator::Bind() {
  // Bound again, it finds the stack's outer view here, not a page, and changes nothing.
  auto page = ChildCount() == 1 ? std::dynamic_pointer_cast<UINavigatorPage>(ElementAt(0)) : nullptr;
  if (!page) return;
  page->RemoveFromHierarchy();
  Add(UINavigationController::InstantiateView(page));
  _navigationController = UINavigationController::Get(page.get());
}

bool UINavigator::Push(const Ref<UIView>& view) {
  auto page = std::dynamic_pointer_cast<UINavigatorPage>(view);
  if (!page) page = view->Q<UINavigatorPage>();
  // True here only means that there was nothing to push.
  if (!page) return true;
  if (!_navigationController) return false;
  if (page != view) {
    // Only the inner page goes onto the stack, so it takes along the sheets of the view it leaves.
    for (auto& sheet : view->StyleSheets()) page->AddStyleSheet(sheet);
  }
  _navigationController->Push(page);
  return true;
}

void UINavigatorPage::OnCreated() {
  _contentContainer->AddToClassList("ui-navigator-page");
  AddPhysical(_contentContainer);
}

void UINavigatorPage::Bind() {
  if (_titleGlobalKey.empty()) return;
  auto* database = Localization::LocalizationManager::Database();
  LocalizedString title;
  // A key without a text is shown itself.
  SetPrelocalizedTitle(database && database->TryGetString(_titleGlobalKey, title) ? title.Format() : _titleGlobalKey);
}

void UINavigatorPage::SetCloseButton(bool enabled) {
  NavigationItem().SetLeft(
      enabled ? UINavigationController::MakeCloseButton([this] { ClosePopupOrNavigateBack(*this); }) : nullptr);
}

}  // namespace Vaziza::UI
