/*
 * Edits an outfit step by step, with undo. Changes that can be taken back run through Do, which
 * drops what is not allowed, refuses what alters nothing and wraps the rest in a Command; applying
 * that calls Show, which sets _outfit and brings the palette in line with it. Changed goes out
 * after Show, so listeners see the finished state. _saved is what IsChanged compares with; Begin
 * and WasSaved set it.
 */
#include "items/OutfitEditor.h"

#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "items/ClothingItem.h"
#include "items/ClothingPaletteMap.h"
#include "items/SetDescriptor.h"
#include "shop/ShopSignals.h"

namespace Vaziza {

// Each time it is applied it changes places with what the editor shows.
class OutfitEditor::Command final : public Design::UndoCommand {
 public:
  Command(OutfitEditor& editor, Outfit outfit, Step kind) : Kind(kind), _editor(editor), _outfit(std::move(outfit)) {}
  const Step Kind;

 protected:
  void Apply() override {
    // With A shown and B held, B is shown and A held afterwards, so applying it once more goes
    // back. Show overwrites _outfit, hence the copy first.
    auto before = _editor._outfit;
    _editor.Show(std::exchange(_outfit, std::move(before)));
  }

 private:
  OutfitEditor& _editor;
  Outfit _outfit;
};

namespace {

// The hash of an outfit does not tell two pets in the same clothes apart, and their look is saved by itself.
bool IsSame(const Outfit& a, const Outfit& b) {
  const bool hasSamePet = a.Pet() && b.Pet() ? a.Pet()->Key() == b.Pet()->Key() : !a.Pet() && !b.Pet();
  return hasSamePet && a.Clothing() == b.Clothing();
}

}  // namespace

OutfitEditor::OutfitEditor() : _colors(std::make_shared<ClothingPaletteMap>()) {}
OutfitEditor::~OutfitEditor() = default;

void OutfitEditor::Begin(const Outfit& outfit) {
  _steps.Clear();
  // Cleared before Show, or pets kept from earlier edits could replace those of the new outfit.
  _pets.clear();
  // _saved is filtered as well, so pieces dropped here don't count as a change by the user.
  _saved = OnlyAllowed(outfit);
  Show(_saved);
  Changed.Send();
}

Outfit OutfitEditor::OnlyAllowed(const Outfit& outfit) const {
  if (!IsAllowed) return HasPets ? outfit : outfit.WithPet(nullptr);
  auto clothing = outfit.Clothing();
  std::erase_if(clothing, [this](auto& piece) {
    const auto descriptor = piece.Descriptor();
    // Pieces whose descriptor isn't known stay.
    return descriptor && !IsAllowed(*descriptor);
  });
  return outfit.WithClothing(std::move(clothing)).WithPet(HasPets ? outfit.Pet() : nullptr);
}

bool OutfitEditor::IsChanged() const { return !IsSame(_outfit, _saved); }
bool OutfitEditor::IsWorn(const Outfit& look) const { return IsSame(_outfit, look); }

void OutfitEditor::WasSaved(const Outfit& sent, const Outfit& answer) {
  // If the user went on editing after sending, their outfit stays and just the point of comparison
  // moves.
  const bool isShown = IsSame(_outfit, sent);
  _saved = answer;
  if (!isShown || IsSame(sent, answer)) return;
  Show(answer);
  Changed.Send();
}

// The pointer leads into _outfit, so it must not be used after the next Show.
const ClothingEntity* OutfitEditor::Find(const ItemKey& key) const {
  const auto found = std::ranges::find(_outfit.Clothing(), key, &ClothingEntity::Key);
  return found == _outfit.Clothing().end() ? nullptr : &*found;
}

std::vector<Ref<ClothingItem>> OutfitEditor::WornItems() const {
  std::vector<Ref<ClothingItem>> items;
  for (auto& [piece, descriptor] : WithDescriptors(_outfit.Clothing())) {
    auto item = std::make_shared<ClothingItem>(
        descriptor, ItemStack{.IsAccountBound = piece.IsAccountBound, .Metadata = piece.Metadata});
    item->StyleIndex = piece.StyleIndex;
    item->ActivePalette = piece.ColorId;
    items.push_back(std::move(item));
  }
  return items;
}

// --- Changes

bool OutfitEditor::Do(std::optional<Outfit> outfit, Step kind, bool sameStep) {
  // Counts attempts too: refused ones and those that alter nothing.
  ++ChangeCount;
  if (outfit) outfit = OnlyAllowed(*outfit);
  if (!outfit || IsSame(*outfit, _outfit)) return false;
  _steps.Do(std::make_unique<Command>(*this, std::move(*outfit), kind), sameStep);
  Changed.Send();  // once there is something to take back
  return true;
}

void OutfitEditor::Show(Outfit outfit) {
  if (const auto& pet = outfit.Pet()) {
    const auto newest = _pets.find(pet->Id);
    // A step may hold an older look of the pet. The newest from UpdatePet goes in its place, so
    // undo doesn't bring the old one back.
    if (newest != _pets.end()) outfit = outfit.WithPet(newest->second);
  }
  _outfit = std::move(outfit);

  std::optional<ClothingType> changed;
  const auto colors = ColorsThatStay(_outfit.Clothing());
  for (auto type : fbs::clothing::EnumValuesClothingType()) {
    // Types for which the outfit gives no colour keep theirs in the palette.
    if (!colors.HasColor(type) || _colors->GetColor(type, ColorId::Invalid) == colors[type]) continue;
    _colors->SetNoNotify(type, colors[type]);
    changed = type;
  }
  // Once for all colours: whoever hears it draws all that can be seen again.
  if (changed) Signal::Dispatch(Signals::ClothingPaletteChanged{_colors.get(), *changed, _colors->GetColor(*changed)});
}

bool OutfitEditor::Toggle(const ClothingItem& piece) {
  Tapped.Send(piece.Descriptor()->ClothingType);
  if (const auto* worn = Find(piece.Key())) return Do(TryUnequipItem(_outfit, *worn));
  const auto color = _colors->GetColor(piece.Descriptor()->ClothingType, piece.ActivePalette);
  return Do(TryEquipItem(_outfit, ClothingEntity::Of(piece, color)));
}

bool OutfitEditor::PlaceLayer(const ItemKey& key, const ItemKey* below, bool sameStep) {
  const auto* piece = Find(key);
  const auto* other = below ? Find(*below) : nullptr;
  // Without below the piece goes behind all others; a below that isn't worn is refused rather than
  // taken for that.
  if (!piece || (below && !other)) return false;
  return Do(other ? TryPlaceItemInFrontOfItem(_outfit, *piece, other) : TryPlaceItemBehindAll(_outfit, *piece),
            Step::Layers, sameStep);
}

bool OutfitEditor::SetHeight(const std::string& bodySizeId, bool sameStep) {
  const auto* now = _outfit.BodySize();
  if (now && now->DescriptorId == bodySizeId) return false;
  const ClothingEntity size{.DescriptorId = bodySizeId, .ColorId = ColorId::NotChosen};
  return Do(TryEquipItem(_outfit, size), Step::Height, sameStep);
}

bool OutfitEditor::SetStyle(const ItemKey& piece, uint32_t style) {
  auto clothing = _outfit.Clothing();
  const auto worn = std::ranges::find(clothing, piece, &ClothingEntity::Key);
  if (worn == clothing.end() || worn->StyleIndex == style) return false;
  worn->StyleIndex = style;
  return Do(_outfit.WithClothing(std::move(clothing)));
}

bool OutfitEditor::Wear(const Outfit& look) { return Do(EquipOutfit(look)); }

bool OutfitEditor::WearSet(const SetItem& set) {
  const ItemStack stack{.IsAccountBound = set.IsAccountBound(), .Metadata = set.Metadata()};
  return Do(EquipOutfitOneByOne(set.Descriptor()->CreateOutfit(stack, &_outfit), _outfit));
}

void OutfitEditor::TogglePet(const PetItem& pet) { Do(_outfit.WithPet(IsWorn(pet) ? nullptr : pet.ToEntity())); }

void OutfitEditor::UpdatePet(const Ref<const PetEntity>& pet) {
  // Stored before Show, which reads it from here. This is no step of its own: undo leaves the new
  // look in place.
  _pets[pet->Id] = pet;
  if (!_outfit.Pet() || _outfit.Pet()->Id != pet->Id) return;
  Show(_outfit);
  Changed.Send();
}

// What is not known stays as it is.
void OutfitEditor::SetColor(ClothingType type, ColorId color) {
  Tapped.Send(type);
  auto clothing = _outfit.Clothing();
  for (auto& piece : clothing) {
    const auto descriptor = piece.Descriptor();
    if (!descriptor || (descriptor->ClothingType != type && descriptor->ClothingType != ToLinkedType(type))) continue;
    piece = piece.WithColor(color);
    piece.StyleIndex = 0;
  }
  // Do is false if no worn piece takes the colour or they have it already. Show didn't run then,
  // so the palette has to be set here.
  if (!Do(_outfit.WithClothing(std::move(clothing)), Step::Colors)) _colors->Set(type, color);  // for what comes next
}

// --- Steps

void OutfitEditor::Undo() {
  _steps.Undo();
  // Command doesn't send this itself. It goes out even if there was no step to undo.
  Changed.Send();
}
void OutfitEditor::Redo() {
  _steps.Redo();
  Changed.Send();
}

bool OutfitEditor::HasStep(Step kind) const {
  // The cast holds because Do puts nothing but Commands into _steps.
  return _steps.HasAny([kind](auto& step) { return static_cast<const Command&>(step).Kind == kind; });
}

}  // namespace Vaziza
