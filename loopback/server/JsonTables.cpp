#include "loopback/server/JsonTables.h"

#include <filesystem>

#include "base/Json.h"
#include "base/Resources.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"
#include "net/TableText.h"

namespace Vaziza::Loopback {

using nlohmann::json;

namespace {

// Reading the schema takes longer than all else here: once is enough for all.
struct SharedParser {
  SharedParser() {
    parser.opts.strict_json = true;
    parser.opts.skip_unexpected_fields_in_json = true;
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src/net/schema";
    const char* include[] = {folder.c_str(), nullptr};
    for (auto& file : std::filesystem::directory_iterator(folder)) {
      const auto path = file.path().string();
      if (!parser.Parse(ReadResource(path).c_str(), include, path.c_str())) throw Error(parser.error_);
    }
  }
  flatbuffers::Parser parser;
  std::mutex lock;
};
SharedParser& Shared() {
  static SharedParser shared;
  return shared;
}

// The parser wants to know of what type something is before it reads it.
void WriteTypesFirst(const json& value, std::string& text) {
  if (value.is_array()) {
    text += '[';
    for (auto& each : value) {
      if (&each != &value.front()) text += ',';
      WriteTypesFirst(each, text);
    }
    text += ']';
  } else if (value.is_object()) {
    text += '{';
    for (const bool isType : {true, false}) {
      for (auto& [name, each] : value.get_ref<const json::object_t&>()) {
        if (name.ends_with("_type") != isType) continue;
        if (text.back() != '{') text += ',';
        text += '"';
        text += name;
        text += "\":";
        WriteTypesFirst(each, text);
      }
    }
    text += '}';
  } else {
    text += value.dump();
  }
}

}  // namespace

std::string JsonTables::Write(const char* table, const json& value) const {
  auto& [parser, lock] = Shared();
  std::string text;
  WriteTypesFirst(value, text);
  std::lock_guard guard(lock);
  if (!parser.SetRootType(table) || !parser.ParseJson(text.c_str())) throw Error(parser.error_);
  return BytesOf(parser.builder_);
}

json JsonTables::ReadTable(const void* table, const char* name) {
  auto& [parser, lock] = Shared();
  std::lock_guard guard(lock);
  return ParseJson(TextOfTable(parser, table, name));
}

const flatbuffers::StructDef& JsonTables::Layout(const char* name) { return *Shared().parser.LookupStruct(name); }

const std::vector<flatbuffers::StructDef*>& JsonTables::Layouts() { return Shared().parser.structs_.vec; }

static int64_t ToSeconds(Clock::Utc time) {
  return std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count();
}
static int64_t s_beginning = 0;
void JsonTables::BeginAt(Clock::Utc time) { s_beginning = ToSeconds(time); }
int64_t JsonTables::Beginning() {
  if (!s_beginning) s_beginning = ToSeconds(Clock::Current().UtcNow());
  return s_beginning;
}

int64_t JsonTables::NextHour(int hour, int64_t after) {
  const std::time_t from = after;
  std::tm day{};
  localtime_r(&from, &day);
  if (day.tm_hour >= hour) ++day.tm_mday;
  day.tm_hour = hour;
  day.tm_min = day.tm_sec = 0;
  day.tm_isdst = -1;
  return mktime(&day);
}

void JsonTables::Refresh(json& value) {
  static const int64_t now = ToSeconds(Clock::Current().UtcNow());
  if (value.is_string()) {
    auto& text = value.get_ref<std::string&>();
    const bool isId = text.size() == 24 && text[0] == '0' && text.find_first_not_of("0123456789abcdef") == text.npos;
    if (isId) text.replace(0, 8, fmt::format("{:08x}", Beginning() - std::stoll(text.substr(0, 8), nullptr, 16)));
    for (size_t at = 0; (at = text.find("<t:+", at)) != text.npos; ++at) {
      const size_t end = text.find_first_not_of("0123456789", at + 4);
      text.replace(at + 3, end - at - 3, fmt::to_string(now + std::stoll(text.substr(at + 4, end - at - 4))));
    }
    for (size_t at = 0; (at = text.find("<t:=", at)) != text.npos; ++at) {
      const size_t end = text.find_first_not_of("0123456789", at + 4);
      text.replace(at + 3, end - at - 3, fmt::to_string(NextHour(std::stoi(text.substr(at + 4, end - at - 4)), now)));
    }
  } else if (value.is_array()) {
    for (auto& each : value) Refresh(each);
  } else if (value.is_object()) {
    for (auto& [name, each] : value.items()) {
      const bool isTime = name.ends_with("_at") && name != "progress_at";
      if (isTime && each.is_number() && each.get<int64_t>() < now / 2) each = now + each.get<int64_t>();
      else Refresh(each);
    }
  }
}

// As art/town/README.md says.
std::vector<json> JsonTables::Generate(const json& rule, const char* author) {
  const int count = rule.at("count");
  const auto &lines = rule.at("lines"), &authors = rule.at("by");
  std::vector<json> made;
  for (int n = 1; n <= count; ++n) {
    const auto& line = lines[size_t(n - 1) % lines.size()];
    auto text = line.at("text").get<std::string>();
    if (const auto place = text.find("{n}"); place != text.npos) text.replace(place, 3, fmt::to_string(n));
    const std::string by = line.value("by", authors[size_t(n - 1) % authors.size()].get<std::string>());
    const int64_t ago = rule.at("last").get<int64_t>() + (count - n) * rule.at("every").get<int64_t>();
    made.push_back({{"id", fmt::format("{:08x}{}{:08x}", Beginning() - ago, rule.at("seed").get<std::string>(), n)},
                    {"content", text},
                    {author, by},
                    {"language", "en"}});
  }
  return made;
}

void CompleteAddresses(json& value, const Server& server) {
  for (auto& [name, each] : value.items()) {
    if (each.is_string() && (name.ends_with("_url") || name.contains("_url_"))) {  // bg_image_url_v2
      auto& path = each.get_ref<std::string&>();
      if (path.starts_with("items/")) path.clear();  // clients draw what they know
      else if (!path.empty() && !path.contains("://")) path = server.Address("/content/" + path);
    } else if (each.is_array() && name.ends_with("_urls")) {
      for (auto& path : each) path = server.Address("/content/" + path.get<std::string>());
    } else if (each.is_structured()) {
      CompleteAddresses(each, server);
    }
  }
}

std::vector<json> ReadBackgrounds(const Rooms& rooms, const Server& server) {
  std::vector<json> backgrounds;
  for (auto& entry : ParseJson(rooms.Read("town", "items.json"))) {
    if (entry.value("kind", "") != "backgrounds") continue;
    const auto& item = entry["fbs.item.GameItem"];
    const auto picture = server.Address("/content/backgrounds/" + entry["piece"].get<std::string>() + ".webp");
    backgrounds.push_back({{"id", item["id"]},
                           {"metadata", item["descriptor_metadata"]},
                           {"image_url", picture},
                           {"thumbnail_url", picture}});
  }
  return backgrounds;
}

}  // namespace Vaziza::Loopback
