/*
 * Loads a directory of rooms and shows it as a scrolling list of sections, with a carousel and a
 * row of filters, and keeps the reader's place when it is renewed. A request passes from Reload to
 * Load, which needs a session and languages, and on to Fetch, which awaits the sections. Renew
 * then stores them and has Draw build a new collection. An answer is drawn only while its turn in
 * _loading is still the newest. _sections is what is shown and stays unset until a first answer;
 * _needsReload remembers a request that could not be served yet.
 */
#include "screens/places/directory/UIDirectory.h"

#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/directory.h"
#include "net/InBackground.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/directory/UIDirectoryCarousel.h"
#include "screens/places/directory/UIDirectoryFilters.h"
#include "screens/places/directory/UIDirectorySectionHeaderCell.h"
#include "screens/places/directory/UILanguagesPicker.h"
#include "ui/AdsTracker.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/lists/UIScrollBackControl.h"

namespace Vaziza::UI {

using Engine::VisualElement;
using fbs::room::directory::DirectorySectionType;

VIEW_CLASS(UIDirectory, UIView)
VIEW_CLASS(UIDirectorySkeletonContent, UIView)

namespace {

// Used by Draw when an answer holds no sections: it has no cells of its own, only the text that
// stands in their place.
class NobodyProvider final : public UICollectionProvider {
  Ref<UIView> CellForIndex(int) override { return nullptr; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_active_rooms_available); }
};

// Returns a longer copy, since sections are shared as const and a provider may still hold the
// given one. With 20 entries and a page of 10 the copy has 30 and the page's cursor, while the
// original keeps its 20.
Ref<const DirectorySection> WithPage(const DirectorySection& section, const DirectorySectionPage& page) {
  auto longer = std::make_shared<DirectorySection>(section);
  longer->Entries.insert(longer->Entries.end(), page.Entries.begin(), page.Entries.end());
  longer->NextPageId = page.NextPageId;
  return longer;
}

}  // namespace

void UIDirectorySkeletonContent::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _animator.StartAnimationOnAnimatable({Children().begin(), Children().end()});
}
void UIDirectorySkeletonContent::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  _animator.StopAnimation();
}

void UIDirectory::Bind() {
  // Also while a page covers it, where a room may be made or given up
  auto reload = [this](auto&) { Reload(true); };
  _listening.push_back(Signal::AddListener<Signals::DirectoryLanguagesChanged>(reload));
  _listening.push_back(Signal::AddListener<Signals::OwnedRoomCreated>(reload));
  _listening.push_back(Signal::AddListener<Signals::OwnedRoomDeleted>(reload));
  _listening.push_back(Signal::AddListener<Signals::OwnedRoomSubscriptionUpdated>(reload));
  // A load turned away for want of a session leaves _needsReload set, and this picks it up. While
  // hidden it is left to OnDisplayBegin.
  _listening.push_back(Signal::AddListener<Signals::SessionBegin>([this](auto&) {
    if (_needsReload && IsDisplayed()) Load();
  }));
  _pullToRefresh->OnRefresh = [this] { Reload(true, true); };
  BindPress(*_retry, [this] { Reload(true, true); });
  ShowFailed(false);

  _carousel = Instantiate<UIDirectoryCarousel>();
  // By now each place in the carousel has expired. Drawing the same sections again lets SetEntries
  // filter them out, so that Draw finds the carousel empty and lays the list out without it.
  _carousel->OnEmpty = [this] { Renew(*_sections); };
  _filterRow = Instantiate<UIDirectoryFilters>();
  _filterRow->OnFilterChanged = [this](auto& filter) {
    _selectedFilter = filter;
    Reload(false, true);
  };
  _scrollUp = UIScrollBackControl::Instantiate(ScrollDirection::Up);
}

