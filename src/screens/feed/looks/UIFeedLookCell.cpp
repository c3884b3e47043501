#include "screens/feed/looks/UIFeedLookCell.h"

#include "app/Taptic.h"
#include "core/NumberText.h"
#include "core/signals/FeedSignals.h"
#include "rooms/CurrentRoom.h"
#include "screens/feed/looks/UILookStage.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIHeartAnimation.h"
#include "screens/people/UIUserFollowButton.h"
#include "social/UserLabels.h"
#include "social/feed/FeedManager.h"
#include "ui/commands/FeedLooksDwellTracker.h"
#include "ui/commands/PopupCommands.h"
#include "ui/gestures/DoubleClickable.h"
#include "ui/texts/UIExpandableText.h"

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
    if (FeedManager::Instance()->WantsToLike(*_post)) FeedManager::LikePost(_post, false, _context);
    else Like(_likeButton->WorldBound().Center());
  }, {.onLongPress = [this] {
    if (_post->LikeCount > 0) OpenLikes(*_post);
  }});
  BindPress(*_commentButton, [this] { OpenPostComments(); });
  BindPress(*_avatarButton, [this] { OpenInspector(); });
  BindPress(*_moreButton, [this] { OpenOptions(); });
  BindPress(*_ootdBadge, [this] { ExplainOotd(); });

  std::make_shared<DoubleClickable>(0.25)->AttachTo(*_imagePlaceholder);
  _imagePlaceholder->RegisterCallback<SingleClickEvent>([this](auto&) {
    if (_tracker) _tracker->ReportTap(LookId());
    OpenInspector();
  }).Keep();
  _imagePlaceholder->RegisterCallback<DoubleClickEvent>([this](auto& click) { Like(click.Position); }).Keep();
  _imagePlaceholder->RegisterCallback<PostDoubleClickEvent>([](auto& click) { UIHeartAnimation::Play(click.Position); }).Keep();
  _listening = Signal::AddListener<Signals::PostUpdated>([this](auto& signal) {
    if (_post && signal.Post->Id == _post->Id) Show();
  });
}

void UIFeedLookCell::BindItem(FeedItem item) {
  _post = As<UserPost>(item->Post);
  if (!_post) return;
  if (_post->Author) {
    _userThumbnail->Load(_post->Author);
    SetNameWithBadgeText(*_username, _post->Author->ShownName(), NonOwnerNameBadgeOf(*_post->Author, false));
  }
  _follow->SetDisplay(_post->AuthorStatus && !IsOwn(*_post));
  if (_post->AuthorStatus) _follow->BindUserStatus(*_post->AuthorStatus, _context, LookId());
  _ootdBadge->SetVisible(_post->IsOotdPost);
  _dateInfo->SetPrelocalizedText(LocalizedValue::MonthAndDay(_post->Time));
  Show();
}

void UIFeedLookCell::Show() {
  if (_post->Look) _stage->Show(*_post->Look);
  _captionScrollView->SetDisplay(!_post->Caption.empty());
  ShowWords(*_caption, _post->Caption, *_post);
  _saveButton->SetCheckedPseudoState(_post->IsSaved);
  _likeButton->SetCheckedPseudoState(_post->Liked);
  _commentButton->SetDisplay(!_post->HideComments);
  _saveCount->SetPrelocalizedText(Abbreviate(_post->SaveCount));
  _likeCount->SetPrelocalizedText(Abbreviate(_post->LikeCount));
  _commentCount->SetPrelocalizedText(Abbreviate(_post->CommentCount));
}

void UIFeedLookCell::OnDisplayBegin() {
  UIFeedCell::OnDisplayBegin();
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
  UIHeartAnimation::Play(position);
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
  if (!FeedManager::Instance()->WantsToLike(*_post)) FeedManager::LikePost(_post, true, _context);
}

void UIFeedLookCell::ToggleSaved() {
  Async::Run([post = _post, save = !FeedManager::Instance()->WantsToSave(*_post), context = _context]() -> Task<> {
    co_await FeedManager::Instance()->SavePostAsync(post->Id, context, save);
    if (save) {
      ScheduleCommand(ShowConfirmationToast{.Message = Strings::saved_look,
                                            .OnClick = [] { ScheduleCommand(RouteToSavedItems{}); }});
    }
  });
}

void UIFeedLookCell::OpenPostComments() {
  if (_tracker) _tracker->CommentsOpen(LookId());
  OpenComments(_post, _context, [tracker = _tracker] {
    if (tracker) tracker->CommentsClose();
  });
}

void UIFeedLookCell::OpenInspector() {
  if (_tracker) _tracker->OutfitInspectorOpen(LookId());
  OpenOutfit(*_post, [tracker = _tracker] {
    if (tracker) tracker->OutfitInspectorClose();
  });
}

void UIFeedLookCell::ExplainOotd() {
  if (!_post->Author) return;
  UIActionSheet::Button own{.Icon = "icon-ootd",
                            .Title = Strings::outfit_of_the_day,
                            .Action = [badge = _ootdBadge.Get()] { ScheduleCommand(OpenClosetForOOTD{.Origin = badge}); },
                            .HasArrow = true};
  ScheduleCommand(OpenActionSheetPopup{
      .Configuration = {.Categories = {{{std::move(own)}}},
                        .CustomView = UIActionSheetPerson::Instantiate(_post->Author, Strings::includes_ootd_items,
                                                                       Strings::this_look_was_created_using_ootd)}});
}

void UIFeedLookCell::OpenOptions() { ShowPostOptions(_post, _moreButton.Get(), true, _caption.Get().get()); }

void UINoMoreLooksCell::Bind() { _subtitle->SetDisplay(HasDiscover()); }

}  // namespace Vaziza::UI
