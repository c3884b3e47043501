/*
 * Draws panels of 200 x 100 units into a window of the same size and compares single pixels, read
 * back from the device, with expected colours. The fixture adds window and device to the panel of
 * its base; a test changes styles, draws, looks, and draws again. One helper element counts how
 * often it is measured and painted, another wastes time while painting. Tests with marked elements
 * check that the time, area, letters and memory spent on strangers stay bounded, and they run a
 * frame loop where a new share has to begin.
 */
#include "base/Usage.h"
#include "engine/FrameLoop.h"
#include "engine/PanelTest.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/InterfaceRenderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/TextField.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1};

class PanelDrawing : public PanelTest {
 protected:
  // Layout has to come first, as drawing works on what the update left. Clearing to black makes
  // whatever the panel leaves out read as "000000", and half transparent colours read as half
  // their value.
  Picture Draw() {
    panel->Update();
    device.Clear(Color::Black());
    panel->Draw();
    return device.ReadPixels();
  }
  // From the top left.
  static std::string At(const Picture& picture, int x, int y) {
    // Rows of a picture count from the bottom, so with a height of 100 the row 5 from the top is
    // row 94. The first six digits are the colour; alpha is dropped.
    return ToHex(picture.At(x, picture.height - 1 - y)).substr(0, 6);
  }

  // The device is built from the window, so the window has to be declared first.
  ManualWindow window{{200, 100}};
  GraphicsDevice device{window};
};

// Its triangle fills the upper left half of its 20 x 20 units, so tests look at points near that
// corner.
class Counting : public VisualElement {
 public:
  int painted = 0, measured = 0;
  Counting() { SetMeasured(true); }

 protected:
  void Paint(InterfaceShapes& shapes) override {
    ++painted;
    shapes.AddTriangles({{{{0, 0}, {}, {0, 0, 255}}, {{20, 0}, {}, {0, 0, 255}}, {{0, 20}, {}, {0, 0, 255}}}},
                        {{0, 1, 2}});
  }
  Vector2 MeasureContent(float) override {
    ++measured;
    return {20, 20};
  }
};

class Slow : public VisualElement {
 protected:
  void Paint(InterfaceShapes& shapes) override {
    // Works for a tenth of a second before it adds its shape, so five of these cost about half a
    // second.
    for (const double end = SecondsWorked() + 0.1; SecondsWorked() < end;) {}
    shapes.AddQuad({0, 0, 10, 10}, {}, Green);
  }
};

}  // namespace

// Both boxes hold the same five slow elements, stacked at 10 units each, but only one box is
// marked. Row 5 shows the first element and row 45 the fifth: the marked box runs out of time
// before its fifth, while the other is painted to its end in the same frame.
TEST_F(PanelDrawing, GivesStrangersAShareOfEachFrame) {
  FrameLoop loop;
  auto theirs = AddBox(root, "theirs", {0, 0, 100, 50}), ours = AddBox(root, "ours", {100, 0, 100, 50});
  theirs->SetMark(this);
  for (auto* box : {&theirs, &ours}) {
    for (int i = 0; i < 5; ++i) {
      auto slow = Make<Slow>();
      slow->Style().SetHeight(10);
      (*box)->Add(slow);
    }
  }
  auto picture = Draw();
  EXPECT_EQ(At(picture, 5, 5), "00FF00");
  EXPECT_EQ(At(picture, 5, 45), "000000");
  EXPECT_EQ(At(picture, 105, 45), "00FF00");
  EXPECT_TRUE(panel->IsDirty());
  // A new frame brings a new share. What was painted before is kept, so this one is enough for the
  // rest.
  loop.RunFrame();
  EXPECT_EQ(At(Draw(), 5, 45), "00FF00");
  EXPECT_FALSE(panel->IsDirty());

  loop.RunFrame();
  // Here area is what runs out: 100 veils of 200 x 100 make 2,000,000 pixels to blend, though the
  // result is hardly visible. The red box comes after them and must be left out, while the
  // unmarked box still appears.
  for (int i = 0; i < 100; ++i) AddBox(*theirs, "veil", {0, 0, 200, 100})->Style().SetBackgroundColor(Red.WithAlpha(0.01f));
  AddBox(*theirs, "last", {0, 0, 10, 10})->Style().SetBackgroundColor(Red);
  picture = Draw();
  EXPECT_NE(At(picture, 5, 5), "FF0000");
  EXPECT_EQ(At(picture, 105, 45), "00FF00");
}

