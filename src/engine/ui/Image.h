#pragma once
#include "engine/graphics/Sprite.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

VAZIZA_ENUM(ScaleMode, StretchToFill, ScaleAndCrop, ScaleToFit)

// Draws a texture or a sprite, one at a time, and is as large as it where nothing else says how large it is.
class Image : public VisualElement {
  ELEMENT(Image)

 public:
  static constexpr std::string_view UssClassName = "image-element";

  Image();

  // Setting another source drops the one that is there. None in place of a source resets Uv too.
  const Ref<Texture>& GetTexture() const { return _texture; }
  void SetTexture(Ref<Texture> texture);
  const Ref<const Sprite>& GetSprite() const { return _sprite; }
  void SetSprite(Ref<const Sprite> sprite);

  // The part of the source that is drawn: in its pixels from the top left, or from 0 to 1 from the bottom left.
  Rect SourceRect() const;
  void SetSourceRect(const Rect& rect);
  const Rect& Uv() const { return _uv; }
  void SetUv(const Rect& uv);
  const Color& TintColor() const { return _tintColor; }
  void SetTintColor(const Color& color);
  ScaleMode Scaling() const { return _scaling; }
  void SetScaling(ScaleMode mode);

 protected:
  void Paint(InterfaceShapes& shapes) override;
  Vector2 MeasureContent(float width) override;

 private:
  Vector2 SourceSize() const;  // in pixels
  void SourceChanged();

  Ref<Texture> _texture;
  Ref<const Sprite> _sprite;
  Rect _uv{0, 0, 1, 1};
  Color _tintColor = Color::White();
  ScaleMode _scaling = ScaleMode::ScaleToFit;
};

}  // namespace Vaziza::Engine
