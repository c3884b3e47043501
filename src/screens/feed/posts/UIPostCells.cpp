/*
 * Makes and fills the cells for the kinds of posts in a list. InstantiatePostCell picks the class,
 * and BindItem gives the cell its item. In cells with a header and reactions, Update then fills
 * the header, the part of the subclass through ShowPost, and the reactions. It tells ShowPost
 * whether the item is another one or has only changed, and pictures are mostly loaded just for
 * another one. PrepareForReuse forgets the item and, where there are pictures or films, unloads
 * them.
 */
#include "screens/feed/posts/UIPostCells.h"

#include "base/ColorExtensions.h"
#include "core/signals/FeedSignals.h"
#include "engine/ui/PointerShapes.h"
#include "items/GameItem.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/feed/UIFollowSuggestions.h"
#include "screens/feed/create/PosePicture.h"
#include "screens/feed/looks/UIFeedLooksBrowser.h"
#include "screens/feed/posts/FeedVideoPlaybackManager.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIPostHeader.h"
#include "screens/feed/posts/UIPostMediaContent.h"
#include "screens/feed/posts/UIPostReaction.h"
#include "screens/feed/posts/UIPostRoomLink.h"
#include "shop/AdMetadata.h"
#include "shop/IAdsManager.h"
#include "social/feed/FeedRecords.h"
#include "ui/AdsTracker.h"
#include "ui/LoadWhileThere.h"
#include "ui/QuickPresses.h"
#include "ui/items/UIItemCard.h"
#include "ui/texts/InternalLinkProcessor.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

ABSTRACT_ELEMENT_CLASS(UIPostCell, UIFeedCell)
VIEW_CLASS(UIMediaPostCell, UIPostCell)
VIEW_CLASS(UITextPostCell, UIPostCell)
VIEW_CLASS(UIRoomPostCell, UIPostCell)
VIEW_CLASS(UIWorldReviewPostCell, UIPostCell)
VIEW_CLASS(UIFollowPostCell, UIFeedCell)
VIEW_CLASS(UIMarketPostCell, UIFeedCell)

namespace {

template <class T>
Ref<UIFeedCell> Make(const PostList& list) {
  auto cell = UIView::Instantiate<T>();
  cell->SetList(list);
  return cell;
}

}  // namespace

Ref<UIFeedCell> InstantiatePostCell(const Post& post, const PostList& list) {
  // Reviews are held in a TextPost, so they are asked for before the type is looked at.
  if (post.IsReview()) return Make<UIWorldReviewPostCell>(list);
  switch (post.Type) {
    case PostType::Text: return Make<UITextPostCell>(list);
    case PostType::InApp: return Make<UIRoomPostCell>(list);
    // These two are no UIPostCell: they have no SetList and do without the list.
    case PostType::MarketAd: return UIView::Instantiate<UIMarketPostCell>();
    case PostType::FollowRecommendation: return UIView::Instantiate<UIFollowPostCell>();
    case PostType::Photo:
    case PostType::Video:
    case PostType::Look: return Make<UIMediaPostCell>(list);
  }
  return nullptr;
}

int PostCellTypeOf(const Post& post) {
  // One past the last type, so that reviews never share a number with one: were MAX 6, they would
  // get 7. Photos, videos and looks have the same cell class but keep three numbers.
  constexpr int review = int(PostType::MAX) + 1;
  return post.IsReview() ? review : int(post.Type);
}

// --- What all have

UIPostCell::UIPostCell() = default;
UIPostCell::~UIPostCell() = default;

void UIPostCell::Bind() {
  _reaction->OnHeightChanged = [this] { NotifyCellSizeUpdated(); };
  _listening = Signal::AddListener<Signals::PostUpdated>([this](auto& signal) {
    if (!_item || !_item->Post || _item->Post->Id != signal.Post->Id) return;
    // The new post goes into the item, which others may share, and not only into this cell. With
    // false, ShowPost treats it as a change and not as another post.
    _item->Post = signal.Post;
    Update(false);
  });
}

