#pragma once
#include "ui/UIView.h"
#include "ui/images/EllipseMesh.h"

namespace Vaziza::UI {

// A disc that fills clockwise. "--track-color" and "--progress-color" are its colours.
class RadialProgress : public UIView {
  VIEW(RadialProgress)

 public:
  static constexpr std::string_view UssClassName = "radial-progress";

  float Progress() const { return _progress; }  // in percent
  void SetProgress(float progress);
  void SetProgressColor(const Color& color) { _progressMesh.SetColor(color); }  // seen with the next progress

 protected:
  void OnCreated() override;

 private:
  class Disc;
  void TakeColors();

  Ref<VisualElement> _disc;
  EllipseMesh _trackMesh{200}, _progressMesh{200};
  float _progress = 0;
};

}  // namespace Vaziza::UI
