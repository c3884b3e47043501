/*
 * Feeds bytes to the reader of serialized script arguments and compares the JSON that comes out.
 * The first byte of each value tells its type, and values follow one another until the bytes end.
 */
#include "scripting/SerializedValues.h"

#include <nlohmann/json.hpp>

#include "native/scripts/Scripts.h"

namespace Vaziza {

namespace {

using namespace std::literals;

std::string Read(std::string_view bytes) {
  return WriteJson(Lua::ReadSerializedArguments({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}));
}

// Puts the type code and a length of two bytes, low byte first, before the data. The high byte is
// fixed to 0, so the data must be shorter than 256 bytes.
std::string Struct(const char* type, std::string_view bytes) {
  const uint64_t code = Lua::lm_Lua_GetTypeCode(type);
  return "\x09" + std::string(reinterpret_cast<const char*>(&code), 8) + char(bytes.size()) + '\0' + std::string(bytes);
}

}  // namespace

TEST(SerializedValues, AreReadAsJson) {
  EXPECT_EQ(Read(""), "[]");
  EXPECT_EQ(Read("\x00\x01\x02\x07\x08\x0c\xff"sv), "[null,true,false,1,0,null,null]");
  EXPECT_EQ(Read("\x03\0\0\0\0\0\0\x04\x40\x06\x05\0\0\0\x04\0\0"sv), R"([2.5,5,""])");
  EXPECT_EQ(Read("\x0b\x02\0\x04\x02\0hi\x07"sv), R"([{"1":"hi","2":1}])");
  // Three pairs: 1 is true, true is 0, 1 is false. The second 1 replaces the first.
  EXPECT_EQ(Read("\x05\x03\x07\x01\x01\x08\x07\x02"sv), R"([{"1":false,"True":0}])") << "the last of a key counts";
  EXPECT_EQ(Read("\x0a\x01\0\x03\0\0\0\0\0\0\xf0\x3f\x05\0"sv), R"([{"1":{}}])");
  // The length lets the reader step over a type it doesn't know and still read the 1 behind it.
  EXPECT_EQ(Read(Struct("Nobody's", "12345") + "\x07"), R"(["???",1])");
  EXPECT_EQ(Read(Struct("Vector2", "\0\0\x80\x3f"sv)), "[\"(1.00, 0.00)\"]") << "nothing behind its end is read";
}

TEST(SerializedValues, EndWhereTheyShould) {
  for (auto bytes : {"\x03\0"sv, "\x04\x05\0hi"sv, "\x05\x01\x07"sv, "\x0b\xff\xff"sv, "\x09\0"sv}) EXPECT_THROW(Read(bytes), Error);
  std::string deep, keys;
  for (int i = 0; i < 100'000; ++i) deep += "\x0b\x01\0"sv;
  for (int i = 0; i < 60; ++i) keys += "\x05\x01"sv;
  EXPECT_THROW(Read(deep), Error);
  // 61 values are just what 60 nested tables need, one innermost key and 60 values, so only the
  // depth can be the reason to throw.
  EXPECT_THROW(Read(keys + std::string(61, '\x07')), Error) << "a table is the key of the next one, and so on";
}

}  // namespace Vaziza
