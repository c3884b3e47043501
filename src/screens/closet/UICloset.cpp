/*
 * Shows the closet: a figure on a stage, pages of clothes in a drawer, and panels that cover the
 * pages for a while. Changes go through the editor in the shared wardrobe, and its Changed signal
 * redraws the figure and the buttons. The mode decides what is offered and what saving does.
 * Instantiate() shows the starting outfit at once, while SetUp() loads the clothes at the first
 * display and only then fills the pages, so much of the code asks _isSetUp first. Leaving and
 * saving go through CloseInner(), Save() and MayLeaveAsync().
 */
#include "screens/closet/UICloset.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/IsoDirections.h"
#include "avatar/Pet.h"
#include "commands/Items.h"
#include "core/Async.h"
#include "core/Constants.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Screen.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/OutfitOfTheDayManager.h"
#include "l10n/strings/screens/closet.h"
#include "screens/closet/Settings.h"
#include "screens/closet/UIBodyModifiers.h"
#include "screens/closet/UIClosetCollections.h"
#include "screens/closet/UIClosetOutfitsView.h"
#include "screens/closet/UIClosetSets.h"
#include "screens/closet/UIClosetStage.h"
#include "screens/closet/UIColorCells.h"
#include "screens/closet/UIItemCellList.h"
#include "screens/closet/UIOutfitLayers.h"
#include "screens/closet/UIPetCellList.h"
#include "screens/inventory/UIMyItemsCollections.h"
#include "screens/items/UIItemsTabBar.h"
#include "screens/items/UIMyItemsInlineFilters.h"
#include "screens/items/UIMyItemsSearchBar.h"
#include "screens/pets/UIClosetPetInventory.h"
#include "shop/ShopSignals.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UndoKeys.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICloset, UINavigationView)

const Outfit& WornNow() { return User::Local() && User::Local()->Outfit ? *User::Local()->Outfit : Outfit::Default(); }

Ref<UICloset> UICloset::Instantiate(ClosetMode mode) {
  auto closet = UIView::Instantiate<UICloset>();
  // The mode arrives after the view has been made, so what depends on it is set here, and handlers
  // read it when they run.
  closet->_mode = std::move(mode);
  closet->_title->SetDisplay(!closet->_mode.Title.empty());
  closet->_title->SetEmojiPrelocalizedText(closet->_mode.Title);
  if (!closet->_mode.SaveText.empty()) closet->_saveButtonText->SetPrelocalizedText(closet->_mode.SaveText);
  closet->_outfitsButton->SetDisplay(closet->_mode.HasLooks);
  closet->_collectionsButton->SetDisplay(closet->_mode.HasOwnClothes);
  closet->_cameraButton->SetDisplay(closet->_mode.HasCamera);
  closet->_stage->ShowBackground(User::Local() ? User::Local()->ProfileBackground : nullptr);
  // The figure stands there before anything is loaded. The editor gets the same outfit later, in
  // SetUp().
  closet->_stage->Show(closet->_mode.Start.value_or(WornNow()));
  return closet;
}

