/*
 * Asks the servers for machines, spins, earnings and the tax, and passes on to the inventory what
 * was won, claimed or moved. Requests that change something go through one _spending, under keys
 * made of the action and an id; those that just read are sent directly. Changes of a machine build
 * on what was remembered for its entity: the last saved state, and whether an answer is still
 * owed. Machines that the servers push go out as signals and leave that memory alone.
 */
#include "shop/UserGrabManager.h"

#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(UserGrabManager)

namespace wire = fbs::networking::socket::shop::user_grab;

Task<> UserGrabManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<wire::UserGrabUpdatedEvent>>([](auto& message) {
    // The record is optional and so is checked for null, while the machine has to be there.
    const auto* record = message.Content->spin_record();
    Signal::Dispatch(UserGrabUpdated{record ? UserGrabSpinRecord::Read(*record) : nullptr,
                                     UserGrab::Read(Needed(message.Content->grab()))});
  });
  co_return;
}

Task<Ref<UserGrab>> UserGrabManager::GetUserGrabAsync(std::string grabId) {
  WireBuilder builder;
  const auto request = wire::CreateGetUserGrabRequest(builder, builder.Text(grabId));
  const auto answer = co_await AskServer<wire::GetUserGrabResponse>(std::move(builder), request);
  co_return UserGrab::Read(Needed(answer->grab()));
}

Task<Ref<UserGrab>> UserGrabManager::EnableUserGrabAsync(bool enable, std::string grabId) {
  // The direction is part of the key, so that disabling a machine doesn't count as a repeat of
  // enabling it.
  return _spending.Once(fmt::format("{} {}", enable ? "enable" : "disable", grabId), [=]() -> Task<Ref<UserGrab>> {
    WireBuilder builder;
    const auto request = wire::CreateEnableUserGrabRequest(builder, builder.Text(grabId), enable);
    const auto answer = co_await AskServer<wire::EnableUserGrabResponse>(std::move(builder), request);
    co_return UserGrab::Read(Needed(answer->grab()));
  });
}

Task<Ref<UserGrab>> UserGrabManager::ChangeUserGrabAsync(Ref<const UserGrab> grab, std::string entityId, Edit edit) {
  // The key is the entity and not the machine's Id, which is empty before the first save. This
  // function returns before the work is done, so the lambda holds copies of the arguments.
  return _spending.InTurn("change " + entityId, [=, this]() -> Task<Ref<UserGrab>> {
    // Whoever got no answer can't know what it is like now.
    const bool isUnsure = _unsure.contains(entityId);
    // For an entity that is new here, this leaves a null entry in the map, which FindSavedId has
    // to expect.
    const Ref<const UserGrab> last = _saved[entityId];
    // With version 7 saved and 5 in the caller's hands, the edit starts from 7; with equal
    // versions the caller's copy is used. A machine without an Id counts as old as soon as one was
    // saved, so a second edit of the same new machine continues from the saved one and its Id.
    const bool isOld = last && (grab->Id.empty() || last->Version > grab->Version);
    Ref<const UserGrab> before = isOld ? last : grab;
    // Overrides the choice above: after a change without an answer, neither copy need match what
    // the servers hold.
    if (isUnsure && !grab->Id.empty()) before = co_await GetUserGrabAsync(grab->Id);
    // The edit works on a copy, because the original is still needed to work out what moved, and
    // others may hold it too.
    const auto changed = std::make_shared<UserGrab>(*before);
    edit(*changed);
    // Marked before the request and cleared after the answer. If Save throws, the erase isn't
    // reached and the mark stays, so the next change fetches the machine first. An edit that
    // throws leaves no new mark, as nothing was sent.
    _unsure.insert(entityId);
    const auto saved = co_await Save(*changed, entityId);
    _unsure.erase(entityId);
    _saved[entityId] = saved;
    // This is the doubt from before this change. If there was any, the difference between the two
    // item lists leaves out what the unanswered change did to the inventory, so all of it is
    // loaded again.
    if (isUnsure) ReloadInventory();
    else TakeInChange(before->Items, changed->Items);
    co_return saved;
  });
}

std::string UserGrabManager::FindSavedId(const std::string& entityId) const {
  const auto saved = _saved.find(entityId);
  // A null entry means that a change was begun but none has been saved, which counts as no
  // machine.
  return saved == _saved.end() || !saved->second ? std::string() : saved->second->Id;
}

