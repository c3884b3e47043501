/*
 * Turns texts and picture files into textures and triangles for the panels. AddText takes quads
 * from the glyph atlas, makes a texture for each new page and adds the triangles; UploadGlyphs
 * then sends the changed rows of pixels. FindPicture reads a file once for its path and size and
 * keeps the result, even an empty one. Trim may drop the glyph pages, and the raised generation
 * tells that older shapes with text can no longer be drawn.
 */
#include "engine/ui/InterfaceAssets.h"

#include "base/Resources.h"
#include "engine/EngineLog.h"
#include "engine/ui/Panel.h"
#include "native/codecs/Codecs.h"

namespace Vaziza::Engine {

namespace {

// Borrowed, not owned: a source must be replaced here, by null if need be, before it dies.
ISpriteSource* s_sprites = nullptr;
// Weak, so that it does not keep the assets alive itself. Once the last holder lets go, the next
// Get begins with empty caches.
Weak<InterfaceAssets> s_current;

// Of a text of size 1.
std::optional<Vector2> SizeOfSprite(std::string_view asset, std::string_view name) {
  auto sprite = s_sprites ? s_sprites->FindSprite(asset, name) : nullptr;
  if (!sprite || sprite->region.height <= 0) return std::nullopt;
  // The width follows from the proportions: a region of 64 by 32 gives {2, 1}. A height of zero
  // has been turned away above, as it would divide.
  return Vector2{sprite->region.width / sprite->region.height, 1};
}

// The atlas gives colours multiplied by their opacity, shapes take plain ones.
Color32 Plain(Color32 color) {
  // Opacity 0 would divide by zero, and 255 changes nothing.
  if (color.a == 0 || color.a == 255) return color;
  // Half the divisor is added to round to the nearest: 64 at opacity 128 becomes (16320 + 64) /
  // 128 = 128. A channel above its opacity would pass 255 and wrap in the cast, hence the limit.
  auto divide = [&](int value) { return static_cast<uint8_t>(std::min(255, (value * 255 + color.a / 2) / color.a)); };
  return {divide(color.r), divide(color.g), divide(color.b), color.a};
}

// Takes over the image data and frees it on every way out, also when creating the texture throws.
// Null stands for a file that could not be decoded.
Ref<Texture> Upload(const std::string& path, NativeImageData* data) {
  const std::unique_ptr<NativeImageData, void (*)(NativeImageData*)> image(data, ImageFree);
  if (!image) throw Error(fmt::format("{} is no picture", path));
  auto texture = Texture2D::Create(image->width, image->height);
  texture->Upload({image->rgba, static_cast<size_t>(image->width) * image->height * 4});
  texture->SetName(path);
  return texture;
}

// Only vector art looks at `pixels`; other pictures are loaded in their own size. Throws an Error
// for what cannot be read, which FindPicture catches.
InterfacePicture ReadPicture(const std::string& path, Vector2Int pixels) {
  const std::string file = ReadResource(path);
  if (!path.ends_with(".svg")) {
    constexpr int64_t mostPixels = 4'096 * 4'096;  // from outside: a few hundred bytes may ask for any number
    const auto* bytes = reinterpret_cast<const uint8_t*>(file.data());
    // Counting and loading get the same arguments, so that the limit is checked for the very image
    // that is loaded afterwards.
    const auto asItIs = [&](auto load) {
      return load(bytes, file.size(), 0, 0, ImageResizeMode::None, ImageCropArea::Full, false);
    };
    if (IsOutside(path) && asItIs(ImageCountPixels) > mostPixels) throw Error(fmt::format("{} is too large", path));
    auto texture = Upload(path, asItIs(ImageLoadSized));
    return {texture, {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())}};
  }
  RectInt page;
  int32_t memory;
  const std::unique_ptr<SvgDocument, void (*)(SvgDocument*)> art(SvgLoad(file.c_str(), &page, &memory, false),
                                                               SvgFree);
  // Both sides must be positive because the scale is divided by them.
  if (!art || page.width <= 0 || page.height <= 0) throw Error(fmt::format("{} is no vector art", path));
  // Fine enough to cover the place, whichever way it is put there.
  constexpr float most = 2048;
  const Vector2 size{static_cast<float>(page.width), static_cast<float>(page.height)};
  // The larger ratio covers the place, the second term keeps the longer side within 2048. A page
  // of 100 by 50 in a place of 300 by 300 gets max(3, 6) = 6, so 600 by 300 pixels; in 2000 by
  // 2000 it would get 40, but stops at 20.48, so 2048 by 1024.
  const float scale = std::min(std::max(static_cast<float>(pixels.x) / size.x, static_cast<float>(pixels.y) / size.y),
                               most / std::max(size.x, size.y));
  const SvgLayer layer{0.5f, 0.5f, art.get(), 0, nullptr};
  // No side falls below one pixel, even for a place without extent. The size returned is that of
  // the page, so it stays the same however finely the art was drawn.
  return {Upload(path, RasterizeSVG(&layer, 1, std::max(1, SaturateRounded<int>(size.x * scale)),
                                    std::max(1, SaturateRounded<int>(size.y * scale)), 0, 0)),
          size, true};
}

}  // namespace

