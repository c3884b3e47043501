/*
 * Drives a TextEditor as a user would, by typing, moving, selecting and pasting, and compares its
 * text, caret and selection with what is expected. The fixture has an editor for several lines and
 * a clipboard in memory. Motions need a layout of the text as it is shown, which the fixture makes
 * anew for each of them with a real typesetter. Positions are bytes of UTF-8.
 */
#include "engine/text/TextEditor.h"
#include "engine/text/Typesetter.h"

namespace Vaziza::Engine {

namespace {

struct Clipboard : IClipboard {
  std::string text;
  std::string ReadText() override { return text; }
  void WriteText(const std::string& written) override { text = written; }
};

class TextEditing : public testing::Test {
 protected:
  TextEditing() { editor.SetUp({.multiline = true}); }

  TextLayout Layout(float width = Unbounded) {
    // Loaded once for all tests. The typesetter is built from the library, so the library must
    // come first.
    static FontLibrary fonts;
    static Typesetter setter(fonts);
    TextFormat style;
    // Tags and spaces stay as they are, or places in the layout would not match those in the
    // editor's text.
    style.order = TextOrder::Logical;
    style.whiteSpace = WhiteSpace::PreWrap;
    style.richText = false;
    return setter.LayOut(editor.Show().text, style, {width, Unbounded});
  }
  void Move(std::initializer_list<CaretMotion> motions, bool select = false, float width = Unbounded) {
    for (auto motion : motions) editor.Move(motion, select, Layout(width));
  }
  std::string State() const {  // [ and ] around the selection, | for the caret
    auto text = editor.Text();
    size_t anchor = editor.Anchor(), caret = editor.Caret();
    // The bar moves all that follows by one, hence anchor + 1 for a selection made backwards: with
    // the anchor at 4 and the caret at 2, "one two" becomes "on|e ]two".
    text.insert(caret, "|");
    if (anchor < caret) text.insert(anchor, "[");
    if (anchor > caret) text.insert(anchor + 1, "]");
    return text;
  }

