/*
 * Puts texts into another language, either one alone or those in a finished FlatBuffer. A
 * language's file is read when that language is first asked for. FindTables turns fields.txt and
 * the layouts of JsonTables into a map of where texts can be, without the ways that lead to none.
 * Work then handles a buffer in two steps: it looks up all that has to change while the bytes stay
 * as they are, and then appends the new texts and turns the offsets to them.
 */
#include "loopback/server/Languages.h"

#include "l10n/PluralRules.h"
#include "loopback/server/JsonTables.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

using flatbuffers::uoffset_t;

Languages::Languages(std::filesystem::path folder) : _folder(std::move(folder)) {
  for (auto& file : std::filesystem::directory_iterator(_folder)) {
    if (file.path().stem() != "fields") _languages[file.path().stem()];
  }
}

// --- Texts

void Languages::Language::Read(const std::filesystem::path& path) {
  // Keys and values of texts are views into this, so it has to live as long as they do and stay
  // unchanged.
  file = ReadFile(path);
  std::string_view english;
  for (const auto line : Split(file, '\n')) {
    // A line that begins with a space translates the last one that did not. If there are two for
    // one text, emplace keeps the first.
    if (line.starts_with(' ')) texts.emplace(english, Trim(line));
    else english = line;
  }
  name = path.stem().string();
  culture = Localization::Culture::Find(name);
}

// "{n} жетон | {n} жетона | {n} жетонов"
static std::string_view FindForm(std::string_view text, int64_t count, const std::string& language) {
  const auto forms = Split(text, '|');
  if (forms.size() < 2) return text;
  const auto& rule = Localization::PluralRules::GetPluralRule(language);
  // The file may have fewer forms than the rule tells apart: with two forms, a 2 from the rule is
  // clamped to 1, the last one.
  const int form = rule.Select(double(count), rule.MostForms);
  return Trim(forms[size_t(std::clamp(form, 0, int(forms.size()) - 1))]);
}

std::optional<std::string> Languages::Language::Find(std::string_view english) const {
  // "2,400 gold" stands there as "{n} gold".
  const auto digits = std::min(english.find_first_not_of("0123456789,"), english.size());
  const auto what = english.substr(digits);
  // Here digits is 5 and what is " gold". Only small letters and spaces may follow the number: "3
  // Days" is no amount and is looked up as it stands, and so is a number alone.
  const bool isAmount = digits > 0 && what.starts_with(' ') &&
                        std::ranges::all_of(what, [](char each) { return each == ' ' || (each >= 'a' && each <= 'z'); });
  const auto found = texts.find(isAmount ? "{n}" + std::string(what) : english);
  if (found == texts.end()) return {};
  if (!isAmount) return std::string(found->second);
  const auto number = Parse<int64_t>(Replace(english.substr(0, digits), ",", "")).value_or(0);
  return Replace(FindForm(found->second, number, name), "{n}", culture->FormatNumber(double(number), 0));
}

// Looks up each line by itself. One unknown line makes the whole unknown, so that no text comes
// out in two languages. A result equal to the original counts as none, too.
std::optional<std::string> Languages::Language::Interpret(std::string_view english) const {
  std::vector<std::string> lines;
  for (const auto line : Split(english, '\n')) {
    auto found = Find(Trim(line));
    if (!found) return {};
    lines.push_back(std::move(*found));
  }
  auto said = fmt::to_string(fmt::join(lines, "\n"));
  if (said == english) return {};
  return said;
}

// Gives nullptr for a language without a file. A culture that is still null shows that the file
// hasn't been read; Read sets it last.
Languages::Language* Languages::Find(const std::string& name) {
  const auto found = _languages.find(name);
  if (found == _languages.end()) return nullptr;
  if (!found->second.culture) found->second.Read(_folder / (name + ".txt"));
  return &found->second;
}

std::string Languages::Translate(std::string_view english, const std::string& name) {
  const auto* language = Find(name);
  return (language ? language->Find(english) : std::nullopt).value_or(std::string(english));
}