// Starts over for another placement. With _sections unset the next load counts as neither
// unnoticed nor a renewal, and a failure shows the failed view instead of keeping old rows.
void UIDirectory::SetUp(RoomDirectoryPlacement placement, std::string worldId) {
  _placement = placement;
  _worldId = std::move(worldId);
  _selectedFilter.reset();
  _filters.clear();
  _sections.reset();
  RemoveCollection();
  _skeletons->SetDisplay(true);
  Reload(false);
}

// --- Loading

void UIDirectory::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Only an answer that came can be old; if none ever did, _needsReload is what asks for it.
  const bool isOld = _sections && Clock::Current().UtcNow() - _loadedAt >= RoomDirectoryManager::GoodFor;
  if (_needsReload || isOld) Load();
}

// While hidden this only notes the request, and OnDisplayBegin serves it. Force is added with |=
// so that a later unforced call doesn't weaken one that hasn't been answered.
void UIDirectory::Reload(bool force, bool isAwaited) {
  _needsReload = true;
  _isForced |= force;
  if (IsDisplayed()) Load(isAwaited);
}

void UIDirectory::Reset() {
  if (_collection) _collection->ScrollToBeginning();
  // Makes Fetch drop the old collection even if the filter is the same, so the new list isn't
  // scrolled back to an earlier place.
  _beginsAnew = true;
  Reload(false, true);
}

// What was asked for last is shown. Without a session, or before it has told the languages, that begins with it.
void UIDirectory::Load(bool isAwaited) {
  if (!Module::Get<ISession>().IsConnected() || Settings::SelectedContentLanguages.empty()) return;
  // Cleared only after the check above, so a request that couldn't start stays noted for the next
  // session, language change or display.
  _needsReload = false;
  // Only whoever has pulled it sees it further down. The filters stay below the finger that may choose another one.
  const bool isPulled = _pullToRefresh->State() == UIPullToRefresh::RefreshState::Pulling;
  // The loading sign is for a list that is already there and a reader who waits for another. A
  // pull has a sign of its own.
  const bool isChosen = _collection && isAwaited && !isPulled;
  if (isPulled) _pullToRefresh->SetRefreshing(true);
  _loading.Run([this, isChosen, isUnnoticed = _sections && !isAwaited](Newest::Turn turn) -> Task<> {
    // Kept as a local so that it lasts until the fetch has ended, whether by return or by
    // exception.
    const Connection waiting = isChosen ? ShowLoadingSoon(*_directoryContainer) : Connection();
    if (isUnnoticed) co_await InBackground("UIDirectory.Load", Fetch(turn, true));
    else co_await Fetch(turn, false);
  });
}

Task<> UIDirectory::Fetch(Newest::Turn turn, bool isUnnoticed) {
  const auto end = turn.AtEnd([this] { _pullToRefresh->SetRefreshing(false); });
  std::exception_ptr error;
  try {
    auto sections = co_await FetchSections(_selectedFilter);
    // Another request may have begun during the wait, and then its answer is the one to draw.
    if (!turn.IsNewest()) co_return;
    // No filter counts as an empty id: going from none to "x" is another list, from "x" to "x" the
    // same one.
    auto idOf = [](auto& filter) { return filter ? filter->Id : std::string(); };
    const bool isOther = _beginsAnew || idOf(_shownFilter) != idOf(_selectedFilter);
    // Only a renewal of the same list fetches the pages that were already scrolled to; another
    // list begins at its top. The last section is the only one with paging.
    if (!isOther && !sections.empty()) sections.back() = co_await LoadSeenPages(sections.back());
    while (isUnnoticed && turn.IsNewest() && _collection && _collection->IsInHand()) co_await Async::Yield();
    // Loading the seen pages and waiting for the finger both suspend, so the turn is checked once
    // more before anything is changed.
    if (!turn.IsNewest()) co_return;
    if (isUnnoticed && !IsDisplayed()) {  // a list that isn't seen doesn't know where one was: once it is
      _needsReload = true;
      co_return;
    }
    // Nothing suspends from here to the return, so the time, the shown filter and the drawn list
    // change together.
    _loadedAt = Clock::Current().UtcNow();
    _beginsAnew = false;
    _shownFilter = _selectedFilter;
    // Without a collection Renew finds no place to restore, which is what lets another list start
    // at the top.
    if (isOther) RemoveCollection();
    Renew(std::move(sections));
    co_return;
  } catch (...) {
    error = std::current_exception();
  }
  if (!turn.IsNewest()) co_return;
  _needsReload = true;
  // The failed view is only for when there is nothing else to show; older sections stay on the
  // screen.
  ShowFailed(!_sections);
  if (_sections) {  // what was there stays, and is what is chosen
    // The press has already overwritten _selectedFilter, so it is put back to the one whose rows
    // are still visible, and the row of filters is marked again.
    _selectedFilter = _shownFilter;
    ShowFilters();
  }
  // Passed on only after the view is in order again, so that whoever runs the load still learns of
  // the failure.
  std::rethrow_exception(error);
}

