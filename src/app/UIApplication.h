#pragma once
#include "core/AsyncContext.h"
#include "engine/Handle.h"
#include "engine/ui/Panel.h"
#include "ui/UIView.h"

namespace Vaziza {

class ModuleLoader;
class PushNotificationProvider;
class RemoteEnvironment;
struct ApplicationSettings;

namespace Engine {
class SceneCamera;
class SceneRenderer;
class StyleSheet;
class Window;
}  // namespace Engine

namespace Localization {
class LocalizationDatabase;
}

namespace Shop::Offerwalls {
class Offerwall;
class VideoAdService;
}  // namespace Shop::Offerwalls

enum class NativeApplicationState { Unknown, Active, Inactive, Foreground, Background };

struct SafeAreaDimens {  // what the system covers of the screen, in units
  float Left = 0, Right = 0, Top = 0, Bottom = 0;
};

// The program as a whole: how it starts, starts anew and ends, the root of its interface, and what it knows of the
// screen. The program makes one on the main thread, starts it, and runs frames until it is disposed:
//
//   GameApplication application(window);
//   application.Start();
//   while (!application.IsDisposed()) ...  // a frame; Dispose() when the user leaves
//
// What concerns the screen works without an application too: tests give it a root.
class UIApplication {
 public:
  explicit UIApplication(Engine::Window& window);
  virtual ~UIApplication();
  UIApplication(const UIApplication&) = delete;
  static UIApplication* Instance();

  // --- The screen, in units of the interface

  static Ref<Engine::VisualElement> Root();
  static void SetRoot(const Ref<Engine::VisualElement>& root);
  static Ref<Engine::Panel> Panel();  // none without a root
  static float DisplayScale();        // pixels in a unit
  static float DisplayWidth();
  static float DisplayHeight();
  static void SetScreenSize(Engine::StyleSheet& sheet, float width, float height);  // in its variables
  static bool IsLargeScreen(float width, float height) { return std::min(width, height) >= 600; }  // no telephone's
  static int DisplayResolutionTier();  // 1 to 3: which pictures are fine enough
  static float FeedMediaSize() { return std::min(DisplayWidth(), 500.0f); }
  static bool IsLandscape() { return s_isLandscape; }
  static void SetLandscape(bool isLandscape) { s_isLandscape = isLandscape; }
  static const SafeAreaDimens& SafeArea() { return s_safeArea; }
  static float KeyboardHeight() { return s_keyboardHeight; }  // of the one on the screen
  static bool IsKeyboardVisible() { return KeyboardHeight() > 0; }

  // Among the children of the root, above those whose sort order is not greater.
  static void AddView(const Ref<UI::UIView>& view);
  template <class T>
  static Ref<T> AddView() {
    auto view = UI::UIView::Instantiate<T>();
    AddView(view);
    return view;
  }
  // Takes the focus from an element inside the parent, or from any. False if there was none to take it from.
  static bool Blur(const Engine::VisualElement* parent = nullptr, bool immediately = false);
  static void BlurImmediately(const Engine::VisualElement* parent, std::function<void()> onFinish = nullptr);
  // Meanwhile nothing on the screen takes input, if modal. The callback comes at the end, whatever it is.
  static Ref<AsyncContext> RunAsync(AsyncContext::Work run, bool modal = true,
                                    std::function<void()> callback = nullptr);

  // --- The world behind the interface

  // Its cameras draw only while an element shows them. Another one may have taken over before the first one hides.
  static void ShowVirtualWorld(const Engine::VisualElement* container, bool show);
  static bool IsShowingVW() { return s_virtualWorldContainer != nullptr; }
  static Connection AddVirtualWorldRenderer(Engine::SceneRenderer& renderer);
  static Engine::SceneCamera* ActiveCamera();
  static void SetActiveCamera(Engine::SceneCamera* camera);  // sounds are heard from there

  // --- The state of the program

  enum class State { Created, Starting, Loaded, Failed, Restarting, Disposed };
  static bool IsLoaded() { return s_instance && s_instance->_state == State::Loaded; }
  static bool IsPaused() { return s_isPaused; }
  static bool HasFocus() { return s_hasFocus; }
  static NativeApplicationState NativeState();
  static void OnNativeApplicationState(NativeApplicationState state);
  void SetPaused(bool paused);
  void SetFocus(bool focus);

  State GetState() const { return _state; }
  const std::exception_ptr& Failure() const { return _failure; }  // of the last start, if it failed

