#pragma once
#include "ui/lists/SkeletonLoadingAnimator.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

// A text that is not known yet: grey lines stand for it until it is set.
class UISkeletonLabel : public UIView {
  VIEW(UISkeletonLabel)

 public:
  // For markup, before it is bound
  void SetLines(int count) { _numberOfLines = count; }
  void SetStartingWidthPercent(int percent) { _startingWidthPercent = percent; }  // each line is 10 % shorter
  void SetEntityUrlDecoration(EntityUrlDecorationOption options) { _entityUrlDecoration = options; }

  void SetText(std::string text);
  void SetSocialText(std::string text, LabelTextOptions options = {});
  void SetSocialEmojiText(std::string text, LabelTextOptions options = {});
  void StartLoading();
  void StopLoading();

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  BIND(UILabel, _label);
  BIND(VisualElement, _skeleton);
  int _numberOfLines = 1, _startingWidthPercent = 100;
  EntityUrlDecorationOption _entityUrlDecoration{};
  SkeletonLoadingAnimator _animator;
};

}  // namespace Vaziza::UI
