/*
 * Checks how the drawings of a character are rendered, first into an atlas and then into a
 * finished picture. Each test parses small SVGs, lets Art bind them to groups as slots, renders,
 * and looks at single pixels, many of them right at an edge. Rendering an atlas writes each
 * group's place back into atlasRect. Atlases are read as stored top row first, pictures as bottom
 * row first.
 */
#include "native/Fixtures.h"

namespace Vaziza {

using namespace Fixtures;
using namespace CharacterRasterizer;

namespace {

Group At(RectInt rect) {
  Group group{};
  group.rect = rect;
  return group;
}

// The slot points to the drawing, the group and the swaps, so these must outlive the rendering. A
// later change to a group's rect is seen without making the slots anew.
Slot Art(const Svg& svg, const Group& group, std::span<const ColorSwap> swaps = {}) {
  return {svg.document.get(), nullptr, 0, &group, svg.rect, int(swaps.size()), swaps.data()};
}

}  // namespace

TEST(CharacterRasterizer, GroupsGetTheirOwnPlacesInTheAtlas) {
  // Red above blue, in skeleton pixels above the ground.
  Svg body(
      "<svg viewBox='-10 -40 20 40'><path d='M-10-40h20v20h-20z' fill='red'/><path d='M-10-20h20v20h-20z' "
      "fill='blue'/></svg>");
  std::string hat = "<svg viewBox='-5 -50 10 20'><rect x='-5' y='-50' width='10' height='20' fill='red'/></svg>";
  // The last group covers the same area as the second, measured from the opposite corner: 10 - 20
  // = -10 and 0 - 40 = -40. It must still come out upright and with a positive size.
  Group groups[] = {At({-5, -50, 10, 20}), At({-10, -40, 20, 40}), At({10, 0, -20, -40})};
  ColorSwap swap{Red, Green};
  Slot slots[] = {
      Art(body, groups[1]),
      Art(body, groups[2], {&swap, 1}),
      Art(body, groups[0]),
      {nullptr, reinterpret_cast<const uint8_t*>(hat.data()), uint32_t(hat.size()), &groups[0], {}, 0, nullptr},
      {nullptr, nullptr, 0, &groups[0], {}, 0, nullptr}};
  for (int padding : {1, 5}) {
    Loaded atlas(RenderCharacterAtlas(groups, 3, slots, 5, 3, false, padding, false), true);
    ASSERT_TRUE(atlas);
    Color32 top[] = {Red, Red, Green};
    for (int i = 0; i < 3; ++i) {
      auto& place = groups[i].atlasRect;
      EXPECT_EQ((Vector2Int{place.width, place.height}), i == 0 ? (Vector2Int{30, 60}) : (Vector2Int{60, 120}));
      int right = place.x + place.width, bottom = place.y + place.height;
      EXPECT_EQ(atlas.At(place.x, place.y), top[i]);
      EXPECT_EQ(atlas.At(right - 1, bottom - 1), i == 0 ? Red : Blue);
      for (int distance = 1; distance <= padding; ++distance) {
        for (auto [x, y] : {Vector2Int{place.x - distance, place.y},
                            {right - 1 + distance, place.y},
                            {place.x, place.y - distance},
                            {place.x, bottom - 1 + distance}}) {
          // The gap must lie inside the texture even for a group at its edge, or At would read
          // outside the pixels.
          ASSERT_TRUE(x >= 0 && y >= 0 && x < atlas->width && y < atlas->height);
          EXPECT_EQ(atlas.At(x, y).a, 0);
        }
      }
    }
  }
  // Too long for any texture: drawn at half the scale or so.
  groups[1].rect = {-10, -40, 20, 6000};
  Loaded coarser(RenderCharacterAtlas(groups, 3, slots, 5, 1, false, 1, false), true);
  ASSERT_TRUE(coarser);
  EXPECT_LE(coarser->height, 4096);
  EXPECT_EQ(coarser.At(groups[1].atlasRect.x, groups[1].atlasRect.y), Red);
  EXPECT_EQ(RenderCharacterAtlas(groups, 0, slots, 0, 3, false, 1, false), nullptr);
}

TEST(CharacterRasterizer, WhatLiesAboveCoversWhatLiesBelow) {
  // The last shape below runs counter-clockwise, as a hole does.
  Svg skin("<svg viewBox='0 0 10 10'><path d='M2 2v6h6v-6z' fill='red'/></svg>");
  Svg sleeve("<svg viewBox='0 0 10 10'><rect width='10' height='10' fill='blue'/></svg>");
  Group groups[] = {At({0, 0, 10, 10})};
  Slot slots[] = {Art(skin, groups[0]), Art(sleeve, groups[0])};
  Loaded atlas(RenderCharacterAtlas(groups, 1, slots, 2, 1, false, 1, false), true);
  ASSERT_TRUE(atlas);
  // The two squares run in opposite directions; filled as one path, their windings would cancel
  // out here.
  EXPECT_EQ(atlas.At(groups[0].atlasRect.x + 5, groups[0].atlasRect.y + 5), Blue);
}

TEST(CharacterRasterizer, PicturesShowTheGroupsOverBackgroundAndShadow) {
  Svg svg(
      "<svg viewBox='0 0 10 10'><rect width='10' height='5' fill='red'/><rect y='5' width='5' height='5' "
      "fill='blue'/></svg>");
  Group groups[] = {At({0, 0, 10, 5}), At({0, 5, 10, 5})};
  Slot slots[] = {Art(svg, groups[0])};
  Background background{White};
  // Together the groups are 10 x 10, so a height of 20 means scale 2 and a width of 20. That
  // leaves 10 columns free on either side, and the drawing fills columns 10 to 29.
  Options options{groups, 2, slots, 1, &background, nullptr, 40, 20, 3};
  Loaded image = RenderCharacter(&options);
  ASSERT_EQ(image.Size(), (Vector2Int{40, 20}));
  EXPECT_EQ(image.At(10, 0), Red);  // centred
  EXPECT_EQ(image.At(9, 0), White);
  EXPECT_EQ(image.At(29, 9), Red);
  EXPECT_EQ(image.At(10, 19), Blue);
  EXPECT_EQ(image.At(20, 19), White);

  Shadow shadow{2, 3, Black, 1, 0, 0, 1};
  options.shadow = &shadow;
  Loaded sharp = RenderCharacter(&options);
  // Red ends at column 29 and row 9; moved by 2 and 3, its shadow ends at column 31 and row 12.
  EXPECT_EQ(sharp.At(31, 5), Black);
  EXPECT_EQ(sharp.At(32, 5), White);
  EXPECT_EQ(sharp.At(25, 12), Black);
  EXPECT_EQ(sharp.At(25, 13), White);
  EXPECT_EQ(sharp.At(10, 0), Red);
  shadow = {0, 0, Black, 4, 2, 1, 1};
  Loaded soft = RenderCharacter(&options);
  EXPECT_GT(soft.At(33, 5).r, soft.At(30, 5).r);
  EXPECT_LT(soft.At(33, 5).r, 255);
  EXPECT_EQ(soft.At(39, 5).r, soft.At(39, 5).b);
}

}  // namespace Vaziza