Task<Ref<UserGrab>> UserGrabManager::Save(const UserGrab& grab, const std::string& entityId) {
  WireBuilder builder;
  // Texts and vectors are written before the request, as FlatBuffers can't build them inside a
  // table that has been started. An empty InstanceId gives offset 0, which leaves the field out.
  const auto room = builder.Text(grab.RoomId), entity = builder.Text(entityId), id = builder.Text(grab.Id),
             title = builder.Text(grab.Title), instance = grab.InstanceId.empty() ? 0 : builder.Text(grab.InstanceId);
  const auto cost = builder->CreateVector(std::vector{grab.Cost.Serialize(builder)});
  std::vector<flatbuffers::Offset<fbs::shop::RarityProbabilityPair>> pairs;
  for (auto& pair : grab.Probabilities) {
    pairs.push_back(fbs::shop::CreateRarityProbabilityPair(builder, pair.Rarity, pair.Probability));
  }
  const auto odds = builder->CreateVector(pairs);
  const auto items = GameItem::Serialize(grab.Items, builder);
  const auto request = wire::CreateSetUserGrabRequest(builder, room, entity, id, cost, odds, items, title, instance);
  const auto answer = co_await AskServer<wire::SetUserGrabResponse>(std::move(builder), request);
  co_return UserGrab::Read(Needed(answer->grab()));
}

Task<SpinUserGrabResult> UserGrabManager::SpinUserGrabAsync(std::string grabId) {
  return _spending.Once("spin " + grabId, [=]() -> Task<SpinUserGrabResult> {
    WireBuilder builder;
    const auto request = wire::CreateSpinUserGrabRequest(builder, builder.Text(grabId), 1);
    const auto answer = co_await AskServer<wire::SpinUserGrabResponse>(std::move(builder), request);
    SpinUserGrabResult result;
    if (const auto* failed = answer->result_as_SpinUserGrabFailed()) result.Error = failed->reason();
    const auto* success = answer->result_as_SpinUserGrabSuccess();
    // A result that is neither failure nor success ends here too, with no Error, no Rewards and no
    // machine.
    if (!success) co_return result;
    result.Rewards = Shop::ReadRewards(success->rewards());
    // Comes before the machine is read, so that trouble with the machine can't keep the prize out
    // of the inventory.
    TakeIn(result.Rewards, {}, success->wallet());
    if (result.Rewards.empty()) ReloadInventory();  // servers need not say what it was
    Guarded([&] { result.UserGrab = UserGrab::Read(Needed(success->grab())); });  // what was won is theirs anyway
    co_return result;
  });
}

Task<Shop::Rewards> UserGrabManager::ClaimUserGrabAsync(std::string grabId) {
  return _spending.Once("claim " + grabId, [=]() -> Task<Shop::Rewards> {
    WireBuilder builder;
    const auto request = wire::CreateClaimUserGrabRequest(builder, builder.Text(grabId));
    const auto answer = co_await AskServer<wire::ClaimUserGrabResponse>(std::move(builder), request);
    auto rewards = Shop::ReadRewards(answer->rewards());
    if (!answer->wallet()) TakeIn(rewards);  // otherwise it has what was earned
    co_return rewards;
  });
}

Task<std::vector<Ref<const UserGrabSpinRecord>>> UserGrabManager::GetUserGrabSpinHistoryAsync(
    std::string grabId, std::string lastSpinId) {
  WireBuilder builder;
  // The SpinId that ends one page asks for the next; without one, the field is left out.
  const auto id = builder.Text(grabId), last = lastSpinId.empty() ? 0 : builder.Text(lastSpinId);
  const auto request = wire::CreateGetUserGrabSpinHistoryRequest(builder, id, last);
  const auto answer = co_await AskServer<wire::GetUserGrabSpinHistoryResponse>(std::move(builder), request);
  co_return ReadAll(answer->spins(), UserGrabSpinRecord::Read);
}

Task<int32_t> UserGrabManager::GetTaxPercentageAsync() {
  // Asked for once and then kept. If the request throws, nothing is stored and the next call asks
  // again.
  if (!_taxPercentage) {
    namespace shop = fbs::networking::socket::shop;
    WireBuilder builder;
    const auto request = shop::CreateGetUserGrabTaxRequest(builder);
    _taxPercentage = (co_await AskServer<shop::GetUserGrabTaxResponse>(std::move(builder), request))->tax_percentage();
  }
  co_return *_taxPercentage;
}

}  // namespace Vaziza
