/*
 * Checks the way from marked-up text to pixels: tags and escapes are read, the text is shaped with
 * fonts that cover it, broken into lines within a box, and turned into quads on the pages of an
 * atlas. Apart from the test of broken files, the tests share one font library. Many boxes get
 * their width by measuring a sample with the same setter, so that results do not hang on the
 * metrics of a font. Positions are bytes in the text as shown, without its tags.
 */
#include "engine/EngineLog.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/TextBreaks.h"
#include "engine/text/Typesetter.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

FontLibrary& Fonts() {
  static FontLibrary fonts;
  return fonts;
}

// Knows the sprites of the asset Clock, whatever their names. For other assets it gives nullopt,
// and their tags are then shown as plain text.
struct Setter : Typesetter {
  Setter() : Typesetter(Fonts(), [](std::string_view asset, std::string_view) {
    return asset == "Clock" ? std::optional(Vector2{1, 1}) : std::nullopt;
  }) {}
};

using Lines = std::vector<std::string>;
// Takes each line as it is stored, with the spaces at its end but without its line break; the
// order on the screen may be another.
std::vector<std::string> LinesOf(const TextLayout& layout) {
  std::vector<std::string> lines;
  for (const auto& line : layout.lines) lines.emplace_back(layout.Text().substr(line.begin, line.end - line.begin));
  return lines;
}

TextFormat Style(auto change) {
  TextFormat style;
  change(style);
  return style;
}

}  // namespace

TEST(TextRich, ShowsTextWithoutItsTags) {
  // A tag that is understood vanishes; one with a bad value or an unknown name stays readable. An
  // end tag of a known kind vanishes even where its start was refused, as for the link without a
  // value. A sprite named by code points turns into that emoji, but 0041 is a letter and its tag
  // stays. An escaped less-than sign opens no tag, and the two halves of a surrogate pair join
  // into one character.
  struct {
    const char *source, *shown;
  } cases[] = {
      {"<b>a</b><I>b</I>", "ab"},
      {"a < b > c <x>d</x> <b", "a < b > c <x>d</x> <b"},
      {"<color=#fff>a<color=red>b<size=-1>c<size=inf>d</color>", "a<color=red>b<size=-1>c<size=inf>d"},
      {"<#FF0000>a</color><#12>b", "a<#12>b"},
      {"<link>a</link><link=>b</link>", "<link>ab"},
      {"<sprite name=\"1F44D-1F3FD\"><sprite name=\"2764\">", "👍🏽❤️"},
      {"<sprite=\"Clock\" name=\"badge\" tint=1>", "\uFFFC"},
      {"<sprite name=\"0041\"><sprite=\"None\" name=\"badge\">", "<sprite name=\"0041\"><sprite=\"None\" name=\"badge\">"},
      {"<gradient=\"None\">a", "<gradient=\"None\">a"},
      {"\\u003Cb>a\\n\\ud83d\\ude00\\U0001F600\\x\\", "<b>a\n😀😀\\x\\"},
      {"", ""},
  };
  Setter setter;
  auto style = Style([](auto& s) { s.escapeSequences = true; });
  for (const auto& c : cases) EXPECT_EQ(setter.LayOut(c.source, style).Text(), c.shown);
  style.richText = style.escapeSequences = false;
  EXPECT_EQ(setter.LayOut("<b>\\n</b>", style).Text(), "<b>\\n</b>");
}

