/*
 * Gives scripts the Texture, Texture2D and Texture3D types, with pixels that the CPU can read and
 * write. Reads go through Pixels, and writes go through OwnPixels, which adds an ownership check;
 * both give a PixelView onto the texture's memory. What only scripts see, such as the readable
 * flag and the update count, lies in notes beside the engine's texture. A new flat texture passes
 * a size check and a budget of bytes before it is made. SetPixel and ReadPixels leave the call of
 * Apply to the script, while CopyPixels on flat textures and Reinitialize with a new size make it
 * themselves.
 */
#include "engine/graphics/Texture.h"

#include "bindings/drawing/LastPicture.h"
#include "bindings/drawing/TextureNotes.h"
#include "engine/MissingArgument.h"
#include "scripting/Binding.h"
#include "scripting/VolumeTexture.h"

namespace Vaziza::Lua {

namespace {

using Engine::Texture2D;
using T = Ref<Engine::Texture>;
using T2 = Ref<Texture2D>;

// The setter of both width and height, so that an assignment raises an error instead of being
// ignored. A flat texture changes its size through Reinitialize.
void RefuseSize(T, int) { throw Error("a texture keeps its size"); }

// The flag comes first: once it is off, a texture stays unreadable even if its bytes are still
// there. A volume needs nothing more. A flat texture must also have a CPU copy in Rgba32, because
// Pixels takes its bytes for Color32. A texture of any other type fails both casts and gives
// false.
bool IsReadable(const T& texture) {
  if (!NotesOf(texture).isReadable) return false;
  if (std::dynamic_pointer_cast<VolumeTexture>(texture)) return true;
  auto flat = std::dynamic_pointer_cast<Texture2D>(texture);
  return flat && !flat->Pixels().empty() && flat->Format() == Engine::TextureFormat::Rgba32;
}

// The null check has to come first, since IsReadable looks up the notes of what it gets. The view
// doesn't own its pixels: it must not be used after the texture has gone or been resized.
PixelView Pixels(const T& texture) {
  if (!texture) throw Engine::MissingArgument("src");
  if (!IsReadable(texture)) throw Error("the texture isn't readable");
  if (auto volume = std::dynamic_pointer_cast<VolumeTexture>(texture)) return {volume->pixels, volume->Size(), volume->depth};
  // The static cast needs no check of its own: IsReadable has passed and the texture is no volume,
  // so it is a Texture2D.
  auto bytes = std::static_pointer_cast<Texture2D>(texture)->Pixels();
  // Four bytes make one colour, so the 64 bytes of a 4 by 4 texture become 16 elements. The depth
  // stays at its default of 1.
  return {{reinterpret_cast<Color32*>(bytes.data()), bytes.size() / sizeof(Color32)}, texture->Size()};
}
// The way in for everything that writes. Some callers drop the result and want just the
// exceptions, for a texture that isn't theirs or isn't readable.
PixelView OwnPixels(const T& texture) { return Pixels(RequireOwn(texture)); }

// Counts the halvings of the longer side down to one pixel: 256 has a bit width of 9, for the
// levels 256, 128 and so on to 1, and 300 gives 9 as well. The 1 in the list keeps the count from
// falling to zero.
int LevelCount(const T& texture) { return int(std::bit_width(unsigned(std::max({texture->Width(), texture->Height(), 1})))); }

// What flat and volume textures share; both name Engine::Texture as their base below. texelSize is
// one divided by each side, so a 4 by 8 texture gives 0.25 and 0.125.
const Bound texture = Bind<Engine::Texture, AnyObject>("Texture")
    .Text<[](Engine::Texture& texture) { return texture.Name() + " (Texture)"; }>()
    .Property<"name", &Engine::Texture::Name, [](T t, std::string name) { RequireOwn(t)->SetName(std::move(name)); }>()
    .Method<"IncrementUpdateCount", [](T t) { ++NotesOf(t).updateCount; }>()
    .Property<"anisoLevel", [](T t) { return NotesOf(t).anisoLevel; }, [](T t, int level) {
      // Kept just so that a script reads back what it has set.
      NotesOf(RequireOwn(t)).anisoLevel = level;
      SayOnce("anisoLevel", "changes nothing here");
    }>()
    .Property<"mipMapBias", [](T t) { return NotesOf(t).mipMapBias; }, [](T t, float bias) {
      NotesOf(RequireOwn(t)).mipMapBias = bias;
      SayOnce("mipMapBias", "changes nothing here");
    }>()
    .Property<"height", &Engine::Texture::Height, &RefuseSize>()
    .Property<"width", &Engine::Texture::Width, &RefuseSize>()
    .Getter<"isDataSRGB", [](T) { return true; }>()
    .Getter<"isReadable", [](T t) { return IsReadable(t); }>()
    .Getter<"mipmapCount", [](T t) { return LevelCount(t); }>()
    .Getter<"texelSize", [](T t) { return Vector2{1 / float(t->Width()), 1 / float(t->Height())}; }>()
    .Getter<"updateCount", [](T t) { return NotesOf(t).updateCount; }>()
    .Stored();

// Counts four bytes a pixel for the largest level of each texture that has notes. The sum is a
// double, as the product of two sides and four could overflow an int.
double BytesOfAll() {
  double bytes = 0;
  AssetNotes<Engine::Texture, TextureNotes>::ForEach([&](Engine::Texture& other, TextureNotes&) {
    bytes += 4.0 * other.Width() * other.Height();
  });
  return bytes;
}

// Textures weigh nothing for the collector: it is told to look when many more have come.
void RequireBytes(double more) {
  // The total at which the next collection runs. Each script world has its own, and it starts at
  // half the limit.
  struct Collecting {
    double at = double(Limits::TextureBytes) / 2;
  };
  auto& collecting = ScriptWorld::Here().Part<Collecting>();
  double all = BytesOfAll() + more;
  // The threshold is capped at the limit, so a request that would go beyond it gets a collection
  // before it is refused.
  if (all > std::min(collecting.at, double(Limits::TextureBytes))) {
    lm_Lua_Collect(CallingState);
    // Counted again, because the collection may have released textures.
    all = BytesOfAll() + more;
    // The next collection waits for another eighth of the limit on top of what survived, and for
    // half the limit at least. With a limit of 800, a total of 600 gives 700, and a total of 200
    // gives 400. Without this step, a world that stays above half would collect for every new
    // texture.
    collecting.at = std::max(double(Limits::TextureBytes) / 2, all + double(Limits::TextureBytes) / 8);
  }
  RequireAtMost(all, double(Limits::TextureBytes), "bytes of textures");
}

// Sides below 1 must be refused before the multiplication: -5 by -5 would otherwise ask for a
// harmless looking 100 bytes. The 4.0 turns the product into a double.
void RequireSize(int width, int height) {
  RequireAtMost(std::max(width, height), Limits::TextureSide, "pixels in a side");
  if (width < 1 || height < 1) throw Error("a texture has a pixel at least");
  RequireBytes(4.0 * width * height);
}

// Fills new and resized textures, so that scripts find a defined colour in them.
constexpr Color Unpainted{0.8f, 0.8f, 0.8f, 0.8f};

// The size is checked before Create, so a refused one allocates nothing. CpuCopy::Keep keeps the
// bytes that IsReadable asks for.
T2 Make(int width, int height) {
  RequireSize(width, height);
  auto texture = Texture2D::Create(width, height, Engine::TextureFormat::Rgba32, Engine::CpuCopy::Keep);
  texture->FillSolidColor(Unpainted);
  ScriptWorld::Here().TakeOver(texture);
  NotesOf(texture);  // counts from now on
  return texture;
}

// The result is true whenever it returns; failures are exceptions. The same size returns early and
// keeps the pixels, while a new size paints over all of them.
bool Reinitialize(T2 texture, int width, int height) {
  OwnPixels(texture);
  if (Vector2Int{width, height} == texture->Size()) return true;
  // The texture still counts with its old size here. Going from 100 by 100 to 200 by 200 therefore
  // needs room for 40000 and 160000 bytes together.
  RequireSize(width, height);
  texture->Resize(width, height);
  texture->FillSolidColor(Unpainted);
  texture->Apply();  // something may be showing it
  return true;
}

// Small ones of a single colour that are always there, and nobody's to change.
struct PlainTextures {
  // The keys point into the text of template arguments, which lasts as long as the program, so
  // views are enough.
  std::map<std::string_view, T2> all;
};
// Made at the first use in each script world, then handed out again. The key is the name and not
// the colour, so "gray" and "linear gray" are two textures.
template <Name name, Color color>
T2 Plain() {
  // A reference into the map: the assignment below fills the slot itself.
  auto& texture = ScriptWorld::Here().Part<PlainTextures>().all[name.text];
  if (texture) return texture;
  texture = Texture2D::Create(4, 4, Engine::TextureFormat::Rgba32, Engine::CpuCopy::Keep);
  texture->SetName(name.text);
  texture->FillSolidColor(color);
  texture->Apply();
  // With the flag off, Pixels throws, and that keeps scripts from changing a texture they all
  // share through SetPixel or CopyPixels.
  NotesOf(texture).isReadable = false;
  return texture;
}

// The first bool, for the smaller levels, has no effect. After a call with makeNoLongerReadable, a
// further Apply throws in OwnPixels, as nothing here turns the flag on again.
void Apply(T2 texture, bool, bool makeNoLongerReadable) {
  OwnPixels(texture);
  texture->Apply();
  auto& notes = NotesOf(texture);
  ++notes.updateCount;
  if (makeNoLongerReadable) notes.isReadable = false;
}

// A block of the source, counted in pixels of the level that is read.
struct Part {
  int x = 0, y = 0, width = 0, height = 0;
};
// Serves all three script forms; without a part, the whole source level is taken. Every check
// comes before the first write, so a refused copy leaves the texture as it was.
void CopyPixels(T2 texture, T source, int sourceLevel, int level, std::optional<Part> part, int toX, int toY) {
  auto from = Pixels(source);
  from.depth = 1;  // of volumes, the first layer
  const auto to = OwnPixels(texture);
  // The clamp just keeps the shift in SizeOf defined. RequireBlock gets the level as the script
  // gave it.
  const auto whole = from.SizeOf(std::clamp(sourceLevel, 0, 15));
  const auto area = part.value_or(Part{0, 0, whole.x, whole.y});
  from.RequireBlock(area.x, area.y, area.width, area.height, sourceLevel);
  // Written as subtractions, because toX + area.width could overflow for a large toX. RequireBlock
  // has already bounded the area.
  if (toX < 0 || toY < 0 || toX > to.size.x - area.width || toY > to.size.y - area.height) {
    throw Error("the pixels don't fit into the texture");
  }
  if (level != 0) throw Error("smaller levels follow from the first one");
  std::vector<Color32> before;
  // A texture copied onto itself needs a snapshot. Moving rows up by one would otherwise write row
  // 0 into row 1 and then read that new row 1 for row 2. The vector stands outside the condition
  // because the view points into it during the loop.
  if (source == texture) from.pixels = before = {from.pixels.begin(), from.pixels.end()};
  for (int y = 0; y < area.height; ++y) {
    // In a texture 8 pixels wide, toX 2 and toY 3 start the first row at index 26.
    const auto row = to.pixels.begin() + ptrdiff_t(toY + y) * to.size.x + toX;
    if (sourceLevel == 0) {
      std::copy_n(from.pixels.begin() + ptrdiff_t(area.y + y) * from.size.x + area.x, area.width, row);
    } else {
      // Smaller source levels come from Block as Color, one row at a time, and are converted on
      // the way.
      std::ranges::transform(from.Block(area.x, area.y + y, area.width, 1, sourceLevel), row, ToColor32);
    }
  }
  // The engine's Apply and not the function above, so updateCount stays the same.
  texture->Apply();
}

// Of the picture that a camera of this world drew last, when a script told it to: the screen has what is nobody's business.
void ReadPixels(T2 texture, Rect source, int toX, int toY, bool) {
  const auto to = OwnPixels(texture);
  const auto picture = ScriptWorld::Here().Part<LastPicture>().Read();
  // The casts cut towards zero: 10.9 becomes 10, and -0.5 becomes 0 and passes the check below.
  const int left = int(source.x), bottom = int(source.y), width = int(source.width), height = int(source.height);
  // Negative values are sorted out before the subtractions, which then can't overflow. An empty
  // rectangle within bounds is allowed and copies nothing.
  if (left < 0 || bottom < 0 || width < 0 || height < 0 || left > picture.width - width || bottom > picture.height - height ||
      toX < 0 || toY < 0 || toX > to.size.x - width || toY > to.size.y - height) {
    throw Error("the pixels lie outside the picture or the texture");
  }
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      to.pixels[size_t(toY + y) * to.size.x + toX + x] = picture.pixels[size_t(bottom + y) * picture.width + left + x];
    }
  }
}

