// Shows a template at any size without running the program: see docs/preview.md.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <nlohmann/json.hpp>
#include <thread>

#include "base/Arguments.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "device/AppearanceManager.h"
#include "device/ApplicationSettings.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "device/SettingsStore.h"
#include "engine/FrameLoop.h"
#include "engine/device/Plugins.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "engine/window/Window.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/RightToLeft.h"
#include "loopback/server/LocalContent.h"
#include "social/User.h"
#include "ui/UIView.h"
#include "ui/VisualTreeFactory.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/TextSprites.h"

// Graphics drivers keep some memory to the end, and this program is over soon.
extern "C" int __lsan_is_turned_off() { return 1; }

using namespace Vaziza;
using namespace Vaziza::Engine;

namespace {

// Printed after the message of each exception that gets to main.
constexpr std::string_view Usage =
    "usage: preview TEMPLATE [ATTRIBUTE=VALUE]... [--style FILE]... [--size WIDTHxHEIGHT] [--scale FACTOR]\n"
    "               [--dark] [--rtl] [--language CODE] [--class NAME]... [--after SECONDS] [--json FILE] [--png FILE]\n";

// What the command line asks for. The size is in unscaled units, and Run multiplies it by the
// scale to get pixels. An empty json or png means that no such output is wanted.
struct Options {
  std::string markup;
  std::vector<std::string> styles, classes, attributes;
  Vector2Int size{390, 844};
  float scale = 1, seconds = 1;
  bool isDark = false;
  std::string language = "en", json, png;
};

// The first word without dashes is the template and later ones are attributes of it, wherever
// options stand between them: "Button text=Hi --dark" gives the markup "Button" and one attribute.
// --rtl and --language write the same field, so the last of them wins.
Options ReadOptions(Arguments arguments) {
  Options options;
  while (auto name = arguments.Next()) {
    if (name == "--style") options.styles.push_back(arguments.Value());
    else if (name == "--class") options.classes.push_back(arguments.Value());
    else if (name == "--json") options.json = arguments.Value();
    else if (name == "--png") options.png = arguments.Value();
    else if (name == "--size") options.size = arguments.Size();
    else if (name == "--scale") options.scale = arguments.Number<float>();
    else if (name == "--after") options.seconds = arguments.Number<float>();
    else if (name == "--dark") options.isDark = true;
    else if (name == "--rtl") options.language = "ar";
    else if (name == "--language") options.language = arguments.Value();
    else if (name->starts_with("--")) arguments.Refuse();
    else if (!options.markup.empty()) options.attributes.emplace_back(*name);
    else options.markup = *name;
  }
  if (options.markup.empty()) throw Error("which template?");
  return options;
}

// A file by its path, else the template of that name wherever it is in the sources.
std::string FindTemplate(const std::string& name) {
  if (std::filesystem::exists(name)) return std::filesystem::absolute(name).string();
  // The link leads to the running program itself, so the sources are found from any working
  // directory. Beside the program there has to be "src"; canonical follows it if it is a link, and
  // throws if it is missing.
  const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  const auto sources = std::filesystem::canonical(build / "src").parent_path();
  for (auto folder : {"src", "tools"}) {
    // The first match ends the search, so src goes before tools. Within a folder the order isn't
    // defined, which matters if two templates share a name.
    for (auto& entry : std::filesystem::recursive_directory_iterator(sources / folder)) {
      if (entry.path().filename() == name + ".xml") return entry.path().string();
    }
  }
  throw Error(fmt::format("there is no template {}", name));
}

// Calls itself for the children, so the result is nested like the tree. "children" comes into
// being with the first push_back: an element without any has no such entry.
nlohmann::ordered_json Describe(const VisualElement& element) {
  const Rect& layout = element.Layout();
  std::string classes;
  for (auto& name : element.GetClasses()) classes += (classes.empty() ? "" : " ") + name;
  nlohmann::ordered_json description{{"type", element.Class().Name()}, {"name", element.Name()}, {"class", classes},
                                     {"x", layout.x},                  {"y", layout.y},
                                     {"width", layout.width},          {"height", layout.height}};
  for (auto& child : element.PhysicalChildren()) description["children"].push_back(Describe(*child));
  return description;
}

// What views need besides a panel: time that passes, work in the background, texts.
class Stage {
 public:
  // The clock and the database have to be set before modules load, since loading already runs
  // frames. Texts and fonts of the language follow when the modules are there.
  explicit Stage(const std::string& language) {
    Clock::SetCurrent(&_clock);
    Localization::LocalizationManager::SetDatabase(_strings.get());
    const std::string modules[] = {"LocalizationManager", "FileManager", "DownloadManager", "AssetManager",
                                   "Images", "Shaders", "VirtualSceneManager", "Scenes", "DescriptorManager",
                                   "CharacterManager", "AvatarImages", "FurnitureManager"};
    _modules = ModuleLoader::FromClasses(modules);
    // Loading goes on over several frames, so they are run here until it is complete. The
    // constructor returns with all modules loaded.
    Finish(Async::Run([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); }));
    _strings->Load(language);
    InterfaceAssets::Get()->SetLanguage(language);
    UI::UIScrollView::TouchBehaviour = UI::TouchScrollBehavior::Elastic;
    UI::VisualTreeFactory::Instance();  // from now on markup makes views from their templates
    User::SetLocal(User::Get("you", "you"));  // most pages are for those who are signed in
  }
  // Goes back in the reverse order of the constructor. Unloading needs frames too, so the clock
  // stays until that is done; the global pointers are cleared before the members they point to are
  // gone.
  ~Stage() {
    User::SetLocal(nullptr);
    Finish(Async::Run([this] { return _modules->UnloadModulesAsync(); }));
    Localization::LocalizationManager::SetDatabase(nullptr);
    Clock::SetCurrent(nullptr);
  }
  // Runs 60 frames for each second asked for: 0.5 gives 30, and 0 gives none. Frames spent on
  // waiting for downloads come on top of these.
  void Show(double seconds) {
    auto updating = _loop.Add(Phase::Interface, "Panels", [] { ForEachPanel(&Panel::Update); });
    auto drawing = _loop.Add(Phase::Draw, "Panels", [] {
      ForEachPanel([](Panel& panel) {
        if (panel.Settings()->targetTexture && panel.IsDirty()) panel.Draw();  // on things in scenes
      });
    });
    int patience = 2000;  // frames; some pages never end loading
    constexpr double Hardly = 0.001;  // time has to pass between downloads
    for (int i = 0; i < seconds * 60; ++i) {
      RunFrame();
      // Waits after each frame until no work is running. Patience is shared by the whole call:
      // 2000 frames of 0.001 seconds add 2 seconds to the clock at most, and after that the
      // remaining frames run without waiting.
      for (; patience > 0 && AsyncContext::AnyRunning(); --patience) RunFrame(Hardly);
    }
  }

