/*
 * Loads pieces of clothing and answers what they look like and which slots they hide. A request
 * goes through the asset manager's cache under the key from GetCacheId; on a miss LoadAsync picks
 * one of two ways by the descriptor. Clothes with render data come from a zip, whose art is
 * converted into the buffer that the constructor parses; the others come from an asset bundle.
 * Parsing fills the slots of both sides, while types, options and palettes are read from the kept
 * buffer when asked for.
 */
#include "avatar/ClothingAsset.h"

#include "avatar/CharacterContent_generated.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/LegacyClothing.h"
#include "avatar/Outfit.h"
#include "base/Text.h"
#include "content/AssetBundle.h"
#include "content/IAssetManager.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/Constants.h"
#include "core/HashBuilder.h"
#include "items/IDescriptors.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

namespace {

using Slots = flatbuffers::Vector<flatbuffers::Offset<fbs::content::ClothingSlot>>;

std::vector<ClothingSlot> ReadSlots(const Slots* slots) {
  std::vector<ClothingSlot> read;
  // A side that the file leaves out is a null vector and gives an empty list.
  for (unsigned i = 0; slots && i < slots->size(); ++i) {
    const auto& slot = *slots->Get(i);
    const auto name = slot.slot()->str();
    // What it paints counts, not the page that it was drawn on.
    read.push_back({name, flatbuffers::GetString(slot.part()), HashBuilder::Hash32(name), slot.layer(),
                    Svg(slot.art()->string_view(), name, true), flatbuffers::GetString(slot.bone())});
  }
  return read;
}

// Fetches the zip if it didn't come with the program, then reads and converts it. Both steps use
// the same path, so the download must have ended before the archive is opened.
Task<std::unique_ptr<Asset>> LoadWithoutBundle(Ref<const ClothingDescriptor> descriptor) {
  auto& files = Module::Get<IFileManager>();
  const auto file = fmt::format("cdn/avatar/{}.zip", descriptor->Id);
  const auto path = (descriptor->IsBuiltIn ? "builtin:///" : "cache:///") + file;
  try {
    if (!descriptor->IsBuiltIn) {
      const auto address = fmt::format("{}avatar/{}.zip", RemoteEnvironment::Current->LegacyCdnUrl(), descriptor->Id);
      co_await Module::Get<IDownloadManager>().DownloadAsync(address, path);
    }
    // Reading the archive, converting it and parsing the art all happen after this switch, so that
    // they don't hold up the thread that asked.
    co_await Async::SwitchToWorkerThread();
    const auto art = descriptor->IsBuiltIn ? NativeZipArchive(files.ReadAllBytes(path))
                                           : NativeZipArchive(files.GetFullPath(path));
    // Convert throws if neither side has any readable art, which ends in the last handler below,
    // like other damage.
    auto asset = std::make_unique<ClothingAsset>(descriptor->RenderData->Convert(*descriptor, art), art);
    asset->RenderData = descriptor->RenderData;
    co_return asset;
  } catch (const OperationCancelled&) {
    // Cancelling says nothing about the file: it passes on unchanged, and the copy isn't deleted.
    throw;
  } catch (const FileNotFoundException&) {
    throw AssetNotFoundException(AssetType::Clothing, descriptor->Id);
  } catch (...) {
    if (!descriptor->IsBuiltIn) files.Delete(path);  // a damaged copy would fail for ever
    // The first error travels along as the cause, while callers see one type that names the asset.
    throw AssetLoadException(AssetType::Clothing, descriptor->Id, std::current_exception());
  }
}

}  // namespace

bool ClothingSlot::IsCalled(std::string_view name) const {
  // Without a bone, names must match exactly. With one, the bone's name counts too, and case is
  // ignored for all three.
  if (Bone.empty()) return name == Part || name == Slot;
  auto isSame = [&](const std::string* own) { return EqualsIgnoreCaseAscii(*own, name); };
  return std::ranges::any_of(std::array{&Part, &Slot, &Bone}, isSame);
}

Task<std::unique_ptr<Asset>> ClothingAsset::LoadAsync(std::string id, ImageQuality quality, uint32_t style) {
  const auto descriptor = co_await LoadDescriptor<ClothingDescriptor>(id);
  // Quality and style play no part here: there is one zip for each id, which is why GetCacheId
  // returns the bare id for such clothes.
  if (descriptor->RenderData) co_return co_await LoadWithoutBundle(descriptor);
  co_return co_await AssetBundle::LoadAsync<ClothingAsset>(id, int(descriptor->AssetVersion),
                                                           GetCacheId(id, quality, style));
}

