/*
 * Lets the user pick a folder and a file name, then writes the picture there as PNG. The folder
 * dialog and the list of earlier folders both end in OnPreviousPathChosen, and each change of
 * folder or name goes through Update, which derives the whole display from the two texts. Saving
 * also remembers the folder and closes the view.
 */
#include "ui/images/UIImageSaveLocation.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Toasts.h"
#include "core/OpenFileDialog.h"
#include "engine/device/Folders.h"
#include "engine/graphics/Picture.h"
#include "l10n/strings/ui/images.h"
#include "social/StringExtensions.h"
#include "ui/Settings.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIImageSaveLocation, UIView)

Ref<UIImageSaveLocation> UIImageSaveLocation::Instantiate(Ref<const Engine::Picture> image) {
  auto view = UIView::Instantiate<UIImageSaveLocation>();
  view->_image = std::move(image);
  return view;
}

void UIImageSaveLocation::Bind() {
  BindPress(*_chooseFolderButton, [this] { ChooseFolder(); });
  BindPress(*_saveButton, [this] { Save(); });
  _fileNameField->RegisterCallback<Engine::StringChangeEvent>([this] { OnFileNameChanged(); }).Keep();
  Update();
}

// Names come from a keyboard: they stay in the folder.
std::string UIImageSaveLocation::FullSavePath() const {
  if (_savePath.empty()) return {};
  auto name = _fileName;
  std::ranges::replace(name, '/', '-');
  // A slash would lead into another folder, so "a/b" in "/pics" becomes "/pics/a-b.png".
  return name.empty() ? _savePath + "/" : fmt::format("{}/{}.png", _savePath, name);
}

void UIImageSaveLocation::ChooseFolder() {
  const auto pictures = Engine::Folders::Current().persistent;
  OnPreviousPathChosen(OpenFileDialog::OpenFolder(pictures, std::string(Strings::choose_directory)).string());
}

void UIImageSaveLocation::OnPreviousPathChosen(std::string path) {
  _savePath = std::move(path);
  Update();
}

void UIImageSaveLocation::OnFileNameChanged() {
  _fileName = WithCollapsedWhitespace(_fileNameField->Value());
  // Without notifying, because this runs in the field's own change callback and would set it off
  // again.
  _fileNameField->SetValueWithoutNotify(_fileName);
  Update();
}

void UIImageSaveLocation::Update() {
  _pathLabel->SetPrelocalizedText(FullSavePath());
  _pathContainer->SetDisplay(!_savePath.empty());
  UpdatePreviousPaths();
  _saveButton->SetEnabled(!_savePath.empty() && !_fileName.empty());
}

void UIImageSaveLocation::UpdatePreviousPaths() {
  const auto paths = Settings::PreviousFileSavePaths.Get().value_or(FilePaths());
  _previousPathsContainer->SetDisplay(_savePath.empty() && !paths.empty());
  // With a folder chosen the list is hidden and left alone, so the label whose press led here is
  // not disposed within its own handler.
  if (!_savePath.empty()) return;
  ClearAndDisposeChildren(*_previousPathsElements);
  for (auto& path : paths) {
    auto label = UILabel::PreLocalized(path);
    label->AddToClassList("image-save-location__previous-path");
    BindPress(*label, [this, path] { OnPreviousPathChosen(path); });
    _previousPathsElements->Add(label);
  }
}

void UIImageSaveLocation::Save() {
  if (!_image || _savePath.empty() || _fileName.empty()) return;
  // Comes before the rest: if it throws, the folder is not remembered and no toast confirms
  // anything.
  _image->WritePng(FullSavePath());
  constexpr size_t most = 5;
  auto paths = Settings::PreviousFileSavePaths.Get().value_or(FilePaths());
  if (std::ranges::find(paths, _savePath) == paths.end()) paths.push_back(_savePath);
  // New folders are added at the end, so the front goes first: of six, the first is erased and
  // five stay. A folder used again keeps its place.
  if (paths.size() > most) paths.erase(paths.begin(), paths.end() - most);
  Settings::PreviousFileSavePaths.Set(paths);
  ScheduleCommand(ShowConfirmationToast{Strings::photo_saved});
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
