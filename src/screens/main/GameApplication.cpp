/*
 * Carries the client from loading to a main screen or the registration page, and moves it between
 * the two as sessions come and go. LoadAsync picks the first of them; after that, signals
 * registered in Listen drive the changes. OnSessionBegin stores the login, and OnSessionEnd sorts
 * the reason for an ending into reconnecting, leaving or doing nothing. The handlers share _game,
 * which is null while there is no main screen, and _nextAccount, which is set while one account
 * makes way for another.
 */
#include "screens/main/GameApplication.h"

#include "app/ApplicationHost.h"
#include "app/Settings.h"
#include "content/IAssetManager.h"
#include "content/IFileManager.h"
#include "core/Log.h"
#include "core/UncaughtExceptions.h"
#include "device/AppIcon.h"
#include "device/Settings.h"
#include "device/audio/AVManager.h"
#include "device/audio/AudioShader.h"
#include "device/audio/Settings.h"
#include "engine/window/Window.h"
#include "l10n/strings/screens/main.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"
#include "net/SocialAuthManager.h"
#include "screens/main/Game.h"
#include "screens/main/TestPurchases.h"
#include "screens/main/UIDebugInfo.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/main/UILoading.h"
#include "screens/room/Settings.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "screens/settings/SafetyLock.h"
#include "screens/start/PlazaManager.h"
#include "shop/IShopManager.h"
#include "shop/Offerwalls.h"
#include "social/ILocalUser.h"
#include "social/NativeVerifyAgeOpener.h"
#include "social/User.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIErrorPopup;

GameApplication::GameApplication(ApplicationHost& host, std::string environments)
    : UIApplicationOf(host.Window(), host.Screen()), _environments(std::move(environments)) {}
GameApplication::~GameApplication() = default;

UIApplication::Environments GameApplication::RemoteEnvironments() { return RemoteEnvironment::Load(_environments); }

Task<> GameApplication::StartAsync(Ref<AsyncContext> context) {
  Settings::RemoteEnvironment.Set("Production");
  UseTestPurchases();
  AppIconProvider::Restore();
  co_await MobileApplication::StartAsync(context);
}

Task<> GameApplication::LoadAsync(Ref<AsyncContext> context) {
  UI::UILoading::Open();
  // The handlers come before the modules, so that an error or a session signal raised while those
  // load already finds its listener.
  Listen();
  co_await LoadModulesAsync(context);
  Module::Get<Session>().SetShouldForceKeepAlive([] {  // who is away to pay or to show an age, or watches a film
    // Looked up at each call, since either module may be absent; an absent one counts as not busy.
    const auto* shop = Module::TryGet<IShopManager>();
    const auto* films = Module::TryGet<IOfferwallManager>();
    return (shop && shop->PurchaseInProgress()) || (films && films->IsVideoAdPlaying()) ||
           NativeVerifyAgeOpener::IsVerifyAgeFlowInProgress();
  });
  // Who draws what others will see changes it without giving it another name.
  const bool isArtTool = RemoteEnvironment::Current->HasFeature("ArtTool");
  Module::Get<IAssetManager>().EnableCaching(!isArtTool);
  if (isArtTool) Module::Get<IFileManager>().ClearCache();
  UI::UIDebugInfo::Restore();
  _music = Engine::DataAsset::Load<AudioShader>("sounds/Music");
  // OpenRegistration below starts this music, so it has to be ready before the branch.
  co_await AudioShader::PrepareAsync(_music);
  // This check is what allows the next line to dereference both settings.
  if (!Settings::HasValidLoginInfo()) co_return OpenRegistration();
  LoadGame(LoginCredentials::Session(*Settings::LoginUserId.Get(), *Settings::LoginSessionToken.Get()));
}

// Desktops have windows of all shapes. Lying pages are made for 568 units, the length of the smallest telephone.
bool GameApplication::CheckLandscape() {
  const auto& window = Window().Now();
  const float scale = window.density * UIApplication::CalcReferenceDpi() / CalcReferenceDpi();
  const bool isWide = window.size.x > window.size.y && static_cast<float>(window.size.x) >= 568 * scale;
  return isWide && !Settings::ForcePortraitUI.Get();
}

void GameApplication::OnOrientationChanged() {
  // _isGameLoaded stays as it is, so a turned window does not lead to a second GameLoaded.
  if (_game) _game = UI::Game::Open(_game);
}

Task<> GameApplication::UnloadAsync(bool) {
  // Listeners go first: a session that ends during the unloading must not reach OnSessionEnd,
  // which would reconnect or open the registration. The registration task uses a module, so it is
  // cancelled before the modules go.
  _listening.clear();
  UnloadGame();
  AsyncContext::Cancel(_openingRegistration);
  return UnloadModulesAsync();
}

