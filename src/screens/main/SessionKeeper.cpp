#include "screens/main/SessionKeeper.h"

#include "app/UIApplication.h"
#include "core/Async.h"
#include "core/WaitAtMost.h"
#include "net/Session.h"
#include "rooms/RoomManager.h"
#include "screens/main/GameApplication.h"
#include "screens/main/RetryPrompts.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/start/PlazaManager.h"
#include "social/AccountRequests.h"
#include "world/Room.h"

namespace Vaziza::UI {

void SessionKeeper::Connect(LoginCredentials credentials) {
  _count = 0;
  Attempt([credentials = std::move(credentials)] { Module::Get<Session>().Connect(credentials); }, nullptr);
}

void SessionKeeper::RestoreConnection(std::exception_ptr reason) {
  _count = 1;
  if (_losses < INT_MAX) ++_losses;
  Attempt([] { Module::Get<Session>().Reconnect(); }, std::move(reason));
}

void SessionKeeper::Reconnect(std::exception_ptr reason) {
  if (_count < INT_MAX) ++_count;
  Attempt([] { Module::Get<Session>().Reconnect(); }, std::move(reason));
}

Task<> SessionKeeper::SignOut() {
  Module::Get<ICurrentRoom>().UnloadRoom(false);  // first: nobody is to stand there meanwhile
  co_await WaitAtMost(3, Async::Run([]() -> Task<> { co_await LogoutUserAsync(UIApplication::VendorId()); }));
  Module::Get<Session>().Logout();
}

void SessionKeeper::Attempt(std::function<void()> connect, std::exception_ptr reason) {
  _attempt.Run([this, connect = std::move(connect), reason = std::move(reason)](Newest::Turn attempt) -> Task<> {
    TaskSource<bool> outcome;
    auto end = [outcome](bool isConnected) mutable { outcome.Finish(isConnected); };
    const Connection listening[] = {
        Signal::AddListener<Signals::SessionBegin>([end](auto&) mutable { end(true); }),
        Signal::AddListener<Signals::SessionConnectionRestored>([end](auto&) mutable { end(true); }),
        Signal::AddListener<Signals::SessionEnd>([end](auto& signal) mutable {
          if (!signal.IsFailedAutoRestore) end(false);  // otherwise the next one begins at once
        })};
    Newest slow;  // says that it takes long, unless it has ended by then
    const bool isLost = reason && ErrorAs<LostConnectionException>(reason);
    const bool isTryingAgain = reason && !isLost;  // while the popup still says what failed
    const bool isSigningIn = Module::Get<IPlazaManager>().IsOpen();  // there is something to go back to
    if (reason) {
      _hasSaidSo |= !isLost;
      if ((co_await WaitForRetry(isLost ? _losses : _count, reason, isSigningIn)).GoesHome) {
        GameApplication::Instance()->OpenRegistration();  // this ends with it
        co_return;
      }
    }
    slow.Run([this, isTryingAgain, isSigningIn, attempt](Newest::Turn turn) -> Task<> {
      if (!turn.IsNewest() || !attempt.IsNewest()) co_return;  // it begins a moment later: the user may have left by then
      if (isTryingAgain) co_await Async::Delay(2'000);
      else if (_count < 2) co_await Async::Delay(10'000);
      if (!attempt.IsNewest()) co_return;
      _hasSaidSo = true;
      if (isSigningIn) UIErrorPopup::OpenLongConnection([] { GameApplication::Instance()->OpenRegistration(); });
      else UIErrorPopup::OpenLongConnection();
    });
    connect();
    // If it fails, the application hears of it, too, and asks for the next one.
    if (!co_await Async::Wait(outcome.GetTask())) co_return;
    if (std::exchange(_hasSaidSo, false)) UIErrorPopup::Close();
    _count = _losses = 0;
  });
}

}  // namespace Vaziza::UI
