/*
 * Shows one look with its author, caption and counts, and turns presses on it into likes, saves,
 * comments and overlays. BindItem sets the post and Show draws it; the handlers registered once in
 * Bind read _post at the time of the press, so they stay right when the cell is reused for another
 * post. Likes and saves are drawn at once from what the user wants, then again when the request
 * has ended. Viewing, taps and overlays are reported to the shared dwell tracker under the id of
 * the look.
 */
#include "screens/feed/looks/UIFeedLookCell.h"

#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Taptic.h"
#include "device/gestures/DoubleClickable.h"
#include "l10n/NumberText.h"
#include "l10n/strings/screens/feed/looks.h"
#include "rooms/CurrentRoom.h"
#include "screens/feed/looks/FeedLooksDwellTracker.h"
#include "screens/feed/looks/UILookStage.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIHeartAnimation.h"
#include "screens/people/UIUserFollowButton.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UIExpandableText.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeedLookCell, UIFeedCell)
VIEW_CLASS(UINoMoreLooksCell, UIFeedCell)

Ref<UIFeedLookCell> UIFeedLookCell::Instantiate(Ref<FeedLooksDwellTracker> tracker, ScreenContext context) {
  auto cell = UIView::Instantiate<UIFeedLookCell>();
  cell->_tracker = std::move(tracker);
  cell->_context = context;
  return cell;
}

void UIFeedLookCell::Bind() {
  auto openAuthor = [this] {
    if (_post) OpenProfile(_post->Author);
  };
  _userThumbnail->SetUserClickListener([openAuthor](auto&) { openAuthor(); });
  BindPress(*_username, openAuthor);
  BindPress(*_saveButton, [this] { ToggleSaved(); });
  BindPress(*_likeButton, [this] {
    // The wanted state decides, not the one in the post, so a second press takes back a like that
    // the servers have not confirmed yet.
    if (Module::Get<FeedManager>().WantsToLike(*_post)) WantLiked(false);
    else Like(_likeButton->WorldBound().Center());
  }, {.onLongPress = [this] {
    if (_post->LikeCount > 0) OpenLikes(*_post, {.IsOverStage = true});
  }});
  BindPress(*_commentButton, [this] { OpenPostComments(); });
  _commentButton->SetTooltip(FixDirection(Strings::comments, nullptr));
  _avatarButton->SetTooltip(FixDirection(Strings::outfit, nullptr));
  BindPress(*_avatarButton, [this] { OpenInspector(); });
  BindPress(*_moreButton, [this] { OpenOptions(); });
  BindPress(*_ootdBadge, [this] { ExplainOotd(); });

  std::make_shared<DoubleClickable>(0.25)->AttachTo(*_imagePlaceholder);
  BindPress(*_imagePlaceholder, nullptr, {.onLongPress = [this] { OpenOptions(); }, .effect = PressEffect::NONE});
  // A single tap counts as a tap on the look and opens the outfit. A double tap likes instead, and
  // a PostDoubleClickEvent plays one more heart without asking for a like again.
  _imagePlaceholder->RegisterCallback<SingleClickEvent>([this](auto&) {
    if (_tracker) _tracker->ReportTap(LookId());
    OpenInspector();
  }).Keep();
  _imagePlaceholder->RegisterCallback<DoubleClickEvent>([this](auto& click) { Like(click.Position); }).Keep();
  _imagePlaceholder->RegisterCallback<PostDoubleClickEvent>([](auto& click) { UIHeartAnimation::Play(click.Position); })
      .Keep();
  _listening.push_back(Signal::AddListener<Signals::PostUpdated>([this](auto& signal) {
    if (_post && signal.Post->Id == _post->Id) Show();
  }));
  _listening.push_back(Signal::AddListener<Signals::UserProfileFollowStateUpdated>([this](auto& signal) {
    // A follow is credited to a look only while that look is the active one; other cells of the
    // same author may be listening too.
    if (!_tracker || !_post || signal.User != _post->Author || !_tracker->IsActive(LookId())) return;
    using enum UserFollowState;
    // A request that still waits for an answer counts as followed, since the user has done their
    // part.
    _tracker->ReportFollowed(LookId(), signal.FollowState == Following || signal.FollowState == Friends ||
                                           signal.FollowState == Requested);
  }));
}

void UIFeedLookCell::BindItem(FeedItem item) {
  _post = As<UserPost>(item->Post);
  if (!_post) return;
  if (_post->Author) {
    _userThumbnail->Load(_post->Author);
    SetNameWithBadgeText(*_username, _post->Author->ShownName(), NonOwnerNameBadgeOf(*_post->Author, false), true);
  }
  // Without a known status there is nothing for the button to show, and nobody follows themselves.
  _follow->SetDisplay(_post->AuthorStatus && !IsOwn(*_post));
  if (_post->AuthorStatus) _follow->BindUserStatus(*_post->AuthorStatus, _context, LookId());
  _ootdBadge->SetVisible(_post->IsOotdPost);
  _dateInfo->SetPrelocalizedText(LocalizedValue::MonthAndDay(_post->Time));
  Show();
}

void UIFeedLookCell::Show() {
  // A post without a look leaves the stage as it is; PrepareForReuse has cleared it, so the look
  // of the previous post does not stay.
  if (_post->Look) _stage->Show(*_post->Look);
  _captionScrollView->SetDisplay(!_post->Caption.empty());
  ShowWords(*_caption, _post->Caption, *_post);
  ShowCounts();
}

