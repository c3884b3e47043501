/*
 * Takes a text from a script, within limits of length, and rebuilds it code point by code point
 * unless it is simple enough to copy.
 */
#include "scripting/Convert.h"

namespace Vaziza::Lua {

std::string GetText(State* state, int index, int most) {
  size_t length = 0;
  auto* text = lm_Lua_ToText(state, index, &length);
  if (!text) return {};
  RequireAtMost(double(length), most, "letters");
  if (auto* world = length > 100 ? ScriptWorld::Find(state) : nullptr) {  // the next layout goes through them all
    // Added before the check, so a refused text counts, too.
    RequireAtMost(double(world->LettersInFrame += length), Limits::LettersInFrame, "letters in a frame");
  }
  std::string_view rest(text, length);
  if (std::ranges::all_of(rest, [](char c) { return c > 0; })) return std::string(rest);
  std::string whole;
  while (!rest.empty()) AppendCodePoint(whole, TakeCodePoint(rest));
  return whole;
}

}  // namespace Vaziza::Lua
