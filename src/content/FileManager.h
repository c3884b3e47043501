/*
 * Declares the access to files under paths whose protocol says where they lie: in the cache, in
 * the persistent folder, in the builtin archive or elsewhere on the device. LoadAsync sets up the
 * roots and the archive, and ParsePath relies on them.
 */
#pragma once
#include "content/IFileManager.h"
#include "content/NativeZipArchive.h"

namespace Vaziza {

class FileManager final : public ModuleOf<FileManager, IFileManager> {
 public:
  static constexpr std::string_view CacheProtocol = "cache:///", BuiltinProtocol = "builtin:///",
                                    DefaultProtocol = "file:///", PersistentProtocol = "persistent:///";

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  // Deletes the substitute cache, if LoadAsync had to make one, and puts the usual folder back.
  void Unload() override { _otherCache.Close(); }

  std::vector<uint8_t> ReadAllBytes(std::string_view path) override;
  std::vector<uint8_t> ReadBytes(std::string_view path, int64_t offset, int32_t count) override;
  std::string ReadAllText(std::string_view path) override;
  std::unique_ptr<std::istream> OpenRead(std::string_view path) override;
  Engine::FileReplacement Create(std::string_view path) override;
  void Copy(std::string_view source, std::string_view destination, bool overwrite) override;
  void Delete(std::string_view path) override;
  void ClearCache() override;
  bool DoesExist(std::string_view path) override;
  int64_t GetFileSize(std::string_view path) override;
  // For a builtin path this is the name of the entry, not a place on the device.
  std::string GetFullPath(std::string_view path) override { return ParsePath(path).path; }
  std::vector<std::string> MatchFiles(std::string_view pattern) override;

 private:
  struct Location {
    bool isBuiltIn;
    std::string path;  // on this device, or the name of an entry in the archive
  };
  Location ParsePath(std::string_view path) const;
  std::vector<uint8_t> ReadBuiltIn(const std::string& entry) const;

  // Set in LoadAsync and only read afterwards.
  std::string _cacheRoot, _persistentRoot;
  Connection _otherCache;  // for this run only
  std::optional<NativeZipArchive> _builtIn;
};

}  // namespace Vaziza
