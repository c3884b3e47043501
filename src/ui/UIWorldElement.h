#pragma once
#include "engine/Handle.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza {

namespace Engine {
class Node;
}

namespace UI {

class UIWorldElement;

// Brings an element to its place in a way of its own, instead of at once.
class ITweenProvider {
 public:
  virtual ~ITweenProvider() = default;
  virtual void TweenToPosition(UIWorldElement& element, Vector3 modifiedPosition, int bubblesBelow) = 0;
};

// An element of a UIWorld, with what it follows.
class UIWorldElement : public Engine::VisualElement {
  ELEMENT(UIWorldElement)

 public:
  UIWorldElement();
  void Dispose();  // the views in it too

  Ref<VisualElement> Content;
  Engine::Handle<Engine::Node> Transform;  // once that is destroyed, the element goes too
  Vector2 Pivot;                           // the point of the content that stands there: (1, 1) is its bottom right
  Vector3 WorldPositionOffset;
  bool AlwaysOverlap = false;  // takes no room among the others
  int64_t CreationTime = 0;    // newer ones stay nearest to where they belong; 0: none
  Weak<ITweenProvider> TweenProvider;
  std::function<void()> OnLateUpdate;  // in each frame in which it is visible
};

}  // namespace UI

}  // namespace Vaziza