void UIPostCell::BindItem(FeedItem item) {
  // Items are compared, not posts: the same item bound again counts as a change, even if its post
  // was replaced.
  const bool isOther = _item != item;
  _item = std::move(item);
  Update(isOther);
}

void UIPostCell::PrepareForReuse() {
  UIFeedCell::PrepareForReuse();
  _item = nullptr;  // it may get the same one again, and has to show all of it anew
}

void UIPostCell::Update(bool isOther) {
  const auto post = PostAs<UserPost>();
  if (!post) return;
  _postHeader->BindPost(post, Text());
  ShowPost(isOther);
  _reaction->BindItem(_item, _list.Context);
}

// The words of most posts stand with the reactions; UITextPostCell has its own label and overrides
// this.
ITranslatable* UIPostCell::Text() const { return _reaction->Text(); }

// --- Pictures and films

// For the mouse and the Tab key.
static void ShowWhetherPressable(const MediaPost& post, const UIPostMediaContent& content) {
  const bool canBePressed = post.Look || content.IsOnVideo() || !post.AvatarClothes.empty();
  Engine::SetPointerShape(content.Media(), canBePressed ? Engine::PointerShape::Hand : Engine::PointerShape::Arrow);
}

void UIMediaPostCell::Bind() {
  UIPostCell::Bind();
  auto& media = _mediaContent->Media();
  media.OnSingleClick = OnceForTwoClicks([this] { OnMediaPressed(); });
  BindPress(media, [] {}, {.effect = PressEffect::NONE, .sound = false});  // for the keys
  _mediaContent->OnPageChange = [this](int page) {
    // Whether a press does something depends on the page, as one may hold a film and the next a
    // picture.
    Reaction().SetCurrentPage(page);
    if (const auto post = PostAs<MediaPost>()) ShowWhetherPressable(*post, *_mediaContent);
  };
  BindPress(*_roomLink, [this] { OnLinkPressed(); });
}

void UIMediaPostCell::ShowPost(bool) {
  const auto post = PostAs<MediaPost>();
  if (!post) return;
  _mediaContent->BindPost(post, List().Context);
  ShowWhetherPressable(*post, *_mediaContent);
  const auto& ad = post->AdMetadata;
  const std::string callToAction = ad && ad->Details ? ad->Details->CallToAction : "";
  // Only ads show the link. A call to action comes before the world, and an ad with neither shows
  // none.
  _roomLink->SetDisplay(ad && (!callToAction.empty() || post->World));
  if (!callToAction.empty()) _roomLink->BindCallToAction(callToAction);
  else if (post->World) _roomLink->BindLocation(*post->World);
}

void UIMediaPostCell::OnMediaPressed() {
  const auto post = PostAs<MediaPost>();
  if (!post) return;
  // The click is logged before OnPress can take the press over. After that a look comes first,
  // then a film, then an outfit; a look that has a film opens and does not pause.
  LogAdClick(*post, false);
  if (OnPress && OnPress(post)) return;
  if (post->Look) return OpenLook(post, List().Context);
  if (_mediaContent->IsOnVideo()) {
    if (List().Playback) List().Playback->Choose(*_mediaContent);
    _mediaContent->TogglePauseVideo();
  } else if (!post->AvatarClothes.empty()) {
    OpenOutfit(*post);
  }
}

void UIMediaPostCell::OnLinkPressed() {
  const auto post = PostAs<MediaPost>();
  if (!post) return;
  LogAdClick(*post, true);
  const auto& ad = post->AdMetadata;
  // The ad's own link wins over its world.
  if (ad && ad->Details && !ad->Details->DeepLink.empty()) ProcessDeepLink(ad->Details->DeepLink);
  else JoinLocation(post->World);
}

Ref<const Vaziza::AdMetadata> UIMediaPostCell::AdMetadata() const {
  const auto post = PostAs<UserPost>();
  return post ? post->AdMetadata : nullptr;
}