// The shorter overloads fill in level 0, and Reinitialize, Apply and the copies end in the
// functions above. Unnamed parameters are accepted and ignored. The mipmap properties that can be
// set just keep their value in the notes; the other mipmap getters give constants.
const Bound flat = Bind<Texture2D, Engine::Texture>("Texture2D")
    .New<&Make>()
    .StaticProperty<"blackTexture", &Plain<"black", Color{0, 0, 0, 0}>>()
    .StaticProperty<"grayTexture", &Plain<"gray", Color{0.5f, 0.5f, 0.5f, 0.5f}>>()
    .StaticProperty<"linearGrayTexture", &Plain<"linear gray", Color{0.5f, 0.5f, 0.5f, 0.5f}>>()
    .StaticProperty<"normalTexture", &Plain<"normal", Color{0.5f, 0.5f, 1, 1}>>()
    .StaticProperty<"redTexture", &Plain<"red", Color{1, 0, 0, 0}>>()
    .StaticProperty<"whiteTexture", &Plain<"white", Color{1, 1, 1, 1}>>()
    .Method<"Apply", [](T2 t) { Apply(t, true, false); }, [](T2 t, bool levels) { Apply(t, levels, false); }, &Apply>()
    .Method<"CopyPixels", [](T2 t, T source) { CopyPixels(t, source, 0, 0, {}, 0, 0); },
            [](T2 t, T source, int, int from, int to) { CopyPixels(t, source, from, to, {}, 0, 0); },
            [](T2 t, T source, int, int from, int x, int y, int width, int height, int to, int toX, int toY) {
              CopyPixels(t, source, from, to, Part{x, y, width, height}, toX, toY);
            }>()
    .Method<"GetPixel", [](T2 t, int x, int y) { return Pixels(t).At(x, y, 0, 0); },
            [](T2 t, int x, int y, int level) { return Pixels(t).At(x, y, 0, level); }>()
    .Method<"GetPixelBilinear", [](T2 t, float u, float v) { return Pixels(t).Between(u, v, 0, 0); },
            [](T2 t, float u, float v, int level) { return Pixels(t).Between(u, v, 0, level); }>()
    .Method<"GetPixels", [](T2 t) { return Pixels(t).Block(0, 0, t->Width(), t->Height(), 0); },
            [](T2 t, int level) {
              const auto pixels = Pixels(t);
              // Clamped for the shift alone; Block is asked for the level that the script gave.
              const auto size = pixels.SizeOf(std::clamp(level, 0, 15));
              return pixels.Block(0, 0, size.x, size.y, level);
            },
            [](T2 t, int x, int y, int width, int height) { return Pixels(t).Block(x, y, width, height, 0); },
            [](T2 t, int x, int y, int width, int height, int level) {
              return Pixels(t).Block(x, y, width, height, level);
            }>()
    .Method<"SetPixel", [](T2 t, int x, int y, Color color) { OwnPixels(t).Set(x, y, 0, color, 0); },
            [](T2 t, int x, int y, Color color, int level) { OwnPixels(t).Set(x, y, 0, color, level); }>()
    .Method<"ReadPixels", [](T2 t, Rect source, int x, int y) { ReadPixels(t, source, x, y, true); }, &ReadPixels>()
    .Method<"Reinitialize", &Reinitialize>()
    .Method<"Compress", [](T2, bool) { SayOnce("Compress", "changes nothing here"); }>()

    // All levels are always there.
    .Method<"ClearMinimumMipmapLevel", [](T2 t) { NotesOf(t).minimumMipmapLevel = 0; }>()
    .Method<"ClearRequestedMipmapLevel", [](T2 t) { NotesOf(t).requestedMipmapLevel = 0; }>()
    .Method<"IsRequestedMipmapLevelLoaded", [](T2) { return true; }>()
    .Property<"ignoreMipmapLimit", [](T2 t) { return NotesOf(t).ignoreMipmapLimit; },
              [](T2 t, bool ignore) { NotesOf(t).ignoreMipmapLimit = ignore; }>()
    .Property<"minimumMipmapLevel", [](T2 t) { return NotesOf(t).minimumMipmapLevel; },
              [](T2 t, int level) { NotesOf(t).minimumMipmapLevel = level; }>()
    .Property<"requestedMipmapLevel", [](T2 t) { return NotesOf(t).requestedMipmapLevel; },
              [](T2 t, int level) { NotesOf(t).requestedMipmapLevel = level; }>()
    .Getter<"activeMipmapLimit", [](T2) { return 0; }>().Getter<"calculatedMipmapLevel", [](T2) { return 0; }>()
    .Getter<"desiredMipmapLevel", [](T2) { return 0; }>().Getter<"loadedMipmapLevel", [](T2) { return 0; }>()
    .Getter<"loadingMipmapLevel", [](T2) { return 0; }>().Getter<"mipmapLimitGroup", [](T2) { return std::string(); }>()
    .Getter<"streamingMipmaps", [](T2) { return false; }>().Getter<"streamingMipmapsPriority", [](T2) { return 0; }>()
    .Getter<"vtOnly", [](T2) { return false; }>()
    .Stored();

