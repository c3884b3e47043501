/*
 * Shows the media of a post, either one picture or film or a carousel of several, and decides when
 * a film runs. BindPost builds the elements, and PlayVideo and PauseVideo say whether a film is
 * wanted, while TogglePauseVideo keeps the user's own pause apart from that. Films are loaded when
 * they are to start, except in a carousel, where LoadImage prepares them without playing. Page and
 * film position are written into the post, so SavePlace has to run while both the post and the
 * image are still there.
 */
#include "screens/feed/posts/UIPostMediaContent.h"

#include "content/IsFilm.h"
#include "core/signals/AppSignals.h"
#include "core/tween/TweenStyle.h"
#include "screens/feed/posts/UIMuteVideosButton.h"
#include "ui/images/VideoProvider.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostMediaContent, UIView)

void UIPostMediaContent::Bind() {
  _splash->SetDisplay(false);
  _muteButton->SetDisplay(false);
  _muteButton->OnToggled = [this] { Splash(UIMuteVideosButton::Icon()); };
}

void UIPostMediaContent::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SessionConnectionRestored>([this](auto&) {
    const auto image = CurrentImage();
    // A film that is already displayed is left alone; this is for one that failed or never came.
    if (image && _isWanted && !_isPausedByUser && !image->IsDisplayingVideo()) StartVideo();
  });
}

void UIPostMediaContent::OnDisplayEnd() {
  SavePlace();
  UIView::OnDisplayEnd();
}

void UIPostMediaContent::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnPageChange = nullptr;
}

void UIPostMediaContent::BindPost(Ref<MediaPost> post, ScreenContext context) {
  // Compared with the copy in _shownUrls rather than with _post->MediaUrls, because the same post
  // object may have been changed in place. If nothing differs, the elements stay and a running
  // film isn't interrupted.
  const bool isOther = !_post || _post->Id != post->Id || _post->MediaUrls != _shownUrls;
  // Before _post is replaced, since Unload saves the film's position into the old post.
  if (isOther) Unload();
  _post = std::move(post);
  _media->BindPost(_post, context);
  _lookIndicator->SetDisplay(_post->Type == PostType::Look);
  EnableInClassList("post-media-content--look-post", _post->Type == PostType::Look);
  if (isOther) ShowMedia();
}

void UIPostMediaContent::ShowMedia() {
  _shownUrls = _post->MediaUrls;
  if (_shownUrls.empty()) return;
  auto container = Engine::Make<Engine::VisualElement>();
  container->AddToClassList("post-media-content__media-container");
  if (_shownUrls.size() == 1) {
    const auto picture = Engine::Make<UIImage>();
    picture->SetHasSkeleton(true);
    picture->SetScaling(Engine::ScaleMode::ScaleAndCrop);  // films, too, fill the post
    // For a film this is the still beneath; the film itself goes into the overlay made below, once
    // StartVideo loads it.
    picture->Load(HasVideo() ? _post->GetThumbnailUrl() : _shownUrls.front(),
                  {.resizeMode = ImageResizeMode::ScaleToFill});
    container->Add(picture);
    _single = picture;
    if (HasVideo()) {  // which is seen once it plays
      _single = Engine::Make<UIImage>();
      _single->AddToClassList("overlay");
      _single->SetScaling(Engine::ScaleMode::ScaleAndCrop);
      _single->SetHasLoadingIndicator(true);
      picture->Add(_single);
    }
  } else {
    _carousel = Instantiate<UICarousel>();
    container->Add(_carousel);
    _carousel->SetDataSource(this);
    // The kept page may lie beyond the pictures there are now: with three of them, a kept 5
    // becomes 2. Later lookups by this index rely on the range.
    _post->CarouselPageIndex = std::clamp(_post->CarouselPageIndex, 0, int(_shownUrls.size()) - 1);
    _carousel->PageView().SetPage(_post->CarouselPageIndex, false);
  }
  _media->Add(container);
}

void UIPostMediaContent::Unload() {
  if (!_post) return;
  // First of all, as it reads from the image and writes to the post, and both are let go below.
  SavePlace();
  if (_carousel) _carousel->SetDataSource(nullptr);
  _media->Unload();
  _post = nullptr;
  _single = nullptr;
  _carousel = nullptr;
  _shownUrls.clear();
  _isWanted = _isPausedByUser = false;
  _muteButton->SetDisplay(false);
  HideSplash();
}

void UIPostMediaContent::SavePlace() const {
  if (!_post) return;
  // A film that isn't displayed has no position to tell, and the one kept from before must not be
  // overwritten.
  if (const auto image = CurrentImage(); image && image->IsDisplayingVideo()) {
    _post->VideoTimestamp = image->VideoTimestamp();
  }
}

// --- Several pictures

int UIPostMediaContent::ImageCount() { return int(_shownUrls.size()); }

void UIPostMediaContent::LoadImage(int index, UIImage& image) {
  image.SetScaling(Engine::ScaleMode::ScaleAndCrop);
  // Pages are loaded at rest and from the beginning; the one in view is started by StartVideo.
  Load(index, image, false);
}

