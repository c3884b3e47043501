/*
 * Turns paths with a protocol into places on the device or entries of the builtin archive, and
 * reads, writes, copies and lists files there. LoadAsync has to run first: it sets the roots,
 * opens the archive, finds a cache folder with enough space and starts the clean-up in the
 * background. After that the public methods resolve their path through ParsePath, directly or by
 * way of another method. Builtin entries can be read but not created or deleted.
 */
#include "content/FileManager.h"

#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "core/Async.h"
#include "core/Log.h"
#include "engine/device/FileReplacement.h"
#include "engine/device/Folders.h"

namespace Vaziza {

MODULE_CLASS(FileManager)

namespace {

namespace fs = std::filesystem;

// Names come from servers and worlds, too: what leads out of the root, or names the root itself, is refused.
std::string Below(const std::string& root, std::string_view name) {
  // An absolute name replaces the root when joined, so it is caught as well. With the root /c,
  // a/../b gives /c/b and passes; ../x gives /x, which is ../x seen from the root, and is refused.
  auto path = (fs::path(root) / name).lexically_normal();
  auto inside = path.lexically_relative(root);
  if (inside.empty() || inside == "." || *inside.begin() == "..") {
    throw Error(fmt::format("The path '{}' leads out of its folder", name));
  }
  return path;
}

// Below compares with the root part by part, so the root has to be absolute and normalized.
std::string RootFolder(const fs::path& folder) { return fs::absolute(folder).lexically_normal(); }

std::ifstream Open(const std::string& path) {
  std::error_code unknown;
  std::ifstream file;
  if (fs::is_regular_file(path, unknown)) file.open(path, std::ios::binary);  // a pipe would keep its reader waiting
  if (!file.is_open()) throw FileNotFoundException(fmt::format("Could not find file '{}'", path));
  return file;
}

template <class Bytes>
Bytes ReadFile(const std::string& path) {
  auto file = Open(path);
  Bytes bytes(fs::file_size(path), {});
  file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  // The file may have become shorter since its size was taken.
  bytes.resize(file.gcount());
  return bytes;
}

// Both the space that a cache folder must have free and the amount to free when it has not.
constexpr int64_t LeastSpace = 64 << 20;

// Nobody else empties it. What was not read for the longest time goes first, with the hash beside it.
void ShrinkCache(const fs::path& folder, int64_t toFree = 0) {
  constexpr int64_t limit = 2ll << 30;
  struct File {
    time_t readAt;
    int64_t size;
    fs::path path;
  };
  std::vector<File> files;
  int64_t total = 0;
  std::error_code error;
  // Errors end the walk instead of throwing; what was found so far is still sorted and considered.
  for (fs::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
    struct stat facts;
    if (stat(entry->path().c_str(), &facts) != 0 || !S_ISREG(facts.st_mode)) continue;
    total += facts.st_size;
    // Hashes count towards the total but go only with their file.
    if (entry->path().extension() != ".md5") files.push_back({facts.st_atime, facts.st_size, entry->path()});
  }
  std::ranges::sort(files, {}, &File::readAt);
  // A cache of 3 GiB goes down to 2. One of 1 GiB with 64 MiB to free goes down to 960 MiB,
  // although it is below the limit.
  const int64_t most = std::min(limit, total - toFree);
  for (auto& file : files) {
    if (total <= most) break;
    total -= file.size;
    for (auto ending : {"", ".md5", ".xz.md5"}) fs::remove(file.path.string() + ending, error);
  }
}

bool HasSpace(const fs::path& folder) {
  std::error_code error;
  const auto space = fs::space(folder, error);
  // An unknown amount counts as none, and the folder has to allow creating files, not just have
  // room.
  return !error && space.available >= uintmax_t(LeastSpace) && access(folder.c_str(), W_OK | X_OK) == 0;
}

// Rooms and people are drawn from downloaded files. Where the user's folder takes none, they lie elsewhere until the
// program ends.
std::optional<fs::path> CreateOtherCache() {
  std::error_code none;
  for (auto& place : {fs::temp_directory_path(none), fs::path("/dev/shm")}) {
    std::string name = place / "vaziza-XXXXXX";
    // mkdtemp writes the real name over the six X, so name has to be writable and is right only
    // afterwards.
    if (HasSpace(place) && mkdtemp(name.data())) return name;
  }
  return std::nullopt;
}

[[noreturn]] void RefuseBuiltIn(std::string_view what) { throw Error(fmt::format("Cannot {} builtin files", what)); }

}  // namespace

Task<> FileManager::LoadAsync(Ref<AsyncContext>) {
  auto& folders = Engine::Folders::Current();
  _cacheRoot = RootFolder(folders.cache);
  _persistentRoot = RootFolder(folders.persistent);
  const std::string builtIn = folders.package / "cdn.lmassets";
  Log::Info("FileManager.BuiltIn: {}", builtIn);
  if (!fs::exists(builtIn)) {
    FileNotFoundException error(fmt::format("Could not find file '{}'", builtIn));
    Log::Error("FileManager.BuiltIn: Failed to load built-in assets: {}:\n{}", error.Name(), error.Message());
    throw error;
  }
  _builtIn.emplace(builtIn);
  for (auto& root : {_cacheRoot, _persistentRoot}) {
    std::error_code refused;  // then they stay as they are
    fs::create_directories(root, refused);
    fs::permissions(root, fs::perms::owner_all, refused);  // what a user looks at is nobody else's business
  }
  // Room is first made in the usual folder; only if that still has too little, or cannot be
  // written to, is another one looked for. If there is none, the usual root stays.
  if (!HasSpace(_cacheRoot)) ShrinkCache(_cacheRoot, LeastSpace);
  if (const auto other = HasSpace(_cacheRoot) ? std::nullopt : CreateOtherCache()) {
    Log::Warning("FileManager: {} takes no files, {} does", _cacheRoot, other->string());
    _cacheRoot = *other;
    // The exchange points the shared Folders at the new place and keeps the usual one, which is
    // put back once the new folder is deleted.
    _otherCache = Connection([other = *other, usual = std::exchange(folders.cache, *other)] {
      std::error_code ignored;
      fs::remove_all(other, ignored);
      Engine::Folders::Current().cache = usual;
    });
  }
  // There may be many files, and nobody has to wait for it.
  Async::RunInThread([cache = _cacheRoot, persistent = _persistentRoot]() -> Task<> {
    // Works on copies of the roots, so it needs nothing of this object.
    for (auto& root : {cache, persistent}) Engine::FileReplacement::DeleteUnfinished(root, true);
    ShrinkCache(cache);
    co_return;
  });
  co_return;
}

FileManager::Location FileManager::ParsePath(std::string_view path) const {
  auto after = [&](std::string_view protocol) { return path.substr(protocol.size()); };
  if (path.starts_with(CacheProtocol)) return {false, Below(_cacheRoot, after(CacheProtocol))};
  if (path.starts_with(BuiltinProtocol)) return {true, std::string(after(BuiltinProtocol))};
  if (path.starts_with(DefaultProtocol)) return {false, std::string(after(DefaultProtocol))};
  if (path.starts_with(PersistentProtocol)) return {false, Below(_persistentRoot, after(PersistentProtocol))};
  return {false, std::string(path)};
}

std::vector<uint8_t> FileManager::ReadBuiltIn(const std::string& entry) const {
  auto bytes = _builtIn ? _builtIn->ReadAllBytes(entry) : std::nullopt;
  // An unknown entry and an archive that is not open yet look the same to the caller.
  if (!bytes) throw FileNotFoundException(fmt::format("Could not find builtin file '{}'", entry));
  return std::move(*bytes);
}

std::vector<uint8_t> FileManager::ReadAllBytes(std::string_view path) {
  auto location = ParsePath(path);
  return location.isBuiltIn ? ReadBuiltIn(location.path) : ReadFile<std::vector<uint8_t>>(location.path);
}

std::string FileManager::ReadAllText(std::string_view path) {
  auto location = ParsePath(path);
  if (!location.isBuiltIn) return ReadFile<std::string>(location.path);
  auto bytes = ReadBuiltIn(location.path);
  return {bytes.begin(), bytes.end()};
}

std::unique_ptr<std::istream> FileManager::OpenRead(std::string_view path) {
  auto location = ParsePath(path);
  if (!location.isBuiltIn) return std::make_unique<std::ifstream>(Open(location.path));
  auto bytes = ReadBuiltIn(location.path);
  // A builtin entry is read into memory whole, and the stream owns its copy.
  return std::make_unique<std::istringstream>(std::string(bytes.begin(), bytes.end()), std::ios::binary);
}

std::vector<uint8_t> FileManager::ReadBytes(std::string_view path, int64_t offset, int32_t count) {
  auto stream = OpenRead(path);
  std::vector<uint8_t> bytes(std::max(count, 0));
  stream->seekg(offset);
  stream->read(reinterpret_cast<char*>(bytes.data()), count);
  // All or nothing: asking for 10 bytes where 4 are left throws.
  if (stream->gcount() != count) {
    throw InvalidDataException(
        fmt::format("Could not read {} from file at {}, read {} instead.", count, path, stream->gcount()));
  }
  return bytes;
}

Engine::FileReplacement FileManager::Create(std::string_view path) {
  auto location = ParsePath(path);
  if (location.isBuiltIn) RefuseBuiltIn("create");
  return Engine::FileReplacement(location.path);
}

void FileManager::Delete(std::string_view path) {
  auto location = ParsePath(path);
  if (location.isBuiltIn) RefuseBuiltIn("delete");
  std::error_code ignored;
  // A missing file or a failed removal passes silently, and folders stay.
  if (!fs::is_directory(location.path, ignored)) fs::remove(location.path, ignored);
}

void FileManager::Copy(std::string_view source, std::string_view destination, bool overwrite) {
  if (ParsePath(destination).isBuiltIn) RefuseBuiltIn("create");
  auto from = GetFullPath(source), to = GetFullPath(destination);
  if (ParsePath(source).isBuiltIn || !fs::exists(from))
    throw FileNotFoundException(fmt::format("File at the source path has to exist: {}", source));
  if (!overwrite && fs::exists(to)) {
    throw std::system_error(std::make_error_code(std::errc::file_exists), std::string(destination));
  }
  auto file = Open(from);
  Engine::FileReplacement copy(to);
  std::vector<char> piece(1 << 16);
  // A short last piece sets the fail state, but gcount still tells its size: 150000 bytes come as
  // 65536, 65536 and 18928, then 0 ends the loop.
  while (file.read(piece.data(), static_cast<std::streamsize>(piece.size())).gcount() > 0) {
    copy.Write({piece.data(), static_cast<size_t>(file.gcount())});
  }
  copy.Commit();
}

void FileManager::ClearCache() {
  if (!fs::exists(_cacheRoot)) return;
  for (auto& entry : fs::directory_iterator(_cacheRoot)) {
    // Files directly in the root stay; downloads kept under DownloadPathOf lie in the folder http
    // and go.
    if (entry.is_directory()) fs::remove_all(entry.path());
  }
}

bool FileManager::DoesExist(std::string_view path) {
  auto location = ParsePath(path);
  std::error_code ignored;  // a name that cannot be is one that does not exist
  // A builtin path counts as existing without a look into the archive; a wrong entry shows when it
  // is read.
  return location.isBuiltIn || fs::is_regular_file(location.path, ignored);
}

int64_t FileManager::GetFileSize(std::string_view path) {
  if (path.empty()) return 0;
  auto location = ParsePath(path);
  if (location.isBuiltIn) RefuseBuiltIn("measure");
  if (!fs::exists(location.path)) throw FileNotFoundException(fmt::format("Could not find file '{}'", location.path));
  return static_cast<int64_t>(fs::file_size(location.path));
}

std::vector<std::string> FileManager::MatchFiles(std::string_view pattern) {
  fs::path path = GetFullPath(pattern);
  std::vector<std::string> files;
  if (!fs::is_directory(path.parent_path())) return files;
  for (auto& entry : fs::directory_iterator(path.parent_path())) {
    auto matches = fnmatch(path.filename().c_str(), entry.path().filename().c_str(), FNM_NOESCAPE) == 0;
    if (matches && entry.is_regular_file()) files.push_back(entry.path());
  }
  // The directory gives no fixed order.
  std::ranges::sort(files);
  return files;
}

}  // namespace Vaziza