TEST(TextRich, ACharacterHasSoManyMarksAtMost) {
  std::string marks;
  for (int i = 0; i < 40'000; ++i) marks += "\u0301";
  Setter setter;
  // Fewer than 40 glyphs are left of 40'000 marks, yet the text keeps them all: two bytes for
  // each, and e and b, make 80'002.
  auto shaped = ShapeText({.text = "e" + marks + "b", .spans = {{}}}, {}, Fonts());  // else it takes half a minute
  EXPECT_EQ(shaped->clusters.size(), 3u);
  EXPECT_LT(shaped->glyphs.size(), 40u);
  EXPECT_EQ(setter.LayOut("e" + marks + "b", {}).Text().size(), 80'002u);
}

TEST(TextRich, EndsEachKindOfTagForItself) {
  Setter setter;
  // An end tag closes the innermost open tag of its own kind. The first end of a color leaves the
  // size at 30, so b is black but still large; the next one brings back the outer color, so d is
  // green; then the size ends, and e has 16 again.
  auto layout = setter.LayOut(
      "<color=#FF0000><size=30>a</color>b<color=#00FF00><#0000FF>c</color>d</size></color>e<alpha=#80>f", {});
  ASSERT_EQ(layout.glyphs.size(), 6u);
  std::string colors;
  for (const auto& glyph : layout.glyphs) colors += fmt::format("{}:{} ", ToHex(glyph.top), glyph.size);
  EXPECT_EQ(colors, "FF0000FF:30 000000FF:30 0000FFFF:30 00FF00FF:30 000000FF:16 00000080:16 ");
}

TEST(TextRich, TakesLinearTimeOnHostileTexts) {
  auto repeat = [](std::string_view piece) {
    std::string text;
    while (text.size() < 100'000) text += piece;
    return text;
  };
  Setter setter;
  const auto start = std::clock();  // of this process: others may keep the machine busy
  for (auto piece : {"<", "<b>", "<b>x", "<link=", "<sprite name=\"", "<size=9>a b", " ", "<#FFFFFF>", "e\u0301", "ا a"}) {
    // The last character closes what was left open up to 100'000 bytes before. A search for it
    // that began anew at each opening would read the text over and over.
    auto text = repeat(piece) + ">";
    setter.LayOut(text, {}, {100, 100});
    setter.MeasureText(text, Style([](auto& s) { s.order = TextOrder::Logical; }), 0);
  }
  EXPECT_LT(std::clock() - start, 30 * CLOCKS_PER_SEC);  // far more if it were quadratic
}

TEST(TextLayout, MeasuresLines) {
  Setter setter;
  float line = setter.MeasureText("", {}).y;
  EXPECT_GT(line, 16);
  // The last break opens an empty fifth line.
  EXPECT_FLOAT_EQ(setter.MeasureText("A\nA\nA\nA\n", {}).y, 5 * line);
  EXPECT_FLOAT_EQ(setter.MeasureText("A 中 ع 👍", {}).y, line);  // whatever fonts it takes
  EXPECT_FLOAT_EQ(setter.MeasureText("<line-height=40px>a\n\n<size=30>b", {}).y, 120);
  EXPECT_FLOAT_EQ(setter.MeasureText("a\nb", Style([](auto& s) { s.paragraphSpacing = 7; })).y, 2 * line + 7);
  EXPECT_FLOAT_EQ(setter.MeasureText("a  b", {}).x, setter.MeasureText("a b", {}).x);
  EXPECT_GT(setter.MeasureText("a  b", Style([](auto& s) { s.whiteSpace = WhiteSpace::Pre; })).x,
            setter.MeasureText("a b", {}).x);
  EXPECT_FLOAT_EQ(setter.MeasureText("a<space=20px>b", {}).x, setter.MeasureText("ab", {}).x + 20);
  EXPECT_NEAR(setter.MeasureText("abc", Style([](auto& s) { s.size = 32; })).x, 2 * setter.MeasureText("abc", {}).x,
              1e-3);
}

TEST(TextLayout, FitsIntoItsOwnMeasure) {
  Setter setter;
  for (auto text : {"Hello, world", "one two three four five six", "你好，世界", "שלום עולם"}) {
    for (float size : {11.0f, 13.7f, 16.0f}) {
      auto style = Style([&](auto& s) { s.size = size; });
      auto measured = setter.MeasureText(text, style);
      // A box slightly narrower than measured must still hold the line, as sizes may lose some
      // digits on their way: 99.99 has to do for 100.
      EXPECT_EQ(setter.LayOut(text, style, measured * 0.9999f).lines.size(), 1u) << text;
    }
  }
}

TEST(TextLayout, WrapsBetweenWords) {
  Setter setter;
  auto wrap = [&](std::string_view text, std::string_view widest, LanguageDirection direction = {}) {
    auto style = Style([&](auto& s) { s.direction = direction; });
    return LinesOf(setter.LayOut(text, style, {setter.MeasureText(widest, {}).x, Unbounded}));
  };
  // Spaces at the end of a line take no room, so the three of them do not push "two" to the next
  // line.
  EXPECT_EQ(wrap("one two   three", "one two"), (Lines{"one two   ", "three"}));
  EXPECT_EQ(wrap("one two-three", "one two-t"), (Lines{"one two-", "three"}));
  EXPECT_EQ(wrap("a <nobr>b c</nobr> d", "a b"), (Lines{"a ", "b c ", "d"}));
  // A word too wide for a line breaks inside, and what is left of it shares its line with the next
  // word.
  EXPECT_EQ(wrap("mmmmm a", "mmm"), (Lines{"mmm", "mm a"}));
  // Four characters would fit, but a full stop must not begin a line, so the one before it goes
  // down as well.
  EXPECT_EQ(wrap("你好世界。", "你好世界"), (Lines{"你好世", "界。"}));
  // A line takes at least one character, even without any room.
  EXPECT_EQ(wrap("ab", ""), (Lines{"a", "b"}));

  // In display order the first words stand last. The full stop belongs to the word at its right.
  EXPECT_EQ(wrap(".רשע העשת\nהנומש עבש שש", "עבש שש ", LanguageDirection::RightToLeft),
            (Lines{" העשת", ".רשע", " עבש שש", "הנומש"}));
}

// Where each character of a line is read in display order, a name in another language still goes on as it is written.
TEST(TextLayout, BreaksNamesWithinTextFromRightToLeft) {
  Setter setter;
  auto show = [&](std::string_view text, std::string_view widest, WhiteSpace whiteSpace) {
    auto style = Style([&](auto& s) {
      s.direction = LanguageDirection::RightToLeft;
      s.whiteSpace = whiteSpace;
      s.overflow = TextOverflow::Ellipsis;
      s.overflowPosition = TextOverflowPosition::Start;
    });
    auto layout = setter.LayOut(text, style, {setter.MeasureText(widest, {}).x + 1, Unbounded});
    Lines lines;
    for (auto& line : layout.lines) {
      lines.emplace_back();
      // Walks the characters from left to right as they are shown, while LinesOf takes the bytes
      // as stored.
      for (auto& character : line.characters) {
        lines.back() += layout.Text().substr(character.begin, character.end - character.begin);
      }
    }
    return lines;
  };
  // The Hebrew word at the right is read first, then the name from its own start, so it is the
  // name's last word that goes down. The two spaces left are those that stood around it.
  EXPECT_EQ(show("The Last Lamp לא", "The Last לא", WhiteSpace::Normal), (Lines{"The Last  לא", "Lamp"}));
  EXPECT_EQ(show(".Lamp 12 (new) לא", "Lamp 12 לא", WhiteSpace::Normal), (Lines{"Lamp 12  לא", ".(new)"}));
  // The ellipsis stands at the left, yet the name loses its end and not its beginning. The
  // ellipsis is not among the characters of the line, so it is missing here.
  EXPECT_EQ(show("The Last Lamp לא", "…The La לא", WhiteSpace::NoWrap), (Lines{"The La לא"}));
}

TEST(TextLayout, CutsLongLinesWithAnEllipsis) {
  Setter setter;
  float room = setter.MeasureText("abc…", {}).x + 1;
  auto cut = [&](TextOverflowPosition position) {
    auto style = Style([&](auto& s) {
      s.whiteSpace = WhiteSpace::NoWrap;
      s.overflow = TextOverflow::Ellipsis;
      s.overflowPosition = position;
    });
    auto layout = setter.LayOut("abc defghi", style, {room, 20});
    EXPECT_TRUE(layout.isElided);
    EXPECT_LE(layout.lines[0].area.width, room + 0.1f);
    std::string shown;
    for (const auto& character : layout.lines[0].characters) shown += layout.Text()[character.begin];
    return shown;
  };
  EXPECT_EQ(cut(TextOverflowPosition::End), "abc");
  EXPECT_EQ(cut(TextOverflowPosition::Start), "ghi");
  // Three letters have room beside the ellipsis: one stays before it and two behind.
  EXPECT_EQ(cut(TextOverflowPosition::Middle), "ahi");
}

TEST(TextLayout, CutsLinesForWhichTheBoxIsTooLow) {
  Setter setter;
  const Vector2 line = setter.MeasureText("one two", {});
  const uint32_t ellipsis = setter.LayOut("…", {}).glyphs[0].id;
  struct {
    const char* text;
    float height;
    size_t lines;
    TextOverflowPosition position = TextOverflowPosition::End;
  } cases[] = {{"one two six ten all", 3, 3}, {"one two six ten all", 2, 2}, {"one two six ten all", 0, 1},
               {"one\n\ntwo", 2, 2}, {"你好世界你好世界你好世界", 1, 1},
               {"one two six ten all", 2, 2, TextOverflowPosition::Start}};
  for (auto& c : cases) {
    auto style = Style([&](auto& s) {
      s.overflow = TextOverflow::Ellipsis;
      s.overflowPosition = c.position;
    });
    const auto layout = setter.LayOut(c.text, style, {line.x + 1, line.y * c.height});
    ASSERT_EQ(layout.lines.size(), c.lines) << c.text;
    EXPECT_LE(layout.lines.back().area.width, line.x + 1);
    // Only the first case shows all of its text, in three lines. In the others the text is cut,
    // and exactly one ellipsis tells so; the comparison stands for 1 or 0.
    EXPECT_EQ(layout.isElided, c.lines < 3);
    EXPECT_EQ(std::ranges::count(layout.glyphs, ellipsis, &TextGlyph::id), c.lines < 3);
  }
}

TEST(TextLayout, WordsWiderThanTheirLineBreakOrAreCut) {
  Setter setter;
  const float room = setter.MeasureText("defg…", {}).x + 1;
  auto layout = setter.LayOut("abc defghijkdefghijk lm", {}, {room, 100});
  EXPECT_GT(layout.lines.size(), 3u);
  EXPECT_FALSE(layout.isElided);
  layout = setter.LayOut("abc defghijkdefghijk lm", Style([](auto& s) { s.overflow = TextOverflow::Ellipsis; }), {room, 100});
  ASSERT_EQ(layout.lines.size(), 3u);
  // The long word is cut to "defg" and an ellipsis instead of running on over more lines, so "lm"
  // still follows on the third.
  EXPECT_EQ(layout.lines[1].characters.size(), 4u);
  EXPECT_EQ(layout.lines[2].characters.size(), 2u);
  EXPECT_TRUE(layout.isElided);
}

TEST(TextLayout, AlignsWithinItsBox) {
  Setter setter;
  auto size = setter.MeasureText("abc", {});
  auto place = [&](TextAnchor anchor) {
    return setter.LayOut("abc", Style([&](auto& s) { s.anchor = anchor; }), {100, 100}).lines[0].area.Position();
  };
  EXPECT_EQ(place(TextAnchor::UpperLeft), (Vector2{0, 0}));
  // The y axis points down: a text of 24 by 20 would begin at (38, 40) in the middle and at (76,
  // 80) in the lower right corner.
  EXPECT_EQ(place(TextAnchor::MiddleCenter), (Vector2{(100 - size.x) / 2, (100 - size.y) / 2}));
  EXPECT_EQ(place(TextAnchor::LowerRight), (Vector2{100 - size.x, 100 - size.y}));
}

TEST(TextLayout, FindsFontsForEveryScript) {
  Setter setter;
  struct {
    const char* text;  // one glyph each
    bool emoji;
  } cases[] = {{"中", false}, {"ש", false}, {"ﻢ", false}, {"❤", false}, {"❤️", true},
               {"👍🏽", true}, {"🇩🇪", true}, {"👨‍👩‍👧", true}, {"🏳‍🌈", true}, {"1️⃣", true}};
  for (const auto& c : cases) {
    for (auto fontStyle : {FontStyle::Normal, FontStyle::BoldAndItalic}) {
      auto layout = setter.LayOut(c.text, Style([&](auto& s) { s.fontStyle = fontStyle; }));
      // Glyph 0 is what a font shows for a character that it lacks.
      ASSERT_EQ(std::ranges::count(layout.glyphs, 0u, &TextGlyph::id), 0) << c.text;
      ASSERT_EQ(layout.lines[0].characters.size(), 1u) << c.text;
      // Emojis joined from several code points would be wider than this if they fell apart.
      ASSERT_LT(layout.size.x, 30) << c.text;
      EXPECT_EQ(layout.glyphs[0].font->emoji, c.emoji) << c.text;
    }
  }
}

TEST(TextLayout, PutsTypedTextInDisplayOrder) {
  Setter setter;
  auto style = Style([](auto& s) { s.order = TextOrder::Logical; });
  auto layout = setter.LayOut("ab שלום", style);
  std::string order;
  for (const auto& character : layout.lines[0].characters) order += fmt::format("{} ", character.begin);
  // A Hebrew letter has two bytes, so the word lies at 3, 5, 7 and 9 and is shown from right to
  // left.
  EXPECT_EQ(order, "0 1 2 9 7 5 3 ");
  EXPECT_EQ(layout.CaretAt({layout.size.x, 0}).position, 3u);  // the right end of the last word is its start
  // The caret behind the last letter, at 11, stands at the left edge of the word: where the word
  // starts, less its width.
  EXPECT_FLOAT_EQ(layout.AreaOf({layout.Text().size()}).x, layout.AreaOf({3}).x - layout.AreasOf(3, 11)[0].width);
}

TEST(TextLayout, FindsLinksAndCharacters) {
  Setter setter;
  // Too narrow for the whole link, which therefore runs over two lines and has an area on each of
  // them.
  float width = setter.MeasureText("to a frie", {}).x;
  auto layout = setter.LayOut("to <link=\"@ann\">a <b>friend</b></link> now", {}, {width, 90});
  ASSERT_EQ(layout.lines.size(), 3u);
  for (size_t i = 0; i < 2; ++i) {
    auto place = layout.AreasOf(3, 11).at(i).Center();
    ASSERT_NE(layout.LinkAt(place), nullptr);
    EXPECT_EQ(layout.LinkAt(place)->id, "@ann");
  }
  EXPECT_EQ(layout.LinkAt(layout.AreasOf(0, 1)[0].Center()), nullptr);

  // Carets stand between what users take for characters, also where several share a glyph.
  std::string text = "e\u0301👨‍👩‍👧ffi x\nلا\n";
  layout = setter.LayOut(text, Style([](auto& s) { s.order = TextOrder::Logical; }));
  size_t position = 0;
  // Each break ends one character and starts the next, so position stays one break behind. The
  // caret found at the area of a position must be that position again. After the loop it is the
  // end of the text, on the empty third line.
  for (uint32_t next : FindBreaks(text, TextUnit::Character)) {
    auto area = layout.AreaOf({position});
    EXPECT_EQ(layout.CaretAt(area.Center()).position, position);
    position = next;
  }
  EXPECT_EQ(layout.LineOf({position}), 2u);
}

TEST(TextLayout, SurvivesAnyNumber) {
  Setter setter;
  GlyphAtlas atlas;
  for (float number : {std::nanf(""), Unbounded, -Unbounded, -5.0f, 1e30f}) {
    for (int kind : {-7, 99}) {
      // Neither NaN and infinities nor enum values that do not exist may stop the layout or the
      // atlas, and the size has to stay finite.
      TextFormat format{.size = number, .fontStyle = FontStyle(kind), .letterSpacing = number, .wordSpacing = number,
                        .paragraphSpacing = number, .anchor = TextAnchor(kind), .whiteSpace = WhiteSpace(kind),
                        .overflow = TextOverflow(kind), .overflowPosition = TextOverflowPosition(kind)};
      auto layout = setter.LayOut("any <b>text</b>\n👍", format, {number, number});
      TextLook look;
      look.scale = look.outlineWidth = look.shadowBlur = number;
      look.shadowColor = Color::Black();
      std::vector<GlyphQuad> quads;
      atlas.AppendQuads(layout, look, quads);
      EXPECT_TRUE(std::isfinite(layout.size.x) && std::isfinite(layout.size.y));
    }
  }
}

TEST(TextFonts, ReportsBrokenFilesByName) {
  // The error is checked and then thrown on, so that the test also fails if there was none.
  EXPECT_THROW(try { FontLibrary("{\"folders\": [],\n x}", "my.json"); } catch (const Error& error) {
    EXPECT_NE(error.Message().find("my.json: "), std::string::npos);
    EXPECT_NE(error.Message().find("line 2"), std::string::npos);
    throw;
  }, Error);

  const TemporaryFolder temporary;
  const auto& folder = temporary.path;
  auto whole = ReadFile("/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf");
  WriteFile(folder / "Cut.ttf", whole.substr(0, 100'000));
  WriteFile(folder / "Text.ttf", "this is no font");

  std::string errors;
  auto listening = ListenToLog([&](LogKind, std::string_view text) { errors.append(text) += '\n'; });
  for (auto file : {"Cut.ttf", "Text.ttf", "None.ttf"}) {
    FontLibrary fonts(fmt::format(R"({{"folders": ["{}"], "families": [{{"name": "A", "regular": "{}"}}]}})",
                                  folder.string(), file), "list");
    // Only what is reported from here on counts: a broken file must be named when text is set or
    // drawn with it, not just when the library is built.
    errors.clear();
    Typesetter setter(fonts);
    auto layout = setter.LayOut("<b>Text</b> 中 👍", Style([](auto& s) { s.font = "A"; }), {50, 50});
    std::vector<GlyphQuad> quads;
    GlyphAtlas().AppendQuads(layout, {}, quads);
    EXPECT_NE(errors.find(file), std::string::npos) << errors;
  }
}

TEST(TextAtlas, UploadsOnlyWhatIsNew) {
  Setter setter;
  GlyphAtlas atlas;
  std::vector<GlyphQuad> quads;
  atlas.AppendQuads(setter.LayOut("ab", {}), {}, quads);
  ASSERT_EQ(atlas.PageCount(), 1u);
  EXPECT_EQ(atlas.TakeChanges(0).width, GlyphAtlas::PageSize);
  // The colour is no part of the glyphs on the page, so the same letters in red upload nothing.
  atlas.AppendQuads(setter.LayOut("<color=#FF0000>ab", {}), {}, quads);
  EXPECT_EQ(atlas.TakeChanges(0), RectInt{});
  atlas.AppendQuads(setter.LayOut("abc", {}), {}, quads);
  auto changed = atlas.TakeChanges(0);
  EXPECT_GT(changed.width, 0);
  EXPECT_LT(changed.width, 20);
  EXPECT_EQ(quads.size(), 7u);
}

TEST(TextAtlas, PutsGlyphsOnWholePixelsAtAnyScale) {
  Setter setter;
  auto layout = setter.LayOut("Sharp <s>text</s>", Style([](auto& s) { s.size = 13; }));
  for (float scale : {0.59f, 1.0f, 2.625f}) {
    GlyphAtlas atlas;
    std::vector<GlyphQuad> quads;
    TextLook look;
    look.scale = scale;
    look.origin = {10.3f, 7.7f};
    atlas.AppendQuads(layout, look, quads);
    for (const auto& quad : std::span(quads).first(quads.size() - 1)) {
      // With the origin at 7.7 and a scale of 2.625, y = 0 would fall on 20.21, so quads have to
      // be shifted a little to start on a whole pixel.
      auto corner = (quad.corners[0] + look.origin) * scale;
      EXPECT_NEAR(corner.y, std::round(corner.y), 0.05f);
      // As many pixels on the screen as there are on the page, but for the rounding of sizes.
      EXPECT_NEAR((quad.corners[2].y - quad.corners[0].y) * scale, quad.uv.height * GlyphAtlas::PageSize, 0.3f);
    }
  }
}

TEST(TextAtlas, StartsAnewWhenItIsFull) {
  Setter setter;
  GlyphAtlas atlas;
  std::vector<GlyphQuad> quads;
  auto fill = [&] {
    quads.clear();
    // Each size needs glyphs of its own, so the pages fill up. The loop relies on that to come to
    // its end.
    for (int size = 200; atlas.PageCount() < 10; ++size) {
      atlas.AppendQuads(setter.LayOut("abcdefghijklmnopqrstuvwxyz", Style([&](auto& s) { s.size = size; })), {}, quads);
    }
  };
  fill();
  // This takes the pages from under the quads made so far; texts must be appended again before
  // they are drawn.
  EXPECT_TRUE(atlas.Trim());
  EXPECT_EQ(atlas.PageCount(), 0u);
  fill();
  EXPECT_FALSE(atlas.Trim());  // all of it is needed
  atlas.ForgetNeeds();
  EXPECT_TRUE(atlas.Trim());
}

TEST(TextAtlas, KeepsRoomFromStrangers) {
  Setter setter;
  GlyphAtlas atlas;
  std::vector<GlyphQuad> quads;
  auto add = [&](int size, bool isOfStrangers) {
    TextLook look;
    look.isOfStrangers = isOfStrangers;
    quads.clear();
    atlas.AppendQuads(setter.LayOut("abcdef", Style([&](auto& s) { s.size = size; })), look, quads);
    return quads.size();
  };
  for (int size = 100; size < 250; ++size) add(size, true);
  const size_t pages = atlas.PageCount();
  EXPECT_LT(pages, 10u);
  // No text of this size was added yet, so its glyphs would need new room. Strangers get no quads
  // once their share is used up, while others still find a place.
  EXPECT_EQ(add(99, true), 0u);
  EXPECT_EQ(add(98, false), 6u);
  // After enough calls in which nothing was drawn, glyphs of strangers find room again.
  for (int frames = 0; frames < 200; ++frames) atlas.Trim();
  EXPECT_EQ(add(99, true), 6u);
}

}  // namespace Vaziza::Engine
