#pragma once
#include <nlohmann/json_fwd.hpp>

namespace Vaziza {

struct Guid;
class HashBuilder;

// Names messages, users, rooms, items, entities and assets: 12 bytes, written as 24 hexadecimal digits. New ones begin
// with the time; those made from hashes begin with a small number, so that the two never meet.
class ObjectId {
 public:
  constexpr ObjectId() = default;  // the empty one
  constexpr ObjectId(uint32_t a, uint32_t b, uint32_t c) : _a(a), _b(b), _c(c) {}
  static ObjectId GenerateNewId();
  static ObjectId GenerateFromGuid();
  static constexpr ObjectId FromHash(uint64_t hash) { return {1, uint32_t(hash), uint32_t(hash >> 32)}; }
  static constexpr ObjectId FromHash(int kind, uint64_t hash) {
    return {uint32_t(kind) + 2, uint32_t(hash), uint32_t(hash >> 32)};
  }
  static ObjectId FromGuid(const Guid& guid);
  // The id that a text spells. Any other text gets an id of its own that it keeps until the program ends: never store
  // or send such an id, and never make one of what users type, since they are never forgotten.
  static ObjectId FromText(std::string_view text);

  constexpr uint32_t A() const { return _a; }
  constexpr uint32_t B() const { return _b; }
  constexpr uint32_t C() const { return _c; }
  constexpr bool IsEmpty() const { return *this == ObjectId(); }
  Clock::Utc CreationTime() const { return Clock::Utc(std::chrono::seconds(_a)); }
  std::array<uint8_t, 12> ToByteArray() const;
  std::string ToString() const;
  explicit operator uint32_t() const;  // the number by which voice channels know a user; half of all users share 128
  HashBuilder& AddTo(HashBuilder& builder) const;

  friend constexpr auto operator<=>(const ObjectId&, const ObjectId&) = default;

 private:
  uint32_t _a = 0, _b = 0, _c = 0;
};

bool Convert(const nlohmann::json& value, ObjectId& target);  // from its text, for GetValue<ObjectId>

}  // namespace Vaziza

template <>
struct std::hash<Vaziza::ObjectId> {
  size_t operator()(const Vaziza::ObjectId& id) const noexcept {
    return (size_t(id.A()) * 37 + id.B()) * 0x9E3779B97F4A7C15 ^ id.C();
  }
};
