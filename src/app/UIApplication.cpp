/*
 * Carries the program through its life: it creates the basic services, builds the panel and root
 * element, loads the modules through a derived class, and unloads them again for a restart or the
 * end. Start and Restart both go through Run and RunSteps, which do one load at a time and turn an
 * exception into the Failed state and a failure screen. Once the root exists, callbacks in the
 * frame loop follow the window's shape and watch memory and settings. Dispose only begins the end;
 * frames must go on running until the state is Disposed, and only then may the object be
 * destroyed.
 */
#include "app/UIApplication.h"

#include "app/BuildManifest.h"
#include "app/MigrationManager.h"
#include "app/Settings.h"
#include "app/UIStartFailure.h"
#include "commands/LaunchLinks.h"
#include "commands/Uri.h"
#include "content/AssetBundle.h"
#include "content/AssetCache.h"
#include "content/DownloadManager.h"
#include "core/Async.h"
#include "core/Constants.h"
#include "core/CrashManager.h"
#include "core/ModuleLoader.h"
#include "core/UncaughtExceptions.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/Tween.h"
#include "device/AppInfo.h"
#include "device/AppearanceManager.h"
#include "device/ApplicationSettings.h"
#include "device/DeviceUtility.h"
#include "device/GameStats.h"
#include "device/PerformanceManager.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "device/services/PushNotificationProvider.h"
#include "engine/EngineLog.h"
#include "engine/audio/AudioMixer.h"
#include "engine/device/Device.h"
#include "engine/device/Folders.h"
#include "engine/device/KeyService.h"
#include "engine/device/Plugins.h"
#include "engine/net/Http.h"
#include "engine/net/PrivateAddresses.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/Panel.h"
#include "engine/ui/PointerShapes.h"
#include "engine/ui/StyleSheet.h"
#include "engine/window/InputQueue.h"
#include "engine/window/Window.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/NumberText.h"
#include "l10n/RightToLeft.h"
#include "l10n/Settings.h"
#include "l10n/strings/app.h"
#include "net/RemoteEnvironment.h"
#include "rooms/ICurrentRoom.h"
#include "ui/KeyboardFocus.h"
#include "ui/UIViewExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/ScrollKeys.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/TextSprites.h"

