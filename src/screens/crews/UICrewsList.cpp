/*
 * Shows a searchable list of crews, with a button that leads to founding one. Bind wires up the
 * button, the search field and the signal for a new crew, but the provider that fills the list is
 * made only when the page is first displayed; later displays refresh it. The provider asks
 * CrewManager for crews, and pressing one of its cells pushes that crew's profile onto the page's
 * own navigation controller.
 */
#include "screens/crews/UICrewsList.h"

#include "device/Screen.h"
#include "l10n/strings/screens/crews.h"
#include "screens/crews/CrewCells.h"
#include "screens/crews/UICreateCrew.h"
#include "screens/crews/UICrewProfile.h"
#include "social/crews/CrewManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UINavigationController.h"
#include "ui/rewards/UICurrency.h"

namespace Vaziza::UI {

VIEW_CLASS(UICrewsList, UINavigationView)

// Short texts find what there is without one.
class CrewsProvider final : public UICollectionSearchProvider<Ref<const CrewProfile>> {
 public:
  explicit CrewsProvider(UICrewsList& page) : _page(page) {}

 private:
  Task<Result> SearchPageAsync(std::string text, PageRequest) override {
    auto* manager = CrewManager::Instance();
    if (!manager) co_return std::nullopt;
    // With "ab" the manager is asked for an empty text, with "abc" for the text itself. The
    // condition is evaluated before the move, so the length is still that of the full text. The
    // false says that no further page follows.
    co_return PrefetchResult(co_await manager->FindCrewsAsync(Utf16Length(text) < 3 ? "" : std::move(text)), false);
  }
  bool CanSearch(const std::string&) const override { return true; }
  std::string IdOf(const Ref<const CrewProfile>& profile) const override { return profile->Crew->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UICrewListCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    const auto& profile = Items()[size_t(index)];
    // The crew is captured by its own reference, since profile refers into Items(), which another
    // search may replace before the press.
    static_cast<UICrewListCell&>(cell).BindCrew(*profile, [this, crew = profile->Crew] {
      if (auto* stack = _page.NavigationController()) stack->Push(UICrewProfile::Instantiate(crew));
    });
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_found); }

  UICrewsList& _page;
};

void UICrewsList::Bind() {
  NavigationItem().SetTitle(Strings::create_or_join_crew);
  _price->SetCurrency({.Amount = CrewManager::CreationPrice});
  BindPress(*_createButton, [this] { NavigationController()->Push(UICreateCrew::Instantiate()); });
  _searchInput->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    // The field can change before the first display, when there is no provider yet.
    if (_provider) _provider->Search(change.newValue);
  }).Keep();
  _listening = Signal::AddListener<Signals::CrewCreated>([this](auto&) {  // on pages above this one, which go
    if (auto* stack = NavigationController()) stack->PopTo<UICrewsList>(false);
    // In landscape this page stays open after a crew is founded; otherwise it goes too.
    if (!Screen::IsLandscape()) ClosePopupOrNavigateBack(*this);
  });
}

void UICrewsList::OnDispose() {
  UINavigationView::OnDispose();
  // The listener captures this, so it must not outlast the page.
  _listening.Close();
}

// Whoever comes back from the page of a crew may have asked to join it.
void UICrewsList::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (_provider) return _provider->Refresh();
  _provider = std::make_shared<CrewsProvider>(*this);
  _cells->SetProvider(_provider);
}

}  // namespace Vaziza::UI
