/*
 * Shows the page of a world, at first with the little that the given WorldInfo holds and then with
 * the profile that Load fetches. The latest post, the reviews and the release notes are loaded by
 * tasks of their own, and each drops its answer if a newer run has begun. ShowProfile writes the
 * profile into the view and runs again after each reload. Signals heard from Bind until OnDispose
 * keep rating, followers, favorite and post up to date. Entering goes through EnterAt, with the
 * password kept since Instantiate.
 */
#include "screens/places/world/UIWorldProfile.h"

#include "commands/Account.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/places/world.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIPostCells.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/directory/UIActiveFriendsIndicator.h"
#include "screens/places/world/UIWorldRatingsBar.h"
#include "screens/places/world/UIWorldReleaseNotes.h"
#include "screens/places/world/UIWorldReviews.h"
#include "screens/places/world/WorldPages.h"
#include "social/ReportSubject.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldProfile, UINavigationView)

using Engine::VisualElement;
using fbs::room::RoomType;

Ref<UIWorldProfile> UIWorldProfile::Instantiate(Ref<WorldInfo> world, std::string password) {
  auto page = UIView::Instantiate<UIWorldProfile>();
  page->_password = std::move(password);
  page->_name->SetEmojiPrelocalizedText(world->WorldName);
  page->_shortDescription->SetEmojiPrelocalizedText(world->ShortDescription);
  page->_shortDescription->SetDisplay(!world->ShortDescription.empty());
  page->_activeFriends->BindActiveFriends(world->ActiveFriendsCount, world->TopActiveFriends);
  page->_enterWorldLabel->SetText(world->Requires18Plus ? Strings::enter_world_18_plus : Strings::enter_world);
  page->_activeRooms->SetProvider(
      std::make_shared<DirectoryStaticProvider>(RoomDirectoryPlacement::WorldTop, world->Id, nullptr));
  page->_moreWorlds->SetProvider(
      std::make_shared<DirectoryStaticProvider>(RoomDirectoryPlacement::WorldBottom, world->Id, nullptr));
  // Until the profile brings its pictures, the thumbnail is the only one. Set before the carousel
  // gets its data source, which counts and loads from this list.
  page->_pictures = {world->LocationThumbnailUrl()};
  page->_carousel->SetDataSource(page.get());
  // Moved last, since the lines above still read the parameter, and before Load, which needs the
  // id.
  page->_world = std::move(world);
  page->Load();
  return page;
}

