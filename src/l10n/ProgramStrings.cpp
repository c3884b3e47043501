/*
 * Builds the program's own LocalizationDatabase from constant tables that are part of the program.
 * Each table becomes one language with a StringTable of its own, while the keys and styles are
 * handed over once for all languages.
 */
#include "l10n/LocalizationDatabase.h"

namespace Vaziza::Localization {

namespace {

using PartType = StringTable::PartType;
using StyleType = StringStyles::StyleType;

// key is a position in keys, index the first string, and plurals the number of forms that follow
// from there, 0 for a text without a count.
struct Entry {
  int key, index, plurals;
};
struct Table {
  std::string_view name;
  bool rightToLeft;
  std::span<const std::string_view> constants;
  std::span<const StringTable::Part> parts;
  std::span<const StringTable::Range> strings;
  std::span<const Entry> entries;
};

#include "l10n/StringTables.inc"  // made from assets/strings

template <class T, class Items>
std::vector<T> Copy(const Items& items) {
  return {std::begin(items), std::end(items)};
}

}  // namespace

std::unique_ptr<LocalizationDatabase> LocalizationDatabase::CreateForProgram() {
  std::vector<Localization::Language> languages;
  for (auto& table : tables) {
    std::vector<StringTable::Entry> entries;
    for (auto& entry : table.entries) entries.push_back({std::string(keys[entry.key]), entry.index, entry.plurals});
    // StringTable owns its data, so the constant views are copied into strings and vectors.
    languages.emplace_back(std::make_shared<StringTable>(
        table.name, table.rightToLeft, Copy<std::string>(table.constants), Copy<StringTable::Part>(table.parts),
        Copy<StringTable::Range>(table.strings), std::move(entries)));
  }
  return std::make_unique<LocalizationDatabase>(Copy<std::string>(keys), CreateStyles(), std::move(languages));
}

}  // namespace Vaziza::Localization
