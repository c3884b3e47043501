/*
 * Gathers media from the device, lets the user frame them and hands them on. ChooseAsync loads the
 * chosen files into _assets, and ShowAssets rebuilds the strip and opens the first in the editor,
 * which writes the framing into the shared asset. The next button runs ProcessAsync: it checks
 * length and size, processes the files, checks the size again and calls OnPicked. A refused asset
 * is taken out and ends that run, so the user sees what is left and has to press again.
 */
#include "screens/feed/create/UIMediaPicker.h"

#include <filesystem>

#include "commands/PopupCommands.h"
#include "content/IFileManager.h"
#include "core/Log.h"
#include "engine/device/Plugins.h"
#include "engine/video/MediaError.h"
#include "l10n/strings/screens/feed/create.h"
#include "screens/feed/create/UIMediaPickerEditor.h"
#include "social/User.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/Ask.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMediaPicker, UINavigationView)
VIEW_CLASS(UIMediaPickerCell, UIView)
VIEW_CLASS(UIMediaPickerAddMediaCell, UIView)

namespace {

void ShowError(std::string message) { UIGenericMenu::SoftError(Strings::error, message, Strings::ok); }

std::string CannotOpen(std::string_view path) {
  // Names the file without its folders: "/media/trip/film.mp4" becomes "film.mp4".
  return Strings::error_loading_asset.Format(std::filesystem::path(path).filename().string());
}

// Without a local user the limits hold.
bool HasNoLimits() { return User::Local() && User::Local()->IsAdmin(); }

// Paths of what the user chose now. Whoever closes the system's own dialog has chosen nothing.
Task<std::vector<std::string>> AskGallery(bool several, bool allowVideo) {
  auto& gallery = *Engine::Plugins::Current().mediaPicker;
  try {
    co_return several ? co_await gallery.PickMultipleMedia(allowVideo) : co_await gallery.PickMedia(allowVideo);
  } catch (const AsyncCancelException&) {
    // Passed on to the caller, whereas OperationCancelled and a missing plugin both end in the
    // empty list below.
    throw;
  } catch (const OperationCancelled&) {
  } catch (const Engine::PluginError& error) {
    if (error.status != Engine::PluginError::Missing) throw;
    ShowError(Strings::not_available);
  }
  co_return std::vector<std::string>();
}

}  // namespace

Ref<UIMediaPicker> UIMediaPicker::Instantiate(UIMediaPickerConfiguration configuration, MediaAssets assets) {
  auto picker = UIView::Instantiate<UIMediaPicker>();
  // Has to be set before ShowAssets, which reads MaxSelectionCount from it.
  picker->_configuration = configuration;
  picker->_assets = std::move(assets);
  picker->_editor->SetForceSquare(configuration.ForceSquare);
  picker->_nextLabel->SetDisplay(!configuration.IsLastStep);
  picker->_sendIcon->SetDisplay(configuration.IsLastStep);
  picker->ShowAssets();
  return picker;
}

void UIMediaPicker::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_nextButton, [this] {
    RunAsync([this](Ref<AsyncContext>) { return ProcessAsync(); });
  });
  _editor->OnAdd = [this] {
    RunAsync([this](Ref<AsyncContext>) { return ChooseAsync(); }, {.modal = false, .disable = false});
  };
  _nextButton->SetEnabled(false);
}

void UIMediaPicker::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // The exchange stands first so that the flag is set in any case. A picker that came with assets
  // therefore does not open the gallery at a later display, even if the assets have been left out
  // by then.
  if (std::exchange(_hasAsked, true) || !_assets.empty() || _configuration.StartEmpty) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    co_await ChooseAsync();
    // Choosing nothing closes the picker on this first request; after a press on the add button it
    // stays open.
    if (_assets.empty() && !IsDisposed()) ClosePopupOrNavigateBack(*this);
  }, {.modal = false, .disable = false});
}

// The user adds some. Files that cannot be used are left out, and named.
Task<> UIMediaPicker::ChooseAsync() {
  const auto paths = co_await AskGallery(_configuration.MaxSelectionCount > 1, _configuration.AllowVideo);
  auto assets = _configuration.MaxSelectionCount > 1 ? _assets : MediaAssets();
  std::string refused;
  auto refuse = [&](const std::string& reason) {
    // A reason is listed once however often it occurs: three photos over the limit give a single
    // line.
    if (refused.find(reason) == std::string::npos) refused += (refused.empty() ? "" : "\n") + reason;
  };
  // The empty Connection stands for no loading sign, as there is nothing to load.
  auto loading = paths.empty() ? Connection() : ShowLoading(*this);  // films take their time
  for (auto& path : paths) {
    const auto asset = co_await UIMediaPickerAsset::LoadAsync(path);
    if (!asset) {
      refuse(CannotOpen(path));
    } else if (!asset->IsVideo() && IsTooBig(path)) {  // films get smaller yet
      refuse(Strings::error_file_too_big.Format(_configuration.MaxFileSizeInMb));
    } else {
      assets.push_back(asset);
    }
  }
  loading.Close();
  if (IsDisposed()) co_return;
  if (!refused.empty()) ShowError(std::move(refused));
  if (assets.size() == _assets.size() && !assets.empty()) co_return;
  _assets = TrimAssets(assets, _configuration);
  ShowAssets();
}

bool UIMediaPicker::IsTooBig(const std::string& path) const {
  // A file of exactly the limit still passes, and an admin's files pass at any size.
  return Module::Get<IFileManager>().GetFileSize(path) > _configuration.MaxFileSizeInBytes() && !HasNoLimits();
}