void UIWorldProfile::Bind() {
  DirectoryHelper::ArrangeByWidth(*this);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_collapse, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_retry, [this] { Load(); });
  BindPress(*_activeFriends, [this] {
    // Before the profile is there, the friends that came with the world have to do.
    DirectoryHelper::ShowFriends(_profile ? _profile->ActiveFriends : _world->TopActiveFriends);
  });
  BindPress(*_enterWorld, [this] { Enter(); });
  // The alternate address goes first; a private world without one is entered at its ordinary
  // address.
  BindPress(*_enterDevWorld, [this] { EnterAt(_profile->Info->AlternateAddress.value_or(_profile->Info->Address)); });
  BindPress(*_follow, [this] { Follow(true); });
  BindPress(*_unfollow, [this] { Follow(false); });
  BindPress(*_favorite, [this] { ToggleFavorite(); });
  BindPress(*_share, [this] { DirectoryHelper::ShareLocation(_world, _share->WorldBound()); });
  BindPress(*_report, [this] { Report(); });
  BindPress(*_creatorName, [this] { OpenProfile(_profile->Owner); });
  BindPress(*_followersContainer, [this] {
    ScheduleCommand(OpenFullscreen{.View = UIWorldFollowers::Instantiate(*_profile)});
  });
  BindPress(*_createPost, [this] { ScheduleCommand(RouteToCreatePost{_profile->Info}); });
  BindPress(*_seeAllReviews, [this] { OpenPage<UIWorldReviews>(); });
  BindPress(*_seeAllPosts, [this] { OpenPage<UIWorldPosts>(); });
  BindPress(*_ownedRooms, [this] { OpenPage<UIWorldDirectory>(); });

  // Also while a page covers it, on which that is changed
  auto reload = [this](auto& signal) {
    // The signals tell of any world, and those of others are passed over.
    if (signal.WorldId == _world->Id) Load();
  };
  _listening.push_back(Signal::AddListener<Signals::WorldRatingUpdate>(reload));
  _listening.push_back(Signal::AddListener<Signals::WorldReviewUpdate>(reload));
  _listening.push_back(Signal::AddListener<Signals::WorldReviewDelete>(reload));
  _listening.push_back(Signal::AddListener<Signals::FollowedWorldsUpdate>([this](auto& signal) {
    // A signal that repeats the known state is dropped, or the follower would be counted twice.
    if (!_profile || signal.WorldId != _world->Id || signal.Followed == _profile->IsFollowed) return;
    // The profile is shared with the ratings bar and with pages opened from here, so the change
    // goes into a copy and not into the object they hold.
    _profile = _profile->Copy();
    _profile->IsFollowed = signal.Followed;
    // Counted here without asking again: 10 followers become 11 or 9, and 0 stays 0 when somebody
    // leaves.
    _profile->FollowerCount = std::max(0, _profile->FollowerCount + (signal.Followed ? 1 : -1));
    ShowFollowed();
  }));
  _listening.push_back(Signal::AddListener<Signals::ItemFavoritedStatusChanged>([this](auto& signal) {
    // Set for any item and not just this world. OnDispose then asks for one refresh of the
    // directory, however many favorites have changed.
    _shouldUpdateDirectory = true;
    if (signal.ItemId == _world->Id) _favorite->EnableInClassList("is-starred", signal.IsFavorited);
    if (_profile && signal.ItemId == _world->Id) _profile->Info->IsFavorited = signal.IsFavorited;
  }));
  auto reloadPost = [this](auto& signal) {
    const auto post = As<UserPost>(signal.Post);
    // Reviews are posts too, but have a part of their own, so they don't touch the latest post.
    if (post && post->World && !post->IsReview() && post->World->Id == _world->Id) LoadPost();
  };
  _listening.push_back(Signal::AddListener<Signals::PostCreated>(reloadPost));
  _listening.push_back(Signal::AddListener<Signals::PostDeleted>(reloadPost));
}

void UIWorldProfile::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // However far the drawer is down, one can scroll to the end. High up it leaves no room for more than the buttons.
  auto fit = [this](float translation) {
    _collection->Style().SetMarginBottom(translation);
    EnableInClassList("place--raised", translation < 100);
  };
  WhileDisplayed(
      UseDrawer(*this, {.ScrollView = _collection->ScrollView(), .OnMoved = fit, .OwnDrawer = _drawer.Get()}));
  // Another try for a profile that did not come, at each display and, below, whenever a session
  // begins.
  LoadIfMissing();
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { LoadIfMissing(); });
}

void UIWorldProfile::OnDispose() {
  UINavigationView::OnDispose();
  // All four tasks work on this page, so none may go on after it.
  for (auto* work : {&_loading, &_loadingPost, &_loadingReviews, &_loadingNotes}) work->Cancel();
  _listening.clear();
  if (_shouldUpdateDirectory) Signal::Dispatch(Signals::RefreshDirectory());
}

// --- What there is to know. Each part comes by itself, and is missing alone if it does not come.

void UIWorldProfile::LoadIfMissing() {
  // Instantiate has already begun a load when the page is first displayed; while that is running,
  // no second one starts.
  if (_world && !_profile && !_loading.IsRunning()) Load();
}

