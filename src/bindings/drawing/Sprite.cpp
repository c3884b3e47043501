/*
 * Lets scripts make sprites, read their shape and show them with a SpriteRenderer. A sprite stores
 * its region in pixels and its pivot as a fraction of it; SizeOf turns the region into world
 * units, and vertices, bounds and the size of a renderer build on that. Objects that scripts
 * attach hang on the sprite as notes, not in the engine's type. On the renderer, most settings are
 * fields of one Layout, which is read, changed and set again as a whole. Changing the sprite also
 * calls the listeners that scripts have registered.
 */
#include "engine/graphics/Sprite.h"

#include "bindings/base/ObjectName.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Renderer.h"
#include "scripting/AssetNotes.h"
#include "scripting/Binding.h"
#include "scripting/LuaBehaviour.h"

namespace Vaziza::Lua {

namespace {

using Engine::SpriteRenderer;
using Sprite = Engine::Sprite;
using S = Ref<Sprite>;
using Texture2D = Ref<Engine::Texture2D>;

// Checks everything before the sprite is made, so SizeOf can divide by pixelsPerUnit without
// asking. The region is in pixels of the texture. The last argument is accepted and ignored; the
// shorter forms pass 0 for it, and the shortest takes 100 pixels per unit.
S Create(Texture2D texture, Rect rect, Vector2 pivot, float pixelsPerUnit, uint32_t) {
  if (!texture) throw Error("a sprite is a part of a texture");
  // Written as a negation so that NaN fails too, as it is not greater than 0. Infinity would pass
  // that, hence the second test.
  if (!(pixelsPerUnit > 0) || !std::isfinite(pixelsPerUnit)) throw Error("a unit has some pixels");
  // The same negations refuse NaN in the rectangle, which the plain comparisons after them would
  // let through.
  if (!(rect.x >= 0) || !(rect.y >= 0) || !(rect.width > 0) || !(rect.height > 0) ||
      rect.x + rect.width > float(texture->Width()) || rect.y + rect.height > float(texture->Height())) {
    throw Error("the sprite lies outside its texture");
  }
  auto sprite = std::make_shared<Sprite>(Sprite{.texture = std::move(texture),
                                                .region = {rect.x, rect.y, rect.width, rect.height},
                                                .pivot = pivot,
                                                .pixelsPerUnit = pixelsPerUnit});
  // The world is told of the sprite before the script gets it.
  ScriptWorld::Here().TakeOver(sprite);
  return sprite;
}

Rect RectOf(const Sprite& sprite) {
  const auto& region = sprite.region;
  return {region.x, region.y, region.width, region.height};
}
// A region of 200 by 100 pixels at 100 pixels per unit is 2 by 1.
Vector2 SizeOf(const Sprite& sprite) {  // in the world
  return Vector2{sprite.region.width, sprite.region.height} / sprite.pixelsPerUnit;
}
std::vector<Vector2> Vertices(Sprite& sprite) {
  // The pivot ends up at the origin. For a size of 2 by 1 and a pivot of 0.5, 0.5, low is -1, -0.5
  // and high is 1, 0.5. The corners go from the lower left to the right, up, and back to the left;
  // Uvs keeps the same order, and "triangles" counts on it.
  const Vector2 size = SizeOf(sprite), low = -(sprite.pivot * size), high = low + size;
  return {low, {high.x, low.y}, high, {low.x, high.y}};
}
std::vector<Vector2> Uvs(Sprite& sprite) {
  // A sprite without a texture has no place to map to, so Uv isn't called and all corners come
  // from a default Rect.
  const auto uv = sprite.texture ? sprite.Uv() : Rect();
  return {uv.Min(), {uv.Max().x, uv.y}, uv.Max(), {uv.x, uv.Max().y}};
}
Bounds BoundsOf(Sprite& sprite) {
  // The middle is measured from the pivot: for a size of 2 by 1, a pivot of 0, 0 puts it at 1,
  // 0.5, and one of 0.5, 0.5 at the origin. Extents are half sizes; the 0.1 keeps the box from
  // being flat.
  const Vector2 size = SizeOf(sprite), middle = size * 0.5f - sprite.pivot * size;
  return {{middle.x, middle.y, 0}, {size.x / 2, size.y / 2, 0.1f}};
}

// Objects that scripts hang on a sprite.
struct Hanging {
  std::vector<Ref<LuaScriptableObject>> objects;
};
// The list belongs to the sprite, not to a renderer, so all who show the same sprite see the same
// objects.
Hanging& HangingOn(const S& sprite) { return AssetNotes<Sprite, Hanging>::Of(sprite); }
uint32_t Count(S sprite) { return uint32_t(HangingOn(sprite).objects.size()); }

// The "pivot" that scripts read is in pixels, unlike the stored fraction: 0.5, 0.5 on a region of
// 200 by 100 reads as 100, 50. Create takes the fraction.
const Bound sprite = Bind<Sprite, AnyObject>("Sprite")
    .Static<"Create", [](Texture2D t, Rect rect, Vector2 pivot) { return Create(std::move(t), rect, pivot, 100, 0); },
            [](Texture2D t, Rect rect, Vector2 pivot, float pixels) { return Create(std::move(t), rect, pivot, pixels, 0); },
            &Create>()
    .Text<[](Sprite& sprite) { return NameOr(sprite.name) + " (Sprite)"; }>()
    .Getter<"name", [](Sprite& sprite) { return NameOr(sprite.name); }>()
    .Getter<"associatedAlphaSplitTexture", [](Sprite&) { return Texture2D(); }>()
    .Getter<"border", [](Sprite&) { return Vector4(); }>()
    .Getter<"bounds", &BoundsOf>()
    .Getter<"packed", [](Sprite&) { return false; }>()
    .Getter<"pivot", [](Sprite& s) { return s.pivot * Vector2{s.region.width, s.region.height}; }>()
    .Getter<"pixelsPerUnit", &Sprite::pixelsPerUnit>()
    .Getter<"rect", [](Sprite& s) { return RectOf(s); }>().Getter<"textureRect", [](Sprite& s) { return RectOf(s); }>()
    .Getter<"textureRectOffset", [](Sprite&) { return Vector2(); }>()
    .Getter<"spriteAtlasTextureScale", [](Sprite&) { return 1.0f; }>()
    .Getter<"texture", [](Sprite& s) { return std::dynamic_pointer_cast<Engine::Texture2D>(s.texture); }>()
    .Getter<"triangles", [](Sprite&) { return std::vector{0, 1, 2, 0, 2, 3}; }>()
    .Getter<"uv", &Uvs>().Getter<"vertices", &Vertices>()
    .Method<"GetPhysicsShapeCount", [](Sprite&) { return 0; }>()
    .Method<"GetPhysicsShapePointCount", [](Sprite&, int index) -> int {
      throw Error(fmt::format("the sprite has no physics shape {}", index));
    }>()
    .Method<"GetSecondaryTextureCount", [](Sprite&) { return 0; }>()
    .Method<"AddScriptableObject", [](S s, Ref<LuaScriptableObject> object) {
      auto& objects = HangingOn(s).objects;
      // A missing object or a full list gives false instead of an error, so the script has to look
      // at the answer. As null is refused here and when replacing, the list has no empty entries.
      if (!object || objects.size() >= 100) return false;
      objects.push_back(std::move(object));
      return true;
    }>()
    .Method<"GetScriptableObjects", [](S s, Array<Ref<LuaScriptableObject>>) { return Count(s); }>()
    .Method<"GetScriptableObjectsCount", &Count>()
    .Method<"RemoveScriptableObjectAt", [](S s, uint32_t index) {
      auto& objects = HangingOn(s).objects;
      // The index has no sign, so one comparison is enough. After a removal the objects behind it
      // move down by one.
      if (index >= objects.size()) return false;
      objects.erase(objects.begin() + index);
      return true;
    }>()
    .Method<"SetScriptableObjectAt", [](S s, Ref<LuaScriptableObject> object, uint32_t index) {
      auto& objects = HangingOn(s).objects;
      if (index >= objects.size() || !object) return false;
      objects[index] = std::move(object);
      return true;
    }>()
    .Stored();

// ---- What shows them

enum class SpriteMaskInteraction { None, VisibleInsideMask, VisibleOutsideMask };
ENUM_NAMES(SpriteMaskInteraction, None, VisibleInsideMask, VisibleOutsideMask)
enum class SpriteTileMode { Continuous, Adaptive };
// The order matters: the getter turns the layout's isWhole straight into this type, so false must
// be Continuous and true Adaptive.
ENUM_NAMES(SpriteTileMode, Continuous, Adaptive)
enum class SpriteDrawMode { Simple, Sliced, Tiled };
// SetDrawMode and the getter cast between this and the engine's DrawMode by number, so both must
// list their modes in the same order.
ENUM_NAMES(SpriteDrawMode, Simple, Sliced, Tiled)

const Bound enumerations[] = {BindEnum<SpriteDrawMode>("SpriteDrawMode"),
                              BindEnum<SpriteMaskInteraction>("SpriteMaskInteraction"),
                              BindEnum<SpriteTileMode>("SpriteTileMode")};

// The renderer takes its layout only as a whole, so a single field is changed in a copy and the
// others go back as they were.
template <auto field, class V>
void SetLayout(SpriteRenderer& renderer, V value) {
  auto layout = renderer.GetLayout();
  layout.*field = value;
  renderer.SetLayout(layout);
}
using Layout = SpriteRenderer::Layout;

void SetDrawMode(SpriteRenderer& renderer, SpriteDrawMode mode) {
  auto layout = renderer.GetLayout();
  // A size counts as chosen if the renderer has already left Simple or the size differs from that
  // of a fresh Layout. Otherwise a sprite of 2 by 1 units leaves Simple with a size of 2 by 1 and
  // doesn't jump. A size set by a script beforehand is kept.
  const bool hasSize = layout.mode != SpriteRenderer::DrawMode::Simple || layout.size != Layout().size;
  if (!hasSize && renderer.SharedSprite()) layout.size = SizeOf(renderer.GetSprite());  // as it was seen until now
  layout.mode = SpriteRenderer::DrawMode(mode);
  renderer.SetLayout(layout);
}

using Listener = Fn<void(SpriteRenderer*)>;
struct Listeners {
  std::vector<Listener> all;
};
Listeners& ListenersOf() { return KeptAs<Listeners>("sprite listeners"); }

void SetSprite(SpriteRenderer& renderer, S sprite) {
  // Must be asked before the new sprite is set, as afterwards the two would be equal. Setting the
  // same sprite again calls no listener.
  const bool isNew = renderer.SharedSprite() != sprite;
  renderer.SetSprite(Ref<const Sprite>(std::move(sprite)));
  if (!isNew) return;
  // A listener may destroy the renderer; the handle then turns false and the remaining listeners
  // aren't called.
  const Engine::Handle<SpriteRenderer> handle(&renderer);
  // Runs over a copy, because a listener may register or unregister others, which would invalidate
  // the loop. Such changes count from the next new sprite on.
  for (auto& listener : std::vector(ListenersOf().all)) {
    if (handle) listener(handle.Get());
  }
}

void Register(SpriteRenderer&, Listener listener) {
  if (!listener) throw Error("a function is missing");
  auto& all = ListenersOf().all;
  // Counts the new one already, so the hundredth is accepted and the next throws. The same
  // function may be registered twice and is then called twice.
  RequireAtMost(double(all.size() + 1), 100, "listeners");
  all.push_back(std::move(listener));
}
void Unregister(SpriteRenderer&, Listener listener) {
  if (!listener) throw Error("a function is missing");
  // Takes away every entry equal to the function, also repeated ones. A function that was never
  // registered is no error.
  std::erase_if(ListenersOf().all, [&](auto& other) { return other == listener; });
}

const Bound renderer = Bind<SpriteRenderer, Engine::Renderer>("SpriteRenderer")
    .Property<"sprite", [](SpriteRenderer& r) { return r.SharedSprite(); }, &SetSprite>()
    .Property<"color", &SpriteRenderer::GetColor, [](SpriteRenderer& r, Color color) { r.SetColor(color); }>()
    .Property<"flipX", [](SpriteRenderer& r) { return r.GetLayout().flipX; }, &SetLayout<&Layout::flipX, bool>>()
    .Property<"flipY", [](SpriteRenderer& r) { return r.GetLayout().flipY; }, &SetLayout<&Layout::flipY, bool>>()
    .Property<"drawMode", [](SpriteRenderer& r) { return SpriteDrawMode(r.GetLayout().mode); },
              &SetDrawMode>()
    .Property<"size", [](SpriteRenderer& r) {
      // In Simple mode the sprite decides how large it is, so its own size is the answer. A size
      // that a script sets meanwhile is stored in the layout and shows once the mode changes.
      // Without a sprite the layout's size is all there is.
      const bool isSimple = r.GetLayout().mode == SpriteRenderer::DrawMode::Simple;
      return isSimple && r.SharedSprite() ? SizeOf(r.GetSprite()) : r.GetLayout().size;
    }, &SetLayout<&Layout::size, Vector2>>()
    .Property<"tileMode", [](SpriteRenderer& r) { return SpriteTileMode(r.GetLayout().isWhole); },
              [](SpriteRenderer& r, SpriteTileMode mode) {
                SetLayout<&Layout::isWhole>(r, mode == SpriteTileMode::Adaptive);
              }>()
    .Property<"adaptiveModeThreshold", [](SpriteRenderer& r) { return r.GetLayout().wholeFrom; },
              &SetLayout<&Layout::wholeFrom, float>>()
    .Kept<"maskInteraction", SpriteMaskInteraction::None>()
    .Method<"RegisterSpriteChangeCallback", &Register>().Method<"UnregisterSpriteChangeCallback", &Unregister>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