std::optional<std::string> Languages::Interpret(std::string_view english, const std::string& name) {
  const auto* language = Find(name);
  return language ? language->Interpret(english) : std::nullopt;
}

// --- Tables

void Languages::FindTables() {
  using Names = std::set<std::string, std::less<>>;
  std::map<std::string, Names> texts;
  std::map<std::string, std::pair<std::string, Names>> languages;  // which field tells it, and of what
  const auto file = ReadFile(_folder / "fields.txt");
  for (const auto line : Split(file, '\n')) {
    const auto words = Split(line, ' ');
    const std::string table(words[0]);
    // A line "T lang: a b" says that lang tells the language of a and b, while "T a b" names texts
    // to translate. Lines of the second kind add up for a table; one of the first kind replaces
    // the one before.
    if (words.size() > 2 && words[1].ends_with(':')) {
      languages[table] = {std::string(words[1].substr(0, words[1].size() - 1)), Names(words.begin() + 2, words.end())};
    } else {
      texts[table].insert(words.begin() + 1, words.end());
    }
  }
  auto nameOf = [](const flatbuffers::StructDef& table) {
    return table.defined_namespace->GetFullyQualifiedName(table.name);
  };
  // Makes an empty entry for a table whose turn is still to come, so tables can lead to each
  // other. The pointers last, because an unordered_map doesn't move its elements when it grows.
  auto at = [&](const flatbuffers::StructDef& table) { return &_tables[nameOf(table)]; };
  for (const auto* layout : JsonTables::Layouts()) {
    const auto& own = texts[nameOf(*layout)];
    const auto& [language, written] = languages[nameOf(*layout)];
    auto& fields = at(*layout)->fields;
    for (const auto* field : layout->fields.vec) {
      const auto& type = field->value.type;
      const auto place = field->value.offset;
      if (type.base_type == flatbuffers::BASE_TYPE_STRING && own.contains(field->name)) {
        fields.push_back({Table::Field::Text, place});
      } else if (!language.empty() && field->name == language) {
        auto& those = fields.emplace_back(Table::Field::LanguageOf, place).texts;
        for (const auto* each : layout->fields.vec) {
          if (written.contains(each->name)) those.push_back(each->value.offset);
        }
      } else if (field->nested_flatbuffer) {
        fields.push_back({Table::Field::Buffer, place, {{0, at(*field->nested_flatbuffer)}}});
      } else if (type.base_type == flatbuffers::BASE_TYPE_UNION) {
        auto& inside = fields.emplace_back(Table::Field::Union, place).inside;
        for (const auto* member : type.enum_def->Vals()) {
          if (const auto* table = member->union_type.struct_def) inside[uint8_t(member->GetAsUInt64())] = at(*table);
        }
      } else if (type.struct_def && !type.struct_def->fixed) {
        const bool areMany = type.base_type == flatbuffers::BASE_TYPE_VECTOR;
        fields.push_back({areMany ? Table::Field::Many : Table::Field::One, place, {{0, at(*type.struct_def)}}});
      }
    }
  }
  // Most tables hold no such text, however deep one looks: nobody has to look there.
  std::set<const Table*> speaking;
  auto speaks = [&](const Table::Field& field) {
    return field.kind == Table::Field::Text || field.kind == Table::Field::LanguageOf ||
           std::ranges::any_of(field.inside, [&](auto& each) { return speaking.contains(each.second); });
  };
  // Repeats until a pass adds nothing, as a table may come before those it leads to. If A holds B,
  // B holds C and only C has a text, passes in that order add C, then B, then A, and the fourth
  // ends it.
  for (bool isNew = true; isNew;) {
    isNew = false;
    for (auto& [name, table] : _tables) {
      isNew |= std::ranges::any_of(table.fields, speaks) && speaking.insert(&table).second;
    }
  }
  // Waits until speaking is complete, or ways to texts not yet found would be cut. The tables
  // themselves stay, since others point to them.
  for (auto& [name, table] : _tables) {
    std::erase_if(table.fields, [&](auto& field) { return !speaks(field); });
  }
}

