#pragma once
#include "device/gestures/Touch.h"

namespace Vaziza {

namespace Engine {
struct PointerEventBase;
class VisualElement;
}

// What the last click did tells whether somebody means the next one, if that follows quickly. Taps are clicks, too.
class LastClick {
 public:
  void Follow(std::span<const Touch* const> touches);           // whenever they change
  void Note(Engine::VisualElement& element, Vector2 position);  // it does something

  // Whoever double-clicks means what was there at the first click, or what has taken its place: the next of a list, once
  // there was time to see it. Not a page that has come below the finger since, nor what has been uncovered, unless they
  // go on clicking for as long as it takes to see it. Whoever plays with a world's place, or with what its scripts show
  // there, which may all be another thing after each click, means each.
  bool IsMeantBy(const Engine::PointerEventBase& next, const Engine::VisualElement& element);

 private:
  void Forget();
  bool IsWhereItWas(const Engine::VisualElement& element, const Engine::VisualElement* hit) const;

  struct Place {
    Weak<Engine::VisualElement> element;
    std::string kind;
  };
  // Of several quick clicks in one place, the last one that did something. None, if none of them has.
  std::vector<Place> _places;          // from the inside out
  ptrdiff_t _clicked = 0;              // the one of them that did it
  const void* _scripts = nullptr;      // that made what was clicked then
  double _time = 0;                    // when that was
  std::optional<double> _firstMissed;  // when one first hit something else since

  Vector2 _downPosition;  // of the last finger
  double _downTime = 0;
  bool _isDown = false;
};

}  // namespace Vaziza