void UICloset::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  SetReportToAnalytics(true);
  RegisterCallback<Engine::GeometryChangedEvent>([this](auto& event) {
    constexpr float narrowest = 360;  // for a title between the buttons
    // At a width of 359 the class is on, at 360 it is off.
    EnableInClassList("closet--narrow", event.newRect.width < narrowest);
  }).Keep();
  for (auto* button : {&_backButton, &_labeledBackButton}) BindPress(**button, [this] { GoBack(); });
  BindPress(*_cameraButton, [this] { OpenCamera(); });
  BindPress(*_saveButton, [this] { Save(); });
  BindPress(*_ootdButton, [] { ScheduleCommand(OpenClosetForOOTD{}); });
  BindPress(*_bodyButton, [this] { ShowPanel(UIBodyModifiers::Instantiate(_wardrobe)); });
  BindPress(*_layersButton, [this] { ShowPanel(UIOutfitLayerCellList::Instantiate(_wardrobe)); });
  BindPress(*_undoSideButton, [this] { _wardrobe->Editor.Undo(); });
  BindPress(*_redoSideButton, [this] { _wardrobe->Editor.Redo(); });
  BindPress(*_rotateButton, [this] {
    _direction = CounterClockwise(_direction);
    _stage->Look(_direction);
  });
  BindPress(*_closetButton, [this] { SelectTab(Tab::Closet); });
  BindPress(*_outfitsButton, [this] { SelectTab(Tab::Outfits); });
  BindPress(*_collectionsButton, [this] { SelectTab(Tab::Collections); });
  _tabBar->OnTabSelected = [this](int index) { _views->SetPage(index, false); };
  _tabBar->OnFilterPressed = [this] { ShowFilters(); };
  _tabBar->OnSearchPressed = [this] { ShowSearch(); };
  _searchBar->OnCancelPress = [this] { HideSearch(); };
  _searchBar->OnQueryChange = [this](auto& query) {
    _wardrobe->Filter.Settings.SearchQuery = query;
    FilterChanged();
  };
  _searchBar->SetDisplay(false);
  _itemColors->SetUp(_wardrobe, true);
  _itemColors->SetDisplay(false);
  _ootdButton->SetDisplay(false);
  _labeledBackButton->SetDisplay(false);
  // Saving and the camera need an outfit in the editor. Refresh() enables them once the closet is
  // set up.
  _saveButton->SetEnabled(false);
  _cameraButton->SetEnabled(false);
  _closetButton->SetCheckedPseudoState(true);
  _outfitsViewContainer->SetDisplay(false);
  _collectionsViewContainer->SetDisplay(false);
  _panelContainer->SetDisplay(false);

  _views->RegisterCallback<PageChanged>([this](auto& change) {
    // The event also arrives from pagers inside a page, whose numbers mean nothing here.
    if (change.Target() == _views.Get()) OnPageChanged(change.NewPage);
  }).Keep();
  _drawer->HideOnCollapse = false;
  // What is kept in _listening is heard until the closet is disposed of, even while something else
  // covers it. What should be heard only on display is registered in OnDisplayBegin().
  _listening.push_back(_drawer->OnTranslationChange.Add([this](float) { LayOut(); }));
  _listening.push_back(_drawer->OnStateChange.Add([this](DrawerStateChange change) {
    LayOut();
    // The field has sunk out of reach with the drawer, so it must not keep the keyboard.
    if (change.NewState == DrawerState::Collapsed && UITextField::FocusedTextField()) UITextField::FocusedTextField()->Blur();
  }));
  RegisterCallback<Engine::GeometryChangedEvent>([this] { LayOut(); }).Keep();

  _listening.push_back(Signal::AddListener<Signals::PostCreated>([this](auto&) {  // nobody comes back to it
    // The closet has waited below the view that made the post.
    if (_mode.LeadsToPost) ClosePopupOrNavigateBack(*this, false);
  }));

  _listening.push_back(Signal::AddListener<Signals::WindowCloses>([this](auto& signal) {
    // Only a closet with unsaved changes has a say in whether the window closes. The shared
    // pointer keeps it alive until it has answered.
    if (IsUnsaved()) *signal.MayClose = [self = Share(), this] { return MayLeaveAsync(); };
  }));

  _listening.push_back(Signal::AddListener<Signals::SelectedStyleChanged>([this](auto& signal) {  // on an item's page
    _wardrobe->Editor.SetStyle(signal.ClothingItem->Key(), signal.ClothingItem->StyleIndex);
  }));

  auto& editor = _wardrobe->Editor;
  // The lists ask for the clothes through this, so they get what the inventory holds at that
  // moment, together with what is lent.
  _wardrobe->Clothing = [this] { return OfferedClothes(); };
  _listening.push_back(editor.Changed.Add([this] {
    _stage->Show(_wardrobe->Editor.Current());
    Refresh();
  }));
}

// --- Beginning

