/*
 * Builds one side of an outfit in stages. LoadAsync files the work under a cache id; when it runs,
 * the constructor merges the skeletons into one bone list, applies what clothes change, and
 * renders the pictures into an atlas with triangles over it. Animations follow in a step of their
 * own, since loading them has to wait. OnAfterLoad then moves the pixels into a texture. Members
 * carry work between stages: _effects from the constructor to LoadAnimationsAsync, _image from
 * Draw to OnAfterLoad. The first skeleton is the body's and has to be there; others may be null
 * and keep their index.
 */
#include "avatar/CharacterAsset.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterDrawing.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "content/IAssetManager.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "core/Log.h"
#include "engine/Random.h"
#include "engine/graphics/Material.h"
#include "items/ClothingPaletteMap.h"

namespace Vaziza {

namespace {

// Few triangles are enough where people are small, and they are what costs time there.
bool IsSmall(ImageQuality quality) { return quality <= ImageQuality::Minimal; }

// The box around a triangle, not its exact shape, so FindTriangles may keep one that merely comes
// near the area. Draw drops it later if IsBlank finds nothing under it.
Rect BoundsOf(const fbs::content::Mesh& mesh, size_t triangle) {
  Vector2 min{1e9f, 1e9f}, max{-1e9f, -1e9f};
  for (unsigned i = 0; i < 3; ++i) {
    const auto& position = mesh.vertices()->Get(mesh.indices()->Get(unsigned(triangle * 3) + i))->position();
    min = {std::min(min.x, position.x()), std::min(min.y, position.y())};
    max = {std::max(max.x, position.x()), std::max(max.y, position.y())};
  }
  return Rect::FromMinMax(min, max);
}

Rect ToUnits(const RectInt& pixels, float unit) {  // pixels count downwards
  // The y of the result is the lower edge. With a unit of 0.5, rows 10 to 30 become y = -(10 + 20)
  // * 0.5 = -15 with a height of 10, so the top is at -5.
  return {float(pixels.x) * unit, -float(pixels.y + pixels.height) * unit, float(pixels.width) * unit,
          float(pixels.height) * unit};
}

// The part of a mesh that lies over an area: its triangles, in their order.
std::vector<size_t> FindTriangles(const fbs::content::Mesh& mesh, const Rect& area) {
  std::vector<size_t> found;
  for (size_t i = 0; i < mesh.indices()->size() / 3; ++i) {
    if (BoundsOf(mesh, i).Overlaps(area)) found.push_back(i);
  }
  return found;
}

// What the picture of a slot lies on: without a mesh a rectangle.
struct Carrier {
  const fbs::content::Mesh* mesh;
  std::vector<size_t> triangles{};
};

// The picture then reaches as far as the triangles do, or its edge would be smeared over the rest of them.
Carrier CarrierOf(RectInt& picture, const fbs::content::Mesh* mesh, float unit) {
  Carrier carrier{mesh};
  if (!mesh) return carrier;
  Rect covered = ToUnits(picture, unit);
  carrier.triangles = FindTriangles(*mesh, covered);
  // The triangles were chosen by the picture as drawn. What the area gains here brings in no
  // further ones, or the picture could spread over the whole mesh.
  for (const auto triangle : carrier.triangles) covered = Union(covered, BoundsOf(*mesh, triangle));
  // Rounds outwards, so that no triangle sticks out, and flips y back: the upper edge becomes the
  // smaller row. With a unit of 0.5, x from 1.2 to 3.3 becomes pixels 2 to 7, and y from -3.3 to
  // -1.2 becomes rows 2 to 7.
  const Vector2Int min{int(std::floor(covered.x / unit)), int(std::floor(-covered.Max().y / unit))};
  const Vector2Int max{int(std::ceil(covered.Max().x / unit)), int(std::ceil(-covered.y / unit))};
  picture = RectInt::FromMinMax(min, max);
  return carrier;
}

// From the bones of each skeleton to those of the asset.
std::vector<std::vector<float>> MapBones(const CharacterAsset& asset) {
  std::vector<std::vector<float>> tables;
  const auto skeletons = asset.Skeletons();
  for (auto& skeleton : skeletons) {
    // A null skeleton gets an empty table, so that a group's skeletonIndex fits this list too.
    auto& table = tables.emplace_back();
    const auto* side = skeleton ? skeleton->GetSide(asset.Side()) : nullptr;
    for (size_t i = 0; side && i < side->Bones.size(); ++i) {
      const int own = asset.FindBone(skeleton->ToRuntimeId(side->Bones[i].Id));
      // A bone that AddBones left to the body is found under the body's id instead. One found
      // under neither falls back to bone 0, as a vertex can't point to -1.
      const int found = own >= 0 ? own : asset.FindBone(skeletons[0]->ToRuntimeId(side->Bones[i].Id));
      table.push_back(float(std::max(found, 0)));
    }
  }
  return tables;
}

// Nothing is drawn between these corners, in pixels, nor so near that it would reach into them.
bool IsBlank(const NativeImage& image, const std::array<Vector2, 3>& corners) {
  constexpr float near = 2;
  const auto [a, b, c] = corners;
  const auto min = Vector2{std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})} - Vector2{near, near};
  const auto max = Vector2{std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})} + Vector2{near, near};
  // Makes the inside count as positive, whichever way round the corners go.
  const float turn = (b.x - a.x) * (c.y - a.y) < (b.y - a.y) * (c.x - a.x) ? -1 : 1;
  auto isBeyond = [&](Vector2 from, Vector2 to, Vector2 point) {
    const auto side = to - from, way = point - from;
    // The cross product is the distance from the side times its length, so the limit is scaled
    // instead of dividing. For a side from (0, 0) to (10, 0) with the inside at greater y, the
    // point (5, -3) gives -30, below -20, and is beyond; (5, -1) gives -10 and is still near.
    return (side.x * way.y - side.y * way.x) * turn < -near * Length(side);
  };
  const int width = image.Width();
  // Cut to the image. The box also ends the search at sharp corners, where the sides moved
  // outwards meet far from the triangle.
  const int left = std::max(int(min.x), 0), right = std::min(int(max.x) + 1, width);
  const int bottom = std::min(int(max.y) + 1, image.Height());
  for (int y = std::max(int(min.y), 0); y < bottom; ++y) {
    const uint8_t* row = image.Frame(0).data() + size_t(y) * size_t(width) * 4;
    for (int x = left; x < right; ++x) {
      if (row[size_t(x) * 4 + 3] == 0) continue;
      const Vector2 point{float(x) + 0.5f, float(y) + 0.5f};
      if (!isBeyond(a, b, point) && !isBeyond(b, c, point) && !isBeyond(c, a, point)) return false;
    }
  }
  return true;
}

}  // namespace

