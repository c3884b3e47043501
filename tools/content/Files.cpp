/*
 * Reads and writes files for the makers of content, and packs zip archives in memory with libzip.
 * Failures to read, parse or write a file become an Error that names it. Results are kept the same
 * for the same input: lists are sorted, and entries of archives carry a fixed time.
 */
#include <zip.h>

#include <fstream>

#include "content/Content.h"

namespace Vaziza::Content {

std::vector<Path> FilesBelow(const Path& folder, std::string_view extension) {
  std::vector<Path> files;
  for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (entry.is_regular_file() && (extension.empty() || entry.path().extension() == extension)) {
      files.push_back(entry.path());
    }
  }
  // The file system may list entries in any order.
  std::ranges::sort(files);
  return files;
}

std::string ReadText(const Path& file) {
  std::ifstream input(file, std::ios::binary);
  std::string text(std::istreambuf_iterator<char>(input), {});
  // Checked after reading, as a file that could not be opened shows here too: the stream stays
  // failed and the text is empty.
  if (!input) throw Error(fmt::format("{} can't be read", file.string()));
  return text;
}

OrderedJson ReadJson(const Path& file) {
  try {
    return OrderedJson::parse(ReadText(file));
  } catch (const nlohmann::json::exception& error) {
    throw Error(fmt::format("{}: {}", file.string(), error.what()));
  }
}

void WriteFile(const Path& file, std::string_view contents) {
  std::filesystem::create_directories(file.parent_path());
  // The contents go to a file beside the target, which replaces it by renaming once all is
  // written. Closing first brings out errors of the last write.
  const auto unfinished = Path(file) += ".new";
  std::ofstream output(unfinished, std::ios::binary);
  output << contents;
  output.close();
  if (!output) throw Error(fmt::format("{} can't be written", file.string()));
  std::filesystem::rename(unfinished, file);
}

static zip_t* OpenNewArchive(zip_source_t* target) {
  static std::mutex s_opening;  // libzip may refuse one of the first if several threads open them at once
  std::lock_guard guard(s_opening);
  if (auto* archive = zip_open_from_source(target, ZIP_TRUNCATE, nullptr)) return archive;
  throw Error("no archive can be made");
}

std::string WriteArchive(std::span<const ArchiveFile> files) {
  zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
  // One reference more: zip_close gives up the archive's own, and the bytes are read from the
  // source after that.
  zip_source_keep(target);
  zip_t* archive = OpenNewArchive(target);
  for (auto& file : files) {
    // With 0 at the end libzip neither copies nor frees the contents, and it reads them in
    // zip_close. `files` has to stay alive until then.
    auto* source = zip_source_buffer(archive, file.contents.data(), file.contents.size(), 0);
    const auto index = zip_file_add(archive, file.name.c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) throw Error(fmt::format("{}: {}", file.name, zip_strerror(archive)));
    zip_set_file_compression(archive, index, file.isPacked ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0);
    zip_file_set_mtime(archive, index, 0, 0);  // the same files make the same archive
  }
  if (zip_close(archive) != 0) throw Error(zip_strerror(archive));
  zip_source_open(target);
  zip_source_seek(target, 0, SEEK_END);
  std::string bytes(size_t(zip_source_tell(target)), '\0');
  zip_source_seek(target, 0, SEEK_SET);
  zip_source_read(target, bytes.data(), bytes.size());
  zip_source_close(target);
  zip_source_free(target);
  return bytes;
}

}  // namespace Vaziza::Content