Task<UIDirectory::Sections> UIDirectory::FetchSections(std::optional<DirectoryFilter> filter) {
  if (filter) {  // it leads to a section
    auto page = co_await RoomDirectoryManager::GetDirectorySectionAsync(filter->Id, {}, {}, {},
                                                                        Settings::SelectedContentLanguages);
    // A filter's page becomes the only section, so Fetch and Draw treat it like a directory.
    // _filters and _isForced are left as they are: the row keeps its choices, and a forced request
    // still holds for the next whole directory.
    co_return {std::make_shared<DirectorySection>(
        DirectorySection{.Id = filter->Id, .Entries = std::move(page.Entries), .NextPageId = page.NextPageId})};
  }
  DirectoryQuery query{.Placement = _placement};
  if (!_worldId.empty()) query.PlacementId = _worldId;
  const auto directory = co_await Module::Get<RoomDirectoryManager>().GetDirectoryAsync(std::move(query), _isForced);
  // A cancelled call ends here, before it can change _isForced or _filters.
  Async::ThrowIfCancelled();
  // Load cleared _needsReload before asking. If it is set again by now, a later request still
  // waits, and its force has to outlast this answer; otherwise the force has been served.
  _isForced = _isForced && _needsReload;  // somebody has asked again meanwhile
  Sections sections;
  // Each pointer shares ownership of the whole directory but points at one section. Nothing is
  // copied, and the directory lives as long as one of its sections is held.
  for (auto& section : directory->Sections) sections.emplace_back(directory, &section);
  _filters = directory->Filters;
  co_return sections;
}

// A directory has the first page of its last list: whoever sees more of it goes on there.
Task<Ref<const DirectorySection>> UIDirectory::LoadSeenPages(Ref<const DirectorySection> last) {
  // Counts lines as the provider makes them, because they are compared with the indices of visible
  // cells.
  const auto countLines = [&] { return std::ssize(GetDirectoryProviderEntries(last)); };
  // Compares the new section with the list still on the screen. If 20 lines have come and cells 34
  // to 41 are visible, more pages are needed. It reads last by reference and so sees each page
  // that is added.
  const auto isMissing = [&] {
    const size_t lists = _collection ? _collection->Sections().size() : 0;
    // Draw adds the top section, then the lists, then the spacer. With lists A and B that makes
    // four, and 4 - 2 = 2 is B.
    const auto cells = lists > 1 ? _collection->Sections()[lists - 2]->Cells() : nullptr;  // before the spacer
    return cells && last->NextPageId && last->Type == DirectorySectionType::List &&
           std::ranges::any_of(cells->VisibleCells(), [&](auto& cell) { return cell.Index >= countLines(); });
  };
  // Starting one below the count lets the first round through; after that a page must add lines.
  // From 20 lines, before is 19, then 20; a page brings 30, and the loop may go on. If the next
  // page adds none, 30 > 30 ends it.
  for (auto before = countLines() - 1; isMissing() && countLines() > before;) {  // some servers never end
    before = countLines();
    const auto page = co_await RoomDirectoryManager::GetDirectorySectionAsync(last->Id, last->NextPageId, {}, {},
                                                                              Settings::SelectedContentLanguages);
    Async::ThrowIfCancelled();
    last = WithPage(*last, page);
  }
  co_return last;
}

