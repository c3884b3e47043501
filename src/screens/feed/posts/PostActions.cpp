/*
 * Holds what several views do with posts: opening pages and sheets, going to places, sharing, and
 * logging clicks on advertisements. Pages and popups are not opened directly but by scheduled
 * commands. The sheets about a post all pass through Open, which sets how they come up and whether
 * the background is dimmed. RaiseOnceScrolled lets a sheet grow to its full height while its list
 * is being read.
 */
#include "screens/feed/posts/PostActions.h"

#include "commands/DeepLinkBuilder.h"
#include "commands/Main.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/feed/posts.h"
#include "net/IABTestingManager.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/feed/comments/UIPostComments.h"
#include "screens/feed/looks/UILooksNotInterested.h"
#include "screens/feed/posts/UIPostFull.h"
#include "screens/feed/posts/UIPostLikes.h"
#include "screens/profile/UIOutfitInspector.h"
#include "shop/IAdsManager.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

bool HasDiscover() {
  // Without a testing manager the answer is no.
  auto* tests = Module::TryGet<IABTestingManager>();
  return tests && tests->IsFeatureFlagActive(FeatureFlagType::Looks);
}
// A post without an author is nobody's own, and neither is one whose author is somebody else.
bool IsOwn(const UserPost& post) { return post.Author && post.Author->IsLocal(); }

void ShowWords(UIExpandableText& label, std::string text, const UserPost& post) {
  label.SetSocialEmojiText(std::move(text), {.isByAdmin = post.Author && post.Author->IsAdmin()});
  // Once for each text: the reader may have had it translated.
  if (!IsOwn(post) && label.GetTranslationState() == TranslationState::Disabled) label.EnableTranslation(post.Language);
}

void ShowPost(const Ref<UserPost>& post) {
  ScheduleCommand(PushToCurrentNavigationStack{UIPostFull::Instantiate(post)});
}

void OpenProfile(const Ref<User>& user) {
  if (user) ScheduleCommand(PushUserProfileToCurrentNavigationStack{user});
}

void OpenWorld(const Ref<WorldInfo>& world) {
  if (world) ScheduleCommand(OpenWorldProfile{world});
}

void JoinLocation(const Ref<ILocationInfo>& location) {
  if (!location) return;
  // Tested before the question is asked: a world opens its profile, and nobody is sent to a room.
  if (auto world = std::dynamic_pointer_cast<WorldInfo>(location)) return OpenWorld(world);
  // The location is captured by value, since the answer comes after this function has returned.
  Async::Run([location]() -> Task<> {
    const auto question = Strings::join_room_confirmation.Format(location->Name);
    if (!co_await UIGenericMenu::Confirm({.Icon = UIGenericMenu::IconType::Alert,
                                          .Content = UILabel::EmojiPrelocalized(question)})) {
      co_return;
    }
    ScheduleCommand(RouteToRoom{.Address = std::make_shared<const RoomAddress>(location->Address)});
  });
}

namespace {

void Open(PostSheet sheet, Ref<UIView> view) {
  // Has to happen before the view is moved into the command below.
  if (sheet.OnClosed) WhenGone(*view, std::move(sheet.OnClosed));
  ScheduleCommand(OpenPopup{
      .View = std::move(view),
      .DimBackground = !sheet.IsOverStage,
      .Config = PopupConfig::BottomSheet({.IsExpanded = true, .ShouldSnapToHalfExpanded = true})});
}

}  // namespace

void OpenComments(const Ref<Post>& post, fbs::feed::ScreenContext context, PostSheet sheet) {
  if (!post) return;
  auto comments = UIView::Instantiate<UIPostComments>();
  comments->SetUp(post, context);
  Open(std::move(sheet), comments);
}