void UICloset::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // A closet below another one, or below the camera, hears none of this.
  if (_mode.HasPets) ListenWhileDisplayed<Signals::PetEditLook>([this](auto& signal) { ShowPet(signal.Pet); });
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {  // the answer got lost, but it was saved
    // Left alone while a save is running, since that one reports its own end.
    if (!_isSetUp || !_mode.IsOwn() || IsRunningAsync() || !update.User->IsLocal() || !update.OutfitChanged()) return;
    auto& editor = _wardrobe->Editor;
    // Only if the user now wears just what stands in the editor has the lost save succeeded. Other
    // changes of the outfit do not touch what is being edited.
    if (!editor.IsChanged() || !editor.IsWorn(*update.User->Outfit)) return;
    editor.WasSaved(editor.Current(), WornNow());
    Refresh();
  });
  ListenWhileDisplayed<NativeKeyboardSizeChanged>([this](auto& keyboard) {
    // Whoever types must see the results, so a collapsed drawer opens halfway.
    if (keyboard.IsKeyboardVisible() && _drawer->State() == DrawerState::Collapsed) _drawer->HalfExpand(true);
    // An empty search field goes with the keyboard. One with a query stays, because it still
    // filters the pages.
    if (!keyboard.IsKeyboardVisible() && _searchBar->IsDisplayed() && _wardrobe->Filter.Settings.SearchQuery.empty()) {
      HideSearch();
    }
    LayOut();
  });
  // True uses up the step back for closing a panel. With no panel open it goes on to whatever
  // handles it next.
  RegisterBackCallback([this] { return CloseInner(); });
  WhileDisplayed(PressWithUndoKeys(*_undoSideButton, &*_redoSideButton));
  const bool isLandscape = Screen::IsLandscape();
  // In landscape the drawer stays fully open and cannot be dragged. In portrait one that was
  // collapsed stays so, and any other returns to half its height.
  _drawer->IsDraggable = !isLandscape;
  _drawer->SetExpandedPosition(isLandscape ? 0 : Screen::SafeArea().Top);
  _drawer->CollapsedHeight = Screen::SafeArea().Bottom + 120;
  if (isLandscape) _drawer->Expand(false);
  else if (_drawer->State() != DrawerState::Collapsed) _drawer->HalfExpand(false);
  LayOut();
  // Coming back from another view finds the closet set up, and the user's changes are kept.
  if (!_isSetUp) SetUp();
  ShowNotices();
}

void UICloset::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  UnregisterBackCallback();
}

void UICloset::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
  // Called for any closet that goes without having been saved, even one that was not set up.
  if (!_isSaved && _mode.OnClosedWithoutSaving) _mode.OnClosedWithoutSaving();
  // Requires a finished setup, as the editor has no outfit to hand over before Begin().
  if (!_isSaved && _isSetUp && _mode.KeepsOnLeaving) _mode.OnSave(_wardrobe->Editor.Current());
}

// A closet that could not be filled is filled at its next display.
void UICloset::SetUp() {
  // If a newer run has begun, this one stops after its waits and does not write over the newer
  // result.
  _setUp.Run([this](Newest::Turn turn) -> Task<> {
    auto start = _mode.Start.value_or(WornNow());
    // Taken before the waits. The starting outfit may hold pieces the inventory does not know, and
    // they need descriptors to be drawn.
    auto ids = start.DescriptorIds();  // of what the inventory may not have
    auto lent = _mode.LoadClothes ? co_await _mode.LoadClothes() : ClosetMode::Clothes();
    co_await LoadDescriptors<ItemDescriptor>(std::move(ids));
    if (!turn.IsNewest()) co_return;
    // Reached only when both loads have succeeded. If one throws, this stays false and the next
    // display tries again.
    _isSetUp = true;
    _lent = std::move(lent);
    // The rules are given to the editor before Begin(), so they are in force when it receives the
    // starting outfit.
    _wardrobe->Editor.IsAllowed = _mode.IsAllowed;
    _wardrobe->Editor.HasPets = _mode.HasPets;
    _wardrobe->MustOwnToKeep = _mode.MustOwnToKeep;
    _wardrobe->Filter.InitialSortMethod = _mode.Sort;
    _wardrobe->Filter.SetSortMethod(_mode.Sort);
    _wardrobe->Editor.Begin(start);
    if (auto* inventory = InventoryManager::Instance()) {  // they lie there as they are worn
      for (auto& item : _wardrobe->Editor.WornItems()) inventory->UpdateItemStyle(*item->ToGameItem(1), item->StyleIndex);
    }

    // Needs _lent, which is set above. From here on one index means the same in _pages, in the
    // tabs and in the pager, so the labels are made in the same order.
    _pages = FindPages();
    std::vector<LocalizedString> labels;
    for (auto page : _pages) labels.push_back(LabelOf(page));
    _skeleton->SetDisplay(false);
    _tabBar->SetTabs(labels);
    _views->SetProvider(this);
    _views->IsSettingPageDeferred = true;
    _views->PerformUpdates([&] { _views->AddPages(int(_pages.size())); });
    // Only now does the pager have pages that can be opened.
    OpenPage(_mode.FirstPage);
    Refresh();
    // Comes last, since it opens a panel over the pages and may put the pet on in the editor,
    // which must have begun.
    if (_mode.Pet) ShowPet(_mode.Pet);
  });
  if (!_mode.IsOwn()) return;
  // Runs beside the loading of the clothes. Until the answer is there, or without a manager, the
  // button stays hidden.
  _ootdCheck.Run([this](Newest::Turn turn) -> Task<> {
    auto* days = OutfitOfTheDayManager::Instance();
    const bool isActive = days && co_await days->IsActiveAsync(OutfitOfTheDayManager::Type::Daily);
    if (turn.IsNewest()) _ootdButton->SetDisplay(isActive);
  });
}

