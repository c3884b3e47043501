#include "engine/device/Preferences.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "engine/EngineLog.h"
#include "engine/device/FileReplacement.h"

namespace Vaziza::Engine {

struct Preferences::State : std::enable_shared_from_this<State> {
  explicit State(std::filesystem::path path) : file(std::move(path)) { Read(); }

  void Read();
  void Write();
  void Change();

  const std::filesystem::path file;
  std::mutex lock;
  std::map<std::string, Value, std::less<>> values;
  bool isChanged = false;
  Connection soon;

  std::mutex writing;  // taken before the other one
  WorkerPool workers{1};  // for writes that nobody waits for; ends before what it uses
};

// One entry a line, each readable without the others: whatever damages the file, the rest of it survives.
void Preferences::State::Read() {
  std::ifstream in(file, std::ios::binary);
  int unreadable = 0;
  for (std::string line; std::getline(in, line);) {
    auto entry = Json::parse(line, nullptr, false);
    bool isEntry = entry.is_array() && entry.size() == 2 && entry[0].is_string();
    if (isEntry && entry[1].is_string()) {
      values[entry[0]] = entry[1].get<std::string>();
    } else if (isEntry && entry[1].is_number_float()) {
      values[entry[0]] = entry[1].get<float>();
    } else if (isEntry && entry[1].is_number_integer() && std::in_range<int32_t>(entry[1].get<int64_t>())) {
      values[entry[0]] = entry[1].get<int32_t>();
    } else {
      ++unreadable;
    }
  }
  if (unreadable) LogWarning(fmt::format("{}: {} unreadable entries are lost", file.string(), unreadable));
}

void Preferences::State::Write() {
  std::lock_guard writingGuard(writing);
  std::string text;
  {
    std::lock_guard guard(lock);
    soon.Close();
    if (!std::exchange(isChanged, false)) return;
    for (auto& [key, value] : values) {
      text += WriteJson(Json::array({key, std::visit([](auto& each) { return Json(each); }, value)})) + "\n";
    }
  }
  try {
    FileReplacement replacement(file, 0600);
    replacement.Write(text);
    replacement.Flush();
    replacement.Commit();
  } catch (...) {
    LogException(std::current_exception());
    std::lock_guard guard(lock);
    isChanged = true;  // the next save tries again
  }
}

void Preferences::State::Change() {
  isChanged = true;
  if (soon) return;
  soon = Clock::Current().After(1, [self = weak_from_this()] {
    if (auto state = self.lock()) state->workers.Post([state = state.get()] { state->Write(); });
  });
}

Preferences::Preferences(std::filesystem::path file) : _state(std::make_shared<State>(std::move(file))) {}
Preferences::~Preferences() { Save(); }

std::optional<Preferences::Value> Preferences::Find(std::string_view key) const {
  std::lock_guard guard(_state->lock);
  auto found = _state->values.find(key);
  return found == _state->values.end() ? std::nullopt : std::optional(found->second);
}

void Preferences::Set(std::string_view key, Value value) {
  std::lock_guard guard(_state->lock);
  auto [entry, isNew] = _state->values.try_emplace(std::string(key));
  if (!isNew && entry->second == value) return;
  entry->second = std::move(value);
  _state->Change();
}

void Preferences::Delete(std::string_view key) {
  std::lock_guard guard(_state->lock);
  if (auto found = _state->values.find(key); found != _state->values.end()) {
    _state->values.erase(found);
    _state->Change();
  }
}

void Preferences::Save() { _state->Write(); }

}  // namespace Vaziza::Engine
