/*
 * Lets newcomers dress the person they picked on the plaza, and then leads them on to the name.
 * The wardrobe's editor holds the outfit: it is filled from the person selected in the room, and
 * after each change its outfit is put on that person again. Tabs, pages, colours and the camera
 * all follow one page index, which is a place in one fixed table. At the end the outfit is copied
 * into the account that the flow carries, and the page for the name gets the same flow.
 */
#include "screens/start/UIPlazaRegistrationCloset.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ItemNames.h"
#include "analytics/RegistrationEvents.h"
#include "core/Async.h"
#include "core/WaitAtMost.h"
#include "items/ClothingItem.h"
#include "screens/closet/UIBodyModifiers.h"
#include "screens/closet/UIColorCells.h"
#include "screens/closet/UIItemCellList.h"
#include "screens/items/UIItemsTabBar.h"
#include "screens/start/PlazaScene.h"
#include "screens/start/UIPlazaRegistrationName.h"
#include "social/Registration.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UndoKeys.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/pages/UINavigationController.h"
#include "world2d/AvatarManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPlazaRegistrationCloset, UINavigationView)

namespace {

// The place in this array is the number of the tab and of the page alike, so labels, views,
// colours and camera change together when the order does. Index 2, for example, is HairFront
// everywhere.
constexpr std::array Pages{PageGroup::BodyModifiers, PageGroup::Skin,  PageGroup::HairFront,   PageGroup::Eyes,
                           PageGroup::FaceHair,      PageGroup::Nose,  PageGroup::Mouth,       PageGroup::Freckles,
                           PageGroup::Tops,          PageGroup::Bottoms, PageGroup::Accessories, PageGroup::Shoes};

// What is worn comes first, or it would lie there in other colours.
std::vector<Ref<ClothingItem>> FindClothes(std::vector<Ref<ClothingItem>> clothes) {
  // The keys of what is worn are known before the offers are looked through, and insert() says
  // true only for a key that is new. With A worn and A and B on offer, the worn A stays and only B
  // is added. An item that both the plaza and the creator offer is likewise taken once, from the
  // plaza.
  auto& avatars = Module::Get<VirtualWorld::AvatarManager>();
  std::unordered_set<ItemKey> known;
  for (auto& item : clothes) known.insert(item->Key());
  for (auto& offered : {avatars.PlazaItems().Clothing(), avatars.CreatorItems().Clothing()}) {
    for (auto& item : offered) {
      if (known.insert(item->Key()).second) clothes.push_back(item);
    }
  }
  return clothes;
}

}  // namespace

// Needs a room in which somebody is selected. The order matters: the editor begins with the outfit
// of that person, and only then can its worn items head the list of clothes.
Ref<UIPlazaRegistrationCloset> UIPlazaRegistrationCloset::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationCloset>();
  page->_flow = std::move(flow);
  page->_wardrobe->Editor.Begin(page->_flow.Room->SelectedCharacter()->Outfit());
  // The list is put together once, here, and later calls get a copy of it. What is worn at this
  // moment therefore stays in the list after it has been taken off.
  page->_wardrobe->Clothing = [clothes = FindClothes(page->_wardrobe->Editor.WornItems())] { return clothes; };
  page->_views->SetProvider(page.get());
  page->_views->PerformUpdates([&] { page->_views->AddPages(int(Pages.size())); });
  // Sets the tab, the colours and the camera for the first page, without waiting for a change of
  // page.
  page->OnPageChanged(0);
  return page;
}

void UIPlazaRegistrationCloset::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(_navigationRight.Get());
  SetLoading(false);
  BindPress(*_nextButton, [this] { Next(); });
  BindPress(*_undoButton, [this] { _wardrobe->Editor.Undo(); });
  BindPress(*_avatarHitbox, [this] {
    if (auto* person = _flow.Room ? _flow.Room->SelectedCharacter() : nullptr) person->Turn();
  }, {.effect = PressEffect::NONE});
  _undoButton->SetEnabled(false);
  // The sheet has its final size only after layout, and gets another one with the window, so the
  // person is placed anew each time.
  _sheet->RegisterCallback<Engine::GeometryChangedEvent>([this] { _flow.StandBeside(*_sheet); }).Keep();

  _wardrobe->HasPremiumColors = _wardrobe->HasItemPages = false;
  auto& editor = _wardrobe->Editor;
  editor.HasPets = false;
  // Undo comes this way too: the button only tells the editor, and the person and the button's own
  // state follow from the change.
  _listening.push_back(editor.Changed.Add([this] {
    if (_flow.Room) _flow.Room->SelectedCharacter()->SetOutfit(_wardrobe->Editor.Current());
    _undoButton->SetEnabled(_wardrobe->Editor.CanUndo());
  }));
  // The flag lives in the lambda and exchange() clears it at the first tap, so one page reports
  // only the first type that was tapped.
  _listening.push_back(editor.Tapped.Add([isFirst = true](ClothingType type) mutable {
    if (!std::exchange(isFirst, false)) return;
    Analytics::Log(Analytics::RegistrationChangedDefaultOutfit{.category = AnalyticsName(type),
                                                               .tap_count = RegistrationFlow::Taps()});
  }));

  _itemColors->SetUp(_wardrobe, true);
  std::vector<LocalizedString> labels;
  for (auto page : Pages) labels.push_back(LabelOf(page));
  _tabBar->SetTabs(labels);
  _tabBar->SetFilterButtonVisible(false);
  _tabBar->SetSearchButtonVisible(false);
  _tabBar->OnTabSelected = [this](int index) { _views->SetPage(index, false); };
  // Tabs and swipes meet here: a tab only sets the page, and the change of page does the rest.
  // Changes of other page views that arrive here are passed over.
  _views->RegisterCallback<PageChanged>([this](auto& change) {
    if (change.Target() == _views.Get()) OnPageChanged(change.NewPage);
  }).Keep();
}