void UIWorldProfile::Load() {
  _failed->SetDisplay(false);
  // A reload leaves the older profile on show; the details are hidden only while there is none.
  _details->SetDisplay(_profile != nullptr);
  _enterContainer->SetDisplay(_profile != nullptr);
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    // Goes by whether there is a profile, not by how this load went: after a failed reload the
    // older one stays, without the notice.
    const auto end = turn.AtEnd([this] { _failed->SetDisplay(!_profile); });
    auto profile = co_await WorldDirectoryManager::GetWorldProfileAsync(_world->Id);
    // Another load has begun in the meantime, and its answer is the one to show.
    if (!turn.IsNewest()) co_return;
    // Asked before the assignment. The first profile brings the post with it; later the signals
    // about posts do, so a reload after a rating leaves the post alone.
    const bool isFirst = _profile == nullptr;
    _profile = std::move(profile);
    ShowProfile();
    if (isFirst) LoadPost();
  });
  LoadReviews();
  LoadNotes();
}

void UIWorldProfile::ShowProfile() {
  auto& world = *_profile->Info;
  _details->SetDisplay(true);
  // The carousel is rebuilt only for other pictures than those on show, so a reload after a rating
  // doesn't disturb it. A profile without pictures leaves the thumbnail there.
  if (const auto& pictures = _profile->ImageUrls; !pictures.empty() && pictures != _pictures) {
    _pictures = pictures;
    _carousel->PerformUpdates([this] {
      _carousel->RemoveAllImages();
      _carousel->AddImages(ImageCount());
    });
    // A single picture needs no indicator: 3 pictures are passed on as 3, but 1 as 0.
    _pageIndicator->SetUp(ImageCount() > 1 ? ImageCount() : 0);
  }
  const auto& friends = _profile->ActiveFriends;
  _activeFriends->BindActiveFriends(int(friends.size()), friends);
  const auto& owner = _profile->Owner;
  _creatorName->SetEmojiPrelocalizedText(owner ? Strings::belongs_to.Format(owner->ShownName()) : "");
  auto show = [](UILabel& label, int count) { label.SetPrelocalizedText(LocalizedValue::Numeric(count, 0, true)); };
  show(*_activeUsers, world.ActiveUsersCount);
  show(*_totalVisits, _profile->TotalVisits);
  _updatedAtContainer->SetDisplay(_profile->LastUpdate.has_value());
  if (_profile->LastUpdate) _updatedAt->SetPrelocalizedText(LocalizedValue::TimeAgo(*_profile->LastUpdate, true));
  _ratingsBar->BindWorld(_profile);

  _description->SetDisplay(!Trim(_profile->Description).empty());
  _description->SetSocialEmojiText(_profile->Description);
  // Without a known owner the world counts as somebody else's, so it can be translated and
  // reported.
  const bool isOwn = owner && owner->IsLocal();
  if (!isOwn) _description->EnableTranslation(_profile->DescriptionLanguage);
  _createdAt->SetPrelocalizedText(Strings::created_on_date.Format(LocalizedValue::MonthAndYear(world.CreationDate, true)));
  // Without this, each reload would add the same tags once more.
  _tagsContainer->Clear();
  for (auto& tag : _profile->Tags) {
    auto label = UILabel::EmojiPrelocalized(tag);
    label->AddToClassList("place__badge");
    _tagsContainer->Add(std::move(label));
  }

  const bool isPrivate = world.Address.RoomType == RoomType::ThreeDPrivate;
  _enterContainer->SetDisplay(true);
  _privateBadgeLabel->SetDisplay(isPrivate);
  _enterWorld->SetDisplay(!isPrivate);
  // A private world has this button alone, as the primary one. A public world with an alternate
  // address has both buttons, and one without has just the ordinary one.
  _enterDevWorld->SetDisplay(isPrivate || world.AlternateAddress);
  _enterDevWorld->EnableInClassList("button-primary", isPrivate);
  _report->SetDisplay(!isOwn);
  _favorite->EnableInClassList("is-starred", world.IsFavorited);
  ShowFollowed();
}

