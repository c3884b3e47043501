/*
 * Packs the pictures of furniture parts into shared atlases and answers where each part lies, with
 * which material it is drawn and where it can be hit. Requests pass through Pack, which places,
 * copies and premultiplies pixels on a worker, and then Upload, which makes textures and
 * materials. Results are collected in a separate RenderInfo and enter the shared one when they are
 * complete, so lookups never see half an atlas. Builds and rebuilds run one after another under
 * the same key.
 */
#include "world2d/furniture/FurnitureRenderer.h"

#include "core/BinPacker.h"
#include "core/CompressedTexture.h"
#include "core/Log.h"
#include "engine/graphics/GraphicsDevice.h"
#include "native/codecs/Codecs.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr int BytesPerPixel = 4, LargestAtlas = 4096;
constexpr int Levels = 3;  // phones that show a whole room need a quarter of the size
// At a quarter of the size, 8 pixels are still 2.
constexpr int Border = 8;  // of pixels around a picture, so that even then nothing is seen of the next one

// Of sizes with which one can calculate. Whether it lies in the texture is seen when it is copied.
bool IsPicture(const RectInt& rect, int largest) {
  // Keeps sums of position and size far from overflowing an int. The largest side leaves room for
  // both borders: 4096 - 16 - 2 = 4078.
  constexpr int farthest = 1 << 20;
  return rect.x >= 0 && rect.y >= 0 && std::max(rect.x, rect.y) < farthest && std::min(rect.width, rect.height) > 0 &&
         std::max(rect.width, rect.height) <= largest - 2 * Border - 2;
}

RectInt Grow(const RectInt& rect, int by) {
  return {rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by};
}

// The picture and what lies right beside it in its own texture, clear at the end of that: so its edges look the same.
// That is continued to the end of the border.
void CopyWithBorder(const PVRTexture& source, const RectInt& rect, std::span<uint8_t> target, Vector2Int size,
                    const RectInt& place) {
  const RectInt wanted = Grow(rect, 1), copied = Grow(place, 1), all = Grow(place, Border);
  // Cut to what the source has. For a picture at 0, 0 the wanted area starts at -1, -1, so the
  // copy starts one pixel further in and the outermost row and column stay clear.
  const RectInt there =
      RectInt::FromMinMax({std::max(wanted.x, 0), std::max(wanted.y, 0)},
                          {std::min(wanted.Max().x, source.Width), std::min(wanted.Max().y, source.Height)});
  const size_t stride = size_t(size.x) * BytesPerPixel;
  CopyTexture(source.Pixels(), size_t(source.Width) * BytesPerPixel, there, target, stride,
              {copied.x + there.x - wanted.x, copied.y + there.y - wanted.y});
  auto row = [&](int y) { return reinterpret_cast<uint32_t*>(target.data() + size_t(y) * stride); };
  // Sideways first: the loop below copies whole rows with their borders, which fills the corners
  // too.
  for (int y = copied.y; y < copied.Max().y; ++y) {
    std::fill(row(y) + all.x, row(y) + copied.x, row(y)[copied.x]);
    std::fill(row(y) + copied.Max().x, row(y) + all.Max().x, row(y)[copied.Max().x - 1]);
  }
  for (int y = all.y; y < all.Max().y; ++y) {
    const int nearest = std::clamp(y, copied.y, copied.Max().y - 1);
    if (y != nearest) std::copy_n(row(nearest) + all.x, all.width, row(y) + all.x);
  }
}

}  // namespace

Task<> FurnitureRenderer::BuildAtlasesAsync(std::vector<Request> requests) {
  return _builds.InTurn("atlases", [this, requests = std::move(requests)]() -> Task<> {
    const auto info = _info;  // this object may go meanwhile
    // Filtered inside the turn, so that parts which an earlier build has just added are not packed
    // again.
    auto missing = requests;
    std::erase_if(missing, [&](auto& request) { return info->parts.contains(request.Part.get()); });
    if (missing.empty()) co_return;
    RenderInfo added;
    co_await Build(std::move(missing), added);
    for (auto& [part, place] : added.parts) {
      // New atlases count from 0 and are appended behind the present ones: with two there, 0
      // becomes 2. This must happen before the append below changes the size.
      place.Atlas += info->atlases.size();
      info->parts.emplace(part, std::move(place));
    }
    std::ranges::move(added.atlases, std::back_inserter(info->atlases));
  });
}

Task<> FurnitureRenderer::RebuildAtlasesAsync(std::vector<Request> requests) {
  return _builds.InTurn("atlases", [info = _info, requests = std::move(requests)]() -> Task<> {
    // The old atlases are replaced after the build has succeeded; if it throws, they stay in use.
    RenderInfo built;
    co_await Build(requests, built);
    *info = std::move(built);
  });
}

Task<> FurnitureRenderer::Build(std::vector<Request> requests, RenderInfo& info) {
  // Asked before the work goes to the worker, which then needs no graphics device.
  const int largest = std::min(Engine::GraphicsDevice::Current().MaxTextureSize(), LargestAtlas);
  co_await Async::RunQueuedAsync([&]() -> Task<> {
    Pack(std::move(requests), largest, info);
    co_return;
  });
  Upload(info);
}

