#include "native/codecs/Codecs.h"

namespace Vaziza {

namespace {

std::string Shape(const char* text) {
  std::string shaped(size_t(std::max(ShapeArabicLength(text), 0)), '?');
  if (ShapeArabic(text, shaped.data(), int(shaped.size())) != 0) return "failed";
  EXPECT_EQ(shaped.back(), '\0');
  shaped.pop_back();
  return shaped;
}

}  // namespace

TEST(ArabicText, IsToldByItsLetters) {
  for (auto text : {"سلام", "Hi שלום", "\uFEB3"}) EXPECT_TRUE(IsArabicOrHebrew(text)) << text;
  for (auto text : {"", "Hello 123", "Привет", "你好 👍", "\xFF\xD8"}) EXPECT_FALSE(IsArabicOrHebrew(text)) << text;
  EXPECT_FALSE(IsArabicOrHebrew(nullptr));
}

TEST(ArabicText, IsShapedForDrawingFromLeftToRight) {
  struct {
    const char *text, *shaped;
  } cases[] = {
      {"سلم", "\uFEE2\uFEE0\uFEB3"},             // final, medial, initial form
      {"سلام", "\uFEE1\uFEFC\uFEB3"},            // lam and alef merge
      {"قليلًا", "\uFEFC\u064B\uFEF4\uFEE0\uFED7"},   // at the end, with a mark between them, too
      {"بَب", "\uFE90\uFE91\u064E"},              // a mark stays behind its letter
      {"אבג (12) abc def", "abc def (12) גבא"},  // words and numbers stay readable, brackets face their content
      {"אב 👍🏽 ג", "ג 👍🏽 בא"},  // an emoji is one character
      {"אב\n\nגד\n", "בא\n\nדג\n"},              // lines keep their order
      {"אב <b>גד</b> ה", "ה <b>דג</b> בא"},      // tags enclose the same characters,
      {"<color=#FF0000>א<i>ב</i></color>ג", "ג<color=#FF0000><i>ב</i>א</color>"},
      {"<b>אב\nגד</b>", "<b>בא</b>\n<b>דג</b>"},  // line by line,
      {"א<sprite=\"x\">ב", "ב<sprite=\"x\">א"},   // or stand where they stood
      {"א < ב > ג </b>", "</b> ג < ב > א"},       // what is no tag is text, mirrored like brackets
      {"abc", "abc"},
      {"", ""},
  };
  for (auto [text, shaped] : cases) EXPECT_EQ(Shape(text), shaped) << text;
  EXPECT_LT(ShapeArabicLength(nullptr), 0);
  char small[4];
  EXPECT_NE(ShapeArabic("אבג", small, sizeof small), 0);
}

}  // namespace Vaziza