Task<Ref<CharacterAsset>> CharacterAsset::LoadAsync(CharacterOutfit outfit, CharacterSide side, ImageQuality quality,
                                                    Ref<const ClothingPaletteMap> colors,
                                                    Ref<const Engine::Material> material) {
  // The captured copies live in the lambda, not in the coroutine's frame, so the function object
  // has to be kept until its task is done.
  auto load = [=]() -> Task<std::unique_ptr<Asset>> {
    const auto drawing =
        co_await CharacterDrawing::LoadAsync(outfit, {.Side = side, .Quality = quality, .Colors = colors});
    std::unique_ptr<CharacterAsset> asset;
    // May refer to locals because it is awaited before they go away.
    co_await Async::RunQueuedAsync([&]() -> Task<> {  // it draws the whole outfit
      asset = std::make_unique<CharacterAsset>(drawing, side, quality, material);
      asset->IsComplete = drawing.IsComplete;
      co_return;
    });
    co_await asset->LoadAnimationsAsync();
    co_return asset;
  };
  const auto id = GetCacheId(outfit, side, quality, colors.get(), material.get());
  co_return co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterAsset>(id.ToString(), std::move(load));
}

// What changes the result of LoadAsync has to go in here, or different assets would share an id.
// Of the material just the name counts, so two that differ need different names.
ObjectId CharacterAsset::GetCacheId(const CharacterOutfit& outfit, CharacterSide side, ImageQuality quality,
                                    const ClothingPaletteMap* colors, const Engine::Material* material) {
  auto hash = HashBuilder::Create();
  outfit.AddTo(hash);
  hash.AddInt(int(quality)).AddInt(int(side));
  if (material) hash.AddString(material->name);
  if (colors) colors->AddTo(hash);
  return ObjectId::FromHash(hash.ToHash());
}

