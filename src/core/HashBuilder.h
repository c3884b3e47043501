#pragma once

namespace Vaziza {

struct Guid;

// FNV-1a with 64 bits, except that texts count by their UTF-16 units, a whole unit at a time. Files and servers know
// these hashes. Works in constant expressions, for texts of ASCII characters.
//
//   auto key = HashBuilder::Create().AddString(name).AddInt(size).ToHash();
class HashBuilder {
 public:
  constexpr HashBuilder() = default;  // at 0: picture and outfit keys begin like this
  static constexpr HashBuilder Create() {
    HashBuilder builder;
    builder._hash = 0xcbf29ce484222325;
    return builder;
  }

  constexpr HashBuilder& AddString(std::string_view text) {
    while (!text.empty()) {
      char32_t character = static_cast<unsigned char>(text.front());
      if (character < 0x80) {
        text.remove_prefix(1);
      } else {
        character = TakeCodePoint(text);
      }
      if (character > 0xFFFF) {
        Mix(0xD7C0 + (character >> 10));
        character = 0xDC00 | (character & 0x3FF);
      }
      Mix(character);
    }
    return *this;
  }
  constexpr HashBuilder& AddString(std::nullopt_t) { return Mix(0); }  // an absent text is not the empty one
  template <std::same_as<std::optional<std::string>> S>
  constexpr HashBuilder& AddString(const S& text) {
    return text ? AddString(std::string_view(*text)) : AddString(std::nullopt);
  }
  constexpr HashBuilder& AddByte(uint8_t value) { return Mix(value); }
  constexpr HashBuilder& AddBool(bool value) { return Mix(value); }
  constexpr HashBuilder& AddInt(int32_t value) { return AddUInt(uint32_t(value)); }
  constexpr HashBuilder& AddUInt(uint32_t value) { return AddBytes(value, 4); }
  constexpr HashBuilder& AddULong(uint64_t value) { return AddBytes(value, 8); }
  constexpr HashBuilder& AddColor(Color32 color) { return Mix(color.r).Mix(color.g).Mix(color.b).Mix(color.a); }
  HashBuilder& AddGuid(const Guid& guid);

  constexpr uint64_t ToHash() const { return _hash; }
  constexpr uint32_t ToHash32() const { return uint32_t(_hash) ^ uint32_t(_hash >> 32); }

  static constexpr uint64_t Hash(std::string_view text) { return Create().AddString(text).ToHash(); }
  static constexpr uint32_t Hash32(std::string_view text) { return Create().AddString(text).ToHash32(); }

 private:
  constexpr HashBuilder& Mix(uint64_t unit) {
    _hash = (_hash ^ unit) * 0x100000001b3;
    return *this;
  }
  constexpr HashBuilder& AddBytes(uint64_t value, int count) {
    for (int i = 0; i < count; ++i) Mix(value >> (8 * i) & 0xFF);
    return *this;
  }

  uint64_t _hash = 0;
};

}  // namespace Vaziza
