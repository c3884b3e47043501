/*
 * Finds the markup and style sheets below the source folder at run time, so that a new file is
 * checked without being listed here. Markup is cloned into views that are left unbound, and each
 * view is then asked which of its bound elements don't fit. Class names in markup are compared
 * with those in the selectors of all sheets, and variables that are used with those that are set.
 * Mistakes are reported with their place, and one bad file doesn't keep the others from being
 * checked.
 */
#include <filesystem>

#include "base/Pattern.h"
#include "base/Resources.h"
#include "engine/ui/Markup.h"
#include "engine/ui/StyleSheet.h"
#include "ui/TouchTest.h"
#include "ui/UIView.h"
#include "ui/VisualTreeFactory.h"

// All markup and style sheets of the program, wherever they stand.
namespace Vaziza::UI {

namespace {

std::vector<std::string> FindSources(std::string_view extension) {
  std::vector<std::string> found;
  // The link leads to the running program, so the search starts from its folder whatever the
  // working directory is.
  const auto root = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  using Files = std::filesystem::recursive_directory_iterator;
  // The iterator doesn't enter linked folders below the root unless it is told to.
  for (auto& entry : Files(root / "src", std::filesystem::directory_options::follow_directory_symlink)) {
    if (entry.path().extension() == extension) found.push_back(entry.path().lexically_relative(root).string());
  }
  // Directories are listed in no fixed order; sorting keeps reports the same from run to run.
  std::ranges::sort(found);
  return found;
}

std::set<std::string, std::less<>> FindStyledClasses() {
  // Comments and blocks are cut out before names are sought, or the ending of a file name would
  // pass for a class: ".a.b { background: url(x.png) }" leaves ".a.b" and gives a and b, but not
  // png.
  static const Pattern declarations(R"(/\*[\s\S]*?\*/|\{[^}]*\})"), name(R"(\.([A-Za-z_][\w-]*))");
  std::set<std::string, std::less<>> classes;
  for (auto& path : FindSources(".css")) {
    const auto selectors = declarations.Replace(ReadResource(path), [](auto&) { return " "; });
    for (auto& match : name.FindAll(selectors)) classes.emplace(match[1]);
  }
  return classes;
}

// Visits a node before its children, at any depth.
void ForEachNode(std::span<const Engine::MarkupNode> nodes,
                 const std::function<void(const Engine::MarkupNode&)>& action) {
  for (auto& node : nodes) {
    action(node);
    ForEachNode(node.children, action);
  }
}

// As in the program, but nothing is bound: views may need services for that.
Ref<Engine::VisualElement> CreateUnbound(const Engine::ElementClass& elementClass, const Engine::MarkupNode& node) {
  auto& views = VisualTreeFactory::Instance();
  // A template may hold an element of the very class it is named after. That one is created bare,
  // since instantiating it would clone the same template again, without end.
  const bool isOwnTemplate = node.asset->Name() == elementClass.Name();
  auto element = isOwnTemplate || !views.FindEntry(elementClass.Name()) ? elementClass.Create()
                                                                        : views.Instantiate(elementClass, {}, false);
  node.ApplyTo(*element);
  return element;
}

class Templates : public TouchTest {
 protected:
  Templates() {
    VisualTreeFactory::Instance();
    UIView::StaticClass().SetFactory(CreateUnbound);
  }
  // The factory belongs to the class and outlives the fixture, so later tests would get unbound
  // views if it weren't put back.
  ~Templates() override { UIView::StaticClass().SetFactory(VisualTreeFactory::CreateMentioned); }
};

}  // namespace

TEST_F(Templates, HaveAllThatTheirViewsAreBoundTo) {
  // A set, since the same mistake can turn up through several templates and is to be reported
  // once.
  std::set<std::string> mistakes;
  for (auto& path : FindSources(".xml")) {
    const auto markup = Engine::VisualTreeAsset::Load(path);
    for (auto& error : markup->Errors()) mistakes.insert(error.ToString());
    auto container = Engine::Make<Engine::VisualElement>();
    // An error ends the cloning of this file alone. It is noted, and whatever reached the
    // container is still looked through below.
    try {
      markup->CloneTree(container);
    } catch (const Error& error) {
      mistakes.insert(path + ": " + std::string(error.Message()));
    }
    container->ForEachInHierarchy([&](Engine::VisualElement& element) {
      auto* view = dynamic_cast<UIView*>(&element);
      if (!view) return;
      for (auto& mistake : view->FindBoundElements()) mistakes.insert(path + ": " + mistake);
    });
  }
  for (auto& mistake : mistakes) ADD_FAILURE() << mistake;
}

TEST_F(Templates, NameClassesThatExist) {
  const auto classes = FindStyledClasses();
  for (auto& path : FindSources(".xml")) {
    ForEachNode(Engine::VisualTreeAsset::Load(path)->TopLevel(), [&](const Engine::MarkupNode& node) {
      for (auto& [attribute, value] : node.attributes) {
        if (attribute != "class") continue;
        for (auto name : Split(value, ' ')) {
          // Two spaces in a row can give an empty name, which is no mistake.
          EXPECT_TRUE(name.empty() || classes.contains(name)) << fmt::format("{}:{}: {}", path, node.line, name);
        }
      }
    });
  }
}

TEST(StyleSheets, HaveNoMistakes) {
  for (auto& path : FindSources(".css")) {
    for (auto& error : Engine::StyleSheet::Load(path)->Errors()) ADD_FAILURE() << error.ToString();
  }
}

// One that nobody sets resets its property, without a word.
TEST(StyleSheets, UseVariablesThatAreSet) {
  // A use counts if the bracket closes right after the name. One with a fallback, such as
  // var(--gap, 4px), doesn't match and isn't checked.
  static const Pattern setting(R"((--[\w-]+)\s*:)"), use(R"(var\(\s*(--[\w-]+)\s*\))");
  std::map<std::string, std::string> sheets;
  for (auto& path : FindSources(".css")) sheets[path] = ReadResource(path);
  std::set<std::string, std::less<>> variables;
  for (auto& [path, sheet] : sheets) {
    for (auto& match : setting.FindAll(sheet)) variables.emplace(match[1]);
  }
  // A second pass, because a variable may be set in a sheet that comes after the one using it.
  for (auto& [path, sheet] : sheets) {
    for (auto& match : use.FindAll(sheet)) EXPECT_TRUE(variables.contains(match[1])) << path << ": " << match[1];
  }
}

}  // namespace Vaziza::UI