 private:
  static void ForEachPanel(const std::function<void(Panel&)>& action) {  // it may add some
    // An index, and the size read anew each time, because a panel added by the action could
    // invalidate iterators. The shared pointer keeps the panel alive until the action returns.
    for (size_t i = 0; i < Panel::All().size(); ++i) action(*Panel::All()[i]->shared_from_this());
  }
  // There is no limit here, unlike in Show: work that never completes would keep this loop going.
  void Finish(const Ref<AsyncContext>& context) {
    while (!context->IsCompleted()) RunFrame();
  }
  // Time in the preview moves by what is passed here, however long the frame really takes. The
  // sleep doesn't count for it.
  void RunFrame(double seconds = 1 / 60.0) {
    _clock.Advance(seconds);
    _loop.RunFrame();
    std::this_thread::sleep_for(std::chrono::milliseconds(2));  // files are read by other threads
  }

  // Previews may run side by side.
  const std::filesystem::path _folder =
      std::filesystem::temp_directory_path() / fmt::format("vaziza-preview-{}", getpid());
  // Declared between the path and the store on purpose: members are destroyed in reverse order, so
  // the store is gone by then and the path is still there. With the error code, a failure to
  // remove the folder doesn't throw.
  const Connection _removeFolder{[this] {
    std::error_code ignored;
    std::filesystem::remove_all(_folder, ignored);
  }};
  SettingsStore _settings{_folder};
  ManualClock _clock;
  FrameLoop _loop;
  Plugins _plugins;
  AsyncRuntime _runtime;
  Loopback::LocalContent _content;
  // Owned here, while LocalizationManager has a plain pointer to it; the destructor takes that
  // back first.
  std::unique_ptr<Localization::LocalizationDatabase> _strings =
      Localization::LocalizationDatabase::CreateForProgram();
  std::unique_ptr<ModuleLoader> _modules;
};

