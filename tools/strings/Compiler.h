#pragma once

// Makes the texts below assets/strings into what the program is built with. The README there describes them.
namespace Vaziza {

struct StringSource {
  std::string name;  // "languages/en.txt"
  std::string text;
};

struct CompiledStrings {
  std::string tables;  // the texts, taken apart
  std::vector<std::string> errors;  // "languages/en.txt:12: what is wrong"; the rest counts only without them
};

// The first language is the default: it has every key, and lends its texts to the others. The markup is checked for
// keys that there are.
CompiledStrings CompileStrings(const StringSource& keys, const StringSource& styles,
                               const std::vector<StringSource>& languages,
                               const std::vector<StringSource>& markup = {});

}  // namespace Vaziza