void GameApplication::PlayDefaultMusic() {
  auto* audio = AVManager::Instance();
  auto* application = Instance();
  // Being static, this can be called while there is no audio or no application; then it does
  // nothing.
  if (!audio || !application) return;
  if (Settings::IsMusicMutedOnStartup) audio->StopMusic(true);
  else audio->PlayMusic(application->_music);
}

void GameApplication::Listen() {
  _listening.push_back(UncaughtExceptions::AddHandler<ServerErrorException>([](auto& error) {
    UIErrorPopup::Open(std::make_exception_ptr(error));
    return true;
  }));
  _listening.push_back(UncaughtExceptions::AddHandler<RichErrorException>([](auto& error) {
    UIErrorPopup::Open(std::make_exception_ptr(error));
    return true;
  }));
  _listening.push_back(UncaughtExceptions::AddHandler<SocialAuthException>([](auto& error) {
    UI::UIGenericMenu::Error(Strings::error, {}, UI::UILabel::PreLocalized(error.Message()));
    return true;
  }));
  _listening.push_back(UncaughtExceptions::AddHandler<PinAuthException>([](auto&) {
    UI::UISafetyLockPin::AskForPin();
    return true;
  }));
  _listening.push_back(Signal::AddListener<Signals::SessionBegin>([this](auto&) { OnSessionBegin(); }));
  _listening.push_back(Signal::AddListener<Signals::SessionEnd>([this](auto& end) { OnSessionEnd(end); }));
  _listening.push_back(Signal::AddListener<Signals::SwitchAccount>([this](auto& signal) {
    // The latest request wins. If B is asked for while the sign-out for A still runs, only the
    // credentials are replaced, and the task already running loads B.
    const bool isLeaving = std::exchange(_nextAccount, *signal.Credentials).has_value();
    if (isLeaving) return;
    Async::Run([this]() -> Task<> {
      // Clears the mark when the task is over, also after a failed sign-out. If it stayed set,
      // later switches would return early and OnSessionEnd would ignore every ending.
      const Connection end([this] { _nextAccount.reset(); });
      // The ending this causes is ignored by OnSessionEnd because _nextAccount is set; otherwise
      // the registration would open in between.
      co_await UI::SessionKeeper::SignOut();
      Settings::ClearUserData();
      LoadGame(*_nextAccount);
    });
  }));
  _listening.push_back(Signal::AddListener<Signals::AgeVerificationEnded>([](auto& verification) {
    using Notice = UI::UITrustAndSafetyPopup::Config;
    // Any result but these two is shown as an error.
    const bool isOfAge = verification.Result == VerifyAgeResult::Success;
    const bool isTooYoung = verification.Result == VerifyAgeResult::Underage;
    UI::UITrustAndSafetyPopup::Open(isOfAge      ? Notice::VerifyAgeSuccess()
                                    : isTooYoung ? Notice::VerifyAgeUnderage()
                                                 : Notice::VerifyAgeError());
  }));
  _listening.push_back(Signal::AddListener<Signals::SessionConnectionLost>([this](auto& loss) {
    if (_game) _game->Session().RestoreConnection(loss.Exception);
  }));
}

// --- The main screen

void GameApplication::LoadGame(LoginCredentials credentials) {
  // Unloading first resets _isGameLoaded, so the new screen gets its own GameLoaded once its
  // session begins.
  UnloadGame();
  Log::Info("Game.Loading");
  Signal::Dispatch(Signals::GameLoading());
  _game = UI::Game::Open();
  _game->Session().Connect(std::move(credentials));
}

void GameApplication::UnloadGame() {
  // The member is emptied before the disposal, so whatever runs during it sees no main screen, and
  // a second call ends at the next line.
  const auto game = std::exchange(_game, nullptr);
  if (!game) return;
  UIErrorPopup::Close();  // nobody is left whom an answer would help
  game->Dispose();
  _isGameLoaded = false;
  Log::Info("Game.Unloaded");
  Signal::Dispatch(Signals::GameUnloaded());
}

