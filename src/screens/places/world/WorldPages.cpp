/*
 * Builds the pages reached from a world: its posts, its followers, the worlds of a section and the
 * rooms people own in it. Each has a static Instantiate that creates the view, fills it from the
 * given data and connects it to its list, mostly through a provider that fetches page by page.
 * Posts and rooms also keep the profile, because their buttons and listeners need it later.
 * Profiles are shared, so following a world replaces the page's profile with a changed copy.
 */
#include "screens/places/world/WorldPages.h"

#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/places/world.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/posts/FeedVideoPlaybackManager.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/people/UsersProvider.h"
#include "screens/places/Settings.h"
#include "screens/places/directory/UIDirectory.h"
#include "screens/places/directory/UILocationCell.h"
#include "screens/places/room/UIRoomSettings.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/rewards/UICurrency.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldPosts, UINavigationView)
VIEW_CLASS(UIWorldFollowers, UINavigationView)
VIEW_CLASS(UIWorldsSection, UINavigationView)
VIEW_CLASS(UIWorldDirectory, UINavigationView)

// --- Posts

Ref<UIWorldPosts> UIWorldPosts::Instantiate(Ref<const WorldProfile> world) {
  auto page = UIView::Instantiate<UIWorldPosts>();
  // A world without an owner counts as somebody else's, so it offers the follow button unless it
  // is already followed.
  const bool isOwn = world->Owner && world->Owner->IsLocal();
  page->NavigationItem().SetTitle(world->Info->WorldName);
  page->NavigationItem().SetRight(isOwn ? page->_createPost.Get() : page->_follow.Get());
  page->_createPost->SetDisplay(isOwn);
  page->_follow->SetDisplay(!isOwn && !world->IsFollowed);

  // The provider captures a copy of the id and neither page nor profile, so it doesn't keep them
  // alive.
  page->_provider = std::make_shared<PostsDataProvider>([id = world->Info->Id](auto next) -> Task<PostPage> {
    PostPage page{.Posts = co_await WorldDirectoryManager::GetWorldPostsAsync(id, next.LastId)};
    // The reply has no flag for more, so a page that isn't empty is taken to have a successor.
    // With 45 posts in pages of 20, the requests bring 20, 20 and 5, and a fourth, empty one ends
    // the list. The test also guards back(), which is undefined on an empty vector.
    page.HasMore = !page.Posts.empty();
    if (page.HasMore) page.LastId = page.Posts.back()->Id;
    co_return page;
  });
  page->_provider->List.Playback = std::make_shared<FeedVideoPlaybackManager>(*page->_collection);
  page->_pullToRefresh->RefreshWith(page->_provider);
  page->_cells->SetProvider(page->_provider);
  // This comes last, as the lines above still read the parameter.
  page->_world = std::move(world);
  return page;
}

void UIWorldPosts::Bind() {
  BindPress(*_createPost, [this] { ScheduleCommand(RouteToCreatePost{_world->Info}); });
  BindPress(*_follow, [this] { Follow(); });
  _listening = Signal::AddListener<Signals::PostCreated>([this](auto& signal) {
    const auto post = As<UserPost>(signal.Post);
    // Reviews and posts about other worlds leave the list alone. The tests run from left to right,
    // so a post that isn't a UserPost or has no world is never read further.
    if (post && post->World && !post->IsReview() && post->World->Id == _world->Info->Id) _provider->Refresh();
  });
}

void UIWorldPosts::Follow() {
  // Hidden before the request starts, so that it can't be pressed a second time meanwhile.
  _follow->SetDisplay(false);
  // It looks at _world when it runs, not now. If the copy with IsFollowed has been stored, the
  // button stays hidden; if the request failed before that, it comes back.
  auto end = [this] { _follow->SetDisplay(!_world->IsFollowed); };
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<WorldDirectoryManager>().FollowWorldAsync(_world->Info->Id, true);
    // The profile is const and shared with whoever opened the page, so the change goes into a copy
    // and theirs stays as it was.
    auto followed = _world->Copy();
    followed->IsFollowed = true;
    _world = std::move(followed);
    ScheduleCommand(ShowConfirmationToast{Strings::following_world});
  }, {.modal = false, .disable = false, .callback = std::move(end)});
}

