/*
 * Opens the room designer, asks it whether the user may go elsewhere, saves designs and creates
 * rooms. A save also moves owned backdrops between inventory and room, by comparing the saved
 * backdrop before and after. A room creation may lose its answer: the time of such an attempt is
 * kept under the room's name, and the next attempt with that name first looks for a room the
 * earlier one may have made.
 */
#include "screens/designer/RoomDesignManager.h"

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
#include "rooms/RoomProfileManager.h"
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
    // Backdrops that are not owned count as nothing here, so going from an owned one to a free one
    // only gives the owned one back, and the reverse only takes one out.
    if (!descriptor || !backdrops->IsOwnedBackdrop(descriptor->Id)) return nullptr;
    return GameItem::Of(descriptor, {.IsAccountBound = backdrop->IsAccountBound});
  };
  inventory->AddAndRemoveOptional(owned(before).get(), owned(now).get());
}

Task<RoomAddress> SendCreateRoomRequest(RoomProfile profile, std::string thumbnailFileKey, std::string imageFileKey) {
  const auto& info = *profile.RoomInfo;
  WireBuilder builder;
  auto text = [&](const std::string& value) {
    // A null offset leaves the field out of the table, so an empty text is sent as absent.
    return value.empty() ? flatbuffers::Offset<flatbuffers::String>() : builder.Text(value);
  };
  // FlatBuffers forbids writing a string while a table is being built, so these offsets have to
  // exist before the request builder starts.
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
  const auto answer = co_await AskServer<service::CreateRoomResponse>(std::move(builder), written);
  co_return RoomAddress::Read(Needed(answer->address()));
}

// Of that name, if there is one that new. Clocks may differ a little.
Task<std::optional<RoomAddress>> FindCreatedRoom(std::string name, Ref<const Crew> crew, Clock::Utc since) {
  // A crew's room is looked for among the crew's rooms, any other among those of the local user.
  const auto owner = crew ? std::nullopt : std::optional(User::Local()->Id);
  const auto rooms = co_await RoomDirectoryManager::GetRoomListAsync(owner, crew ? std::optional(crew->Id) : std::nullopt, 0);
  for (auto& room : rooms.Rooms) {
    if (room->Name != name) continue;
    const auto profile = co_await RoomProfileManager::GetRoomProfileAsync(room->Id);
    // With an attempt at 12:00:00, a room made at 11:59:00 or later counts; an older namesake does
    // not.
    if (profile->CreatedAt >= since - std::chrono::minutes(1)) co_return room->Address;
  }
  co_return std::nullopt;
}

}  // namespace

void RoomDesignManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(selectFurnitureSound, placeFurnitureSound, moveFurnitureSound);
}

Task<Ref<UI::UIView>> RoomDesignManager::InstantiateAsync(VirtualWorld::Room2D& room) {
  co_return co_await UI::UIRoomDesigner::InstantiateAsync(room);
}

Task<bool> RoomDesignManager::MayLeaveForAsync(RoomAddress address, Ref<UI::UIView> designer) {
  // The cast relies on getting a view that InstantiateAsync made.
  auto& view = static_cast<UI::UIRoomDesigner&>(*designer);
  co_return view.IsFor(address) || co_await view.MayLeaveAsync();
}

Task<> RoomDesignManager::SaveAsync(std::shared_ptr<VirtualWorld::RoomDesign> design) {
  return _changes.InTurn("design", [design]() -> Task<> {
    // Read before the save, as the exchange needs the old backdrop as well as the new one. If the
    // save throws, the inventory is left alone.
    const auto before = design->SavedBackdrop();
    co_await design->SaveAsync();
    ExchangeBackdrops(before, design->SavedBackdrop());
  });
}

Task<RoomAddress> RoomDesignManager::CreateRoomAsync(const RoomProfile& profile, std::string thumbnailFileKey,
                                                     std::string imageFileKey) {
  const auto name = profile.RoomInfo->Name;
  return _changes.Once("create " + name, [=, this]() -> Task<RoomAddress> {
    // Taken before anything is sent, so that a room made by this attempt cannot be older than it.
    const auto now = Clock::Current().UtcNow();
    if (const auto last = _unanswered.find(name); last != _unanswered.end()) {
      // If this search throws, nothing is sent and the entry stays, so a later attempt searches
      // again.
      if (const auto made = co_await FindCreatedRoom(name, profile.RoomInfo->OwnerCrew, last->second)) {
        _unanswered.erase(name);
        co_return *made;
      }
    }
    try {
      const auto address = co_await SendCreateRoomRequest(profile, thumbnailFileKey, imageFileKey);
      _unanswered.erase(name);
      co_return address;
    } catch (const NoAnswerException&) {
      // Keeps the earliest time: after unanswered attempts at 10:00 and 10:05 it is still 10:00,
      // and a room from the first one can be found. Other exceptions record nothing.
      _unanswered.try_emplace(name, now);
      throw;
    }
  });
}

}  // namespace Vaziza
