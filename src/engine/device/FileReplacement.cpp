/*
 * Fills a temporary file next to the target and renames it over the target, so the old content
 * stays in place until the new is complete. The constructor opens the temporary, Write and Flush
 * fill it, and Commit renames it and gives up the descriptor. A descriptor still open in the
 * destructor means that Commit did not succeed, and the temporary goes.
 */
#include "engine/device/FileReplacement.h"

#include <fcntl.h>
#include <unistd.h>

#include <system_error>

namespace Vaziza::Engine {

namespace {

constexpr std::string_view Unfinished = ".part";

std::atomic<int> s_count;

[[noreturn]] void Fail(const char* what, const std::filesystem::path& file) {
  throw std::system_error(errno, std::generic_category(), fmt::format("{} {}", what, file.string()));
}

}  // namespace

FileReplacement::FileReplacement(std::filesystem::path file, int mode) : _file(std::move(file)) {
  if (_file.has_parent_path()) create_directories(_file.parent_path());
  _written = _file;
  // The first replacement of "a.json" in process 812 is "a.json.812-0.part"; DeleteUnfinished
  // looks for this shape.
  _written += fmt::format(".{}-{}{}", getpid(), s_count++, Unfinished);
  _descriptor = open(_written.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
  if (_descriptor < 0) Fail("Cannot create", _written);
}

FileReplacement::~FileReplacement() {
  if (_descriptor >= 0) {
    close(_descriptor);
    unlink(_written.c_str());
  }
}

void FileReplacement::Write(std::string_view bytes) {
  while (!bytes.empty()) {
    auto count = write(_descriptor, bytes.data(), bytes.size());
    if (count < 0 && errno != EINTR) Fail("Cannot write", _written);
    // A short write drops only what was taken; after EINTR nothing is dropped and the loop tries
    // again.
    if (count > 0) bytes.remove_prefix(count);
  }
}

void FileReplacement::Flush() {
  if (fsync(_descriptor) != 0) Fail("Cannot write", _written);
}

void FileReplacement::Commit() {
  // Renaming comes first: if it fails, the descriptor is still open and the destructor removes the
  // temporary.
  if (rename(_written.c_str(), _file.c_str()) != 0) Fail("Cannot replace", _file);
  close(std::exchange(_descriptor, -1));
}

void FileReplacement::PutAside(const std::filesystem::path& file) {
  auto kept = file;
  for (int number = 1; exists(kept); ++number) {
    kept = file;
    kept += fmt::format(".unreadable-{}", number);
  }
  std::error_code error;
  // A link, unlike a rename, leaves the file under its own name as well.
  create_hard_link(file, kept, error);  // who is killed before there is a new one finds it at the next start
  if (error) rename(file, kept);        // a folder, or a disk without links
}

void FileReplacement::DeleteUnfinished(const std::filesystem::path& folder, bool below) {
  std::error_code error, ignored;
  for (std::filesystem::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
    if (!below) entry.disable_recursion_pending();
    auto isOurs = entry->path().filename().string().contains(fmt::format(".{}-", getpid()));  // and being written
    if (entry->path().extension() == Unfinished && !isOurs) remove(entry->path(), ignored);
  }
}

}  // namespace Vaziza::Engine
