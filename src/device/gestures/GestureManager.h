#pragma once
#include "device/gestures/GestureRecognizer.h"

namespace Vaziza {

// Decides between the gestures of elements that lie in each other. From the moment when a finger goes down, all
// recognizers below it follow the touches. Once one of them tracks a gesture, only stronger ones of the others go on;
// once one is recognized, or all fingers are up, it is over for all.
class GestureManager final : public ModuleOf<GestureManager> {
 public:
  void Track(Ref<GestureRecognizer> recognizer);  // a finger went down on its element
  void Untrack(GestureRecognizer& recognizer);
  void UntrackAll();

  // A gesture that is a click says so before it tells its element, which may be gone afterwards.
  void NoteClick(Engine::VisualElement& element, Vector2 position);
  // Whoever double-clicks means what was there at the first click, or what has taken its place: the next of a list, once
  // there was time to see it, or at once a button that scripts made anew. Not a page that has come below the mouse since,
  // nor what a closed one has uncovered, unless they go on clicking.
  bool IsMeantByClick(const Engine::VisualElement& element, int clickCount) const;

  // The pointers of all fingers: unless forced, an element inside the target keeps those that it has.
  static void CaptureTouches(Engine::VisualElement& target, bool force);
  static void ReleaseTouches(Engine::VisualElement& target);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void UpdateRecognizers(const Touch* primary, Gesture::Touches touches);
  bool IsWhereLastClicked(const Engine::VisualElement& element) const;
  GestureState UpdateRecognizer(GestureRecognizer& recognizer, GestureUpdatePhase phase);

  struct Place {
    Weak<Engine::VisualElement> element;
    std::string kind;
  };
  std::vector<Ref<GestureRecognizer>> _tracked;  // in the order in which they began
  std::vector<Place> _clicked;  // by the last click that did something, from the inside out
  double _clickedAt = 0;
  bool _hasDoneNothing = false;  // the last click
  Connection _updating;
};

}  // namespace Vaziza