void UIWorldProfile::ShowFollowed() {
  _followers->SetPrelocalizedText(LocalizedValue::Numeric(_profile->FollowerCount, 0, true));
  _follow->SetDisplay(!_profile->IsFollowed);
  _unfollow->SetDisplay(_profile->IsFollowed);
}

void UIWorldProfile::LoadPost() {
  _loadingPost.Run([this](Newest::Turn turn) -> Task<> {
    const auto post = co_await WorldDirectoryManager::GetLatestWorldPostAsync(_world->Id);
    // The profile tells whose world it is, and a signal can start this before it is there. Nothing
    // is lost by leaving: the first profile calls LoadPost again.
    if (!turn.IsNewest() || !_profile) co_return;
    const bool isOwn = _profile->Owner && _profile->Owner->IsLocal();
    // The owner sees this part even without a post, as it holds the button to write one; others
    // see it once there is a post.
    _postsContainer->SetDisplay(post || isOwn);
    _seeAllPosts->SetDisplay(post != nullptr);
    _createPost->SetDisplay(isOwn);
    _emptyPosts->SetDisplay(!post);
    UIView::ClearAndDisposeChildren(*_latestPostContainer);
    auto cell = post ? InstantiatePostCell(*post, {}) : nullptr;
    // There may be no cell for a post, or no post at all; the container then stays empty.
    if (!cell) co_return;
    _latestPostContainer->Add(cell);
    cell->BindItem(std::make_shared<UIFeedPostDisplayItem>(UIFeedPostDisplayItem{.Post = post}));
  });
}

void UIWorldProfile::LoadReviews() {
  constexpr int Some = 3;
  _loadingReviews.Run([this](Newest::Turn turn) -> Task<> {
    const auto reviews = co_await WorldDirectoryManager::GetWorldReviewsAsync(_world->Id, 0, Some);
    if (!turn.IsNewest()) co_return;
    // Cleared once the answer is here and not before, so the earlier reviews stay while a reload
    // is running or if it fails.
    UIView::ClearAndDisposeChildren(*_reviewsContainer);
    for (auto& review : reviews.ReviewPosts) {
      auto cell = UIView::Instantiate<UIWorldReviewCell>();
      _reviewsContainer->Add(cell);
      cell->BindReview(review);
    }
    _seeAllReviews->SetDisplay(!reviews.ReviewPosts.empty());
  });
}

void UIWorldProfile::LoadNotes() {
  // Hidden before each load and shown again by an answer with notes, so a world without any, or a
  // failed request, leaves no empty part behind.
  _releaseNotes->SetDisplay(false);
  _loadingNotes.Run([this](Newest::Turn turn) -> Task<> {
    const auto notes = co_await WorldDirectoryManager::GetWorldReleaseNotesAsync(_world->Id, 0, 1);
    // The check for empty also guards front() below.
    if (!turn.IsNewest() || notes.ReleaseNotes.empty()) co_return;
    _releaseNotes->SetDisplay(true);
    _releaseNotes->BindNotes(notes.ReleaseNotes.front(), false, _world->Id);
  });
}

// --- Pictures

int UIWorldProfile::ImageCount() { return int(_pictures.size()); }

// The index is not checked here and has to be below ImageCount().
void UIWorldProfile::LoadImage(int index, UIImage& image) {
  image.SetScaling(Engine::ScaleMode::ScaleAndCrop);
  const auto& picture = _pictures[size_t(index)];
  // Set both ways, so an image that showed the default before loses that look when it gets a
  // picture.
  image.EnableInClassList("default-room", picture.empty());
  if (!picture.empty()) image.Load(picture, {.resizeMode = ImageResizeMode::ScaleToFill});
}

void UIWorldProfile::OnCarouselPageChanged(int page, std::span<const Ref<UIImage>>) {
  _pageIndicator->UpdateIndicators(page);
}

// --- What can be done