// Builds a panel with the template in it, lets time pass, then writes what was asked for. Locals
// are destroyed in reverse order, so the panel goes before the stage, and the stage before the
// device and the window.
int Run(const Options& options) {
  // The default 390x844 at a scale of 2 makes 780x1688 pixels.
  const Vector2Int pixels{SaturateRounded<int>(options.size.x * options.scale),
                          SaturateRounded<int>(options.size.y * options.scale)};
  ManualWindow window(pixels);
  std::optional<GraphicsDevice> device;
  // Only a picture needs a device; the layout for --json is made without one.
  if (!options.png.empty()) device.emplace(window);

  const auto fonts = InterfaceAssets::Get();  // to be there before the first panel is
  Stage stage(options.language);
  UI::TextSprites::Install();
  UI::AppearanceManager::SetAppearance(options.isDark ? Appearance::Dark : Appearance::Light);
  auto settings = std::make_shared<PanelSettings>();
  auto panel = Panel::Create(settings);
  // Pixels and dpi grow by the same factor, so a larger scale gives a sharper picture and not more
  // room. The classes below therefore go by the unscaled size.
  panel->SetDisplay(pixels, settings->referenceDpi * options.scale);
  auto& root = panel->VisualTree();
  // A square counts as portrait.
  Screen::SetLandscape(options.size.x > options.size.y);
  root->AddToClassList(Screen::IsLandscape() ? "landscape" : "portrait");
  root->EnableInClassList("large", Screen::IsLargeScreen(options.size.x, options.size.y));
  root->EnableInClassList("low", Screen::IsLowScreen(options.size.x, options.size.y));
  // Depends on the language, which the stage has loaded by now.
  root->EnableInClassList("rtl", Localization::RightToLeft::IsEnabled());

  // Mistakes in styles or markup don't stop the preview; they only make the program end with 1.
  bool hasMistakes = false;  // the log tells
  for (auto& style : options.styles) {
    auto sheet = StyleSheet::Load(std::filesystem::absolute(style).string());
    hasMistakes |= !sheet->Errors().empty();
    root->AddStyleSheet(std::move(sheet));
  }
  const auto markup = VisualTreeAsset::Load(FindTemplate(options.markup));
  hasMistakes |= markup->ImportedWithErrors();
  auto content = Make<VisualElement>();
  // The sheets of the application belong to the content, those of --style to the root above it.
  // The next line changes the first of them, so there has to be one.
  for (auto& sheet : ApplicationSettings().styles) content->AddStyleSheet(StyleSheet::Load(sheet));
  Screen::SetScreenSize(*content->StyleSheets().front(), options.size.x, options.size.y);
  Settings::Appearance.Set(options.isDark ? Appearance::Dark : Appearance::Light);
  UI::AppearanceManager::Load(content);
  for (auto& name : options.classes) content->AddToClassList(name);
  content->Style().SetFlexGrow(1);
  root->Add(content);
  Screen::SetRoot(content);  // popups open there
  markup->CloneTree(content);
  // Attributes go to the first element of the template, before views are bound.
  for (const std::string_view text : options.attributes) {
    auto& element = *content->PhysicalChildren().front();
    const auto end = text.find('=');
    const auto* attribute = element.Class().FindAttribute(text.substr(0, end));
    // "text=Hi" has its sign at 4, so the value begins at 5. Without a sign, end is the largest
    // number; the minimum brings the start to the end of the text, and the value is empty instead
    // of substr throwing.
    if (!attribute || !attribute->read(element, text.substr(std::min(end, text.size() - 1) + 1))) {
      throw Error(fmt::format("{} has no attribute like {}", element.Class().Name(), text));
    }
  }
  UI::UIView::BindHierarchy(content.get());
  stage.Show(options.seconds);
  // Looks at the layout after the last frame. The warning goes to standard error, so that JSON on
  // the standard output stays whole.
  for (auto& page : content->PhysicalChildren()) {
    if (page->Layout().height > 0 || page->Layout().width <= 0) continue;  // what isn't displayed has neither
    std::cerr << fmt::format("preview: {0} has no height, so nothing of it is seen. In the client a page is stretched by what "
                             "shows it; here a file of markup can do that: <Template><{0} style=\"flex-grow: 1\"/></Template>\n",
                             page->Class().Name());
  }

  if (!options.json.empty()) {
    const std::string json = Describe(*root).dump(1) + "\n";
    if (options.json == "-") std::cout << json;
    else if (!(std::ofstream(options.json) << json)) throw Error(fmt::format("{} cannot be written", options.json));
  }
  if (device) {
    // Seen wherever the panel leaves pixels transparent.
    device->Clear(options.isDark ? Color::Black() : Color::White());
    panel->Draw();
    device->ReadPixels().WritePng(options.png);
  }
  // Elements leave the tree while the stage and its modules are still there.
  root->Clear();
  Screen::SetRoot(nullptr);
  // Becomes 0 or 1; main returns 2 for exceptions.
  return hasMistakes;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    return Run(ReadOptions({count, arguments}));
  } catch (const std::exception& error) {
    std::cerr << "preview: " << error.what() << '\n' << Usage;
    return 2;
  }
}
