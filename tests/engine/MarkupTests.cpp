/*
 * Reads small templates, makes elements of them and compares the resulting trees, errors and
 * styles with what is expected. Mistakes within a template do not throw: they are collected in the
 * asset, which can still be instantiated, whereas loading a file that does not exist throws. Files
 * can name further templates and style sheets, relative to themselves. Factories, the filter for
 * outside names and the loaded assets outlive a test, so the tests that set or fill them from
 * outside clean up at their end.
 */
#include "engine/ui/Markup.h"

#include "base/Resources.h"
#include "engine/PanelTest.h"
#include "engine/ui/Slider.h"
#include "engine/ui/StyleSheet.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

// Writes a tree in one line, with the children in parentheses behind their parent, as in
// "VisualElement a(Label b, Button)". It calls itself for each child, and a comma is left out
// right after an opening parenthesis.
std::string Outline(const VisualElement& element) {
  std::string text = element.ToString();
  if (element.ChildCount() == 0) return text;
  text += "(";
  for (auto& child : element.Children()) text += (text.ends_with('(') ? "" : ", ") + Outline(*child);
  return text + ")";
}

// Wraps the markup in the root that a template needs, so the outermost element of the result is a
// TemplateContainer. Errors are not looked at here.
std::string Outline(std::string_view markup) {
  return Outline(*VisualTreeAsset::Read(fmt::format("<Template>{}</Template>", markup), "a.xml")->Instantiate());
}

// What views do: the template of their own name makes a plain one, others get it with its content.
class Card : public VisualElement {
  ELEMENT(Card)
};
class SmallCard final : public Card {
  ELEMENT(SmallCard)
};
ELEMENT_CLASS(Card, VisualElement)
ELEMENT_CLASS(SmallCard, Card)

}  // namespace

TEST(Markup, MakesElements) {
  EXPECT_EQ(Outline("<VisualElement name='a'><Label name='b'/><Button/></VisualElement><Label/>"),
            "TemplateContainer(VisualElement a(Label b, Button), Label)");

  auto asset = VisualTreeAsset::Read(
      "<Template><SliderInt value='7' high-value='9' class='x  y' picking-mode='Ignore' focusable='false'/></Template>",
      "folder/Name.xml");
  EXPECT_EQ(asset->Name(), "Name");
  auto slider = asset->Instantiate()->Q<SliderInt>();
  EXPECT_EQ(slider->Value(), 7) << "the range comes first, however it is written";
  EXPECT_TRUE(slider->ClassListContains("y"));
  // The two spaces between x and y do not make an empty class: there are x, y and one that the
  // slider gives itself.
  EXPECT_EQ(slider->GetClasses().size(), 3u);
  EXPECT_EQ(slider->Picking(), PickingMode::Ignore);
  EXPECT_FALSE(slider->IsFocusable());
  EXPECT_EQ(slider->VisualTreeAssetSource(), asset);
  EXPECT_THROW(asset->CloneTree(nullptr), Error);
}

TEST(Markup, FactoriesHoldForDerivedClasses) {
  // Set for Card but used for SmallCard as well, which is handed in as the class, so Create makes
  // the derived element. The child is added before ApplyTo and therefore stands before the Label
  // of the markup.
  Card::StaticClass().SetFactory([](const ElementClass& elementClass, const MarkupNode& node) {
    auto element = elementClass.Create();
    element->Add(Named("made"));
    node.ApplyTo(*element);
    return element;
  });
  EXPECT_EQ(Outline("<SmallCard name='s'><Label/></SmallCard>"),
            "TemplateContainer(SmallCard s(VisualElement made, Label))");
  Card::StaticClass().SetFactory(nullptr);
}

TEST(Markup, TellsMistakesWithTheirLine) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"<Template>\n<Label>\n</Template>", "a.xml:3: Start-end tags mismatch"},
      {"<Tree/>", "a.xml:1: a template begins with <Template>"},
      {"<Template>\n\n<Nothing/></Template>", "a.xml:3: there is no element class Nothing"},
      {"<Template>\n<BaseSlider/></Template>", "a.xml:2: there is no element class BaseSlider"},
      {"<Template><Label txt=''/></Template>", "a.xml:1: Label has no attribute txt"},
      {"<Template><Label>text</Label></Template>",
       "a.xml:1: text has no place here: it is an attribute of its element"},
      {"<Template><Instance src='No.xml'/></Template>", "a.xml:1: there is no template No.xml"},
      {"<Template>\n<Style src='No.css'/></Template>", "a.xml:2: there is no style sheet No.css"},
  };
  for (auto& [markup, message] : cases) {
    auto asset = VisualTreeAsset::Read(markup, "a.xml");
    ASSERT_EQ(asset->Errors().size(), 1u) << markup;
    EXPECT_EQ(asset->Errors()[0].ToString(), message);
    EXPECT_TRUE(asset->ImportedWithErrors());
  }
  EXPECT_TRUE(VisualTreeAsset::Read("", "a.xml")->ImportedWithErrors());
  // Reading this by recursion without a limit could exhaust the stack. First the elements stay
  // open; then they are closed properly, and the depth alone has to give a single error.
  std::string deep;
  for (int i = 0; i < 100000; ++i) deep += "<VisualElement>";
  EXPECT_TRUE(VisualTreeAsset::Read("<Template>" + deep, "a.xml")->ImportedWithErrors());
  for (int i = 0; i < 100000; ++i) deep += "</VisualElement>";
  EXPECT_EQ(VisualTreeAsset::Read("<Template>" + deep + "</Template>", "a.xml")->Errors().size(), 1u);
}

