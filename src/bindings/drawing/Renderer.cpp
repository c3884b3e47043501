/*
 * Offers renderers to Lua scripts: their materials, property blocks, bounds and sorting. Reading
 * "material" or "materials" goes through OwnMaterials and may give the renderer copies of its own,
 * while the "shared" forms return what is there. Property blocks are held twice, as the script's
 * values in Blocks and as engine properties on the renderer, and both setters update the two
 * together. Several other properties are merely kept, so that scripts read back what they wrote.
 */
#include "engine/scene/Renderer.h"

#include "bindings/drawing/MaterialNotes.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::Lua {

namespace {

using Engine::Renderer;
using NodeHandle = Engine::Handle<Engine::Node>;
using Materials = std::vector<Ref<Engine::Material>>;

// A script that asks for "material" gets one that is this renderer's alone, and may be changed.
Materials OwnMaterials(Renderer& renderer) {
  // This is a list of references: replacing an entry changes nothing on the renderer until
  // SetMaterials below.
  auto materials = renderer.Materials();
  bool isNew = false;
  for (auto& material : materials) {
    // Empty slots stay empty, and a material that is already this renderer's own isn't copied
    // again, so asking twice gives the same one. One that belongs to another renderer is copied.
    // Two slots with the same shared material get a copy each.
    if (!material || NotesOf(material).owner == &renderer) continue;
    material = CopyMaterial(material);
    material->name += " (Instance)";
    NotesOf(material).owner = &renderer;
    isNew = true;
  }
  // When each slot was empty or already its own, the renderer isn't touched.
  if (isNew) renderer.SetMaterials(materials);
  return materials;
}

// Scripts thus see an empty list in place of a single empty slot. Longer lists keep their empty
// slots, since there the position says which slot is meant.
Materials Listed(Materials materials) {  // a renderer has one slot at least, even if nothing is in it
  if (materials.size() == 1 && !materials.front()) materials.clear();
  return materials;
}
void SetMaterials(Renderer& renderer, Materials materials) {
  RequireAtMost(double(materials.size()), 1'000, "materials");
  renderer.SetMaterials(std::move(materials));
}

// What scripts have set over all materials of the renderer, and over single ones.
struct Blocks {
  // A block that is set but has no values still counts for HasPropertyBlock; nullopt means that
  // none is set.
  std::optional<PropertyValues> all;
  // By the index of the material slot.
  std::map<int, PropertyValues> single;
};
Blocks& BlocksOf() { return KeptAs<Blocks>("property blocks"); }

void SetPropertyBlock(Renderer& renderer, PropertyValues* block) {
  // Keeps a copy, so later changes to the script's block show only when it is set again. The copy
  // weighs for itself and may throw, which happens before the renderer's properties are cleared.
  BlocksOf().all = block ? std::optional(*block) : std::nullopt;
  // Clearing takes away everything, also what a sprite renderer keeps there. Setting its colour
  // and its sprite to what they already are puts that back. The block comes last, so its values
  // win over those.
  renderer.Properties() = {};
  if (auto* sprite = dynamic_cast<Engine::SpriteRenderer*>(&renderer)) sprite->SetColor(sprite->GetColor());
  if (auto* sprite = dynamic_cast<Engine::SpriteRenderer*>(&renderer)) sprite->SetSprite(sprite->SharedSprite());
  if (block) block->ApplyTo(renderer.Properties());
}

void SetSlotBlock(Renderer& renderer, PropertyValues* block, int index) {
  // Checked first, so that no block is kept for a slot that the renderer doesn't have.
  if (index < 0 || index >= int(renderer.Materials().size())) {
    throw Error(fmt::format("the renderer has no material {}", index));
  }
  auto& single = BlocksOf().single;
  Engine::PropertyBlock properties;
  // insert_or_assign returns the place of the kept copy, and it is this copy that fills the
  // engine's block. Without a block the entry goes, and the null pointer below clears the slot on
  // the renderer as well.
  if (block) single.insert_or_assign(index, *block).first->second.ApplyTo(properties);
  else single.erase(index);
  renderer.SetProperties(size_t(index), block ? &properties : nullptr);
}

void SetBounds(Renderer& renderer, Bounds bounds) {
  // Starts as a point at the centre and grows to hold all eight corners, as a box in the world is
  // turned in the node's own space. For extents of 1 and a node turned by 45 degrees about z, the
  // local extents become about 1.41, 1.41 and 1: the result holds the given box but may be larger.
  Bounds local{renderer.Owner().ToLocal(bounds.center), {}};
  for (int corner = 0; corner < 8; ++corner) {
    const Vector3 e = bounds.extents;
    // Each bit of corner picks a sign: 5 is +x, -y, +z.
    const Vector3 to{corner & 1 ? e.x : -e.x, corner & 2 ? e.y : -e.y, corner & 4 ? e.z : -e.z};
    local.Encapsulate(renderer.Owner().ToLocal(bounds.center + to));
  }
  renderer.SetLocalBounds(local);
}

// Writing "material" and "sharedMaterial" does the same; only reading differs, as "material" may
// copy. Its front() needs the one slot that a renderer always has. SetMaterials and
// SetSharedMaterials share one function, and neither makes copies.
const Bound renderer = Bind<Renderer, Engine::Component>("Renderer")
    .Method<"HasPropertyBlock", [](Renderer&) { return BlocksOf().all.has_value() || !BlocksOf().single.empty(); }>()
    .Method<"ResetBounds", &Renderer::ResetLocalBounds>().Method<"ResetLocalBounds", &Renderer::ResetLocalBounds>()
    .Method<"SetMaterials", &SetMaterials>().Method<"SetSharedMaterials", &SetMaterials>()
    .Method<"SetPropertyBlock", &SetPropertyBlock, &SetSlotBlock>()
    .Property<"enabled", &Renderer::IsEnabled, &Renderer::SetEnabled>()
    .Getter<"isVisible", &Renderer::IsVisible>()
    .Getter<"isLOD0", [](Renderer&) { return true; }>().Getter<"isPartOfStaticBatch", [](Renderer&) { return false; }>()
    .Property<"bounds", &Renderer::WorldBounds, &SetBounds>()
    .Property<"localBounds", &Renderer::LocalBounds, [](Renderer& r, Bounds bounds) { r.SetLocalBounds(bounds); }>()
    .Getter<"localToWorldMatrix", [](Renderer& r) { return r.Owner().LocalToWorld(); }>()
    .Getter<"worldToLocalMatrix", [](Renderer& r) { return r.Owner().LocalToWorld().Inverse().value_or(Matrix4x4()); }>()
    .Property<"material", [](Renderer& r) { return OwnMaterials(r).front(); }, &Renderer::SetMaterial>()
    .Property<"sharedMaterial", &Renderer::GetMaterial, &Renderer::SetMaterial>()
    .Property<"materials", [](Renderer& r) { return Listed(OwnMaterials(r)); },
              [](Renderer& r, Array<Ref<Engine::Material>> m) { SetMaterials(r, std::move(m)); }>()
    .Property<"sharedMaterials", [](Renderer& r) { return Listed(r.Materials()); },
              [](Renderer& r, Array<Ref<Engine::Material>> m) { SetMaterials(r, std::move(m)); }>()
    .Property<"sortingOrder", &Renderer::SortOrder, &Renderer::SetSortOrder>()
    .Property<"forceRenderingOff", &Renderer::IsHidden, &Renderer::SetHidden>()
    .Kept<"allowOcclusionWhenDynamic", true>().Kept<"receiveShadows", true>()
    .Kept<"staticShadowCaster", false>().Kept<"lightmapIndex", -1>().Kept<"realtimeLightmapIndex", -1>()
    .Kept<"lightmapScaleOffset", Vector4{1, 1, 0, 0}>().Kept<"realtimeLightmapScaleOffset", Vector4{1, 1, 0, 0}>()
    .Property<"rendererPriority", &Renderer::Priority, &Renderer::SetPriority>()
    .Kept<"renderingLayerMask", 1u>().Kept<"sortingLayerID", 0>()
    .Property<"sortingLayerName", [](Renderer&) {
      // A name that was never set, or was set to an empty text, reads as "Default".
      const auto& name = KeptAs<std::string>("layer");
      return name.empty() ? "Default" : name;  // there is no other
    }, [](Renderer&, std::string name) { KeptAs<std::string>("layer") = std::move(name); }>()
    .Property<"lightProbeProxyVolumeOverride", [](Renderer&) { return KeptAs<NodeHandle>("light probes").Get(); },
              [](Renderer&, Engine::Node* node) { KeptAs<NodeHandle>("light probes") = node; }>()
    .Property<"probeAnchor", [](Renderer&) { return Transform{KeptAs<NodeHandle>("anchor").Get()}; },
              [](Renderer&, Transform place) { KeptAs<NodeHandle>("anchor") = place.node; }>()
    .Stored();

const Bound meshRenderer = Bind<Engine::MeshRenderer, Renderer>("MeshRenderer")
    .Getter<"subMeshStartIndex", [](Engine::MeshRenderer&) { return 0; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
