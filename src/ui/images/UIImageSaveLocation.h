#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Engine {
struct Picture;
}

namespace UI {

class UIButton;
class UILabel;
class UITextField;

// Where a picture goes on a machine whose folders one can look into: a folder, or one of the last, and a name.
class UIImageSaveLocation : public UIView {
  VIEW(UIImageSaveLocation)

 public:
  static Ref<UIImageSaveLocation> Instantiate(Ref<const Engine::Picture> image);
  void OnPreviousPathChosen(std::string path);
  std::string FullSavePath() const;  // the folder alone while there is no name; empty without a folder

 protected:
  void Bind() override;

 private:
  void ChooseFolder();
  void OnFileNameChanged();
  void Update();
  void UpdatePreviousPaths();
  void Save();

  BIND(UIButton, _chooseFolderButton);
  BIND(UILabel, _pathLabel);
  BIND(UITextField, _fileNameField);
  BIND(UIButton, _saveButton);
  BIND(VisualElement, _pathContainer);
  BIND(VisualElement, _previousPathsContainer);
  BIND(VisualElement, _previousPathsElements);
  Ref<const Engine::Picture> _image;
  std::string _savePath, _fileName;
};

}  // namespace UI

}  // namespace Vaziza
