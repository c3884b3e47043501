/*
 * Checks style sheets from text to finished styles: the messages for mistakes, selectors and their
 * precedence, the reading of values, inheritance, variables and transitions. Most tests build a
 * few elements under the fixture's root, attach a sheet, and compare the resolved style, which is
 * up to date when asked for. Layout, events and transitions need panel->Update, and time passes
 * only when the test advances the clock. Sheets are expected to parse cleanly except where a test
 * is about mistakes.
 */
#include "engine/ui/StyleSheet.h"

#include "engine/PanelTest.h"
#include "engine/ui/Markup.h"

namespace Vaziza::Engine {

namespace {

// A mistake in a test's own sheet is reported as a failure, but the sheet is still returned and
// the test goes on. The path matters: relative urls in the text are resolved against src/test.
Ref<StyleSheet> Sheet(std::string_view text) {
  auto sheet = StyleSheet::Read(text, "src/test/Test.css");
  for (auto& error : sheet->Errors()) ADD_FAILURE() << error.ToString();
  return sheet;
}

class StyleSheetTest : public PanelTest {
 protected:
  // The classes are given as one text with blanks between them, and the name is what '#' selectors
  // match.
  Ref<VisualElement> Add(VisualElement& parent, std::string_view classes, std::string name = {}) {
    auto element = Named(std::move(name));
    for (auto each : Split(classes, ' ')) element->AddToClassList(each);
    parent.Add(element);
    return element;
  }
  static float WidthOf(VisualElement& element) { return element.ResolvedStyle().Layout().width.Value(); }
};

}  // namespace

TEST(StyleSheet, TellsMistakesWithTheirPlaceAndKeepsTheRest) {
  const std::tuple<std::string_view, int, std::string_view> cases[] = {
      {"a { width: 1px }\nb {\n  widht: 2px;\n}", 3, "there is no property 'widht'"},
      {"a {\n  width: 2pt }", 2, "width: 'pt' is no unit"},
      {"a {\n\n  width: 2 }", 3, "'2' is no value for width"},
      {"a { align-items: middle }", 1, "'middle' is no value for align-items"},
      {"a { margin: 1px 2px 3px 4px 5px }", 1, "'1px 2px 3px 4px 5px' is no value for margin"},
      {"a { color: #12 }", 1, "color: '#12' is no colour"},
      {"a { color: rgb(1, 2 }", 1, "color: a ')' is missing"},
      {"a { width }", 1, "'width' has no value"},
      {"a { width: }", 1, "'' is no value for width"},
      {"a { opacity: 1.2.3 }", 1, "opacity: '1.2.3' is no number"},
      {"a { background-image: url(\"x\n }", 1, "background-image: a \" is missing"},
      {"\na:hoover { }", 2, "a:hoover: there is no state 'hoover'"},
      {"a + b { }", 1, "a + b: '+' has no place here"},
      {"a > { }", 1, "a >: '>' has no place here"},
      {", a { }", 1, ": there is no selector"},
      {"@import 'x.css';\na { }", 1, "'@import 'x.css'' is no rule"},
      {"a {\n  width: 1px;", 1, "the rule has no end"},
      {"a { b { width: 1px } }", 1, "there is a rule within the rule"},
      {"a { } }", 1, "'' is no rule"},
      {"/* a { }", 1, "the comment has no end"},
  };
  for (auto& [text, line, message] : cases) {
    auto sheet = StyleSheet::Read(text, "x.css");
    // Exactly one message: a mistake must not set off others after it.
    ASSERT_EQ(sheet->Errors().size(), 1u) << text;
    EXPECT_EQ(sheet->Errors()[0].ToString(), fmt::format("x.css:{}: {}", line, message));
  }
  // Whatever is cut off or doubled: no crash.
  const std::string_view whole =
      "/* c */ .a > B:hover, #n { --x: var(--y, rgba(1, 2, 3, .5)); transition: all .2s cubic-bezier(0, 0, 1, 1) } ";
  // Three texts for each place: the start alone, the rest alone, and the start followed by
  // everything from half way back. For i = 10 the characters 5 to 9 come twice. The results are
  // not looked at; reading merely has to come to an end.
  for (size_t i = 0; i <= whole.size(); ++i) {
    StyleSheet::Read(whole.substr(0, i), "x.css");
    StyleSheet::Read(whole.substr(i), "x.css");
    StyleSheet::Read(fmt::format("{}{}", whole.substr(0, i), whole.substr(i / 2)), "x.css");
  }
}

TEST_F(StyleSheetTest, MatchesSelectors) {
  // The tree is root, page, list, row, label, each inside the one before. The name "items" belongs
  // to the list.
  auto page = Add(root, "page dark"), list = Add(*page, "list", "items"), row = Add(*list, "row first");
  auto label = Make<Label>("x");
  label->AddToClassList("title");
  row->Add(label);
  label->SetCheckedPseudoState(true);
  const std::pair<std::string_view, bool> cases[] = {
      {".title", true},
      {"Label", true},
      {"TextElement", true},  // a base class
      {"VisualElement", true},
      {"Button", false},
      {"*", true},
      {"Label.title:checked", true},
      {"Label.title:hover", false},
      {":enabled", true},
      {".page .title", true},
      {".page.dark #items > .row > Label", true},
      {".page > .title", false},
      {".title .page", false},
      {".dark > .list .first > .title", true},
      {".list > .list > .title", false},
      {"#items .row, .nothing", true},
      {":root .title", true},
  };
  for (auto& [selector, matches] : cases) {
    // Doubled braces are how fmt writes a single one.
    auto sheet = Sheet(fmt::format("{} {{ width: 7px }}", selector));
    page->AddStyleSheet(sheet);
    // The rule "#items .row, .nothing" fits the row and not the label, so that case looks at the
    // row's width.
    const bool isComma = selector.contains(',');  // its first part is the row's
    EXPECT_EQ(WidthOf(isComma ? *row : static_cast<VisualElement&>(*label)) == 7, matches) << selector;
    // Taken off again, or a match from this case would show up in the next.
    page->RemoveStyleSheet(sheet);
  }
}

TEST_F(StyleSheetTest, GoesBackToTheNearestAncestorThatLeavesAChoice) {
  // Seen from the leaf, the nearest .b is a child of "other" and not of .a, so a search that stops
  // there fails. It has to go on upwards to the outer .b, whose parent is .a.
  auto a = Add(root, "a"), b = Add(*a, "b"), other = Add(*b, ""), nearer = Add(*other, "b"), leaf = Add(*nearer, "c");
  root.AddStyleSheet(Sheet(".a > .b .c { width: 7px }"));
  EXPECT_EQ(WidthOf(*leaf), 7);
}

TEST_F(StyleSheetTest, OrdersBySpecificityThenNearnessThenPlace) {
  auto page = Add(root, "page"), box = Add(*page, "box", "it");
  root.AddStyleSheet(Sheet("#it { width: 1px } .page .box { height: 1px } .box { left: 1px; right: 1px; top: 1px }"));
  // The page is nearer to the box than the root, but nearness decides only between equally
  // specific rules. So #it keeps the width at 1 and .page .box the height, while left and right go
  // to the page's sheets.
  page->AddStyleSheet(Sheet(".box { width: 2px; height: 2px; left: 2px; right: 2px } .box { right: 3px }"));
  // Same element, same specificity: the sheet added later wins, so left is 4. Within one sheet the
  // later rule wins, which makes right 3.
  page->AddStyleSheet(Sheet(".box { left: 4px }"));
  box->Style().SetTop(5);
  auto& style = box->ResolvedStyle().Layout();
  EXPECT_EQ(style.width, Length(1));
  EXPECT_EQ(style.height, Length(1));
  EXPECT_EQ(style.inset.left, Length(4));
  EXPECT_EQ(style.inset.right, Length(3));
  EXPECT_EQ(style.inset.top, Length(5));
  // Null takes the inline value away, and the sheet's 1px shows again.
  box->Style().SetTop(StyleKeyword::Null);
  EXPECT_EQ(box->ResolvedStyle().Layout().inset.top, Length(1));
}

TEST_F(StyleSheetTest, ReadsValues) {
  auto box = Add(root, "box");
  root.AddStyleSheet(Sheet(R"(.box {
    margin: 1px 2px; padding: 1px 2px 3px; border: 2px solid red; border-radius: 4px; flex: 2; inset: 0 auto;
    font-weight: bold; font-style: italic; font-size: 200%; text-align: middle-center; color: rgba(255, 0, 0, 50%);
    background-image: url(icons/heart.svg); background-size: cover; background-position: right 3px center;
    background-repeat: repeat-x; translate: -50% 3px; rotate: 0.5turn; scale: 2; transform-origin: left 20px;
    text-shadow: 1px 2px 3px #0008; overflow: hidden; white-space: pre-wrap; slice: 5; opacity: .5;
    max-width: 5px; max-width: initial;
  })"));
  auto& layout = box->ResolvedStyle().Layout();
  // Sides are stored as left, top, right, bottom, while the text starts at the top. So "1px 2px
  // 3px" becomes 2, 1, 2, 3.
  EXPECT_EQ(layout.margin, (Sides<Length>{2, 1, 2, 1}));
  EXPECT_EQ(layout.padding, (Sides<Length>{2, 1, 2, 3}));
  EXPECT_EQ(layout.border, Sides<float>::All(2));
  EXPECT_EQ(layout.inset, (Sides<Length>{Length::Auto(), 0, Length::Auto(), 0}));
  EXPECT_EQ(layout.flexGrow, 2);
  // The later "initial" replaces the 5px before it and leads back to no limit.
  EXPECT_TRUE(layout.maxWidth.IsNone());
  // A single number for flex is the growth, and the basis becomes 0% instead of auto.
  EXPECT_EQ(layout.flexBasis, Length::Percent(0));
  auto& text = box->ResolvedStyle().Text();
  EXPECT_EQ(text.fontStyle, FontStyle::BoldAndItalic);
  // A percentage of the inherited size, which is 14 here, and already worked out. The translate
  // below keeps its percent, as does the origin.
  EXPECT_EQ(text.fontSize, Length(28));
  EXPECT_EQ(text.align, TextAnchor::MiddleCenter);
  EXPECT_EQ(text.color, (Color{1, 0, 0, 0.5f}));
  EXPECT_EQ(text.shadow.blurRadius, 3);
  auto& look = box->ResolvedStyle().Box();
  // Resolved against the folder of the sheet's own path.
  EXPECT_EQ(*look.background.path, "src/test/icons/heart.svg");
  EXPECT_EQ(look.backgroundSize, BackgroundSizeType::Cover);
  EXPECT_EQ(look.backgroundX, (BackgroundPosition{BackgroundPositionKeyword::Right, 3}));
  // The offset of 3px belongs to "right"; "center" alone is the default position.
  EXPECT_EQ(look.backgroundY, BackgroundPosition{});
  EXPECT_EQ(look.backgroundRepeat, (BackgroundRepeat{Repeat::Repeat, Repeat::NoRepeat}));
  EXPECT_EQ(look.topLeftRadius, Length(4));
  EXPECT_EQ(look.borderColor.left, (Color{1, 0, 0, 1}));
  EXPECT_EQ(look.slice, Sides<int32_t>::All(5));
  auto& transform = box->ResolvedStyle().Transform();
  EXPECT_EQ(transform.translate, (Translate{Length::Percent(-50), 3}));
  EXPECT_EQ(transform.rotate.angle, (Angle{0.5f, AngleUnit::Turn}));
  EXPECT_EQ(transform.scale, Scale(Vector2{2, 2}));
  EXPECT_EQ(transform.origin, (TransformOrigin{Length::Percent(0), 20}));
}

TEST_F(StyleSheetTest, ReadsPositionsInEitherOrder) {
  using enum BackgroundPositionKeyword;
  auto box = Add(root, "");
  // A lone keyword leaves the other axis at the centre, and an offset goes with the keyword before
  // it. Keywords tell their axis themselves, so "center right" means the same as "right center";
  // bare lengths are x and then y.
  const std::tuple<std::string_view, BackgroundPosition, BackgroundPosition> cases[] = {
      {"left", {Left, 0}, {Center, 0}},         {"bottom", {Center, 0}, {Bottom, 0}},
      {"top 3px", {Center, 0}, {Top, 3}},       {"top left 2px", {Left, 2}, {Top, 0}},
      {"center right", {Right, 0}, {Center, 0}}, {"center bottom", {Center, 0}, {Bottom, 0}},
      {"10% 20px", {Left, Length::Percent(10)}, {Left, 20}}};
  for (auto& [text, x, y] : cases) {
    auto sheet = Sheet(fmt::format("VisualElement {{ background-position: {} }}", text));
    box->AddStyleSheet(sheet);
    EXPECT_EQ(box->ResolvedStyle().Box().backgroundX, x) << text;
    EXPECT_EQ(box->ResolvedStyle().Box().backgroundY, y) << text;
    box->RemoveStyleSheet(sheet);
  }
  // Two keywords for one axis, or one word too many, is a single mistake.
  for (auto text : {"top bottom", "left right", "center center center"}) {
    auto sheet = StyleSheet::Read(fmt::format("a {{ background-position: {} }}", text), "x.css");
    EXPECT_EQ(sheet->Errors().size(), 1u) << text;
  }
}

TEST_F(StyleSheetTest, ReadsFlexAsBrowsersDo) {
  struct Case {
    std::string_view text;
    float grow, shrink;
    Length basis;
  };
  // The basis may stand before or after the numbers. Left out, growth and shrink are both 1 beside
  // a length, so "30px" grows though the initial value does not.
  for (auto& [text, grow, shrink, basis] : std::vector<Case>{{"initial", 0, 1, Length::Auto()},
                                                             {"auto", 1, 1, Length::Auto()},
                                                             {"none", 0, 0, Length::Auto()},
                                                             {"30px", 1, 1, 30},
                                                             {"2 30px", 2, 1, 30},
                                                             {"30px 2 3", 2, 3, 30},
                                                             {"0 0 50%", 0, 0, Length::Percent(50)}}) {
    auto box = Add(root, "box");
    // :root fits the element the sheet is attached to, here the box itself.
    box->AddStyleSheet(Sheet(fmt::format(":root {{ flex: {} }}", text)));
    auto& layout = box->ResolvedStyle().Layout();
    EXPECT_EQ(std::tuple(layout.flexGrow, layout.flexShrink, layout.flexBasis), std::tuple(grow, shrink, basis))
        << text;
  }
}

TEST_F(StyleSheetTest, InheritsTextAndVisibilityAlone) {
  auto parent = Add(root, "parent"), child = Add(*parent, "");
  root.AddStyleSheet(Sheet(".parent { font-size: 20px; visibility: hidden; width: 5px; opacity: 0.5; color: red }"));
  // The child has no rule of its own. Font size and visibility come down from the parent; width
  // and opacity stay at their defaults of auto and 1.
  EXPECT_EQ(child->ResolvedStyle().FontSize(), 20);
  EXPECT_EQ(child->ResolvedStyle().Text().visibility, Visibility::Hidden);
  EXPECT_TRUE(child->ResolvedStyle().Layout().width.IsAuto());
  EXPECT_EQ(child->ResolvedStyle().Transform().opacity, 1);
  // An inline change on the parent reaches the child's inherited value without an update of the
  // panel.
  parent->Style().SetFontSize(30);
  EXPECT_EQ(child->ResolvedStyle().FontSize(), 30);
}

TEST_F(StyleSheetTest, FillsInVariables) {
  auto page = Add(root, "dark"), box = Add(*page, "box");
  // --line and --loop need each other, as do --a and --b, so none of them has a value. The second
  // values inside the loop do not rescue it; only one given by a user from outside counts, as in
  // top and right.
  auto sheet = Sheet(R"(
    :root { --edge: 10px; --ink: white; --line: var(--loop); --loop: var(--line); --double: var(--edge) var(--edge) }
    .dark { --ink: black }
    .box { width: var(--edge); color: var(--ink); height: var(--nothing, 3px); left: 4px; margin: var(--double) }
    .box { left: var(--nothing); top: var(--loop, 6px); --local: var(--ink) }
    .box { --a: var(--b, 1px); --b: var(--a, 2px); right: var(--a, 7px) }
    .inner { --edge: var(--nothing); width: var(--edge, 8px); color: var(--edge) })");
  root.AddStyleSheet(sheet);
  EXPECT_EQ(WidthOf(*box), 10);
  auto& layout = box->ResolvedStyle().Layout();
  EXPECT_EQ(layout.height, Length(3));
  // A var() without a value or a substitute voids the declaration only after it has won. The
  // earlier 4px is not taken up again, and left falls to its default.
  EXPECT_TRUE(layout.inset.left.IsAuto());
  EXPECT_EQ(layout.inset.top, Length(6));
  EXPECT_EQ(layout.inset.right, Length(7));
  // The variable holds two values, which the shorthand takes apart after they are filled in.
  EXPECT_EQ(layout.margin.left, Length(10));
  EXPECT_EQ(box->ResolvedStyle().Text().color, Color::Black());
  // The property is asked for by type: --ink comes as the black it stood for, 10px as the number
  // 10, and an unknown name as 0.
  EXPECT_EQ(box->GetCustomProperty<Color>("--local"), Color::Black());
  EXPECT_EQ(box->GetCustomProperty<int>("--edge"), 10);
  EXPECT_EQ(box->GetCustomProperty<float>("--nothing"), 0);
  auto inner = Add(*box, "inner");
  EXPECT_EQ(WidthOf(*inner), 8);  // what it declares itself hides what it would inherit
  // With --edge void, the colour is void as well, and since colours are inherited it becomes the
  // box's black.
  EXPECT_EQ(inner->ResolvedStyle().Text().color, Color::Black());

  // Without the class the nearest --ink is the white one from the root.
  page->RemoveFromClassList("dark");
  EXPECT_EQ(box->ResolvedStyle().Text().color, Color::White());

  // Settles the styles first, so that the listener hears nothing of the changes above.
  panel->Update();
  int heard = 0;
  auto connection = box->RegisterCallback<CustomStyleResolvedEvent>([&] { ++heard; });
  sheet->SetVariable("--edge", 25);
  panel->Update();
  EXPECT_EQ(box->Layout().width, 25);
  EXPECT_EQ(heard, 1);
  // None of these three changes a value: the first is the same number again, the second names a
  // variable that holds a colour, the third one that is not in the sheet.
  sheet->SetVariable("--edge", 25);
  sheet->SetVariable("--ink", 5);        // no single number
  sheet->SetVariable("--unheard-of", 5);
  panel->Update();
  EXPECT_EQ(heard, 1);
  EXPECT_THROW(sheet->SetVariable("--edge", Length::Auto()), Error);
}

TEST_F(StyleSheetTest, RestylesWhatAClassCanReach) {
  auto page = Add(root, "page"), box = Add(*page, "box"), plain = Add(*page, "plain"), inner = Add(*plain, "box");
  // The first rule reaches down to any depth, the second needs both classes on one element, and
  // the third hangs on a state and not on a class.
  root.AddStyleSheet(Sheet(".wide .box { width: 9px } .plain.wide { width: 8px } .page:checked .box { height: 3px }"));
  EXPECT_TRUE(box->ResolvedStyle().Layout().width.IsAuto());
  EXPECT_TRUE(inner->ResolvedStyle().Layout().width.IsAuto());
  page->AddToClassList("wide");
  EXPECT_EQ(WidthOf(*box), 9);
  EXPECT_EQ(WidthOf(*inner), 9);
  EXPECT_TRUE(plain->ResolvedStyle().Layout().width.IsAuto());
  page->RemoveFromClassList("wide");
  // Now the class sits on plain: it reaches plain itself and the box within, but not the box
  // beside it.
  plain->AddToClassList("wide");
  EXPECT_TRUE(box->ResolvedStyle().Layout().width.IsAuto());
  EXPECT_EQ(WidthOf(*inner), 9);
  EXPECT_EQ(WidthOf(*plain), 8);
  page->SetCheckedPseudoState(true);
  EXPECT_EQ(box->ResolvedStyle().Layout().height, Length(3));

  // A moved element takes the rules of its new place.
  root.Add(inner);
  // Its 9px came from plain, which still has the class but is no longer above it.
  EXPECT_TRUE(inner->ResolvedStyle().Layout().width.IsAuto());
}

TEST_F(StyleSheetTest, ChangesValuesOverTime) {
  auto box = Add(root, "box");
  // The transition names opacity, one second long after a delay of one second. Width is not named
  // and jumps.
  root.AddStyleSheet(Sheet(".box { opacity: 1; width: 10px; transition: opacity 1s linear 1s }"
                           ".box.faded { opacity: 0; width: 20px }"));
  // A transition needs a value to start from, so the old style has to be settled before the class
  // is added.
  panel->Update();
  box->AddToClassList("faded");
  panel->Update();
  EXPECT_EQ(box->ResolvedStyle().Transform().opacity, 1);
  EXPECT_EQ(box->Layout().width, 20);
  clock.Advance(1.5);
  panel->Update();
  // Of 1.5 seconds the first goes to the delay, and half the change is done: 1 - 0.5 = 0.5. At 2.5
  // seconds it is over.
  EXPECT_NEAR(box->ResolvedStyle().Transform().opacity, 0.5f, 1e-3f);
  clock.Advance(1);
  panel->Update();
  EXPECT_EQ(box->ResolvedStyle().Transform().opacity, 0);
}

TEST_F(StyleSheetTest, ChangesOverTimeLeaveNobodyBehind) {
  auto outer = Add(root, "outer"), box = Add(*outer, "box"), inner = Add(*box, "inner");
  root.AddStyleSheet(Sheet(".box { color: black; transition: color 1s linear } .box.lit { color: white }"));
  panel->Update();
  box->AddToClassList("lit");
  panel->Update();
  clock.Advance(0.5);
  panel->Update();
  // Half way through, the box's colour also runs through this child, which inherits it. A change
  // of the child's own must still reach the layout.
  inner->Style().SetWidth(50);
  panel->Update();
  EXPECT_EQ(inner->Layout().width, 50);
}

TEST_F(StyleSheetTest, EndsChangesThatAreOvertaken) {
  auto box = Add(root, "box moving");
  root.AddStyleSheet(
      Sheet(".box { opacity: 0 } .box.moving { transition: opacity 1s linear } .box.shown { opacity: 1 }"));
  // Moves the clock, updates and reads. With 0 seconds it settles a change without letting time
  // pass.
  auto opacity = [&](double seconds) {
    clock.Advance(seconds);
    panel->Update();
    return box->ResolvedStyle().Transform().opacity;
  };
  opacity(0);
  box->AddToClassList("shown");
  opacity(0);
  EXPECT_NEAR(opacity(0.5), 0.5f, 1e-3f);
  box->RemoveFromClassList("shown");  // back from where it is
  // The way back starts at the 0.5 reached so far and takes the full second again, so half a
  // second later it is at 0.25.
  EXPECT_NEAR(opacity(0), 0.5f, 1e-3f);
  EXPECT_NEAR(opacity(0.5), 0.25f, 1e-3f);
  box->AddToClassList("shown");
  // Without the transition the value goes to its end at once, even in the middle of a change.
  box->RemoveFromClassList("moving");
  EXPECT_EQ(opacity(0), 1);

  box->AddToClassList("moving");
  opacity(0);
  box->RemoveFromClassList("shown");
  EXPECT_NEAR(opacity(0), 1, 1e-3f);
  EXPECT_NEAR(opacity(0.5), 0.5f, 1e-3f);
  // Leaving the tree ends the change, so on its return the box is at 0 and does not go on from
  // 0.5.
  box->RemoveFromHierarchy();  // nobody sees the rest
  root.Add(box);
  EXPECT_EQ(opacity(0), 0);
  box->RemoveFromHierarchy();
  // What changes while the box is outside the tree is not played afterwards, though the class with
  // the transition is still there.
  box->AddToClassList("shown");
  root.Add(box);
  EXPECT_EQ(opacity(0), 1);
}

TEST_F(StyleSheetTest, AppliesTheStyleAttributeOfMarkup) {
  auto asset = VisualTreeAsset::Read(R"-(
      <Template><VisualElement name="a" style="display: none; width: 5px; color: var(--ink)"/>
      <VisualElement name="b" style="margin: 5px; margin-left: var(--gap); margin-top: 1px; transition: opacity 1s linear"/>
      </Template>)-",
                                     "a.xml");
  EXPECT_FALSE(asset->ImportedWithErrors());
  root.AddStyleSheet(Sheet(":root { --ink: red; --gap: 9px } #a { width: 1px; color: white }"));
  asset->CloneTree(root.Share());
  auto a = root.Q("a");
  EXPECT_FALSE(a->IsDisplayed());
  // The attribute is written into the inline style, so it beats even the #a rule. That holds for
  // the colour too, though it had to wait for its variable.
  EXPECT_EQ(a->Style().Width(), StyleLength(5));
  EXPECT_EQ(a->ResolvedStyle().Text().color, (Color{1, 0, 0, 1}));
  auto b = root.Q("b");
  auto margin = b->ResolvedStyle().Layout().margin;
  // Later entries of the attribute override the shorthand side by side: left is 9 from the
  // variable, top 1, and right keeps the 5.
  EXPECT_EQ((std::array{margin.left, margin.top, margin.right}), (std::array<Length, 3>{9, 1, 5}));
  panel->Update();
  // The transition given in the attribute also applies to values set from code.
  b->Style().SetOpacity(0);
  panel->Update();
  clock.Advance(0.5);
  panel->Update();
  EXPECT_NEAR(b->ResolvedStyle().Transform().opacity, 0.5f, 1e-3f);

  auto broken = VisualTreeAsset::Read("<Template>\n<VisualElement style=\"wdth: 5px\"/></Template>", "b.xml");
  ASSERT_EQ(broken->Errors().size(), 1u);
  // The line counts within the markup, whose second line holds the element.
  EXPECT_EQ(broken->Errors()[0].ToString(), "b.xml:2: there is no property 'wdth'");
}

}  // namespace Vaziza::Engine