void UICloset::ShowNotices() {
  using enum UIGenericMenu::IconType;
  // Remembered in the settings, so it is told once and not with each closet. A closet with a pet
  // or a prompt leaves it for another time.
  if (!_mode.Pet && !_mode.Prompt && !Settings::ShownUpgradedClosetPopup.Get()) {  // one question at a time
    Settings::ShownUpgradedClosetPopup.Set(true);
    const auto news = fmt::format("{}\n{}\n\n{}\n{}", Boldened(Strings::adjust_avatar_height.Format()),
                                  Strings::tiny_or_tall_now_you_can_transform.Format(),
                                  Boldened(Strings::layer_like_a_fashionista.Format()),
                                  Strings::tap_on_the_layer_button_on_the.Format());
    UIGenericMenu::Open({.Title = Strings::we_have_upgraded_your_closet,
                         .Icon = Closet,
                         .Content = UILabel::EmojiPrelocalized(news, {.isTrusted = true}),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::got_it}}});
  }
  // Taken out of the mode as it is read. This method runs at each display, and the prompt would
  // otherwise come up again on every return.
  const auto prompt = std::exchange(_mode.Prompt, std::nullopt);
  if (!prompt) return;
  UIGenericMenu::Open({.Icon = prompt->Icon,
                       .Content = UILabel::EmojiPrelocalized(prompt->Message, {.isTrusted = true}),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = prompt->ButtonLabel}}});
}

// Leaves out what is chosen elsewhere: skin has a page of its own, and heights are set with the
// slider. Hidden items and what the mode forbids are left out too.
bool UICloset::IsOffered(const ClothingItem& item) const {
  const auto descriptor = item.Descriptor();
  return descriptor->IsHumanoid && descriptor->ClothingType != ClothingType::Body && !item.IsHidden &&
         !item.DescriptorId().starts_with(Constants::LocalBodySizeIdPrefix) &&
         (!_mode.IsAllowed || _mode.IsAllowed(*descriptor));
}

// Lent clothes come first and do not pass through IsOffered(). A piece that is both lent and owned
// has the same key and appears once, as the lent one.
std::vector<Ref<ClothingItem>> UICloset::OfferedClothes() const {
  auto clothes = _lent;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory || !_mode.HasOwnClothes) return clothes;
  std::unordered_set<ItemKey> lent;
  for (auto& item : _lent) lent.insert(item->Key());
  for (auto& item : inventory->ItemsOf<ClothingItem>()) {
    if (IsOffered(*item) && !lent.contains(item->Key())) clothes.push_back(item);
  }
  return clothes;
}

// All counts as filled from the start, so there is at least that one page, and OpenPage() can fall
// back to it.
std::vector<PageGroup> UICloset::FindPages() const {
  std::set<PageGroup> filled{PageGroup::All};
  // With HasOwnPages false only lent clothes call for pages. If just tops are lent, the pages are
  // All and Tops, and the user's own shoes are found under All.
  for (auto& item : _mode.HasOwnPages ? OfferedClothes() : _lent) {
    filled.insert(ToPageGroup(Vaziza::ToClothingGroupType(item->Descriptor()->ClothingType)));
  }
  std::vector<PageGroup> pages;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  if (_mode.HasPets && inventory && !inventory->ItemsOf<PetItem>().empty()) pages.push_back(PageGroup::Pets);
  for (auto page = int(FirstOfItems); page <= int(LastOfItems); ++page) {
    const auto group = PageGroup(page);
    if (_mode.IsAllowed && group == PageGroup::Auras) continue;
    // Without LoadClothes this is the user's own wardrobe, where pages are kept even if nothing is
    // on them.
    if (!_mode.LoadClothes || filled.contains(group)) pages.push_back(group);
  }
  return pages;
}