// As the user wants it to be: the servers answer later.
void UIFeedLookCell::ShowCounts() {
  // Without a feed manager the state stored in the post is shown.
  const auto* feed = FeedManager::Instance();
  const bool isSaved = feed ? feed->WantsToSave(*_post) : _post->IsSaved;
  const bool isLiked = feed ? feed->WantsToLike(*_post) : _post->Liked;
  _saveButton->SetCheckedPseudoState(isSaved);
  _likeButton->SetCheckedPseudoState(isLiked);
  _commentButton->SetDisplay(!_post->HideComments);
  // The stored count includes the user's own save only if IsSaved is set, so just the difference
  // is added. With 7 saves and a new wish to save, this is 7 + 1 - 0 = 8; once the post itself
  // says 8 and saved, it is 8 + 1 - 1 = 8, so the number does not jump. The maximum keeps a count
  // of 0 from showing as -1. Likes work the same way.
  _saveCount->SetPrelocalizedText(Abbreviate(std::max(_post->SaveCount + isSaved - _post->IsSaved, 0)));
  _likeCount->SetPrelocalizedText(Abbreviate(std::max(_post->LikeCount + isLiked - _post->Liked, 0)));
  _commentCount->SetPrelocalizedText(Abbreviate(_post->CommentCount));
}

void UIFeedLookCell::OnDisplayBegin() {
  UIFeedCell::OnDisplayBegin();
  // The tracker keeps the look id given here for as long as the cell is displayed, so the post has
  // to be bound before.
  if (_tracker && _post) _tracker->OnCellDisplay(Share(), LookId());
}

void UIFeedLookCell::OnDisplayEnd() {
  if (_tracker) _tracker->OnCellDisplayEnd(*this);
  UIFeedCell::OnDisplayEnd();
}

void UIFeedLookCell::PrepareForReuse() {
  UIFeedCell::PrepareForReuse();
  _stage->Clear();
}

// Nobody takes back a like by tapping twice.
void UIFeedLookCell::Like(Vector2 position) {
  // The heart and the haptic feedback come even if the look is liked already; only the request is
  // left out.
  UIHeartAnimation::Play(position);
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
  if (!Module::Get<FeedManager>().WantsToLike(*_post)) WantLiked(true);
}
void UIFeedLookCell::WantLiked(bool liked) {
  // The counts are drawn right away and once more through ShowLater, which brings them back in
  // line if the request has failed.
  FeedManager::LikePost(_post, liked, _context, ShowLater());
  ShowCounts();
}
std::function<void()> UIFeedLookCell::ShowLater() {
  // The cell may show another post by the time this runs. That does no harm, as ShowCounts reads
  // everything from the post that is bound then.
  return WhileThere(*this, [this] {
    if (_post) ShowCounts();
  });
}

void UIFeedLookCell::ToggleSaved() {
  auto& feed = *FeedManager::Instance();
  const bool save = !feed.WantsToSave(*_post);
  // The coroutine captures what it needs instead of this, because the cell may go while the
  // request is under way.
  Async::Run([save, show = ShowLater(), saving = feed.SavePostAsync(_post->Id, _context, save)]() mutable -> Task<> {
    // This runs show when the coroutine is left, also if saving throws. In that case the toast
    // below is skipped.
    const Connection end(show);
    co_await std::move(saving);
    if (save) {
      ScheduleCommand(ShowConfirmationToast{.Message = Strings::saved_look, .OnClick = [] {
        ScheduleCommand(RouteToSavedItems{RouteToSavedItems::SavedTab::Looks});
      }});
    }
  });
  ShowCounts();
}

void UIFeedLookCell::OpenPostComments() {
  if (_tracker) _tracker->CommentsOpen(LookId());
  // The callback holds the tracker rather than the cell, so the timing of the comments ends
  // properly even if the cell has gone before they close. OpenInspector does the same.
  OpenComments(_post, _context, {.IsOverStage = true, .OnClosed = [tracker = _tracker] {
    if (tracker) tracker->CommentsClose();
  }});
}

void UIFeedLookCell::OpenInspector() {
  if (_tracker) _tracker->OutfitInspectorOpen(LookId());
  OpenOutfit(*_post, {.IsOverStage = true, .OnClosed = [tracker = _tracker] {
    if (tracker) tracker->OutfitInspectorClose();
  }});
}

void UIFeedLookCell::ExplainOotd() {
  if (!_post->Author) return;
  // The copy of the author wears the outfit of this look, so the popup shows the person as they
  // are seen here; the author object itself is not changed.
  const auto author = _post->Look  // they may wear something else by now
                          ? _post->Author->CopyWithUpdatedOutfit(std::make_shared<const Outfit>(_post->Look->Outfit), nullptr)
                          : _post->Author;
  UIActionSheet::Button own{
      .Icon = "icon-ootd",
      .Title = Strings::outfit_of_the_day,
      .Action = [badge = _ootdBadge.Get()] { ScheduleCommand(OpenClosetForOOTD{.Origin = badge}); },
      .HasArrow = true};
  ScheduleCommand(OpenActionSheetPopup{
      .Configuration = {.Categories = {{{std::move(own)}}},
                        .CustomView = UIActionSheetPerson::Instantiate(author, Strings::includes_ootd_items,
                                                                       Strings::this_look_was_created_using_ootd)}});
}

void UIFeedLookCell::OpenOptions() { ShowPostOptions(_post, _moreButton.Get(), true, _caption.Get().get()); }

Ref<UINoMoreLooksCell> UINoMoreLooksCell::Instantiate(bool hasMoreInDiscover) {
  auto cell = UIView::Instantiate<UINoMoreLooksCell>();
  // The hint about Discover appears only where the list has said that there is more to see there.
  cell->_subtitle->SetDisplay(hasMoreInDiscover);
  return cell;
}

}  // namespace Vaziza::UI
