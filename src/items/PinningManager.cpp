/*
 * Keeps one list of pinned ids per pin type, filled when somebody first asks for it and then
 * updated locally after the server has answered each change. Callers that ask during a fetch wait
 * for that same fetch, and changes answered meanwhile are queued beside it and replayed over its
 * result. The beginning and the end of a session drop all lists and cancel running fetches; a
 * fetch that still returns late knows by its context that it no longer counts.
 */
#include "items/PinningManager.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "items/InventorySignals.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(PinningManager)

namespace user = fbs::networking::socket::user;

namespace {

void Apply(std::vector<std::string>& ids, const std::string& id, bool unpin) {
  if (unpin) std::erase(ids, id);
  else ids.push_back(id);
}

}  // namespace

Task<> PinningManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { Forget(); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { Forget(); });
  co_return;
}

void PinningManager::Forget() {
  // The map is emptied before anything is cancelled, so a fetch that resumes finds no entry
  // holding its context.
  for (auto& [type, pins] : std::exchange(_pins, {})) AsyncContext::Cancel(pins.loading);
}

Task<> PinningManager::PinObjectAsync(std::string objectId, ObjectPinType type, bool unpin,
                                      std::optional<std::string> parentId) {
  return _changes.InTurn(objectId, [=, this]() -> Task<> {
    WireBuilder builder;
    const auto id = builder.Text(objectId);
    auto request = user::CreateSetObjectPinRequest(builder, id, type, unpin, builder.Text(parentId));
    try {
      co_await _session->Send<user::SetObjectPinResponse>(std::move(builder), request);
    } catch (const NoAnswerException&) {
      _pins[type].ids.reset();  // whoever wants to know asks anew
      Signal::Announce(Signals::ItemPinStatusUpdated{});
      throw;
    }
    // Looked up only after the wait, because Forget may have replaced the map. With neither a list
    // nor a fetch there is nothing to update: the next fetch asks the server anyway.
    auto& pins = _pins[type];
    if (pins.ids) Apply(*pins.ids, objectId, unpin);
    else if (pins.loading) pins.changes.emplace_back(objectId, unpin);
    Signal::Dispatch(Signals::ItemPinStatusUpdated{});
  });
}

Task<std::vector<std::string>> PinningManager::GetPinnedObjectsAsync(ObjectPinType type) {
  if (!_pins[type].ids) {
    auto& loading = _pins[type].loading;
    if (!loading) loading = Async::Run([this, type](Ref<AsyncContext> context) { return Fetch(context, type); });
    co_await AsyncContext::Wait(loading);
  }
  // The entry is looked up again after the wait. A failed fetch leaves no ids, so the caller gets
  // an empty list and no error.
  co_return _pins[type].ids.value_or(std::vector<std::string>());
}

Task<> PinningManager::Fetch(Ref<AsyncContext> context, ObjectPinType type) {
  std::optional<std::vector<std::string>> ids;
  try {
    WireBuilder builder;
    auto request = user::CreateGetPinnedObjectsRequest(builder, type);
    const auto response = co_await _session->Send<user::GetPinnedObjectsResponse>(std::move(builder), request);
    ids = Texts(response->items());
  } catch (const Error& error) {
    Log::Warning("PinningManager.Fetch: {}", error.Message());  // the next one who asks tries again
  }
  auto& pins = _pins[type];
  if (pins.loading != context) co_return;  // that was another session
  pins.loading = nullptr;
  // The answer may be older than what was pinned since it was asked for.
  for (auto& [id, unpin] : std::exchange(pins.changes, {})) {
    // A pin is added only if the answer lacks it. With the answer [a, b] and the changes "pin b,
    // unpin a", b is not doubled, a goes, and [b] remains.
    if (ids && (unpin || std::ranges::count(*ids, id) == 0)) Apply(*ids, id, unpin);
  }
  pins.ids = std::move(ids);
}

}  // namespace Vaziza