// --- What is shown

Ref<UIView> UICloset::ViewForPage(int pageIndex) {
  // Apart from Pets, FindPages() adds only pages from All to Freckles. These have a group, so it
  // can be read below without asking.
  const auto page = _pages.at(size_t(pageIndex));
  Ref<UIView> view;
  if (page == PageGroup::Pets) view = UIPetCellList::Instantiate(_wardrobe);
  else if (page == PageGroup::Skin) view = UIColorCellList::Instantiate(_wardrobe, ClothingType::Body);
  else view = UIItemCellList::Instantiate(_wardrobe, *ToClothingGroupType(page));
  // The closure is kept by the view itself, so it holds a plain pointer. A shared one would keep
  // the view alive for good. The target is compared because resets of views inside it arrive here
  // as well.
  view->RegisterCallback<PageReset>([view = view.get()](auto& reset) {
    if (reset.Target().get() == view) view->Reset();
  }).Keep();
  return view;
}

void UICloset::OpenPage(PageGroup page) {
  // These pages are not in the pager: they are a tab or a panel, so they must be dealt with before
  // the search below.
  if (page == PageGroup::SavedOutfits || page == PageGroup::Sets) return SelectTab(Tab::Outfits);
  if (page == PageGroup::Layers) return ShowPanel(UIOutfitLayerCellList::Instantiate(_wardrobe));
  if (page == PageGroup::BodyModifiers) return ShowPanel(UIBodyModifiers::Instantiate(_wardrobe));
  auto found = std::ranges::find(_pages, page);
  // A link may name a page this closet does not have. All is there in any case, so the index is
  // valid.
  if (found == _pages.end()) found = std::ranges::find(_pages, PageGroup::All);
  _views->SetPage(int(found - _pages.begin()), false);
}

void UICloset::OnPageChanged(int index) {
  // The pager may report a number for which there is no page, such as a negative one.
  if (index < 0 || size_t(index) >= _pages.size()) return;
  _page = _pages[size_t(index)];
  _tabBar->SetSelectedTab(index);
  const auto colors = ColorsOf(_page);
  _itemColors->SetDisplay(colors.has_value());
  _closetView->EnableInClassList("closet__view--colors", colors.has_value());
  if (colors) _itemColors->Show(*colors);
  // Pages about the face bring the figure nearer, the others show it whole.
  _stage->SetNear(IsAboutTheFace(_page));
}

void UICloset::SelectTab(Tab tab) {
  const auto before = std::exchange(_tab, tab);
  // Past this line the tab has really changed, and what follows can rely on before being another
  // one.
  if (before == tab) return;
  _closetButton->SetCheckedPseudoState(tab == Tab::Closet);
  _outfitsButton->SetCheckedPseudoState(tab == Tab::Outfits);
  _collectionsButton->SetCheckedPseudoState(tab == Tab::Collections);
  _closetView->SetDisplay(tab == Tab::Closet);
  _outfitsViewContainer->SetDisplay(tab == Tab::Outfits);
  _collectionsViewContainer->SetDisplay(tab == Tab::Collections);
  _stage->SetNear(tab == Tab::Closet && IsAboutTheFace(_page));
  // The contents of these tabs are made at the first visit and then kept.
  if (tab == Tab::Outfits && _outfitsViewContainer->ChildCount() == 0) {
    _outfitsViewContainer->Add(UIClosetOutfitsView::Instantiate(
        _wardrobe, [this](auto& set) { ShowPanel(UIClosetSetItemSelector::Instantiate(_wardrobe, set)); }));
  } else if (tab == Tab::Collections && _collectionsViewContainer->ChildCount() == 0) {
    _collectionsViewContainer->Add(MakeClosetCollections(_wardrobe));
  }

  // Who searches among the clothes goes on among the collections, and back.
  const auto collections = _collectionsViewContainer->Q<UIMyItemsCollections>();
  if (collections && tab == Tab::Collections && before == Tab::Closet) {
    // Has to happen before HideSearch() below, which empties the query. With "red" typed among the
    // clothes, the collections get "red" and the clothes are no longer filtered.
    collections->SetSearchQuery(_wardrobe->Filter.Settings.SearchQuery);
  }
  if (tab != Tab::Closet) return HideSearch();
  // Only coming straight from the collections brings their query back. Before their first visit
  // there is no such view at all.
  if (!collections || before != Tab::Collections || collections->SearchQuery().empty()) return;
  _searchBar->SetQuery(collections->SearchQuery());
  // Without focus, as the user wants to see the results and not the keyboard.
  ShowSearch(false);
}

