#include "loopback/server/Memory.h"

#include <fcntl.h>
#include <unistd.h>
#include <zlib.h>

#include <nlohmann/json.hpp>

#include "core/ObjectIdSource.h"
#include "engine/EngineLog.h"
#include "engine/Random.h"
#include "engine/device/FileReplacement.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

using nlohmann::json;

namespace {

using namespace std::string_view_literals;

// In front of each entry, so that one that is cut off or damaged is noticed.
struct Mark {
  uint32_t size, sum;
};
uint32_t SumOf(std::string_view bytes) {
  return uint32_t(crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), uInt(bytes.size())));
}

std::string Write(const Memory::Entry& entry) {
  const json::binary_t content({entry.content.begin(), entry.content.end()});
  const auto bytes = json::to_cbor(
      json::array({entry.at, entry.chance, entry.service, entry.who, entry.name, json::binary(content)}));
  std::string text(bytes.begin(), bytes.end());
  const Mark mark{uint32_t(text.size()), SumOf(text)};
  return std::string(reinterpret_cast<const char*>(&mark), sizeof mark) + text;
}

Memory::Entry Read(std::string_view bytes) {
  const auto entry = json::from_cbor(bytes.begin(), bytes.end());
  const auto& content = entry.at(5).get_binary();
  return {entry.at(0), entry.at(1), entry.at(2), entry.at(3), entry.at(4), {content.begin(), content.end()}};
}

// What stands at the front, unless that is damaged.
std::optional<Memory::Entry> TakeEntry(std::string_view& bytes) {
  Mark mark{};
  if (bytes.size() < sizeof mark) return std::nullopt;
  std::memcpy(&mark, bytes.data(), sizeof mark);
  const auto text = bytes.substr(sizeof mark, mark.size);
  // Lists of six that begin with a time. To sum up whatever else looks like one takes minutes in a damaged film.
  constexpr std::array beginnings{"\x86\x1b\0"sv, "\x86\x1a"sv, "\x86\0"sv};
  const bool isEntry = std::ranges::any_of(beginnings, [&](auto beginning) { return text.starts_with(beginning); });
  if (text.size() < mark.size || !isEntry || SumOf(text) != mark.sum) return std::nullopt;
  bytes.remove_prefix(sizeof mark + mark.size);
  return Read(text);
}

// Without what services put before the names of theirs.
std::string_view BareName(std::string_view request) { return request.substr(request.rfind('_') + 1); }

// Whoever says one of these again takes back what they have said before.
std::string SubjectOf(const Memory::Entry& entry) {
  static const std::set replaced{"SetProfileBackgroundRequest"sv, "UpdateProfileRequest"sv, "SetNotificationSettingsRequest"sv,
                                 "MarkAllReadRequest"sv};
  const auto name = BareName(entry.name);
  const bool isDeed = entry.service == int(Memory::Kind::Deed);
  if (isDeed && (entry.name == "visit" || entry.name == "seen")) return entry.name + entry.content;
  if (entry.service == int(Memory::Kind::Secrets) || replaced.contains(name)) return entry.who + entry.name;
  if (name == "GetMessagesRequest") return entry.who + entry.name + entry.content;
  return {};
}

constexpr std::string_view Beginning = "the beginning";

}  // namespace

bool Memory::Lasts(std::string_view request) {
  // Those who ask change nothing. Where somebody stands, whom they call and who they are is over with their visit.
  static constexpr std::array asking{"Get"sv, "Find"sv, "Search"sv, "Check"sv, "Autocomplete"sv, "Log"sv, "Suggest"sv,
                                     "Translate"sv, "Generate"sv, "Connect"sv, "Load"sv, "Verify"sv};
  static const std::set passing{
      "FloorHitRequest"sv, "AnchorHitRequest"sv, "FurnitureUseRequest"sv, "SetIdleAnimationRequest"sv, "SendEmojiReactionRequest"sv,
      "JoinChannelRequest"sv, "UpdateChannelRequest"sv, "UpdateChannelUserRequest"sv, "AddLiveTimeRequest"sv,
      "EndLiveRequest"sv, "CreateVoiceCallRequest"sv, "JoinVoiceCallRequest"sv, "LeaveVoiceCallRequest"sv,
      "InviteVoiceCallUsersRequest"sv, "UpdateVoiceCallMuteStatusRequest"sv, "SendVerificationCodeRequest"sv,
      "LoginRequest"sv, "LogoutRequest"sv,
      "CreateUploadLinksRequest"sv, "ResetPasswordRequest"sv, "SetPushTokenRequest"sv, "SetAdIdentifiersRequest"sv, "CreateWebLoginTokenRequest"sv,
      "AuthPinRequest"sv, "CreateAccountDeletionRequest"sv, "UpdateAccountDeletionRequest"sv};
  const auto name = BareName(request);
  return name.contains("Request") && !passing.contains(name) &&
         std::ranges::none_of(asking, [&](auto verb) { return name.starts_with(verb); });
}

