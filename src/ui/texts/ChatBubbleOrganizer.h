#pragma once
#include "ui/UIWorldElement.h"

namespace Vaziza::UI {

// Stacks what would overlap: newer elements stay where they belong, older ones go up above them. All go above what has
// to stay free, or beside it if there is no room above.
class ChatBubbleOrganizer {
 public:
  static inline float Spacing = 5;  // between them; the avatars' settings have it
  float MaxMoveDistance = 100;      // who would have to go further leaves the screen; 0 or less: nobody

  void BeginFrame(std::optional<float> contentScale);  // none: the content keeps its size
  void LeaveFree(std::vector<Rect> places, const Rect& area);  // outside which nobody reads
  void Offer(const Ref<UIWorldElement>& element, const Rect& rect, bool allowOverlap);
  void ResolveOverlaps();

 private:
  struct WorldElementEntry {
    Ref<UIWorldElement> element;
    Rect sourceRect, renderRect;
    int usedIndex;  // the frame in which it was last offered
    int bubblesBelow = 0;
  };
  struct Taken {
    Rect rect;
    bool isFree = false;  // a place that has to stay free
  };
  void Stack();
  std::optional<float> FindGap(const Rect& rect, int& bubblesBelow) const;
  float StepAside(const Rect& rect) const;  // gives where it begins then
  void Move(UIWorldElement& element, const Rect& rect, int bubblesBelow) const;

  std::vector<WorldElementEntry> _entries;
  std::vector<Rect> _free;
  Rect _area;
  std::vector<Taken> _taken;  // the lowest first
  std::optional<float> _contentScale;
  int _usedIndex = 0;
  bool _hasChanges = false;
};

}  // namespace Vaziza::UI