void UIMediaPostCell::OnAdViewed(const Ref<const Vaziza::AdMetadata>& ad) {
  auto* ads = Module::TryGet<IAdsManager>();
  // The cell may show another post by now, and only the ad that it still shows is counted.
  if (ads && ad == AdMetadata()) ads->LogAdImpression(ad);
}

void UIMediaPostCell::WillDisplay() {
  if (List().Playback) List().Playback->OnDisplay(*_mediaContent);
  if (List().Ads) List().Ads->OnCellDisplay(*this);
}

void UIMediaPostCell::WillEndDisplaying() {
  if (List().Playback) List().Playback->OnDisplayEnd(*_mediaContent);
  if (List().Ads) List().Ads->OnCellEndedDisplaying(*this);
}

void UIMediaPostCell::PrepareForReuse() {
  UIPostCell::PrepareForReuse();
  _mediaContent->Unload();
}

// Playback and ads were given this cell in WillDisplay and have to let go of it before it is gone.
// This runs even if the display has ended already, so they may hear of the end twice.
void UIMediaPostCell::OnWillDispose() { WillEndDisplaying(); }

// --- Words

void UITextPostCell::Bind() {
  UIPostCell::Bind();
  // Kept in the item and not in the cell, so that the text is open again when another cell gets
  // the item.
  _text->OnExpanded.Add([this] { Item()->IsExpanded = true; }).Keep();
  _text->OnLabelHeightChanged.Add([this](auto&) { NotifyCellSizeUpdated(); }).Keep();
  FitSpeaker(*_userImage, *_content);
  BindPress(*_outfitButton, [this] {
    if (const auto post = PostAs<TextPost>()) OpenOutfit(*post);
  }, {.effect = PressEffect::NONE});
}

void UITextPostCell::ShowPost(bool isOther) {
  const auto post = PostAs<TextPost>();
  if (!post) return;
  _content->BindPost(post, List().Context);
  const auto ground = post->BgColor;
  // Without a ground both classes go off and the background goes back to the style sheet, so
  // nothing of the last post stays in a used cell.
  const auto state = ground ? ToTextState(*ground) : std::string_view();
  for (std::string_view each : {"text-light", "text-dark"}) _content->EnableInClassList(each, each == state);
  if (ground) _content->Style().SetBackgroundColor(*ground);
  else _content->Style().SetBackgroundColor(Engine::StyleKeyword::Null);
  using enum UITranslatableLabel::ColorScheme;
  _text->SetSuffixColorScheme(!ground ? Anchovy : IsTextLight(*ground) ? Whitefish : Blackfish);
  _text->SetSeparator("\n");
  ShowWords(*_text, post->Text, *post);
  if (isOther && Item()->IsExpanded) _text->Expand();
  // A change that leaves outfit and pose alone ends here, which spares loading the picture again.
  if (!isOther && _shownOutfit == post->AvatarOutfit() && _shownPose == post->Pose) return;
  _shownOutfit = post->AvatarOutfit();
  _shownPose = post->Pose;
  const auto& worn = post->Author ? post->Author->Outfit : nullptr;
  const bool hasOutfit = !post->AvatarClothes.empty();
  _userImage->SetDisplay(hasOutfit || worn);
  // Clothes saved with the post win over what the author wears; with neither, the image is hidden.
  if (hasOutfit || worn) LoadSpeaker(*_userImage, hasOutfit ? post->AvatarOutfit() : *worn, post->Pose);
}

ITranslatable* UITextPostCell::Text() const { return _text.Get().get(); }

void UITextPostCell::PrepareForReuse() {
  UIPostCell::PrepareForReuse();
  _userImage->Unload();
}

// --- Rooms that somebody was in

void UIRoomPostCell::Bind() {
  UIPostCell::Bind();
  BindPress(*_roomLink, [this] { JoinLocation(Location()); });
}

