/*
 * Checks the layout of flex nodes in two ways: against a table of trees with the rectangles a
 * browser gives them, and against itself, where a pass that may reuse earlier results has to agree
 * with one that can't. Box is the node under test; it owns its children, reads its style from a
 * line of text and can act as a text with words of given widths. The table becomes trees row by
 * row, each laid out and compared once it is complete. The remaining tests build trees in code and
 * look at what is kept, measured again or reported as changed between passes.
 */
#include "engine/ui/Flexbox.h"

#include <random>

#include "engine/ui/StyleDeclarations.h"

namespace Vaziza::Engine {

namespace {

// Trees with what a browser makes of them: position in the parent and size. All other properties have the defaults of
// LayoutStyle, written out for the browser. The "words" of a text are so wide, and 10 high.
constexpr std::string_view Cases = R"(
# Growing
flex-direction: row; width: 300px; height: 100px = 0 0 300 100
  width: 50px; flex-grow: 1 = 0 0 100 100
  width: 30px; flex-grow: 3 = 100 0 180 100
  width: 20px = 280 0 20 100

# Factors below 1 leave some of the room
flex-direction: row; width: 200px; height: 20px = 0 0 200 20
  flex-grow: 0.2 = 0 0 40 20
  flex-grow: 0.3 = 40 0 60 20

# A limit hands its share to the others
flex-direction: row; width: 300px; height: 20px = 0 0 300 20
  flex-grow: 1; max-width: 40px = 0 0 40 20
  flex-grow: 1 = 40 0 86.67 20
  flex-grow: 2; min-width: 150px = 126.67 0 173.33 20

# Shrinking by content size
flex-direction: row; width: 100px; height: 20px = 0 0 100 20
  width: 80px = 0 0 8 20
  width: 160px; padding: 0 20px = 8 0 52 20
  width: 40px; flex-shrink: 0 = 60 0 40 20

# Shrinking against a minimum
flex-direction: row; width: 100px; height: 20px = 0 0 100 20
  width: 100px; min-width: 70px = 0 0 70 20
  width: 100px = 70 0 30 20
  width: 100px; flex-shrink: 2 = 100 0 0 20

# The basis counts instead of the width
flex-direction: row; width: 200px; height: 20px = 0 0 200 20
  width: 150px; flex-basis: 50px = 0 0 50 20
  width: 10px; flex-basis: 25% = 50 0 50 20
  flex-basis: 0px; flex-grow: 1 = 100 0 100 20

# Padding and border are the least a box can be
flex-direction: row; width: 100px; height: 40px = 0 0 100 40
  width: 5px; padding: 10px; border: 2px = 0 0 24 40
  flex-basis: 0px; padding-left: 30px = 24 0 30 40
  width: 90px = 54 0 46 40

# Reversed directions
flex-direction: row-reverse; width: 100px; height: 20px = 0 0 100 20
  width: 20px; margin-right: 5px = 75 0 20 20
  width: 30px = 45 0 30 20

flex-direction: column-reverse; width: 50px; height: 100px; justify-content: flex-end = 0 0 50 100
  height: 20px; margin-bottom: 5px = 0 30 50 20
  height: 30px = 0 0 50 30

# Alignment along the line
flex-direction: row; width: 100px; height: 20px; justify-content: center = 0 0 100 20
  width: 20px = 25 0 20 20
  width: 30px = 45 0 30 20

flex-direction: row; width: 100px; height: 20px; justify-content: space-between = 0 0 100 20
  width: 10px = 0 0 10 20
  width: 10px = 40 0 10 20
  width: 20px = 80 0 20 20

flex-direction: row; width: 100px; height: 20px; justify-content: space-around = 0 0 100 20
  width: 10px = 15 0 10 20
  width: 30px = 55 0 30 20

flex-direction: row; width: 100px; height: 20px; justify-content: space-evenly = 0 0 100 20
  width: 10px = 20 0 10 20
  width: 30px = 50 0 30 20

# What doesn't fit
flex-direction: row; width: 50px; height: 20px; justify-content: center = 0 0 50 20
  width: 40px; flex-shrink: 0 = -15 0 40 20
  width: 40px; flex-shrink: 0 = 25 0 40 20

flex-direction: row-reverse; width: 50px; height: 20px; justify-content: space-around = 0 0 50 20
  width: 40px; flex-shrink: 0 = 40 0 40 20
  width: 40px; flex-shrink: 0 = 0 0 40 20

flex-direction: row-reverse; width: 50px; height: 20px; justify-content: space-between = 0 0 50 20
  width: 40px; flex-shrink: 0 = 10 0 40 20
  width: 40px; flex-shrink: 0 = -30 0 40 20

# Alignment across the line
flex-direction: row; width: 100px; height: 40px; align-items: center = 0 0 100 40
  width: 20px; height: 10px = 0 15 20 10
  width: 20px; align-self: flex-end; height: 10px = 20 30 20 10
  width: 20px; align-self: stretch = 40 0 20 40
  width: 20px; align-self: stretch; max-height: 25px; margin: 5px 0 = 60 5 20 25
  width: 10px; height: 60px = 80 -10 10 60

# Automatic margins
flex-direction: row; width: 100px; height: 40px = 0 0 100 40
  width: 20px; margin-left: auto = 16.67 0 20 40
  width: 20px; height: 10px; margin: auto = 53.33 15 20 10
  width: 10px; margin-top: auto = 90 40 10 0

flex-direction: column; width: 50px; height: 100px; align-items: center = 0 0 50 100
  width: 80px; height: 10px; margin-left: auto = 0 0 80 10
  width: 20px; height: 10px; margin: auto 0 = 15 50 20 10

# Wrapping
flex-direction: row; flex-wrap: wrap; width: 100px; height: 100px = 0 0 100 100
  width: 60px; height: 10px = 0 0 60 10
  width: 40px; height: 20px = 60 0 40 20
  width: 50px; flex-grow: 1 = 0 20 100 0
  width: 70px; height: 15px = 0 20 70 15

flex-direction: row; flex-wrap: wrap; width: 100px; height: 100px; align-content: stretch = 0 0 100 100
  width: 60px; height: 10px = 0 0 60 10
  width: 60px = 0 55 60 45

flex-direction: row; flex-wrap: wrap; width: 100px; height: 100px; align-content: center = 0 0 100 100
  width: 60px; height: 10px = 0 35 60 10
  width: 60px; height: 20px = 0 45 60 20

flex-direction: row; flex-wrap: wrap-reverse; width: 100px; height: 100px; align-content: flex-end = 0 0 100 100
  width: 60px; height: 10px; align-self: flex-end = 0 20 60 10
  width: 30px; height: 30px = 60 20 30 30
  width: 60px; height: 20px = 0 0 60 20

flex-direction: column; flex-wrap: wrap; width: 100px; height: 50px = 0 0 100 50
  height: 30px; width: 20px = 0 0 20 30
  height: 30px; width: 30px = 20 0 30 30
  height: 10px = 20 30 30 10

# One line of a wrapping container is as high as its content
flex-direction: row; flex-wrap: wrap; width: 100px; height: 50px; align-items: flex-end = 0 0 100 50
  width: 20px; height: 10px = 0 10 20 10
  width: 20px; height: 20px = 20 0 20 20

# Percentages
width: 200px; height: 100px = 0 0 200 100
  width: 50%; height: 25%; margin-left: 10%; padding-top: 10% = 20 0 100 25
  max-width: 30%; min-height: 10% = 0 25 60 10

# Percentages of what has no height of its own
width: 200px; height: 100px; align-items: flex-start = 0 0 200 100
  - = 0 0 0 10
    height: 50% = 0 0 0 5
      height: 10px = 0 0 0 5

# Stretched and flexed heights are known
flex-direction: row; width: 200px; height: 100px = 0 0 200 100
  width: 50px = 0 0 50 100
    height: 50% = 0 0 50 50
  width: 50px; align-self: flex-start = 50 0 50 10
    height: 50% = 0 0 50 10
      height: 10px = 0 0 50 10

width: 200px; height: 100px = 0 0 200 100
  flex-grow: 1 = 0 0 200 60
    height: 50% = 0 0 200 30
  height: 40px = 0 60 200 40
    height: 50% = 0 0 200 20

# Percentages of a width that comes from them
flex-direction: row; width: 200px; height: 50px = 0 0 200 50
  flex-direction: row = 0 0 60 50
    width: 50%; height: 10px = 0 0 20 10
    width: 60px = 20 0 40 50

# As wide as the content
width: 200px; height: 100px; align-items: flex-start = 0 0 200 100
  flex-direction: row; padding: 5px = 0 0 90 20
    width: 30px; height: 10px = 5 5 30 10
    width: 40px; margin-left: 10px = 45 5 40 10
  border: 3px = 0 20 31 16
    width: 25px; height: 10px = 3 3 25 10

# Items that can't flex keep their basis in that width
width: 200px; height: 100px; align-items: flex-start = 0 0 200 100
  flex-direction: row = 0 0 90 10
    flex-basis: 90px; flex-shrink: 0 = 0 0 90 10
    flex-basis: 0px = 90 0 0 10
      width: 30px; height: 10px = 0 0 30 10

# Text
width: 100px; height: 200px; align-items: flex-start = 0 0 100 200
  words: 40 30 50 20 = 0 0 100 20
  words: 40 30 50 20; width: 50px = 0 20 50 40
  flex-direction: row = 0 60 100 20
    words: 40 30 50 = 0 0 70 20
    width: 30px; flex-shrink: 0 = 70 0 30 20

flex-direction: row; width: 100px; height: 100px; align-items: flex-start = 0 0 100 100
  words: 40 30 50 = 0 0 75 20
  words: 20 20 = 75 0 25 20

# A column grows with the lines of its text
width: 60px; height: 200px = 0 0 60 200
  - = 0 0 60 30
    words: 40 30 50 = 0 0 60 30
  height: 10px = 0 30 60 10

# Auto height between limits
width: 100px; height: 200px = 0 0 100 200
  min-height: 50px = 0 0 100 50
    flex-grow: 1 = 0 0 100 50
  max-height: 20px = 0 50 100 20
    height: 15px = 0 0 100 7.5
    height: 25px = 0 7.5 100 12.5

# Columns side by side need the width of all
flex-direction: row; width: 200px; height: 50px = 0 0 200 50
  flex-wrap: wrap = 0 0 60 50
    width: 20px; height: 30px = 0 0 20 30
    width: 40px; height: 30px = 20 0 40 30

# Relative offsets
width: 100px; height: 100px = 0 0 100 100
  height: 10px; left: 5px; top: 10% = 5 10 100 10
  height: 10px; right: 5px; bottom: 5px = -5 5 100 10
  height: 10px = 0 20 100 10

# Absolute boxes
width: 100px; height: 100px; padding: 10px; border: 5px = 0 0 100 100
  position: absolute; left: 0; top: 0; width: 50%; height: 20px = 5 5 45 20
  position: absolute; left: 5px; right: 15px; top: 10%; bottom: 20px = 10 14 70 61
  position: absolute; right: 0; bottom: 0 = 75 85 20 10
    width: 20px; height: 10px = 0 0 20 10
  height: 10px = 15 15 70 10

# Absolute boxes without insets
width: 100px; height: 100px; padding: 10px; align-items: center; justify-content: flex-end = 0 0 100 100
  position: absolute; width: 20px; height: 10px = 40 80 20 10
  height: 10px; width: 10px = 45 80 10 10

flex-direction: row-reverse; width: 100px; height: 100px = 0 0 100 100
  position: absolute; width: 20px; height: 10px = 80 0 20 10
  position: absolute; align-self: flex-end; words: 40 30 50 = 0 80 100 20

# Absolute boxes with automatic margins
width: 100px; height: 100px = 0 0 100 100
  position: absolute; left: 0; right: 0; top: 0; bottom: 0; width: 40px; height: 20px; margin: auto = 30 40 40 20
  position: absolute; left: 0; right: 0; width: 40px; height: 20px; margin-left: auto = 60 0 40 20

# Absolute boxes aligned between their insets
width: 100px; height: 100px = 0 0 100 100
  position: absolute; top: 10px; bottom: 10px; align-self: center; width: 10px; height: 20px = 45 40 10 20
  position: absolute; top: 40px; bottom: 40px; align-self: center; width: 10px; height: 90px = 45 5 10 90

# Hidden boxes
width: 100px; height: 100px = 0 0 100 100
  display: none; height: 10px; margin: 5px = 0 0 0 0
    height: 5px = 0 0 0 0
  height: 10px = 0 0 100 10

# Deeper down
width: 390px; height: 400px = 0 0 390 400
  flex-direction: row; align-items: center; padding: 8px 16px = 0 0 390 56
    width: 40px; height: 40px; margin-right: 12px = 16 8 40 40
    flex: 1 = 68 13 282 30
      words: 60 70 80 90 50 = 0 0 282 20
      words: 50 50 = 0 20 282 10
    width: 24px; height: 24px = 350 16 24 24
  flex-grow: 1; flex-direction: row; flex-wrap: wrap; align-content: flex-start; padding: 8px = 0 56 390 344
    width: 33.3333%; height: 60px; padding: 4px = 8 8 124.66 60
      flex-grow: 1 = 4 4 116.66 52
    width: 33.3333%; height: 60px; padding: 4px = 132.66 8 124.66 60
      flex-grow: 1 = 4 4 116.66 52
    width: 33.3333%; height: 60px; padding: 4px = 257.31 8 124.66 60
      flex-grow: 1 = 4 4 116.66 52
    width: 33.3333%; height: 60px; padding: 4px = 8 68 124.66 60
      flex-grow: 1 = 4 4 116.66 52
)";

// Both the node that is laid out and the target its style is read into. The children are held
// twice, owned in boxes and known to FlexNode by reference, so Add and Remove have to change both
// lists at the same index.
class Box final : public FlexNode, public StyleTarget {
 public:
  explicit Box(std::string_view style = {}) { SetStyle(style); }
  // The children go one by one from the back, while the rest of this box still exists. The
  // vector's own destructor would leave their order open.
  ~Box() override {
    while (!boxes.empty()) boxes.pop_back();
  }

