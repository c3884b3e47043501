#pragma once
#include <cstddef>
#include <cstdint>

#include "base/Color.h"
#include "base/EnumNames.h"
#include "base/RectInt.h"

// Archives, pictures, vector art, the rasteriser of avatars, and right-to-left text, behind a C interface.
//
// Texts are UTF-8 and end with a zero. What comes from outside may be anything: data that cannot be read, or that asks
// for more than the limits allow, gives null. Every result belongs to the library and goes back through the function
// named beside it, which takes null, too. All functions may be called from several threads at once.
//
// Rows. Pictures arrive as textures store them, the bottom row first. The one exception is the atlas of an avatar,
// whose first row is the top one: its meshes count v from the top of the art.
namespace Vaziza {

// ---- Archives: single entries of a zip file; "*.txt" is the first one whose name ends so

struct NativeZip;
struct NativeZipEntry {
  const uint8_t* contents;
  int64_t length;
};

// ---- Pictures

struct NativeImageData {
  int32_t width, height;
  int32_t offsetX, offsetY;  // where the picture stands in its canvas; all pictures made here fill theirs
  int32_t bytesPerPixel;     // 4: red, green, blue and opacity, not premultiplied
  int32_t frameCount;
  const int32_t* frameDurations;  // in milliseconds, one for each frame; null for a still picture
  const uint8_t* rgba;            // the frames, one after another
};

// How a picture is scaled to the largest size wanted. It keeps its proportions.
enum class ImageResizeMode : int32_t {
  None,              // not at all: neither size nor crop area count
  ScaleToFit,        // it lies within the size and touches two of its sides
  ScaleToFitHeight,  // it has the height; its width may exceed the size
  ScaleToFitWidth,   // it has the width; its height may exceed the size
  ScaleToFill,       // it covers the size
};
ENUM_NAMES(ImageResizeMode, None, ScaleToFit, ScaleToFitHeight, ScaleToFitWidth, ScaleToFill)

// Which part remains of a scaled picture that exceeds the size: all of it, or what the size holds of the part named.
enum class ImageCropArea : int32_t {
  Full, Center, Top, Bottom, Left, Right, TopLeft, TopRight, BottomLeft, BottomRight,
};
ENUM_NAMES(ImageCropArea, Full, Center, Top, Bottom, Left, Right, TopLeft, TopRight, BottomLeft, BottomRight)

enum class ImageEncoding : int32_t { WebP };

#pragma pack(push, 1)  // the fields of some records follow each other without a gap
struct EncodedImage {
  uint32_t size;
  const uint8_t* data;
  ImageEncoding encoding;
};
#pragma pack(pop)

class GifReader;

// ---- Vector art

struct SvgDocument;

// Art painted in the colour `from` is drawn in `to`. Colours match as they are written in the art, opacities of shapes,
// groups and gradient stops apart; those then act on the new colour, too.
struct ColorSwap {
  Color32 from, to;
};

#pragma pack(push, 1)
struct SvgLayer {
  float pivotX, pivotY;  // 0..1 from the top left: this point of the art lies at this point of the picture
  const SvgDocument* svg;
  int32_t swapCount;
  const ColorSwap* swaps;
};
#pragma pack(pop)

// ---- Avatars

namespace CharacterRasterizer {

// What lies on one slot of a skeleton. Rectangles count in skeleton pixels, y down.
struct Group {
  int32_t skeletonIndex, slotIndex;  // the caller's own, like cullRect
  RectInt rect;
  Rect cullRect;
  int32_t offsetX, offsetY;  // always 0
  RectInt atlasRect;         // written by RenderCharacterAtlas: where rect lies in the atlas
};

// One piece of art, either parsed or as the text of an SVG document. Its coordinates are skeleton pixels.
struct Slot {
  const SvgDocument* svg;
  const uint8_t* data;
  uint32_t dataSize;
  const Group* group;
  RectInt rect;  // the caller's own
  int32_t colorSwapCount;
  const ColorSwap* colorSwaps;
};

struct Background {
  Color32 color;
};

// The silhouette in one colour, blurred and drawn behind the character. All lengths are pixels of the picture.
struct Shadow {
  float offsetX, offsetY;  // right and down
  Color32 color;
  int32_t blurDownSample;  // it is blurred at a size smaller by this factor
  int32_t blurIterations;
  uint32_t blurRadius;  // in pixels of that smaller size
  float scale;          // about the centre of the picture
};

struct Options {
  const Group* groups;
  int32_t groupCount;
  const Slot* slots;  // back to front
  int32_t slotCount;
  const Background* background;
  const Shadow* shadow;  // or null
  int32_t imageWidth, imageHeight;
  int32_t resolution;  // the quality that the art was loaded for; vector art is drawn as fine as the picture is
};

}  // namespace CharacterRasterizer

extern "C" {

// Reading its directory takes longer than reading a small entry: an archive stays open for all that is read from it, by
// one thread at a time. Bytes must stay where they are as long.
NativeZip* ZipArchiveOpen(const char* path);
NativeZip* ZipArchiveOpenBinary(const uint8_t* archive, size_t length);
void ZipArchiveClose(NativeZip* archive);
NativeZipEntry* ZipArchiveLoadEntry(NativeZip* archive, const char* entryPath, uint64_t mostBytes = 512 << 20);
void ZipArchiveFreeEntry(NativeZipEntry* entry);

// Reads PNG, JPEG, WebP and GIF files; photos stand upright, as the camera noted. A maximum below 1 is none. Moving
// pictures come with all their frames and are never enlarged; with too many pixels in all they come as their first one,
// and with too many in that not at all.
NativeImageData* ImageLoadSized(const uint8_t* file, size_t length, int32_t maxWidth, int32_t maxHeight,
                                ImageResizeMode resizeMode, ImageCropArea cropArea, bool allowUpscale);
// What that would take: the pixels of a frame, before or after it is scaled. Reads no more than the head of the file; 0
// if it is no picture.
int64_t ImageCountPixels(const uint8_t* file, size_t length, int32_t maxWidth, int32_t maxHeight,
                         ImageResizeMode resizeMode, ImageCropArea cropArea, bool allowUpscale);
void ImageFree(NativeImageData* image);

// For textures, four bytes a pixel. The first draws the picture at half its size, odd lengths rounded down but never to
// 0: each pixel is the mean of four.
void ImageHalve(const uint8_t* rgba, int32_t width, int32_t height, uint8_t* half);
void ImagePremultiply(uint8_t* rgba, size_t length);

// Encodes any picture that ImageLoadSized reads, made smaller if one of its sides exceeds the maximum.
EncodedImage* EncodeImage(const uint8_t* file, size_t length, int32_t maxSize, ImageEncoding encoding);
void EncodeFree(EncodedImage* image);

// Plays a GIF file, which must stay in place meanwhile: each call composes the next frame, after the last one the first
// again. Frames are as large as the canvas and carry their duration.
GifReader* GifOpen(const uint8_t* file, size_t length);
NativeImageData* GifNextFrame(GifReader* gif);  // freed by ImageFree
void GifClose(GifReader* gif);

// The same for a single frame, composed from the first one on. The count is 0 for what is no GIF file.
int32_t GetGifFrameCount(const uint8_t* file, size_t length);
NativeImageData* DecodeGifFrame(const uint8_t* file, size_t length, int32_t index);  // freed by ImageFree

// Parses an SVG document. It never changes afterwards: any number of threads may draw it, each with its own colours.
//
// A document has a page, its view box, and paints inside it only; the rectangle is the page. Legacy documents share one
// large page with others and may paint outside it: theirs is the smallest rectangle around what they paint. Either way
// one unit of the document is one unit of the rectangle.
SvgDocument* SvgLoad(const char* text, RectInt* rect, int32_t* estimatedSizeInBytes, bool legacy);
void SvgFree(SvgDocument* svg);

// Draws layers over each other. `scale` is pixels per unit; below 1 it is the largest at which every layer fits into
// the picture. `padding` pixels on all sides of the picture don't count as room for art.
NativeImageData* RasterizeSVG(const SvgLayer* layers, int32_t layerCount, int32_t width, int32_t height,
                              int32_t padding, int32_t scale);  // freed by ImageFree

// Draws each group into its own place in one atlas, with at least `padding` free pixels around it. `scale` is pixels
// per skeleton pixel; an atlas that would exceed 4096 pixels is drawn smaller. `packed` changes nothing: groups always
// lie close.
NativeImageData* RenderCharacterAtlas(CharacterRasterizer::Group* groups, int32_t groupCount,
                                      const CharacterRasterizer::Slot* slots, int32_t slotCount, int32_t scale,
                                      bool premultiplied, int32_t padding, bool packed);  // freed by ImageFree

// Draws one picture that shows the union of the groups' rectangles, centred and as large as it fits. Where the picture
// has other proportions, it shows what lies around them, too.
NativeImageData* RenderCharacter(const CharacterRasterizer::Options* options);  // freed by ImageFree

// Whether a text holds Arabic or Hebrew letters and is to be treated as right-to-left.
bool IsArabicOrHebrew(const char* text);

// Turns a text into what a renderer must draw from left to right: Arabic letters in their joined forms, each line in
// display order, words and numbers that are written left to right readable within it. Nothing is left to be turned
// round. Lines keep their order; a rich-text tag encloses the same characters as before.
int32_t ShapeArabicLength(const char* text);  // bytes that the result needs with its zero; negative if there is none
int32_t ShapeArabic(const char* text, char* output, int32_t outputSize);  // 0 when done

}  // extern "C"

}  // namespace Vaziza
