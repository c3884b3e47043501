#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;

// Three of the season's points fly from where they were earned to the level of the telephone. Take it before the claim:
// the claim may end the element.
//
//   auto celebrate = PrepareStoryPoints(*cell, season->StoryPointIconUrl);
//   co_await ...;
//   celebrate();
std::function<void()> PrepareStoryPoints(const Engine::VisualElement& from, std::string iconUrl);

class UIStoryPointsAnimation : public UIView {
  VIEW(UIStoryPointsAnimation)

 public:
  static void Play(const std::string& iconUrl, Vector2 start, Vector2 end);  // on the panel

 protected:
  void OnDispose() override { _flight.Stop(false); }

 private:
  void Fly(Vector2 start, Vector2 end);

  BIND(UIImage, _star1);
  BIND(UIImage, _star2);
  BIND(UIImage, _star3);
  Tween _flight;
};

}  // namespace Vaziza::UI
