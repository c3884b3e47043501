#include "avatar/ClothingAsset.h"

#include "avatar/CharacterContent_generated.h"
#include "avatar/ClothingDescriptor.h"
#include "content/AssetBundle.h"
#include "content/IAssetManager.h"
#include "core/Constants.h"
#include "core/HashBuilder.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

using Slots = flatbuffers::Vector<flatbuffers::Offset<fbs::content::ClothingSlot>>;

std::vector<ClothingSlot> ReadSlots(const Slots* slots) {
  std::vector<ClothingSlot> read;
  for (unsigned i = 0; slots && i < slots->size(); ++i) {
    const auto& slot = *slots->Get(i);
    const auto name = slot.slot()->str();
    // What it paints counts, not the page that it was drawn on.
    read.push_back({name, flatbuffers::GetString(slot.part()), HashBuilder::Hash32(name), slot.layer(),
                    Svg(slot.art()->string_view(), name, true)});
  }
  return read;
}

}  // namespace

Task<std::unique_ptr<Asset>> ClothingAsset::LoadAsync(std::string id, ImageQuality quality, uint32_t style) {
  const auto descriptor = co_await LoadDescriptor<ClothingDescriptor>(id);
  co_return co_await AssetBundle::LoadAsync<ClothingAsset>(id, int(descriptor->AssetVersion),
                                                           GetCacheId(id, quality, style));
}

Task<Ref<ClothingAsset>> ClothingAsset::LoadCachedAsync(std::string id, ImageQuality quality, uint32_t style) {
  co_return co_await Module::Get<IAssetManager>().LoadAssetAsync<ClothingAsset>(
      GetCacheId(id, quality, style), [=] { return LoadAsync(id, quality, style); });
}

std::string ClothingAsset::GetCacheId(const std::string& id, ImageQuality quality, uint32_t style) {
  const auto descriptor = FindDescriptor<ClothingDescriptor>(id);
  const bool isEffect = descriptor && descriptor->ClothingType == ClothingType::Effect;
  const auto name = descriptor && descriptor->IsMultiStyle() ? fmt::format("{}_s{}", id, style) : id;
  if (quality == ImageQuality::Ultra || isEffect || id.starts_with(Constants::LocalBodySizeIdPrefix)) return name;
  return IsUIRange(quality) ? fmt::format("{}@{}", name, NameOf(quality)) : fmt::format("{}@{}x", name, int(quality));
}

ClothingAsset::ClothingAsset(std::span<const uint8_t> file, const NativeZipArchive&)
    : _data(ReadBuffer<fbs::content::Clothing>({reinterpret_cast<const char*>(file.data()), file.size()})),
      _sides{ReadSlots(_data->front()), ReadSlots(_data->back())} {
  EstimatedSizeInBytes = int64_t(file.size());
  for (auto& side : _sides) {
    for (auto& slot : side) EstimatedSizeInBytes += slot.Art.EstimatedSizeInBytes();
  }
}

ClothingType ClothingAsset::Type() const { return ClothingType(_data->type()); }
std::string ClothingAsset::ItemSkeletonId() const { return flatbuffers::GetString(_data->item_skeleton_id()); }

fbs::content::SlotVisibility ClothingAsset::VisibilityOf(const ClothingSlot& slot) const {
  for (unsigned i = 0; _data->slot_options() && i < _data->slot_options()->size(); ++i) {
    const auto* option = _data->slot_options()->Get(i);
    const auto name = option->name()->string_view();
    if (name == slot.Part || name == slot.Slot) return option->visibility();
  }
  return fbs::content::SlotVisibility::Inherit;
}

bool ClothingAsset::HasColorsOf(ClothingType type) const {
  if (type == Type()) return true;
  const auto* palettes = _data->palettes();
  return palettes && std::ranges::find(*palettes, int8_t(type)) != palettes->end();
}

}  // namespace Vaziza
