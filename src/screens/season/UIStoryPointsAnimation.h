#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza {
struct Season;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;

// Three of the season's points fly from where they were earned to the level of the telephone. Take it before the claim:
// the claim may end the element.
//
//   auto celebrate = PrepareStoryPoints(*cell, season->StoryPointIconUrl);
//   co_await ...;
//   celebrate();
std::function<void()> PrepareStoryPoints(const Engine::VisualElement& from, std::string iconUrl);

// How many points were earned. They stay for a moment, and go to where they count.
class UIEarnedPoints : public UIView {
  VIEW(UIEarnedPoints)

 public:
  static void Play(const Season& season, int64_t points, Vector2 start, Vector2 end);  // on the panel

 protected:
  void OnDispose() override { _flight.Stop(false); }

 private:
  BIND(UIImage, _icon);
  BIND(UILabel, _amount);
  Tween _flight;
};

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