CharacterAsset::CharacterAsset(const CharacterDrawing& drawing, CharacterSide side, ImageQuality quality,
                               Ref<const Engine::Material> material)
    : _side(side), _skeletons(drawing.Skeletons), _original(std::move(material)) {
  // The order matters: AddEffects looks up bones to scale them, and Draw maps vertices to the
  // finished list.
  AddBones();
  AddEffects(drawing);
  Draw(drawing, quality);
  constexpr float bytes = 4 * (1 + 0.25f + 0.0625f);  // for each pixel, at its three levels
  // That is 5.25 bytes a pixel: 5,250,000 for an atlas of 1000 by 1000, plus the vertices. It is
  // worked out here because OnAfterLoad empties _image.
  EstimatedSizeInBytes = int64_t(bytes * float(_image.Width()) * float(_image.Height())) +
                         int64_t(_vertices.size() * sizeof(Vertex));
}

void CharacterAsset::AddBones() {
  for (auto& skeleton : _skeletons) {
    const auto* side = skeleton ? skeleton->GetSide(_side) : nullptr;
    if (!side) continue;
    const bool isBody = skeleton == _skeletons[0];
    for (auto& bone : side->Bones) {
      // Clothes may have bones of the body among theirs, to hang their own on.
      if (!isBody && FindBone(_skeletons[0]->ToRuntimeId(bone.Id)) >= 0) continue;
      // An index into the skeleton's own list. For the body it is also the place in _bones, as its
      // bones come first and none is left out; for clothes it has to be translated.
      int parent = bone.Parent;
      if (parent >= 0 && !isBody) {
        const auto& above = side->Bones[size_t(parent)];
        // Say the body has 20 bones, and clothes list two: the body's bone 3, then one hanging on
        // it with parent 0. The first is skipped; the second is added at 20, with parent 3.
        parent = FindBone(_skeletons[0]->ToRuntimeId(above.Id));
        if (parent < 0) parent = FindBone(skeleton->ToRuntimeId(above.Id));
        // The lookups see just what has been added so far, so parents have to stand before their
        // children. Children of a bone dropped here are dropped as well.
        if (parent < 0) {
          Log::Warning("Parent bone '{}' not found for bone '{}'", above.Name, bone.Name);
          continue;
        }
      }
      _bones.push_back({skeleton->ToRuntimeId(bone.Id), parent, bone.Position, bone.Scale, bone.Rotation, bone.Length,
                        1, bone.Physics, bone.BindPose});
    }
  }
}

void CharacterAsset::AddEffects(const CharacterDrawing& drawing) {
  for (auto& skeleton : _skeletons) {
    _attributes.push_back(skeleton ? skeleton->Attributes() : std::vector<CharacterAttribute>());
  }
  for (auto& clothing : drawing.Clothes) {
    const auto& data = clothing->Data();
    const auto ownId = clothing->ItemSkeletonId();
    const auto own = std::ranges::find_if(_skeletons, [&](auto& it) { return it && it->DescriptorId() == ownId; });
    // Where no skeleton in the list has that id, the attributes changed are the body's.
    const size_t index = own == _skeletons.end() ? 0 : size_t(own - _skeletons.begin());
    // One that could not be used has no bones here, and the body's aren't meant.
    const uint32_t skeletonId = ownId.empty() ? _skeletons[0]->RuntimeId() : HashBuilder::Hash32(ownId);
    auto& attributes = _attributes[index];
    for (unsigned i = 0; data.attributes() && i < data.attributes()->size(); ++i) {
      const auto* attribute = data.attributes()->Get(i);
      const CharacterAttribute changed{CharacterAttributeType(attribute->type()), attribute->value()};
      // Clothes are taken in order, and a later value replaces an earlier one of the same type
      // instead of adding to it. Bone scales below do the same.
      const auto known = std::ranges::find(attributes, changed.Type, &CharacterAttribute::Type);
      if (known == attributes.end()) {
        attributes.push_back(changed);
      } else {
        *known = changed;
      }
    }
    for (unsigned i = 0; data.bone_scales() && i < data.bone_scales()->size(); ++i) {
      const auto* scale = data.bone_scales()->Get(i);
      // The skeleton fills the upper 32 bits, the bone's name the lower: 1 and 2 give 0x100000002.
      // This has to agree with ToRuntimeId, whose ids AddBones has stored.
      const int bone = FindBone(uint64_t(skeletonId) << 32 | HashBuilder::Hash32(scale->bone()->string_view()));
      if (bone >= 0) _bones[size_t(bone)].Size = scale->scale();
    }
    for (unsigned i = 0; data.animations() && i < data.animations()->size(); ++i) {
      const auto* effect = data.animations()->Get(i);
      auto& read =
          _effects.emplace_back(AnimationEffect{CharacterAnimationType(effect->type()), effect->replace(), {}});
      for (auto* name : *effect->animations()) read.Names.push_back(name->str());
    }
    // The largest counts, not the sum: 0.1 and 0.3 give 0.3. Below zero has no effect.
    _offset = std::max(_offset, data.offset());
  }
}

