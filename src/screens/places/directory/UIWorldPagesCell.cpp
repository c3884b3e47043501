/*
 * Lays out places for sideways swiping in two forms: full cells stacked in the columns of a paging
 * scroll view, and small tiles spread over the pages of a page view. Both keep the list they were
 * last given and rebuild nothing when the same list comes again. The columns get new widths
 * whenever the geometry changes. The tiles settle their grid once, when a new list is bound, and
 * ViewForPage later cuts the list up by that same grid.
 */
#include "screens/places/directory/UIWorldPagesCell.h"

#include "rooms/ILocationInfo.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIWorldPagesCell, UIRecyclableCell)
VIEW_CLASS(UIWorldSmallCell, UIView)
VIEW_CLASS(UIWorldSmallPagesCell, UIRecyclableCell)

// --- Lines in columns

void UIWorldPagesCell::Bind() {
  _scrollView->IsPagingEnabled = true;
  _scrollView->IsScrollWheelEnabled = false;
}

// Who comes back to it finds the column where it was.
void UIWorldPagesCell::BindEntries(std::vector<Entry> entries) {
  constexpr size_t RowsPerColumn = 3;
  std::vector<Ref<ILocationInfo>> locations;
  for (auto& entry : entries) locations.push_back(entry.Location);
  // Stores the new list and compares it with the old one in one go. Only the places and their
  // order count here, not the options that come with them.
  if (std::exchange(_locations, locations) == locations) return;
  ClearAndDisposeChildren(*_columns);
  Ref<VisualElement> column;
  for (size_t i = 0; i < entries.size(); ++i) {
    // Seven entries open columns at 0, 3 and 6, which hold three, three and one.
    if (i % RowsPerColumn == 0) {
      column = Engine::Make<VisualElement>();
      _columns->Add(column);
    }
    auto cell = UILocationCell::Instantiate();
    cell->BindLocation(entries[i].Location, entries[i].Options);
    column->Add(cell);
  }
  UpdateWidths();
}

void UIWorldPagesCell::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIRecyclableCell::OnGeometryChanged(event);
  UpdateWidths();
}

// A bit of the next column shows that there is one.
void UIWorldPagesCell::UpdateWidths() {
  constexpr float Narrowest = 350, NextColumn = 32;
  const float width = Layout().width;
  // Before the first layout there is no usable width. Written this way round, the test turns away
  // NaN as well as zero.
  if (!(width > 0)) return;
  const int columns = std::max(1, static_cast<int>(width / Narrowest));
  // At a width of 800 two columns fit. With more than two, 32 stay free at the end and each is
  // (800 - 32) / 2 = 384 wide; with two or fewer, each gets 400.
  const float end = _columns->ChildCount() > columns ? NextColumn : 0;
  _scrollView->PageEndOffset = end;
  for (auto& column : _columns->Children()) {
    column->Style().SetWidth((width - end) / static_cast<float>(columns));
  }
}

// --- Tiles

Ref<UIWorldSmallCell> UIWorldSmallCell::Instantiate(const Ref<ILocationInfo>& location) {
  auto tile = UIView::Instantiate<UIWorldSmallCell>();
  tile->_thumbnail->Load(location->LocationThumbnailUrl(), {.resizeMode = ImageResizeMode::ScaleToFill});
  tile->_nameLabel->SetEmojiPrelocalizedText(location->Name);
  tile->_visitorsCountLabel->SetPrelocalizedText(fmt::to_string(location->ActiveUsersCount));
  BindPress(*tile, [location] { DirectoryHelper::OpenLocation(location); },
            {.onLongPress = [location] { DirectoryHelper::OpenLocationSlideup(location); }});
  return tile;
}

void UIWorldSmallPagesCell::Bind() {
  _smallPages->SetProvider(this);
  _smallPages->PageEndOffset = 16;
}
// The page view was given this cell itself in Bind, so it has to let go of it here.
void UIWorldSmallPagesCell::OnDispose() { _smallPages->SetProvider(nullptr); }

void UIWorldSmallPagesCell::BindLocations(std::vector<Ref<ILocationInfo>> locations) {
  if (locations == _locations) return;
  _locations = std::move(locations);
  constexpr int RowHeight = 68;
  constexpr float Narrowest = 180;
  const float width = Parent() ? Parent()->Layout().width : 0;
  const int count = static_cast<int>(_locations.size());
  // A width of 600 gives three columns in one row. At 300 only one would fit, but two is the
  // least, and then there are two rows. Without a parent or a layout it is two by two.
  _columns = width > 0 ? std::clamp(static_cast<int>(width / Narrowest), 2, 4) : 2;
  _rows = _columns > 2 ? 1 : 2;
  if (_rows == 1) _columns = std::clamp(count, 2, _columns);  // long names have the room that there is
  const int onPage = _columns * _rows;
  // The height follows the rows that are really filled: one or two places in two columns take 68,
  // three take 136, none take 0.
  _smallPages->Style().SetHeight(RowHeight * std::min(_rows, (count + _columns - 1) / _columns));
  _smallPages->PerformUpdates([&] {
    _smallPages->RemoveAllPages();
    // Rounded up, so five places at four to a page make two pages.
    _smallPages->AddPages((count + onPage - 1) / onPage);
  });
}

Ref<UIView> UIWorldSmallPagesCell::ViewForPage(int pageIndex) {
  auto page = Engine::Make<UIView>();
  page->AddToClassList("small-places");
  const int onPage = _columns * _rows, count = static_cast<int>(_locations.size());
  // The last page may be partly filled: with five places at four to a page, page 1 holds only the
  // place at 4.
  for (int i = pageIndex * onPage; i < std::min(count, (pageIndex + 1) * onPage); ++i) {
    auto place = Engine::Make<VisualElement>();
    place->Style().SetWidth(Engine::Length::Percent(100.0f / static_cast<float>(_columns)));
    place->Add(UIWorldSmallCell::Instantiate(_locations[i]));
    page->Add(place);
  }
  return page;
}

}  // namespace Vaziza::UI
