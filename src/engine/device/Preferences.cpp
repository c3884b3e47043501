/*
 * Keeps settings in memory and saves them as lines of JSON, sealed if there is a password. Reading
 * happens once, in State's constructor; afterwards each change marks the state and starts a timer,
 * whose callback lets a worker write the whole file. Save and the destructor write at once on the
 * caller's thread. One mutex guards the values, another keeps writes in order.
 */
#include "engine/device/Preferences.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "engine/EngineLog.h"
#include "engine/device/FileReplacement.h"
#include "engine/device/Seal.h"

namespace Vaziza::Engine {

struct Preferences::State : std::enable_shared_from_this<State> {
  State(std::filesystem::path path, const std::optional<std::string>& password) : file(std::move(path)) {
    // The seal has to exist before Read, which opens values with it.
    if (password) seal.emplace(*password);
    Read();
  }

  void Read();
  bool ReadEntry(const Json& entry);
  void Write();
  void Change();
  // The caller holds the lock, as for Change.
  bool Forget(std::string_view key) {  // what is sealed under it; false if there was nothing
    auto found = sealed.find(key);
    return found != sealed.end() && (sealed.erase(found), true);
  }

  const std::filesystem::path file;
  std::optional<Seal> seal;
  std::mutex lock;
  std::map<std::string, Value, std::less<>> values;
  std::map<std::string, std::string, std::less<>> sealed;  // what cannot be read without the password: it is kept
  bool isChanged = false;
  Connection soon;
  std::atomic<bool> isUnsaved = false;

  // Held for a whole Write, so that an older snapshot cannot land on the disk after a newer one.
  std::mutex writing;  // taken before the other one
  bool isUnreadable = false;  // what the file holds
  WorkerPool workers{1};  // for writes that nobody waits for; ends before what it uses
};

// One entry a line, each readable without the others: whatever damages the file, the rest of it survives. Sealed values
// stand in an array of their own.
void Preferences::State::Read() {
  std::error_code error;
  // A missing file is an empty store. If even that cannot be told, reading goes on and finds the
  // file unreadable.
  if (!exists(file, error) && !error) return;
  std::ifstream in(file, std::ios::binary);
  int unreadable = 0;
  for (std::string line; std::getline(in, line);) {
    // Parsing does not throw here: a broken line gives a discarded value, which ReadEntry rejects.
    auto entry = Json::parse(line, nullptr, false);
    unreadable += !ReadEntry(entry);
    // A sealed line such as ["k",["..."]] ends with two brackets, a plain one such as ["k",3] with
    // one. Only the flag is set; no timer starts.
    isChanged |= seal && !line.ends_with("]]");  // from a time without the password: the next save seals it
  }
  isUnreadable = !in.is_open() || in.bad();
  if (isUnreadable) LogError(fmt::format("{} cannot be read: it stays as it is, beside a new one", file.string()));
  if (unreadable) LogWarning(fmt::format("{}: {} unreadable entries are lost", file.string(), unreadable));
}

bool Preferences::State::ReadEntry(const Json& entry) {
  if (!entry.is_array() || entry.size() != 2 || !entry[0].is_string()) return false;
  const std::string key = entry[0];
  auto& value = entry[1];
  if (value.is_string()) {
    values[key] = value.get<std::string>();
  } else if (value.is_number_float()) {
    values[key] = value.get<float>();
  } else if (value.is_number_integer() && std::in_range<int32_t>(value.get<int64_t>())) {
    values[key] = value.get<int32_t>();
  } else if (value.is_array() && value.size() == 1 && value[0].is_string()) {
    const std::string text = value[0];
    auto opened = seal ? seal->Open(key, text) : std::nullopt;
    // The opened text is the value's own JSON, so it takes the same way as a plain one.
    if (opened) return ReadEntry(Json::array({key, Json::parse(*opened, nullptr, false)}));
    sealed[key] = text;
  } else {
    return false;
  }
  return true;
}

void Preferences::State::Write() {
  std::lock_guard writingGuard(writing);
  std::string text;
  {
    // Held only while the text is put together: readers don't wait for the disk.
    std::lock_guard guard(lock);
    // This write covers what the timer was for, and the next change can start a new one.
    soon.Close();
    if (!std::exchange(isChanged, false)) return;
    auto add = [&](const std::string& key, Json value) {
      text += WriteJson(Json::array({key, std::move(value)})) + "\n";
    };
    for (auto& [key, value] : values) {
      Json plain = std::visit([](auto& each) { return Json(each); }, value);
      add(key, seal ? Json::array({seal->Close(key, WriteJson(plain))}) : plain);
    }
    for (auto& [key, value] : sealed) add(key, Json::array({value}));
  }
  try {
    FileReplacement replacement(file, 0600);
    replacement.Write(text);
    replacement.Flush();
    // Comes after the new content is on the disk, so a failed write leaves the old file alone.
    if (isUnreadable) FileReplacement::PutAside(file);
    // Cleared before Commit: if that fails, the next attempt must not put the file aside again.
    isUnreadable = false;
    replacement.Commit();
    isUnsaved = false;
  } catch (...) {
    LogException(std::current_exception());
    isUnsaved = true;
    std::lock_guard guard(lock);
    isChanged = true;  // the next save tries again
  }
}

void Preferences::State::Change() {
  isChanged = true;
  // Changes at 0, 0.3 and 0.9 seconds share one write at 1 second; later ones don't postpone it.
  if (soon) return;
  soon = Clock::Current().After(1, [self = weak_from_this()] {
    // The timer holds the state weakly and so doesn't prolong its life. The job gets a bare
    // pointer: as the last owner it would destroy the pool from the pool's own thread.
    if (auto state = self.lock()) state->workers.Post([state = state.get()] { state->Write(); });
  });
}

Preferences::Preferences(std::filesystem::path file, std::optional<std::string> password)
    : _state(std::make_shared<State>(std::move(file), password)) {}
Preferences::~Preferences() { Save(); }

std::optional<Preferences::Value> Preferences::Find(std::string_view key) const {
  std::lock_guard guard(_state->lock);
  auto found = _state->values.find(key);
  return found == _state->values.end() ? std::nullopt : std::optional(found->second);
}

void Preferences::Set(std::string_view key, Value value) {
  std::lock_guard guard(_state->lock);
  auto [entry, isNew] = _state->values.try_emplace(std::string(key));
  // A new entry starts as the whole number 0, so without isNew a first 0 would look unchanged and
  // not be saved.
  if (!isNew && entry->second == value) return;
  entry->second = std::move(value);
  // Sealed values are written after the others, so an old one left here would win at the next
  // start.
  _state->Forget(key);
  _state->Change();
}

void Preferences::Delete(std::string_view key) {
  std::lock_guard guard(_state->lock);
  auto found = _state->values.find(key);
  const bool isKnown = found != _state->values.end();
  if (isKnown) _state->values.erase(found);
  // Forget stands first, or the short circuit would skip it for a known key.
  if (_state->Forget(key) || isKnown) _state->Change();
}

void Preferences::Save() { _state->Write(); }
bool Preferences::IsUnsaved() const { return _state->isUnsaved; }

}  // namespace Vaziza::Engine
