/*
 * Finds rooms and worlds by a text and lists them as location cells. UpdateQuery passes the text
 * to a provider, which fetches the pages and reports back through its two callbacks; these set the
 * suggested tags, the heading over recent places and the collection. An empty text is a query of
 * its own, answered with recent places. Rooms and worlds share all of this and differ in the
 * provider that MakeProvider returns.
 */
#include "screens/places/search/UIPlacesSearch.h"

#include "l10n/strings/screens/places/search.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/places/directory/UILocationCell.h"
#include "ui/lists/UICollectionSearchProvider.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomsSearch, UIView)
VIEW_CLASS(UIWorldsSearch, UIView)

class PlacesSearchProvider : public UICollectionSearchProvider<Ref<ILocationInfo>> {
 public:
  std::function<void(const std::vector<std::string>& tags)> OnSuggestions;
  std::function<void()> OnLoaded;

 protected:
  // Without a text it finds what the user knows.
  bool CanSearch(const std::string& text) const override {
    return text.empty() || UICollectionSearchProvider::CanSearch(text);
  }
  std::string IdOf(const Ref<ILocationInfo>& place) const override { return IdOfPlace(*place); }
  Ref<UIView> AsyncCellForIndex(int) override { return UILocationCell::Instantiate(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    // The cast holds because AsyncCellForIndex makes nothing but UILocationCell.
    static_cast<UILocationCell&>(cell).BindLocation(Items()[index]);
  }
  Ref<UIView> EmptyCell() override {
    return Text().empty() ? nullptr : UIEmptyState::Instantiate(Strings::no_matching_results);
  }
  void OnLoadingFinished(bool success) override {
    UICollectionSearchProvider::OnLoadingFinished(success);
    // Reported after a failure as well; whoever listens looks at Items() to see what is there.
    if (OnLoaded) OnLoaded();
  }
};

namespace {

// Reads concrete places and widens them to ILocationInfo one by one, since a vector of one pointer
// type does not convert to a vector of another.
template <class Place, class Tables>
std::vector<Ref<ILocationInfo>> ReadPlaces(const Tables* tables) {
  const auto places = ReadAll<Place>(tables);
  return {places.begin(), places.end()};
}

// An older service knows rooms that the newer one doesn't. It is asked if that finds nothing, and has further pages.
class RoomsSearchProvider final : public PlacesSearchProvider {
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    // Spaces alone count as no text, so the recent rooms are read from the answer.
    const bool isBlank = Trim(text).empty();
    if (page.Cursor.empty()) {
      const auto answer = co_await RoomDirectoryManager::SearchRoomsAsync(text, page.Index);
      auto places = ReadPlaces<WorldInfo>(isBlank ? answer->recent() : answer->result());
      if (!places.empty()) co_return PrefetchResult(std::move(places), false);
    }
    // The cursor counts pages of the older service. If the newer one finds nothing, the cursor is
    // still empty, page 0 is asked for and "1" is handed on; the next call skips the newer service
    // and asks for page 1. An empty page ends it.
    const int legacyPage = Parse<int>(page.Cursor).value_or(0);
    const auto answer = co_await RoomDirectoryManager::SearchLegacyRoomsAsync(text, legacyPage);
    auto places = ReadPlaces<RoomInfo>(isBlank ? answer->recent() : answer->result());
    const bool hasMore = !places.empty();
    co_return PrefetchResult(std::move(places), hasMore, fmt::to_string(legacyPage + 1));
  }
  Ref<UIView> EmptyCell() override {  // who is new has been nowhere yet
    return Text().empty() ? UIEmptyState::Instantiate(Strings::search_for_a_room) : PlacesSearchProvider::EmptyCell();
  }
};

class WorldsSearchProvider final : public PlacesSearchProvider {
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    const auto answer = co_await WorldDirectoryManager::SearchWorldsAsync(text, page.Index);
    OnSuggestions(text.empty() ? Texts(answer->suggested_tags()) : std::vector<std::string>());
    // The recent worlds come as one list without further pages, whatever has_more() says.
    if (text.empty()) co_return PrefetchResult(ReadPlaces<WorldInfo>(answer->recent()), false);
    co_return PrefetchResult(ReadPlaces<WorldInfo>(answer->result()), answer->has_more());
  }
};

}  // namespace

void PlacesSearch::Bind() {
  _provider = MakeProvider();
  _provider->OnSuggestions = [this](auto& tags) { ShowSuggestions(tags); };
  _provider->OnLoaded = [this] {
    // The heading belongs to the list of an empty text, and goes if that list has nothing in it.
    _recentLabel->SetDisplay(_provider->Text().empty() && !_provider->Items().empty());
    _collection->Rebuild(false);
  };
  ShowSuggestions({});
  _cells->SetProvider(_provider);
}

void PlacesSearch::UpdateQuery(const std::string& query) {
  // Hides at once what belongs to the empty text, without waiting for the answer. When the text is
  // emptied again, heading and tags come back with the provider's callbacks.
  if (!query.empty()) {
    _recentLabel->SetDisplay(false);
    ShowSuggestions({});
  }
  _collection->Rebuild(false);
  _provider->Search(query);
}

void PlacesSearch::ShowSuggestions(const std::vector<std::string>& tags) {
  _suggestedTags->SetDisplay(!tags.empty());
  ClearAndDisposeChildren(*_tagsContainer);
  for (auto& tag : tags) {
    auto pill = UILabel::EmojiPrelocalized(tag);
    pill->AddToClassList("pill");
    // The pill outlives this call and the list it was given, so the tag is captured by value.
    BindPress(*pill, [this, tag] {
      if (OnTagSelected) OnTagSelected(tag);
    });
    _tagsContainer->Add(pill);
  }
  _collection->Rebuild(false);
}

void PlacesSearch::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnTagSelected = nullptr;
  // There is no provider before Bind has made one.
  if (_provider) _provider->OnSuggestions = nullptr, _provider->OnLoaded = nullptr;
}

Ref<PlacesSearchProvider> UIRoomsSearch::MakeProvider() { return std::make_shared<RoomsSearchProvider>(); }
Ref<PlacesSearchProvider> UIWorldsSearch::MakeProvider() { return std::make_shared<WorldsSearchProvider>(); }

}  // namespace Vaziza::UI