  Clipboard clipboard;
  TextEditor editor{clipboard};
};

using enum CaretMotion;

}  // namespace

TEST_F(TextEditing, EditsByCharactersAndWords) {
  editor.Insert("one two 👨‍👩‍👧e\u0301");
  // First the e goes together with its accent, then the whole family, though it is made of several
  // code points.
  EXPECT_TRUE(editor.DeleteBack());
  EXPECT_TRUE(editor.DeleteBack());
  EXPECT_EQ(State(), "one two |");
  EXPECT_TRUE(editor.DeleteBack(true));
  EXPECT_EQ(State(), "one |");
  Move({TextStart});
  EXPECT_FALSE(editor.DeleteBack());
  EXPECT_TRUE(editor.DeleteForward(true));
  EXPECT_EQ(State(), "| ");
}

TEST_F(TextEditing, MovesAndSelects) {
  editor.Insert("one two");
  Move({WordLeft});
  EXPECT_EQ(State(), "one |two");
  Move({Left, Left}, true);
  EXPECT_EQ(State(), "on|e ]two");
  // Without selecting, this step only drops the selection and leaves the caret at its right end.
  Move({Right});
  EXPECT_EQ(State(), "one |two");
  Move({WordRight}, true);
  EXPECT_EQ(State(), "one [two|");
  editor.Insert("2");
  EXPECT_EQ(State(), "one 2|");
  editor.SelectWordAt({1});
  EXPECT_EQ(editor.SelectedText(), "one");

  editor.SetText("שלום");
  Move({TextStart, Left});  // onward
  EXPECT_EQ(editor.Caret(), 2u);
}

TEST_F(TextEditing, MovesThroughLines) {
  editor.SetText("long line\nab\nlonger line");
  Move({TextStart, Right, Right, Right, Right, Down});
  EXPECT_EQ(State(), "long line\nab|\nlonger line");
  Move({Down});
  EXPECT_EQ(editor.Text().substr(editor.Caret()), "er line");  // below where it came from
  // Down on the last line keeps to its end. Of the three steps up, two reach the first line and
  // the third goes to the start of the text.
  Move({LineEnd, Down, Up, Up, Up});
  EXPECT_EQ(editor.Caret(), 0u);

  // The end of a wrapped line is the start of the next one, yet the caret stays where the user put it.
  editor.SetText("aaaa bbbb");
  float width = Layout().size.x * 0.7f;
  Move({TextStart, LineEnd}, false, width);
  EXPECT_EQ(editor.Caret(), 5u);
  EXPECT_EQ(Layout(width).LineOf(editor.Show().caret), 0u);
  Move({LineStart}, false, width);
  EXPECT_EQ(editor.Caret(), 0u);
}

TEST_F(TextEditing, UndoesWordsAndDeletionsAtOnce) {
  for (auto c : {"o", "n", "e", " ", "t", "w", "o"}) editor.Insert(c);
  editor.DeleteBack();
  editor.DeleteBack();
  editor.SelectAll();
  editor.Insert("x");
  // Undoing the replacement brings the selection back, both deletions are one step, and a word
  // goes together with the space before it: four steps in all.
  for (auto expected : {"[one t|", "one two|", "one|", "|"}) {
    EXPECT_TRUE(editor.Undo());
    EXPECT_EQ(State(), expected);
  }
  EXPECT_FALSE(editor.Undo());
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(editor.Redo());
  EXPECT_EQ(State(), "x|");
  EXPECT_FALSE(editor.Redo());
}

TEST_F(TextEditing, UsesTheClipboard) {
  editor.SetText("abc");
  editor.Select(1, 3);
  EXPECT_TRUE(editor.Cut());
  EXPECT_EQ(clipboard.text, "bc");
  clipboard.text = "1\r\n2\x01";
  editor.Paste();
  EXPECT_EQ(editor.Text(), "a1\n2");
  editor.SetUp({});
  editor.Paste();
  // In a single line the pasted break becomes a space, while the text from before keeps its own.
  EXPECT_EQ(editor.Text(), "a1\n21 2");
}

TEST_F(TextEditing, HidesPasswords) {
  editor.SetUp({.password = true});
  editor.Insert("pá 👍🏽x");
  EXPECT_EQ(editor.Show().text, "•••••");
  // The dots have three bytes each, so 12 in the shown text is behind the fourth of them and
  // before the x.
  editor.MoveTo({12}, false);
  EXPECT_EQ(editor.Text().substr(editor.Caret()), "x");
  EXPECT_EQ(editor.Show().caret.position, 12u);
  // The whole password is one step, since a stop at the space would give its place away.
  Move({WordLeft}, true);
  EXPECT_EQ(editor.Caret(), 0u);
  editor.Copy();
  EXPECT_FALSE(editor.Cut());
  EXPECT_EQ(clipboard.text, "");
}

TEST_F(TextEditing, LimitsLengthAndRefusesTexts) {
  editor.SetUp({.maxLength = 3});
  editor.Insert("a👍🏽e");
  editor.Insert("\u0301");  // belongs to the last character
  EXPECT_FALSE(editor.Insert("x"));
  EXPECT_EQ(editor.Text(), "a👍🏽e\u0301");
  editor.Select(0, 1);
  // Replacing one character frees one place, so only the x is taken.
  editor.Insert("xyz");
  EXPECT_EQ(editor.Text(), "x👍🏽e\u0301");

  std::string refused;
  editor.SetUp({.accepts = [&](std::string_view text) {
    bool digits = std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
    if (!digits) refused = text;
    return digits;
  }});
  editor.SetText("12");
  editor.Select(2, 2);
  EXPECT_FALSE(editor.Insert("a"));
  EXPECT_EQ(refused, "12a");
  EXPECT_TRUE(editor.Insert("3"));
  EXPECT_EQ(State(), "123|");
}

TEST_F(TextEditing, ShowsWhatAnInputMethodComposes) {
  editor.SetText("ab");
  editor.Select(1, 1);
  // Composed text is shown but does not belong to the editor's text until it is committed.
  editor.Compose("ni", 2);
  auto shown = editor.Show();
  EXPECT_EQ(shown.text, "anib");
  EXPECT_EQ(std::pair(shown.compositionBegin, shown.compositionEnd), std::pair(size_t(1), size_t(3)));
  EXPECT_EQ(shown.caret.position, 3u);
  EXPECT_EQ(editor.Text(), "ab");
  editor.Insert("你");
  EXPECT_EQ(State(), "a你|b");
  editor.Compose("hao", 3);
  editor.MoveTo({0}, false);  // a tap elsewhere keeps it
  EXPECT_EQ(State(), "|a你haob");
}

}  // namespace Vaziza::Engine
