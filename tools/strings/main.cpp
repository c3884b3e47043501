// compile-strings OUTPUT KEYS STYLES LANGUAGE... MARKUP...: writes StringTables.inc into the folder OUTPUT.
#include <filesystem>
#include <fstream>

#include "Compiler.h"

using namespace Vaziza;

namespace {

// A file that can't be opened reads as empty text, so Write can compare against an output that
// isn't there yet.
StringSource Read(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {path, {std::istreambuf_iterator<char>(file), {}}};
}

void Write(const std::filesystem::path& path, const std::string& text) {
  if (Read(path.native()).text == text) return;  // what includes it need not be compiled again
  std::ofstream file(path, std::ios::binary);
  file << text;
  // Flushing here brings out a failed open or write; left to the destructor, it would go
  // unnoticed.
  if (!file.flush()) throw Error(fmt::format("cannot write {}", path.native()));
}

}  // namespace

int main(int count, char** arguments) {
  // The program's own name counts too: OUTPUT, KEYS, STYLES and one more path make 5.
  if (count < 5) return 2;
  std::vector<StringSource> languages, markup;
  // Order matters: the first path not ending in .xml becomes the default language.
  for (std::string_view path : std::span(arguments + 4, arguments + count)) {
    (path.ends_with(".xml") ? markup : languages).push_back(Read(std::string(path)));
  }
  auto result = CompileStrings(Read(arguments[2]), Read(arguments[3]), languages, markup);
  for (auto& error : result.errors) fmt::print(stderr, "{}\n", error);
  // Leaves before the output is touched, so an earlier StringTables.inc stays as it was.
  if (!result.errors.empty()) return 1;
  std::filesystem::path output = arguments[1];
  std::filesystem::create_directories(output);
  Write(output / "StringTables.inc", result.tables);
}