void GameApplication::OpenRegistration() {
  UnloadGame();
  auto& plaza = Module::Get<IPlazaManager>();
  if (plaza.IsOpen()) return;
  Log::Info("Registration.Open");
  PlayDefaultMusic();
  // Gives a first value only; a choice already made is kept.
  if (Settings::Appearance.Get() == Appearance::None) Settings::Appearance.Set(Appearance::System);
  _openingRegistration = Async::Run([this, &plaza]() -> Task<> {
    std::exception_ptr failure;
    try {
      const auto view = co_await plaza.InstantiateAsync();
      if (!view->IsDisposed()) AddToScreen(view);  // somebody may have signed in meanwhile
      co_return;
    } catch (const OperationCancelled&) {
      // A cancelled opening is no failure and must not bring up the popup with its retry.
      throw;
    } catch (...) {
      failure = std::current_exception();
    }
    Log::Exception(failure);
    // Both buttons of the popup lead here, so closing it cannot leave the user on an empty screen.
    const auto retry = [this] {  // there is no other way in
      UIErrorPopup::Close();
      OpenRegistration();
    };
    UIErrorPopup::Open(failure, {.OnRetry = retry, .OnOkay = retry});
  });
}

// --- Sessions

void GameApplication::OnSessionBegin() {
  const auto& session = *Session::Instance();
  Settings::FirstLoginAfterMigration.Set(false);
  Settings::LoginUserId.Set(session.UserId());
  Settings::LoginSessionToken.Set(session.SessionToken());
  // Without a local user the name stored earlier stays.
  if (User::Local()) Settings::LoginUsername.Set(User::Local()->Name);
  Settings::RemoteEnvironment.Set(RemoteEnvironment::Current->Name());
  SettingsStore::Current().Save();  // whoever is in stays in, whatever becomes of the program
  // Everything above runs for each session, what follows only for the first one of a main screen.
  // After a reconnection the flag is already true, so GameLoaded is not sent again and nobody is
  // moved to the home room.
  if (!_game || std::exchange(_isGameLoaded, true)) return;
  Log::Info("Game.Loaded");
  Signal::Dispatch(Signals::GameLoaded());
  const auto home = Module::Get<ILocalUser>().HomeRoomAddress();
  if (Settings::HomeSpawn.Get() && home) _game->Joining().Join({.Address = *home});
}

void GameApplication::OnSessionEnd(const Signals::SessionEnd& end) {
  // Read before it is reset, because the logout case below still needs it.
  const bool wasMigrated = Settings::FirstLoginAfterMigration.Get();
  Settings::FirstLoginAfterMigration.Set(false);
  // The next session begins at once, nobody waits for one, or it will be that of another account.
  if (end.IsFailedAutoRestore || !_game || _nextAccount) return;
  // The registration has to come before the popup: it unloads the main screen, and UnloadGame
  // closes any error popup.
  auto leave = [&](bool tells) {
    OpenRegistration();
    if (tells) UIErrorPopup::Open(end.Exception);
  };
  // Rethrowing lets the catch clauses sort the reason by type, so the specific ones must stay
  // ahead of std::exception. An ending without an exception counts as a connection error, and a
  // cancellation changes nothing.
  try {
    if (end.Exception) std::rethrow_exception(end.Exception);
    _game->Session().Reconnect(std::make_exception_ptr(ConnectionErrorException()));
  } catch (const InvalidTokenException&) {
    leave(true);
  } catch (const InvalidPasswordException&) {
    leave(true);
  } catch (const SocialAccountNotConnectedException&) {
    leave(true);
  } catch (const PhoneNumberNotConnectedException&) {
    leave(true);
  } catch (const PhoneNumberInvalidCodeException&) {
    leave(true);
  } catch (const UserSuspendedException&) {
    // Unlike the refusals above, which keep the stored user data, a suspended or deleted account
    // loses it.
    Settings::ClearUserData();
    leave(true);
  } catch (const UserDeletedException&) {
    Settings::ClearUserData();
    leave(true);
  } catch (const LogoutException& logout) {
    if (wasMigrated) Log::Exception(end.Exception);
    Settings::ClearUserData();
    // A logout without a message leads to the registration without a popup.
    leave(!logout.Message().empty());
  } catch (const AsyncCancelException&) {
  } catch (const ConnectionException&) {
    // An ending in the background hands over no exception, only the wish to reconnect.
    _game->Session().Reconnect(end.Background ? nullptr : end.Exception);
  } catch (const SessionEndingException&) {  // maintenance, or an update
    _game->Session().Reconnect(end.Background ? nullptr : end.Exception);
  } catch (const std::exception&) {
    Log::Exception(end.Exception);
    // An unknown reason is passed on as a connection error, with its own message or, if that is
    // empty, with its code.
    const std::string reason = MessageOf(end.Exception);
    _game->Session().Reconnect(std::make_exception_ptr(
        ConnectionErrorException(reason.empty() ? UIErrorPopup::CodeOf(end.Exception) : reason)));
  }
}

}  // namespace Vaziza