void UICloset::Refresh() {
  const auto& editor = _wardrobe->Editor;
  // The user's own closet has something to save only after a change. One opened for another
  // purpose may hand over its starting outfit as it is.
  _saveButton->SetEnabled(_isSetUp && (!_mode.IsOwn() || editor.IsChanged()));
  _cameraButton->SetEnabled(_isSetUp);
  _undoSideButton->SetEnabled(editor.CanUndo());
  _redoSideButton->SetEnabled(editor.CanRedo());
  _tabBar->SetFilterCount(_wardrobe->Filter.GetActiveFilterCount());
}

// The pages end where the screen does, or the keyboard; whoever one dresses stands above them.
void UICloset::LayOut() {
  const float height = Layout().height;
  // Before the first layout the height is 0 or not a number. Written this way, the test catches
  // both.
  if (!(height > 0)) return;
  const bool isLandscape = Screen::IsLandscape();
  const float top = _drawer->Layout().y + _drawer->Translation();
  constexpr float lap = 32;
  auto& over = _leftSideButtons->Parent()->Style();
  if (isLandscape) {
    over.SetWidth(_stage->Layout().width);
    // Clears the heights set in portrait, so that the style sheet decides again after a turn of
    // the screen.
    _mainTabContainer->Style().SetHeight(Engine::StyleKeyword::Null);
    _stage->Style().SetHeight(Engine::StyleKeyword::Null);
    return;
  }
  over.SetWidth(Engine::StyleKeyword::Null);
  // The list is to end at the lower edge. At a height of 800, with the drawer's edge at 400 and
  // the container 60 below it, 340 are left. A drawer far down would give a negative height, hence
  // the 0.
  _mainTabContainer->Style().SetHeight(std::max(height - top - _mainTabContainer->Layout().y, 0.0f));
  const bool isResting = IsStationary(_drawer->State()) && _drawer->State() != DrawerState::Expanded;
  // The figure changes its size only when the drawer has come to rest, not at each step of a drag.
  // It reaches 32 below the edge of the drawer: 432 for an edge at 400. Fully expanded, the drawer
  // leaves it the height it had.
  if (isResting) _stage->Style().SetHeight(std::min(top + lap, height));
  // The drawer has come so high that it reaches the space of the header.
  const bool isUp = top < Screen::SafeArea().Top + UINavigationController::HeaderHeight;
  EnableInClassList("closet--up", isUp);
}

void UICloset::ShowSearch(bool focus) {
  _searchBar->SetDisplay(true);
  _tabBar->SetSearchButtonVisible(false);
  if (focus) _searchBar->FocusOnSearchField();
}

void UICloset::HideSearch() {
  _searchBar->ResetQuery();
  _searchBar->SetDisplay(false);
  _tabBar->SetSearchButtonVisible(true);
  // If nothing was searched for, the lists stay as they are and are not filtered again.
  if (std::exchange(_wardrobe->Filter.Settings.SearchQuery, "").empty()) return;
  FilterChanged();
}

void UICloset::FilterChanged() {
  _wardrobe->FilterChanged.Send();
  Refresh();
}

void UICloset::ShowFilters() {
  using enum MyItemsFilterType;
  MyItemsFilterConfiguration configuration{
      .Filters = {Sort, Rarity, Color, Gender, Favorites, AccountBound},
      .SortChoices = {Strings::sort_lastused, Strings::sort_lastacquired, Strings::sort_rarity, Strings::sort_type}};
  const auto group = ToClothingGroupType(_page);
  // A page whose group has a filter of its own offers that one, too.
  if (const auto subTypes = group ? SubTypeFilterOf(*group) : std::nullopt) configuration.Filters.push_back(*subTypes);
  UIMyItemsInlineFilters::Open(configuration, _wardrobe->Filter.Settings, WhileThere(*this, [this](auto& settings) {
                                 _wardrobe->Filter.Settings = settings;
                                 FilterChanged();
                               }));
}

