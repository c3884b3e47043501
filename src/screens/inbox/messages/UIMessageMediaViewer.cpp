/*
 * Shows the media of a message over the whole screen, a page for each, with saving and further
 * actions for the page in view. The viewer itself provides the pages: the page view asks
 * ViewForPage, which builds them from _media. The page opened first gets the given film position,
 * and when the viewer is disposed its position then goes back through OnVideoClosed. Saving runs
 * on its own and does not need the viewer to stay open.
 */
#include "screens/inbox/messages/UIMessageMediaViewer.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "l10n/RightToLeft.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "net/NetworkExceptions.h"
#include "social/inbox/GalleryMediaSaver.h"
#include "social/inbox/MediaUpload.h"
#include "ui/QuickPresses.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::MessageMedia;
using Inbox::MessageMediaType;

VIEW_CLASS(UIMessageMediaViewer, UINavigationView)
VIEW_CLASS(UIMessageMediaViewerPage, UIView)

void UIMessageMediaViewer::Open(std::vector<MessageMedia> media, int index, double videoTimestamp,
                                std::function<void(int index)> onMore,
                                std::function<void(double time)> onVideoClosed) {
  auto viewer = Instantiate(std::move(media), index, videoTimestamp);
  viewer->OnMore = std::move(onMore);
  viewer->OnVideoClosed = std::move(onVideoClosed);
  ScheduleCommand(OpenFullscreen{.View = std::move(viewer), .Config = PopupConfig::FullscreenSheet()});
}

Ref<UIMessageMediaViewer> UIMessageMediaViewer::Instantiate(std::vector<MessageMedia> media, int index,
                                                            double videoTimestamp) {
  auto viewer = UIView::Instantiate<UIMessageMediaViewer>();
  // These three must be set before pages are added below, because ViewForPage reads them.
  viewer->_firstPage = index;
  viewer->_videoTimestamp = videoTimestamp;
  viewer->_media = std::move(media);
  auto& pages = *viewer->_pageView;
  pages.SetProvider(viewer.get());
  pages.PerformUpdates([&] {
    pages.AddPages(int(viewer->_media.size()));
    // An index out of range goes to the nearest page: 7 among 3 media opens page 2. Without media
    // this is skipped, since std::clamp must not get an upper bound of -1 below a lower one of 0.
    if (!viewer->_media.empty()) pages.SetPage(std::clamp(index, 0, int(viewer->_media.size()) - 1), false);
  });
  return viewer;
}

void UIMessageMediaViewer::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_saveButton, [this] { Save(); });
  BindPress(*_moreButton, [this] {
    // The callback and the page index are taken before closing, which may dispose the viewer and
    // clear OnMore. The owner is called last, when the viewer has been told to close.
    const auto onMore = OnMore;
    const int index = _pageView->PageIndex();
    ClosePopupOrNavigateBack(*this);
    if (onMore) onMore(index);
  });
  SetFocusable(true);
  // Where one reads from right to left, the next page lies to the left, so the right key goes
  // back.
  const int onward = Localization::RightToLeft::IsEnabled() ? -1 : 1;
  RegisterCallback<Engine::WheelEvent>([this, onward](auto& wheel) {
    // Only the sideways part is mirrored. A delta of x 3 and y 0 turns onward from left to right,
    // but back from right to left; scrolling down turns onward in both.
    Turn(onward * wheel.delta.x + wheel.delta.y > 0 ? 1 : -1);
  }).Keep();
  RegisterCallback<Engine::KeyDownEvent>([this, onward](auto& event) {
    if (event.key == Engine::Key::Right) Turn(onward);
    else if (event.key == Engine::Key::Left) Turn(-onward);
  }).Keep();
}

void UIMessageMediaViewer::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  Schedule([this] { Focus(); }).Keep();  // keys reach it then
}

void UIMessageMediaViewer::Turn(int pages) {
  const int page = _pageView->PageIndex() + pages;
  // Turning stops at both ends and does not wrap: on page 2 of 3, counted from 0, one more step
  // does nothing.
  if (page >= 0 && page < int(_media.size())) _pageView->SetPage(page);
}