using T3 = Ref<VolumeTexture>;

// Copies a volume in one piece. Equal size and depth make both spans equally long, so the copy
// can't run past the end.
void CopyVolume(T3 texture, T source, int level) {
  const auto from = Pixels(source), to = OwnPixels(texture);
  if (from.size != to.size || from.depth != to.depth || level != 0) throw Error("the textures have different sizes");
  std::ranges::copy(from.pixels, to.pixels.begin());
}
// Calls nothing in the engine: it checks, counts the update and may end the reading.
void ApplyVolume(T3 texture, bool, bool makeNoLongerReadable) {
  OwnPixels(texture);
  auto& notes = NotesOf(texture);
  ++notes.updateCount;
  if (makeNoLongerReadable) notes.isReadable = false;
}

const Bound volume = Bind<VolumeTexture, Engine::Texture>("Texture3D")
    .Getter<"depth", &VolumeTexture::depth>()
    .Method<"Apply", [](T3 t) { ApplyVolume(t, true, false); }, [](T3 t, bool levels) { ApplyVolume(t, levels, false); },
            &ApplyVolume>()
    .Method<"CopyPixels", [](T3 t, T source) { CopyVolume(t, source, 0); },
            [](T3 t, T source, int, int from, int, int to) { CopyVolume(t, source, from + to); },
            [](T3, T, int, int, int, int, int, int, int, int, int, int) {
              // This form names a region, which CopyVolume has no way to take, so it throws
              // whatever the arguments are.
              throw Error("volumes are copied as a whole");
            }>()
    .Method<"GetPixel", [](T3 t, int x, int y, int z) { return Pixels(t).At(x, y, z, 0); },
            [](T3 t, int x, int y, int z, int level) { return Pixels(t).At(x, y, z, level); }>()
    .Method<"GetPixelBilinear", [](T3 t, float u, float v, float w) { return Pixels(t).Between(u, v, w, 0); },
            [](T3 t, float u, float v, float w, int level) { return Pixels(t).Between(u, v, w, level); }>()
    .Method<"GetPixels", [](T3 t) { return Pixels(t).Block(0, 0, t->Width(), t->Height(), 0); },
            [](T3 t, int level) {
              const auto size = Pixels(t).SizeOf(std::clamp(level, 0, 15));
              return Pixels(t).Block(0, 0, size.x, size.y, level);
            }>()
    .Method<"SetPixel", [](T3 t, int x, int y, int z, Color color) { OwnPixels(t).Set(x, y, z, color, 0); },
            [](T3 t, int x, int y, int z, Color color, int level) { OwnPixels(t).Set(x, y, z, color, level); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
