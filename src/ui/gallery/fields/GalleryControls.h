/*
 * A view of five bound controls, which Bind() sets to sample values. The control types are only
 * declared here; the source that calls them includes their headers.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIProgressBar;
class UIProgressButton;
class UISlider;
class UISwitchToggle;
class UITouchAndHoldButton;

class GalleryControls : public UIView {
  VIEW(GalleryControls)

 protected:
  void Bind() override;

 private:
  BIND(UISwitchToggle, _on);
  BIND(UIProgressBar, _bar);
  BIND(UISlider, _slider);
  BIND(UIProgressButton, _progressButton);
  BIND(UITouchAndHoldButton, _holdButton);
};

}  // namespace Vaziza::UI