void UIPostMediaContent::OnCarouselPageChanged(int newPageIndex, std::span<const Ref<UIImage>> pages) {
  if (!_post || newPageIndex < 0) return;
  _post->CarouselPageIndex = newPageIndex;
  HideSplash();
  // Every page handed over is paused before the current one starts, so that the film just left
  // doesn't go on beside it.
  for (auto& page : pages) page->PauseVideo();
  if (_isWanted) StartVideo();
  UpdateMuteButton();
  if (OnPageChange) OnPageChange(newPageIndex);
}

Ref<UIImage> UIPostMediaContent::CurrentImage() const {
  if (!_carousel) return _single;
  const auto page = _carousel->PageView().Page();
  return page ? page->Q<UIImage>() : nullptr;
}

// --- Films

bool UIPostMediaContent::IsOnVideo() const {
  // What is displayed decides first. Failing that, the post's type and, in a carousel, the address
  // of the current page tell whether a film is still to come.
  const auto image = CurrentImage();
  if (image && image->IsDisplayingVideo()) return true;
  if (!HasVideo() || _shownUrls.empty()) return false;
  return !_carousel || IsFilm(_shownUrls.at(size_t(_post->CarouselPageIndex)));
}

void UIPostMediaContent::PlayVideo() {
  // The exchange makes repeated calls harmless: the first one after a PauseVideo starts the film,
  // and further ones change nothing. If the user has paused it, the wish is noted but nothing
  // starts.
  if (!std::exchange(_isWanted, true) && !_isPausedByUser) StartVideo();
}

void UIPostMediaContent::PauseVideo() {
  // _isPausedByUser is left as it is, so a film that the user has stopped doesn't start by itself
  // when it comes into view again.
  _isWanted = false;
  if (const auto image = CurrentImage()) image->PauseVideo();
}

void UIPostMediaContent::StartVideo() {
  const auto image = CurrentImage();
  if (!image || !IsOnVideo()) return;
  HideSplash();
  // A film that is there goes on where it stands; otherwise it is loaded and begins at the
  // position kept in the post.
  if (image->IsDisplayingVideo()) image->PlayVideo();
  else Load(_carousel ? _post->CarouselPageIndex : 0, *image, true);
}

void UIPostMediaContent::Load(int index, UIImage& image, bool plays) {
  const auto& url = _shownUrls.at(size_t(index));
  const ImageLoadOptions options{.resizeMode = ImageResizeMode::ScaleToFill,
                                 .onLoaded = [this] { UpdateMuteButton(); },
                                 .videoLooping = true,
                                 .timestamp = plays ? _post->VideoTimestamp : 0,
                                 .autoPlay = plays};
  // Without a carousel, StartVideo alone leads here, and it has checked that the post is a film;
  // so the address is tested just for carousel pages.
  if (_carousel && !IsFilm(url)) return image.Load(url, options);
  auto film = std::make_shared<VideoProvider>(url, options);
  film->OnFailed = [this, &image] { OnVideoFailed(image); };
  image.Load(std::move(film));
}

// Whoever presses it tries again, and so does the list when the connection is back or the post comes into view anew.
void UIPostMediaContent::OnVideoFailed(UIImage& image) {
  const bool isSeen = CurrentImage().get() == &image;
  // The position is read from the image, hence before it is unloaded; the next try then goes on
  // from there.
  if (isSeen) SavePlace();
  image.Unload();
  if (!isSeen) return;
  UpdateMuteButton();
  Splash("icon-play-video", true);
}

void UIPostMediaContent::TogglePauseVideo() {
  const auto image = CurrentImage();
  if (!image) return;
  // What the film does now decides, not the flag: a press pauses one that plays, and starts one
  // that is paused or has yet to be loaded.
  _isPausedByUser = image->IsVideoPlaying();
  if (_isPausedByUser) image->PauseVideo();
  else StartVideo();
  // After a press the film counts as wanted, so a restored connection may start it, unless this
  // press was a pause.
  _isWanted = true;
  Splash(_isPausedByUser ? "icon-pause-video" : "icon-play-video");
}

void UIPostMediaContent::UpdateMuteButton() {
  const auto image = CurrentImage();
  _muteButton->SetDisplay(image && image->HasAudio());
}

void UIPostMediaContent::HideSplash() {
  _splashing.Stop();
  _splash->SetDisplay(false);
}

void UIPostMediaContent::Splash(std::string_view icon, bool stays) {
  // The earlier fade goes first, because its end hides the very splash that is shown below.
  _splashing.Stop();
  for (std::string_view other : {"icon-sound-muted", "icon-sound", "icon-pause-video", "icon-play-video"}) {
    _splashIcon->EnableInClassList(other, other == icon);
  }
  _splash->SetDisplay(true);
  _splash->Style().SetOpacity(1);
  if (stays) return;
  _splashing = TweenOpacity(*_splash, 1, 0).Duration(1).OnStop([this] { _splash->SetDisplay(false); }).Play();
}

}  // namespace Vaziza::UI
