/*
 * Takes a thumb and, if there are any, words about a world, and sends both. Whether _reviewId is
 * empty decides between a new review, which begins with the saved draft, and an edit, which loads
 * the text of the existing post. The thumbs and the field both lead to UpdateButton, which says
 * whether Submit can be pressed. The banner's two thumbs are a small view of their own that passes
 * the choice to a callback.
 */
#include "screens/places/world/UISubmitWorldReview.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/places/world.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "social/Settings.h"
#include "social/feed/FeedManager.h"
#include "ui/LoadWhileThere.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

VIEW_CLASS(UISubmitWorldReview, UIView)
VIEW_CLASS(UIWorldReviewBannerControls, UIView)

Ref<UISubmitWorldReview> UISubmitWorldReview::Instantiate(Ref<const WorldInfo> world, LikeStatus status,
                                                          std::optional<std::string> reviewId) {
  auto sheet = UIView::Instantiate<UISubmitWorldReview>();
  sheet->_world = std::move(world);
  sheet->_worldThumbnail->Load(sheet->_world->LocationThumbnailUrl(), {.resizeMode = ImageResizeMode::ScaleToFill});
  sheet->_worldName->SetEmojiPrelocalizedText(sheet->_world->WorldName);
  // A thumb without words has an id, too, but there is nothing to edit.
  if (reviewId && !reviewId->starts_with(Post::RatingPrefix)) sheet->_reviewId = std::move(*reviewId);
  // Needs _world for the name of the draft and _reviewId for IsEdit, so both are set before.
  // Without notifying, since the handler in Bind would just save the same draft again.
  if (!sheet->IsEdit()) sheet->_input->SetValueWithoutNotify(Settings::Draft(sheet->DraftPlace()));
  // After the draft is in the field, because the button depends on the text too: a dislike with a
  // saved draft can be sent at once.
  sheet->Choose(status);
  sheet->UpdateTexts();
  if (sheet->IsEdit()) {
    LoadWhileThere(*sheet, "UISubmitWorldReview.LoadReview", [self = sheet.get()] { return self->LoadReview(); });
  }
  return sheet;
}

void UISubmitWorldReview::Open(Ref<const WorldInfo> world, LikeStatus status, std::optional<std::string> reviewId) {
  ScheduleCommand(OpenPopup{.View = Instantiate(std::move(world), status, std::move(reviewId)),
                            .Config = PopupConfig::BottomSheet({.HasHandle = false, .IsExpanded = true})});
}

void UISubmitWorldReview::Bind() {
  BindPress(*_like, [this] { Choose(LikeStatus::Liked); });
  BindPress(*_dislike, [this] { Choose(LikeStatus::Disliked); });
  BindPress(*_submit, [this] { RunAsync([this](Ref<AsyncContext>) { return Submit(); }); });
  _input->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) {
    if (!IsEdit()) Settings::SetDraft(DraftPlace(), _input->Value());  // a tap beside the sheet closes it
    UpdateButton();
  }).Keep();
}

// One draft for each world: the id "42" gives "review 42".
std::string UISubmitWorldReview::DraftPlace() const { return "review " + _world->Id; }

Task<> UISubmitWorldReview::LoadReview() {
  const auto post = As<TextPost>(co_await Module::Get<FeedManager>().GetPostAsync(_reviewId));
  // A deleted post turns the edit into a new review: without the id IsEdit() is false, and the two
  // calls below change title, feed toggle and button to match. Otherwise the old text is filled
  // in, unless the user has typed something while it was loading.
  if (post && post->State == PostState::Deleted) _reviewId.clear();
  else if (post && _input->Value().empty()) _input->SetValueWithoutNotify(post->Text);
  UpdateTexts();
  UpdateButton();
}

void UISubmitWorldReview::UpdateTexts() {
  _title->SetText(IsEdit() ? Strings::edit_review : Strings::leave_a_review);
  _submitLabel->SetText(IsEdit() ? Strings::save_changes : Strings::submit);
  _postToFeedContainer->SetDisplay(!IsEdit());
}

void UISubmitWorldReview::Choose(LikeStatus status) {
  _likeStatus = status;
  _like->SetCheckedPseudoState(status == LikeStatus::Liked);
  _dislike->SetCheckedPseudoState(status == LikeStatus::Disliked);
  const std::string placeholder = Strings::world_review_placeholder;
  _input->SetPlaceholderText(status == LikeStatus::Disliked ? placeholder
                                                            : Strings::optional_suffix.Format(placeholder));
  UpdateButton();
}

// Who did not like it says why.
void UISubmitWorldReview::UpdateButton() {
  // Spaces are no words: a dislike with " " cannot be sent, one with "dull" can, and a like needs
  // no text.
  _submit->SetEnabled(_likeStatus == LikeStatus::Liked || !Trim(_input->Value()).empty());
}

Task<> UISubmitWorldReview::Submit() {
  auto& worlds = *WorldDirectoryManager::Instance();
  // Read before the first wait, so what is sent is the text as it was at the press.
  const std::string text = _input->Value();
  // If a request throws, nothing after it runs: the draft is kept and the sheet stays open.
  co_await worlds.LikeWorldAsync(_world->Id, _likeStatus);
  // Sent before the words are, so that UIWorldProfile reloads for the new rating even if the
  // review then fails.
  Signal::Dispatch(Signals::WorldRatingUpdate{_world->Id});
  if (!Trim(text).empty()) {
    if (IsEdit()) co_await worlds.EditWorldReviewAsync(_world->Id, _reviewId, text);
    else co_await worlds.ReviewWorldAsync(_world->Id, text, _postToFeed->Value());
  }
  Settings::SetDraft(DraftPlace(), "");
  ClosePopupOrNavigateBack(*this);
}

Ref<UIWorldReviewBannerControls> UIWorldReviewBannerControls::Instantiate(std::function<void(LikeStatus)> onRated) {
  auto controls = UIView::Instantiate<UIWorldReviewBannerControls>();
  // Each handler keeps its own copy, which outlives this call. The callback is called unchecked
  // and must not be empty.
  BindPress(*controls->_like, [onRated] { onRated(LikeStatus::Liked); });
  BindPress(*controls->_dislike, [onRated] { onRated(LikeStatus::Disliked); });
  return controls;
}

}  // namespace Vaziza::UI