Task<Ref<ClothingAsset>> ClothingAsset::LoadCachedAsync(std::string id, ImageQuality quality, uint32_t style) {
  co_return co_await Module::Get<IAssetManager>().LoadAssetAsync<ClothingAsset>(
      GetCacheId(id, quality, style), [=] { return LoadAsync(id, quality, style); });
}

// Builds the key under which a variant is cached, which also goes to the bundle loader. For an id
// "hat" with several styles, style 2 gives "hat_s2" at Ultra quality; other qualities add "@" and
// their name, or their number and an "x". What doesn't vary must not get a suffix, or the same
// content would be loaded once for each key.
std::string ClothingAsset::GetCacheId(const std::string& id, ImageQuality quality, uint32_t style) {
  const auto descriptor = FindDescriptor<ClothingDescriptor>(id);
  if (descriptor && descriptor->RenderData) return id;
  const bool isEffect = descriptor && descriptor->ClothingType == ClothingType::Effect;
  const auto name = descriptor && descriptor->IsMultiStyle() ? fmt::format("{}_s{}", id, style) : id;
  // Effects and body sizes share one entry for all qualities.
  if (quality == ImageQuality::Ultra || isEffect || id.starts_with(Constants::LocalBodySizeIdPrefix)) return name;
  return IsUIRange(quality) ? fmt::format("{}@{}", name, NameOf(quality)) : fmt::format("{}@{}x", name, int(quality));
}

// The slots are read out of _data, so _data must stay declared before _sides.
ClothingAsset::ClothingAsset(std::span<const uint8_t> file, const NativeZipArchive&)
    : _data(ReadBuffer<fbs::content::Clothing>({reinterpret_cast<const char*>(file.data()), file.size()})),
      _sides{ReadSlots(_data->front()), ReadSlots(_data->back())} {
  // The estimate is the file's size plus what the parsed art of both sides takes.
  EstimatedSizeInBytes = int64_t(file.size());
  for (auto& side : _sides) {
    for (auto& slot : side) EstimatedSizeInBytes += slot.Art.EstimatedSizeInBytes();
  }
  if (_data->custom_palette()) _customPalette.emplace(*_data->custom_palette());
}

ClothingType ClothingAsset::Type() const { return ClothingType(_data->type()); }
std::string ClothingAsset::ItemSkeletonId() const { return flatbuffers::GetString(_data->item_skeleton_id()); }

// The first option that matches decides, so the order in the file matters: whoever writes options
// must put the stronger ones first.
fbs::content::SlotVisibility ClothingAsset::VisibilityOf(const ClothingSlot& slot) const {
  for (unsigned i = 0; _data->slot_options() && i < _data->slot_options()->size(); ++i) {
    const auto* option = _data->slot_options()->Get(i);
    if (slot.IsCalled(option->name()->string_view())) return option->visibility();
  }
  return fbs::content::SlotVisibility::Inherit;
}

bool ClothingAsset::HasColorsOf(ClothingType type) const {
  if (type == Type()) return true;
  const auto* palettes = _data->palettes();
  return palettes && std::ranges::find(*palettes, int8_t(type)) != palettes->end();
}

// Takes the outfit by value because the coroutine goes on using its parameters after it was
// suspended.
Task<Vector2> LoadFaceOffset(Outfit outfit) {
  std::vector<std::string> sizes;
  for (auto& piece : outfit.Clothing()) {
    if (piece.DescriptorId.starts_with(Constants::LocalBodySizeIdPrefix)) sizes.push_back(piece.DescriptorId);
  }
  // The default size goes last, so that a size that is worn has precedence. Sizes are loaded one
  // after another, and the first that has an offset ends the search; if none has, the result is
  // zero.
  sizes.emplace_back(Constants::DefaultBodySizeId);
  for (auto& id : sizes) {
    const auto size = co_await ClothingAsset::LoadCachedAsync(id, ImageQuality::Ultra, 0);
    if (const auto* offset = size->Data().face_offset()) co_return Vector2{offset->x(), offset->y()};
  }
  co_return Vector2();
}

}  // namespace Vaziza