Task<> CharacterAsset::LoadAnimationsAsync() {
  // Leaves the member empty, so a second call would add nothing twice.
  for (auto& effect : std::exchange(_effects, {})) {
    auto [list, isNew] = _animations.try_emplace(effect.Type);
    // If the skeleton has A and B, an effect adding C gives A, B, C; a later one replacing with D
    // leaves D; one more adding E gives D, E, as the skeleton's are copied just when the type is
    // new.
    if (effect.Replaces) {
      list->second.clear();
    } else if (isNew) {
      std::ranges::copy_if(_skeletons[0]->Animations(), std::back_inserter(list->second),
                           [&](auto& animation) { return animation->Type() == effect.Type; });
    }
    for (auto& name : effect.Names) {
      try {
        list->second.push_back(co_await CharacterAnimation::LoadAsync(_skeletons[0], name));
      } catch (const OperationCancelled&) {
        // Cancelling ends the whole load; another failure costs this one animation.
        throw;
      } catch (...) {
        Log::Exception(std::current_exception());
      }
    }
  }
}

void CharacterAsset::Draw(const CharacterDrawing& drawing, ImageQuality quality) {
  const float unit = _skeletons[0]->Scale();
  // A copy, because CarrierOf widens the rectangles in place.
  auto groups = drawing.Groups;
  std::vector<Carrier> carriers;
  for (auto& group : groups) {
    const auto& slot = *_skeletons[size_t(group.skeletonIndex)]->GetSide(_side)->Slots[size_t(group.slotIndex)].Data;
    carriers.push_back(CarrierOf(group.rect, IsSmall(quality) ? slot.small_mesh() : slot.mesh(), unit));
  }

  auto slots = drawing.Slots;
  // The copied slots still point into the drawing's groups. Each is moved to the same index in the
  // widened copy, which must not be resized from here on.
  for (auto& slot : slots) slot.group = &groups[size_t(slot.group - drawing.Groups.data())];
  const int scale = std::clamp(int(quality), 1, int(ImageQuality::Max));
  _image = NativeImage(RenderCharacterAtlas(groups.data(), int(groups.size()), slots.data(), int(slots.size()), scale,
                                            true, scale + 1, false));
  // Without a picture there are no slots, vertices or material, but the bones stay.
  if (!_image.IsCreated()) return;

  const auto tables = MapBones(*this);
  const Vector2 size{float(_image.Width()), float(_image.Height())};
  for (size_t i = 0; i < groups.size(); ++i) {
    const auto& group = groups[i];
    const auto& skeleton = *_skeletons[size_t(group.skeletonIndex)];
    const auto& slot = skeleton.GetSide(_side)->Slots[size_t(group.slotIndex)];
    // Where the body has the same slot, clothes take its sort order, so that they are layered as
    // the body is. Visibility stays their own.
    const int inBody = _skeletons[0]->GetSide(_side)->FindSlot(slot.Id);
    const auto& ordered = inBody < 0 ? slot : _skeletons[0]->GetSide(_side)->Slots[size_t(inBody)];
    const size_t firstIndex = _indices.size();
    const Rect area = ToUnits(group.rect, unit), atlas = ToRect(group.atlasRect);
    auto add = [&](Vector2 position, std::array<float, 4> bones, std::array<float, 4> weights) {
      // For an area from (2, -3) to (6, -1), the position (3, -1.5) gives (0.25, 0.25). In an
      // atlas rectangle at (100, 40), 80 by 40 pixels, that is pixel (120, 50).
      const Vector2 at{(position.x - area.x) / area.width, (area.Max().y - position.y) / area.height};  // from the top
      // All four are looked up, even those of weight zero, so each has to be a valid index in its
      // skeleton.
      for (auto& bone : bones) bone = tables[size_t(group.skeletonIndex)][size_t(bone)];
      const auto uv = (atlas.Position() + at * atlas.Size()) * Vector2{1 / size.x, 1 / size.y};
      _vertices.push_back({{position.x, position.y, 0}, uv, bones, weights});
      return uint16_t(_vertices.size() - 1);
    };
    if (const auto* mesh = carriers[i].mesh) {
      // From the mesh's indices to ours, so that triangles share corners. It is made anew for each
      // group, as the same corner lies elsewhere in the atlas there.
      std::map<uint16_t, uint16_t> added;
      for (const auto triangle : carriers[i].triangles) {
        for (size_t corner = 0; corner < 3; ++corner) {
          const auto index = mesh->indices()->Get(unsigned(triangle * 3 + corner));
          auto [found, isNew] = added.try_emplace(index);
          if (isNew) {
            const auto& vertex = *mesh->vertices()->Get(index);
            std::array<float, 4> bones, weights;
            std::ranges::copy(*vertex.bones(), bones.begin());
            std::ranges::copy(*vertex.weights(), weights.begin());
            found->second = add({vertex.position().x(), vertex.position().y()}, bones, weights);
          }
          _indices.push_back(found->second);
        }
        std::array<Vector2, 3> corners;
        std::transform(_indices.end() - 3, _indices.end(), corners.begin(),
                       [&](auto index) { return _vertices[index].uv * size; });
        // Just the indices go. The vertices stay, since later triangles may find them in the map.
        // A slot can end up with no indices and is still listed.
        if (IsBlank(_image, corners)) _indices.resize(_indices.size() - 3);
      }
    } else {
      uint16_t corners[4];
      // Counterclockwise from the lower left, all hanging fully on the slot's one bone.
      for (int j = 0; auto corner : {area.Min(), {area.Max().x, area.y}, area.Max(), {area.x, area.Max().y}}) {
        corners[j++] = add(corner, {float(slot.Data->bone())}, {1});
      }
      for (const int corner : {0, 1, 2, 0, 2, 3}) _indices.push_back(corners[corner]);
    }
    _slots.push_back({skeleton.ToRuntimeId(slot.Id), ordered.Data->order(), slot.Data->visible(), firstIndex,
                      _indices.size() - firstIndex});
  }
  // Indices have 16 bits, so vertex 65536 would wrap to 0. One check at the end is enough: a
  // wrapped index still lies within _vertices, and throwing here means no asset comes of it.
  if (_vertices.size() > 65535) throw Error("An outfit has too many corners");
}