void UIDirectory::ShowFailed(bool hasFailed) {
  _failed->SetDisplay(hasFailed);
  // Hidden only on failure. Without one the skeletons stay until Draw takes them away, so the call
  // in Bind leaves them up.
  if (hasFailed) _skeletons->SetDisplay(false);
}

void UIDirectory::ShowFilters() { _filterRow->SetUpFilters(_filters, _selectedFilter ? _selectedFilter->Id : ""); }

// --- Showing it

std::vector<std::string> UIDirectory::Lists() const {
  std::vector<std::string> ids;
  for (auto& section : *_sections) {
    // Leaves out the same sections as Draw does, in the same order, so position i here is section
    // i + 1 of the collection. Renew relies on that.
    if (section->Type != DirectorySectionType::Carousel) ids.push_back(section->Id);
  }
  return ids;
}

// Whoever is in one of its lists stays there, also if others have come or gone above.
void UIDirectory::Renew(Sections sections) {
  auto place = _collection ? _collection->CurrentPlace() : std::nullopt;
  // The ids have to be read before _sections is replaced below.
  const auto before = place ? Lists() : std::vector<std::string>();
  _sections = std::move(sections);
  Draw();
  if (!place) return;
  const auto lists = Lists();
  // A place in the top section is 0, and 0 - 1 wraps to the largest size_t. That fails the bounds
  // check, so such a place is left as it is.
  const size_t index = place->Section - 1;  // the first section has none
  const auto found = index < before.size() ? std::ranges::find(lists, before[index]) : lists.end();
  // If the lists were A, B and are now N, A, B, a reader in B was in section 2 with index 1; B is
  // now found at 2 and the place becomes section 3. If the list is gone, the old number stays.
  if (found != lists.end()) place->Section = size_t(found - lists.begin()) + 1;
  _collection->ScrollTo(*place);
}

void UIDirectory::RemoveCollection() {
  _scrolling.Close();
  // The carousel and the filter row are used again by the next Draw, so they are taken out before
  // the collection around them is disposed.
  _carousel->RemoveFromHierarchy();
  _filterRow->RemoveFromHierarchy();
  // Beside the list the stage is a child of this view and not of the collection, so it needs
  // removing by itself.
  if (_stage) _stage->RemoveFromHierarchy();
  if (_collection) {
    _collection->RemoveFromHierarchy();
    _collection->Dispose();  // its cells still tell the tracker that they go
  }
  _collection = nullptr;
  _adsTracker = nullptr;
}