void OpenOutfit(const UserPost& post, PostSheet sheet) {
  if (!post.Author) return;
  const std::string title = Strings::user_outfit.Format(post.Author->ShownName());
  const auto* text = dynamic_cast<const TextPost*>(&post);
  // The pose of a TextPost counts first, and if it has none the default Pose is taken, even when
  // there is a look. For other posts the look is asked.
  const auto pose = (text ? text->Pose : post.Look ? post.Look->Pose : std::nullopt).value_or(Pose());
  if (post.Look) {
    return Open(std::move(sheet), UIOutfitInspector::Instantiate(post.Look->Outfit, title, pose.AnimationId,
                                                                 post.Look->ProfileBackground));
  }
  // Clothes stored with the post go before what the author wears now. The present outfit is used
  // only if the post has none and that outfit is known.
  const auto& worn = post.Author->Outfit;
  Open(std::move(sheet),
       UIOutfitInspector::Instantiate(post.AvatarClothes.empty() && worn ? *worn : post.AvatarOutfit(), title,
                                      pose.AnimationId));
}

void OpenLikes(const UserPost& post, PostSheet sheet) { Open(std::move(sheet), UIPostLikes::Instantiate(post)); }
void OpenNotInterested(const Ref<UserPost>& look, PostSheet sheet) {
  Open(std::move(sheet), UILooksNotInterested::Instantiate(look));
}

// raise(true) makes the half-way height equal to the full one and lets the drawer spring back.
// When the drawer next reports HalfExpanded, raise(false) undoes both and calls Expand(false). A
// view that is in no drawer gets an empty connection.
Connection RaiseOnceScrolled(UIView& sheet, const Ref<UIScrollView>& list) {
  auto* drawer = UIBottomSheet::TryGetDrawer(sheet);
  if (!drawer) return {};
  const auto raise = [&sheet, drawer](bool isRaised) {
    // The style class is the only record of the state, and it changes before the drawer does. If
    // Expand leads to another HalfExpanded report, the nested raise(false) therefore ends here and
    // does not go round in circles.
    if (sheet.ClassListContains(RaisedSheet) == isRaised) return;
    sheet.EnableInClassList(RaisedSheet, isRaised);
    drawer->HalfExpandedHeight = isRaised ? drawer->FullHeight() : 0;  // where it has been until now
    drawer->CollapseBehaviour = isRaised ? DrawerCollapseBehaviour::SpringBack : DrawerCollapseBehaviour::Default;
    if (!isRaised) drawer->Expand(false);
  };
  // Has an effect only if the sheet still carries the class, for example when this is called again
  // after the screen was turned.
  if (Screen::IsLandscape()) raise(false);  // panels are as high as they can be
  // Held by the scroll callback through a shared pointer, so that the drawer is listened to as
  // long as the list is, and the caller has one connection to look after.
  auto pulling = std::make_shared<Connection>(drawer->OnStateChange.Add([raise](DrawerStateChange change) {
    if (change.NewState == DrawerState::HalfExpanded) raise(false);
  }));
  return list->RegisterValueChangedCallback([raise, pulling, list = list.get()](auto& change) {
    // Not by what others add above, nor by the bounce of a list that has room.
    const bool isReading = change.newValue > 0 && list->IsScrolling() && list->ScrollableSize() > 0;
    // The screen may have been turned since the call, so it is asked again at each scroll.
    if (isReading && !Screen::IsLandscape()) raise(true);
  });
}
void OpenLikes(const Comment& comment) { Open({}, UIPostLikes::Instantiate(comment)); }

void SharePost(const std::string& postId, const Engine::VisualElement& origin) {
  Signal::Dispatch(Signals::ShareText{DeepLinkBuilder::BuildPostLink(postId), origin.WorldBound(),
                                      ShareContentType::FeedPost});
}

void LogAdClick(const UserPost& post, bool isLink) {
  auto* ads = Module::TryGet<IAdsManager>();
  if (ads && post.AdMetadata) ads->LogAdClick(post.AdMetadata, isLink);
}

}  // namespace Vaziza::UI
