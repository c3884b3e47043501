#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace Vaziza::Engine {

// Where characters, words and lines begin and end, by the rules of Unicode. Positions count bytes.
enum class TextUnit { Character, Word, Line };  // characters as users see them; where lines may break

std::vector<uint32_t> FindBreaks(std::string_view text, TextUnit unit);  // without the start, with the end
size_t CountCharacters(std::string_view text);
size_t NextCharacter(std::string_view text, size_t position);      // the text's end at the latest
size_t PreviousCharacter(std::string_view text, size_t position);  // its start at the earliest
size_t CharacterStart(std::string_view text, size_t position);     // of the one around the position
size_t NextWordEnd(std::string_view text, size_t position);
size_t PreviousWordStart(std::string_view text, size_t position);
std::pair<size_t, size_t> WordAt(std::string_view text, size_t position);  // or the blanks there

bool IsInvisible(char32_t character);  // joins or selects glyphs, has none itself
bool IsEmoji(std::string_view character);  // to be shown as a picture

// Text in order of typing: an odd number for every byte of a character that runs from right to left. Empty if all of
// it runs from left to right.
std::vector<uint8_t> FindDirections(std::string_view paragraph, bool rightToLeft);
// The same for one from right to left that is in display order already: the words and numbers in it that read on from
// left to right have an even number.
std::vector<uint8_t> FindDisplayedDirections(std::string_view paragraph);
bool StartsRightToLeft(std::string_view paragraph);
std::vector<int> ToDisplayOrder(std::span<const uint8_t> directions);  // from left to right, the index of each

}  // namespace Vaziza::Engine
