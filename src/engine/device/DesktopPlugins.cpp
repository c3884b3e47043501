/*
 * Serves the engine's plugin interfaces with what a Linux desktop offers. UseDesktop puts one
 * small adapter into each slot it knows. Many pass their calls on to the Window, which they hold
 * by reference, so it has to outlive them; others read the environment, /sys or the user's
 * folders. Picking and saving media block, so these two coroutines move to workers of their own.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <ctime>
#include <filesystem>
#include <fstream>

#include <fcntl.h>
#include <spawn.h>

#include "engine/device/DesktopLook.h"
#include "engine/device/Device.h"
#include "engine/device/Folders.h"
#include "engine/device/PictureClipboard.h"
#include "engine/device/Plugins.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

// getenv gives null for what isn't set, which no std::string can be made from. Unset and empty
// look the same to callers.
std::string Environment(const char* name) {
  auto* value = getenv(name);
  return value ? value : "";
}

struct DesktopActivity final : ActivityPlugin {
  explicit DesktopActivity(Window& window) : window(window) {}
  void MoveTaskToBack() override { window.Close(); }  // nobody expects a program that was left to go on
  Window& window;
};

struct DesktopClipboard final : ClipboardPlugin {
  explicit DesktopClipboard(Window& window) : window(window) {}
  void SetText(const std::string& text) override { window.SetClipboard(text); }
  bool SetPicture(std::string png) override { return pictures.Set(std::move(png)); }
  Window& window;
  PictureClipboard pictures;
};

struct DesktopWeb final : WebPlugin {
  explicit DesktopWeb(Window& window) : window(window) {}
  void OpenUrl(const std::string& address, std::function<void()> failed) override {
    // Passed on as it is, not moved, because it is still needed here when the address is refused
    // at once. Calling an empty std::function would throw.
    if (!window.OpenAddress(address, failed) && failed) failed();
  }
  Window& window;
};

struct DesktopAppIcon final : AppIconPlugin {
  explicit DesktopAppIcon(Window& window) : window(window) {}
  void SetAppIcon(const Picture& icon) override { window.SetIcon(icon); }
  Window& window;
};

// The browser shows the pages, and the servers tell what came of them.
struct DesktopAges final : VerifyAgePlugin {
  explicit DesktopAges(Window& window) : window(window) {}
  Task<Result> VerifyAge(std::string address) override {
    co_return window.OpenAddress(address) ? Result::CannotDetermine : Result::Error;
  }
  Window& window;
};

struct DesktopWindow final : WindowPlugin {
  explicit DesktopWindow(Ref<const ScreenFacts> screen) : screen(std::move(screen)) {}
  int GetStatusBarHeight() override { return screen->statusBar; }
  int GetBottomInsetsHeight() override { return screen->bottomInset; }
  const Ref<const ScreenFacts> screen;
};

struct DesktopInfo final : DeviceInfoPlugin {
  DesktopInfo(Window& window, Ref<const ScreenFacts> screen) : window(window), screen(std::move(screen)) {}
  int GetSmallestScreenWidthDp() override {
    auto& now = window.Now();
    auto pixels = static_cast<float>(std::min(now.size.x, now.size.y));
    // 1280 by 800 pixels at a density of 2 give 400. A density in the screen facts goes before the
    // window's own.
    return static_cast<int>(pixels / screen->density.value_or(now.density));
  }
  std::string GetModelName() override {
    std::string name;
    std::ifstream file("/sys/class/dmi/id/product_name");
    return std::getline(file, name) && !name.empty() ? name : "Linux";
  }
  float GetBatteryTemperature() override {
    std::error_code error;
    // With an error code given, a missing folder makes an empty loop instead of an exception. The
    // first supply with a readable number wins: 305 is 30.5 degrees.
    for (auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", error)) {
      std::ifstream file(supply.path() / "temp");
      if (int tenths; file >> tenths) return static_cast<float>(tenths) / 10;
    }
    return 0;
  }
  bool IsTablet() override { return screen->isTablet; }
  bool IsDarkModeEnabled() override { return look.IsDark(); }
  Window& window;
  const Ref<const ScreenFacts> screen;
  // Asks for the first time while this is constructed. Until an answer is there, IsDarkModeEnabled
  // says false.
  DesktopLook look{[this] { darkModeChanged.Send(); }};
};

struct DesktopLocale final : LocalePlugin {
  std::string GetCultureName() override {  // "de_AT.UTF-8" is "de-AT"
    // In the order in which the C library lets one override the other.
    for (auto* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
      auto value = Environment(name);
      if (value.empty()) continue;
      // What follows a dot or an at sign is cut off: "sr_RS@latin" is "sr-RS", and "C.UTF-8" is
      // "C", which names no language and becomes "en-US".
      auto culture = Replace(value.substr(0, value.find_first_of(".@")), "_", "-");
      return culture == "C" || culture == "POSIX" ? "en-US" : culture;
    }
    return "en-US";
  }
  std::string GetLanguage() override {
    auto culture = GetCultureName();
    return culture.substr(0, culture.find('-'));
  }
  std::string GetTimezoneName() override {
    auto place = Environment("TZ");
    std::error_code ignored;
    // The link leads to a file such as /usr/share/zoneinfo/Europe/Vienna, of which "Europe/Vienna"
    // is kept. If it can't be read, the path is empty and UTC is the answer.
    if (place.empty()) place = std::filesystem::read_symlink("/etc/localtime", ignored);
    constexpr std::string_view Folder = "zoneinfo/";
    auto folder = place.find(Folder);
    if (folder != std::string::npos) place = place.substr(folder + Folder.size());
    return place.empty() ? "UTC" : place;
  }
  int GetTimezoneOffsetInHours() override {
    auto now = std::chrono::system_clock::to_time_t(Clock::Current().UtcNow());
    tm local{};
    localtime_r(&now, &local);
    // Seconds east of UTC, daylight saving included. Parts of an hour are dropped towards zero:
    // 19,800 gives 5, and -12,600 gives -3.
    return static_cast<int>(local.tm_gmtoff / 3600);
  }
};

std::filesystem::path PicturesFolder() {
  const std::string home = HomeFolder(), settings = Environment("XDG_CONFIG_HOME");
  std::ifstream file((settings.empty() ? home + "/.config" : settings) + "/user-dirs.dirs");
  constexpr std::string_view Key = "XDG_PICTURES_DIR=\"";
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with(Key) && line.ends_with('"')) {
      // Takes what is between the quotes: "$HOME/Bilder" becomes Bilder in the home folder.
      // Without the file or such a line, Pictures is used.
      return Replace(line.substr(Key.size(), line.size() - Key.size() - 1), "$HOME", home);
    }
  }
  return home + "/Pictures";
}

// Asks with one of the desktops' own dialogs, whichever is installed.
class DesktopPicker final : public MediaPickerPlugin {
 public:
  ~DesktopPicker() override {
    std::lock_guard guard(_lock);
    // The end of the dialog also closes its side of the pipe, so a read that waits on the worker
    // comes to its end.
    if (_dialog) kill(_dialog, SIGTERM);
  }
  Task<std::vector<std::string>> PickMedia(bool allowVideo) override { return Pick(allowVideo, false); }
  Task<std::vector<std::string>> PickMultipleMedia(bool allowVideo) override { return Pick(allowVideo, true); }

 private:
  Task<std::vector<std::string>> Pick(bool allowVideo, bool several) {
    if (Environment("DISPLAY").empty() && Environment("WAYLAND_DISPLAY").empty()) co_return co_await Fail();
    std::string kinds = "*.png *.jpg *.jpeg *.webp *.gif";
    if (allowVideo) kinds += " *.mp4 *.mov *.webm *.mkv";
    kinds += " " + ToUpperAscii(kinds);  // as cameras name them
    const std::string folder = PicturesFolder().string() + "/";
    // Both dialogs are told to print one path per line, so the same code reads either answer.
    std::vector<std::string> zenity{"zenity", "--file-selection", "--title=Vaziza", "--separator=\n",
                                    "--filename=" + folder,
                                    std::string("--file-filter=PNG, JPEG, WEBP, GIF") +
                                        (allowVideo ? ", MP4, MOV, WEBM, MKV | " : " | ") + kinds};
    if (several) zenity.push_back("--multiple");
    std::vector<std::string> kdialog{"kdialog", "--getopenfilename", folder, kinds};
    if (several) kdialog.insert(kdialog.end(), {"--multiple", "--separate-output"});

    auto [dialog, answer] = Start(zenity);
    // Only when zenity couldn't be started, not when its user cancelled.
    if (!dialog) std::tie(dialog, answer) = Start(kdialog);
    if (!dialog) co_return co_await Fail();
    co_await SwitchTo(_worker);
    std::string text;
    char buffer[4096];
    // Reads to the end before End waits for the process: a dialog that fills the pipe could not
    // exit while nobody empties it.
    for (ssize_t count; (count = read(answer, buffer, sizeof(buffer))) > 0;) text.append(buffer, count);
    close(answer);
    // Not 0 if the user cancelled, and also if a later Start or the destructor killed the dialog.
    if (End(dialog) != 0) throw OperationCancelled();
    std::vector<std::string> paths;
    for (auto path : Split(Trim(text), '\n')) paths.emplace_back(path);
    co_return paths;
  }
  Task<std::vector<std::string>> Fail() { return MediaPickerPlugin::PickMedia(false); }

  // A dialog, and where its answer comes from. None if the command isn't there.
  std::pair<pid_t, int> Start(std::vector<std::string> command) {
    std::lock_guard guard(_lock);
    if (_dialog) kill(_dialog, SIGTERM);  // it may lie behind the window, and nobody finds it
    std::vector<char*> arguments;
    for (auto& each : command) arguments.push_back(each.data());
    arguments.push_back(nullptr);
    int ends[2];
    // Closed on exec, so no program started meanwhile keeps a writing end open. The copy that
    // becomes the dialog's standard output does not inherit the flag.
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    pid_t dialog = 0;
    const int error = posix_spawnp(&dialog, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // The dialog has its own copy. With this one open, read would wait forever for the end of the
    // answer.
    close(ends[1]);
    // The caller has to close the reading end and to call End, which collects the process.
    if (!error) return {_dialog = dialog, ends[0]};
    close(ends[0]);
    return {};
  }
  int End(pid_t dialog) {
    std::lock_guard guard(_lock);
    // Forgotten before waitpid, and under the lock: afterwards the system may give the number to
    // another process, which kill would then hit. If a newer dialog has taken its place, that one
    // stays.
    if (_dialog == dialog) _dialog = 0;
    int status = 0;
    waitpid(dialog, &status, 0);
    return status;
  }

  std::mutex _lock;
  pid_t _dialog = 0;  // the last one, while it is open
  // Declared last and so destroyed first, as what runs on it uses _lock and _dialog.
  WorkerPool _worker{1};
};

class DesktopStore final : public MediaStorePlugin {
 public:
  Task<> SaveMediaToGallery(std::string path, std::string mimeType) override {
    co_await SwitchTo(_worker);
    std::filesystem::path from(path);
    auto extension = from.extension().string();
    // "image/png" gives ".png". Without a slash, npos + 1 is 0 and the whole type is used.
    if (extension.empty()) extension = "." + mimeType.substr(mimeType.find('/') + 1);
    auto folder = PicturesFolder();
    create_directories(folder);
    std::error_code error;
    for (int number = 1; number < 10000; ++number) {  // never over another file
      auto name = number == 1 ? from.stem().string() : fmt::format("{} ({})", from.stem().string(), number);
      // Without options copy_file refuses a name that is taken, so cat.png is followed by "cat
      // (2).png". Another error ends the search, since a new name would not help.
      if (copy_file(from, folder / (name + extension), error)) co_return;
      if (error != std::errc::file_exists) break;
    }
    throw PluginError(-4, "Cannot save to the gallery: " + error.message());
  }

 private:
  WorkerPool _worker{1};
};

}  // namespace

// The window and device info plugins share one ScreenFacts through their Refs.
void UseDesktop(Plugins& plugins, Window& window, Ref<const ScreenFacts> screen) {
  plugins.activity = std::make_unique<DesktopActivity>(window);
  plugins.clipboard = std::make_unique<DesktopClipboard>(window);
  plugins.appIcon = std::make_unique<DesktopAppIcon>(window);
  plugins.web = std::make_unique<DesktopWeb>(window);
  plugins.window = std::make_unique<DesktopWindow>(screen);
  plugins.deviceInfo = std::make_unique<DesktopInfo>(window, screen);
  plugins.locale = std::make_unique<DesktopLocale>();
  plugins.mediaPicker = std::make_unique<DesktopPicker>();
  plugins.mediaStore = std::make_unique<DesktopStore>();
  plugins.verifyAge = std::make_unique<DesktopAges>(window);
}

}  // namespace Vaziza::Engine
