/*
 * Gives a world's scripts furniture, atlases, textures, bots and ways into other rooms. Loads run
 * as coroutines that are kept in _work, so that destruction can cancel them. Furniture loads and
 * atlas builds also queue behind one another through _last, while textures load beside them. A
 * coroutine that touches the component holds a Handle and checks it again after waiting, because
 * the component may have gone meanwhile.
 */
#include "world3d/ManagedRoomHandler.h"

#include "content/ImageAsset.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "engine/FrameLoop.h"
#include "engine/scene/ComponentClass.h"
#include "items/IDescriptors.h"
#include "net/RemoteEnvironment.h"
#include "rooms/RoomAddress.h"
#include "scripting/Limits.h"
#include "scripting/ScriptWorld.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "world/ChatEvent.h"
#include "world/IPlayer.h"
#include "world2d/furniture/FurnitureRenderer.h"
#include "world3d/ScriptRequests.h"

namespace Vaziza {

COMPONENT_CLASS(ManagedRoomHandler);

using Lua::Limits, Lua::RequireAtMost;
using VirtualWorld::FurnitureAsset, VirtualWorld::FurnitureRenderer;

ManagedRoomHandler::ManagedRoomHandler() : _pictures(std::make_unique<FurnitureRenderer>()) {}
// Defined here because the header only declares FurnitureRenderer, and unique_ptr needs the whole
// type to delete it.
ManagedRoomHandler::~ManagedRoomHandler() = default;

void ManagedRoomHandler::OnCreated() {
  _whispers = Signal::AddListener<VirtualWorld::PlayerToBotChatEvent>([this](auto& line) {
    const auto from = line.From ? line.From->User() : nullptr;
    // A whisper is dropped if no script listens, if the speaker has no user or if no bot is
    // addressed.
    if (!BotWhispered || !from || !line.To) return;
    BotWhispered(std::make_shared<BotWhisper>(BotWhisper{from->Id, line.Message, line.To->Id}));
  });
}

void ManagedRoomHandler::OnDestroyed() {
  // Work is cancelled before the bots and pictures that it uses go.
  for (auto& work : _work) work->Cancel();
  // The exchange empties _bots first, so listeners that look a bot up during the signal no longer
  // find it.
  for (auto& [id, user] : std::exchange(_bots, {})) Signal::Announce(Signals::BotRemoved{id});
  Dispose();
}

void ManagedRoomHandler::Dispose() {
  // Atlas work still waiting for its turn finds no pictures and ends without building. OnDestroyed
  // comes here again even if somebody called this earlier.
  _pictures = nullptr;
  _whispers.Close();
}

// --- Work that goes on while the world does

void ManagedRoomHandler::RequirePatience() {
  // Finished work leaves the list only here, so it has to be swept before the count means
  // anything.
  std::erase_if(_work, [](auto& one) { return one->IsCompleted(); });
  RequireAtMost(double(_work.size()), 100, "loads at once");
}

Ref<AsyncContext> ManagedRoomHandler::Run(std::function<Task<>()> work) {
  // The list holds on to the context for OnDestroyed to cancel; the caller gets it to wait for.
  return _work.emplace_back(Async::Run(std::move(work)));
}

void ManagedRoomHandler::RunInTurn(std::function<Task<>()> work) {
  // The capture takes the old _last before the assignment replaces it, and so each piece of work
  // waits for the one queued just before. An atlas build asked for after a furniture load starts
  // once that load has completed.
  _last = Run([before = _last, work = std::move(work)]() -> Task<> {
    if (before) co_await AsyncContext::Current().Wait(before->WhenCompleted());
    co_await work();
  });
}

// --- Furniture

void ManagedRoomHandler::LoadFurnitures(const std::vector<std::string>& ids) {
  RequireAtMost(double(_furniture.size() + ids.size()), 1'000, "kinds of furniture");
  // Ids still in _wanted mean that a queued LoadWanted has not taken them yet. New ones then join
  // that run instead of starting another.
  const bool isUnderWay = !_wanted.empty();
  for (auto& id : ids) {
    // The entry stands without an asset until the load is done. It also keeps an id from being
    // wanted twice.
    if (_furniture.try_emplace(id, std::make_shared<Furniture2D>(id)).second) _wanted.push_back(id);
  }
  if (isUnderWay || _wanted.empty()) return;
  RunInTurn([self = Engine::Handle(this)]() -> Task<> {
    if (self) co_await self->LoadWanted();
  });
}

Ref<Furniture2D> ManagedRoomHandler::GetFurniture(const std::string& id) const {
  const auto found = _furniture.find(id);
  return found == _furniture.end() ? nullptr : found->second;
}

static Task<std::vector<Ref<FurnitureAsset>>> LoadAssets(std::vector<std::string> ids) {
  std::vector<std::pair<std::string, Task<Ref<FurnitureAsset>>>> loading;
  std::vector<Ref<FurnitureAsset>> assets;
  try {
    // If the descriptors can't be had, the error is logged and the list stays empty. Cancelling is
    // passed on instead, or the work would carry on after its end.
    for (auto& descriptor : co_await LoadDescriptors<FurnitureDescriptor>(std::move(ids))) {
      loading.emplace_back(descriptor->Id, FurnitureAsset::LoadAsync(descriptor));
    }
  } catch (const OperationCancelled&) {
    throw;
  } catch (const std::exception&) {  // none of them, then: scripts may ask again
    Log::Warning("FurnitureLoader2D: {}", Describe(std::current_exception()));
  }
  for (auto& [id, task] : loading) {
    try {
      // Each asset fails by itself: of three with one broken, two are returned.
      assets.push_back(co_await std::move(task));
    } catch (const OperationCancelled&) {
      throw;
    } catch (const std::exception&) {
      Log::Warning("Failed to load furniture asset {}: {}", id, Describe(std::current_exception()));
    }
  }
  co_return assets;
}

Task<> ManagedRoomHandler::LoadWanted() {
  const Engine::Handle self(this);
  // Taking the list lets ids that are asked for during the wait start a run of their own, which
  // queues behind this one.
  const auto ids = std::exchange(_wanted, {});
  auto& time = Engine::FrameLoop::Current().Time();
  const double begin = time.now;
  const auto assets = co_await Async::Wait(LoadAssets(ids));
  // The component may have been destroyed during the wait, so no member may be touched before this
  // check.
  if (!self) co_return;
  Furniture loaded;
  for (auto& id : ids) {
    const auto found = std::ranges::find(assets, id, [](auto& asset) { return asset->Descriptor->Id; });
    if (found == assets.end()) {
      Log::Warning("FurnitureLoader2D: Asset for descriptor {} was not found.", id);
      // Without its entry GetFurniture gives none, and a later request for the id loads it anew.
      _furniture.erase(id);
    } else {
      // A new object replaces the one without an asset. Whoever took the earlier one from
      // GetFurniture has to ask again.
      loaded.push_back(_furniture[id] = std::make_shared<Furniture2D>(*found));
    }
  }
  Log::Info("FurnitureLoader2D: Loaded {} assets in {:.3}s", assets.size(), time.now - begin);
  // Called once for a whole batch, even if none of it could be loaded.
  if (Loaded) Loaded(loaded);
}

void ManagedRoomHandler::RebuildAtlases(const std::vector<Ref<FurniturePart2D>>& parts, bool keepsOthers) {
  RequirePatience();
  std::vector<FurnitureRenderer::Request> requests;
  // Works on a copy: an error below leaves _packed as it was.
  auto packed = keepsOthers ? _packed : decltype(_packed)();
  for (auto& part : parts) {
    if (!part) {
      Log::Warning("FurnitureLoader2D: Attempted to rebuild atlas with a null part.");
      continue;
    }
    const auto furniture = GetFurniture(part->DescriptorId);
    // An entry without an asset is still loading, and its parts can't be packed yet.
    if (!furniture || !furniture->Asset) {
      throw Error("FurnitureLoader2D: No furniture found for descriptor " + part->DescriptorId + ".");
    }
    requests.push_back({furniture->Asset, part->Part});
    packed.insert(part->Part);
  }
  double bytes = 0;
  // Four bytes for each pixel: a part of 256 by 128 takes 131,072. The set counts a part once
  // however often it was asked for.
  for (auto& part : packed) bytes += 4.0 * part->AtlasRect.width * part->AtlasRect.height;
  RequireAtMost(bytes, double(Limits::TextureBytes), "bytes of furniture");
  RunInTurn([self = Engine::Handle(this), requests = std::move(requests), keepsOthers]() -> Task<> {
    // Checked when the turn comes, as Dispose may have run since the request.
    if (!self || !self->_pictures) co_return;
    auto& pictures = *self->_pictures;
    co_await Async::Wait(keepsOthers ? pictures.BuildAtlasesAsync(requests) : pictures.RebuildAtlasesAsync(requests));
    if (self && self->AtlasesBuilt) self->AtlasesBuilt();
  });
  _packed = std::move(packed);
}

void ManagedRoomHandler::LoadTexture(const std::string& url, std::function<void(Ref<Engine::Texture>)> onLoaded) {
  if (!RemoteEnvironment::Current || !RemoteEnvironment::Current->HasContentAt(url)) {
    return Log::Warning("FurnitureLoader2D: Attempted to load texture from non-cdn url: {}", url);
  }
  RequirePatience();
  Run([url, onLoaded = std::move(onLoaded)]() -> Task<> {
    // If this throws, onLoaded is not called.
    const auto image = co_await Async::Wait(ImageAsset::LoadAsync(url));
    if (onLoaded) onLoaded(image->Texture());
  });
}

// --- Bots and rooms

// The chat looks them up, too, and finds whom this one knows.
void ManagedRoomHandler::AddBot(Lua::ScriptWorld& world, const std::string& id, const std::string& name) {
  RequireAtMost(double(_bots.size() + 1), 100, "bots");
  // The empty entry marks the bot as present while its user is looked up. RemoveBot takes it away,
  // and the lookup then ends without announcing anybody.
  _bots[id] = nullptr;
  world.Part<ScriptRequests>().Ask([self = Engine::Handle(this), id, name]() -> Task<> {
    const auto user = co_await Module::Get<UserManager>().GetUserByNameAsync(name);
    if (!self || !self->_bots.contains(id)) co_return;  // it has left
    self->_bots[id] = user;
    Signal::Dispatch(Signals::BotAdded{id, name});
  });
}

void ManagedRoomHandler::RemoveBot(const std::string& id) {
  _bots.erase(id);
  // Goes out even if the id was unknown.
  Signal::Dispatch(Signals::BotRemoved{id});
}

void ManagedRoomHandler::TeleportToRoom(int roomType, const std::string& id, const Text& codeName,
                                        const std::string& displayName, const Text& instanceId, const Text& destinationId) {
  // A code name takes the place of the id in Value, while RawRoomId keeps the id. With id "42" and
  // code name "lobby" Value is "lobby"; without a code name both are "42".
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress{
      .Value = codeName.value_or(id), .Type = codeName ? RoomAddressType::CodeName : RoomAddressType::RoomId,
      .RoomType = fbs::room::RoomType(roomType), .Name = displayName, .InstanceId = instanceId,
      .DestinationId = destinationId, .RawRoomId = id})});
}

}  // namespace Vaziza
