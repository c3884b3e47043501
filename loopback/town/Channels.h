#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// The channels of each room: one in which everybody writes, and one for those who want to speak as well.
class Channels {
 public:
  explicit Channels(Server& server);
  // With the user among those who write; they leave all others.
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::room::channel::Channel>>> Enter(
      Call& call, const std::string& roomId);
  void Admit(const std::string& roomId, const std::string& userId);  // of the town, whom nobody hears there
  void Move(const std::string& roomId, const std::string& userId, const std::string& channel);
  void Leave(const std::string& userId);
  void GoLive(const std::string& roomId, const std::string& hostId, std::chrono::seconds length);  // or go on for longer
  void EndLive(const std::string& roomId);
  bool IsLive(const std::string& roomId) const;

 private:
  struct Member {
    std::string channel = "chat";
    bool isMuted = false, isDeafened = false, isSpeaker = true;
  };
  struct Channel {
    std::string id;
    bool hasVoices = false, isLive = false, isEnabled = true;
    fbs::room::channel::ChannelAccessPolicy policy = fbs::room::channel::ChannelAccessPolicy::Public;
    std::set<std::string> allowed{};
    std::string host{};  // of a live broadcast
    Clock::Utc endsAt{};
  };
  struct Room {
    std::vector<Channel> channels{{.id = "chat"}, {.id = "voice", .hasVoices = true}};
    std::map<std::string, Member> members{};
  };
  static Channel& Find(Room& room, std::string_view id);
  static flatbuffers::Offset<fbs::room::channel::Channel> Write(Call& call, const std::string& roomId, const Room& room,
                                                                const Channel& channel);
  static flatbuffers::Offset<fbs::room::channel::ChannelUser> Write(Call& call, const std::string& userId,
                                                                    const Member& member);
  // Of somebody's change, all but whoever made it: they themselves, if nobody else is named.
  void TellOthers(const std::string& roomId, const std::string& userId, const std::string& changedBy = {});
  void TellAll(const std::string& roomId);

  Server& _server;
  std::map<std::string, Room> _rooms;  // by id; in three dimensions, by that of the instance
};

}  // namespace Vaziza::Loopback