void UIDirectory::Draw() {
  RemoveCollection();
  ShowFailed(false);
  _skeletons->SetDisplay(false);
  std::vector<DirectoryEntry> open;
  for (auto& section : *_sections) {
    if (section->Type == DirectorySectionType::Carousel) open = section->Entries;
  }
  // Comes before IsEmpty is asked, since the carousel leaves out expired places and may end up
  // with none.
  _carousel->SetEntries(open);
  using enum CarouselPlace;
  _isLandscape = Screen::IsLandscape();
  const bool isWide = _isLandscape && Layout().width >= Layout().height;  // popups are narrower than the screen
  const auto carouselPlace = _carousel->IsEmpty() ? None : isWide ? Beside : Above;
  // Both classes are set before ColumnsOf runs, here and in MakeSection, because it reads
  // has-carousel-beside to work out the width.
  EnableInClassList("has-carousel", carouselPlace == Above);
  EnableInClassList("has-carousel-beside", carouselPlace == Beside);
  // Kept so that OnGeometryChanged can tell whether a new size would lead to another number of
  // columns.
  _columns = ColumnsOf({});

  _collection = Engine::Make<UICollection>();
  _collection->AddToClassList("directory-column");
  _collection->RecycleOnHide = true;
  _adsTracker = std::make_shared<UI::AdsTracker>(*_collection);
  auto top = Engine::Make<UICollectionSection>();
  _stage = Engine::Make<VisualElement>();
  _stage->AddToClassList("directory-carousel");
  _stage->Add(_carousel);
  _filtersBelowCarousel = Engine::Make<VisualElement>();
  _filtersBelowCarousel->AddToClassList("directory-filters");
  // Above, the carousel is part of the top section and scrolls away with the list. Beside, it is
  // put into this view and stays.
  if (carouselPlace == Above) top->Add(_stage);
  if (carouselPlace == Above && !_filters.empty()) top->Add(_filtersBelowCarousel);
  if (carouselPlace == Beside) Insert(0, _stage);
  _collection->Add(top);
  for (auto& section : *_sections) {
    if (section->Type == DirectorySectionType::Carousel) continue;
    _collection->Add(MakeSection(section, section == _sections->back()));
  }
  if (_sections->empty()) {
    auto nobody = Engine::Make<UICollectionCells>();
    nobody->SetProvider(std::make_shared<NobodyProvider>());
    _collection->Add(Engine::Make<UICollectionSection>(nobody));
  } else {
    // The spacer gets a section of its own, which LoadSeenPages steps over to find the last list.
    auto end = Engine::Make<UICollectionSection>();
    auto spacer = Engine::Make<VisualElement>();
    spacer->AddToClassList("directory-spacer");
    end->Add(spacer);
    _collection->Add(end);
  }
  _pullToRefresh->Insert(0, _collection);
  BindHierarchy(_collection.get());
  // The collection brings a new scroll view each time, so the pull control has to be bound to that
  // one.
  _pullToRefresh->RebindScrollView();

  _filterRow->SetDisplay(!_filters.empty());
  ShowFilters();
  if (carouselPlace == Above) _filtersContainer->BringToFront();  // over the list
  else _filtersContainer->SendToBack();
  ShowCarousel(carouselPlace);
  auto& scrollView = *_collection->ScrollView();
  _scrolling = scrollView.RegisterValueChangedCallback([this](auto& event) { OnScrolled(event.newValue); });
  // Anything added below this line is skipped for a directory without the button.
  if (!HasWayUp) return _scrollUp->RemoveFromHierarchy();
  _scrollUp->BindScrollView(scrollView, [this] { _collection->ScrollToBeginning(); });
  _scrollUp->SetDisplay(false);
  Add(_scrollUp);
}

Ref<UICollectionSection> UIDirectory::MakeSection(const Ref<const DirectorySection>& section, bool isLast) {
  const int columns = ColumnsOf(*section);
  Ref<UICollectionLayout> layout;
  if (columns > 1) {
    layout = std::make_shared<UICollectionGridLayout>(
        UICollectionGridLayout::Options{.columns = columns, .fixedHeight = true});
  } else {
    layout = std::make_shared<UICollectionStackLayout>(UICollectionStackLayout::Options{.estimatedItemSize = 112});
  }
  auto cells = Engine::Make<UICollectionCells>(layout);
  const bool isOfOneWorld =
      _placement == RoomDirectoryPlacement::WorldTop || _placement == RoomDirectoryPlacement::OwnedRooms;
  // Paging is for the last section only, since LoadSeenPages and OnPage both work on
  // _sections->back().
  const bool hasPaging = isLast && section->Type == DirectorySectionType::List;
  const auto provider = std::make_shared<DirectorySectionProvider>(
      section, hasPaging,
      DirectoryProviderOptions{
          .Style = isOfOneWorld ? DirectorySectionStyle::Specific : DirectorySectionStyle::Default,
          .AdsTracker = _adsTracker});
  // Pages the provider loads are added to _sections too, so they are still there when Renew draws
  // the same sections again, such as after a rotation.
  if (hasPaging) provider->OnPage = [this](auto& cursor, auto& page) {
    auto& last = _sections->back();
    if (cursor == last->NextPageId) last = WithPage(*last, page);  // and not one that it has already
  };
  auto view = Engine::Make<UICollectionSection>();
  view->HideWhenEmpty = true;
  if (auto header = provider->PrepareSectionHeader()) view->Add(header);
  view->Add(cells);
  cells->SetProvider(provider);
  return view;
}

