/*
 * Turns directory sections into the lines of a list and gives each line its cell. An entry becomes
 * a place or a banner, and a section becomes one line or many, depending on its type.
 * AsyncCellForIndex picks the cell by the line's Type and Bind casts it back by the same Type, so
 * the two must agree on every kind. DirectorySectionProvider pages through one section, while
 * DirectoryStaticProvider puts all sections on a single page.
 */
#include "screens/places/directory/DirectoryProviders.h"

#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/UIDirectoryBanner.h"
#include "screens/places/directory/UIDirectorySectionHeaderCell.h"
#include "screens/places/directory/UIWorldPagesCell.h"

namespace Vaziza::UI {

using Kind = DirectoryProviderEntry::Kind;
using fbs::room::directory::DirectorySectionType;

namespace {

// Entries without a place are left out, so whoever gets the result has no null places to deal
// with.
std::vector<Ref<ILocationInfo>> LocationsOf(const DirectorySection& section) {
  std::vector<Ref<ILocationInfo>> locations;
  for (auto& entry : section.Entries) {
    if (auto location = entry.Location()) locations.push_back(std::move(location));
  }
  return locations;
}

}  // namespace

// What cannot be shown has no line.
std::vector<DirectoryProviderEntry> GetDirectoryProviderEntries(const std::vector<DirectoryEntry>& entries) {
  std::vector<DirectoryProviderEntry> lines;
  for (auto& entry : entries) {
    if (entry.Location()) lines.push_back({Kind::Location, entry});
    else if (entry.Banner) lines.push_back({Kind::Banner, entry});
  }
  // If no entry can be shown, one default line of kind EmptyState stands in for them and shows the
  // NothingThere text.
  if (lines.empty()) lines.emplace_back();
  return lines;
}

std::vector<DirectoryProviderEntry> GetDirectoryProviderEntries(const Ref<const DirectorySection>& section) {
  // Pages and compact groups are one line that holds the whole section, while a list has a line
  // for each entry: six places make one line or six. A carousel gives none.
  switch (section->Type) {
    case DirectorySectionType::HorizontalPages: return {{.Type = Kind::Horizontal, .Section = section}};
    case DirectorySectionType::Compact: return {{.Type = Kind::Compact, .Section = section}};
    case DirectorySectionType::List: return GetDirectoryProviderEntries(section->Entries);
    case DirectorySectionType::Carousel: break;
  }
  return {};
}

// --- Lines

// Servers may list a place under another entry on the next page.
std::string DirectoryBaseProvider::IdOf(const DirectoryProviderEntry& line) const {
  return line.Type == Kind::Location ? IdOfPlace(*line.Entry.Location()) : "";
}

float DirectoryBaseProvider::EstimatedSizeForIndex(int index) {
  if (index < 0 || index >= std::ssize(Items())) return -1;
  constexpr float Row = 112, Title = 60, Group = 128, Pages = 340, Message = 200;
  const auto& line = Items()[index];
  switch (line.Type) {
    case Kind::Location: return Row;
    case Kind::Compact: return Group;
    case Kind::Horizontal: return Pages;
    case Kind::SectionHeader: return Title;
    // The height grows with the places in the banner: three of them give 128 + 3 * 112 = 464.
    case Kind::Banner: return Group + Row * static_cast<float>(line.Entry.Banner->Entries.size());
    case Kind::EmptyState: return Message;
  }
  return -1;
}

Ref<UIView> DirectoryBaseProvider::AsyncCellForIndex(int index) {
  switch (Items()[index].Type) {
    case Kind::Location: return UILocationCell::Instantiate();
    case Kind::Compact: return UIView::Instantiate<UIWorldSmallPagesCell>();
    case Kind::Horizontal: return UIView::Instantiate<UIWorldPagesCell>();
    case Kind::SectionHeader: return UIView::Instantiate<UIDirectorySectionHeaderCell>();
    case Kind::Banner: return Engine::Make<UICompoundBannerCell>();
    case Kind::EmptyState: break;
  }
  return UIEmptyState::Instantiate(_options.NothingThere);
}

UILocationCell::Options DirectoryBaseProvider::OptionsOf(const DirectoryEntry& entry) const {
  return {.Caption = entry.ExpiringLocation ? entry.ExpiringLocation->Caption : "",
          .Style = _options.Style,
          .AdMetadata = entry.AdMetadata,
          .AdsTracker = _options.AdsTracker,
          .OnTap = _options.OnTap};
}

// The casts are unchecked and rely on the cell having been made for a line of the same kind.
void DirectoryBaseProvider::Bind(UIView& cell, int index) {
  const auto& line = Items()[index];
  switch (line.Type) {
    case Kind::Location: {
      // Of both, the room is the place that lists show.
      const Ref<ILocationInfo> room = line.Entry.Room;
      return static_cast<UILocationCell&>(cell).BindLocation(room ? room : line.Entry.Location(),
                                                             OptionsOf(line.Entry));
    }
    // The small pages get only the places; captions, ads and taps from OptionsOf reach the single
    // lines and the horizontal pages.
    case Kind::Compact: return static_cast<UIWorldSmallPagesCell&>(cell).BindLocations(LocationsOf(*line.Section));
    case Kind::Horizontal: {
      std::vector<UIWorldPagesCell::Entry> entries;
      for (auto& entry : line.Section->Entries) {
        if (auto location = entry.Location()) entries.push_back({std::move(location), OptionsOf(entry)});
      }
      return static_cast<UIWorldPagesCell&>(cell).BindEntries(std::move(entries));
    }
    case Kind::SectionHeader: return static_cast<UIDirectorySectionHeaderCell&>(cell).BindSection(line.Section);
    case Kind::Banner: return static_cast<UICompoundBannerCell&>(cell).BindBanner(*line.Entry.Banner);
    case Kind::EmptyState: return;
  }
}

// --- One section

Task<DirectorySectionProvider::Result> DirectorySectionProvider::FetchPageAsync(PageRequest page) {
  // The first page is already in the section if _hasPaging is set at all, even to false; the
  // constructor that takes a Choice leaves it empty, so everything is fetched. A changed choice
  // needs the server too. More pages follow only if _hasPaging is true and there is a next id,
  // which then comes back as the cursor.
  if (page.Index == 0 && _hasPaging && _choice == _given) {
    const std::string next = _section->NextPageId.value_or("");
    co_return PrefetchResult(GetDirectoryProviderEntries(_section), *_hasPaging && !next.empty(), next);
  }
  const auto cursor = page.Cursor.empty() ? std::nullopt : std::optional(page.Cursor);
  std::vector<std::string> filters;
  if (!_choice.FilterId.empty()) filters.push_back(_choice.FilterId);
  const auto answer = co_await RoomDirectoryManager::GetDirectorySectionAsync(
      _section->Id, cursor, std::nullopt, std::move(filters), _choice.Languages);
  // Checked after the wait, as the choice may have changed meanwhile; pages of another choice do
  // not continue what the directory has begun.
  if (OnPage && Cells() && _choice == _given) OnPage(cursor, answer);
  const std::string next = answer.NextPageId.value_or("");
  co_return PrefetchResult(GetDirectoryProviderEntries(answer.Entries), !next.empty(), next);
}

// The same choice again loads nothing. A new one has to be stored before the refresh, because
// FetchPageAsync reads it from _choice.
void DirectorySectionProvider::Choose(Choice choice) {
  if (choice == _choice) return;
  _choice = std::move(choice);
  RefreshNow();
}

Ref<UIDirectorySectionHeaderCell> DirectorySectionProvider::PrepareSectionHeader() {
  if (_section->Title.empty()) return nullptr;
  auto header = UIView::Instantiate<UIDirectorySectionHeaderCell>();
  header->BindSection(_section, _choice.Languages);
  // The title stands above the list whose provider this is.
  const auto weak = std::weak_ptr(std::static_pointer_cast<DirectorySectionProvider>(shared_from_this()));
  // The header does not keep the provider alive; a choice made after the provider has gone does
  // nothing. The provider itself must already be held by a shared pointer here.
  header->OnChoice = [weak](std::string filterId, std::vector<std::string> languages) {
    if (const auto self = weak.lock()) self->Choose({std::move(filterId), std::move(languages)});
  };
  return header;
}

// --- A whole directory

// A place may stand in several of its lists.
std::string DirectoryStaticProvider::IdOf(const DirectoryProviderEntry& line) const {
  const auto id = DirectoryBaseProvider::IdOf(line);
  // The same place in sections a and b gets two different ids. An empty id stays empty instead of
  // becoming the section's.
  return id.empty() ? id : line.Section->Id + " " + id;
}

Task<DirectoryStaticProvider::Result> DirectoryStaticProvider::FetchPageAsync(PageRequest) {
  const auto directory = co_await Module::Get<RoomDirectoryManager>().GetDirectoryAsync(
      {.Placement = _placement, .PlacementId = _placementId});
  std::vector<DirectoryProviderEntry> lines;
  for (auto& each : directory->Sections) {
    // This pointer shares ownership of the whole directory, so a section stays valid as long as a
    // line holds it.
    const auto section = Ref<const DirectorySection>(directory, &each);
    if (!section->Title.empty()) lines.push_back({.Type = Kind::SectionHeader, .Section = section});
    for (auto& line : GetDirectoryProviderEntries(section)) {
      // Lines of a list come without a section, and IdOf needs one for each place.
      line.Section = section;
      lines.push_back(std::move(line));
    }
  }
  // Tells whether the directory has sections at all, even if none of them gave a line.
  if (_onLoaded) _onLoaded(!directory->Sections.empty());
  co_return PrefetchResult(std::move(lines), false);
}

}  // namespace Vaziza::UI
