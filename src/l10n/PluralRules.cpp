/*
 * Maps a count to the index of the text form that fits it, by the rules of each language.
 * GetPluralRule looks a language up in groups; StringTable keeps the function it finds and calls
 * it with the count and the number of forms that a text has. The functions are pure, and their
 * results follow the order in which a language's forms are stored, so changing a number here picks
 * other texts.
 */
#include "l10n/PluralRules.h"

namespace Vaziza::Localization {

namespace {

// Fractions lie between no numbers. Remainders have the sign of the count, as std::fmod gives them.
bool Between(double value, double min, double max) {
  return std::fmod(value, 1) == 0 && min <= value && value <= max;
}

int Singular(double, int) { return 0; }

// The number of forms decides what they mean: with three, zero has its own; with four, negative
// counts have one too. For -1 StringTable takes the first form.
int DualOneOther(double n, int forms) {
  switch (forms) {
    case 2: return n == 1 ? 0 : 1;
    case 3: return n == 0 ? 0 : n == 1 ? 1 : 2;
    case 4: return n < 0 ? 0 : n == 0 ? 1 : n == 1 ? 2 : 3;
    default: return -1;
  }
}

int DualWithZero(double n, int) { return n == 0 || n == 1 ? 0 : 1; }

int TripleOneTwoOther(double n, int) { return n == 1 ? 0 : n == 2 ? 1 : 2; }

// The last digit decides, except in the teens: 21 gives 0 and 22 gives 1, but 11 and 12 give 2. So
// does a fraction like 1.5.
int RussianSerboCroatian(double n, int) {
  double tens = std::fmod(n, 10), hundreds = std::fmod(n, 100);
  if (tens == 1 && hundreds != 11) return 0;
  return Between(tens, 2, 4) && !Between(hundreds, 12, 14) ? 1 : 2;
}

// 0, 1 and 2 are their own index; after that the last two digits decide: 103 gives 3, 111 gives 4
// and 100 gives 5.
int Arabic(double n, int) {
  if (Between(n, 0, 2)) return static_cast<int>(n);
  double hundreds = std::fmod(n, 100);
  return Between(hundreds, 3, 10) ? 3 : Between(hundreds, 11, 99) ? 4 : 5;
}

int BretonAndWelsh(double n, int) { return Between(n, 0, 3) ? static_cast<int>(n) : n == 6 ? 4 : 5; }

// The whole count is compared, not its last digit, so 22 gives 2.
int CzechAndSlovak(double n, int) { return n == 1 ? 0 : Between(n, 2, 4) ? 1 : 2; }

int Manx(double n, int) { return Between(std::fmod(n, 10), 1, 2) || std::fmod(n, 20) == 0 ? 0 : 1; }

// Form 1 includes fractions: 1.5 belongs to it, 2 does not.
int Langi(double n, int) { return n == 0 ? 0 : 0 < n && n < 2 ? 1 : 2; }

int Lithuanian(double n, int) {
  double tens = std::fmod(n, 10);
  // Must come before the last digit is looked at, or 11 would count like 21.
  if (Between(std::fmod(n, 100), 11, 19)) return 2;
  return tens == 1 ? 0 : Between(tens, 2, 9) ? 1 : 2;
}

int Latvian(double n, int) {
  if (n == 0) return 0;
  return std::fmod(n, 10) == 1 && std::fmod(n, 100) != 11 ? 1 : 2;
}

int Macedonian(double n, int) { return std::fmod(n, 10) == 1 && n != 11 ? 0 : 1; }

int MoldavianAndRomanian(double n, int) {
  // Must come first, because 1 also lies in the range below. There 119 gives 1 and 120 gives 2.
  if (n == 1) return 0;
  return n == 0 || Between(std::fmod(n, 100), 1, 19) ? 1 : 2;
}

int Maltese(double n, int) {
  double hundreds = std::fmod(n, 100);
  if (n == 1) return 0;
  if (n == 0 || Between(hundreds, 2, 10)) return 1;
  return Between(hundreds, 11, 19) ? 2 : 3;
}

int Polish(double n, int) {
  double tens = std::fmod(n, 10);
  if (n == 1) return 0;
  if (Between(tens, 2, 4) && !Between(std::fmod(n, 100), 12, 14)) return 1;
  // Whole counts from zero up end in 0 to 9 and stop at 2 here; 1.5 lies in no range and gives 3.
  return Between(tens, 0, 9) ? 2 : 3;
}

int Tachelhit(double n, int) { return 0 <= n && n <= 1 ? 0 : Between(n, 2, 10) ? 1 : 2; }

// The last two digits decide: 101 gives 0, 102 gives 1, 104 gives 2 and 5 gives 3.
int Slovenian(double n, int) {
  double hundreds = std::fmod(n, 100);
  return hundreds == 1 ? 0 : hundreds == 2 ? 1 : Between(hundreds, 3, 4) ? 2 : 3;
}

int CentralMoroccoTamazight(double n, int) { return Between(n, 0, 1) || Between(n, 11, 99) ? 0 : 1; }

struct Group {
  PluralRule rule;
  std::string_view languages;
};

// Codes stand in lower case with one space between them, as Split and the comparison need it.
// Regions are not cut off: "pt-br" is found because it is listed itself.
constexpr Group groups[] = {
    {{Singular, 1, 1},
     "az bm bo dz fa hu id ig ii ja jv ka kde kea km kn ko ms my root sah ses sg th to vi wo yo zh"},
    {{DualOneOther, 2, 4},
     "af bem bg bn brx ca cgg chr da de dv ee el en eo es et eu fi fo fur fy gl gsw gu ha haw he is it kk kl ku lb lg "
     "lo mas ml mn mr nah nb ne nl nn no nyn om or pa pap ps pt pt-br pt-pt rm saq so sq ssy sw sv syr ta te tk tr ur "
     "wae xog zu"},
    {{DualWithZero, 2, 2}, "ak am bh fil guw hi ln mg nso ti tl wa ff fr kab"},
    {{TripleOneTwoOther, 3, 3}, "ga iu ksh kw se sma smi smj smn sms"},
    {{RussianSerboCroatian, 3, 3}, "be bs hr ru sh sr uk"},
    {{Arabic, 6, 6}, "ar"},
    {{BretonAndWelsh, 6, 6}, "br cy"},
    {{CzechAndSlovak, 3, 3}, "cs sk"},
    {{Manx, 2, 2}, "gv"},
    {{Langi, 3, 3}, "lag"},
    {{Lithuanian, 3, 3}, "lt"},
    {{Latvian, 3, 3}, "lv"},
    {{Macedonian, 2, 2}, "mk"},
    {{MoldavianAndRomanian, 3, 3}, "mo ro"},
    {{Maltese, 4, 4}, "mt"},
    {{Polish, 4, 4}, "pl"},
    {{Tachelhit, 3, 3}, "shi"},
    {{Slovenian, 4, 4}, "sl"},
    {{CentralMoroccoTamazight, 2, 2}, "tzm"},
};

}  // namespace

const PluralRule& PluralRules::GetPluralRule(std::string_view languageCode) {
  for (auto& group : groups) {
    // Whole codes are compared, so "ka" does not match "kab". The first group that has the code
    // wins.
    auto languages = Split(group.languages, ' ');
    if (std::ranges::find(languages, languageCode) != languages.end()) return group.rule;
  }
  throw Error(fmt::format("there are no plural rules for the language '{}'", languageCode));
}

}  // namespace Vaziza::Localization
