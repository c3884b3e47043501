#pragma once
#include "core/tween/Tween.h"
#include "screens/feed/create/MediaAsset.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UIMuteVideosButton;

// Shows what was picked, and lets the user frame a photo: with one finger, two, or the wheel.
class UIMediaPickerEditor : public UIView {
  VIEW(UIMediaPickerEditor)

 public:
  void SetForceSquare(bool force) { _hasToFill = force; }
  void Show(Ref<UIMediaPickerAsset> asset);  // none: there is nothing yet
  Connection PauseVideo();                   // until it is closed

  std::function<void()> OnAdd;  // the user wants to have something here
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  Vector2 Window() const;
  void Update(const MediaFraming& framing);
  void Settle();
  void FlashGrid();

  BIND(Engine::VisualElement, _viewport);
  BIND(UIImage, _image);
  BIND(Engine::VisualElement, _grid);
  BIND(Engine::VisualElement, _empty);
  BIND(Engine::VisualElement, _aspectButton);
  BIND(UIMuteVideosButton, _muteButton);
  BIND(UILabel, _infoLabel);
  Ref<UIMediaPickerAsset> _asset;
  bool _hasToFill = false;
  std::optional<MediaFraming> _atStart;  // of a gesture
  Vector2 _way;
  bool _wasPinching = false;
  Tween _flash;
};

}  // namespace Vaziza::UI
