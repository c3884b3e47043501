#pragma once

// How much fields take at once of what users write, and servers of what is sent.
namespace Vaziza::TextLimits {

constexpr int ChatLine = 256;  // in UTF-16 units, with the name in front of a whisper
constexpr int Post = 2200;     // in characters as readers count them

}  // namespace Vaziza::TextLimits
