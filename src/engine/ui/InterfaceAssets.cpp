#include "engine/ui/InterfaceAssets.h"

namespace Vaziza::Engine {

namespace {

IPictureSource* s_pictures = nullptr;

// Of a text of size 1.
std::optional<Vector2> SizeOfSprite(std::string_view asset, std::string_view name) {
  auto sprite = s_pictures ? s_pictures->FindSprite(asset, name) : nullptr;
  if (!sprite || sprite->region.height <= 0) return std::nullopt;
  return Vector2{sprite->region.width / sprite->region.height, 1};
}

// The atlas gives colours multiplied by their opacity, shapes take plain ones.
Color32 Plain(Color32 color) {
  if (color.a == 0 || color.a == 255) return color;
  auto divide = [&](int value) { return static_cast<uint8_t>(std::min(255, (value * 255 + color.a / 2) / color.a)); };
  return {divide(color.r), divide(color.g), divide(color.b), color.a};
}

}  // namespace

InterfaceAssets::InterfaceAssets() : _typesetter(_fonts, SizeOfSprite) {}

Ref<InterfaceAssets> InterfaceAssets::Get() {
  static Weak<InterfaceAssets> current;
  auto assets = current.lock();
  if (!assets) current = assets = std::make_shared<InterfaceAssets>();
  return assets;
}

void InterfaceAssets::SetPictureSource(IPictureSource* source) { s_pictures = source; }

Ref<Texture> InterfaceAssets::FindPicture(const std::string& path, Vector2Int pixels) const {
  return s_pictures ? s_pictures->FindPicture(path, pixels) : nullptr;
}

void InterfaceAssets::AddText(InterfaceShapes& shapes, const TextLayout& text, const TextLook& look) {
  _quads.clear();
  _atlas.AppendQuads(text, look, _quads);
  while (_pages.size() < _atlas.PageCount()) {
    _pages.push_back(Texture2D::Create(GlyphAtlas::PageSize, GlyphAtlas::PageSize));
    _pages.back()->SetPremultiplied(true);
  }
  for (auto& quad : _quads) {
    shapes.SetTexture(_pages[quad.page]);
    const Color32 top = Plain(quad.top), bottom = Plain(quad.bottom);
    const Vector2 a = look.origin, min = quad.uv.Min(), max = quad.uv.Max();  // the texture has the page's first row first
    const InterfaceVertex corners[] = {{a + quad.corners[0], min, top},
                                       {a + quad.corners[1], {max.x, min.y}, top},
                                       {a + quad.corners[2], max, bottom},
                                       {a + quad.corners[3], {min.x, max.y}, bottom}};
    shapes.AddTriangles(corners, {{0, 1, 2, 0, 2, 3}});
  }
  for (auto& each : text.sprites) {
    auto sprite = s_pictures ? s_pictures->FindSprite(each.asset, each.name) : nullptr;
    if (!sprite || !sprite->texture) continue;
    shapes.SetTexture(sprite->texture);
    shapes.AddQuad({look.origin.x + each.area.x, look.origin.y + each.area.y, each.area.width, each.area.height},
                   sprite->Uv(), ToColor(each.tint));
  }
  shapes.SetTexture(nullptr);
}

void InterfaceAssets::UploadGlyphs() {
  for (size_t i = 0; i < _pages.size(); ++i) {
    const PixelRect changed = _atlas.TakeChanges(i);
    if (changed.width <= 0 || changed.height <= 0) continue;
    // Whole rows lie in one piece.
    const auto rows = _atlas.PixelsOf(i).subspan(static_cast<size_t>(changed.y) * GlyphAtlas::PageSize,
                                                 static_cast<size_t>(changed.height) * GlyphAtlas::PageSize);
    _pages[i]->Upload({0, changed.y}, {GlyphAtlas::PageSize, changed.height},
                      {reinterpret_cast<const uint8_t*>(rows.data()), rows.size_bytes()});
  }
}

void InterfaceAssets::Trim() {
  if (!_atlas.Trim()) return;
  _pages.clear();
  ++_generation;
}

}  // namespace Vaziza::Engine
