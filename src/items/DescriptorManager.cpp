/*
 * Keeps item descriptors by id, those that came with the program and those from the servers, and
 * fetches what is lacking or out of date. Load answers from _descriptors if it can; otherwise Ask
 * queues a Request, and LoadRequests, a background loop, gathers the queue, calls LoadFromServer
 * and finishes the waiting tasks. _changed marks held descriptors that may be outdated, _missing
 * the ids that a server did not know. _lock is not recursive, so methods that take it must not be
 * called while it is held.
 */
#include "items/DescriptorManager.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "device/AppInfo.h"
#include "items/CurrencyDescriptor.h"
#include "items/DescriptorReader.h"
#include "items/DescriptorTable.h"
#include "net/ISession.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(DescriptorManager)

namespace user = fbs::networking::socket::user;

namespace {

template <class Descriptor, class Table>
void ReadTable(IFileManager& files, std::string_view name, IDescriptors::List& descriptors) {
  std::string file;
  try {
    file = files.ReadAllText(fmt::format("builtin:///cdn/item-descriptors/en/{}.fb", name));
  } catch (const FileNotFoundException&) {
    // A table that is not there adds nothing; other errors go on to the caller.
    return;
  }
  auto read = ReadDescriptorTable<Descriptor, Table>(file, true);
  Log::Info("DescriptorManager.ReadTable.{}: {} descriptors", name, read.size());
  std::ranges::move(read, std::back_inserter(descriptors));
}

}  // namespace

// Makes the program's own currencies findable before LoadAsync has run.
DescriptorManager::DescriptorManager() { Clear(); }

Task<> DescriptorManager::LoadAsync(Ref<AsyncContext>) {
  if (_files) {
    ReadTable<ClothingDescriptor, fbs::clothing::ClothingDescriptor>(*_files, "avatar_items", _builtIn);
    ReadTable<EmoteDescriptor, fbs::emote::EmoteDescriptor>(*_files, "emotes", _builtIn);
  }
  // Has to follow the reading, since Clear copies _builtIn into _descriptors.
  Clear();
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& signal) { BeginSession(signal.User.get()); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) {
    // If the session ends but the user has not left, descriptors and waiting requests are kept.
    if (signal.UserLeft()) EndSession();
  });
  ListenWhileLoaded<ServerMessage<user::DescriptorsUpdatedEvent>>([this](auto& message) {
    std::unique_lock lock(_lock);
    // A held descriptor can still be found but is marked for loading, and an id once missing may
    // be asked for again.
    for (auto& id : Texts(message.Content->descriptor_ids())) {
      MarkChanged(id);
      _missing.erase(id);
    }
  });
  co_return;
}

void DescriptorManager::Unload() { EndSession(); }

void DescriptorManager::BeginSession(const fbs::user::UserSessionMetadata* user) {
  // The servers may know newer ones, but for what everybody has; and those that came with the program speak English.
  const bool isInEnglish = AppInfo::Current().Language == "en";
  List others;
  std::ranges::copy_if(_builtIn, std::back_inserter(others),
                       [&](auto& descriptor) { return !isInEnglish || !IsFree(*descriptor); });
  {
    std::unique_lock lock(_lock);
    _isSignedIn = true;
    for (auto& descriptor : others) MarkChanged(descriptor->Id);
  }
  if (user) RememberDescriptors(user->descriptors());
}

void DescriptorManager::EndSession() {
  std::vector<Request> abandoned;  // whoever waits for them is cancelled, and may ask for more
  Clear();
  std::unique_lock lock(_lock);
  _isSignedIn = false;
  // Taken out under the lock but destroyed after its release: a cancelled waiter that asks for
  // more at once would otherwise block on _lock.
  abandoned.swap(_requests);
  AsyncContext::Cancel(_loading);
  lock.unlock();
}

void DescriptorManager::Clear() {
  std::unique_lock lock(_lock);
  _descriptors.clear();
  _missing.clear();
  _changed.clear();
  for (auto type : fbs::item::EnumValuesCurrencyType()) {
    if (type == CurrencyType::CustomCurrency) continue;
    auto currency = std::make_shared<CurrencyDescriptor>(type);
    _descriptors.emplace(currency->Id, currency);
  }
  for (auto& descriptor : _builtIn) _descriptors.insert_or_assign(descriptor->Id, descriptor);
}

// An id that is not held needs no mark, since Load asks for it anyway.
void DescriptorManager::MarkChanged(const std::string& id) {
  if (_descriptors.contains(id)) _changed.insert(id);
}

Ref<const ItemDescriptor> DescriptorManager::Find(std::string_view id) const {
  std::shared_lock lock(_lock);
  const auto found = _descriptors.find(id);
  return found == _descriptors.end() ? nullptr : found->second;
}

