/*
 * Fills a profile page with a grid of somebody's posts, or of their looks alone. Instantiate makes
 * the provider that the other methods use without asking whether it is there, so pages have to
 * come from it. The cells get that provider only when the page is first displayed while stale, and
 * this starts the loading; later displays and signals refresh the same provider. What it does
 * while refreshing goes back to the owner of the page through OnLoaded.
 */
#include "screens/profile/UIProfilePosts.h"

#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/Constants.h"
#include "core/signals/FeedSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/profile.h"
#include "screens/feed/posts/PostGridProvider.h"
#include "social/User.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionGridLayout.h"
#include "ui/popups/UIActionSheet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfilePosts, UIView)

namespace {

struct Words {
  LocalizedString Own, OwnButton, Hidden;
};
constexpr Words PostWordsOf(ProfilePostsMode mode) {
  if (mode == ProfilePostsMode::Looks) {
    return {Strings::share_your_first_look, Strings::create_look_post, Strings::private_looks_placeholder};
  }
  return {Strings::shared_post_appears_in_profile, Strings::create_your_first_post, Strings::private_posts_placeholder};
}

// The fetch outlives this call, so it holds copies of the id and the type. Each page asks for what
// follows LastId; in Posts mode the type is nullopt, so no single type is named.
PostsDataProvider::Fetch FetchPosts(std::string userId, ProfilePostsMode mode) {
  const auto type = mode == ProfilePostsMode::Looks ? std::optional(PostType::Look) : std::nullopt;
  return [=](PostsDataProvider::NextPage page) {
    return Module::Get<FeedManager>().GetUserPostsAsync(userId, page.LastId, type);
  };
}

class ProfilePostsProvider final : public PostGridProvider {
 public:
  // The base is initialised before the members, so the id is read from profile before it is moved
  // away.
  ProfilePostsProvider(Ref<const UserProfile> profile, ProfilePostsMode mode)
      : PostGridProvider(FetchPosts(profile->UserStatus.User->Id, mode), fbs::feed::ScreenContext::Profile, true),
        _profile(std::move(profile)),
        _words(PostWordsOf(mode)) {
    // EmptyCell reads this too, to choose which of the two privacy settings counts.
    IsOfLooks = mode == ProfilePostsMode::Looks;
    if (IsOfLooks && _profile->UserStatus.User->IsLocal()) {
      List.CreatePost = [] { ScheduleCommand(RouteToCreatePost()); };
    }
  }

 private:
  // Three cases: owners get a button that leads to a new post, visitors who are shut out get the
  // hidden text, and the others read that nothing has been posted yet.
  Ref<UIView> EmptyCell() override {
    const auto& status = _profile->UserStatus;
    if (status.User->IsLocal()) {
      auto empty = UIEmptyState::Instantiate(_words.Own);
      empty->AddButton(_words.OwnButton, [] { ScheduleCommand(RouteToCreatePost()); });
      return empty;
    }
    const auto state = status.User->FollowState;  // perhaps another one than when the page opened
    // FollowState wins where it is set: with Following the answer is yes even if IsFollowedByMe is
    // still false. The older flag counts only where there is no state.
    const bool isFollowed = state ? state == UserFollowState::Following || state == UserFollowState::Friends
                                  : status.IsFollowedByMe;
    // Each mode heeds its own setting: with HideLooks on and HideNewsfeed off, a visitor who does
    // not follow sees the door among the looks, but the ordinary empty text among the posts.
    const bool isHidden = (IsOfLooks ? _profile->HideLooks : _profile->HideNewsfeed) && !isFollowed;
    auto empty = UIEmptyState::Instantiate(isHidden ? _words.Hidden : Strings::user_hasnt_posted_anything_yet);
    empty->EnableInClassList("profile-posts__door", isHidden);
    return empty;
  }

  const Ref<const UserProfile> _profile;
  const Words _words;
};

void OpenOwnerPostMenu(const Ref<UserPost>& post) {
  // Icon and title are chosen as the menu opens; the action holds the post itself.
  UIActionSheet::Button pin{.Icon = post->IsPinned ? "icon-pin-small" : "icon-pin-unfilled",
                            .Title = post->IsPinned ? Strings::unpin : Strings::pin,
                            .Action = [post] { ScheduleCommand(UpdatePostPinStatus{post}); }};
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = {{{std::move(pin)}}}}});
}

}  // namespace

Ref<UIProfilePosts> UIProfilePosts::Instantiate(const Ref<const UserProfile>& profile, ProfilePostsMode mode) {
  auto page = UIView::Instantiate<UIProfilePosts>();
  page->_provider = std::make_shared<ProfilePostsProvider>(profile, mode);
  // Only owners get the menu; on other profiles this page sets no long click.
  if (profile->UserStatus.User->IsLocal()) page->_provider->OnLongClick = OpenOwnerPostMenu;
  // The page is captured as a bare pointer: with a Ref the page would own the provider, the
  // provider the callback, and the callback the page. OnLoaded is looked up at each call, so it
  // may be set or dropped later, and it runs for either value of the flag.
  page->_listening = page->_provider->RefreshingChanged.Add([self = page.get()](bool) {
    if (self->OnLoaded) self->OnLoaded();
  });
  return page;
}

// Squares; in lying windows more of them beside each other, as long as one can read what they say.
void UIProfilePosts::Bind() {
  auto layout = std::make_shared<UICollectionGridLayout>();
  layout->CellSizeProvider = [](float width) {
    const float least = width < 240 ? 2 : 3;
    // Upright there are always 3 columns. In landscape a width of 600 gives floor(5.71) = 5, 1000
    // gives 9 and is held at 5, and 200 gives 1 and is raised to 2.
    const float columns = Screen::IsLandscape() ? std::clamp(std::floor(width / 105), least, 5.0f) : 3;
    return Vector2{width / columns - 0.01f, width / columns};  // rounding shall not cost a column
  };
  _cells->SetCellLayout(std::move(layout));
}

void UIProfilePosts::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::PostCreated>([this](auto&) { Reset(); });
  // Unpinning does not scroll, nor does a signal whose post is no UserPost.
  ListenWhileDisplayed<Signals::PostPinned>([this](auto& signal) {  // it comes first now
    const auto post = As<UserPost>(signal.Post);
    if (post && post->IsPinned) _collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
  });
  ListenWhileDisplayed<Signals::ProfilePostHiddenStatusChanged>([this](auto&) { _provider->Refresh(); });
  AddStaleListener<Signals::PostCreated>();
  AddStaleListener<Signals::ProfilePostHiddenStatusChanged>();
  // A page that is still fresh keeps its items and its place when it is displayed again.
  if (!IsStale()) return;
  if (_cells->Provider()) _provider->Refresh();
  else _cells->SetProvider(_provider);  // which begins to load
  EndLoading();  // the list tells by itself
}

bool UIProfilePosts::HasPosts() const { return !_provider->Items().empty(); }

// The provider's listener stays connected, but finds OnLoaded empty from here on and does nothing.
void UIProfilePosts::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnLoaded = nullptr;
}

// Unlike Renew, this also scrolls to the beginning and passes true to the refresh.
void UIProfilePosts::Reset() {
  _collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
  _provider->Refresh(true);
}

void UIProfilePosts::Renew() { _provider->Refresh(); }

}  // namespace Vaziza::UI