void FurnitureRenderer::Pack(std::vector<Request> requests, int largest, RenderInfo& info) {
  // Large pictures come last: the others fill the gaps first.
  const int64_t large = int64_t(largest) * largest / 5;
  // Sorted by layer first, so that parts of one layer tend to share an atlas. Within a layer sizes
  // fall, but pictures above a fifth of the atlas follow the rest: at 4096 that is 3355443 pixels,
  // so 2000 x 2000 comes after 1800 x 1800.
  std::ranges::sort(requests, {}, [large](const Request& request) {
    const int64_t area = int64_t(request.Part->AtlasRect.width) * int64_t(request.Part->AtlasRect.height);
    return std::tuple(request.Asset->Descriptor->RenderLayer, area > large, -area);
  });
  std::vector<BinPacker> packers;
  std::map<const FurnitureAsset*, std::vector<std::pair<RectInt, Place*>>> copies;  // so each texture is read once
  for (auto& [asset, part] : requests) {
    // The same part may be requested by several pieces; it is placed once.
    if (info.parts.contains(part.get())) continue;
    const auto rect = ToRectInt(part->AtlasRect);
    if (!IsPicture(rect, largest)) {
      Log::Warning("Furniture.Atlas: a picture of '{}' has {} x {} pixels", asset->Descriptor->Id, rect.width,
                   rect.height);
      continue;
    }
    size_t atlas = 0;
    std::optional<int> index;
    // Tries the atlases in order and opens another when none has room. IsPicture has made sure
    // that an empty one is large enough, so this ends. The step also runs after a success, which
    // is why the index is taken back by one below.
    for (; !index; ++atlas) {
      if (atlas == packers.size()) packers.emplace_back(largest, largest, BinPacker::Method::BestAreaFit);
      index = packers[atlas].TryInsert(Grow(rect, Border).Size());
    }
    const auto& placed = packers[--atlas].GetRect(*index);
    auto& place = info.parts[part.get()];
    place = {asset, atlas, {placed.x + Border, placed.y + Border, rect.width, rect.height}};
    // The pointer stays valid while more parts are added, since an unordered_map does not move its
    // elements.
    copies[asset.get()].emplace_back(rect, &place);
  }
  for (auto& packer : packers) {
    const auto size = packer.ShrinkWrap(false);
    auto& atlas = info.atlases.emplace_back();
    atlas.size = size;
    // New bytes are zero, so whatever is not copied is transparent.
    atlas.pixels.resize(size_t(size.x) * size.y * BytesPerPixel);
  }
  for (auto& [asset, pictures] : copies) {
    // Caught for each asset, so that one unreadable texture does not cost the others their
    // pictures.
    try {
      const auto texture = asset->LoadTexture();
      for (auto& [rect, place] : pictures) {
        auto& atlas = info.atlases[place->Atlas];
        CopyWithBorder(texture, rect, atlas.pixels, atlas.size, place->Rect);
      }
    } catch (const std::exception&) {  // what could not be copied stays clear
      Log::Warning("{}: failed to load asset texture for '{}'", Describe(std::current_exception()),
                   asset->Descriptor->Id);
    }
  }
  for (auto& atlas : info.atlases) {
    atlas.hitMask = std::make_shared<FurnitureHitMask>(atlas.pixels, atlas.size);
    ImagePremultiply(atlas.pixels.data(), atlas.pixels.size());
  }
  // Has to wait for the copying, as it looks at the opacity that really arrived in the atlas.
  for (auto& [part, place] : info.parts)
    place.IsVisible = info.atlases[place.Atlas].hitMask->IsVisible(ToRect(place.Rect));
}

void FurnitureRenderer::Upload(RenderInfo& info) {
  for (auto& atlas : info.atlases) {
    auto texture = Engine::Texture2D::Create(atlas.size.x, atlas.size.y, Engine::TextureFormat::Rgba32,
                                             Engine::CpuCopy::Drop, Levels);
    // Moves the pixels out, so that their memory is not kept beside the texture.
    texture->Upload(std::exchange(atlas.pixels, {}));
    texture->SetPremultiplied(true);
    for (bool selected : {false, true}) {
      auto material = std::make_shared<Engine::Material>("Furniture");
      material->SetMainTexture(texture);
      material->SetKeyword("SELECTED", selected);
      atlas.materials[selected] = std::move(material);
    }
  }
}

// The result points into the map. Builds that add parts leave it valid, a rebuild does not.
const FurnitureRenderer::Place* FurnitureRenderer::Find(const FurniturePart& part) const {
  const auto found = _info->parts.find(&part);
  return found == _info->parts.end() ? nullptr : &found->second;
}

Ref<Engine::Material> FurnitureRenderer::GetMaterial(const FurniturePart& part, bool selected) const {
  const auto* place = Find(part);
  return place ? _info->atlases[place->Atlas].materials[selected] : nullptr;
}

Vector2Int FurnitureRenderer::GetAtlasSize(const Place& place) const { return _info->atlases[place.Atlas].size; }

Ref<Engine::Texture> FurnitureRenderer::GetTexture(const FurniturePart& part) const {
  const auto material = GetMaterial(part, false);
  return material ? material->MainTexture() : nullptr;
}

// None also for parts without a visible pixel. The mask covers the whole atlas, so positions must
// be offset by the rectangle of the part's Place.
Ref<const FurnitureHitMask> FurnitureRenderer::GetHitMask(const FurniturePart& part) const {
  const auto* place = Find(part);
  return place && place->IsVisible ? _info->atlases[place->Atlas].hitMask : nullptr;
}

}  // namespace Vaziza::VirtualWorld
