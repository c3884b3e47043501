#pragma once
#include <filesystem>

namespace Vaziza::Loopback {

// A finished buffer as a part of another message. What it holds keeps its form:
//
//   Embedded stored(out, bytes);
//   room.add_furniture(stored.Part(flatbuffers::GetRoot<Room>(bytes.data())->furniture()));
class Embedded {
 public:
  Embedded(flatbuffers::FlatBufferBuilder& out, std::string_view buffer);
  template <class T>
  flatbuffers::Offset<T> Part(const T* part) const {  // of the buffer: a table, a vector, a text; none for none
    return part ? _end - flatbuffers::uoffset_t(reinterpret_cast<const char*>(part) - _buffer.data()) : 0;
  }

 private:
  std::string_view _buffer;
  flatbuffers::uoffset_t _end;
};

// The rooms of art/furniture, as the content compiler has prepared them for servers.
class Rooms {
 public:
  // What whoever sees a machine can do with it.
  struct Sign {
    std::string grabId{};
    bool canClaim = false, canSpin = false, isEnabled = false;
  };
  using Signs = std::map<std::string, Sign>;  // by the ids of the pieces

  // The address is where clients find the same folder, with a slash at its end.
  Rooms(std::filesystem::path content, std::string address)
      : _folder(content / "server"), _address(std::move(address)) {}

  std::filesystem::path Pictures() const { return _folder.parent_path(); }  // what anybody may have of the content
  std::vector<std::string> Names(std::string_view kind = "rooms") const;  // rooms, items
  // The answer to somebody who comes in, with all that is to be known of the furniture. Nobody is there.
  flatbuffers::Offset<fbs::networking::socket::room::iso::ConnectRoomResponse> Connect(
      flatbuffers::FlatBufferBuilder& out, std::string_view name) const;
  // The same with people in it, and what they wear.
  struct Guests {
    flatbuffers::Offset<fbs::room::RoomInfo> info;
    flatbuffers::Offset<fbs::avatar::Avatar> self;
    std::vector<flatbuffers::Offset<fbs::avatar::Avatar>> others;
    std::set<std::string> items;
    std::vector<std::string> moderators;  // their ids
    bool isSpectating = false;
    bool canDesign = false, canModerate = false, areOwnersFriends = false;
    flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::room::channel::Channel>>> channels;
    Signs signs{};
    flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::room::iso::RoomBoost>>> boosts{};
  };
  // A piece that is embedded already, with its sign.
  static flatbuffers::Offset<fbs::furniture::FurnitureEntity> WritePiece(
      flatbuffers::FlatBufferBuilder& out, const Embedded& stored, const fbs::furniture::FurnitureEntity& piece,
      const Signs& signs);
  // Pieces in a room that are other than the art has them, by their ids; empty: taken away. Each is a finished buffer.
  struct Changes {
    std::map<std::string, std::string> pieces;
    std::optional<std::string> backdrop;  // empty: none
  };
  flatbuffers::Offset<fbs::networking::socket::room::iso::ConnectRoomResponse> Connect(
      flatbuffers::FlatBufferBuilder& out, std::string_view name, const Guests& guests, const Changes& changes = {}) const;
  const std::string& Read(std::string_view kind, std::string_view name) const;  // from the disk only once
  flatbuffers::Offset<fbs::item::GameItemDescriptor> WriteItem(flatbuffers::FlatBufferBuilder& out,
                                                               const std::string& id) const;

 private:
  std::set<std::string> ItemsOf(const fbs::room::iso::Room& room) const;

  const std::filesystem::path _folder;
  const std::string _address;
  mutable std::mutex _lock;
  mutable std::map<std::string, std::string> _files;
};

}  // namespace Vaziza::Loopback