TEST(Markup, FromOutsideNamesOnlyWhatItMay) {
  // Answers for the paths below "there:1", without that prefix. An empty optional means that there
  // is no such resource.
  auto mount = MountResources("there:1", [&](std::string path) -> std::optional<std::string> {
    if (path == "views/Row.xml") return "<Template><Label/></Template>";
    if (path == "top.css") return "Label { background-image: url('../../../assets/icons/close.svg') }";
    return std::nullopt;
  });
  // The template may name a Label but not a Button, which gives the second of the two errors
  // below.
  VisualTreeAsset::MayNameFromOutside = [](auto& elementClass) { return elementClass.Name() == "Label"; };
  auto asset = VisualTreeAsset::Read(
      "<Template><Style src='/top.css'/><Instance src='../views/Row.xml'/><Instance src='../../../src/ui/UIView.xml'/>"
      "<Label/><Button/></Template>", "there:1/views/Page.xml");
  // The style sheet and the Row are found. The other instance climbs higher than its mount
  // reaches, stays within it all the same and finds nothing there.
  ASSERT_EQ(asset->Errors().size(), 2u);
  EXPECT_EQ(asset->Errors()[0].ToString(), "there:1/views/Page.xml:1: there is no template there:1/src/ui/UIView.xml");
  EXPECT_EQ(asset->Errors()[1].ToString(), "there:1/views/Page.xml:1: there is no element class Button");
  // The first ".." removes "views" and the other two have nothing left to remove, so the path
  // cannot leave "there:1".
  EXPECT_EQ(ResolveResource("there:1/views", "../../../assets/icons/close.svg"), "there:1/assets/icons/close.svg");
  EXPECT_EQ(ResolveResource("src/views", "../a.css"), "src/a.css");
  EXPECT_FALSE(HasResource("there:2/views/Row.xml"));
  VisualTreeAsset::MayNameFromOutside = nullptr;
  // Loaded assets are kept by their path, and a later mount of the same name would otherwise get
  // these.
  VisualTreeAsset::Forget("there:1/");
  StyleSheet::Forget("there:1/");
}

TEST(Markup, ReadsFilesThatReferToOthers) {
  const TemporaryFolder temporary;
  const auto& folder = temporary.path;
  std::filesystem::create_directories(folder / "parts");
  WriteFile(folder / "Page.xml",
            "<Template><Style src='parts/Page.css'/><Instance src='parts/Row.xml' name='row'/></Template>");
  WriteFile(folder / "parts/Page.css", ".a { width: 5px }");
  // Names itself, which would never end. The inner instance is left out with an error and the
  // Label stays.
  WriteFile(folder / "parts/Row.xml", "<Template><Label class='a'/><Instance src='Row.xml'/></Template>");
  auto page = VisualTreeAsset::Load(folder / "Page.xml");
  // The second call returns the same asset instead of reading the file again.
  EXPECT_EQ(VisualTreeAsset::Load(folder / "Page.xml"), page);
  // Errors of a template that is referred to are its own and do not count for the page.
  EXPECT_FALSE(page->ImportedWithErrors());
  ASSERT_EQ(page->TemplateDependencies().size(), 1u);
  EXPECT_TRUE(page->TemplateDependencies()[0]->ImportedWithErrors()) << "it contains itself";
  auto tree = page->Instantiate();
  EXPECT_EQ(tree->StyleSheets().size(), 1u);
  // The name of an instance goes to the container that it makes.
  EXPECT_EQ(Outline(*tree), "TemplateContainer(TemplateContainer row(Label))");
  // The sheet hangs on the page, yet its rule reaches the Label within the instance.
  EXPECT_EQ(tree->Q<Label>()->ResolvedStyle().Layout().width, Length(5));
  EXPECT_THROW(VisualTreeAsset::Load(folder / "Nothing.xml"), Error);
}

}  // namespace Vaziza::Engine
