#pragma once

namespace Vaziza {

class GameItem;

namespace Signals {

// Somebody in the room gives something to somebody, or puts it into a tip jar.
struct RoomTip {
  Ref<const GameItem> Item;
  std::string SenderId, SenderName, ReceiverId, Message;
  bool IsForJar = false;
};

}  // namespace Signals
}  // namespace Vaziza