void UIMediaPicker::ShowAssets() {
  _nextButton->SetEnabled(!_assets.empty());
  const bool hasStrip = _configuration.MaxSelectionCount > 1 && !_assets.empty();
  _mediaCollection->SetDisplay(hasStrip);
  EnableInClassList("media-picker--with-strip", hasStrip);
  ClearAndDisposeChildren(*_cells);
  for (auto& asset : _assets) {
    auto cell = UIView::Instantiate<UIMediaPickerCell>();
    // The cell is not in the strip yet, so the count plus one is its place: the first gets 1.
    cell->Show(*asset, _cells->ChildCount() + 1);
    BindPress(*cell, [this, asset] { Select(asset); });
    _cells->Add(cell);
  }
  // The add button comes after the assets, so that cell i belongs to asset i, which Select relies
  // on. With a maximum of 5, four assets leave room for it and five do not.
  if (int(_assets.size()) < _configuration.MaxSelectionCount) {
    auto add = UIView::Instantiate<UIMediaPickerAddMediaCell>();
    BindPress(*add, [this] { _editor->OnAdd(); });
    _cells->Add(add);
  }
  // With no assets the editor gets null and shows its empty state.
  Select(_assets.empty() ? nullptr : _assets.front());
}

void UIMediaPicker::Select(const Ref<UIMediaPickerAsset>& asset) {
  _editor->Show(asset);
  for (size_t i = 0; i < _assets.size(); ++i) _cells->ElementAt(int(i))->SetCheckedPseudoState(_assets[i] == asset);
}

// What cannot be used is left out and the user told why; there may be others to go on with.
bool UIMediaPicker::LeaveOut(const std::function<bool(const Ref<UIMediaPickerAsset>&)>& isRefused, std::string reason) {
  // Nothing removed means no message, and false tells ProcessAsync to go on.
  if (std::erase_if(_assets, isRefused) == 0) return false;
  ShowAssets();
  ShowError(std::move(reason));
  return true;
}

Task<> UIMediaPicker::ProcessAsync() {
  // A film of exactly the longest duration passes. This check comes before the processing, so no
  // time is spent on a film that would be refused.
  const auto isTooLong = [most = float(_configuration.MaxVideoDuration)](auto& asset) {
    return asset->IsVideo() && asset->Metadata.Duration > most && !HasNoLimits();
  };
  if (LeaveOut(isTooLong, Strings::error_video_file_too_long.Format(_configuration.MaxVideoDuration))) co_return;
  const auto tooBig = Strings::error_file_too_big.Format(_configuration.MaxFileSizeInMb);
  if (LeaveOut([this](auto& asset) { return IsTooBig(asset->MediaPath); }, tooBig)) co_return;
  // The loop awaits, and _assets could change meanwhile, which would spoil iterators into it. The
  // copy is also what OnPicked gets in the end.
  const auto assets = _assets;
  MediaAssets failed;
  {
    const bool takesTime = std::ranges::any_of(assets, [](auto& asset) { return asset->IsVideo(); });
    const auto loading = takesTime ? ShowLoading([this] { CancelAsync(); }) : ShowLoading(*this);
    // Held until the end of this block, so the film stands still for the whole loop.
    const auto paused = _editor->PauseVideo();  // it would take time, too
    for (auto& asset : assets) {
      try {
        co_await asset->ProcessAsync();
      } catch (const Engine::MediaError& error) {  // a panorama that is too wide, say
        Log::Warning("UIMediaPicker: a file cannot be sent: {}", error.Message());
        failed.push_back(asset);
      }
    }
  }
  if (IsDisposed()) co_return;
  const auto hasFailed = [&](auto& asset) { return std::ranges::find(failed, asset) != failed.end(); };
  // The test for empty has to come first: the message is built before LeaveOut runs, and front()
  // must not be called on an empty list.
  if (!failed.empty() && LeaveOut(hasFailed, CannotOpen(failed.front()->MediaPath))) co_return;
  // Measures the processed file this time, whose size need not be that of the original.
  if (LeaveOut([this](auto& asset) { return IsTooBig(asset->ProcessedPath()); }, tooBig)) co_return;
  if (OnPicked) OnPicked(assets);
}

void UIMediaPicker::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  OnPicked = nullptr;
}

void UIMediaPickerCell::Show(const UIMediaPickerAsset& asset, int number) {
  _image->Load(asset.PicturePath(), {.resizeMode = ImageResizeMode::ScaleToFill, .isOnDevice = true});
  const LocalizedValue place(number);
  // Films show their length and the rest their place in the strip. The cast drops fractions, so
  // 12.9 seconds count as 12.
  _label->SetPrelocalizedText(
      asset.IsVideo() ? LocalizedValue::HoursMinutesSeconds(int32_t(asset.Metadata.Duration)) : place);
}

Task<MediaAssets> PickMediaAsync(UIMediaPickerConfiguration configuration, MediaAssets assets) {
  // OnPicked is the answer, so the wait ends with a value once ProcessAsync gets through. Without
  // a value the result is an empty list.
  const auto picked = co_await Ask<MediaAssets>([&](auto answer) {
    auto picker = UIMediaPicker::Instantiate(configuration, std::move(assets));
    picker->OnPicked = answer;
    ScheduleCommand(OpenModal{.View = picker, .CreateNavController = true});
    return picker;
  });
  co_return picked.value_or(MediaAssets());
}

}  // namespace Vaziza::UI