// --- Followers

Ref<UIWorldFollowers> UIWorldFollowers::Instantiate(const WorldProfile& world) {
  auto page = UIView::Instantiate<UIWorldFollowers>();
  page->NavigationItem().SetTitle(world.Info->WorldName);
  // This number comes from the profile and not from the list below, so the two can differ if
  // followers have changed since the profile was loaded.
  page->_summary->SetPluralText(Strings::num_followers, world.FollowerCount);
  page->_cells->SetProvider(std::make_shared<UsersProvider>(
      Strings::nothing_here_yet, [id = world.Info->Id](auto request) -> Task<UsersProvider::Result> {
        auto followers = co_await WorldDirectoryManager::GetWorldFollowersAsync(id, request.Index);
        co_return PrefetchResult(std::move(followers.Users), followers.HasMore);
      }));
  return page;
}

// --- Worlds

namespace {

class WorldsSectionProvider final : public UICollectionSkeletonAsyncProvider<Ref<WorldInfo>> {
 public:
  explicit WorldsSectionProvider(std::string sectionId) : _sectionId(std::move(sectionId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto worlds = co_await WorldDirectoryManager::GetWorldsAsync(_sectionId, page.Index);
    co_return PrefetchResult(std::move(worlds.Worlds), worlds.HasMore);
  }
  std::string IdOf(const Ref<WorldInfo>& world) const override { return world->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UILocationCell::Instantiate(); }
  void Bind(UIView& cell, int index) override { static_cast<UILocationCell&>(cell).BindLocation(Items()[index]); }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIRoomSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 10; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  const std::string _sectionId;
};

}  // namespace

Ref<UIWorldsSection> UIWorldsSection::Instantiate(const WorldSection& section) {
  auto page = UIView::Instantiate<UIWorldsSection>();
  page->NavigationItem().SetTitle(section.Title);
  auto provider = std::make_shared<WorldsSectionProvider>(section.Id);
  // Pulling and showing have to share one provider, or a pull would refresh a list that nobody
  // sees. It is passed here first because the next line moves it away.
  page->_pullToRefresh->RefreshWith(provider);
  page->_worlds->SetProvider(std::move(provider));
  return page;
}

// --- Rooms

Ref<UIWorldDirectory> UIWorldDirectory::Instantiate(Ref<WorldProfile> world) {
  auto page = UIView::Instantiate<UIWorldDirectory>();
  page->_directory->SetUp(RoomDirectoryPlacement::OwnedRooms, world->Info->Id);
  // A price of 0 hides the price altogether instead of showing a zero.
  page->_createPrice->SetDisplay(world->OwnedRoomPrice > 0);
  page->_createPrice->SetCurrency({.Amount = world->OwnedRoomPrice});
  // Worlds without the age limit pass for everyone. With it, the local user must be verified as
  // above 18, and CanInstantiate is required in either case.
  const bool isOldEnough = !world->Info->Requires18Plus || User::Local()->IsAgeVerifiedAbove18;
  page->_creationContainer->SetDisplay(world->CanInstantiate && isOldEnough);
  page->_world = std::move(world);
  return page;
}

void UIWorldDirectory::Bind() {
  NavigationItem().SetTitle(Strings::active_rooms);
  BindPress(*_createButton, [this] { Create(); });
}

// Before somebody pays for the first time, they read what for.
void UIWorldDirectory::Create() {
  // The callback captures the world and not the page, so the popup can still call it after this
  // page is gone.
  auto create = [world = _world] { ScheduleCommand(UICreateRoom::InstantiateForOwnedRoom(world)->OpenCommand()); };
  // At price 0, or once the information has been shown, creation starts directly. At price 100
  // with the setting still unset, the popup opens first and receives the same callback to continue
  // with.
  if (_world->OwnedRoomPrice <= 0 || Settings::RoomSubscriptionInfoShown.Get()) return create();
  ScheduleCommand(OpenPopup{.View = UICreateOwnedRoomInfo::Instantiate(create), .Config = PopupConfig::ActionSheet()});
}

}  // namespace Vaziza::UI
