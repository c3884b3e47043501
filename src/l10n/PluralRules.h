#pragma once

namespace Vaziza::Localization {

// Which form of a counted text fits a count: "1 room", "2 rooms".
struct PluralRule {
  // -1 if the language has no rule for that number of forms.
  int (*Select)(double count, int forms);
  int FewestForms, MostForms;  // how many a counted text may have, unless it has just one
};

class PluralRules {
 public:
  // By lower-case language code. Throws if there is none.
  static const PluralRule& GetPluralRule(std::string_view languageCode);
};

}  // namespace Vaziza::Localization
