/*
 * Draws a small post for a grid. Update redraws everything from _post and runs after BindPost and
 * whenever a PostUpdated signal names the same post, so it sets each state both ways and loads the
 * picture just when its address has changed. FitLook and the limit on text lines depend on the
 * size of the frame and are worked out again when the geometry changes.
 */
#include "screens/feed/posts/UIPostThumbnailCell.h"

#include "base/ColorExtensions.h"
#include "core/signals/FeedSignals.h"
#include "l10n/NumberText.h"
#include "screens/feed/posts/PostActions.h"
#include "social/User.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostThumbnailCell, UIRecyclableCell)
VIEW_CLASS(UIPostThumbnailSkeletonCell, UIView)

void UIPostThumbnailCell::Bind() {
  auto click = [this] {
    if (!_post) return;
    if (OnClick) OnClick(_post);
    else ShowPost(_post);
  };
  BindPress(*this, click, {.onLongPress = [this] {
              if (_post && OnLongClick) OnLongClick(_post);
            }});
  _listening = Signal::AddListener<Signals::PostUpdated>([this](auto& signal) {
    // Compared by Id, so that a signal carrying another object for the same post counts too.
    if (_post && signal.Post->Id == _post->Id) Update();
  });
}

void UIPostThumbnailCell::BindPost(Ref<UserPost> post, bool showPersonalStats) {
  _post = std::move(post);
  _showPersonalStats = showPersonalStats;
  Update();
}

void UIPostThumbnailCell::Update() {
  const auto text = As<TextPost>(_post);
  const auto media = As<MediaPost>(_post);
  _text->SetDisplay(text != nullptr);
  const auto ground = text ? text->BgColor : std::nullopt;
  if (ground) _frame->Style().SetBackgroundColor(*ground);
  else _frame->Style().SetBackgroundColor(Engine::StyleKeyword::Null);
  if (text) _text->SetEmojiPrelocalizedText(text->Text);
  for (std::string_view state : {"text-light", "text-dark"}) {
    // Without a colour of its own the text gets neither class.
    _text->EnableInClassList(state, ground && state == ToTextState(*ground));
  }
  FitLook();
  const auto url = media ? media->GetThumbnailUrl() : "";
  // Updates arrive for counts and states as well; with the same address the picture stays and
  // doesn't load anew.
  if (std::exchange(_shownUrl, url) != url) {
    _image->Unload();
    _image->Load(url, {.resizeMode = ImageResizeMode::ScaleToFill});
  }

  const bool isCarousel = media && media->MediaUrls.size() > 1;
  // Several media count as a carousel first: a video post with three of them gets the copy icon,
  // not the play icon.
  const bool isVideo = media && !isCarousel && media->Type == PostType::Video;
  _kindIcon->SetDisplay(isCarousel || isVideo);
  _kindIcon->EnableInClassList("icon-copy", isCarousel);
  _kindIcon->EnableInClassList("icon-play-video", isVideo);
  _pinnedIcon->SetDisplay(_post->IsPinned && _showPersonalStats);
  _hiddenIcon->SetDisplay(_post->IsHiddenFromProfile() && _showPersonalStats);
  _lines->EnableInClassList("post-thumbnail-cell__lines--beside-mark", _post->IsPinned && _showPersonalStats);
  // The views are shown on the user's own looks, and there only where personal stats are wanted.
  const bool hasViews = _post->Type == PostType::Look && _showPersonalStats && IsOwn(*_post);
  _stats->SetDisplay(hasViews);
  if (hasViews) _viewsCount->SetPrelocalizedText(Abbreviate(_post->ViewCount));
  const bool mayKnow = User::Local() && User::Local()->HasModPrivilege();
  EnableInClassList("deleted", mayKnow && _post->State == PostState::Deleted);
  EnableInClassList("hidden-from-users", mayKnow && _post->State == PostState::Hidden);
}

// Of a look, squares show what is above the knees rather than what is below the hair.
void UIPostThumbnailCell::FitLook() {
  constexpr float height = 1.2f;  // of the part that is in the middle of the picture, by its width
  const auto frame = _frame->Layout();
  // In a frame of 100 by 100 this gives 100 - 120 = -20, so the picture reaches 20 below the frame
  // and its middle moves down. In one of 100 by 150 it would be 30, which is held at 0.
  if (_post->Type == PostType::Look) _image->Style().SetBottom(std::min(0.0f, frame.height - frame.width * height));
  else _image->Style().SetBottom(Engine::StyleKeyword::Null);
}

// No line is cut in half.
void UIPostThumbnailCell::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIRecyclableCell::OnGeometryChanged(event);
  if (_post) FitLook();
  constexpr float Margins = 20;
  const float line = _text->MeasureText("A").y, room = _frame->Layout().height - Margins;
  // With a frame 110 high, 90 are left for text; lines of 20 fit 4.5 times, so the limit is 4 * 20
  // = 80. The check avoids dividing by zero before the text can be measured, and a limit of no
  // lines at all.
  if (line > 0 && room > line) _lines->Style().SetMaxHeight(line * std::floor(room / line));
}

void UIPostThumbnailCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _image->Unload();
  // Has to go along with the picture; otherwise the same address would look as if it were still
  // shown, and Update wouldn't load it.
  _shownUrl.clear();
}

void UIPostThumbnailCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnClick = OnLongClick = nullptr;
}

}  // namespace Vaziza::UI