bool Memory::HasSecrets(std::string_view request) {
  static const std::set names{"AddRegistrationRequest"sv, "RemoveRegistrationRequest"sv, "SetPasswordRequestV2"sv,
                              "SendVerificationEmailRequest"sv, "EnablePinRequest"sv, "DisablePinRequest"sv,
                              "DisableLostPinRequest"sv};
  return names.contains(BareName(request));
}

Memory::Memory(const std::filesystem::path& file) : _path(file) {
  const auto bytes = ReadFile(file);
  std::error_code unknown;
  bool isWhole = !exists(file, unknown) || file_size(file, unknown) == bytes.size();
  for (std::string_view rest(bytes); !rest.empty();) {
    if (auto entry = TakeEntry(rest)) {
      _entries.push_back(std::move(*entry));
    } else {
      isWhole = false;
      rest.remove_prefix(1);  // the next one may be whole
    }
  }
  // Ids of the town's own posts follow from its beginning, and what was said to them from these. So it stands in front and
  // once more behind: one of them may be damaged.
  const auto isBeginning = [](auto& entry) { return entry.name == Beginning; };
  auto first = std::ranges::find_if(_entries, isBeginning);
  const auto hasTime = [](auto& entry) { return entry.at > 0; };  // files have none
  if (first == _entries.end()) first = std::ranges::find_if(_entries, hasTime);
  const auto now = std::chrono::duration_cast<std::chrono::microseconds>(Clock::Current().UtcNow().time_since_epoch());
  const Entry beginning{.at = first == _entries.end() ? now.count() : first->at, .name = std::string(Beginning)};
  _began = Clock::Utc(std::chrono::microseconds(beginning.at));
  std::erase_if(_entries, isBeginning);

  std::set<std::string> subjects;
  std::vector<Entry> kept;
  for (auto& entry : _entries | std::views::reverse) {
    const auto subject = SubjectOf(entry);
    if (subject.empty() || subjects.insert(subject).second) kept.push_back(std::move(entry));
  }
  std::ranges::reverse(kept);
  _entries = std::move(kept);

  try {
    Engine::FileReplacement replacement(file, 0600);  // letters are nobody else's business
    replacement.Write(Write(beginning));
    for (auto& entry : _entries) replacement.Write(Write(entry));
    replacement.Write(Write(beginning));
    replacement.Flush();
    if (!isWhole) {
      Engine::LogWarning(fmt::format("{} can't be read, or not all of it: it stays beside a new one", file.string()));
      Engine::FileReplacement::PutAside(file);
    }
    replacement.Commit();
  } catch (const std::exception&) {  // the one that is there goes on
    if (bytes.empty()) _waiting = Write(beginning);
  }
  Save();
}

Memory::~Memory() {
  if (_file >= 0) close(_file);
}

void Memory::Add(const Entry& entry) {
  _waiting += Write(entry);
  Save();
}

bool Memory::Save() {
  if (_file < 0) {
    std::error_code ignored;
    create_directories(_path.parent_path(), ignored);
    _file = open(_path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
  }
  while (!_waiting.empty()) {
    const auto written = _file < 0 ? -1 : write(_file, _waiting.data(), _waiting.size());
    if (written > 0) {
      _waiting.erase(0, size_t(written));
    } else if (errno != EINTR) {
      if (!std::exchange(_hasWarned, true)) {
        Engine::LogWarning(fmt::format("{} can't be written ({}): what happens from now on waits until it can",
                                       _path.string(), std::generic_category().message(errno)));
      }
      return false;
    }
  }
  _hasWarned = false;
  return true;
}

Chance::Chance(uint64_t seed, Clock::Utc time) {
  SetObjectIdSource(ObjectIdSource{seed, time});
  Engine::SeedRandom(uint32_t(seed));
}
Chance::~Chance() { SetObjectIdSource(std::nullopt); }

}  // namespace Vaziza::Loopback
