/*
 * Measures and paints a picture that comes from either a texture or a sprite. The part to be drawn
 * is kept as a fraction of the source, and pixel rectangles are converted from and to it with the
 * size of the current source. Painting turns that part and the scale mode into a place on the
 * element and a region of the texture.
 */
#include "engine/ui/Image.h"

#include "engine/ui/ElementShapes.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(Image, VisualElement, {"tint-color", &Image::SetTintColor}, {"scale-mode", &Image::SetScaling})

Image::Image() {
  AddToClassList(UssClassName);
  SetMeasured(true);
}

void Image::SetTexture(Ref<Texture> texture) {
  if (texture == _texture) return;
  _texture = std::move(texture);
  _sprite = nullptr;
  SourceChanged();
}

void Image::SetSprite(Ref<const Sprite> sprite) {
  if (sprite == _sprite) return;
  _sprite = std::move(sprite);
  _texture = nullptr;
  SourceChanged();
}

void Image::SourceChanged() {
  if (!_texture && !_sprite) _uv = {0, 0, 1, 1};
  MarkMeasureDirty();
}

Vector2 Image::SourceSize() const {
  if (_sprite) return {_sprite->region.width, _sprite->region.height};
  return _texture ? Vector2{static_cast<float>(_texture->Width()), static_cast<float>(_texture->Height())} : Vector2{};
}

Rect Image::SourceRect() const {
  const Vector2 size = SourceSize();
  // Pixels count from the top and fractions from the bottom, so y is flipped: of a source 100
  // high, y 0 and height 0.25 give the rows from 75 to 100.
  return {_uv.x * size.x, (1 - _uv.Max().y) * size.y, _uv.width * size.x, _uv.height * size.y};
}

void Image::SetSourceRect(const Rect& rect) {
  const Vector2 size = SourceSize();
  // Pixels mean nothing without a source, so it has to be set before this is called.
  if (size.x <= 0 || size.y <= 0) return;
  SetUv({rect.x / size.x, 1 - rect.Max().y / size.y, rect.width / size.x, rect.height / size.y});
}

void Image::SetUv(const Rect& uv) {
  if (uv == _uv) return;
  _uv = uv;
  MarkMeasureDirty();
}

void Image::SetTintColor(const Color& color) {
  if (color == _tintColor) return;
  _tintColor = color;
  MarkDirtyRepaint();
}

void Image::SetScaling(ScaleMode mode) {
  if (std::exchange(_scaling, mode) != mode) MarkDirtyRepaint();
}

Vector2 Image::MeasureContent(float width) {
  const Rect source = SourceRect();
  // Only ever shrinks, keeping the proportions: 200 by 100 becomes 50 by 25 at width 50. An
  // infinite width leaves the size as it is.
  if (!(source.width > width)) return source.Size();
  return {width, source.height * width / source.width};
}

void Image::Paint(InterfaceShapes& shapes) {
  const Rect area = ContentRect(), source = SourceRect();
  auto texture = _sprite ? _sprite->texture : _texture;
  if (!texture || area.IsEmpty() || source.IsEmpty()) return;
  Rect part = _uv, place = area;
  const float across = area.width / source.width, down = area.height / source.height;
  if (_scaling == ScaleMode::ScaleToFit) {
    // The smaller scale lets all of it fit: 200 by 100 in an area of 100 by 100 is scaled by 0.5
    // and leaves 50 free in height.
    const Vector2 size = source.Size() * std::min(across, down);
    const bool standsBelow = ResolvedStyle().Box().backgroundY.keyword == BackgroundPositionKeyword::Bottom;
    const float top = standsBelow ? area.Max().y - size.y : area.Center().y - size.y / 2;
    place = {area.Center().x - size.x / 2, top, size.x, size.y};
  } else if (_scaling == ScaleMode::ScaleAndCrop) {
    // The larger scale fills the area, and the part shrinks around its center instead: in the same
    // example half the width is seen and all of the height.
    const float most = std::max(across, down);
    const Vector2 seen{_uv.width * across / most, _uv.height * down / most};
    part = {_uv.Center().x - seen.x / 2, _uv.Center().y - seen.y / 2, seen.x, seen.y};
  }
  // So far the part is relative to the sprite; the texture needs it within the sprite's own
  // region.
  if (_sprite) {
    const Rect whole = _sprite->Uv();
    part = {whole.x + part.x * whole.width, whole.y + part.y * whole.height, part.width * whole.width,
            part.height * whole.height};
  }
  shapes.SetTexture(texture);
  AddPicture(shapes, {area, RadiiWithin(ResolvedStyle().Box(), Layout().Size(), area), area}, place, part, _tintColor,
             true);
  shapes.SetTexture(nullptr);
}

}  // namespace Vaziza::Engine
