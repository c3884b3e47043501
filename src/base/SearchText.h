#pragma once
#include <string>
#include <string_view>

namespace Vaziza {

// A text as searches compare it: in small letters without accents or strokes, which many leave out when they type. Both
// the name and what is looked for go through this, and "skrzydla" finds "Skrzydła".
std::string ToSearchText(std::string_view text);

}  // namespace Vaziza
