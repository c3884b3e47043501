#pragma once
#include <array>
#include <filesystem>

#include "l10n/Culture.h"

namespace Vaziza::Loopback {

// In which rooms can speak: those of the client.
constexpr std::array<std::string_view, 14> RoomLanguages{"ar", "de", "en", "es", "fr", "id", "it",
                                                         "ja", "ko", "pl", "pt", "ru", "tr", "zh"};

// What the house says, in the languages of the client: a file for each, which is read when somebody comes who speaks it.
// art/town/languages has them, and says which texts of which tables are the house's. Some files know what people say, too.
class Languages {
 public:
  explicit Languages(std::filesystem::path folder);

  // As it is, if nobody has translated it.
  std::string Translate(std::string_view english, const std::string& language);
  // What somebody has said or written; none if it would stay as it is.
  std::optional<std::string> Interpret(std::string_view english, const std::string& language);
  // All that the house says in a finished buffer, a table of that name. Quotes stay as they are: texts, by how far from
  // the end they begin. Clients offer to translate what tells its language: so it is told where that is possible.
  using Quotes = std::vector<flatbuffers::uoffset_t>;
  void Translate(std::string& buffer, const char* table, const std::string& language, const Quotes& quotes);

 private:
  struct Language {
    std::string name{}, file{};
    std::unordered_map<std::string_view, std::string_view> texts{};  // by the English ones
    Ref<const Localization::Culture> culture{};

    void Read(const std::filesystem::path& path);
    std::optional<std::string> Find(std::string_view english) const;
    std::optional<std::string> Interpret(std::string_view english) const;
  };
  // Where a table has texts of the house, or the language of others, in itself or in what it holds.
  struct Table {
    struct Field {
      enum Kind { Text, LanguageOf, One, Many, Union, Buffer } kind{};
      flatbuffers::voffset_t place = 0;
      std::map<uint8_t, const Table*> inside{};     // by its type, if it is a union; otherwise at 0
      std::vector<flatbuffers::voffset_t> texts{};  // which are in that language
    };
    std::vector<Field> fields{};
  };
  struct Work;

  Language* Find(const std::string& name);
  void FindTables();

  const std::filesystem::path _folder;
  std::map<std::string, Language> _languages;
  std::unordered_map<std::string, Table> _tables;
};

}  // namespace Vaziza::Loopback
