/*
 * Shows one photo or film and lets the user move and scale it in a window. Drags, the wheel and
 * the aspect button all produce a new MediaFraming; Update stores it in the asset and places the
 * image by it. Settle then corrects the framing for the window and derives the crop from it. The
 * framing lives in the asset, which the picker shares, so it is found again when the user comes
 * back to that asset.
 */
#include "screens/feed/create/UIMediaPickerEditor.h"

#include "content/IFileManager.h"
#include "core/tween/TweenStyle.h"
#include "device/gestures/FollowDrag.h"
#include "device/gestures/GestureRecognizer.h"
#include "l10n/NumberText.h"
#include "screens/feed/posts/UIMuteVideosButton.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMediaPickerEditor, UIView)

void UIMediaPickerEditor::Bind() {
  _grid->Style().SetOpacity(0);
  _image->SetScaling(Engine::ScaleMode::ScaleToFit);
  RegisterGesture(*_viewport, std::make_shared<DragPinchGesture>(5));
  FollowPinch(*_viewport, {
    .begin = [this](auto&) {
      // _atStart stays empty without an asset that can be cropped, and then the move and the end
      // of the drag do nothing.
      if (_asset && _asset->SupportsCropping()) _atStart = _asset->Framing;
      _way = {};
      _wasPinching = false;
    },
    .move = [this](auto& pinch) {
      if (!_atStart) return;
      if (std::exchange(_wasPinching, pinch.IsPinching) != pinch.IsPinching) {  // another finger: from here on
        _atStart = _asset->Framing;
        _way = {};
      }
      // The steps are added up and applied to the framing at the start, not to the last one: steps
      // of 10 and 5 move it by 15 in the second call.
      _way += pinch.DeltaPosition;
      auto framing = _atStart->Moved(_way, Window());
      if (pinch.IsPinching) {
        // Scaled gets the point relative to the viewport: a pinch at x 130 in a viewport that
        // begins at 100 is passed as 30.
        framing = framing.Scaled(pinch.Scale, pinch.Position - _viewport->WorldBound().Position(), Window());
      }
      Update(framing);
    },
    .end = [this](auto&) {
      // _atStart is cleared before Settle runs, so the correction does not flash the grid in
      // Update.
      if (std::exchange(_atStart, std::nullopt)) Settle();
    },
  });
  _viewport->RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& wheel) {
    if (!_asset || !_asset->Framing || !_asset->SupportsCropping()) return;
    // Stopped after the checks above, so a wheel that is not used here still reaches the views
    // around.
    wheel.StopPropagation();
    // The two factors are inverse, so one notch in and one out give 1.1 × 1 / 1.1 = 1, the scale
    // from before.
    Update(_asset->Framing->Scaled(wheel.delta.y < 0 ? 1.1f : 1 / 1.1f,
                                   wheel.mousePosition - _viewport->WorldBound().Position(), Window()));
    Settle();
  }).Keep();
  BindPress(*_aspectButton, [this] {
    if (!_asset || !_asset->Framing) return;
    const auto& picture = _asset->Framing->Picture;
    // Goes back and forth: a picture that fills the window is fitted into it, any other fills it.
    Update(_asset->Framing->Fills(Window()) ? MediaFraming::Fit(picture, Window())
                                            : MediaFraming::Fill(picture, Window()));
    Settle();
  });
  BindPress(*_empty, [this] {
    if (OnAdd) OnAdd();
  });
  Show(nullptr);
}

void UIMediaPickerEditor::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnAdd = nullptr;
}

Connection UIMediaPickerEditor::PauseVideo() {
  _image->PauseVideo();
  // The caller keeps the Connection for as long as the film should stand still.
  return Connection([image = _image.Get()] { image->PlayVideo(); });
}

void UIMediaPickerEditor::Show(Ref<UIMediaPickerAsset> asset) {
  // The asset shown already is not loaded again, so a press on its cell merely flashes the grid.
  if (asset && asset == _asset) return FlashGrid();
  _asset = std::move(asset);
  const bool canCrop = _asset && _asset->SupportsCropping();
  // Where the window has to be filled there is nothing to toggle, and a picture with equal sides
  // gets no button either.
  _aspectButton->SetDisplay(canCrop && !_hasToFill && _asset->Metadata.Size.x != _asset->Metadata.Size.y);
  const bool isVideo = _asset && _asset->IsVideo();
  _infoLabel->SetDisplay(isVideo);
  _muteButton->SetDisplay(isVideo);
  _empty->SetDisplay(!_asset);
  // The lines above cope with null, those below do not.
  if (!_asset) return _image->Unload();
  _image->Load(_asset->MediaPath, {.resizeMode = ImageResizeMode::None, .isOnDevice = true, .isVideo = isVideo,
                                   .videoLooping = true});
  if (isVideo) {
    const std::string length = LocalizedValue::HoursMinutesSeconds(int32_t(_asset->Metadata.Duration));
    const auto size = ToSizeInBytes(Module::Get<IFileManager>().GetFileSize(_asset->MediaPath));
    _infoLabel->SetPrelocalizedText(size + "  " + length);
  }
  Settle();
  if (canCrop) FlashGrid();
}

Vector2 UIMediaPickerEditor::Window() const { return _viewport->Layout().Size(); }

void UIMediaPickerEditor::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  // Framing and crop both depend on the size of the window, so they are worked out again when it
  // changes.
  Settle();
}

void UIMediaPickerEditor::Settle() {
  const auto window = Window();
  if (!_asset || !(window.x > 0 && window.y > 0)) return;  // nor before it has a layout
  const Vector2 picture{float(_asset->Metadata.Size.x), float(_asset->Metadata.Size.y)};
  const auto first = _hasToFill ? MediaFraming::Fill(picture, window) : MediaFraming::Fit(picture, window);
  // A framing the asset has already wins over the first one, so the user's choice survives a
  // change of size or of asset.
  Update(_asset->Framing.value_or(first).Settled(window, _hasToFill));
  // Comes after Update, which has just stored the settled framing that is read here.
  if (_asset->SupportsCropping()) _asset->Crop = _asset->Framing->CropIn(window);
}

void UIMediaPickerEditor::Update(const MediaFraming& framing) {
  _asset->Framing = framing;
  const Rect place = framing.PlaceIn(Window());
  auto& style = _image->Style();
  style.SetLeft(place.x);
  style.SetTop(place.y);
  style.SetWidth(place.width);
  style.SetHeight(place.height);
  if (_atStart) FlashGrid();
}

void UIMediaPickerEditor::FlashGrid() {
  // The running fade is stopped first, so during a drag every move starts the wait anew and the
  // grid stays visible. After the last one it waits 0.2 seconds and fades for 0.2, so it is gone
  // after 0.4.
  _flash.Stop(false);
  _flash = TweenOpacity(*_grid, 0.7f, 0).Delay(0.2f).Duration(0.2f).Play();
}

}  // namespace Vaziza::UI