void CharacterAsset::OnAfterLoad() {
  if (!_image.IsCreated()) return;
  // A copy, so that setting the texture leaves the given material as it was.
  _material =
      _original ? std::make_shared<Engine::Material>(*_original) : std::make_shared<Engine::Material>("Character");
  // The estimate in the constructor counts on the same number of levels.
  constexpr int Levels = 3;  // for rooms seen from afar
  auto texture = Engine::Texture2D::Create(_image.Width(), _image.Height(), Engine::TextureFormat::Rgba32,
                                           Engine::CpuCopy::Drop, Levels);
  _image.UpdateTexture(*texture);
  texture->SetPremultiplied(true);  // no dark rims where colour meets nothing
  _material->SetMainTexture(texture);
  _image = {};
}

// Also used while AddBones is still filling the list. Bones are just appended, so an index once
// found stays right.
int CharacterAsset::FindBone(uint64_t runtimeId) const {
  const auto found = std::ranges::find(_bones, runtimeId, &Bone::RuntimeId);
  return found == _bones.end() ? -1 : int(found - _bones.begin());
}

int CharacterAsset::FindSlot(uint64_t runtimeId) const {
  const auto found = std::ranges::find(_slots, runtimeId, &Slot::RuntimeId);
  return found == _slots.end() ? -1 : int(found - _slots.begin());
}

Ref<const CharacterAnimation> CharacterAsset::GetRandomAnimation(CharacterAnimationType type) const {
  const auto found = _animations.find(type);
  // Empty is possible too: an effect may replace all animations and then fail to load its own.
  if (found == _animations.end() || found->second.empty()) return nullptr;
  return found->second[size_t(Engine::RandomIndex(found->second.size()))];
}

}  // namespace Vaziza
