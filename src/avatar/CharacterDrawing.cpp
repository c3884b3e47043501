/*
 * Turns an outfit into groups and slots for the rasterizer, in a fixed order: the body's skeleton,
 * the clothes, the skeletons that clothes bring, then layout and colours. The place of a piece in
 * _pieces is its rank, since later pieces win where visibility clashes, and also the index of its
 * colour swaps. Skeletons[0] is the body's and is read unchecked by the later steps, which also
 * rely on pieces without an asset being gone. Finished slots hold raw pointers into Groups and
 * _swaps, so neither may grow afterwards.
 */
#include "avatar/CharacterDrawing.h"

#include <ranges>

#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/LegacyClothing.h"
#include "content/IAssetManager.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/AppearanceManager.h"
#include "items/ClothingPaletteMap.h"
#include "items/IDescriptors.h"

namespace Vaziza {

using fbs::content::PaletteUsage;
using fbs::content::SlotVisibility;

Task<CharacterDrawing> CharacterDrawing::LoadAsync(CharacterOutfit outfit, CharacterDrawingOptions options) {
  CharacterDrawing drawing;
  // Nothing catches a failure here: without the body's skeleton there is no drawing, while clothes
  // and their skeletons can be missing.
  drawing.Skeletons.push_back(
      co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(outfit.SkeletonId));
  co_await drawing.LoadClothes(outfit.Outfit, options.Quality);
  co_await drawing.LoadItemSkeletons();
  // Arrange runs on the worker thread, and so does the IsLeftOut callback of the options: it must
  // not touch what belongs to the main thread.
  co_await Async::SwitchToWorkerThread();
  drawing.Arrange(options);
  // Moving keeps the buffers of Groups and _swaps, so the pointers in Slots stay good. Those in a
  // copy would still lead to the drawing it was copied from.
  co_return drawing;
}

Task<> CharacterDrawing::LoadClothes(const Outfit& outfit, ImageQuality quality) {
  const auto& worn = outfit.Clothing();
  auto isWorn = [&](const std::string& id) {
    return std::ranges::find(worn, id, &ClothingEntity::DescriptorId) != worn.end();
  };
  // Fallbacks go first and what is worn after them, so that worn pieces overrule the skeleton's
  // own in IsHidden.
  std::vector<ClothingEntity> entities;
  if (outfit.IncludeFallbacks()) {
    for (auto& id : Skeletons[0]->Fallbacks()) {
      if (!isWorn(id)) entities.push_back({.DescriptorId = id});
    }
  }
  entities.insert(entities.end(), worn.begin(), worn.end());
  std::vector<std::string> ids;
  for (auto& entity : entities) ids.push_back(entity.DescriptorId);
  const auto descriptors = co_await LoadDescriptors<ClothingDescriptor>(std::move(ids));

  std::vector<Task<Ref<ClothingAsset>>> loads;
  for (auto& entity : entities) {
    const auto found = std::ranges::find(descriptors, entity.DescriptorId, &ClothingDescriptor::Id);
    // Skipped before both lists grow: loads[i] has to belong to _pieces[i].
    if (found == descriptors.end()) continue;
    _pieces.push_back({entity, *found});
    loads.push_back(ClothingAsset::LoadCachedAsync(entity.DescriptorId, quality, entity.StyleIndex));
  }
  for (size_t i = 0; i < loads.size(); ++i) {
    auto& piece = _pieces[i];
    try {
      piece.Asset = co_await std::move(loads[i]);
    } catch (const OperationCancelled&) {
      throw;
    } catch (...) {
      IsComplete = false;
      Log::Warning("Failed to load clothing asset: {} {}\n{}", piece.Entity.DescriptorId, NameOf(quality),
                   Describe(std::current_exception()));
    }
    if (isWorn(piece.Entity.DescriptorId)) continue;
    // What the skeleton has itself is coloured like what is worn of its type.
    const auto same = std::ranges::find_if(_pieces, [&](const Piece& other) {
      return isWorn(other.Entity.DescriptorId) && other.Descriptor->ClothingType == piece.Descriptor->ClothingType;
    });
    if (same != _pieces.end()) piece.Entity.ColorId = same->Entity.ColorId;
  }
  // Only after the loop, which needs the indices unchanged. From here on each piece has an asset,
  // and the later steps use it without a check.
  std::erase_if(_pieces, [](auto& piece) { return !piece.Asset; });
  for (auto& piece : _pieces) Clothes.push_back(piece.Asset);
}

// Some clothes bring a skeleton and lie on that. All bones together have to fit.
Task<> CharacterDrawing::LoadItemSkeletons() {
  // From the id of a skeleton to its index in Skeletons, so that clothes with the same one share
  // it.
  std::map<std::string, size_t> known;
  std::array<size_t, 2> bones{};
  // Those that the body has, too, are the body's.
  auto countBones = [this](const CharacterSkeleton& skeleton, CharacterSide side) {
    const auto *found = skeleton.GetSide(side), *body = Skeletons[0]->GetSide(side);
    if (!found) return size_t(0);
    return size_t(std::ranges::count_if(found->Bones, [&](auto& bone) {
      // The body itself counts in full. Of another skeleton only the bones that the body lacks
      // count, even if a third skeleton has them too.
      return !body || found == body || std::ranges::find(body->Bones, bone.Id, &CharacterSkeleton::Bone::Id) == body->Bones.end();
    }));
  };
  for (auto side : {CharacterSide::Front, CharacterSide::Back}) bones[size_t(side)] = countBones(*Skeletons[0], side);
  for (auto& piece : _pieces) {
    const auto id = piece.Asset->ItemSkeletonId();
    if (id.empty()) continue;
    // The index is given out before the skeleton is loaded. It comes true because each new id adds
    // exactly one entry below, an empty one after a failure.
    auto [found, isNew] = known.try_emplace(id, Skeletons.size());
    piece.Skeleton = found->second;
    if (!isNew) continue;
    Ref<const CharacterSkeleton> skeleton;
    try {
      skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(id);
    } catch (const OperationCancelled&) {
      throw;
    } catch (...) {
      IsComplete = false;
      Log::Exception(std::current_exception());
    }
    for (auto side : {CharacterSide::Front, CharacterSide::Back}) {
      if (!skeleton) break;
      const size_t count = countBones(*skeleton, side);
      // The sum has to stay below the maximum. Were that 64 with 60 bones in use, 3 more would fit
      // and 4 would not. One side that is too full rejects the skeleton for both.
      if (bones[size_t(side)] + count >= CharacterSkeleton::MaxBoneCount) {
        Log::Warning(
            "Failed to load skeleton {} because it would exceed the maximum bone count. (Current: {} Adding: {} "
            "Max: {})",
            id, bones[size_t(side)], count, CharacterSkeleton::MaxBoneCount);
        skeleton = nullptr;
      }
    }
    // Added in a second pass, once both sides have passed, so that a rejected skeleton leaves no
    // bones behind in the count.
    for (auto side : {CharacterSide::Front, CharacterSide::Back}) {
      if (skeleton) bones[size_t(side)] += countBones(*skeleton, side);
    }
    Skeletons.push_back(std::move(skeleton));
  }
}

void CharacterDrawing::Arrange(const CharacterDrawingOptions& options) {
  std::vector<Layer> layers;
  const auto* body = Skeletons[0]->GetSide(options.Side);
  // A body without this side gives no layers, and so no groups or slots.
  for (size_t i = 0; i < _pieces.size() && body; ++i) {
    const auto& piece = _pieces[i];
    // Pieces on a skeleton that is missing draw nothing, as no slot is found for them, but they
    // still take part in hiding and colouring others.
    const auto* side = Skeletons[piece.Skeleton] ? Skeletons[piece.Skeleton]->GetSide(options.Side) : nullptr;
    for (auto& art : piece.Asset->Slots(options.Side)) {
      const int slot = side ? side->FindSlot(art.SlotId) : -1;
      if (slot < 0 || art.Art.Rect().width < 1 || art.Art.Rect().height < 1) continue;
      // Where the body has a slot of the same id, its order counts, so that art on a brought
      // skeleton is sorted among the body's. Otherwise the brought skeleton's own order is used.
      const int inBody = body->FindSlot(art.SlotId);
      const int order =
          inBody < 0 ? side->Slots[size_t(slot)].Data->order() : body->Slots[size_t(inBody)].Data->order();
      Layer layer{piece.Skeleton, i, slot, order, &art, false};
      layer.IsHidden = IsHidden(layer, options.Side);
      // The caller is asked only about art that the outfit still shows, so it can hide more but
      // bring nothing back.
      if (options.IsLeftOut && !layer.IsHidden) {
        layer.IsHidden = options.IsLeftOut(Skeletons[piece.Skeleton]->ToRuntimeId(art.SlotId),
                                           side->Slots[size_t(slot)].Data->visible(), art);
      }
      layers.push_back(layer);
    }
  }
  // Skeleton and slot follow right after the order, which keeps all art of one slot together even
  // if two slots have the same order. The loop below needs such unbroken runs. The last keys
  // settle ties, as this sort isn't stable.
  std::ranges::sort(layers, {}, [](const Layer& layer) {
    return std::tuple(layer.Order, layer.Skeleton, layer.Slot, layer.Art->Layer, layer.Piece, layer.Art);
  });
  // All swaps are made, in the order of the pieces, before any slot takes a pointer to them.
  for (auto& piece : _pieces) _swaps.push_back(MakeSwaps(piece, options));
  // There is at most one group for each layer, so this is enough to keep the vector from moving.
  Groups.reserve(layers.size());  // slots point to them
  // Each pass takes one run with the same skeleton and slot. With slots 4, 4, 7 on one skeleton,
  // the first ends at 2 and the second at 3.
  for (size_t i = 0, end; i < layers.size(); i = end) {
    auto isOther = [&](const Layer& layer) {
      return layer.Skeleton != layers[i].Skeleton || layer.Slot != layers[i].Slot;
    };
    end = size_t(std::find_if(layers.begin() + long(i), layers.end(), isOther) - layers.begin());
    const std::span all(&layers[i], end - i);
    // A slot with nothing to show gets no group; one visible layer is enough to keep it.
    if (std::ranges::all_of(all, &Layer::IsHidden)) continue;
    auto& group = Groups.emplace_back();
    group.skeletonIndex = int(layers[i].Skeleton);
    group.slotIndex = layers[i].Slot;
    group.rect = layers[i].Art->Art.Rect();
    for (auto& layer : all) {
      group.rect = Encapsulate(group.rect, layer.Art->Art.Rect());  // hidden ones too: so the place stays the same
      if (layer.IsHidden) continue;
      auto& swaps = _swaps[layer.Piece];
      Slots.push_back(
          {layer.Art->Art.Get(), nullptr, 0, &group, layer.Art->Art.Rect(), int(swaps.size()), swaps.data()});
    }
  }
}

bool CharacterDrawing::IsHidden(const Layer& layer, CharacterSide side) const {
  // The last piece with an opinion decides. If the first says Hide, the second shows the art and
  // the third inherits, the art is shown, though the check for mouths and eyes can still hide it.
  for (auto& piece : _pieces | std::views::reverse) {
    const auto visibility = piece.Asset->VisibilityOf(*layer.Art);
    if (visibility == SlotVisibility::Inherit) continue;
    if (visibility == SlotVisibility::Hide) return true;
    break;
  }
  // Nobody has two mouths: the last one counts.
  const auto type = _pieces[layer.Piece].Descriptor->ClothingType;
  if (type != ClothingType::Mouth && type != ClothingType::Eye) return false;
  // The later piece may be of any type; what matters is that it has the same part on this side.
  // Parts that it lacks are still drawn from the earlier piece.
  return std::any_of(_pieces.begin() + long(layer.Piece) + 1, _pieces.end(), [&](const Piece& later) {
    const auto slots = later.Asset->Slots(side);
    return std::ranges::find(slots, layer.Art->Part, &ClothingSlot::Part) != slots.end();
  });
}

// The result can be empty, so callers test it first. It refers into the palette and is valid as
// long as that is.
static const std::optional<CharacterPalette>& RaritiesOf(const CharacterSkeleton::Palette& palette,
                                                         const CharacterDrawingOptions& options) {
  const bool isLight = UI::LightMode::IsEnabled() && !options.NoLightMode;
  if (options.IsVibrant) return isLight ? palette.LightVibrantRarity : palette.DarkVibrantRarity;
  return isLight ? palette.LightFadedRarity : palette.DarkFadedRarity;
}

// Goes through the palettes of the body's skeleton, since a piece can have colours of other types
// than its own. A palette without a valid colour adds no swaps.
ColorSwaps CharacterDrawing::MakeSwaps(const Piece& piece, const CharacterDrawingOptions& options) const {
  if (piece.Asset->RenderData) return MakeLegacySwaps(piece, options);
  ColorSwaps swaps;
  const auto group = ToClothingGroupType(piece.Descriptor->ClothingType);
  const bool isHair = group == ClothingGroupType::Hair || group == ClothingGroupType::HairBack;
  // Fallbacks count as worn here, so a body that the skeleton brings itself is enough.
  const bool isOnNobody = std::ranges::none_of(
      _pieces, [](auto& worn) { return worn.Descriptor->ClothingType == ClothingType::Body; });
  for (auto& palette : Skeletons[0]->Palettes()) {
    if (palette.Usage != PaletteUsage::Always && !piece.Asset->HasColorsOf(palette.Type)) continue;
    if (palette.Type == ClothingType::Body && isHair && isOnNobody) {  // its shade falls on no forehead
      ColorSwaps shades;
      // Filled only to learn which colours the palette replaces; their new values are dropped and
      // each becomes transparent.
      palette.Colors.AddSwaps(shades, ColorId::Default);
      for (auto& shade : shades) swaps.Add(shade.from, {.r = 0, .g = 0, .b = 0, .a = 0});
      continue;
    }
    auto& rarities = RaritiesOf(palette, options);
    // Comes before ColorOf, so a rarity also overrules the colours in the options. Palettes
    // without rarity colours go on as usual.
    if (options.Rarity && rarities) {
      rarities->AddSwaps(swaps, rarities->RowIdForRarity(*options.Rarity));
      continue;
    }
    const auto color = ColorOf(palette.Type, piece, options);
    if (!color.IsValid()) continue;
    if (palette.Usage == PaletteUsage::Remap) {
      palette.Colors.RemapSwaps(swaps, color);
    } else {
      palette.Colors.AddSwaps(swaps, color);
    }
  }
  return swaps;
}

// A rarity goes first, then a colour from the options, then that of the worn piece. A custom
// palette replaces the skeleton's but not that of a rarity. The pointer leads into the skeleton or
// the asset and is null if neither has a palette for the type.
CharacterDrawing::Coloring CharacterDrawing::ColoringOf(ClothingType type, const Piece* worn,
                                                        const CharacterDrawingOptions& options,
                                                        std::optional<ItemRarity> rarity) const {
  const auto palettes = Skeletons[0]->Palettes();
  const auto palette = std::ranges::find(palettes, type, &CharacterSkeleton::Palette::Type);
  const bool isKnown = palette != palettes.end();
  if (rarity && isKnown && RaritiesOf(*palette, options)) {
    const auto& rarities = *RaritiesOf(*palette, options);
    return {&rarities, rarities.RowIdForRarity(*rarity)};
  }
  const bool isChosen = options.Colors && options.Colors->HasColor(type);
  const auto row = isChosen ? (*options.Colors)[type] : worn ? worn->Entity.ColorId : ColorId::Invalid;
  if (worn && worn->Asset->CustomPalette()) return {worn->Asset->CustomPalette(), row, true};
  return {isKnown ? &palette->Colors : nullptr, row};
}

// What is older than bundles says itself which of its colours are those of what else is worn.
ColorSwaps CharacterDrawing::MakeLegacySwaps(const Piece& piece, const CharacterDrawingOptions& options) const {
  using Data = LegacyClothingRenderData;
  ColorSwaps swaps;
  const auto ownType = piece.Descriptor->ClothingType;
  const auto shown = ColoringOf(ownType, &piece, options, options.Rarity);
  if (shown.Palette) shown.Palette->AddSwaps(swaps, shown.Row);

  // Worked out again without the rarity: the dependencies below look up the colours to be replaced
  // in this row, not in the one for the rarity.
  const auto own = ColoringOf(ownType, &piece, options, std::nullopt);
  const auto* drawn = own.Palette ? own.Palette->FindRow(own.Row) : nullptr;
  if (own.Palette && !drawn) drawn = own.Palette->FindRow(ColorId::Default);
  if (!drawn) return swaps;
  auto colorOf = [](const CharacterPalette::Row& row, const Coloring& coloring, int column, ClothingType type,
                    const Data* data) {
    // Only columns of the skeleton's palettes are adjusted; those of a custom one are used as they
    // are.
    if (!coloring.IsCustom) column = Data::AdjustDependencyIndex(type, column);
    // Columns past the end of the row go on in the extended palette: with 6 colours in the row,
    // column 7 is entry 1 there, and column 5 is still in the row.
    const int beyond = column - int(row.Colors.size());
    if (data && beyond >= 0) return Data::GetColor(data->ExtendedPalette, beyond, type);
    return Data::GetColor(row.Colors, column, type);
  };
  const auto& data = *piece.Asset->RenderData;
  // A negative row means that no colour was picked. The list for that case is used only if it has
  // entries.
  const bool isUnchosen = own.Row < 0 && !data.DependenciesUnchosen.empty();
  // With source 2 and target 5, the colour in column 5 of its own row becomes that in column 2 of
  // the other type's row, before any adjustment of the columns.
  for (auto& [type, source, target] : isUnchosen ? data.DependenciesUnchosen : data.Dependencies) {
    const auto found = std::ranges::find(_pieces, type, [](auto& each) { return each.Descriptor->ClothingType; });
    const auto* worn = found == _pieces.end() ? nullptr : &*found;
    const auto coloring = ColoringOf(type, worn, options, options.Rarity);
    const auto* row = coloring.Palette ? coloring.Palette->FindRow(coloring.Row) : nullptr;
    // A type that nobody wears can still have a row, from the options or a rarity. Without one,
    // this colour stays as it is.
    if (!row) continue;
    const auto to = colorOf(*row, coloring, source, type, worn ? worn->Asset->RenderData.get() : nullptr);
    const auto from = colorOf(*drawn, own, target, ownType, &data);
    if (from && to) swaps.Add(*from, *to);
  }
  return swaps;
}

// Its own colour, or that of what else is worn: hats have some of the hair's.
ColorId CharacterDrawing::ColorOf(ClothingType type, const Piece& piece, const CharacterDrawingOptions& options) const {
  if (options.Colors && options.Colors->HasColor(type)) return (*options.Colors)[type];
  if (type == piece.Descriptor->ClothingType) {
    const auto color = piece.Entity.ColorId;
    return color == ColorId::NotChosen ? ColorId(piece.Asset->Data().color()) : color;
  }
  // Worn pieces without a valid colour are passed over, so a later one of the same type can still
  // give its own. If there is none, Invalid makes MakeSwaps skip the palette.
  const auto worn = std::ranges::find_if(_pieces, [&](const Piece& other) {
    return other.Descriptor->ClothingType == type && other.Entity.ColorId.IsValid();
  });
  return worn == _pieces.end() ? ColorId::Invalid : worn->Entity.ColorId;
}

}  // namespace Vaziza
