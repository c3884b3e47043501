/*
 * Turns the scripts' tagged bytes into JSON. Read takes one tag and as much after it as that tag
 * calls for; for tables and arrays it goes through ReadTable and ReadArray, which call it again
 * one level deeper. The reader's position is all that they share, so the order of the reads is the
 * format. Tables and arrays both become JSON objects with text keys, and structs become text.
 */
#include "scripting/SerializedValues.h"

#include <nlohmann/json.hpp>

#include "base/VectorMath.h"
#include "scripting/Kind.h"

namespace Vaziza::Lua {

namespace {

// The order is part of the format: Nil is 0, Array is 11. Moving one changes what existing bytes
// mean.
enum class Tag : uint8_t { Nil, True, False, Number, String, Table, UserData, One, Zero, Struct, BigTable, Array };

// The bytes decide how deep Read calls itself, so this keeps the stack from running out.
constexpr int MostLevels = 200;  // of tables within tables
// The longest text that a 16-bit length allows, so that any plain text fits as a key.
constexpr size_t LongestKey = 0xffff;

std::string ReadText(ByteReader& reader) {
  const auto bytes = reader.Take(reader.Read<uint16_t>());
  return {bytes.begin(), bytes.end()};
}

template <class T>
std::string TextAs(std::span<const uint8_t> bytes) {
  std::array<uint8_t, sizeof(T)> whole{};  // a value that is too short ends in zeros
  // Bytes beyond the size of T are left out.
  std::ranges::copy(bytes.first(std::min(bytes.size(), whole.size())), whole.begin());
  return ToText(std::bit_cast<T>(whole));
}

std::string ReadStruct(ByteReader& reader) {
  const auto* kind = FindKind(reader.Read<uint64_t>());
  const auto bytes = reader.Take(reader.Read<uint16_t>());
  // Asked only after the bytes have been taken, so that the reader stands at the next value even
  // if the kind is unknown.
  if (!kind) return "???";
  if (kind == &KindFor<Vector2>) return TextAs<Vector2>(bytes);
  if (kind == &KindFor<Vector3>) return TextAs<Vector3>(bytes);
  if (kind == &KindFor<Vector4>) return TextAs<Vector4>(bytes);
  return kind->Name();
}

// Gives keys that mean the same number one text: a Number of 1.0 and the tag One both become "1".
std::string KeyOf(const Json& value) {
  if (value.is_string()) return value.get<std::string>();
  if (value.is_number_float()) return fmt::format("{}", value.get<double>());  // 1, not 1.0
  if (value.is_boolean()) return value.get<bool>() ? "True" : "False";
  return value.is_null() ? "" : WriteJson(value);
}

Json Read(ByteReader& reader, int level);

Json ReadTable(ByteReader& reader, size_t count, int level) {
  auto table = Json::object();
  for (size_t i = 0; i < count; ++i) {
    auto key = KeyOf(Read(reader, level));
    if (key.size() > LongestKey) throw Error("a key is too long");  // tables that are keys of keys double it each time
    // If a key comes twice, the later value replaces the earlier.
    table[std::move(key)] = Read(reader, level);
  }
  return table;
}

Json ReadArray(ByteReader& reader, int level) {
  auto array = Json::object();
  const auto count = reader.Read<uint16_t>();
  // Counts from 1, as Lua does: three values get the keys "1", "2" and "3". The index is wider
  // than the count, so it can get past 65535 and end the loop.
  for (size_t i = 1; i <= count; ++i) array[std::to_string(i)] = Read(reader, level);
  return array;
}

Json Read(ByteReader& reader, int level) {
  if (level > MostLevels) throw Error("too many tables inside each other");
  switch (Tag(reader.Read<uint8_t>())) {
    case Tag::Nil: break;
    case Tag::True: return true;
    case Tag::False: return false;
    case Tag::Number: return reader.Read<double>();
    case Tag::String: return ReadText(reader);
    case Tag::Table: return ReadTable(reader, reader.Read<uint8_t>(), level + 1);
    case Tag::UserData: return reader.Read<uint32_t>();
    case Tag::One: return 1;
    case Tag::Zero: return 0;
    case Tag::Struct: return ReadStruct(reader);
    case Tag::BigTable: return ReadTable(reader, reader.Read<uint16_t>(), level + 1);
    case Tag::Array: return ReadArray(reader, level + 1);
  }
  // Nil ends here, and so does a tag that is not in the list.
  return nullptr;
}

}  // namespace

Json ReadSerializedValue(ByteReader& reader) { return Read(reader, 0); }

Json ReadSerializedArguments(std::span<const uint8_t> bytes) {
  auto values = Json::array();
  for (ByteReader reader(bytes); !reader.Rest().empty();) values.push_back(ReadSerializedValue(reader));
  return values;
}

}  // namespace Vaziza::Lua
