#pragma once
#include "engine/graphics/InterfaceRenderer.h"
#include "engine/graphics/Sprite.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/Typesetter.h"
#include "engine/ui/DrawingShare.h"

namespace Vaziza::Engine {

// Where the sprites are that texts name. Without a source they are left out.
class ISpriteSource {
 public:
  virtual ~ISpriteSource() = default;
  virtual Ref<const Sprite> FindSprite(std::string_view asset, std::string_view name) = 0;  // no asset: an emoji
};

// A picture that a style names.
struct InterfacePicture {
  Ref<Texture> texture;  // none if the file cannot be read
  Vector2 size;          // in units, where nothing says how large it is to be
  bool isVector = false;  // keeps its proportions
};

// What all panels share. It lives as long as one of them.
class InterfaceAssets {
 public:
  InterfaceAssets();
  static Ref<InterfaceAssets> Get();
  static void SetSpriteSource(ISpriteSource* source);

  Typesetter& Text() { return _typesetter; }
  FontLibrary& Fonts() { return _fonts; }
  void SetLanguage(std::string code);  // of what texts are shown from now on
  // A file by its path. Vector art is drawn anew for other sizes.
  const InterfacePicture& FindPicture(const std::string& path, Vector2Int pixels);
  static void ForgetStrangers();  // who have gone: pictures that are shown nowhere, and the room that their texts took
  // Of all panels on the display, or of all that are drawn into textures: whatever fills a board leaves buttons alone.
  DrawingShare& ShareOfStrangers(bool isOnDisplay) { return isOnDisplay ? _strangersOnDisplay : _strangersInTextures; }

  // Adds a text whose box begins at `look.origin`, a whole number of pixels from where the shapes will be drawn.
  void AddText(InterfaceShapes& shapes, const TextLayout& text, const TextLook& look);
  void UploadGlyphs();  // that were added since the last time: before they are drawn
  void Trim();          // between frames
  int GlyphGeneration() const { return _generation; }  // shapes with text of an older one are worthless

 private:
  void ForgetUnusedPictures();

  FontLibrary _fonts;
  Typesetter _typesetter;
  GlyphAtlas _atlas;
  std::vector<GlyphQuad> _quads;
  std::vector<Ref<Texture2D>> _pages;
  int _generation = 0;
  std::map<std::tuple<std::string, int, int>, InterfacePicture> _pictures;  // by path and, for vector art, pixels
  int _newPixels = 0;  // in pictures since those were last looked through
  DrawingShare _strangersOnDisplay{0}, _strangersInTextures{16.0 * 2048 * 2048};
};

}  // namespace Vaziza::Engine