  // The index may be up to boxes.size(), which appends. The box is owned before the node learns of
  // it. Its address stays the same when the vector grows, since only the pointers move, so callers
  // may keep the reference until the box is removed.
  Box& Add(std::string_view text, size_t index) {
    auto& box = *boxes.insert(boxes.begin() + index, std::make_unique<Box>(text));
    InsertChild(index, *box);
    return *box;
  }
  Box& Add(std::string_view text) { return Add(text, boxes.size()); }
  // Needs an index below boxes.size(). The node has to let go of the child first, since erasing
  // destroys the box and everything below it.
  void Remove(size_t index) {
    RemoveChild(*boxes[index]);
    boxes.erase(boxes.begin() + index);
  }

  // Words are taken out of the text here, and only the rest goes to StyleDeclarations. Other
  // declarations can stand before the words or after them, but not on both sides: what follows the
  // words is dropped if something comes before them.
  void SetStyle(std::string_view text) {
    constexpr std::string_view wordsMark = "words: ";
    if (const size_t at = text.find(wordsMark); at != text.npos) {
      auto list = text.substr(at + wordsMark.size());
      for (auto word : Split(list.substr(0, list.find(';')), ' ')) words.push_back(*Parse<float>(word));
      SetMeasured(true);
      // With the words in front, the rest starts after their semicolon: for "words: 40 30 50 20;
      // width: 50px" the list has it at 11, so " width: 50px" remains. Without a semicolon find
      // gives npos, min turns that into the last index, and the substring from one past it is
      // empty instead of out of range.
      text = at > 0 ? text.substr(0, at) : list.substr(std::min(list.find(';'), list.size() - 1) + 1);
    }
    // Back to the defaults first, as the declarations only touch the properties they name.
    // Otherwise a box would keep values from its previous style.
    style = {};
    // A lone "-" is a box without declarations, so that a row of the table always has something to
    // the left of its equals sign. Messages of the reader become test failures, which keeps a
    // misspelt row from passing as a box with defaults.
    StyleDeclarations::Read(text == "-" ? "" : text, "", [&](size_t, std::string message) { ADD_FAILURE() << message; })
        .ApplyTo(*this, {});
    SetLayoutStyle(style);
  }
  // Takes in the value of one property, writing it to style if it belongs to the layout and
  // returning false for any other group.
  bool Read(StyleProperty property, StyleReader& reader) override {
    // The type_identity carries the group as a type without needing an object of it. The member
    // comes as a generic lambda, so its body is compiled only for a style it is really called
    // with.
    auto read = [&]<class G>(std::type_identity<G>, auto member) {
      // This has to be decided at compile time: members of other groups need not exist in
      // LayoutStyle, and with a plain if the call of member(style) would still have to compile for
      // them.
      if constexpr (std::same_as<G, LayoutStyle>) return ReadStyleValue(reader, member(style));
      else return false;
    };
    switch (property) {
// Makes one case for each entry of the property list. Group##Style forms the type that read
// compares with LayoutStyle, so a Group of Layout is stored and others are refused. The entry's
// further arguments are swallowed by the dots.
#define P(Name, Group, member, ...) \
  case StyleProperty::Name: return read(std::type_identity<Group##Style>(), [](auto& s) -> auto& { return s.member; });
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
    }
    return false;
  }
  // The widths of the words are plain numbers, so no font can change them.
  void SetFontStyle(FontStyle, FontStyle) override {}

  Vector2 Measure(float width) override {
    ++measures;
    float x = 0, widest = 0, height = 10;
    for (float word : words) {
      // The check for x > 0 keeps the first word of a line where it is, even if it is wider than
      // the line. Without it such a word would leave an empty line above itself.
      if (x > 0 && x + word > width) x = 0, height += 10;
      x += word;
      widest = std::max(widest, x);
    }
    return {widest, height};
  }

  // Visits a box before its children and these in their order. As long as the tree stays the same,
  // two walks meet the boxes in the same sequence, which lets a test match them by a running
  // index. The function is passed down by reference, so its state is shared by the whole walk.
  template <class F>
  void ForEach(F&& f) {
    f(*this);
    for (auto& box : boxes) box->ForEach(f);
  }

  // Counts over all boxes of all trees, so a test has to set it to 0 before the pass it wants to
  // look at.
  static inline int measures = 0;
  // Filled by Read while SetStyle runs, and handed to the node only at the end of it.
  LayoutStyle style;
  std::vector<float> words;
  // Has the same order as the children of the node.
  std::vector<std::unique_ptr<Box>> boxes;
};

// Compares each of the four numbers on its own. A NaN fails as well, because no comparison with it
// is true.
void ExpectNear(const Rect& rect, const Rect& expected, std::string_view where) {
  constexpr float accuracy = 0.05f;  // browsers count in parts of a pixel
  const bool isNear = std::abs(rect.x - expected.x) < accuracy && std::abs(rect.y - expected.y) < accuracy &&
                      std::abs(rect.width - expected.width) < accuracy &&
                      std::abs(rect.height - expected.height) < accuracy;
  EXPECT_TRUE(isNear) << where << "\nbut is " << rect.x << ' ' << rect.y << ' ' << rect.width << ' ' << rect.height;
}

}  // namespace

// Each row is a box, indented by two spaces for each level, with its style, " = " and then x, y,
// width and height. An empty line ends a tree. Without one, a second row at the margin would
// replace the root while expected still points into the old tree.
TEST(Flexbox, AgreesWithBrowsers) {
  std::unique_ptr<Box> root;
  std::vector<Box*> path;
  // The comparisons wait here until the tree is complete, because boxes added later change the
  // place and size of earlier ones.
  std::vector<std::tuple<Box*, Rect, std::string>> expected;
  std::string title;
  // Finishes the current tree, if there is one, and clears everything that points into it before
  // the root goes. Empty lines in a row, or one at the very start, therefore do no harm.
  auto check = [&] {
    if (!root) return;
    // The roots in the table all have a width and a height, so their rectangles don't depend on
    // the 1000 by 1000 offered here.
    root->ComputeLayout(1000, 1000);
    for (auto& [box, rect, line] : expected) ExpectNear(box->Layout(), rect, title + '\n' + line);
    expected.clear();
    path.clear();
    root.reset();
  };
  for (auto line : Split(Cases, '\n')) {
    if (line.empty()) check();
    // A title holds until the next one, so trees that follow without their own are reported under
    // the same title.
    if (line.starts_with('#')) title = line;
    if (line.empty() || line.starts_with('#')) continue;
    // For "  width: 20px = 280 0 20 100" the indent is 2 and equals is 13. The style is the 11
    // characters between them, and the numbers start 3 further on, at 16.
    const size_t indent = line.find_first_not_of(' '), equals = line.rfind(" = ");
    const auto style = line.substr(indent, equals - indent);
    const auto numbers = Split(line.substr(equals + 3), ' ');
    // Keeps just the ancestors of the new box: after a row at indent 4 the path has three boxes,
    // and a row at indent 2 cuts it to the root. A row may be only one level deeper than the one
    // before it, as resize would fill a gap with null pointers.
    path.resize(indent / 2);
    path.push_back(path.empty() ? (root = std::make_unique<Box>(style)).get() : &path.back()->Add(style));
    expected.emplace_back(path.back(), Rect{*Parse<float>(numbers[0]), *Parse<float>(numbers[1]),
                                            *Parse<float>(numbers[2]), *Parse<float>(numbers[3])},
                          line);
  }
  // For a last tree without an empty line after it; otherwise the root is already gone and this
  // does nothing.
  check();
}

// Whatever was kept from earlier passes, the result is that of a first one.
TEST(Flexbox, ForgetsWhatNoLongerHolds) {
  constexpr std::string_view styles[] = {
      "-", "flex-grow: 1", "width: 50%; height: 30px", "flex-direction: row; padding: 5%", "words: 30 20 40",
      "flex-direction: row; flex-wrap: wrap; align-items: center", "align-items: flex-end; margin: auto",
      "flex-wrap: wrap; max-height: 40px; align-self: center", "display: none",
      "position: absolute; right: 5px; bottom: 5px; padding: 3px",
      "flex-direction: row; align-self: flex-start; min-height: 50%"};
  // The fixed seed makes a failing step come back on the next run. The distribution is up to the
  // standard library, though, so another one may go through other steps.
  std::mt19937 random(7);
  // Gives 0 to count - 1. The count must not be 0, since count - 1 would wrap around to the
  // largest size_t.
  auto pick = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
  Box root("width: 200px; height: 150px");
  for (int step = 0; step < 400; ++step) {
    // Collected anew in each step, since the step before may have destroyed some of these boxes.
    std::vector<Box*> all;
    root.ForEach([&](Box& box) { all.push_back(&box); });
    Box& box = *all[pick(all.size())];
    // Keeps the tree between sizes worth testing: below 5 boxes it always adds, above 40 it only
    // tries to remove, and in between each of the four actions is as likely. Removing from a box
    // without children does nothing, while removing one with descendants takes them all.
    switch (all.size() < 5 ? 0 : all.size() > 40 ? 1 : pick(4)) {
      case 0: box.Add(styles[pick(std::size(styles))], pick(box.boxes.size() + 1)); break;
      case 1: if (!box.boxes.empty()) box.Remove(pick(box.boxes.size())); break;
      case 2: if (&box != &root) box.SetStyle(styles[pick(std::size(styles) - 1)]); break;
      // Leaves results in the middle of the tree that were computed without the size its parent
      // would give. The pass from the root must not take them for its own.
      default: if (&box != &root) box.ComputeLayout(FlexNode::Unset);  // somebody wants to know its size
    }
    // This pass may use whatever is left from earlier steps. Its rectangles are kept, then every
    // box is marked dirty and the same pass is made again as the measure of what is right.
    root.ComputeLayout(200, 150);
    std::vector<Rect> kept;
    root.ForEach([&](Box& each) { kept.push_back(each.Layout()); });
    root.ForEach([](Box& each) { each.MarkLayoutDirty(); });
    root.ComputeLayout(200, 150);
    size_t i = 0;
    root.ForEach([&](Box& each) {
      // The exact comparison comes first so that the message is formatted only for boxes that
      // differ at all. Differences by rounding still pass in ExpectNear.
      if (kept[i] != each.Layout()) ExpectNear(kept[i], each.Layout(), fmt::format("step {}, box {}", step, i));
      ++i;
    });
    // Later steps go on with the same tree, so one wrong box could fail again in each of them.
    if (HasFailure()) return;
  }
}

// Two branches of the same shape, of which only the right one is touched, show whether work stays
// where the change was.
TEST(Flexbox, LeavesCleanPartsAlone) {
  Box root("width: 200px; height: 150px");
  auto& left = root.Add("height: 50px"), &right = root.Add("height: 50px");
  left.Add("words: 30 20");
  auto& text = right.Add("words: 30 20");
  root.ComputeLayout(200, 150);
  Box::measures = 0;
  // Nothing is dirty and the offered size is the same, so not even the texts are asked again.
  root.ComputeLayout(200, 150);
  EXPECT_EQ(Box::measures, 0);
  // The mark has to reach the root, or a pass from there would not find the text, but it must not
  // spread to the sibling branch.
  text.MarkLayoutDirty();
  EXPECT_TRUE(root.IsLayoutDirty());
  EXPECT_FALSE(left.IsLayoutDirty());
  root.ComputeLayout(200, 150);
  EXPECT_EQ(Box::measures, 1);

  std::vector<FlexNode::Change> changes;
  root.TakeLayoutChanges(changes);
  // The root, its two children and their two texts, each once, although three passes have gone by
  // since the start.
  EXPECT_EQ(changes.size(), 5u);
  changes.clear();
  right.SetStyle("height: 60px");
  root.ComputeLayout(200, 150);
  root.TakeLayoutChanges(changes);
  // Only the height of right changes, from 50 to 60. The root has a fixed size, left comes before
  // it, and the text keeps its place within right. This is an ASSERT because the lines below read
  // the first element.
  ASSERT_EQ(changes.size(), 1u);
  EXPECT_EQ(changes[0].node, &right);
  EXPECT_EQ(changes[0].before, (Rect{0, 50, 200, 50}));
}

TEST(Flexbox, TellsOfChangesThatWereMadeWhereANodeWasBefore) {
  Box now("width: 200px; height: 150px"), before("width: 100px; height: 150px");
  std::vector<FlexNode::Change> changes;
  now.ComputeLayout(200, 150);
  now.TakeLayoutChanges(changes);
  // The box stays owned by before even after it becomes a child of now, so before has to exist for
  // as long as now is laid out.
  auto& moved = before.Add("height: 50px");
  // Gives the box a rectangle 100 wide whose change nobody takes. In the other tree it becomes 200
  // wide, and that has to be reported there all the same.
  before.ComputeLayout(100, 150);
  now.InsertChild(0, moved);
  now.ComputeLayout(200, 150);
  // Drops what the first pass of now reported, so that just the moved box is left to be found.
  changes.clear();
  now.TakeLayoutChanges(changes);
  ASSERT_EQ(changes.size(), 1u);
  EXPECT_EQ(changes[0].node, &moved);
}

TEST(Flexbox, SurvivesImpossibleNumbers) {
  // The last number is still finite, but twice as much is more than a float can hold, so sums of
  // it become infinite.
  const float numbers[] = {std::numeric_limits<float>::infinity(), FlexNode::Unset, -5, 3e38f};
  for (float number : numbers) {
    Box root("width: 200px; height: 150px; flex-direction: row; flex-wrap: wrap");
    for (int i = 0; i < 3; ++i) {
      auto& style = root.Add("flex-grow: 1").style;
      style.flexGrow = style.flexShrink = style.border.left = number;
      style.width = style.minHeight = style.margin.top = style.padding.left = Length::Percent(number);
      style.alignItems = static_cast<Align>(77);
      style.flexDirection = static_cast<FlexDirection>(-1);
      if (i == 1) style.position = Position::Absolute;
    }
    // No rectangle is compared here; the test is passed when the call returns.
    root.ComputeLayout(200, 150);
  }
}

}  // namespace Vaziza::Engine