// What there is to translate in one buffer. It comes after all else, and what led to the English texts leads there.
struct Languages::Work {
  std::string& buffer;
  const Language& language;
  const Quotes& quotes;
  std::vector<std::pair<size_t, std::string>> found{};  // by the place of what leads there

  void Translate(const Table& table) {
    // Has to be done before anything is appended: the buffer may move when it grows, and quotes
    // are counted from its present end. So found holds places, not pointers.
    Look(*flatbuffers::GetRoot<flatbuffers::Table>(buffer.data()), table);
    for (auto& [place, bytes] : found) {
      constexpr size_t head = sizeof(uoffset_t), alignment = 8;  // another buffer has to begin there, too
      // Rounds up so that the bytes behind the length begin at a multiple of 8: for a buffer of
      // 101 bytes the length goes to 108 and the bytes to 112.
      const size_t begin = (buffer.size() + head + alignment - 1) / alignment * alignment - head;
      buffer.resize(begin + head);
      flatbuffers::WriteScalar(&buffer[place], uoffset_t(begin - place));
      flatbuffers::WriteScalar(&buffer[begin], uoffset_t(bytes.size()));
      buffer.append(bytes).push_back('\0');
    }
  }

  void Look(const flatbuffers::Table& value, const Table& table) {
    for (auto& [kind, place, inside, texts] : table.fields) {
      const auto* leads = value.GetAddressOf(place);
      if (!leads) continue;
      const auto* there = leads + flatbuffers::ReadScalar<uoffset_t>(leads);
      auto add = [&](std::string bytes) {
        found.emplace_back(leads - reinterpret_cast<const uint8_t*>(buffer.data()), std::move(bytes));
      };
      auto look = [&, &inside = inside](const void* inner, uint8_t type = 0) {
        const auto known = inside.find(type);
        if (known != inside.end()) Look(*static_cast<const flatbuffers::Table*>(inner), *known->second);
      };
      switch (kind) {
        case Table::Field::Text: {
          // FlatBufferBuilder counts its offsets from the end of the buffer, so the one it gave
          // for a string can be compared with this.
          const auto fromEnd = uoffset_t(reinterpret_cast<const uint8_t*>(buffer.data()) + buffer.size() - there);
          if (std::ranges::count(quotes, fromEnd) > 0) break;
          const auto* english = reinterpret_cast<const flatbuffers::String*>(there);
          if (auto text = language.Find(english->string_view())) add(std::move(*text));
          break;
        }
        case Table::Field::LanguageOf: {
          // One text that can be interpreted is enough to leave the language as it is; otherwise
          // an empty one replaces it.
          const bool isKnown = std::ranges::any_of(texts, [&](auto each) {
            const auto* text = value.GetPointer<const flatbuffers::String*>(each);
            return text && language.Interpret(text->string_view());
          });
          if (!isKnown) add("");
          break;
        }
        case Table::Field::One: look(there); break;
        // The tag of a union has the slot before it, two bytes less: for a union at 8 it is at 6.
        case Table::Field::Union: look(there, value.GetField<uint8_t>(place - sizeof place, 0)); break;
        case Table::Field::Many:
          for (const auto* each : *reinterpret_cast<const flatbuffers::Vector<flatbuffers::Offset<flatbuffers::Table>>*>(there)) {
            look(each);
          }
          break;
        case Table::Field::Buffer: {
          // A copy, since the inner buffer can't grow where it lies. Vectors of bytes are laid out
          // like strings, length first, so str() can take them. Quotes count from the outer end
          // and don't apply in here.
          std::string inner = reinterpret_cast<const flatbuffers::String*>(there)->str();
          const Quotes none;
          Work work{inner, language, none};
          work.Translate(*inside.at(0));
          if (!work.found.empty()) add(std::move(inner));
          break;
        }
      }
    }
  }
};

void Languages::Translate(std::string& buffer, const char* table, const std::string& name, const Quotes& quotes) {
  const auto* language = Find(name);
  if (!language) return;
  if (_tables.empty()) FindTables();
  Work{buffer, *language, quotes}.Translate(_tables.at(table));
}

}  // namespace Vaziza::Loopback