Ref<ILocationInfo> UIRoomPostCell::Location() const {
  const auto post = PostAs<RoomPost>();
  if (!post) return nullptr;
  // The room comes before the world. With neither the result is null, and ShowPost hides the link.
  if (post->Room) return post->Room;
  return post->World;
}

void UIRoomPostCell::ShowPost(bool isOther) {
  const auto post = PostAs<RoomPost>();
  if (!post) return;
  _media->BindPost(post, List().Context);
  // Only the first picture is shown, and a mere change does not load it again.
  if (isOther && !post->MediaUrls.empty()) {
    _picture->Load(post->MediaUrls.front(), {.resizeMode = ImageResizeMode::ScaleToFill});
  }
  const auto location = Location();
  _roomLink->SetDisplay(location != nullptr);
  if (location) _roomLink->BindLocation(*location);
}

void UIRoomPostCell::PrepareForReuse() {
  UIPostCell::PrepareForReuse();
  _picture->Unload();
}

// --- What somebody thinks of a place

void UIWorldReviewPostCell::Bind() {
  UIPostCell::Bind();
  BindPress(*_worldContent, [this] {
    if (const auto post = PostAs<TextPost>()) OpenWorld(post->World);
  });
}

void UIWorldReviewPostCell::ShowPost(bool isOther) {
  const auto post = PostAs<TextPost>();
  if (!post || !post->WorldReview) return;
  _media->BindPost(post, List().Context);
  const auto& review = *post->WorldReview;
  _rating->SetDisplay(review.LikeStatus != LikeStatus::None);
  _thumb->EnableInClassList("icon-thumb--down", review.LikeStatus == LikeStatus::Disliked);
  _ratingText->SetPrelocalizedText(review.ToRatingText());
  _playTime->SetPrelocalizedText(review.ToFormattedPlayTime());
  // Hidden before the return below, or a used cell would still show the last world.
  _worldContent->SetDisplay(post->World != nullptr);
  if (!post->World) return;
  _worldContent->BindLocation(*post->World);
  if (isOther) _picture->Load(post->World->IconUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
}

void UIWorldReviewPostCell::PrepareForReuse() {
  UIPostCell::PrepareForReuse();
  _picture->Unload();
}

// --- People to follow: somebody new each time, who takes the place of the last one

void UIFollowPostCell::BindItem(FeedItem item) {
  _post = As<FollowPost>(item->Post);
  UpdateResizeableCell();
  if (!_post) return;
  // Each bind asks anew. A suggestion that the post already has stays in view until the answer
  // comes, and also if the answer is empty.
  LoadWhileThere(*this, "UIFollowPostCell.Load", [this, post = _post]() -> Task<> {
    const auto found = co_await SearchUsersAsync("", 0);
    if (found.Suggested.empty()) co_return;
    // Stored before the check, so that the post keeps its suggestion even if this cell has moved
    // on. The cell itself is only touched if it still shows this post and is not disposed.
    post->UserSuggestion = std::make_shared<UserSuggestion>(found.Suggested.front());
    if (post != _post || IsDisposed()) co_return;
    UpdateResizeableCell();
    // The heading and the suggestion may just have appeared, which changes the height.
    NotifyCellSizeUpdated();
  });
}

void UIFollowPostCell::UpdateResizeableCell() {
  const bool isKnown = _post && _post->UserSuggestion;
  _heading->SetDisplay(isKnown);
  _followSuggestionCell->SetDisplay(isKnown);
  if (isKnown) _followSuggestionCell->BindSuggestion(*_post->UserSuggestion);
}

// --- The market

void UIMarketPostCell::BindItem(FeedItem item) {
  // Comes before the check of the post, so that a used cell never keeps old cards.
  ClearAndDisposeChildren(*_items);
  const auto post = As<MarketPost>(item->Post);
  if (!post) return;
  for (auto& listing : post->AdListings) {
    if (!listing.Item) continue;
    auto card = UIItemCard::Instantiate(UIItemCardOptions::RewardSummary);
    card->BindItem(listing.Item);
    _items->Add(card);
  }
}

}  // namespace Vaziza::UI
