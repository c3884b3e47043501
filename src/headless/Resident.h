#pragma once
#include "core/Changes.h"
#include "core/signals/Types.h"

namespace Vaziza {

class Post;
class UserPost;
namespace Inbox {
class Conversation;
}
namespace VirtualWorld {
class RoomDesign;
}
struct RoomAddress;

// What an order is about. Two of which one changes what the other one needs add up to that of the session.
enum class OrderScope { None = -1, Account, InRoom, Room, Session };

// What a user does and sees, order by order: through the client's own managers, as a tap would. Values are JSON.
class Resident {
 public:
  Resident();
  ~Resident();
  static bool NeedsSession(const std::string& order, const std::string& rest);  // the others concern what is here
  bool Knows(const std::string& order) const { return _orders.contains(order); }
  OrderScope ScopeOf(const std::string& order, std::string_view rest) const;
  Task<std::string> CarryOut(const std::string& order, std::string rest) { return _orders.at(order)(std::move(rest)); }

 private:
  struct Heard {
    std::string user, text;
    bool isWhisper;
  };

  Task<> Join(RoomAddress address);
  Task<> Say(std::string text, std::string userId = {}, bool isWhisper = false);
  Task<> Walk(Vector3 place);
  Task<> Sit(std::string furnitureId);
  Task<> Stand();
  Task<> Emote(std::string id);
  Task<> Wear(std::vector<std::string> items);
  Task<VirtualWorld::RoomDesign*> OpenDesign();  // unless it is open
  Task<> PlaceFurniture(std::vector<std::string> words);
  Task<> MoveFurniture(std::vector<std::string> words);
  Task<> TakeFurniture(std::string id);
  Task<> SaveRoom();

  template <class... E>
  void ListenForRefusals();
  void ThrowRefusal();

  std::string KnowRoom() const;
  static std::string KnowMe();
  static Task<std::string> KnowItems();
  static Task<std::string> KnowUser(std::string id);
  Task<std::string> KnowInbox();
  static Task<std::string> KnowConversation(std::string userId);
  Task<std::string> KnowFeed();

  Task<> WriteTo(std::string userId, std::string text);
  Task<> ReadConversation(std::string userId);
  Task<Ref<UserPost>> FindPost(std::string id);

  std::exception_ptr _refusal;  // of what was asked last in a room, if anything
  std::map<std::string, std::function<Task<std::string>(std::string rest)>> _orders;
  std::set<std::string> _inRoom;  // the orders that need a room
  std::vector<Heard> _heard;      // in this room
  int _unheard = 0;           // lines of the user's own that the server has yet to repeat
  std::unique_ptr<VirtualWorld::RoomDesign> _design;  // until it is saved, or the user leaves
  Changes _moving, _furnishing;
  int _joining = 0;
  std::vector<Connection> _listening;

  Changes _conversations, _publishing, _following;
  std::vector<Ref<Post>> _feed;                  // as it was seen last
  std::map<std::string, std::string> _lastRead;  // the newest message of each conversation that was read
};

}  // namespace Vaziza
