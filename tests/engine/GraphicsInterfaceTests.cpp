/*
 * Draws shapes through the interface renderer into a display of 20 x 20 pixels and checks the
 * pixels read back. The fixture clears the display to black and begins the renderer at two pixels
 * per unit, so shapes are given in units with y down while expectations count pixels. Show turns
 * rows of the green channel into text, and tests that need other colours read the picture
 * themselves. A clip holds from PushClip to its PopClip, so the order of these calls decides what
 * is cut.
 */
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/InterfaceRenderer.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, White{1, 1, 1, 1};

// A panel of 10 x 10 units with two pixels each.
class GraphicsInterface : public testing::Test {
 protected:
  GraphicsInterface() {
    device.Clear(Color::Black());
    renderer.Begin(2);
  }

  Ref<InterfaceMesh> Box(const Rect& rect, Color color, float radius = 0) {
    InterfaceShapes shapes;
    shapes.AddBox(rect, CornerRadii::All(radius), color);
    return InterfaceMesh::Create(shapes);
  }
  // How much green there is, row by row from the top: ' ' none, '#' all, else a digit for the tenths.
  std::string Show(int fromTop, int rows = 1) {
    auto picture = device.ReadPixels();
    std::string text;
    for (int y = fromTop; y < fromTop + rows; ++y) {
      if (y > fromTop) text += '\n';
      for (int x = 0; x < picture.width; ++x) {
        // Pictures have their bottom row first, so row 0 from the top is row 19 of the picture.
        int green = picture.At(x, picture.height - 1 - y).g;
        // Rounds to tenths: 128 gives (1280 + 127) / 255 = 5. The cap keeps 254, which would give
        // 10, to a single character.
        text += green == 0 ? ' ' : green == 255 ? '#' : static_cast<char>('0' + std::min((green * 10 + 127) / 255, 9));
      }
    }
    return text;
  }

  // The device refers to the window and the renderer needs a device, so this order also destroys
  // them safely in reverse.
  ManualWindow window{{20, 20}};
  GraphicsDevice device{window};
  InterfaceRenderer renderer;
};

}  // namespace

TEST_F(GraphicsInterface, CoversPixelsByTheirShare) {
  renderer.Draw(*Box({1, 0, 3, 1}, Green));       // whole pixels: hard edges
  // In pixels the box spans 2.5 to 8.5: half of pixel 2, all of 3 to 7, half of 8.
  renderer.Draw(*Box({1.25f, 2, 3, 1}, Green));   // half a pixel to the right
  renderer.Draw(*Box({1, 4, 3, 0.25f}, Green));   // half a pixel high, in the middle of two
  renderer.Draw(*Box({1, 6.125f, 3, 0.25f}, Green));
  EXPECT_EQ(Show(0, 3), "  ######            \n  ######            \n                    ");
  EXPECT_EQ(Show(4), "  5#####5           ");
  EXPECT_EQ(Show(8), "  555555            ");
  EXPECT_EQ(Show(12), "  555555            ");
}

TEST_F(GraphicsInterface, DrawsOneMeshAnywhere) {
  auto mesh = Box({0, 0, 1, 1}, White);
  renderer.Draw(*mesh, Transform2D::Translate({1, 0}), Green);
  renderer.Draw(*mesh, Transform2D::Translate({8, 0}) * Transform2D::Scale({-1, 1}), Green.WithAlpha(0.5f));
  // The turn takes x towards y, which points down, so the box lands on units 1 to 2 across and 4
  // to 5 down, pixel rows 8 and 9. Turned the other way it would fill rows 6 and 7.
  renderer.Draw(*mesh, Transform2D::Translate({2, 4}) * Transform2D::Rotate(90), Green);
  EXPECT_EQ(Show(0), "  ##          55    ");
  EXPECT_EQ(Show(7, 4), "                    \n  ##                \n  ##                \n                    ");
}

