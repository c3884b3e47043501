/*
 * A page with two tabs, whose tab of sets depends on what the user owns and whose chosen set goes
 * to a callback.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class SetItem;
}

namespace Vaziza::UI {

class UIClosetSetsList;
struct Wardrobe;

// Whole outfits: those that the user has kept, and sets.
class UIClosetOutfitsView : public UIView {
  VIEW(UIClosetOutfitsView)

 public:
  enum class Tab { SavedOutfits, Sets };
  static Ref<UIClosetOutfitsView> Instantiate(const Ref<Wardrobe>& wardrobe,
                                              std::function<void(const Ref<SetItem>&)> onSetSelected);
  void SetSelectedTab(Tab tab);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateSets();

  BIND(VisualElement, _savedOutfitsTab);
  BIND(VisualElement, _setsTab);
  // Instantiate fills this, because the list that goes in needs the wardrobe.
  BIND(VisualElement, _savedOutfitsContainer);
  BIND(UIClosetSetsList, _setsList);
};

}  // namespace Vaziza::UI
