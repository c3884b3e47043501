/*
 * Makes, parses and spells 12-byte ids. A new id takes its time and number from the thread's
 * ObjectIdSource if one is set, otherwise from the clock, a random part and a counter. Texts other
 * than 24 lowercase digits are kept in one locked table that works both ways: FromText fills it,
 * and SpellId reads it to give back the text that came in.
 */
#include "core/ObjectId.h"

#include <random>

#include "base/Guid.h"
#include "base/Json.h"
#include "core/HashBuilder.h"
#include "core/ObjectIdSource.h"
#include "core/SpellId.h"

namespace Vaziza {

namespace {

// The device must stay the first member, since the two below draw from it. The 40 random bits stay
// the same for the whole run; only the counter moves.
struct Source {
  std::random_device device;
  const uint64_t random = (uint64_t(device()) << 32 | device()) & 0xFFFFFFFFFF;
  std::atomic<uint32_t> counter = device();
};
thread_local std::optional<ObjectIdSource> t_source;

// Those that spell no id, or spell it otherwise, and the ids that stand for them.
struct OtherTexts {
  // Never deleted, so that ids can still be looked up while other statics are being destroyed.
  static OtherTexts& All() {
    static auto* all = new OtherTexts;
    return *all;
  }
  std::mutex lock;
  std::unordered_map<std::string, ObjectId> ids;
  std::unordered_map<ObjectId, std::string> texts;
};

// One digit first if their number is odd, then pairs.
std::optional<std::vector<uint8_t>> ParseHex(std::string_view text) {
  std::vector<uint8_t> bytes;
  // "abc" is read as 0a, bc. So 23 digits also make 12 bytes, as if a zero stood in front.
  for (size_t length = text.size() % 2 ? 1 : 2; !text.empty(); length = 2) {
    uint8_t byte = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + length, byte, 16);
    // The number parser stops quietly at the first character that is no digit: of "4g" it takes
    // only the 4, which the check of the end catches.
    if (error != std::errc() || end != text.data() + length) return std::nullopt;
    bytes.push_back(byte);
    text.remove_prefix(length);
  }
  return bytes;
}

uint32_t Word(std::span<const uint8_t> bytes) {
  return uint32_t(bytes[0]) << 24 | uint32_t(bytes[1]) << 16 | uint32_t(bytes[2]) << 8 | bytes[3];
}

}  // namespace

HashBuilder& HashBuilder::AddGuid(const Guid& guid) {
  for (auto byte : guid.bytes) Mix(byte);
  return *this;
}

ObjectId ObjectId::GenerateNewId() {
  static Source source;
  const auto now = t_source ? t_source->time : Clock::Current().UtcNow();
  auto seconds = std::chrono::floor<std::chrono::seconds>(now.time_since_epoch()).count();
  // Seconds since 1970 must fit 32 bits; an earlier or much later date throws instead of wrapping.
  if (!std::in_range<uint32_t>(seconds)) throw Error("the date lies outside of what an id can hold");
  // Braces evaluate from left to right, so both halves come from the number before it is raised: 5
  // gives the words 0 and 5, and the next id ends with 6.
  if (t_source) return {uint32_t(seconds), uint32_t(t_source->number >> 32), uint32_t(t_source->number++)};
  // The 40 random bits span two words: 0x1122334455 puts 0x11223344 into the second and 0x55 into
  // the top byte of the third, above 24 bits of the counter.
  return {uint32_t(seconds), uint32_t(source.random >> 8),
          uint32_t(source.random << 24) | (++source.counter & 0xFFFFFF)};
}

void SetObjectIdSource(std::optional<ObjectIdSource> source) { t_source = source; }

ObjectId ObjectId::GenerateFromGuid() { return FromGuid(Guid::New()); }

ObjectId ObjectId::FromGuid(const Guid& guid) {
  uint64_t hash = HashBuilder::Create().AddGuid(guid).ToHash();
  auto& bytes = guid.bytes;
  return {uint32_t(hash), uint32_t(hash >> 32), Word(std::array{bytes[0], bytes[4], bytes[8], bytes[12]})};
}

ObjectId ObjectId::FromText(std::string_view text) {
  if (text.empty()) return {};
  auto& named = OtherTexts::All();
  if (auto bytes = ParseHex(text); bytes && bytes->size() == 12) {  // of a longer one, others may share the beginning
    std::span all(*bytes);
    const ObjectId id{Word(all.subspan(0)), Word(all.subspan(4)), Word(all.subspan(8))};
    const bool hasCapitals = std::ranges::any_of(text, [](char digit) { return digit >= 'A' && digit <= 'F'; });
    // The plain spelling is what ToString writes, so it needs neither the table nor its lock.
    if (text.size() == 24 && !hasCapitals) return id;
    std::lock_guard guard(named.lock);
    // The first unusual spelling of an id wins; later ones still give the same id, but SpellId
    // keeps returning the first.
    named.texts.try_emplace(id, text);
    return id;
  }
  // Held from the lookup until the new id is stored, so that two threads with the same text get
  // the same id.
  std::lock_guard guard(named.lock);
  auto [entry, isNew] = named.ids.try_emplace(std::string(text));
  if (isNew) {
    entry->second = GenerateNewId();
    named.texts.emplace(entry->second, entry->first);
  }
  return entry->second;
}

std::string SpellId(const ObjectId& id) {
  auto& named = OtherTexts::All();
  std::lock_guard guard(named.lock);
  const auto found = named.texts.find(id);
  return found == named.texts.end() ? id.ToString() : found->second;
}

std::array<uint8_t, 12> ObjectId::ToByteArray() const {
  std::array<uint8_t, 12> bytes;
  // The highest byte of each word comes first, as in the text: byte 5 is the second word shifted
  // right by 16.
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = uint8_t(std::array{_a, _b, _c}[i / 4] >> (24 - i % 4 * 8));
  return bytes;
}

std::string ObjectId::ToString() const { return fmt::format("{:08x}{:08x}{:08x}", _a, _b, _c); }

ObjectId::operator uint32_t() const {
  auto bytes = ToByteArray();
  // Signed bytes: a high one sets all bits above it. Voice channels rely on it.
  auto extended = [&](int index) { return uint32_t(int32_t(int8_t(bytes[index]))); };
  // If byte 11 is 0x80, the result is 0xFFFFFF80 whatever the other bytes are.
  return uint32_t(bytes[1]) << 24 | extended(2) << 16 | extended(3) << 8 | extended(11);
}

HashBuilder& ObjectId::AddTo(HashBuilder& builder) const { return builder.AddUInt(_a).AddUInt(_b).AddUInt(_c); }

// Any text succeeds, since FromText has an id for each; the target stays as it was only if the
// value gives no text.
bool Convert(const Json& value, ObjectId& target) {
  std::string text;
  if (!Convert(value, text)) return false;
  target = ObjectId::FromText(text);
  return true;
}

}  // namespace Vaziza
