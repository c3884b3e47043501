/*
 * Lets earned points fly across the screen, either as a picture with an amount or as three stars
 * that scatter and gather again on their way to the season's level. Both views are put on the
 * screen for one flight and remove and dispose of themselves when its tween stops. For the stars,
 * PrepareStoryPoints notes the start beforehand and returns a function to be called later, when
 * the view they come from may no longer exist.
 */
#include "screens/season/UIStoryPointsAnimation.h"

#include "core/tween/TweenStyle.h"
#include "events/season/Season.h"
#include "screens/season/ISeasonPhone.h"
#include "screens/season/UISeasonCurrentLevel.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEarnedPoints, UIView)
VIEW_CLASS(UIStoryPointsAnimation, UIView)

void UIEarnedPoints::Play(const Season& season, int64_t points, Vector2 start, Vector2 end) {
  constexpr float half = 15;  // of the picture
  const auto earned = UIView::Instantiate<UIEarnedPoints>();
  earned->_icon->Load(season.StoryPointIconUrl);
  earned->_amount->SetPrelocalizedText(fmt::format("+{}", points));
  earned->_amount->Style().SetColor(season.Color);
  earned->Style().SetLeft(start.x - half);
  earned->Style().SetTop(start.y - half);
  AddToScreen(earned);
  // It grows until 0.25 seconds, rests until 0.7 and flies until 1.2, fading from 1.05 on. The
  // view owns this tween, so OnStop holds a bare pointer and not a Ref, which would be a cycle.
  earned->_flight =
      UIAnimation::Interactive(
          Tween::Sequence(earned)
              .Element(TweenScale(*earned, 0.6f, 1).Duration(0.25f).EaseOutCubic())
              .Element(Tween::Wait(earned, 0.45f))
              .Element(Tween::Group(earned)
                           .Element(TweenTranslate(*earned, Vector3{}, Vector3{end.x - start.x, end.y - start.y, 0}).Duration(0.5f).EaseOutCubic())
                           .Element(TweenOpacity(*earned, 1, 0).Delay(0.35f).Duration(0.15f))))
          .OnStop([view = earned.get()] {
            // Keeps the view alive until Dispose is through, as the hierarchy may have held the
            // last Ref.
            const auto self = view->Share();
            view->RemoveFromHierarchy();
            view->Dispose();
          })
          .Play();
}

// Without a telephone, or once it has gone, they fade where they are.
std::function<void()> PrepareStoryPoints(const Engine::VisualElement& from, std::string iconUrl) {
  // The interface is cast across to the element that implements it; no telephone around gives
  // nullptr.
  auto* phone = dynamic_cast<Engine::VisualElement*>(ISeasonPhone::Around(from));
  const Weak<Engine::VisualElement> around = phone ? phone->Share() : nullptr;
  // The start is measured now, the end only when the function runs. The weak reference doesn't
  // keep a closed telephone alive, and one without a panel is no longer on the screen.
  return [start = from.WorldBound().Center(), iconUrl = std::move(iconUrl), around] {
    const auto phone = around.lock();
    const auto level = phone && phone->GetPanel() ? phone->Q<UISeasonCurrentLevel>() : nullptr;
    // A view that has no layout yet has no usable centre, so nothing is played.
    if (std::isfinite(start.x)) {
      UIStoryPointsAnimation::Play(iconUrl, start, level ? level->WorldBound().Center() : start);
    }
  };
}

void UIStoryPointsAnimation::Play(const std::string& iconUrl, Vector2 start, Vector2 end) {
  auto stars = UIView::Instantiate<UIStoryPointsAnimation>();
  for (auto* star : {&*stars->_star1, &*stars->_star2, &*stars->_star3}) star->Load(iconUrl);
  AddToScreen(stars);
  stars->Fly(start, end);
}

void UIStoryPointsAnimation::Fly(Vector2 start, Vector2 end) {
  // The first leg covers 30 percent of the way. From (100, 100) to (300, 500) the middle is (160,
  // 220), and at() moves it by half the size to (142, 202), so that the centre lies on the point.
  const Vector2 half{18, 18}, middle = start + (end - start) * 0.3f;
  const auto at = [&](Vector2 point) { return Vector3{point.x - half.x, point.y - half.y, 0}; };
  // The legs run from 0 to 0.4 and from 0.4 to 1.2 seconds. The size turns at 0.5, and the whole
  // is gone by 1.19.
  _flight = Tween::Group(Share())
                .Element(TweenTranslate(*this, at(start), at(middle)).Duration(0.4f).EaseOutElastic(3, 30))
                .Element(TweenTranslate(*this, at(middle), at(end)).Delay(0.4f).Duration(0.8f).EaseInCubic())
                .Element(TweenScale(*this, 0.3f, 1.2f).Duration(0.5f).EaseOutCircle())
                .Element(TweenScale(*this, 1.2f, 0.3f).Delay(0.5f).Duration(0.7f).EaseInCircle())
                .Element(TweenOpacity(*this, 1, 0).Delay(1.14f).Duration(0.05f));
  struct Star {
    UIImage& image;
    Vector3 away;
    float leaves, returns, turn;  // seconds, seconds, degrees
  };
  for (auto& star : {Star{*_star1, {-40, 50, 0}, 0.5f, 0.35f, 90}, Star{*_star2, {70, 35, 0}, 0.8f, 0.42f, -90},
                     Star{*_star3, {45, -25, 0}, 1, 0.28f, 90}}) {
    // The way out takes 0.5 seconds, so leaves must not be less, or two tweens would move the same
    // star at once. The first star turns back right at 0.5 and is home at 0.85.
    _flight.Element(TweenTranslate(star.image, Vector3{}, star.away).Duration(0.5f).EaseOutBack())
        .Element(TweenTranslate(star.image, star.away, Vector3{}).Delay(star.leaves).Duration(star.returns).EaseInQuadratic())
        .Element(UIAnimation::Rotate(star.image, 0, star.turn, 0.7f).Delay(0.5f).EaseInCubic())
        .Element(TweenOpacity(star.image, 0, 1).Duration(0.2f))
        .Element(TweenOpacity(star.image, 1, 0).Delay(1.1f).Duration(0.1f));
  }
  _flight = UIAnimation::Interactive(_flight)
                .OnStop([this] {
                  // Holds the view while it takes itself off the screen, which may drop the last
                  // other Ref.
                  const auto self = Share();
                  RemoveFromHierarchy();
                  Dispose();
                })
                .Play();
}

}  // namespace Vaziza::UI
