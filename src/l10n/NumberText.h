#pragma once

// Numbers as users read them, with the separators of the language that the program shows.
namespace Vaziza {

std::string GroupDigits(std::string_view number);
template <std::integral I>
std::string WithCommas(I value) {  // "1,234,567"
  return GroupDigits(fmt::to_string(value));
}

std::string Abbreviate(int32_t value);  // "999", "1.5K", "2.5M"

constexpr int64_t OneKB = 1024, OneMB = 1024 * OneKB, OneGB = 1024 * OneMB, OneTB = 1024 * OneGB;
std::string SizeText(uint64_t bytes);
template <std::integral I>
std::string ToSizeInBytes(I count) {  // "1.5KB", without the sign
  return SizeText(count < 0 ? 0 - uint64_t(count) : uint64_t(count));
}

}  // namespace Vaziza
