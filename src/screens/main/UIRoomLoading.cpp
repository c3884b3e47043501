/*
 * Fills the view shown on the way into a room from what is known of it, and follows the download
 * of its world. Instantiate sets the parts that depend on the info. Bind wires the cancel button
 * and subscribes to progress, which later fills the download row through ShowProgress.
 */
#include "screens/main/UIRoomLoading.h"

#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/main.h"
#include "screens/chat/UITypingIndicator.h"
#include "social/User.h"
#include "ui/images/UIProgressBar.h"
#include "ui/images/UserImages.h"
#include "ui/popups/PopupKeys.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomLoading, UIView)

Ref<UIRoomLoading> UIRoomLoading::Instantiate(const std::optional<LoadingInfo>& info) {
  auto view = UIView::Instantiate<UIRoomLoading>();
  // Without info the place is hidden and nothing below runs, so the code after the return may rely
  // on the info.
  view->_place->SetDisplay(info.has_value());
  if (!info) return view;
  view->_betaWarning->SetDisplay(info->ShowBetaWarning);
  view->_loadingIndicator->SetDisplay(!info->ShowBetaWarning);
  // A texture at hand wins over an address; with neither, the background is left as it is.
  if (info->ImageTexture) view->_background->Load(info->ImageTexture);
  else if (!info->ImageUrl.empty()) view->_background->Load(info->ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  view->_thumbnail->SetDisplay(!info->IconUrl.empty());
  if (!info->IconUrl.empty()) view->_thumbnail->Load(info->IconUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  view->_name->SetEmojiPrelocalizedText(info->Name);
  view->_createdBy->SetDisplay(!info->OwnerName.empty());
  view->_createdBy->SetPrelocalizedText(Strings::by_user.Format(info->OwnerName));
  return view;
}

void UIRoomLoading::Bind() {
  _background->SetScaling(Engine::ScaleMode::ScaleAndCrop);  // also if the window has turned since
  if (User::Local()) _person->Load(User::Local());
  BindPress(*_cancelButton, [this] {
    // Calls a copy, so that the function lives to its end even if it leads to ForgetCallbacks,
    // which empties OnCancel.
    if (auto cancel = OnCancel) cancel();
  });
  _betaWarning->SetDisplay(false);
  _downloadInfo->SetDisplay(false);
  _listening = Signal::AddListener<Signals::WorldDownloadProgress>([this](auto& signal) { ShowProgress(signal); });
}

void UIRoomLoading::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // A head would look out from behind the question.
  const auto makeWay = [this] { EnableInClassList("room-loading--asked", TopmostDialog(*Screen::Root()) != nullptr); };
  ListenWhileDisplayed<PopupsChanged>([makeWay](auto&) { makeWay(); });
  // The listener hears only changes, so a dialog that is already open has to be looked for once
  // here.
  makeWay();
}

// Little comes before anybody has read how much it is.
void UIRoomLoading::ShowProgress(const Signals::WorldDownloadProgress& progress) {
  constexpr uint64_t Megabyte = 1 << 20;
  // This also keeps a total of zero away from the division below.
  if (progress.TotalSize < Megabyte) return;
  const double share = double(progress.BytesRead) / double(progress.TotalSize);
  // Rounds up: 1.5 megabytes give 1 + 1 = 2, and a single byte gives 1.
  auto megabytes = [](uint64_t bytes) { return bytes / Megabyte + (bytes % Megabyte > 0); };
  _downloadInfo->SetDisplay(true);
  _progressBar->SetValue(float(share));
  // The share is rounded down, so 99.7 shows as 99% and 100% appears only when everything has been
  // read.
  _downloadProgress->SetPrelocalizedText(fmt::format("{:.0f}% ({} / {}MB)", std::floor(share * 100),
                                                     megabytes(progress.BytesRead), megabytes(progress.TotalSize)));
}

void UIRoomLoading::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnCancel = nullptr;
}

}  // namespace Vaziza::UI
