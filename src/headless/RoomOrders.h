#pragma once
#include "core/signals/Types.h"
#include "headless/Orders.h"
#include "net/Changes.h"

namespace Vaziza {

namespace VirtualWorld {
class RoomDesign;
}
struct RoomAddress;

// Those that concern the room in which the user is.
class RoomOrders final : public Orders {
 public:
  RoomOrders();
  ~RoomOrders() override;
  Task<> Join(RoomAddress address);  // also of a world
  Task<> Approach(std::string userId);

 private:
  struct Heard {
    std::string user, text;
    bool isWhisper;
  };

  Task<> Say(std::string text, std::string userId = {}, bool isWhisper = false);
  Task<> Walk(Vector3 place);
  Task<> Sit(std::string furnitureId);
  Task<> Stand();
  Task<> Emote(std::string id);
  Task<VirtualWorld::RoomDesign*> OpenDesign();  // unless it is open
  Task<> PlaceFurniture(std::vector<std::string> words);
  Task<> MoveFurniture(std::vector<std::string> words);
  Task<> TakeFurniture(std::string id);
  Task<> SaveRoom();
  std::string KnowRoom() const;

  template <class... E>
  void ListenForRefusals();
  void ThrowRefusal();

  std::exception_ptr _refusal;  // of what was asked last, if anything
  std::vector<Heard> _heard;
  int _unheard = 0;                                   // lines of the user's own that the server has yet to repeat
  std::unique_ptr<VirtualWorld::RoomDesign> _design;  // until it is saved, or the user leaves
  Changes _moving, _furnishing;
  int _joining = 0;
  int _changes = 0;  // that servers have told, and the room has yet to show
  std::vector<Connection> _listening;
};

}  // namespace Vaziza
