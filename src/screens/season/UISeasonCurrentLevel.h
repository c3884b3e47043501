#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza {
struct Season;
}

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;

// The next tier, and how far it is; beyond the last one, how far the next reward.
class UISeasonCurrentLevel : public UIView {
  VIEW(UISeasonCurrentLevel)

 public:
  void BindSeason(const Season& season);  // the bar moves when there is more than before

 protected:
  void Bind() override;
  void OnDispose() override { _moving.Stop(false); }

 private:
  BIND(UILabel, _levelLabel);
  BIND(VisualElement, _progressFill);
  BIND(UILabel, _progressLabel);
  Tween _moving;
  int _tier = -1;
  float _progress = -1;  // in percent; negative: nothing has been shown yet
};

// How it goes on: three tiles, each higher than the last.
class UISeasonInfo : public UIView {
  VIEW(UISeasonInfo)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override { _entrance.Stop(false); }
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _way);
  BIND(VisualElement, _completeStep);
  BIND(VisualElement, _getXpStep);
  BIND(UIImage, _xpIcon);
  BIND(VisualElement, _rewardsStep);
  BIND(VisualElement, _arrowOne);
  BIND(VisualElement, _arrowTwo);
  BIND(UIButton, _gotItButton);
  Tween _entrance;
  bool _hasPlayed = false;
};

}  // namespace Vaziza::UI