TEST_F(GraphicsInterface, ShowsPicturesUprightAndSharp) {
  auto texture = Texture2D::Create(2, 2);
  texture->Upload(std::array<uint8_t, 16>{255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255});
  InterfaceShapes shapes;
  shapes.SetTexture(texture);
  shapes.AddBox({0, 0, 1, 1}, {}, White);                      // a texel per pixel
  // Texture coordinates start at 1 and run back by 1, so the left pixel shows the right texel.
  shapes.AddQuad({2, 0, 1, 1}, {1, 0, -1, 1}, White);          // mirrored
  shapes.SetTexture(nullptr);
  shapes.AddQuad({4, 0, 1, 1}, {}, Red);
  renderer.Draw(*InterfaceMesh::Create(shapes));
  auto picture = device.ReadPixels();
  auto at = [&](int x, int fromTop) { return ToColor(picture.At(x, 19 - fromTop)); };
  EXPECT_EQ(at(0, 1), Red);
  EXPECT_EQ(at(1, 1), Green);
  EXPECT_EQ(at(0, 0), Blue);
  EXPECT_EQ(at(1, 0), White);
  EXPECT_EQ(at(4, 1), Green);
  EXPECT_EQ(at(5, 1), Red);
  EXPECT_EQ(at(8, 0), Red);
}

TEST_F(GraphicsInterface, DrawsBordersWithWidthsOfTheirOwn) {
  InterfaceShapes shapes;
  // The widths go left, top, right, bottom: 2 pixels, 1 pixel, none, and half a pixel, which shows
  // as the row of fives.
  shapes.AddBorder({1, 1, 5, 4}, {}, {1, 0.5f, 0, 0.25f}, Sides<Color>::All(Green));
  renderer.Draw(*InterfaceMesh::Create(shapes));
  EXPECT_EQ(Show(1, 10),
            "                    \n"
            "  ##########        \n"
            "  ##                \n"
            "  ##                \n"
            "  ##                \n"
            "  ##                \n"
            "  ##                \n"
            "  ##                \n"
            "  ##55555555        \n"
            "                    ");
}

TEST_F(GraphicsInterface, ClipsWithinClips) {
  auto all = Box({0, 0, 10, 10}, Green);
  renderer.PushClip({1, 1, 8, 2});
  // Moved to units 5 to 13 across and 0 to 2 down; what it shares with the first clip is pixels 10
  // to 17 of rows 2 and 3.
  renderer.PushClip({4, 0, 8, 2}, Transform2D::Translate({1, 0}));
  renderer.Draw(*all);
  renderer.PopClip();
  renderer.PopClip();
  EXPECT_EQ(Show(1, 4), "                    \n          ########  \n          ########  \n                    ");

  // A circle cuts corners; a box turned by 45 degrees within it leaves a rhombus.
  device.Clear(Color::Black());
  renderer.PushClip({0, 0, 10, 10}, {}, CornerRadii::All(20));
  renderer.Draw(*all);
  EXPECT_EQ(Show(0).substr(0, 6), "      ");
  EXPECT_EQ(Show(9), "9##################9");
  device.Clear(Color::Black());
  // The circle still holds here. Half the diagonal is 2.83 units or 5.66 pixels, so the rhombus
  // just touches row 4 and misses row 3.
  renderer.PushClip({-2, -2, 4, 4}, Transform2D::Translate({5, 5}) * Transform2D::Rotate(45));
  renderer.Draw(*all);
  renderer.PopClip();
  renderer.PopClip();
  EXPECT_EQ(Show(4).substr(0, 9), "         ");
  EXPECT_EQ(Show(10), "    29########92    ");
  EXPECT_EQ(Show(3), "                    ");
}

TEST_F(GraphicsInterface, LeavesNoClipToOthers) {
  renderer.PushClip({0, 0, 1, 1});
  renderer.Draw(*Box({0, 0, 10, 10}, Red));
  Material material("Surface");
  material.SetMainColor(Green);
  // The clip is still pushed, yet a fill by the device must reach the bottom row, far outside it.
  device.Fill(material);
  EXPECT_EQ(Show(19), "####################");
}

TEST_F(GraphicsInterface, RehearsesUnseen) {
  device.Clear(Green.WithAlpha(0.5f));
  const auto before = device.ReadPixels();
  device.Present();
  // Steps return true while there is something to rehearse, and must change neither the pixels nor
  // the mark that the display was drawn.
  for (int step = 0; step < 16; ++step) ASSERT_TRUE(renderer.Rehearse(step));
  EXPECT_FALSE(device.IsDisplayDrawn());
  EXPECT_EQ(device.ReadPixels().pixels, before.pixels);
  EXPECT_FALSE(renderer.Rehearse(1000));
}

}  // namespace Vaziza::Engine
