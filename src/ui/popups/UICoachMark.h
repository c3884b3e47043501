#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// A bubble that points at an element and bounces towards it, until its owner disposes it.
class UICoachMark : public UIView {
  VIEW(UICoachMark)

 public:
  // Above the element, or beside it: on the left where people write to the left, and on the other side where the screen
  // ends there.
  enum class Position { Top, Right };

  struct Configuration {
    std::string Text{};  // shown unless there is an icon
    UICoachMark::Position Position = UICoachMark::Position::Top;
    std::string IconClass{}, IconUrl{};
    std::optional<Color> BackgroundColor{};  // the accent colour
    bool Scale = false;                      // it also grows, and bounces twice as far
  };

  // Inside the element, at its edge.
  static Ref<UICoachMark> AttachToView(Engine::VisualElement& view, const Configuration& configuration);
  // In a container over it, where it follows the element.
  static Ref<UICoachMark> AttachToView(Engine::VisualElement& view, Engine::VisualElement& container,
                                       const Configuration& configuration);
  void SetUp(const Configuration& configuration);
  float BounceOffset() const { return _isScaling ? 16 : 8; }

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void Follow();
  void ChooseSide(const Engine::VisualElement& element);
  void Bounce();

  BIND(UILabel, _label);
  BIND(UIImage, _icon);
  BIND(Engine::VisualElement, _container);
  BIND(Engine::VisualElement, _iconCarrot);
  UICoachMark::Position _position = Position::Top;
  Weak<Engine::VisualElement> _parentElement, _coachMarksContainer;
  Vector2 _size;
  Connection _following;
  Tween _tween;
  bool _isScaling = false, _isOnTheRight = true;
};

}  // namespace Vaziza::UI
