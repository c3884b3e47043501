#pragma once

namespace Vaziza {

namespace Engine {
class FileReplacement;
}

class FileNotFoundException : public Error {
 public:
  using Error::Error;
};

class InvalidDataException : public Error {
 public:
  using Error::Error;
};

// The client's files, by virtual paths:
//
//   cache:///cdn/furni/chair.zip    may be gone at the next start
//   persistent:///drafts/1.json     stays
//   builtin:///cdn/flags/star.svg   came with the program, in its archive: only to be read
//   /any/path, file:////any/path    a file of this device
//
// The first three never lead out of their folder, whatever a server or a world names. Any thread may call everything.
class IFileManager {
 public:
  virtual ~IFileManager() = default;

  virtual std::vector<uint8_t> ReadAllBytes(std::string_view path) = 0;
  virtual std::vector<uint8_t> ReadBytes(std::string_view path, int64_t offset, int32_t count) = 0;
  virtual std::string ReadAllText(std::string_view path) = 0;
  virtual std::unique_ptr<std::istream> OpenRead(std::string_view path) = 0;

  // A new file, or a new content for an old one, which is there once it is committed.
  virtual Engine::FileReplacement Create(std::string_view path) = 0;
  virtual void Copy(std::string_view source, std::string_view destination, bool overwrite) = 0;
  virtual void Delete(std::string_view path) = 0;  // what cannot be deleted stays
  virtual void ClearCache() = 0;  // all folders of the cache, but not the files beside them

  virtual bool DoesExist(std::string_view path) = 0;  // true for whatever is built in, without a look
  virtual int64_t GetFileSize(std::string_view path) = 0;  // 0 for the empty path
  virtual std::string GetFullPath(std::string_view path) = 0;  // on this device; the entry's name if it is built in
  // The files of one folder whose names match the last part, with "*" and "?" as usual: full paths, in order.
  virtual std::vector<std::string> MatchFiles(std::string_view pattern) = 0;
};

}  // namespace Vaziza
