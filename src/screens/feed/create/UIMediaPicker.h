#pragma once
#include "core/Newest.h"
#include "screens/feed/create/MediaAsset.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIMediaPickerEditor;
class UIScrollView;

// Lets the user choose photos, films and animations from the device, look at them and frame them. Most want
// PickMediaAsync.
class UIMediaPicker : public UINavigationView {
  VIEW(UIMediaPicker)

 public:
  static Ref<UIMediaPicker> Instantiate(UIMediaPickerConfiguration configuration, MediaAssets assets = {});

  // They are ready to be sent. The picker stays: whoever opened it closes it.
  std::function<void(const MediaAssets& assets)> OnPicked;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  Task<> ChooseAsync();
  Task<> ProcessAsync();
  bool LeaveOut(const std::function<bool(const Ref<UIMediaPickerAsset>&)>& isRefused, std::string reason);
  void ShowAssets();
  void Select(const Ref<UIMediaPickerAsset>& asset);
  bool IsTooBig(const std::string& path) const;

  BIND(UIMediaPickerEditor, _editor);
  BIND(UIScrollView, _mediaCollection);
  BIND(Engine::VisualElement, _cells);
  BIND(UIButton, _nextButton);
  BIND(UILabel, _nextLabel);
  BIND(Engine::VisualElement, _sendIcon);
  BIND(Engine::VisualElement, _cancelButton);
  UIMediaPickerConfiguration _configuration;
  MediaAssets _assets;
  bool _hasAsked = false;
};

class UIMediaPickerCell : public UIView {
  VIEW(UIMediaPickerCell)

 public:
  void Show(const UIMediaPickerAsset& asset, int number);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _label);
};

class UIMediaPickerAddMediaCell : public UIView {
  VIEW(UIMediaPickerAddMediaCell)
};

// Asks the user for media, on a page of its own. None: they changed their mind.
Task<MediaAssets> PickMediaAsync(UIMediaPickerConfiguration configuration, MediaAssets assets = {});

}  // namespace Vaziza::UI
