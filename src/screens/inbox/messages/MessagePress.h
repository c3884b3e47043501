#pragma once
#include "social/inbox/MessageMedia.h"

namespace Vaziza::Engine {
class VisualElement;
}
namespace Vaziza::Inbox {
class Conversation;
class Message;
}

namespace Vaziza::UI {

// Somebody touched a message in a list.
struct MessagePress {
  Ref<Inbox::Message> Message;
  bool IsLong = false;
  std::optional<Inbox::MessageMedia> Media{};  // on this part of it
  double VideoTimestamp = 0;                   // how far a film has been seen
  std::function<void(double time)> ContinueVideo{};  // if it was playing until now
  std::optional<std::string> Reaction{};       // on this emoji below it; empty: wants to choose one
  Weak<Engine::VisualElement> Origin{};        // good while it shows that message
};
using MessagePressHandler = std::function<void(const MessagePress&)>;

// How a message stands among the others.
struct MessageLook {
  Ref<Inbox::Conversation> Conversation{};
  bool IsGrouped = false;  // it goes on with what the one before has said
  bool HasDate = false;    // the first one of its day
  bool HasTime = false;    // a while passes after it
  bool IsHighlighted = false;
  bool IsListed = false;   // among others that were pinned: with its date
  float Width = 0;         // of the list
};

}  // namespace Vaziza::UI
