#pragma once
#include "avatar/Outfit.h"
#include "core/UndoStack.h"
#include "items/ItemKey.h"

namespace Vaziza {

class ClothingPaletteMap;
class SetItem;

// The outfit that somebody is making, without a view: pages show it and say what was tapped.
//
//   OutfitEditor editor;
//   editor.Begin(*User::Local()->Outfit);
//   editor.Toggle(*hat);
//   editor.Undo();
//
// Each change is one step, or part of the step before it. It returns false, and nothing changes, where the rules of
// dressing forbid it.
class OutfitEditor {
 public:
  enum class Step { Pieces, Colors, Layers, Height };

  OutfitEditor();
  ~OutfitEditor();
  // What may be worn here: looks and sets go on without the rest. None: everything. Set them before it begins.
  std::function<bool(const ClothingDescriptor&)> IsAllowed{};
  bool HasPets = true;
  void Begin(const Outfit& outfit);  // which is the saved one; there is nothing to undo

  const Outfit& Current() const { return _outfit; }
  const Outfit& Saved() const { return _saved; }
  bool IsChanged() const;
  void WasSaved(const Outfit& sent) { WasSaved(sent, sent); }
  void WasSaved(const Outfit& sent, const Outfit& answer);  // the servers may have made something else of it
  Event<> Changed;

  bool IsWorn(const ClothingItem& piece) const { return _outfit.IsEquipped(piece); }
  bool IsWorn(const PetItem& pet) const { return _outfit.IsEquipped(&pet); }
  bool IsWorn(const Outfit& look) const;
  std::vector<Ref<ClothingItem>> WornItems() const;  // from back to front
  bool Toggle(const ClothingItem& piece);
  // Directly in front of the other one; none: behind all others.
  bool PlaceLayer(const ItemKey& piece, const ItemKey* below, bool sameStep = false);
  bool SetHeight(const std::string& bodySizeId, bool sameStep = false);  // while the slider is held
  bool SetStyle(const ItemKey& piece, uint32_t style);
  bool Wear(const Outfit& look);  // as far as the user has it
  bool WearSet(const SetItem& set);
  void TogglePet(const PetItem& pet);
  // The pet looks different, whatever is undone: dressing it is no step.
  void UpdatePet(const Ref<const PetEntity>& pet);

  // The colours of skin, hair, eyes and mouth: pictures of clothes are drawn in them.
  const Ref<ClothingPaletteMap>& Colors() const { return _colors; }
  void SetColor(ClothingType type, ColorId color);

  bool CanUndo() const { return !_steps.IsEmpty(); }
  bool CanRedo() const { return _steps.RedoCount() > 0; }
  void Undo();
  void Redo();

  // --- For those who count
  int ChangeCount = 0;  // of what was tapped, done or not
  Event<ClothingType> Tapped;  // a piece, or the colour of a kind
  bool HasStep(Step kind) const;

 private:
  class Command;
  bool Do(std::optional<Outfit> outfit, Step kind = Step::Pieces, bool sameStep = false);
  Outfit OnlyAllowed(const Outfit& outfit) const;
  void Show(Outfit outfit);
  const ClothingEntity* Find(const ItemKey& key) const;

  Outfit _outfit, _saved;
  std::map<std::string, Ref<const PetEntity>> _pets;  // as they look now
  const Ref<ClothingPaletteMap> _colors;
  Design::UndoStack _steps;
};

}  // namespace Vaziza