// Leaves out repeats and ids that are not held: a, b, a gives at most two descriptors. Find takes
// the lock anew for each id, so an update may fall in between.
IDescriptors::List DescriptorManager::FindAll(const std::vector<std::string>& ids) const {
  List found;
  std::set<std::string_view> seen;
  for (auto& id : ids) {
    auto descriptor = seen.insert(id).second ? Find(id) : nullptr;
    if (descriptor) found.push_back(std::move(descriptor));
  }
  return found;
}

DescriptorState DescriptorManager::StateOf(std::string_view id) const {
  std::shared_lock lock(_lock);
  // Before somebody has signed in all that servers send may be newer than what the program brought.
  if (_descriptors.contains(id)) {
    return _changed.contains(id) || !_isSignedIn ? DescriptorState::Changed : DescriptorState::Known;
  }
  return _missing.contains(id) ? DescriptorState::Missing : DescriptorState::Unknown;
}

Task<IDescriptors::List> DescriptorManager::Load(std::vector<std::string> ids) {
  const bool isHere = std::ranges::all_of(ids, [&](auto& id) {
    const auto state = StateOf(id);
    return state == DescriptorState::Known || state == DescriptorState::Missing;
  });
  // Without a session Ask yields nothing, and the caller gets what is here, even if it counts as
  // changed.
  if (auto request = isHere ? std::nullopt : Ask(ids)) co_return co_await std::move(*request);
  co_return FindAll(ids);
}

std::optional<Task<IDescriptors::List>> DescriptorManager::Ask(const std::vector<std::string>& ids) {
  std::unique_lock lock(_lock);
  if (!_isSignedIn) return std::nullopt;
  // LoadRequests clears _loading under this same lock and only when the queue is empty, so a new
  // request is either seen by the running loop or starts another.
  if (!_loading) _loading = Async::Run([this] { return LoadRequests(); });
  return _requests.emplace_back(ids).descriptors.GetTask();
}

Task<> DescriptorManager::LoadRequests() {
  while (true) {
    co_await Async::Delay(250);
    std::vector<Request> requests;
    std::vector<std::string> wanted;
    {
      std::unique_lock lock(_lock);
      requests.swap(_requests);
      if (requests.empty()) {
        _loading = nullptr;
        co_return;
      }
      for (auto& request : requests) {
        for (auto& id : request.ids) {
          // Checked again here, because the descriptor may have arrived during the delay. A
          // missing id is not held, so it is asked for once more if its request got this far.
          const bool isHere = _descriptors.contains(id) && !_changed.contains(id);
          if (!isHere && std::ranges::count(wanted, id) == 0) wanted.push_back(id);
        }
      }
    }
    // Carries a failure out of the catch block to all requests of this round, even to one whose
    // own ids were here.
    std::exception_ptr error;
    try {
      if (!wanted.empty()) co_await LoadFromServer(std::move(wanted));
    } catch (...) {
      error = std::current_exception();
    }
    for (auto& request : requests) {
      if (error) request.descriptors.FailLater(error);
      else request.descriptors.Finish(FindAll(request.ids));
    }
  }
}

Task<> DescriptorManager::LoadFromServer(std::vector<std::string> ids) {
  WireBuilder builder;
  auto request = user::CreateGetDescriptorsRequest(builder, builder->CreateVectorOfStrings(ids));
  const auto response = co_await _session->Send<user::GetDescriptorsResponse>(std::move(builder), request);
  // Must come before the loop below, which takes whatever is still absent from _descriptors for
  // missing.
  RememberDescriptors(response->descriptors());
  std::unique_lock lock(_lock);
  for (auto& id : ids) {
    _changed.erase(id);  // there is no newer one
    if (_descriptors.contains(id)) continue;
    Log::Warning("DescriptorManager.LoadFromServer: Descriptor not found = {}", id);
    _missing.insert(id);
  }
}

void DescriptorManager::Remember(Ref<const ItemDescriptor> madeHere) {
  std::unique_lock lock(_lock);
  // What is already held stays, so a descriptor made here does not replace one from a server.
  _descriptors.try_emplace(madeHere->Id, std::move(madeHere));
}

void DescriptorManager::Update(List fromServer) {
  std::unique_lock lock(_lock);
  for (auto& descriptor : fromServer) {
    const std::string id = descriptor->Id;
    _changed.erase(id);
    _missing.erase(id);
    // Unlike Remember, this replaces what is held; with both marks gone, StateOf reports Known
    // while somebody is signed in.
    _descriptors.insert_or_assign(id, std::move(descriptor));
  }
}

IDescriptors::List DescriptorManager::BuiltIn() const {
  std::shared_lock lock(_lock);
  return _builtIn;
}

bool DescriptorManager::IsForCreator(std::string_view id) const {
  std::shared_lock lock(_lock);
  return _forCreator.contains(id);
}

void DescriptorManager::AddForCreator(std::vector<std::string> ids) {
  std::unique_lock lock(_lock);
  // Moves the strings out of the list; an id that is already in the set is not added twice.
  _forCreator.insert(std::make_move_iterator(ids.begin()), std::make_move_iterator(ids.end()));
}

}  // namespace Vaziza