// Puts a panel in place of the one that is open, or closes it when given nullptr. A pet panel also
// takes over the title, the figure and the saving, and these are given back when another panel or
// none follows.
void UICloset::ShowPanel(Ref<UIView> panel) {
  // A pet that was put on only to be seen comes off again, unless it has been saved. This must
  // come before the new panel, which may put on a pet itself.
  if (std::exchange(_isPetOnlySeen, false)) _wardrobe->Editor.Undo();
  if (_panel) _panel->Dispose();
  _panel = std::move(panel);
  _petInventory = std::dynamic_pointer_cast<UIClosetPetInventory>(_panel);
  const bool isOpen = _panel != nullptr, isPet = _petInventory != nullptr;
  if (_panel && UITextField::FocusedTextField()) UITextField::FocusedTextField()->Blur();  // it is below the panel now
  if (_panel) _panelContainer->Add(_panel);
  _panelContainer->SetDisplay(isOpen);
  _backButton->SetDisplay(!isOpen);
  _labeledBackButton->SetDisplay(isOpen);
  _leftSideButtons->SetDisplay(!isOpen);
  // A pet panel saves on its own, so the closet's buttons for undoing, saving and the camera would
  // only confuse the two.
  _steps->SetDisplay(!isPet);
  _saveButton->SetDisplay(!isPet);
  _cameraButton->SetDisplay(!isPet && _mode.HasCamera);
  _footer->SetDisplay(!isOpen);
  _footerGround->SetDisplay(!isOpen);
  EnableInClassList("closet--panel", isOpen);
  // While a pet is edited, ShowPet() keeps the title and the figure up to date instead.
  if (!isPet) {
    _stage->ShowPetAlone(nullptr);
    _title->SetDisplay(!_mode.Title.empty());
    _title->SetEmojiPrelocalizedText(_mode.Title);
  }
  _stage->SetNear(!isOpen && _tab == Tab::Closet && IsAboutTheFace(_page));
  const bool hidesFigure = _drawer->State() == DrawerState::Expanded && !Screen::IsLandscape();
  // A collapsed drawer would hide the panel, and in portrait a fully expanded one would hide the
  // figure. Half open, both can be seen.
  if (isOpen && (hidesFigure || _drawer->State() == DrawerState::Collapsed)) _drawer->HalfExpand(true);
  LayOut();
}

void UICloset::ShowPet(const Ref<PetItem>& pet) {
  auto inventory = UIClosetPetInventory::Instantiate(pet);
  // Each change of the look goes into the outfit, onto the stage and into the title, so the three
  // stay the same.
  inventory->OnLookChanged = [this](const PetLook& look) {
    const auto entity = look.Entity();
    _wardrobe->Editor.UpdatePet(entity);
    _stage->ShowPetAlone(entity);
    _title->SetDisplay(true);
    _title->SetEmojiPrelocalizedText(entity->Info->DisplayName());
  };
  inventory->OnTouched = [this] { ++_pets.Changes; };
  inventory->OnBound = [this](int count) { _pets.Bindings += count; };
  inventory->OnSaved = [this] {
    _pets.IsSaved = true;
    // Once saved, the pet is no longer just tried on, and closing the panel leaves it in the
    // outfit.
    _isPetOnlySeen = false;
  };
  // Comes before the pet is put on. ShowPanel() undoes an earlier pet that was only seen and
  // clears the mark, and would otherwise undo this one.
  ShowPanel(inventory);
  if (!_wardrobe->Editor.IsWorn(*pet)) {
    _wardrobe->Editor.TogglePet(*pet);
    // Asked again, because the editor may have refused the pet. Without a step of its own, the
    // later Undo() would take back another change.
    _isPetOnlySeen = _wardrobe->Editor.IsWorn(*pet);
  }
  // Called once by hand, so that the stage and the title show the pet before anything is changed.
  inventory->OnLookChanged(inventory->Look());
}

}  // namespace Vaziza::UI
