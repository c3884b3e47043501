#pragma once
#include "core/Newest.h"
#include "rooms/LoadingInfo.h"

namespace Vaziza {
struct ExperienceInvite;
}

namespace Vaziza::UI {

class Game;

struct JoinRoomArguments {
  RoomAddress Address;
  std::string DeepLinkUrl{};
  Ref<const Vaziza::ExperienceInvite> ExperienceInvite{};
  std::optional<Vaziza::LoadingInfo> LoadingInfo{};
  bool ShowLoading = true;
  bool SuppressInviting = false;         // of those who are in a call with the user
  std::string InvitedConversationId{};  // to where the user has got
  bool AdminOverride = false;
  std::string Password{};
  fbs::room::AccessPolicy AccessPolicy = fbs::room::AccessPolicy::Everyone;
};

// Brings the user from room to room, one way at a time: shows what they wait for, asks how to go on where a room
// doesn't open, and ends in a room or outside.
class RoomJoining {
 public:
  explicit RoomJoining(Game& game);
  void SetGame(Game& game) { _game = &game; }  // another layout

  void Join(JoinRoomArguments arguments);  // nothing while another join runs; may have to ask something first
  void Cancel();                           // the user stays outside
  void GiveUp();                           // the same, also while the world that one is in loads something else
  void OfferToRejoin();                    // the last room
  bool IsRunning() const { return _context && !_context->IsCompleted() && !_context->IsCancelled(); }

 private:
  void Begin(JoinRoomArguments arguments);
  Task<std::optional<JoinRoomArguments>> JoinWithRetries(JoinRoomArguments arguments);  // gives what led into a room
  Task<std::exception_ptr> Attempt(JoinRoomArguments arguments);
  void End(const JoinRoomArguments& arguments, bool success);

  Game* _game;
  Newest _question, _joining;
  Ref<AsyncContext> _context;
  bool _wasKicked = false;
  bool _isWorldLoaded = false;  // since one is on the way there
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
