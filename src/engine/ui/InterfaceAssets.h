#pragma once
#include "engine/graphics/InterfaceRenderer.h"
#include "engine/graphics/Sprite.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/Typesetter.h"

namespace Vaziza::Engine {

// Where the pictures are that styles and texts name. Without a source they are left out.
class IPictureSource {
 public:
  virtual ~IPictureSource() = default;
  // A file, by its path below the repository. Vector art is drawn for that many pixels.
  virtual Ref<Texture> FindPicture(const std::string& path, Vector2Int pixels) = 0;
  virtual Ref<const Sprite> FindSprite(std::string_view asset, std::string_view name) = 0;  // no asset: an emoji
};

// What all panels share. It lives as long as one of them.
class InterfaceAssets {
 public:
  InterfaceAssets();
  static Ref<InterfaceAssets> Get();
  static void SetPictureSource(IPictureSource* source);

  Typesetter& Text() { return _typesetter; }
  FontLibrary& Fonts() { return _fonts; }
  Ref<Texture> FindPicture(const std::string& path, Vector2Int pixels) const;

  // Adds a text whose box begins at `look.origin`, a whole number of pixels from where the shapes will be drawn.
  void AddText(InterfaceShapes& shapes, const TextLayout& text, const TextLook& look);
  void UploadGlyphs();  // that were added since the last time: before they are drawn
  void Trim();          // between frames
  int GlyphGeneration() const { return _generation; }  // shapes with text of an older one are worthless

 private:
  FontLibrary _fonts;
  Typesetter _typesetter;
  GlyphAtlas _atlas;
  std::vector<GlyphQuad> _quads;
  std::vector<Ref<Texture2D>> _pages;
  int _generation = 0;
};

}  // namespace Vaziza::Engine
