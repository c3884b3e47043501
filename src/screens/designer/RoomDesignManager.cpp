#include "screens/designer/RoomDesignManager.h"

#include "core/ObjectId.h"
#include "device/audio/AudioShader.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "rooms/BackdropsManager.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomProfile.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "screens/designer/UIRoomDesigner.h"
#include "social/Crew.h"
#include "social/User.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza {

MODULE_CLASS(RoomDesignManager)

namespace service = fbs::networking::socket::room;

namespace {

// One that the user owns leaves the inventory while it is in use.
void ExchangeBackdrops(const std::optional<FurnitureEntity>& before, const std::optional<FurnitureEntity>& now) {
  auto* inventory = InventoryManager::Instance();
  auto* backdrops = BackdropsManager::Instance();
  if (before == now || !inventory || !backdrops) return;
  auto owned = [&](const std::optional<FurnitureEntity>& backdrop) -> Ref<GameItem> {
    const auto descriptor = backdrop ? FindDescriptor<FurnitureDescriptor>(backdrop->DescriptorId) : nullptr;
    if (!descriptor || !backdrops->IsOwnedBackdrop(descriptor->Id)) return nullptr;
    return GameItem::Of(descriptor, {.IsAccountBound = backdrop->IsAccountBound});
  };
  inventory->AddAndRemoveOptional(owned(before).get(), owned(now).get());
}

Task<std::optional<RoomAddress>> FindRoomSince(Clock::Utc since, RoomInfo wanted) {
  const auto crew = wanted.OwnerCrew ? std::optional(wanted.OwnerCrew->Id) : std::nullopt;
  const auto owner = crew || !User::Local() ? std::nullopt : std::optional(User::Local()->Id);
  for (int page = 0;; ++page) {
    const auto list = co_await RoomDirectoryManager::GetRoomListAsync(owner, crew, page);
    for (auto& room : list.Rooms) {
      const bool isNew = ObjectId::FromText(room->Id).CreationTime() >= since - std::chrono::minutes(1);  // clocks differ
      if (isNew && room->Name == wanted.Name) co_return room->Address;
    }
    if (!list.HasMore || list.Rooms.empty()) co_return std::nullopt;
  }
}

}  // namespace

void RoomDesignManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(selectFurnitureSound, placeFurnitureSound, moveFurnitureSound);
}

Task<Ref<UI::UIView>> RoomDesignManager::InstantiateAsync(VirtualWorld::Room2D& room) {
  co_return co_await UI::UIRoomDesigner::InstantiateAsync(room);
}

Task<> RoomDesignManager::SaveAsync(std::shared_ptr<VirtualWorld::RoomDesign> design) {
  return _changes.InTurn("design", [design]() -> Task<> {
    const auto before = design->SavedBackdrop();
    co_await design->SaveAsync();
    ExchangeBackdrops(before, design->SavedBackdrop());
  });
}

Task<RoomAddress> RoomDesignManager::CreateRoomAsync(const RoomProfile& profile, std::string thumbnailFileKey,
                                                     std::string imageFileKey) {
  const auto& info = *profile.RoomInfo;
  if (const auto attempt = _unanswered.find(info.Name); attempt != _unanswered.end()) {  // it may be there all the same
    const auto created = co_await FindRoomSince(attempt->second, info);
    _unanswered.erase(info.Name);
    if (created) co_return *created;
  }
  const auto now = Clock::Current().UtcNow();
  WireBuilder builder;
  auto text = [&](const std::string& value) {
    return value.empty() ? flatbuffers::Offset<flatbuffers::String>() : builder.Text(value);
  };
  const auto name = builder.Text(info.Name), layout = builder.Text(profile.LayoutName);
  const auto description = text(profile.RoomDescription), music = text(info.MusicDisplayName), url = text(info.MusicUrl);
  const auto crew = text(info.OwnerCrew ? info.OwnerCrew->Id : ""), language = text(info.Language);
  const auto category = text(info.SubcategoryKey), image = text(imageFileKey), thumbnail = text(thumbnailFileKey);
  service::CreateRoomRequestBuilder request(builder);
  request.add_type(fbs::room::RoomType::Iso);
  request.add_name(name);
  request.add_room_description(description);
  request.add_max_count(info.MaxCount);
  request.add_access_policy(info.AccessPolicy);
  request.add_layout_name(layout);
  request.add_music_disp_name(music);
  request.add_music_url(url);
  request.add_crew_id(crew);
  request.add_content_language(language);
  request.add_subcategory(category);
  request.add_allows_spectating(profile.AllowsSpectating);
  request.add_requires_18_plus(info.Requires18Plus);
  request.add_image_file_key(image);
  request.add_thumbnail_file_key(thumbnail);
  const auto written = request.Finish();
  try {
    const auto answer = co_await AskServer<service::CreateRoomResponse>(std::move(builder), written);
    co_return RoomAddress::Read(Needed(answer->address()));
  } catch (const NoAnswerException&) {
    _unanswered.emplace(info.Name, now);
    throw;
  }
}

}  // namespace Vaziza
