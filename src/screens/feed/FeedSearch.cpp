/*
 * Searches for people and for hashtags while somebody types. UpdateQuery turns the text into a
 * query, in which anything under three UTF-16 units becomes empty, and gives it to a provider. The
 * provider asks for one page after another, and shows recent people or suggested hashtags if the
 * first page has no results. Bind creates the providers, so it has to run before UpdateQuery.
 */
#include "screens/feed/FeedSearch.h"

#include "commands/People.h"
#include "core/RichText.h"
#include "l10n/strings/screens/feed.h"
#include "screens/feed/UIFollowSuggestions.h"
#include "screens/people/UIUserListCell.h"
#include "social/feed/FeedManager.h"
#include "ui/lists/UICollectionSearchProvider.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserSearch, UIView)
VIEW_CLASS(UIHashtagSearch, UIView)
VIEW_CLASS(UIHashtagSearchCell, UIView)

namespace {

// What both searches share: an empty text is a search too, and is sent as no query at all. If it
// brings nothing, there is no line about missing results, since nobody has asked for anything.
template <class T>
class SearchProvider : public UICollectionSearchProvider<T> {
 protected:
  // Without a text the servers have something to propose.
  bool CanSearch(const std::string& text) const override {
    return text.empty() || UICollectionSearchProvider<T>::CanSearch(text);
  }
  std::optional<std::string> Query() const { return this->Text().empty() ? std::nullopt : std::optional(this->Text()); }
  Ref<UIView> EmptyCell() override {
    return this->Text().empty() ? nullptr : UIEmptyState::Instantiate(Strings::no_results);
  }
};

// Shorter texts find nothing: what is proposed stays there.
std::string ToQuery(const std::string& text) { return Utf16Length(text) < 3 ? "" : text; }

}  // namespace

// --- People

class UIUserSearch::Provider final : public SearchProvider<UserStatus> {
 public:
  explicit Provider(UIUserSearch& page) : _page(page) {}

 private:
  Task<Result> SearchPageAsync(std::string, PageRequest page) override {
    auto found = co_await SearchUsersAsync(Query(), page.Index);
    // The recent people come as a single page, so nothing more is asked for after them.
    if (found.SearchResult.empty() && page.Index == 0) co_return PrefetchResult(std::move(found.Recent), false);
    // An empty later page ends the list even if the answer promises more; otherwise the same end
    // would be asked for again.
    if (found.SearchResult.empty()) found.HasMore = false;
    co_return PrefetchResult(std::move(found.SearchResult), found.HasMore);
  }
  std::string IdOf(const UserStatus& status) const override { return status.User ? status.User->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIUserListCell>(); }
  void BindCell(UIView& cell, int index) override {
    SearchProvider::BindCell(cell, index);
    auto& line = static_cast<UIUserListCell&>(cell);
    line.Show(Items()[size_t(index)]);
    // Taken over when the cell is bound, so OnUserClicked should be set before the first results
    // come.
    line.OnPress = _page.OnUserClicked;
  }

  UIUserSearch& _page;
};

void UIUserSearch::Bind() {
  _provider = std::make_shared<Provider>(*this);
  _results->SetProvider(_provider);
  _suggested->SetProvider(std::make_shared<FollowSuggestionProvider>(1));
}

// With "an" the query is empty, so the recent label and the suggestions show; "ann" hides both and
// is searched for.
void UIUserSearch::UpdateQuery(const std::string& text) {
  const auto query = ToQuery(text);
  _recentLabel->SetDisplay(query.empty());
  _suggestedSection->SetDisplay(query.empty());
  _results->Section()->HideWhenEmpty = query.empty();  // one sees that it searches
  _collection->Rebuild(false);
  _provider->Search(query);
}

void UIUserSearch::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnUserClicked = nullptr;
}

// --- Hashtags

class UIHashtagSearch::Provider final : public SearchProvider<HashtagInfo> {
 public:
  std::function<void(bool areSuggested)> OnLoaded;

 private:
  Task<Result> SearchPageAsync(std::string, PageRequest page) override {
    auto found = co_await Module::Get<FeedManager>().SearchHashtagsAsync(Query(), false, page.Index);
    // The first page decides and later ones keep to it, so suggestions do not get mixed in when a
    // real search runs out on page two.
    if (page.Index == 0) _areSuggested = found.SearchResult.empty();
    if (_areSuggested) co_return PrefetchResult(std::move(found.Suggested), false);
    if (found.SearchResult.empty()) found.HasMore = false;
    co_return PrefetchResult(std::move(found.SearchResult), found.HasMore);
  }
  std::string IdOf(const HashtagInfo& hashtag) const override { return hashtag.Name; }
  Ref<UIView> AsyncCellForIndex(int index) override { return UIHashtagSearchCell::Instantiate(Items()[size_t(index)]); }
  void OnLoadingFinished(bool success) override {
    SearchProvider::OnLoadingFinished(success);
    // False for an empty list, so that the label does not stand above nothing.
    if (OnLoaded) OnLoaded(_areSuggested && !Items().empty());
  }

  bool _areSuggested = false;  // also where nothing was found
};

void UIHashtagSearch::Bind() {
  _provider = std::make_shared<Provider>();
  _provider->OnLoaded = [this](bool areSuggested) {
    _suggestedLabel->SetDisplay(areSuggested);
    _collection->Rebuild(false);
  };
  _results->SetProvider(_provider);
}

// OnLoaded captures the view, while a search may still be under way, so it is taken off here. The
// provider is null if Bind has not run.
void UIHashtagSearch::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  if (_provider) _provider->OnLoaded = nullptr;
}

void UIHashtagSearch::UpdateQuery(const std::string& text) {
  // The sign goes before the length is measured: "#art" searches for "art", but "#ar" leaves two
  // letters and brings the suggestions. Just one leading sign is removed.
  _provider->Search(ToQuery(text.starts_with('#') ? text.substr(1) : text));
}

Ref<UIHashtagSearchCell> UIHashtagSearchCell::Instantiate(const HashtagInfo& hashtag) {
  auto cell = UIView::Instantiate<UIHashtagSearchCell>();
  // Tags are removed from what is shown, while the press below passes the name on as it came.
  cell->_hashtag->SetText(Strings::hashtag_name, RichTextUtils::RemoveAllTags(hashtag.Name));
  cell->_count->SetPluralText(Strings::num_posts, hashtag.Count);
  cell->_sign->SetDisplay(hashtag.ThumbnailUrl.empty());
  cell->_thumbnail->Load(hashtag.ThumbnailUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  BindPress(*cell, [name = hashtag.Name] { ScheduleCommand(RouteToHashtag{name}); },
            {.effect = PressEffect::Highlight});
  return cell;
}

}  // namespace Vaziza::UI