  void Start();
  // Unloads all and loads it again, but keeps the interface's root: for another language, environment or user. A load
  // that runs is not disturbed: the restart follows it, once, however often it was asked for.
  static void Restart();
  static void Quit();  // as the user sees it: the program goes to the background
  void Dispose();      // the end, in the frames to come
  bool IsEnding() const { return _isDisposing; }
  bool IsDisposed() const { return _state == State::Disposed; }

  static const std::string& VendorId();  // names this installation
  static Vaziza::ModuleLoader* ModuleLoader();  // none before it is needed
  static Ref<Vaziza::PushNotificationProvider> PushNotificationProvider();
  static constexpr bool IsDesktop = false;  // which of the client's two faces this is
  std::string DumpMemory();

  // Companies that reward users: none, unless the program works with some. They may still have to be loaded.
  virtual Ref<Shop::Offerwalls::VideoAdService> GetVideoAdService(bool /*skipLoad*/ = false) { return nullptr; }
  virtual std::vector<Ref<Shop::Offerwalls::Offerwall>> AvailableOfferwalls() { return {}; }

 protected:
  using Environments = std::vector<Ref<const RemoteEnvironment>>;

  virtual Environments RemoteEnvironments() { return {}; }
  virtual Task<> StartAsync(Ref<AsyncContext> context);
  virtual Task<> LoadAsync(Ref<AsyncContext> context) = 0;  // the modules, and the first screen
  virtual Task<> RunPostStartUpChecks(Ref<AsyncContext>) { co_return; }
  virtual Task<> UnloadAsync(bool restarting) = 0;
  virtual bool CheckLandscape() = 0;
  virtual void OnOrientationChanged() {}  // while it runs: the window has another shape
  virtual std::string QueryVendorId();
  virtual uint64_t GetAvailableMemory() { return _systemMemorySize; }
  virtual uint64_t GetThresholdMemory() { return _systemMemorySize; }
  virtual float CalcReferenceDpi() { return 163; }
  virtual void ShowFailure(const std::exception_ptr& error);  // over everything, with a way to try again

  Task<> LoadModulesAsync(Ref<AsyncContext> context);
  Task<> UnloadModulesAsync();
  Engine::Window& Window() const { return _window; }

 private:
  struct Services;  // that the application and its modules stand on
  using Step = Task<> (UIApplication::*)(Ref<AsyncContext>);

  void Run(State state, Step step);
  Task<> RunSteps(Ref<AsyncContext> context, Step step);
  Task<> RestartAsync(Ref<AsyncContext> context);
  Task<> LoadAsyncInternal(Ref<AsyncContext> context);
  Task<> UnloadInternal(bool restarting);
  Task<> DisposeAsync();
  void SetUpOrientation();
  void ShowOrientation();
  void FollowWindow();
  void SetUpRoot();
  void Listen();
  void SetRuntimeVariables();
  void SetDeviceMetaData();
  void WatchMemory();
  void WatchSettings();

  static UIApplication* s_instance;
  static inline Weak<Engine::VisualElement> s_root;
  static inline const Engine::VisualElement* s_virtualWorldContainer = nullptr;
  static inline Engine::Handle<Engine::SceneCamera> s_activeCamera;
  static inline SafeAreaDimens s_safeArea;
  static inline float s_keyboardHeight = 0;
  static inline bool s_isLandscape = false, s_isPaused = false, s_hasFocus = false;
  static inline NativeApplicationState s_nativeState = NativeApplicationState::Unknown;

  Engine::Window& _window;
  const uint64_t _systemMemorySize;
  std::unique_ptr<Services> _services;
  Ref<ApplicationSettings> _settings;
  std::unique_ptr<Localization::LocalizationDatabase> _localization;
  std::unique_ptr<Vaziza::ModuleLoader> _modules;

  Ref<Engine::Panel> _panel;
  Ref<Engine::VisualElement> _root;
  Ref<Engine::StyleSheet> _runtimeVariables;
  State _state = State::Created;
  std::exception_ptr _failure;
  Ref<AsyncContext> _startContext;  // of the start or restart that runs, or ran last
  bool _isLoading = false;          // it runs
  bool _hasStarted = false;         // once, to its end
  bool _restartsAgain = false, _isDisposing = false;
  bool _hasToldOfSettings = false;
  std::optional<double> _resizedAt;  // as long as the interface hasn't followed
  std::vector<Connection> _connections;
};

// The root of a program whose application is a T: class GameApplication
//     : public UIApplicationOf<GameApplication, MobileApplication>
template <class T, std::derived_from<UIApplication> Base = UIApplication>
class UIApplicationOf : public Base {
 public:
  using Base::Base;
  static T* Instance() { return dynamic_cast<T*>(UIApplication::Instance()); }
};

}  // namespace Vaziza
