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
class StyleSheet;
class Window;
}  // namespace Engine

namespace Localization {
class LocalizationDatabase;
}

enum class NativeApplicationState { Unknown, Active, Inactive, Foreground, Background };

// The program as a whole: how it starts, starts anew and ends, and the root of its interface. The program makes one on
// the main thread, starts it, and runs frames until it is disposed:
//
//   GameApplication application(window);
//   application.Start();
//   while (!application.IsDisposed()) ...  // a frame; Dispose() when the user leaves
class UIApplication {
 public:
  explicit UIApplication(Engine::Window& window);
  virtual ~UIApplication();
  UIApplication(const UIApplication&) = delete;
  static UIApplication* Instance();

  // Meanwhile nothing on the screen takes input, if modal. The callback comes at the end, whatever it is.
  static Ref<AsyncContext> RunAsync(AsyncContext::Work run, bool modal = true,
                                    std::function<void()> callback = nullptr);

  // --- The state of the program

  enum class State { Created, Starting, Loaded, Failed, Restarting, Disposed };
  static bool IsLoaded() { return s_instance && s_instance->_state == State::Loaded; }
  static NativeApplicationState NativeState();
  static void OnNativeApplicationState(NativeApplicationState state);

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
  void AskBeforeClosing();
  void SetUpRoot();
  void Listen();
  void SetRuntimeVariables();
  void SetDeviceMetaData();
  void WatchMemory();
  void WatchSettings();

  static UIApplication* s_instance;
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
  bool _isAsked = false;  // whether the window may close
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