void UIPlazaRegistrationCloset::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(PressWithUndoKeys(*_undoButton));
  _flow.StandBeside(*_sheet);
  ShowPerson();
}

// Whoever picks anew is asked anew.
void UIPlazaRegistrationCloset::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
  // The account lives on in the flow after this page has gone, so the answer has to be taken back
  // by hand.
  _flow.Account->Gender = fbs::user::Gender::Unknown;
}

// Body and skin have views of their own. Any other entry of the table must have a clothing group,
// since the result is dereferenced at once.
Ref<UIView> UIPlazaRegistrationCloset::ViewForPage(int pageIndex) {
  const auto page = Pages.at(size_t(pageIndex));
  if (page == PageGroup::BodyModifiers) return UIBodyModifiers::Instantiate(_wardrobe);
  if (page == PageGroup::Skin) return UIColorCellList::Instantiate(_wardrobe, ClothingType::Body);
  return UIItemCellList::Instantiate(_wardrobe, *ToClothingGroupType(page));
}

void UIPlazaRegistrationCloset::OnPageChanged(int index) {
  if (index < 0 || size_t(index) >= Pages.size()) return;
  _tabBar->SetSelectedTab(index);
  const auto colors = ColorsOf(Pages[size_t(index)]);
  _itemColors->SetDisplay(colors.has_value());
  if (colors) _itemColors->Show(*colors);
  ShowPerson();
}

void UIPlazaRegistrationCloset::ShowPerson() const {
  using enum Plaza::PlazaCreatorRoom::Shot;
  // A negative index counts as the first page, so this can be asked before a page is set.
  const int page = std::max(_views->PageIndex(), 0);
  if (_flow.Room) _flow.Room->Focus(IsAboutTheFace(Pages[size_t(page)]) ? Face : Figure);
}

// The button and the indicator take turns in one place. The width is read before the button is
// hidden, while the layout still includes it.
void UIPlazaRegistrationCloset::SetLoading(bool isLoading) {
  // A second click finds the same place, and nothing below it.
  if (isLoading) _navigationRight->Style().SetMinWidth(_navigationRight->Layout().width);
  _nextButton->SetDisplay(!isLoading);
  _loadingIndicator->SetDisplay(isLoading);
}

void UIPlazaRegistrationCloset::Next() {
  SetLoading(true);
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto& account = *_flow.Account;
    // The account gets a copy, so dressing on after coming back changes it only at the next press.
    account.Outfit = std::make_shared<Outfit>(_wardrobe->Editor.Current());
    if (account.Name.empty()) {
      // Shared with the request, which may answer after the wait has ended and then still needs
      // somewhere to write. Without an answer in time the name stays empty and the next page
      // begins with an empty field.
      const auto suggested = std::make_shared<std::string>();
      co_await WaitAtMost(3, Async::Run([suggested]() -> Task<> {
        *suggested = (co_await GetSuggestedUsernameAsync()).value_or("");
      }));
      account.Name = *suggested;
    }
    Analytics::Log(Analytics::RegistrationFinishedDressingAvatar{.num_changed = _wardrobe->Editor.ChangeCount,
                                                                 .tap_count = RegistrationFlow::Taps(),
                                                                 .time_since_startup = Clock::Current().Seconds()});
    // The page may have been left during the wait, and then nothing more is pushed.
    auto* stack = IsDisposed() ? nullptr : NavigationController();
    if (stack) stack->Push(UIPlazaRegistrationName::Instantiate(_flow));
  }, {.callback = [this] { SetLoading(false); }});
}

}  // namespace Vaziza::UI