InterfaceAssets::InterfaceAssets() : _typesetter(_fonts, SizeOfSprite) {}

Ref<InterfaceAssets> InterfaceAssets::Get() {
  auto assets = s_current.lock();
  // The caller has to keep what it gets: with no other holder the assets are gone as soon as the
  // reference is.
  if (!assets) s_current = assets = std::make_shared<InterfaceAssets>();
  return assets;
}

void InterfaceAssets::SetSpriteSource(ISpriteSource* source) { s_sprites = source; }

void InterfaceAssets::SetLanguage(std::string code) {
  if (code == _fonts.Language()) return;
  _fonts.SetLanguage(std::move(code));
  _typesetter.ForgetShapes();
}

// The reference points into the map. It holds until ForgetUnusedPictures removes the entry, so
// keep the texture rather than the reference.
const InterfacePicture& InterfaceAssets::FindPicture(const std::string& path, Vector2Int pixels) {
  // Large art that grows is drawn anew in steps.
  auto rounded = [](int length) { return length <= 64 ? length : (length + 31) / 32 * 32; };
  // Lengths above 64 go up to the next multiple of 32: 65 gives 96 and 100 gives 128, so small
  // changes find the same entry. Other files have no size in their key and are loaded once.
  pixels = path.ends_with(".svg") ? Vector2Int{rounded(pixels.x), rounded(pixels.y)} : Vector2Int();
  // The entry exists before the file is read. If that fails it stays without a texture, so the
  // error is not logged again in each frame.
  auto [found, isNew] = _pictures.try_emplace({path, pixels.x, pixels.y});
  if (isNew) {
    try {
      found->second = ReadPicture(path, pixels);
      _newPixels += found->second.texture->Width() * found->second.texture->Height();
    } catch (const Error& error) {
      LogError(error.Message());
    }
  }
  return found->second;
}

void InterfaceAssets::ForgetStrangers() {
  const auto assets = s_current.lock();
  if (!assets) return;
  assets->ForgetUnusedPictures();  // also the program's own, which they may have shown in any size
  assets->_atlas.ForgetNeeds();
}

void InterfaceAssets::ForgetUnusedPictures() {
  _newPixels = 0;
  // The map itself holds one reference, so a count of one means that nobody else does. Failed
  // pictures count zero and go too, and are tried again when next asked for.
  std::erase_if(_pictures, [](auto& each) { return each.second.texture.use_count() <= 1; });
}

