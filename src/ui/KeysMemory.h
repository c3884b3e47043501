#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// Where the keys are, and where they were before: buttons and fields alike, the newest last. What something came over has
// them back as soon as it is free and nothing else uses them.
class KeysMemory {
 public:
  // An element; one in an item of a list; or what has opened, where the keys begin at any element.
  struct Place {
    Weak<Engine::VisualElement> element;   // none in what has opened
    Weak<Engine::VisualElement> around{};  // the item's list, or what has opened
    int item = -1;                         // of that list: once it is renewed, the item has another cell
    bool isOwed = false;                   // the keys go back there by themselves

    bool HasOpened() const { return item < 0 && !around.expired(); }
    Ref<Engine::VisualElement> Around() const;  // only the cell of a list's item
  };

  explicit KeysMemory(Engine::Panel& panel) : _panel(panel) {}

  bool AreKeysUsed = false;  // rather than a finger or a mouse

  const std::vector<Place>& Places() const { return _places; }
  void Add(Place place);
  void Note(const Ref<Engine::VisualElement>& focused);  // what has the keys now
  void Move(const Ref<Engine::VisualElement>& from, const Ref<Engine::VisualElement>& to);  // by the Tab key
  void ForgetButtons();                 // for whoever takes to a finger or a mouse
  Ref<Engine::VisualElement> GoBack();  // in each frame: what has the keys again, if anything

 private:
  void Leave(const Engine::VisualElement& last, bool isForField);
  bool IsAway(const Engine::VisualElement& button) const;

  Engine::Panel& _panel;
  std::vector<Place> _places;
  Weak<Engine::VisualElement> _last;  // had the keys when they were noted
};

}  // namespace Vaziza::UI