// The renderer paints each of them.
TEST_F(PanelDrawing, LettersOfStrangersCountAlsoWhereTheyLieOnEachOther) {
  // The first text wraps at 200 units, so most of its 500 letters lie below the panel and leave
  // enough of the share for the red box that follows.
  FrameLoop loop;
  root.SetMark(this);
  auto text = Make<TextElement>();
  text->Style().SetPosition(Position::Absolute);
  text->Style().SetWidth(200);
  text->Style().SetFontSize(50);
  text->Style().SetColor(Color{1, 1, 1, 1});
  text->Style().SetWhiteSpace(WhiteSpace::Normal);
  text->SetText(std::string(500, 'M'));
  root.Add(text);
  AddBox(root, "last", {0, 0, 10, 10})->Style().SetBackgroundColor(Red);
  EXPECT_EQ(At(Draw(), 5, 5), "FF0000");

  loop.RunFrame();
  text->Style().SetWhiteSpace(WhiteSpace::NoWrap);
  // Spacing of minus one letter's width cancels the advance, so all 5,000 letters land on one
  // spot. Their bounds are tiny, yet the cost is that of each letter, and the red box gets
  // nothing.
  text->Style().SetLetterSpacing(-text->MeasureText("M", 1'000).x);
  text->SetText(std::string(5'000, 'M'));
  EXPECT_NE(At(Draw(), 5, 5), "FF0000");
}

// The board and the button carry the same mark, but the board draws into a texture of its own. Its
// slow elements use up what there is for it, and the button on the display must be drawn in the
// same frame all the same.
TEST_F(PanelDrawing, WhatFillsABoardLeavesTheDisplayAlone) {
  FrameLoop loop;
  auto settings = std::make_shared<PanelSettings>();
  settings->targetTexture = RenderTexture::Create(64, 64);
  auto board = Panel::Create(settings);
  board->VisualTree()->SetMark(this);
  for (int i = 0; i < 4; ++i) {
    auto slow = Make<Slow>();
    slow->Style().SetHeight(10);
    board->VisualTree()->Add(slow);
  }
  board->Update();
  board->Draw();
  EXPECT_TRUE(board->IsDirty()) << "something is left for the next frame";
  auto button = AddBox(root, "button", {0, 0, 10, 10});
  button->SetMark(this);
  button->Style().SetBackgroundColor(Red);
  EXPECT_EQ(At(Draw(), 5, 5), "FF0000");
}

// Six letters in 150 sizes fill the room kept for letters. A text that finds none stays unseen,
// without failing, and has to appear by itself once room is given back.
TEST_F(PanelDrawing, TextsForWhichThereWasNoRoomComeLater) {
  FrameLoop loop;
  root.SetMark(this);
  auto add = [&](std::string words) {
    auto text = Make<TextElement>();
    text->Style().SetPosition(Position::Absolute);
    text->Style().SetColor(Color{1, 1, 1, 1});
    text->SetText(std::move(words));
    root.Add(text);
    return text;
  };
  auto many = add("abcdef");
  for (int size = 100; size < 250; ++size) {
    // Each size gets its own frame, so that the share of a single frame is not what stops the
    // letters.
    loop.RunFrame();
    many->Style().SetFontSize(float(size));
    Draw();
  }
  many->RemoveFromHierarchy();
  auto last = add("MMM");
  last->Style().SetFontSize(40);
  auto isSeen = [&] {
    // The text is white on black, so one bright red channel anywhere means that a letter was
    // drawn.
    return std::ranges::any_of(Draw().pixels, [](Color32 pixel) { return pixel.r > 200; });
  };
  EXPECT_FALSE(isSeen());
  // Nothing is changed on the text between the two looks; trimming alone must bring it back.
  for (int i = 0; i < 200; ++i) InterfaceAssets::Get()->Trim();
  EXPECT_TRUE(isSeen());
}

TEST_F(PanelDrawing, WhatOneTypesForStrangersTakesNoMoreRoomThanTheirTexts) {
  FrameLoop loop;
  auto field = Make<TextField>();
  field->SetMark(this);
  field->Style().SetFontSize(250);
  std::string letters;
  // Writes each code as two bytes of UTF-8, which holds for 0x80 to 0x7FF. The first, 0xC0,
  // becomes 0xC3 0x80. The loop yields 1,136 different characters, so hardly any letter can be
  // shared.
  for (int code = 0xC0; code < 0x530; ++code) letters += {char(0xC0 | code >> 6), char(0x80 | (code & 63))};
  field->SetValue(letters);
  root.Add(field);
  panel->Update();
  field->Focus();
  panel->Update();
  // Taken after layout and focus, so that the limit of 120 MiB applies to drawing alone.
  const size_t before = MemoryTaken();
  Draw();
  EXPECT_LT(MemoryTaken(), before + (120 << 20));
  // Takes the focus from the field before the test ends.
  panel->Focus().Focus(nullptr);
}

// Each would be as large as the panel.
TEST_F(PanelDrawing, StrangersFadeFewSubtreesAsAWhole) {
  FrameLoop loop;
  root.SetMark(this);
  // The two parts of a box overlap, so fading them one by one would look different from fading the
  // box as a whole, which needs a layer. At four bytes a pixel, 2,000 layers of 200 x 100 would
  // take 160,000,000 bytes, more than the 104,857,600 allowed below.
  for (int i = 0; i < 2'000; ++i) {
    auto box = AddBox(root, "box", {0, 0, 200, 100});
    box->Style().SetOpacity(0.5f);
    for (int left : {0, 20}) AddBox(*box, "part", {float(left), 0, 200, 100})->Style().SetBackgroundColor(Red.WithAlpha(0.01f));
  }
  panel->Update();
  const size_t before = MemoryTaken();
  Draw();
  EXPECT_LT(MemoryTaken(), before + (100 << 20));
}

TEST_F(PanelDrawing, WhatIsHiddenIsDrawnOnceItIsShown) {
  auto page = Make<VisualElement>();
  auto element = Make<Counting>();
  page->Style().SetDisplay(DisplayStyle::None);
  page->Add(element);
  root.Add(page);
  Draw();
  // A change inside a hidden page must not ask for a new picture, but must not be lost either:
  // once the page is shown, the triangle appears at 50. Hiding it again makes the panel dirty, as
  // the old picture has to go.
  element->Style().SetTranslate(Translate{50, 0});
  panel->Update();
  EXPECT_FALSE(panel->IsDirty());
  page->Style().SetDisplay(DisplayStyle::Flex);
  panel->Update();
  EXPECT_TRUE(panel->IsDirty());
  EXPECT_EQ(At(Draw(), 52, 2), "0000FF");
  page->Style().SetDisplay(DisplayStyle::None);
  panel->Update();
  EXPECT_TRUE(panel->IsDirty());
}

TEST_F(PanelDrawing, MovingAndFadingCostNoNewMesh) {
  auto element = Make<Counting>();
  // Without this the element would be stretched over the width of the panel. At 20 x 20 its
  // middle, about which it turns, is at (60, 20.4) after the move.
  element->Style().SetAlignSelf(Align::FlexStart);
  root.Add(element);
  EXPECT_EQ(At(Draw(), 2, 2), "0000FF");
  EXPECT_FALSE(panel->IsDirty());
  const int measured = element->measured;
  element->Style().SetTranslate(Translate{50, 10.4f});
  EXPECT_TRUE(panel->IsDirty());
  EXPECT_EQ(At(Draw(), 52, 12), "0000FF");
  element->Style().SetOpacity(0.5f);
  element->Style().SetRotate(Rotate{{45}});
  // Turned by 45 degrees, the right angle points up, with its tip near y = 6 and the long side at
  // 20.4, so (60, 15) is inside. Half of 255 gives 80 in hexadecimal.
  EXPECT_EQ(At(Draw(), 60, 15), "000080");
  EXPECT_EQ(element->painted, 2) << "once more for being turned";
  // Going from straight to turned costs one painting, going from one angle to another costs none.
  element->Style().SetRotate(Rotate{{50}});
  Draw();
  EXPECT_EQ(element->painted, 2);
  EXPECT_EQ(element->measured, measured);
  // Asking for a repaint brings a new mesh, but no new measuring, as the size does not depend on
  // it.
  element->MarkDirtyRepaint();
  Draw();
  EXPECT_EQ(element->painted, 3);
  EXPECT_EQ(element->measured, measured);
}

TEST_F(PanelDrawing, FadesSubtreesAsAWhole) {
  auto box = AddBox(root, "box", {0, 0, 40, 40}), inner = AddBox(*box, "inner", {0, 0, 20, 20});
  box->Style().SetBackgroundColor(Red);
  inner->Style().SetBackgroundColor(Green);
  // Faded one by one, the red would shine through the green and give 408000. As a whole, the green
  // first covers the red and the result is then halved.
  box->Style().SetOpacity(0.5f);
  auto picture = Draw();
  EXPECT_EQ(At(picture, 5, 5), "008000") << "nothing of what lies behind it";
  EXPECT_EQ(At(picture, 30, 30), "800000");
  inner->Style().SetOpacity(0);
  EXPECT_EQ(At(Draw(), 5, 5), "800000");
}

TEST_F(PanelDrawing, Clips) {
  // The inner box reaches beyond the outer one on all sides. Column 5 is left of the outer box,
  // column 12 in its border, which lies outside the clipped content, and (48, 48) beyond the arc
  // of radius 20 around (30, 30).
  auto box = AddBox(root, "box", {10, 10, 40, 40}), inner = AddBox(*box, "inner", {-10, -10, 100, 100});
  inner->Style().SetBackgroundColor(Green);
  box->Style().SetOverflow(Overflow::Hidden);
  box->Style().SetBorderLeftWidth(4);
  box->Style().SetBorderLeftColor(Red);
  box->Style().SetBorderBottomRightRadius(20);
  auto picture = Draw();
  EXPECT_EQ(At(picture, 5, 20), "000000");
  EXPECT_EQ(At(picture, 12, 20), "FF0000");
  EXPECT_EQ(At(picture, 20, 20), "00FF00");
  EXPECT_EQ(At(picture, 48, 48), "000000");
  box->SetClippingDisabled(true);
  EXPECT_EQ(At(Draw(), 5, 20), "00FF00");
}

TEST_F(PanelDrawing, CutsTextThatIsLongerThanItsElement) {
  auto label = Make<Label>("IIIIIIIIIIIIIIIIIIIIIIII");
  label->Style().SetWidth(40);
  label->Style().SetColor(Green);
  label->Style().SetWhiteSpace(WhiteSpace::NoWrap);
  root.Add(label);
  auto isSeen = [](const Picture& picture, int from, int to) {
    for (int x = from; x < to; ++x) {
      if (At(picture, x, 9) != "000000") return true;
    }
    return false;
  };
  // Without clipping the letters run on past the width of 40. This shows that the text is long
  // enough for the second half of the test to mean something.
  EXPECT_TRUE(isSeen(Draw(), 45, 80));
  label->Style().SetOverflow(Overflow::Hidden);
  const auto picture = Draw();
  EXPECT_TRUE(isSeen(picture, 20, 40));
  EXPECT_FALSE(isSeen(picture, 41, 200));
}

TEST_F(PanelDrawing, LettersAreWholeWhereALineEndsEarly) {
  auto label = Make<Label>("gggggggggggggggggggggggg");
  auto& style = label->Style();
  style.SetWidth(60);
  style.SetHeight(14);  // tight, as in a list
  style.SetColor(Green);
  style.SetWhiteSpace(WhiteSpace::NoWrap);
  style.SetOverflow(Overflow::Hidden);
  style.SetTextOverflow(TextOverflow::Ellipsis);
  root.Add(label);
  const auto picture = Draw();
  int below = 0;
  // Row 16 is below the 14 units of the label. The tails of the letters must still show there,
  // although the overflow is hidden: the line is shortened in width, not cut in height.
  for (int x = 0; x < 60; ++x) below += At(picture, x, 16) != "000000";
  EXPECT_GT(below, 0);
}

TEST_F(PanelDrawing, NeighboursMeetOnWholePixels) {
  for (int i = 0; i < 7; ++i) {
    // Edges fall on fractions such as 10.3 and 20.6. If two neighbours each covered part of a
    // pixel there, black would show between them, so both have to round to the same pixel.
    auto stripe = AddBox(root, "stripe", {static_cast<float>(i) * 10.3f, 0, 10.3f, 50});
    stripe->Style().SetBackgroundColor(Green);
  }
  for (float moved : {0.0f, 0.5f, 3.3f}) {
    root.Style().SetTranslate(Translate{moved, 0});
    auto picture = Draw();
    // The seven stripes end at 72.1, and the largest shift is 3.3, so columns 4 to 71 are covered
    // in every round.
    for (int x = 4; x < 72; ++x) ASSERT_EQ(At(picture, x, 5), "00FF00") << x << " at " << moved;
  }
}

TEST_F(PanelDrawing, PlacesBackgroundPictures) {
  // Two by two pixels: red, green above; blue, white below.
  auto texture = Texture2D::Create(2, 2);
  // Rows go from bottom to top: blue and white first, then red and green.
  const uint8_t pixels[] = {0, 0, 255, 255, 255, 255, 255, 255, 255, 0, 0, 255, 0, 255, 0, 255};
  texture->Upload(pixels);
  // Keeps the four colours sharp, so that each point looked at has exactly one of them.
  texture->SetFilter(TextureFilter::Point);
  auto box = AddBox(root, "box", {0, 0, 40, 40});
  box->Style().SetBackgroundImage(Background{texture, {}, {}});
  auto look = [&] {
    auto picture = Draw();
    return fmt::format("{} {} {} {}", At(picture, 2, 2), At(picture, 38, 2), At(picture, 2, 38), At(picture, 21, 21));
  };
  EXPECT_EQ(look(), "FF0000 00FF00 0000FF FFFFFF");
  // A single picture of 20 x 20 lies in the middle, from 10 to 30. Only (21, 21) hits it, in its
  // white quarter.
  box->Style().SetBackgroundSize(BackgroundSize(20, 20));
  EXPECT_EQ(look(), "000000 000000 000000 FFFFFF");
  box->Style().SetBackgroundPositionX(BackgroundPosition{BackgroundPositionKeyword::Left, 0});
  box->Style().SetBackgroundPositionY(BackgroundPosition{BackgroundPositionKeyword::Top, 0});
  EXPECT_EQ(look(), "FF0000 000000 000000 000000");
  // Tiles repeat every 20 units: (38, 2) is (18, 2) of its tile, hence green, and (21, 21) is (1,
  // 1), hence red.
  box->Style().SetBackgroundRepeat(BackgroundRepeat{Repeat::Repeat, Repeat::Repeat});
  EXPECT_EQ(look(), "FF0000 00FF00 0000FF FF0000");
  // Slices replace size and repetition. The left column and top row of one pixel become 10 units
  // wide, and the rest stretches over the other 30, so (21, 21) is white again.
  box->Style().SetSliceLeft(1);
  box->Style().SetSliceTop(1);
  box->Style().SetSliceScale(10);
  EXPECT_EQ(look(), "FF0000 00FF00 0000FF FFFFFF");
  // The tint multiplies: red and white keep their red at half strength, green and blue have none
  // and turn black.
  box->Style().SetBackgroundImageTintColor(Color{1, 0, 0, 0.5f});
  EXPECT_EQ(look(), "800000 000000 000000 800000");
}

TEST_F(PanelDrawing, RoundCornersCutPicturesOfAnySize) {
  auto texture = Texture2D::Create(3, 2);
  // Three by two pixels of four bytes make 24, all of them opaque white.
  texture->Upload(std::vector<uint8_t>(24, 255));
  auto box = AddBox(root, "box", {10, 10, 40, 40});
  for (auto set : {&InlineStyle::SetBorderTopLeftRadius, &InlineStyle::SetBorderTopRightRadius,
                   &InlineStyle::SetBorderBottomLeftRadius, &InlineStyle::SetBorderBottomRightRadius}) {
    (box->Style().*set)(Length(20));
  }
  box->Style().SetBackgroundImage(Background{texture, {}, {}});
  // Sizes that fill the box, miss it by a hair, exceed it or stay inside it. The corners have to
  // be cut in each case.
  const BackgroundSize sizes[] = {{Length::Percent(100), Length::Percent(100)}, BackgroundSizeType::Cover,
                                  {39.999f, 39.999f}, {100, 100}, {36, 36}};
  for (float border : {0.0f, 2.0f}) {
    for (auto set : {&InlineStyle::SetBorderLeftWidth, &InlineStyle::SetBorderTopWidth,
                     &InlineStyle::SetBorderRightWidth, &InlineStyle::SetBorderBottomWidth}) {
      (box->Style().*set)(border);
    }
    for (auto& size : sizes) {
      box->Style().SetBackgroundSize(size);
      auto picture = Draw();
      // With a radius of 20 the box is a circle around (30, 30). The middle of pixel (14, 14) is
      // 21.9 away, outside; that of (18, 18) is 16.3 away, inside even a border of 2.
      EXPECT_EQ(At(picture, 14, 14) + At(picture, 45, 45), "000000000000") << border << " " << ToString(size);
      EXPECT_EQ(At(picture, 30, 14) + At(picture, 18, 18), "FFFFFFFFFFFF") << border << " " << ToString(size);
    }
  }
}

TEST_F(PanelDrawing, NothingShinesOutsideABorder) {
  auto box = AddBox(root, "box", {10, 10, 40, 40});
  box->Style().SetBackgroundColor(Green);
  for (auto set : {&InlineStyle::SetBorderTopLeftRadius, &InlineStyle::SetBorderTopRightRadius,
                   &InlineStyle::SetBorderBottomLeftRadius, &InlineStyle::SetBorderBottomRightRadius}) {
    (box->Style().*set)(Length(20));
  }
  for (auto set : {&InlineStyle::SetBorderLeftColor, &InlineStyle::SetBorderTopColor, &InlineStyle::SetBorderRightColor,
                   &InlineStyle::SetBorderBottomColor}) {
    (box->Style().*set)(Red);
  }
  for (float width : {1.0f, 3.0f}) {
    for (auto set : {&InlineStyle::SetBorderLeftWidth, &InlineStyle::SetBorderTopWidth,
                     &InlineStyle::SetBorderRightWidth, &InlineStyle::SetBorderBottomWidth}) {
      (box->Style().*set)(width);
    }
    auto picture = Draw();
    int edge = 0;
    for (int y = 0; y < picture.height; ++y) {
      for (int x = 0; x < picture.width; ++x) {
        // The circle's middle is 30 from the top, which is 70 in rows counted from the bottom.
        // Half a pixel is added to measure from pixel middles.
        const Vector2 fromMiddle{static_cast<float>(x) + 0.5f - 30, static_cast<float>(y) + 0.5f - 70};
        const float inside = 20 - Vaziza::Length(fromMiddle);
        auto pixel = picture.At(x, y);
        // Outside the circle no green of the ground may show, not even blended. Within the border,
        // red and green together must cover at least half, so that no dark ring appears between
        // them.
        if (inside < 0.01f) ASSERT_EQ(pixel.g, 0) << x << ", " << y;
        else if (inside < width) ASSERT_GE(pixel.r + pixel.g, 128) << x << ", " << y << ": no gap before the ground";
        edge += pixel.r > 0 && pixel.r < 255;
      }
    }
    EXPECT_GT(edge, 50) << "its edges are smooth";
  }
}

TEST_F(PanelDrawing, Images) {
  auto texture = Texture2D::Create(2, 1);
  const uint8_t pixels[] = {255, 0, 0, 255, 0, 255, 0, 255};
  texture->Upload(pixels);
  texture->SetFilter(TextureFilter::Point);
  auto image = Make<Image>();
  root.Add(image);
  image->Style().SetWidth(40);
  image->Style().SetHeight(40);
  image->SetTexture(texture);
  auto picture = Draw();
  // By default the picture keeps its shape: 2 x 1 becomes 40 x 20 and fills rows 10 to 30, so row
  // 2 stays black.
  EXPECT_EQ(At(picture, 5, 2) + At(picture, 5, 20) + At(picture, 35, 20), "000000FF000000FF00");
  // Cropping scales it to 80 x 40 and shows the middle, so both colours remain, 20 units each.
  image->SetScaling(ScaleMode::ScaleAndCrop);
  picture = Draw();
  EXPECT_EQ(At(picture, 5, 2) + At(picture, 35, 20), "FF000000FF00");
  image->Style().SetBorderTopLeftRadius(20);
  EXPECT_EQ(At(Draw(), 2, 2), "000000");
  image->Style().SetBorderTopLeftRadius(0);
  // The rectangle is in pixels of the texture: the second of two gives 0.5 in texture coordinates.
  image->SetSourceRect({1, 0, 1, 1});
  EXPECT_EQ(image->Uv(), (Rect{0.5f, 0, 0.5f, 1}));
  EXPECT_EQ(At(Draw(), 5, 2), "00FF00");
  image->SetSprite(nullptr);  // is none already
  EXPECT_EQ(image->GetTexture(), texture);
  // Sprite and texture exclude each other. The part chosen before stays until a sprite is really
  // taken away, which resets it to the whole.
  image->SetSprite(std::make_shared<Sprite>(Sprite::Whole(texture)));
  EXPECT_EQ(image->GetTexture(), nullptr);
  EXPECT_EQ(image->Uv().x, 0.5f);
  image->SetSprite(nullptr);
  EXPECT_EQ(image->Uv(), (Rect{0, 0, 1, 1}));
}

TEST_F(PanelDrawing, DrawsIntoTextures) {
  auto settings = std::make_shared<PanelSettings>();
  settings->targetTexture = RenderTexture::Create(64, 32);
  settings->scaleMode = PanelSettings::ScaleMode::ScreenSize;
  // The texture has twice this size, so the panel lays out 32 x 16 units at two pixels each.
  settings->referenceResolution = {32, 16};
  settings->clearColor = true;
  auto other = Panel::Create(settings);
  other->VisualTree()->Style().SetBackgroundColor(Color{0, 0, 1, 0.5f});
  other->Update();
  other->Draw();
  EXPECT_EQ(other->VisualTree()->Layout(), (Rect{0, 0, 32, 16}));
  auto image = Make<Image>();
  image->SetTexture(settings->targetTexture);
  root.Add(image);
  // The blue at half strength must be weakened just once on its way through the texture; twice
  // would give 000040.
  EXPECT_EQ(At(Draw(), 100, 5), "000080");
  EXPECT_EQ(image->Layout().height, 32);
}

TEST_F(PanelDrawing, LiesOverWhatOthersDrawIntoItsTexture) {
  auto settings = std::make_shared<PanelSettings>();
  settings->targetTexture = RenderTexture::Create(64, 32);
  auto other = Panel::Create(settings);
  other->Update();
  for (int frame = 0; frame < 3; ++frame) {
    {
      // The inner block ends the scope before the panel draws, so the device no longer aims at the
      // texture by then.
      const TargetScope target(settings->targetTexture);
      GraphicsDevice::Current().Clear(Red);
    }
    // The panel itself has not changed, but others painted over its picture, so it has to draw
    // again in each frame.
    EXPECT_TRUE(other->IsDirty()) << frame;
    other->Draw();
    EXPECT_FALSE(other->IsDirty()) << frame;
  }
}

}  // namespace Vaziza::Engine