void InterfaceAssets::AddText(InterfaceShapes& shapes, const TextLayout& text, const TextLook& look) {
  _quads.clear();
  _atlas.AppendQuads(text, look, _quads);
  // Textures stand at the same index as the atlas pages, which is what `quad.page` relies on
  // below.
  while (_pages.size() < _atlas.PageCount()) {
    _pages.push_back(Texture2D::Create(GlyphAtlas::PageSize, GlyphAtlas::PageSize));
    _pages.back()->SetPremultiplied(true);
  }
  for (auto& quad : _quads) {
    // Set for each quad, as the glyphs of one text may lie on different pages.
    shapes.SetTexture(_pages[quad.page]);
    const Color32 top = Plain(quad.top), bottom = Plain(quad.bottom);
    // The texture has the page's first row first, so v goes down, too.
    const Vector2 a = look.origin, min = quad.uv.Min(), max = quad.uv.Max();
    const InterfaceVertex corners[] = {{a + quad.corners[0], min, top},
                                       {a + quad.corners[1], {max.x, min.y}, top},
                                       {a + quad.corners[2], max, bottom},
                                       {a + quad.corners[3], {min.x, max.y}, bottom}};
    shapes.AddTriangles(corners, {{0, 1, 2, 0, 2, 3}});
    if (!look.isOfStrangers) continue;
    // Grows from the first corner to a box around all four, since they are free points and need
    // not form an upright rectangle.
    Rect place{corners[0].position.x, corners[0].position.y, 0, 0};
    for (auto& corner : corners) place = Union(place, {corner.position.x, corner.position.y, 0, 0});
    shapes.CountLetter(place);
  }
  for (auto& each : text.sprites) {
    // Looked up again, as the source may have changed since the text was laid out. A sprite that
    // is gone leaves its room empty.
    auto sprite = s_sprites ? s_sprites->FindSprite(each.asset, each.name) : nullptr;
    if (!sprite || !sprite->texture) continue;
    shapes.SetTexture(sprite->texture);
    const Rect place{look.origin.x + each.area.x, look.origin.y + each.area.y, each.area.width, each.area.height};
    shapes.AddQuad(place, sprite->Uv(), ToColor(each.tint));
    if (look.isOfStrangers) shapes.CountLetter(place);
  }
  // What is added to the shapes next must not take the texture of the last glyph or sprite.
  shapes.SetTexture(nullptr);
}

void InterfaceAssets::UploadGlyphs() {
  for (size_t i = 0; i < _pages.size(); ++i) {
    const RectInt changed = _atlas.TakeChanges(i);
    if (changed.width <= 0 || changed.height <= 0) continue;
    // Whole rows lie in one piece.
    const auto rows = _atlas.PixelsOf(i).subspan(static_cast<size_t>(changed.y) * GlyphAtlas::PageSize,
                                                 static_cast<size_t>(changed.height) * GlyphAtlas::PageSize);
    // Sends full rows even if the change is narrower: one at y 100 with height 20 sends rows 100
    // to 119 from x 0.
    _pages[i]->Upload({0, changed.y}, {GlyphAtlas::PageSize, changed.height},
                      {reinterpret_cast<const uint8_t*>(rows.data()), rows.size_bytes()});
  }
}

void InterfaceAssets::Trim() {
  constexpr int mostPixels = 1 << 23;  // a window that is being resized shows a few of them in each size
  // The limit is 8,388,608 pixels. Four pictures of 2048 by 1024 just reach it, a fifth exceeds
  // it.
  if (_newPixels > mostPixels) ForgetUnusedPictures();
  // Asked before the atlas is trimmed, so that it tells of what was drawn up to now.
  const bool isSomethingMissing = _atlas.HasLeftOut();
  if (!_atlas.Trim()) return;
  // The textures belong to the former pages; AddText makes new ones as they are needed.
  _pages.clear();
  ++_generation;
  for (auto* panel : Panel::All()) {
    // Without this a panel where nothing else changes would go on showing the text with its gaps.
    if (isSomethingMissing) panel->VisualTree()->MarkDirtyRepaint();
  }
}

}  // namespace Vaziza::Engine
