/*
 * Draws small SVG texts and compares page rectangles and single pixels with expected ones. A text
 * becomes an Svg fixture, whose document is lent to an SvgLayer, and RasterizeSVG turns one or
 * more layers into an image that At reads from the top left. The layer holds bare pointers, so
 * document and swaps have to live until the drawing returns. Where the content is broken or
 * excessive, the tests ask whether a document comes out at all, and whether drawing it ends.
 */
#include "native/Fixtures.h"

namespace Vaziza {

using namespace Fixtures;

namespace {

// Puts one document on the page with its pivot at the corner and no border. At the default scale
// of 1 a unit of the SVG is a pixel. The swaps are taken by value, so the pointer in the layer
// stays good for the whole call.
Loaded Draw(const Svg& svg, int width, int height, std::vector<ColorSwap> swaps = {}, int scale = 1) {
  SvgLayer layer{0, 0, svg.document.get(), int(swaps.size()), swaps.data()};
  return RasterizeSVG(&layer, 1, width, height, 0, scale);
}

// The colour in the middle of a page of 20 x 20.
Color32 Middle(const std::string& content, std::vector<ColorSwap> swaps = {}) {
  Svg svg("<svg viewBox='0 0 20 20'>" + content + "</svg>");
  // A text that fails to load yields 1, 2, 3, 4, which no case expects, so the comparison fails
  // and prints the content instead of a null document being drawn.
  return svg.document ? Draw(svg, 20, 20, std::move(swaps)).At(10, 10) : Color32{1, 2, 3, 4};
}

}  // namespace

TEST(Svg, ReportsItsPageOrWhatItPaints) {
  // Starts with the bracket that closes the svg tag, so each document below can put its own
  // attributes before it. The rectangle paints y 10.5 to 20.5, the line with its stroke 28 to 32,
  // and the big rectangle nothing.
  std::string content =
      "><rect x='-5' y='10.5' width='20' height='10'/><line x1='0' x2='9' y1='30' y2='30' stroke='red' "
      "stroke-width='4'/><rect width='500' height='500' fill='none'/></svg>";
  // A viewBox wins over width and height, and its 50.5 is rounded up to 51.
  Svg page("<svg width='9' height='9' viewBox='-10 0 40 50.5'" + content),
      sized("<svg width='40px' height='50'" + content);
  // With the legacy flag the viewBox is passed over and the painted bounds count, as they do when
  // no size is given: x from -5 to 15 and y from 10.5 to 32, rounded outwards to -5, 10, 20, 22.
  Svg legacy("<svg viewBox='0 0 400 400'" + content, true), endless("<svg" + content);
  EXPECT_EQ(page.rect, (RectInt{-10, 0, 40, 51}));
  EXPECT_EQ(sized.rect, (RectInt{0, 0, 40, 50}));
  EXPECT_EQ(legacy.rect, (RectInt{-5, 10, 20, 22}));
  EXPECT_EQ(endless.rect, legacy.rect);
  // The image starts at the rectangle's corner, so pixel 0, 5 shows the point -5, 15, which the
  // viewBox would have left out.
  EXPECT_EQ(Draw(legacy, 20, 22).At(0, 5), Black);  // outside the page
  EXPECT_EQ(Draw(sized, 40, 50).At(0, 15), Black);

  Svg empty("<svg/>", true);
  EXPECT_EQ(empty.rect, RectInt());
  EXPECT_GT(empty.size, 0);
  // A document that paints nothing still loads, with an empty rectangle; one without a complete
  // svg element does not.
  for (auto text : {"", "<svg", "<html/>", "plain"}) EXPECT_FALSE(Svg(text).document) << text;
}

// Each content is judged by the pixel at 10, 10 alone, so its shapes are laid out to cover or miss
// that one. Transforms apply from right to left: the square of 9 is moved to 1 to 10, then turned
// about 10, 10 to cover 10 to 19. In the other order it would land on 12 to 21 and miss.
TEST(Svg, PaintsWhatDrawingProgramsWrite) {
  struct {
    const char* content;
    // Colours are not multiplied by their alpha. In the group at half opacity red first covers
    // blue and the result is then halved, giving 255, 0, 0, 128; halving each shape by itself
    // would let blue shine through.
    Color32 color;
  } cases[] = {
      {"<rect width='20' height='20'/>", Black},
      {"<style>.a,.b{fill:#0F0}.c{stroke:red}</style><rect class='c b' width='20' height='20'/>", Green},
      {"<style>.a{fill:red}</style><rect class='a' style='fill: blue' width='20' height='20'/>", Blue},
      {"<g fill='red'><g><path d='M0,0H20V20H0z'/></g></g>", Red},
      {"<g color='lime'><circle cx='10' cy='10' r='5' fill='currentColor'/></g>", Green},
      {"<path fill='blue' d='m0 0h20v20h-20zm5 5v10h10v-10z'/>", {0, 0, 0, 0}},  // turns the other way: a hole
      {"<path fill='blue' d='m0 0h20v20h-20zm5 5h10v10h-10z'/>", Blue},
      {"<path fill='blue' fill-rule='evenodd' d='m0 0h20v20h-20zm5 5h10v10h-10z'/>", {0, 0, 0, 0}},
      {"<path fill='red' d='M5 10a5 5 0 1010 0 5 5 0 10-10 0'/>", Red},  // flags without blanks
      {"<path fill='none' stroke='red' stroke-width='3' d='M0 0Q0 10 10 10T20 20'/>", Red},
      {"<rect fill='red' width='1' height='1' transform='translate(8 8) scale(4)'/>", Red},
      {"<rect fill='red' width='9' height='9' transform='rotate(180 10 10)translate(1,1)'/>", Red},
      {"<defs><rect id='r' x='-5' width='20' height='20'/></defs><use xlink:href='#r' x='9' fill='red'/>", Red},
      {"<clipPath id='c'><rect width='8' height='20'/></clipPath><rect clip-path='url(#c)' width='20' height='20'/>",
       {0, 0, 0, 0}},
      {"<mask id='m'><rect width='20' height='20' fill='#fff'/><circle cx='10' cy='10' r='4'/></mask>"
       "<g mask='url(#m)'><rect width='20' height='20'/></g>",
       {0, 0, 0, 0}},
      {"<g opacity='.5'><rect fill='blue' width='20' height='20'/><rect fill='red' width='20' height='20'/></g>",
       {255, 0, 0, 128}},
      {"<linearGradient id='g'><stop offset='50%' stop-color='red'/><stop offset='.5' "
       "stop-color='blue'/></linearGradient>"
       "<rect fill='url(#g)' x='-5' width='20' height='20'/>",
       Blue},
      {"<rect fill='url(#missing) red' width='20' height='20'/>", Red},
      {"<rect width='20' height='20' display='none'/><text>x</text>", {0, 0, 0, 0}},
      {"<rect fill='rgb(100%, 0, 0)' width='100%' height='100%'/>", Red},
  };
  for (auto& [content, color] : cases) EXPECT_EQ(Middle(content), color) << content;
}

TEST(Svg, SwapsColoursAsTheyAreWritten) {
  // The pairs form a chain on purpose of the check: red has to end as green and not run on to
  // blue, so each colour is swapped once.
  std::vector<ColorSwap> swaps{{Red, Green}, {Green, Blue}, {White, {0, 0, 0, 0}}};
  EXPECT_EQ(Middle("<rect fill='red' width='20' height='20'/>", swaps), Green);
  // A swap needs the exact colour; one step of blue is enough to miss it.
  EXPECT_EQ(Middle("<rect fill='#FF0001' width='20' height='20'/>", swaps), (Color32{255, 0, 1, 255}));
  // The opacity of the shape is kept and applied to the new colour.
  EXPECT_EQ(Middle("<rect fill='red' fill-opacity='.5' width='20' height='20'/>", swaps), (Color32{0, 255, 0, 128}));
  EXPECT_EQ(Middle("<rect fill='white' width='20' height='20'/>", swaps).a, 0);
  EXPECT_EQ(Middle("<linearGradient id='g'><stop stop-color='red'/></linearGradient>"
                   "<rect fill='url(#g)' width='20' height='20'/>",
                   swaps),
            Green);
  // White is swapped for transparent, yet this mask still lets the rectangle through, so colours
  // inside a mask keep their written value.
  EXPECT_EQ(Middle("<mask id='m'><rect width='20' height='20' fill='white'/></mask>"
                   "<rect mask='url(#m)' fill='red' width='20' height='20'/>",
                   swaps),
            Green);
}

TEST(Svg, LayersMeetAtTheirPivots) {
  Svg wide("<svg viewBox='0 0 8 4'><rect width='8' height='4' fill='red'/></svg>");
  Svg small("<svg viewBox='100 100 2 2'><rect x='100' y='100' width='2' height='1' fill='blue'/></svg>");
  SvgLayer layers[] = {{0.5f, 0.5f, wide.document.get(), 0, nullptr}, {0.5f, 0.5f, small.document.get(), 0, nullptr}};
  // A border of 2 leaves 16 of the 20 pixels, and the widest layer has 8 units, so a scale of -1
  // fits them at 2 pixels a unit. The wide layer covers x 2 to 18 and y 6 to 14, the small one 8
  // to 12 both ways.
  Loaded fitted = RasterizeSVG(layers, 2, 20, 20, 2, -1);  // twice as large
  EXPECT_EQ(fitted.At(2, 6), Red);
  EXPECT_EQ(fitted.At(17, 13), Red);
  EXPECT_EQ(fitted.At(10, 5).a, 0);
  EXPECT_EQ(fitted.At(1, 10).a, 0);
  EXPECT_EQ(fitted.At(8, 8), Blue);
  EXPECT_EQ(fitted.At(8, 10), Red);
  EXPECT_EQ(fitted->rgba[(11 * 20 + 8) * 4 + 2], 255);  // counted from the bottom, blue is the row above the middle

  // A pivot names a point of the layer and the same point of the page inside its border. At 1, 1
  // the small layer's far corner meets 19, 19, so it covers 17 to 19, while the wide one stays
  // centred on 10, 10.
  layers[1].pivotX = layers[1].pivotY = 1;
  Loaded fixed = RasterizeSVG(layers, 2, 20, 20, 1, 1);
  EXPECT_EQ(fixed.At(6, 8), Red);
  EXPECT_EQ(fixed.At(5, 8).a, 0);
  EXPECT_EQ(fixed.At(18, 17), Blue);
  // A size too large or of zero gives null, not an empty image.
  EXPECT_EQ(RasterizeSVG(layers, 2, 1 << 20, 1 << 20, 0, 1), nullptr);
  EXPECT_EQ(RasterizeSVG(layers, 2, 0, 10, 0, 1), nullptr);
}

// A texture filter would mix black into the edge otherwise.
TEST(Svg, TransparentPixelsBesideArtTakeItsColour) {
  Loaded image = Draw(Svg("<svg viewBox='0 0 9 9'><rect width='4' height='9' fill='red'/></svg>"), 9, 9);
  // Column 4 is the first one beside the art and takes its red at alpha 0; column 5 is one further
  // away and stays zero.
  EXPECT_EQ(image.At(4, 4), (Color32{255, 0, 0, 0}));
  EXPECT_EQ(image.At(5, 4), (Color32{0, 0, 0, 0}));
}

TEST(Svg, HostileDocumentsEndSoon) {
  std::string doubling = "<svg><g id='a0'><rect width='1' height='1'/></g>", deep = "<svg>", translucent = "<svg>";
  for (int i = 1; i < 40; ++i) {
    // Each group uses the one before it twice, so the last, a39, would paint 2 to the power of 39
    // rectangles from a text of a few kilobytes.
    doubling += fmt::format("<g id='a{}'><use href='#a{}'/><use href='#a{}'/></g>", i, i - 1, i - 1);
  }
  for (int i = 0; i < 100'000; ++i) deep += "<g>";
  for (int i = 0; i < 30; ++i) translucent += "<g opacity='.9'>";
  for (int i = 0; i < 100'000; ++i) deep += "</g>";
  for (int i = 0; i < 30; ++i) translucent += "</g>";
  // These are refused while loading, so no drawing is tried.
  for (auto& text : {doubling, deep, translucent}) EXPECT_FALSE(Svg(text + "</svg>").document);
  // References that lead back to themselves are refused too, whether by use or by clip-path.
  EXPECT_FALSE(Svg("<svg><g id='a'><use href='#a'/></g></svg>").document);
  EXPECT_FALSE(Svg("<svg><clipPath id='a' clip-path='url(#a)'/><rect clip-path='url(#a)' width='1' height='1'/></svg>")
                   .document);

  // Extreme numbers do not spoil a document: it loads, the drawing ends, and the blue square
  // written after them still appears.
  for (auto content :
       {"<rect width='1e300' height='1e300' stroke='red' stroke-width='1e300'/>",
        "<path d='M0 0L9 0 9 9' stroke='red' stroke-width='1e9' stroke-linejoin='round' transform='scale(1e9)'/>",
        "<path d='M-1e9-1e9L1e9 1e9 1e9-1e9' stroke='red' stroke-dasharray='1e-9'/>",
        "<rect width='9' height='9' transform='scale(1e9)scale(1e9)scale(1e9)'/>",
        "<rect width='9' height='9' transform='scale(0)'/>", "<path d='M nan inf L 1e999 5' stroke='red'/>",
        "<rect width='9' height='9' stroke='red' stroke-dasharray='-1 0' stroke-miterlimit='-9'/>"}) {
    for (bool legacy : {false, true}) {
      Svg svg(fmt::format("<svg viewBox='0 0 20 20'>{}<rect x='15' width='5' height='5' fill='blue'/></svg>", content),
              legacy);
      ASSERT_TRUE(svg.document) << content;
      SvgLayer layer{0, 0, svg.document.get(), 0, nullptr};
      Loaded image = RasterizeSVG(&layer, 1, 20, 20, 0, -1);
      // In legacy mode the page follows the painted bounds, so the blue square has no fixed place
      // there, and it is enough that drawing returns.
      if (!legacy) EXPECT_EQ(image.At(18, 2), Blue) << content;
    }
  }
}

}  // namespace Vaziza