// Lines stand beside each other where there is room, but banners have places of another height.
int UIDirectory::ColumnsOf(const DirectorySection& section) const {
  constexpr float Narrowest = 366, BesideCarousel = 0.58f;
  const bool hasBanner = std::ranges::any_of(section.Entries, [](auto& entry) { return entry.Banner.has_value(); });
  if (section.Type != DirectorySectionType::List || hasBanner || !Screen::IsLandscape()) return 1;
  const float width = Layout().width * (ClassListContains("has-carousel-beside") ? BesideCarousel : 1);
  // Rounds down, with 16 taken off and at least 366 for each column. A width of 800 gives 784 /
  // 366, so 2 columns; beside the carousel 800 * 0.58 = 464 leaves 448, so 1. A width of 0 still
  // gives 1.
  return std::max(1, static_cast<int>((width - 16) / Narrowest));
}

void UIDirectory::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const auto isOther = [this] {
    // Written as a negation so that a width that is not a number counts as hidden too, which <= 0
    // would miss.
    const bool isHidden = !(Layout().width > 0);
    return _collection && !isHidden && (_columns != ColumnsOf({}) || _isLandscape != Screen::IsLandscape());
  };
  // Put off because Renew rebuilds the hierarchy whose layout is being reported. It is asked again
  // when it runs: several events may have been scheduled, and the first Draw brings _columns and
  // _isLandscape up to date for the rest.
  if (isOther()) Schedule([this, isOther] {
    if (isOther()) Renew(*_sections);
  }).Keep();
}

// --- The carousel, and what stays at the top in its place

void UIDirectory::OnScrolled(float offset) {
  _scrollUp->SetDisplay(offset > 0);
  if (!ClassListContains("has-carousel")) return;
  const float bar = Screen::SafeArea().Top + 56;
  // Whoever pulls the list down pulls the picture larger.
  _carousel->Style().SetTop(std::min(0.0f, offset));
  // Above as long as the given end is still below the bar. With a safe area of 44 the bar is 100,
  // so a stage 300 high counts as gone from offset 200 on.
  const auto placeBefore = [&](float end) { return offset < end - bar ? CarouselPlace::Above : CarouselPlace::None; };
  const auto place = placeBefore(_stage->Layout().height);
  // Only on a change, since it moves the filter row to another parent.
  if (place != _carouselPlace) ShowCarousel(place);
  // Comes after ShowCarousel, which reports by the whole stage, so that the answer by the words is
  // the last one heard.
  if (OnCarouselMoved) OnCarouselMoved(placeBefore(_carousel->WordsTop()));  // no button lies on words
}

void UIDirectory::ShowCarousel(CarouselPlace place) {
  _carouselPlace = place;
  const bool isAbove = place == CarouselPlace::Above;
  _carousel->SetRunning(place != CarouselPlace::None);
  // There is one filter row for two containers: it scrolls below the carousel while that is
  // visible, and otherwise sits in the fixed container, which is hidden in the first case.
  _filtersContainer->SetDisplay(!isAbove);
  (isAbove ? *_filtersBelowCarousel : *_filtersContainer).Add(_filterRow);
  if (OnCarouselMoved) OnCarouselMoved(place);
}

void UIDirectory::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnCarouselMoved = nullptr;
}

void UIDirectory::OnDispose() {
  // Loading and listening end first, so that no answer or signal draws into a view that is being
  // taken apart.
  _loading.Cancel();
  _listening.clear();
  RemoveCollection();
  // RemoveCollection only detaches these two, as they outlive each collection, so they are
  // disposed here.
  _carousel->Dispose();
  _filterRow->Dispose();
}

}  // namespace Vaziza::UI
