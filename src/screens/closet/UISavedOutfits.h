#pragma once
#include "avatar/Look.h"
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICollection;
class UICollectionCells;
struct Wardrobe;

// Somebody that the user has been.
class UISavedOutfitCell : public UIView {
  VIEW(UISavedOutfitCell)

 public:
  void BindOutfit(const SavedOutfit& outfit, const Ref<Wardrobe>& wardrobe);
  std::function<void(const SavedOutfit&)> OnDelete;
  void ForgetCallbacks() override;

 private:
  void OnPress();

  BIND(UIImage, _image);
  BIND(UIImage, _petImage);
  BIND(VisualElement, _alertIcon);
  Ref<Wardrobe> _wardrobe;
  SavedOutfit _outfit;
  bool _hasAllItems = true;
};

class UISavedOutfitAddCell : public UIView {
  VIEW(UISavedOutfitAddCell)
};

// Everybody that the user has been, on one floor, and a place for who they are now.
class UISavedOutfitCellList : public UIView {
  VIEW(UISavedOutfitCellList)

 public:
  static Ref<UISavedOutfitCellList> Instantiate(Ref<Wardrobe> wardrobe);
  void Reset() override;

 protected:
  void OnDisplayBegin() override;

 private:
  class Provider;
  void RefreshOutfits();
  void RenderOutfits();
  bool CanAddMore() const;
  void Add();
  void Delete(const SavedOutfit& outfit);
  void CorrectColors(std::vector<SavedOutfit>& outfits) const;

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _outfitGrid);
  BIND(VisualElement, _saveOutfitDisplay);
  BIND(UIButton, _saveOutfitButton);
  Ref<Wardrobe> _wardrobe;
  std::optional<std::vector<SavedOutfit>> _outfits;  // none: nobody knows yet
  std::optional<Outfit> _added;                      // until it is among them
  bool _canAdd = false;
  Newest _loading;
};

}  // namespace Vaziza::UI
