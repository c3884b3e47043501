/*
 * Keeps what a world remembers of its user in a file that is opened at first use, and holds it
 * below MostBytes. The running total starts as the size of the file and then follows estimates.
 */
#include "world3d/PlayerPrefs.h"

#include "content/IFileManager.h"
#include "content/Md5.h"
#include "social/User.h"
#include "world3d/WorldRoom.h"

namespace Vaziza {

Engine::Preferences& PlayerPrefsService::Open() {
  if (_file) return *_file;
  const auto* room = WorldRoom::Of(_world);
  const auto player = room ? room->Client().LocalPlayer() : nullptr;
  // Nothing is kept from a failed try, so a later call can still open the file.
  if (!player) throw Error("the user is not in the world yet");
  // User and room both go into the name, which gives each pair its own file.
  const auto name = Md5::Hash(player->User()->Id + "-" + room->Id());
  const std::filesystem::path path = Module::Get<IFileManager>().GetFullPath("persistent:///worlds/" + name);
  std::filesystem::create_directories(path.parent_path());
  std::error_code none;
  const auto size = std::filesystem::file_size(path, none);
  // A file that can't be measured, such as one not yet there, counts as empty.
  _size = none ? 0 : size_t(size);
  return _file.emplace(path);
}

namespace {
constexpr size_t PlainSize = 16;  // about as much as a number takes
}

size_t PlayerPrefsService::SizeOf(const std::string& key) {
  if (!Open().Has(key)) return 0;
  const auto text = Open().Get<std::string>(key);
  // The key "score" counts 5 + 16 = 21 with a number and 24 with the text "abc".
  return key.size() + PlainSize + (text ? text->size() : 0);
}

void PlayerPrefsService::Set(const std::string& key, Engine::Preferences::Value value) {
  const size_t before = SizeOf(key);
  const auto* text = std::get_if<std::string>(&value);
  const size_t size = key.size() + PlainSize + (text ? text->size() : 0);
  // The total and the estimates may differ, and the minimum keeps the unsigned difference from
  // wrapping: 10 less 21 gives 0.
  if (_size - std::min(_size, before) + size > MostBytes) throw Error("the world remembers too much of the user");
  Open().Set(key, std::move(value));
  _size = _size - std::min(_size, before) + size;
}

void PlayerPrefsService::Delete(const std::string& key) {
  // Measured before the key goes, since afterwards its size would be 0.
  _size -= std::min(_size, SizeOf(key));
  Open().Delete(key);
}

}  // namespace Vaziza
