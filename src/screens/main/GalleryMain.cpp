/*
 * Previews one state of the main screen at a time, with made-up data in place of a session.
 * SetShow has to come before Bind, which reads the name once: the loading views, the menu and two
 * popups return early, and what is left is looked up as an exception for the error popup.
 */
#include "core/signals/RoomSignals.h"
#include "net/NetworkExceptions.h"
#include "rooms/JoinErrors.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/main/UIHamburgerMenu.h"
#include "screens/main/UIJoinPasswordPrompt.h"
#include "screens/main/UILoading.h"
#include "screens/main/UIRoomLoading.h"
#include "screens/main/UISpamDetected.h"
#include "social/User.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

// What the main screen shows while something is missing: preview GalleryMain show=joining (entering, loading, menu, spam,
// offline, connecting, maintenance, update, room)
class GalleryMain : public UIView {
  VIEW(GalleryMain)

 public:
  void SetShow(std::string show) { _show = std::move(show); }

 protected:
  void Bind() override {
    // Set before the views are made, so that they find a local user; OnDispose takes it away
    // again.
    User::SetLocal(MakeUser("noor", "Noor"));
    Style().Overlay();
    if (_show == "joining" || _show == "entering") {
      const bool isWorld = _show == "entering";
      Add(UIRoomLoading::Instantiate(
          LoadingInfo{.Name = "Sofa Club", .OwnerName = "Noor", .ShowBetaWarning = isWorld}));
      // Sent after Add, when the view is in place. 23 << 20 is 24117248 bytes, or 23 MiB; with 14
      // MiB read that makes about 61 per cent.
      if (isWorld) Signal::Dispatch(Signals::WorldDownloadProgress{.TotalSize = 23 << 20, .BytesRead = 14 << 20});
      return;
    }
    if (_show == "loading") return Add(Instantiate<UIDefaultLoadingView>());
    if (_show == "menu") return Add(Instantiate<UIHamburgerMenu>());
    if (_show == "spam") {
      UIPopup::Open(UISpamDetected::Instantiate(65), {.CloseOnBackgroundClick = false});
      return;
    }
    if (_show == "connecting") return UIErrorPopup::OpenLongConnection();
    const std::map<std::string_view, std::exception_ptr> errors = {
        {"offline", std::make_exception_ptr(ConnectionNotFoundException())},
        {"maintenance", std::make_exception_ptr(MaintenanceException(""))},
        {"update", std::make_exception_ptr(ForcedUpdateException(""))},
        {"room", std::make_exception_ptr(RoomJoinException(RoomAddress::OfRoom("Sofa Club"),
                                                           std::make_exception_ptr(Error(""))))}};
    // Trying again doesn't help against a forced update, so it gets attempt 0 and an empty
    // function.
    const bool canRetry = _show != "update";
    // A name that is neither handled above nor a key of the map makes at() throw
    // std::out_of_range.
    UIErrorPopup::Open(errors.at(_show), {.RetryAttempt = canRetry ? 4 : 0,
                                          .OnRetry = canRetry ? [] {} : std::function<void()>(),
                                          .OnOkay = [] {}});
  }
  void OnDispose() override { User::SetLocal(nullptr); }

 private:
  std::string _show = "joining";
};
VIEW_CLASS(GalleryMain, UIView, {"show", &GalleryMain::SetShow})

}  // namespace Vaziza::UI
