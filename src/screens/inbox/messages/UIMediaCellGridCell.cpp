/*
 * Shows one medium in a tile: a picture, a GIF that a tap plays again, or a film with its
 * controls. Show loads it from the device if an upload task names a file there, else from its
 * address. OnDisplayEnd notes a film's position in s_lastFilm, which all tiles share, and the next
 * Show of the same medium picks it up.
 */
#include "screens/inbox/messages/UIMediaCellGridCell.h"

#include "engine/graphics/Texture.h"
#include "social/inbox/MediaUpload.h"
#include "ui/QuickPresses.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/RadialProgress.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::MessageMediaType;

VIEW_CLASS(UIMediaCellGridCell, UIView)

// The film that was seen last. Lists make their cells anew when the window turns: then it goes on.
static struct {
  std::string MediaId;
  double Time = 0;
  // Set only if the film was playing when its tile left the screen; a paused one keeps its
  // position but does not start by itself.
  std::optional<double> PlayedUntil;
} s_lastFilm;

void UIMediaCellGridCell::Bind() {
  auto press = [this](bool isLong) { if (OnPress) OnPress(isLong); };
  BindPress(*_image, [this, press] {
    // The button appears once a GIF has finished: a tap then plays it again, and the owner hears
    // only of taps made while the button is hidden.
    if (!_gifPlay->IsDisplayed()) return press(false);
    _gifPlay->SetDisplay(false);
    _image->PlayGif();
  }, {.onLongPress = [press] { press(true); }, .effect = PressEffect::NONE});
  BindPress(*_videoControls, [press] { press(false); },
            {.onLongPress = [press] { press(true); }, .effect = PressEffect::NONE});
  BindPress(*_videoPlayContainer, OnceForTwoClicks([this] { PlayOrPause(); }));
}

void UIMediaCellGridCell::Show(const Inbox::MessageMedia& media, bool isAlone, bool isUploading) {
  _type = media.Type;
  _mediaId = media.Id;
  constexpr double turning = 1;  // seconds
  const bool isLast = IsVideo() && !media.Id.empty() && media.Id == s_lastFilm.MediaId;
  // Left while playing and shown again 0.4 seconds later, a film goes on from its old position.
  // After 3 seconds it is still put there, but waits for a tap.
  const bool goesOn = isLast && s_lastFilm.PlayedUntil && Clock::Current().Seconds() - *s_lastFilm.PlayedUntil < turning;
  const auto& task = media.UploadTask;  // its files are here
  const std::string path = task ? task->Request.MediaPath : "", thumbnail = task ? task->Request.ThumbnailPath : "";
  const auto resizeMode = isAlone ? ImageResizeMode::ScaleToFit : ImageResizeMode::ScaleToFill;
  _image->Load(path.empty() ? media.MediaUrl : path, {
      .resizeMode = resizeMode,
      .onLoaded = [this] {
        const auto texture = _image->GetTexture();
        // Only pictures report their size; a film keeps the one its message gave, if any.
        if (!IsVideo() && texture && OnLoaded) OnLoaded({int(texture->Width()), int(texture->Height())});
        if (IsVideo()) UpdateVideoControls();
      },
      .isOnDevice = !path.empty(),
      .gifLooping = false,
      .onGifFinished = [this] { _gifPlay->SetDisplay(true); },
      .isVideo = IsVideo(),
      .timestamp = isLast ? s_lastFilm.Time : 0,
      .autoPlay = goesOn,
      .onVideoFinished = [this] { UpdateVideoControls(); }});
  _gifPlay->SetDisplay(false);
  _videoControls->SetDisplay(IsVideo());
  _videoDurationLabel->SetPrelocalizedText(LocalizedValue::HoursMinutesSeconds(media.DurationInSeconds).Value);
  const std::string& still = thumbnail.empty() ? media.ThumbnailUrl : thumbnail;
  if (IsVideo() && !still.empty()) {
    _thumbnailImage->Load(still, {.resizeMode = resizeMode, .isOnDevice = !thumbnail.empty(), .isVideo = false});
  }
  UpdateVideoControls();
  FollowUpload(isUploading ? task : nullptr);
}

double UIMediaCellGridCell::VideoTimestamp() const { return _image->VideoTimestamp(); }

std::function<void(double)> UIMediaCellGridCell::InterruptVideo() {
  if (!_image->IsVideoPlaying()) return nullptr;
  // Paused first, since the returned function toggles: it sets the position reached elsewhere and
  // then starts the film again.
  PlayOrPause();
  return WhileThere(*this, [this](double time) {
    _image->SetVideoTimestamp(time);
    PlayOrPause();
  });
}

void UIMediaCellGridCell::PlayOrPause() {
  if (_image->IsVideoPlaying()) _image->PauseVideo();
  else _image->PlayVideo();
  UpdateVideoControls();
}

void UIMediaCellGridCell::UpdateVideoControls() {
  const bool isPlaying = IsVideo() && _image->IsVideoPlaying();
  _thumbnailImage->SetDisplay(IsVideo() && !isPlaying && _image->VideoTimestamp() == 0);
  _videoPlay->SetVisible(!isPlaying);
  _videoDurationLabel->SetDisplay(!isPlaying);
  _videoMute->SetDisplay(isPlaying);
}

void UIMediaCellGridCell::FollowUpload(Ref<const Inbox::PendingMediaUploadTask> task) {
  const bool isUploading = task && !task->MediaUploaded;
  _progress->SetDisplay(isUploading);
  // The earlier timer is closed even if nothing is uploading now, as it would go on setting the
  // progress of another medium.
  _uploading.Close();
  if (!isUploading) return;
  _uploading = Schedule([this, task] {
    _progress->SetProgress(task->Progress);
    _progress->SetDisplay(!task->MediaUploaded);
  }, {.every = 0.1, .until = [task] { return task->MediaUploaded; }});
}

void UIMediaCellGridCell::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  const bool isPlaying = _image->IsVideoPlaying();
  constexpr double end = 0.1;  // who has seen all of it begins anew
  if (const double time = VideoTimestamp(); time > 0) {
    // A film of 30 seconds left at 29.95 is stored with 0, being past 29.9. One that never began
    // stores nothing, so the film noted before stays.
    const bool isOver = time > _image->VideoDuration() - end;
    s_lastFilm = {_mediaId, isOver ? 0 : time, isPlaying ? std::optional(Clock::Current().Seconds()) : std::nullopt};
  }
  if (isPlaying) PlayOrPause();
}

void UIMediaCellGridCell::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _uploading.Close();
  OnPress = nullptr;
  OnLoaded = nullptr;
}

}  // namespace Vaziza::UI
