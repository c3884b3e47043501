#pragma once
#include <flatbuffers/idl.h>

#include <nlohmann/json.hpp>

namespace Vaziza::Loopback {

class Rooms;
class Server;

// Tables of the wire schema that are written as JSON, such as those of art/town.
class JsonTables {
 public:
  // A finished buffer, for Call::Embed: tables.Write("fbs.user.Profile", entry).
  std::string Write(const char* table, const nlohmann::json& value) const;
  template <class T>
  nlohmann::json Read(const T* table, const char* name) const {  // null for none
    return table ? ReadTable(table, name) : nlohmann::json();
  }

  // Stands for whoever reads the town's files.
  static constexpr std::string_view Reader = "ffffffffffffffffffffffff";

  static const flatbuffers::StructDef& Layout(const char* name);
  static const std::vector<flatbuffers::StructDef*>& Layouts();  // all that there are

  // When the town's past was past. Ids begin with their time, so it stays the same for as long as anybody may remember
  // them; otherwise it is when the program began.
  static void BeginAt(Clock::Utc time);
  static int64_t Beginning();  // in seconds since 1970
  // What says how long ago something was becomes the time when that was.
  static void Refresh(nlohmann::json& value);
  // When it is that hour here, for the first time after a moment.
  static int64_t NextHour(int hour, int64_t after);
  // What a rule of rules.json makes, the oldest first.
  static std::vector<nlohmann::json> Generate(const nlohmann::json& rule, const char* author);

 private:
  static nlohmann::json ReadTable(const void* table, const char* name);
};

// Pictures are named by where they lie among the content.
void CompleteAddresses(nlohmann::json& value, const Server& server);

// What can be behind somebody on a profile, each as a fbs.profileBackground.ProfileBackground.
std::vector<nlohmann::json> ReadBackgrounds(const Rooms& rooms, const Server& server);

}  // namespace Vaziza::Loopback