void UIWorldProfile::EnterAt(RoomAddress address) {
  // Whoever came by a link to one of its instances goes there.
  if (_world->Address.InstanceId && address.IsSameRoom(_world->Address)) {
    // Only the instance is taken over. An address of another room, as the alternate one may be,
    // keeps its own.
    address.InstanceId = _world->Address.InstanceId;
  }
  // The profile is used unchecked, so EnterAt may be called only after one has loaded.
  DirectoryHelper::EnterWorld(*_profile, address, _password);
}

void UIWorldProfile::Enter() {
  const auto& world = *_profile->Info;
  // There are three cases. A supported world without a newer version is entered at once. A
  // supported one with a newer version asks whether to update, join anyway or wait. An unsupported
  // one offers the update or waiting, but no way in.
  if (world.IsVersionSupported && !world.HasNewVersion) return EnterAt(world.Address);
  using enum UIGenericMenu::ButtonType;
  auto update = [] { ScheduleCommand(RouteToWebPage{.Path = "download", .ForceExternalBrowser = true}); };
  UIGenericMenu::Configuration question{
      .Title =
          world.IsVersionSupported ? Strings::world_join_update_available_title : Strings::error_update_required_title,
      .Icon = UIGenericMenu::IconType::Alert,
      .Content = Engine::Make<UILabel>(world.IsVersionSupported ? Strings::world_join_update_available_details
                                                                : Strings::world_join_update_required),
      .Buttons = {{.Type = Primary25, .Text = Strings::error_update_now, .Callback = update}}};
  if (world.IsVersionSupported) {
    // The menu is a popup of its own and may still be open when the page is gone. The callback
    // therefore shares ownership of the page and asks whether it is disposed of before entering.
    auto enter = [self = std::static_pointer_cast<UIWorldProfile>(Share())] {
      if (!self->IsDisposed()) self->EnterAt(self->_profile->Info->Address);
    };
    question.Buttons.push_back({.Type = Primary25, .Text = Strings::world_join_without_update, .Callback = enter});
  }
  // Has no callback, so choosing it neither updates nor enters.
  question.Buttons.push_back({.Type = GrayTransparent, .Text = Strings::world_join_update_later});
  UIGenericMenu::Open(question);
}

// Changes nothing on the page itself: the listener in Bind switches buttons and count when
// FollowedWorldsUpdate comes, which also covers a change made elsewhere.
void UIWorldProfile::Follow(bool follow) {
  RunAsync([this, follow](Ref<AsyncContext>) {
    return Module::Get<WorldDirectoryManager>().FollowWorldAsync(_world->Id, follow);  // a signal tells
  }, {.modal = false, .disable = false});
}

void UIWorldProfile::ToggleFavorite() {
  if (!_profile) return;
  // The wanted state is fixed at the tap, as the opposite of what the profile says. The star
  // follows with ItemFavoritedStatusChanged.
  RunAsync([this, favorite = !_profile->Info->IsFavorited](Ref<AsyncContext>) {
    return Module::Get<WorldDirectoryManager>().FavoriteObjectAsync(
        _world->Id, WorldDirectoryManager::ObjectFavoriteType::World, favorite);
  }, {.modal = false, .disable = false});
}

void UIWorldProfile::Report() {
  if (!_profile) return;
  // A world without a known owner can be reported too, with no owner named.
  const auto owner = _profile->Owner ? std::optional(_profile->Owner->Id) : std::nullopt;
  Signal::Dispatch(Signals::OpenReport{ReportSubject::FromWorld(*_world, owner, DirectoryHelper::HasVoice())});
}

// For pages whose Instantiate takes the profile as it is held here. UIWorldFollowers takes the
// dereferenced profile, so Bind opens it directly.
template <class Page>
void UIWorldProfile::OpenPage() {
  ScheduleCommand(OpenFullscreen{.View = Page::Instantiate(_profile)});
}

}  // namespace Vaziza::UI
