/*
 * Shows who speaks in a post and since when. BindPost chooses one of three faces, the advertiser's
 * details, the world or the author, and hands it to ShowPicture or ShowAuthor, which hide each
 * other's thumbnail. ShowDetails then writes the line below, and a schedule set in Bind writes it
 * anew each minute from the same post. BindAuthor does without a post, and since _post is then
 * null, the schedule and the presses that need a post do nothing.
 */
#include "screens/feed/posts/UIPostHeader.h"

#include "l10n/strings/screens/feed/posts.h"
#include "rooms/CurrentRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/feed/posts/PostActions.h"
#include "shop/AdMetadata.h"
#include "social/StringExtensions.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostHeader, UIView)

void UIPostHeader::Bind() {
  // Works from the user that the thumbnail holds, so it also answers after BindAuthor, when there
  // is no post.
  _userThumbnail->SetUserClickListener([](auto& user) { OpenProfile(user); });
  BindPress(*_thumbnail, [this] {
    if (_post && _post->World) OpenWorldOrAuthor();
  });
  BindPress(*_name, [this] { OpenWorldOrAuthor(); });
  BindPress(*_more, [this] { OpenMenu(); });
  constexpr double minute = 60;
  Schedule([this] { ShowDetails(); }, {.every = minute}).Keep();  // "Just now" isn't for long
}

void UIPostHeader::BindPost(Ref<UserPost> post, ITranslatable* text) {
  _post = std::move(post);
  _text = text;
  // There is no menu without a post, nor on the user's own sponsored one.
  _more->SetDisplay(_post && !(_post->IsSponsored() && IsOwn(*_post)));
  if (!_post) return;
  // The details of an advertisement come before world and author, even if the post has both.
  const auto& details = _post->AdMetadata ? _post->AdMetadata->Details : std::nullopt;
  if (details) ShowPicture(details->AuthorThumbnail, details->AuthorName);
  else if (IsOfWorld()) ShowPicture(_post->World->IconUrl, _post->World->Name);
  else ShowAuthor(_post->Author);
  ShowDetails();
}

// Reviews are about a world and in-app posts may carry one, but both are shown as their author's.
bool UIPostHeader::IsOfWorld() const {
  return _post->World && !_post->IsReview() && _post->Type != PostType::InApp;
}

void UIPostHeader::ShowDetails() {
  if (!_post) return;
  // Wrapped from the inside out: the age first, then the mark of an edit around it, then the
  // author's name around both. The moderators' suffixes come last, so that they stay outside the
  // translated patterns.
  std::string time = LocalizedValue::TimeAgo(_post->Time);
  if (_post->Edited) time = Strings::post_edited.Format(time);
  const bool isByOthers = _post->AdMetadata && _post->AdMetadata->Details;
  if (!isByOthers && IsOfWorld() && _post->Author) {
    time = Strings::posted_by_time_ago.Format(Boldened(_post->Author->ShownName()), time);
  }
  const bool mayKnow = User::Local() && User::Local()->HasModPrivilege();
  const bool isHidden = mayKnow && _post->State == PostState::Hidden;
  const bool isDeleted = mayKnow && _post->State == PostState::Deleted;
  if (isHidden) time += " (Hidden)";
  if (isDeleted) time += " (Deleted)";
  // Both classes are set either way, because the header may have shown a hidden or deleted post
  // before.
  EnableInClassList("post-hidden", isHidden);
  EnableInClassList("post-deleted", isDeleted);
  // A sponsored post shows this label in place of the whole line built above, suffixes included;
  // the two classes still apply.
  if (_post->IsSponsored()) _details->SetText(Strings::sponsored);
  else _details->SetPrelocalizedText(std::move(time));
}

void UIPostHeader::BindAuthor(const Ref<User>& author, const Ref<WorldInfo>& world) {
  _post = nullptr;
  _more->SetDisplay(false);
  if (world) ShowPicture(world->IconUrl, world->Name);
  else ShowAuthor(author);
  // The author is named here if the world has taken the place above. Without a world the name is
  // already there, and the line is emptied.
  _details->SetPrelocalizedText(world && author ? Strings::posted_by.Format(Boldened(author->ShownName())) : "");
}

void UIPostHeader::ShowAuthor(const Ref<User>& author) {
  _thumbnail->SetDisplay(false);
  _userThumbnail->SetDisplay(author != nullptr);
  if (!author) return _name->SetPrelocalizedText("");
  _userThumbnail->Load(author);
  SetNameWithBadgeText(*_name, author->ShownName(), NonOwnerNameBadgeOf(*author, false));
}

void UIPostHeader::ShowPicture(const std::string& url, const std::string& name) {
  _userThumbnail->SetDisplay(false);
  _thumbnail->SetDisplay(true);
  _thumbnail->Load(url, {.resizeMode = ImageResizeMode::ScaleToFill});
  _name->SetEmojiPrelocalizedText(name);
}

void UIPostHeader::OpenWorldOrAuthor() {
  // An advertiser given by details is neither the post's world nor its author, so a press on it
  // leads nowhere.
  if (!_post || (_post->AdMetadata && _post->AdMetadata->Details)) return;
  LogAdClick(*_post, true);
  if (_post->World) OpenWorld(_post->World);
  else OpenProfile(_post->Author);
}

void UIPostHeader::OpenMenu() {
  if (!_post) return;
  LogAdClick(*_post, false);
  ShowPostOptions(_post, _more.Get(), !_post->World, _text);
}

}  // namespace Vaziza::UI