Ref<UIView> UIMessageMediaViewer::ViewForPage(int pageIndex) {
  auto page = UIView::Instantiate<UIMessageMediaViewerPage>();
  // Held weakly, because the page may be gone before the viewer is; then no position is reported.
  if (pageIndex == _firstPage) _first = page;
  page->Show(_media[size_t(pageIndex)], pageIndex == _firstPage ? _videoTimestamp : 0);
  return page;
}

void UIMessageMediaViewer::Save() {
  const int index = _pageView->PageIndex();
  // There is no current page, as when there are no media, and an index below 0 must not reach the
  // vector.
  if (index < 0) return;
  // The task holds a copy of the medium and nothing of the viewer, so closing the viewer does not
  // disturb a save that is under way.
  Async::Run([media = _media[size_t(index)]]() -> Task<> {
    std::string problem;
    try {
      co_await Inbox::SaveToGalleryAsync(media);
    } catch (const GalleryMediaSaverException& error) {
      // A refused permission gets its own text, since the user can do something about it. Other
      // failures carry their message.
      problem = error.PermissionDenied ? std::string(Strings::denied_storage_write_permission)
                                       : Strings::media_save_error.Format(error.Message());
    } catch (const OperationCancelled&) {
      // A cancelled save is not a failed one: it is passed on ahead of the general handler, and no
      // alert is shown.
      throw;
    } catch (const std::exception& error) {  // no space is left, say
      problem = Strings::media_save_error.Format(error.what());
    }
    if (problem.empty()) co_return ScheduleCommand(ShowConfirmationToast{Strings::media_saved});
    UIGenericMenu::Open({.Icon = UIGenericMenu::IconType::Alert,
                         .Content = UILabel::PreLocalized(problem),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::ok}}});
  });
}

void UIMessageMediaViewer::OnWillDispose() {
  UINavigationView::OnWillDispose();
  // The position is read while the page can still be reached. The page view was given a bare
  // pointer to this viewer as its provider, so that is taken back next.
  if (const auto first = _first.lock(); first && OnVideoClosed) OnVideoClosed(first->VideoTimestamp());
  _pageView->SetProvider(nullptr);
}

void UIMessageMediaViewer::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  OnMore = nullptr;
  OnVideoClosed = nullptr;
}

void UIMessageMediaViewerPage::Bind() {
  BindPress(*_image, OnceForTwoClicks([this] {
    // Presses on photos and GIFs do nothing; on a film they switch between playing and paused.
    if (!_isVideo) return;
    if (_image->IsVideoPaused()) _image->PlayVideo();
    else _image->PauseVideo();
    UpdateVideoPlayButton();
  }), {.effect = PressEffect::NONE});
}

void UIMessageMediaViewerPage::Show(const MessageMedia& media, double videoTimestamp) {
  _isVideo = media.Type == MessageMediaType::Video;
  // A medium sent from this device is shown from its local file as long as its upload task names
  // one, without waiting for an address on the server.
  const bool isHere = media.UploadTask && !media.UploadTask->Request.MediaPath.empty();
  _image->Load(isHere ? media.UploadTask->Request.MediaPath : media.MediaUrl,
               {.onLoaded = [this] { UpdateVideoPlayButton(); }, .isOnDevice = isHere, .isVideo = _isVideo,
                .timestamp = videoTimestamp,
                .onVideoFinished = [this] { UpdateVideoPlayButton(); }});
  // Loading and the end of the film both report later, so the button is also set at once for what
  // is known now.
  UpdateVideoPlayButton();
}

double UIMessageMediaViewerPage::VideoTimestamp() const { return _image->VideoTimestamp(); }

void UIMessageMediaViewerPage::UpdateVideoPlayButton() { _videoPlay->SetDisplay(_isVideo && _image->IsVideoPaused()); }

}  // namespace Vaziza::UI