namespace Vaziza {

using Engine::FrameLoop;
using Engine::Plugins;
using Engine::VisualElement;
using UI::UIView;

// Set first thing in the constructor and cleared in the destructor; static methods that may be
// called outside that span test it for null.
UIApplication* UIApplication::s_instance = nullptr;

namespace {

// Multiplied by the window's density to get its dpi: a density of 2 gives 326.
constexpr float ComfortableDpi = 163;  // of a screen on which a unit is a pixel

}  // namespace

void ApplicationSettings::ReadFields(Engine::DataReader& fields) {
  FIELDS(styles, className, landscapeMode, scrollWheelRate, modules, pushNotifications);
}

// What runs asynchronously may use all the others, and ends first.
struct UIApplication::Services {
  SettingsStore settings{Constants::PersistentDataPath(), Engine::ReadPasswordOfSecrets()};
  Engine::AudioMixer audio;
  Engine::HttpClient http;
  // Optional so that the destructor can end it by hand while the modules and the other services
  // still exist.
  std::optional<AsyncRuntime> runtime{std::in_place};
};

UIApplication* UIApplication::Instance() { return s_instance; }

// Input is blocked at the call itself, not when the work first runs. The connection is shared
// because the coroutine must close what was opened here.
Ref<AsyncContext> UIApplication::RunAsync(AsyncContext::Work run, bool modal, std::function<void()> callback) {
  auto blocking = std::make_shared<Connection>(UIView::BlockInput(modal));
  return Async::Run([run = std::move(run), blocking, callback](Ref<AsyncContext> context) mutable -> Task<> {
    // Closed by its destructor, so input returns and the callback runs whether the work finishes
    // or throws.
    const Connection end([&] {
      blocking->Close();
      if (callback) callback();
    });
    co_await run(context);
  });
}

// --- The state of the program

NativeApplicationState UIApplication::NativeState() {
  // A paused screen counts as background, whatever the platform reported last.
  return Screen::IsPaused() ? NativeApplicationState::Background : s_nativeState;
}
void UIApplication::OnNativeApplicationState(NativeApplicationState state) {
  s_nativeState = state;
  Signal::Dispatch(Signals::NativeApplicationStateChanged{state});
}

const std::string& UIApplication::VendorId() { return AppInfo::Current().VendorId; }
std::string UIApplication::QueryVendorId() { return Device::Current().UniqueIdentifier(); }
ModuleLoader* UIApplication::ModuleLoader() { return s_instance ? s_instance->_modules.get() : nullptr; }

// Null before the settings are loaded, and when they name no provider.
Ref<PushNotificationProvider> UIApplication::PushNotificationProvider() {
  if (!s_instance || !s_instance->_settings || s_instance->_settings->pushNotifications.empty()) return nullptr;
  return Engine::DataAsset::Load<Vaziza::PushNotificationProvider>(s_instance->_settings->pushNotifications);
}

std::string UIApplication::DumpMemory() {
  return fmt::format("{} available / {} threshold / {} total", ToSizeInBytes(GetAvailableMemory()),
                     ToSizeInBytes(GetThresholdMemory()), ToSizeInBytes(_systemMemorySize));
}

// By default both figures are the total memory, and the comparison is strict, so nothing is
// reported unless a derived class overrides them.
void UIApplication::WatchMemory() {
  auto* performance = PerformanceManager::Instance();
  if (performance && GetAvailableMemory() < GetThresholdMemory()) performance->OnLowMemory();
}

// The message is shown once in the life of the program, and not before a start has succeeded. The
// flag is not reset by a restart.
void UIApplication::WatchSettings() {
  if (_hasToldOfSettings || !_hasStarted || !_services->settings.IsUnsaved()) return;
  _hasToldOfSettings = true;
  UI::UIGenericMenu::SoftError(Strings::oops, Strings::settings_cannot_be_saved, Strings::okay);
}

// --- Starting

UIApplication::UIApplication(Engine::Window& window)
    : _window(window), _systemMemorySize(Engine::MemoryFacts::Read().total) {
  s_instance = this;
  _connections.push_back(UIView::DisplayEnd.Add([](UIView& view) { Screen::Blur(&view); }));
  AppInfo::Current().BuildId = BuildManifest::BuildId();
  // Comes before the services are made, since the settings store is given
  // Constants::PersistentDataPath().
  Constants::Initialize(Engine::Folders::Current().persistent);
  Log::SetLevel(LogLevel::Info);
  _services = std::make_unique<Services>();
  AsyncTaskManager::ToggleHighConcurrency(true);
  UncaughtExceptions::Install();
  CrashManager::Load();
}

void UIApplication::Start() {
  Log::Info("Application.Start: (memory={})", DumpMemory());
  Run(State::Starting, &UIApplication::StartAsync);
}

// Does nothing without an application or once it is being disposed. During a load it only leaves a
// flag that RunSteps reads when the load is over, so three calls still make one restart.
void UIApplication::Restart() {
  if (!s_instance || s_instance->_isDisposing) return;
  if (s_instance->_isLoading) {
    s_instance->_restartsAgain = true;
  } else {
    s_instance->Run(State::Restarting, &UIApplication::RestartAsync);
  }
}

// Marks the load as running before the task is made, so that a Restart called from inside it is
// queued rather than run beside it.
void UIApplication::Run(State state, Step step) {
  _state = state;
  _isLoading = true;
  _startContext = Async::Run([this, step](Ref<AsyncContext> context) { return RunSteps(std::move(context), step); });
}

// One load after the other, as long as somebody wants another one.
Task<> UIApplication::RunSteps(Ref<AsyncContext> context, Step step) {
  do {
    // Cleared before the step runs: a request that comes during the step sets it again and brings
    // one more round. The failure is cleared too, so only the last round's can be shown.
    _restartsAgain = false;
    _failure = nullptr;
    PerformanceManager::IsBatterySaverEnabled = false;
    try {
      co_await (this->*step)(context);
      PerformanceManager::IsBatterySaverEnabled = true;
    } catch (...) {
      _failure = std::current_exception();
    }
    // Dispose cancels the load. What it threw on the way out is then no failed start, and the next
    // line leaves the coroutine before a failure screen could appear.
    if (context->IsCancelled()) _failure = nullptr;  // the program ends
    context->ThrowIfCancelled();
    if (_failure) {
      _state = State::Failed;
      Log::Exception(_failure);
    }
    // Whatever the first round was, the following ones must unload before they load.
    step = &UIApplication::RestartAsync;
  } while (_restartsAgain);
  // Cleared before the failure is shown, so that Restart from that screen runs at once instead of
  // waiting for a load that is over.
  _isLoading = false;
  if (_failure) ShowFailure(_failure);
}

// If no start ever reached its end, the whole of StartAsync is repeated; otherwise the settings,
// panel and root are kept and only the loading is done again.
Task<> UIApplication::RestartAsync(Ref<AsyncContext> context) {
  _state = State::Restarting;
  co_await UnloadInternal(true);
  if (_hasStarted) {
    co_await LoadAsyncInternal(context);
  } else {
    co_await StartAsync(context);
  }
}

// May run again after a failure, so the root and the localization database are made only if they
// are missing. _hasStarted is set last: until then a restart comes back here, and geometry signals
// are held back.
Task<> UIApplication::StartAsync(Ref<AsyncContext> context) {
  GameStats::Reset();
  AsyncStats::Reset();
  AssetStats::Reset();
  DownloadStats::Reset();
  _settings = Engine::DataAsset::Load<ApplicationSettings>("Application");
  // On the first start there is no panel yet, so this only records the orientation; SetUpRoot puts
  // the classes on the panel afterwards.
  SetUpOrientation();
  if (_settings->landscapeMode != LandscapeMode::Automatic) _window.SetLandscape(Screen::IsLandscape());
  if (!_root) SetUpRoot();
  if (!_localization) _localization = Localization::LocalizationDatabase::CreateForProgram();
  UI::UIScrollView::ScrollWheelRate = _settings->scrollWheelRate;

  co_await LoadAsyncInternal(context);
  PerformanceManager::MemoryDumper = [this] { return DumpMemory(); };
  SetDeviceMetaData();
  _hasStarted = true;
}

// Always gives landscape, Automatic leaves it to CheckLandscape, and any other mode gives
// portrait.
void UIApplication::SetUpOrientation() {
  auto mode = _settings->landscapeMode;
  Screen::SetLandscape(mode == LandscapeMode::Always || (mode == LandscapeMode::Automatic && CheckLandscape()));
  CrashManager::SetMetaData("orientation", Screen::IsLandscape() ? "LandscapeLeft" : "Portrait");
  if (_panel) ShowOrientation();
}

void UIApplication::ShowOrientation() {
  _panel->VisualTree()->EnableInClassList("landscape", Screen::IsLandscape());
  _panel->VisualTree()->EnableInClassList("portrait", !Screen::IsLandscape());
}

// A window that is being pulled has many shapes, and what a finger holds should not go.
void UIApplication::FollowWindow() {
  // In seconds, counted from the last change of the window: changes at 10.0 and 10.2 let the
  // interface follow at 10.45 at the earliest, and later still if a finger is down.
  constexpr double settlingTime = 0.25;
  const bool isSettled = _resizedAt && Clock::Current().Seconds() - *_resizedAt >= settlingTime;
  if (!isSettled || !Engine::InputQueue::Current().Touches().empty()) return;
  _resizedAt.reset();
  const bool wasLandscape = Screen::IsLandscape();
  SetUpOrientation();
  // Most resizes end here; only a change between portrait and landscape is passed on to the
  // derived class.
  if (Screen::IsLandscape() == wasLandscape) return;
  OnOrientationChanged();
  if (_hasStarted) Signal::Dispatch(Signals::RootGeometryChanged());
}

// Once: whoever closes the window again, instead of answering, means it.
void UIApplication::AskBeforeClosing() {
  if (!_window.Now().closing || _isAsked || _isDisposing) return;
  // A listener fills this in through the pointer in the signal. If nobody does, the window's
  // closing simply goes ahead.
  std::function<Task<bool>()> mayClose;
  Signal::Announce(Signals::WindowCloses{&mayClose});
  if (!mayClose) return;
  // Stays true while the question is open and after a yes, so a second attempt to close passes
  // without asking. A no sets it back to false, and the next attempt asks again.
  _isAsked = true;
  // Takes the closing back for now and brings the window forward, so that the question can be
  // seen.
  _window.Close(false);
  _window.Raise();
  Async::Run([this, mayClose]() -> Task<> {
    _isAsked = co_await mayClose();
    if (_isAsked) _window.Close();
  });
}

// Runs once, as restarts keep the root. _root is assigned only after the style sheets are loaded,
// so a failure before that leaves it null and the next start builds everything anew.
void UIApplication::SetUpRoot() {
  auto settings = std::make_shared<Engine::PanelSettings>();
  settings->name = "Panel";
  settings->referenceDpi = CalcReferenceDpi();
  _panel = Engine::Panel::Create(settings);
  ShowOrientation();
  UI::InstallKeyboardFocus(*_panel);
  UI::InstallScrollKeys(*_panel);
  UI::InstallReturnKey(*_panel);
  UI::TextSprites::Install();

  auto root = Engine::Make<VisualElement>();
  root->SetPicking(Engine::PickingMode::Ignore);
  root->Style().Overlay();
  for (auto& path : _settings->styles) root->AddStyleSheet(Engine::StyleSheet::Load(path));
  // The first style sheet also receives the values computed at run time, so the settings must list
  // at least one.
  _runtimeVariables = root->StyleSheets().front();
  root->AddToClassList("panel");
  if (!_settings->className.empty()) root->AddToClassList(_settings->className);
  _panel->VisualTree()->Add(root);
  _root = root;  // what failed until here is done again when the start is
  Screen::SetRoot(_root);
  SetRuntimeVariables();
  UI::AppearanceManager::Load(_root);

  _root->RegisterCallback<Engine::TransitionRunEvent>([](auto&) {
    if (auto* performance = PerformanceManager::Instance()) performance->SetRequirement(PerformanceLevel::Interaction);
  }).Keep();
  // Silent until the first start is complete, and again from Dispose on, which clears _hasStarted.
  _root->RegisterCallback<Engine::GeometryChangedEvent>([](auto&) {
    if (s_instance->_hasStarted) Signal::Dispatch(Signals::RootGeometryChanged());
  }).Keep();
  Listen();
}

// Called once, at the end of SetUpRoot, because the callbacks use the panel and each further call
// would register them a second time. All are kept in _connections and end when DisposeAsync clears
// it.
void UIApplication::Listen() {
  auto& frames = FrameLoop::Current();
  // Holds a copy of the last window seen. A frame with a difference updates the variables at once
  // and restarts the settling time; a frame without one gives FollowWindow its chance to act.
  auto watchWindow = [this, known = _window.Now()]() mutable {
    AskBeforeClosing();
    auto& now = _window.Now();
    if (now.size == known.size && now.density == known.density && now.safeArea == known.safeArea) return FollowWindow();
    known = now;
    SetRuntimeVariables();
    _resizedAt = Clock::Current().Seconds();
  };
  _connections.push_back(frames.Add(Engine::Phase::BeforeInterface, "Screen", std::move(watchWindow)));
  _connections.push_back(frames.Add(Engine::Phase::LateUpdate, "Pointer", [this] {
    Engine::ShowPointerShape(*_panel, _window);
  }));
  // Called at the end of each frame, but looks only when ten seconds have passed since the last
  // look.
  auto watchResources = [this, last = 0.0]() mutable {
    constexpr double interval = 10;
    double now = Clock::Current().Seconds();
    if (now - last < interval) return;
    last = now;
    WatchMemory();
    WatchSettings();
  };
  _connections.push_back(frames.Add(Engine::Phase::EndOfFrame, "Resources", std::move(watchResources)));
  _connections.push_back(Plugins::Current().deviceInfo->darkModeChanged.Add(&UI::AppearanceManager::Update));
  // The signal's height is divided by the display scale: 600 at a scale of 2 becomes 300.
  _connections.push_back(Signal::AddListener<UI::NativeKeyboardSizeChanged>(
      [](auto& signal) { Screen::SetKeyboardHeight(signal.To / Screen::DisplayScale()); }));
  _connections.push_back(Signal::AddListener<Signals::RoomUnloaded>(
      [this](auto&) { Log::Info("Application.AfterRoomUnloaded: (memory={})", DumpMemory()); }));
}

// Turns the window's pixels into interface units and hands them to the style sheet. The safe
// area's y is its distance from the bottom: with a height of 2400, y 60 and a safe height of 2220,
// 120 pixels remain above, which is 40 units at a scale of 3.
void UIApplication::SetRuntimeVariables() {
  auto& window = _window.Now();
  _panel->SetDisplay(window.size, window.density * ComfortableDpi);
  const float scale = Screen::DisplayScale();
  const auto& safe = window.safeArea;
  const float above = static_cast<float>(window.size.y) - safe.y - safe.height;
  const float beside = static_cast<float>(window.size.x) - safe.x - safe.width;
  auto& system = *Plugins::Current().window;
  // Top and bottom take the larger of the system bar and the safe area. A bottom inset of 100
  // pixels at a scale of 3 is cut to 33 units, which wins over a safe area that starts at 60
  // pixels, or 20 units.
  const SafeAreaDimens area{
      .Left = safe.x / scale,
      .Right = beside / scale,
      .Top = std::max(static_cast<float>(system.GetStatusBarHeight()), above) / scale,
      .Bottom = std::max(std::trunc(static_cast<float>(system.GetBottomInsetsHeight()) / scale), safe.y / scale)};
  Screen::SetSafeArea(area);

  const std::pair<std::string_view, float> variables[] = {
      {"--safe-area-left", area.Left}, {"--safe-area-right", area.Right},
      {"--safe-area-top", area.Top}, {"--safe-area-bottom", area.Bottom},
      {"--feed-media-size", Screen::FeedMediaSize()},
      {"--feed-look-media-height", static_cast<float>(RoundHalfEven(Screen::FeedMediaSize() * 4.0 / 3))}};
  for (auto& [name, value] : variables) _runtimeVariables->SetVariable(name, value);
  const float width = Screen::DisplayWidth(), height = Screen::DisplayHeight();
  Screen::SetScreenSize(*_runtimeVariables, width, height);
  _panel->VisualTree()->EnableInClassList("large", Screen::IsLargeScreen(width, height));
  _panel->VisualTree()->EnableInClassList("low", Screen::IsLowScreen(width, height));
}

void UIApplication::SetDeviceMetaData() {
  auto& info = *Plugins::Current().deviceInfo;
  CrashManager::SetMetaData("device_id", VendorId());
  CrashManager::SetMetaData("display_scale", Screen::DisplayScale());
  CrashManager::SetMetaData("display_resolution_tier", Screen::DisplayResolutionTier());
  CrashManager::SetMetaData("display_smallest_screen_width_dp", info.GetSmallestScreenWidthDp());
  CrashManager::SetMetaData("device_model", info.GetModelName());
}

// The part that a start and a restart share. Server, vendor id and language are settled before
// LoadAsync, because the modules are loaded there. An exception from here ends up in RunSteps as
// the failure of the load.
Task<> UIApplication::LoadAsyncInternal(Ref<AsyncContext> context) {
  auto environments = RemoteEnvironments();
  if (environments.empty()) throw Error("there is no remote environment");
  const auto wanted = Settings::RemoteEnvironment.Get();
  RemoteEnvironment::Current = RemoteEnvironment::Choose(environments, wanted);
  const auto server = Uri::Parse(RemoteEnvironment::Current->HttpUrl());
  // If the chosen server's own host is a private address, refusing such addresses would cut the
  // client off from it.
  Engine::PrivateAddresses::Refuse(server && !Engine::PrivateAddresses::ContainHost(server->Host));
  const auto& environmentName = RemoteEnvironment::Current->Name();
  // Log-ins are kept by this name: one server must not get another's.
  if (!EqualsIgnoreCaseAscii(environmentName, wanted)) Settings::RemoteEnvironment.Set(environmentName);
  AssetBundle::CdnUrl = RemoteEnvironment::Current->ItemCdnUrl();
  // An override that is unset and one that is empty both lead to the id from QueryVendorId.
  auto vendorId = Settings::VendorIdOverride.Get().value_or("");
  AppInfo::Current().VendorId = vendorId.empty() ? QueryVendorId() : vendorId;
  auto language = Settings::Language.Get().value_or("");
  Localization::LocalizationManager::SetDatabase(_localization.get(), language);

  co_await LoadAsync(context);
  // A load cancelled by Dispose stops here, before the splash screen is taken away and the start
  // is recorded as complete.
  context->ThrowIfCancelled();
  _panel->VisualTree()->EnableInClassList("rtl", Localization::RightToLeft::IsEnabled());
  Engine::LogInfo(fmt::format("DPI:  Screen={}  Reference={}  Scale={}", _window.Now().density * ComfortableDpi,
                              _panel->Settings()->referenceDpi, Screen::DisplayScale()));
  Plugins::Current().splashScreen->Finish();
  CrashManager::SetMetaData("environment", environmentName);
  CrashManager::SetMetaData("language", language);
  CrashManager::EndAppStartup();
  // Still part of the load: IsLoaded stays false during the checks, and an exception in them makes
  // the start a failed one.
  co_await RunPostStartUpChecks(context);
  _state = State::Loaded;
}

// For the LoadAsync of derived classes. The loader is made once and used again after a restart. A
// failed migration is thrown here, so ModulesLoaded is not sent and the load fails.
Task<> UIApplication::LoadModulesAsync(Ref<AsyncContext> context) {
  co_await context->Yield();
  if (!_modules) _modules = Vaziza::ModuleLoader::FromAsset(_settings->modules);
  co_await _modules->LoadModulesAsync(context);
  Engine::InterfaceAssets::Get()->SetLanguage(AppInfo::Current().Language);
  if (auto* migrations = MigrationManager::Instance()) migrations->ThrowIfFailed();
  Log::Info("Application.AfterLoadModulesAsync: (memory={})", DumpMemory());
  Signal::Dispatch(Signals::ModulesLoaded());
}

// --- Ending

Task<> UIApplication::UnloadModulesAsync() {
  // Without a loader nothing was loaded, so no signal is sent either.
  if (!_modules) co_return;
  Log::Info("Application.BeforeUnloadModules: (memory={})", DumpMemory());
  co_await _modules->UnloadModulesAsync();
  Signal::Dispatch(Signals::ModulesUnloaded());
}

// Views and tweens go first, so that none of them is still at work while UnloadAsync takes down
// what they use.
Task<> UIApplication::UnloadInternal(bool restarting) {
  if (_root) UIView::ClearAndDisposeChildren(*_root);
  Tween::StopAll();
  co_await UnloadAsync(restarting);
}

// Leaves the room and sends the program to the back, but disposes nothing: modules and screen stay
// loaded.
void UIApplication::Quit() {
  Log::Info("Application.Quit");
  if (auto* room = Module::TryGet<ICurrentRoom>(); room && room->IsRoomLoaded()) room->UnloadRoom(false);
  Plugins::Current().activity->MoveTaskToBack();
}

// Further calls do nothing. A running load is cancelled here but not awaited; DisposeAsync does
// that in later frames.
void UIApplication::Dispose() {
  if (std::exchange(_isDisposing, true)) return;
  if (auto* links = LaunchLinks::Current()) links->StopListening();
  _hasStarted = false;  // what the end changes on the screen concerns nobody
  if (_startContext) _startContext->Cancel();
  Async::Run([this] { return DisposeAsync(); });
}

Task<> UIApplication::DisposeAsync() {
  // Unloading has to wait for the cancelled load, or the two would work on the same modules at
  // once.
  if (_startContext) co_await _startContext->WhenCompleted();
  co_await UnloadInternal(false);
  Log::Info("Application.Dispose");
  _connections.clear();
  CrashManager::Unload();
  // Set last, since the program's loop stops running frames as soon as it sees this state.
  _state = State::Disposed;
}

// The dumper goes first because it holds this object. The runtime ends before the modules, so no
// task can outlive what it uses. The remaining services are destroyed after the panel and root, as
// _services is declared before them.
UIApplication::~UIApplication() {
  PerformanceManager::MemoryDumper = nullptr;
  SetErrorHandler(nullptr);
  _services->runtime.reset();
  _modules = nullptr;
  if (_root) _root->RemoveFromHierarchy();
  Screen::SetRoot(nullptr);
  Localization::LocalizationManager::SetDatabase(nullptr);
  s_instance = nullptr;
  Screen::SetLandscape(false);
}

// --- A start that failed

void UIApplication::ShowFailure(const std::exception_ptr& error) {
  // Without a root the failure came before the interface was built, so the program ends. Otherwise
  // the view offers Restart, which repeats the whole start if none has succeeded yet.
  if (!_root) return Dispose();  // nothing can be shown: the log has it
  auto view = UIView::Instantiate<UI::UIStartFailure>();
  view->Initialize(error, [] { Restart(); });
  AddToScreen(view);
}

}  // namespace Vaziza
