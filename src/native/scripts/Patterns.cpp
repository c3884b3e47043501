/*
 * Finds and replaces Lua patterns in texts for find, match, gmatch and gsub. Search, NextMatch and
 * ReplaceAll try one start after another with a Matcher, which tells where a match ends and
 * remembers what its groups caught until the next try. Inside it, plain characters are handled in
 * a loop, while groups and repetitions call Match again for the rest of the pattern, so that a
 * failure can go back to another choice. Count and the depth limit keep that search within the
 * machine's limits.
 */
#include "native/scripts/Machine.h"

// The pattern functions of scripts. Lua's own can go back and forth for hours over a line of text, and no hook is
// called meanwhile; these look at the clock, and at how deep they are.
namespace Vaziza::Lua {

namespace {

constexpr int MaxCaptures = 32, MaxDepth = 200;
constexpr char Escape = '%';
constexpr std::string_view Special = "^$*+?.([%-";

bool IsBetween(unsigned char c, char first, char last) { return c >= first && c <= last; }
bool IsDigit(unsigned char c) { return IsBetween(c, '0', '9'); }
bool IsLower(unsigned char c) { return IsBetween(c, 'a', 'z'); }
bool IsUpper(unsigned char c) { return IsBetween(c, 'A', 'Z'); }
bool IsLetter(unsigned char c) { return IsLower(c) || IsUpper(c); }

bool IsOfClass(unsigned char c, char name) {
  bool isIn = false;
  // Setting this bit makes a capital small, so %a and %A share a case. What names no class stands
  // for itself: %. is a dot.
  switch (name | 0x20) {
    case 'a': isIn = IsLetter(c); break;
    case 'c': isIn = c < 32 || c == 127; break;
    case 'd': isIn = IsDigit(c); break;
    case 'l': isIn = IsLower(c); break;
    case 'p': isIn = c > 32 && c < 127 && !IsLetter(c) && !IsDigit(c); break;
    case 's': isIn = c == ' ' || IsBetween(c, '\t', '\r'); break;
    case 'u': isIn = IsUpper(c); break;
    case 'w': isIn = IsLetter(c) || IsDigit(c); break;
    case 'x': isIn = IsDigit(c) || IsBetween(c | 0x20, 'a', 'f'); break;
    case 'z': isIn = c == 0; break;
    default: return name == char(c);
  }
  // For '7' and %D, isIn is true and the name is a capital, so the result is false.
  return isIn != IsUpper(name);  // %A is all that %a is not
}

// Matches one pattern against one text. It only views both, so the Lua strings must stay on the
// stack or in upvalues while it is used. Captures belong to the latest call of At, and mean
// something only if that call found a match.
class Matcher {
 public:
  Matcher(lua_State* L, std::string_view text, std::string_view pattern)
      : _L(L), _text(text), _pattern(pattern), _isAnchored(pattern.starts_with('^')) {}

  bool IsAnchored() const { return _isAnchored; }

  // Where the match that begins there ends.
  std::optional<size_t> At(size_t start) {
    _captures = 0;
    // An anchored pattern begins behind its '^'.
    return Match(start, _isAnchored ? 1 : 0);
  }

  // Pushes what the groups caught; the whole match if there are none.
  int PushCaptures(size_t start, size_t end, bool whole) const {
    // Without groups, find asks for nothing more, while the others get the whole match as the
    // single capture.
    int count = _captures == 0 && whole ? 1 : _captures;
    luaL_checkstack(_L, count, "too many captures");
    for (int i = 0; i < count; ++i) PushCapture(i, start, end);
    return count;
  }

  void PushCapture(int i, size_t start, size_t end) const {
    // Index 0 counts as the whole match when there are no groups, so %1 works in a replacement for
    // a pattern without any.
    if (i >= _captures) {
      if (i > 0) luaL_error(_L, "invalid capture index");
      lua_pushlstring(_L, _text.data() + start, end - start);
    } else if (_lengths[i] == Position) {
      // Scripts count from 1: a group "()" at offset 4 gives 5.
      lua_pushinteger(_L, lua_Integer(_starts[i] + 1));
    } else if (_lengths[i] == Open) {
      luaL_error(_L, "unfinished capture");
    } else {
      lua_pushlstring(_L, _text.data() + _starts[i], size_t(_lengths[i]));
    }
  }

 private:
  // Marks in place of a length. Both are negative, so a single test keeps open groups and
  // positions from being used as back references.
  static constexpr ptrdiff_t Open = -1, Position = -2;

  void Count() {
    // Looking at the clock costs more than a step, so it happens at one in 4096. Every loop that
    // can run long has to call Count.
    if (++_steps % 4096 == 0) MachineOf(_L).Check(_L);
  }

  // Gives the place behind the class, where a suffix may stand. For "[^]a]+" it passes '^', takes
  // the first ']' as a character, stops at the second and returns 5, the place of '+'.
  size_t EndOfClass(size_t p) const {  // p is that of the class's first character
    char first = _pattern[p++];
    if (first == Escape) {
      if (p >= _pattern.size()) luaL_error(_L, "malformed pattern (ends with '%%')");
      return p + 1;
    }
    if (first != '[') return p;
    if (p < _pattern.size() && _pattern[p] == '^') ++p;
    do {  // a ']' that comes first is one of the characters
      if (p >= _pattern.size()) luaL_error(_L, "malformed pattern (missing ']')");
      // An escaped character is skipped, so "%]" doesn't end the set. This may step past the end,
      // which the loop condition sends back to the check above.
      if (_pattern[p++] == Escape) ++p;
    } while (p >= _pattern.size() || _pattern[p] != ']');
    return p + 1;
  }

  bool IsInSet(unsigned char c, size_t p, size_t last) const {  // from '[' to ']'
    bool isIn = true;
    if (_pattern[++p] == '^') {
      isIn = false;
      ++p;
    }
    for (; p < last; ++p) {
      if (_pattern[p] == Escape) {
        if (IsOfClass(c, _pattern[++p])) return isIn;
      } else if (p + 2 < last && _pattern[p + 1] == '-') {
        if (static_cast<unsigned char>(_pattern[p]) <= c && c <= static_cast<unsigned char>(_pattern[p + 2]))
          return isIn;
        p += 2;
      } else if (static_cast<unsigned char>(_pattern[p]) == c) {
        return isIn;
      }
    }
    return !isIn;
  }

  bool IsOne(size_t s, size_t p, size_t end) const {
    // Nothing matches at the end of the text, not even a dot; this is what ends the loops of the
    // repetitions.
    if (s >= _text.size()) return false;
    auto c = static_cast<unsigned char>(_text[s]);
    switch (_pattern[p]) {
      case '.': return true;
      case Escape: return IsOfClass(c, _pattern[p + 1]);
      case '[': return IsInSet(c, p, end - 1);
      default: return static_cast<unsigned char>(_pattern[p]) == c;
    }
  }

  std::optional<size_t> MatchBalance(size_t s, size_t p) {
    if (p + 1 >= _pattern.size()) luaL_error(_L, "unbalanced pattern");
    char open = _pattern[p], close = _pattern[p + 1];
    if (s >= _text.size() || _text[s] != open) return std::nullopt;
    int depth = 1;
    while (++s < _text.size()) {
      Count();
      // The closing character is tested first, so with two equal ones the next one ends the match.
      // For "()" and the text "(a(b)c)" the depth goes 1, 2, 1, 0 and the result is 7.
      if (_text[s] == close) {
        if (--depth == 0) return s + 1;
      } else if (_text[s] == open) {
        ++depth;
      }
    }
    return std::nullopt;
  }

  // Takes as many as it can, then gives back one at a time until the rest fits. For "a*ab" and
  // "aaab" it takes three, fails, and with two the rest matches up to 4.
  std::optional<size_t> MatchMost(size_t s, size_t p, size_t end) {
    size_t count = 0;
    while (IsOne(s + count, p, end)) {
      Count();
      ++count;
    }
    for (;; --count) {
      if (auto found = Match(s + count, end + 1)) return found;
      // Must come before the next --count, which would wrap below zero.
      if (count == 0) return std::nullopt;
    }
  }

  std::optional<size_t> MatchLeast(size_t s, size_t p, size_t end) {
    for (;; ++s) {
      // Tries the rest first and takes one more character only when that fails, so the shortest
      // match wins.
      if (auto found = Match(s, end + 1)) return found;
      if (!IsOne(s, p, end)) return std::nullopt;
    }
  }

  std::optional<size_t> MatchGroup(size_t s, size_t p) {
    if (_pattern[p] == '(') {
      if (_captures >= MaxCaptures) luaL_error(_L, "too many captures");
      bool isPosition = p + 1 < _pattern.size() && _pattern[p + 1] == ')';
      _starts[_captures] = s;
      _lengths[_captures++] = isPosition ? Position : Open;
      // Matches all that follows the bracket and not just the group, so the result is the end of
      // the whole match. On failure the group is taken back, and the caller's next choice finds
      // the captures as they were.
      auto found = Match(s, p + (isPosition ? 2 : 1));
      if (!found) --_captures;
      return found;
    }
    // A ')' closes the innermost group that is still open: in "(a(b))" the first one closes the
    // second group.
    int last = _captures - 1;
    while (last >= 0 && _lengths[last] != Open) --last;
    if (last < 0) luaL_error(_L, "invalid pattern capture");
    _lengths[last] = ptrdiff_t(s - _starts[last]);
    auto found = Match(s, p + 1);
    if (!found) _lengths[last] = Open;
    return found;
  }

  std::optional<size_t> Match(size_t s, size_t p) {
    // Each level uses the program's stack. Only groups and repetitions come through here, so a
    // long plain pattern stays at one level.
    if (++_depth > MaxDepth) luaL_error(_L, "pattern too complex");
    auto found = MatchHere(s, p);
    --_depth;
    return found;
  }

  std::optional<size_t> MatchHere(size_t s, size_t p) {
    while (p < _pattern.size()) {
      Count();
      char first = _pattern[p];
      if (first == '(' || first == ')') return MatchGroup(s, p);
      // Anywhere else but at the end of the pattern, '$' is an ordinary character.
      if (first == '$' && p + 1 == _pattern.size()) return s == _text.size() ? std::optional(s) : std::nullopt;
      if (first == Escape && p + 1 < _pattern.size()) {
        char kind = _pattern[p + 1];
        if (kind == 'b') {
          auto end = MatchBalance(s, p + 2);
          if (!end) return std::nullopt;
          s = *end;
          // Passes "%b" and its two characters.
          p += 4;
          continue;
        }
        if (kind == 'f') {
          p += 2;
          if (p >= _pattern.size() || _pattern[p] != '[') luaL_error(_L, "missing '[' after '%%f' in pattern");
          size_t end = EndOfClass(p);
          // Both ends of the text count as a zero character. "%f[%w]" fits before the 'b' of "a
          // b", as the space is outside the set and 'b' inside. It takes no character, so s stays.
          auto before = static_cast<unsigned char>(s == 0 ? 0 : _text[s - 1]);
          auto after = static_cast<unsigned char>(s < _text.size() ? _text[s] : 0);
          if (IsInSet(before, p, end - 1) || !IsInSet(after, p, end - 1)) return std::nullopt;
          p = end;
          continue;
        }
        if (IsDigit(static_cast<unsigned char>(kind))) {
          // %1 is index 0. %0 gives -1 and is refused.
          int i = kind - '1';
          if (i < 0 || i >= _captures || _lengths[i] < 0) luaL_error(_L, "invalid capture index");
          auto caught = _text.substr(_starts[i], size_t(_lengths[i]));
          if (!_text.substr(s).starts_with(caught)) return std::nullopt;
          s += caught.size();
          p += 2;
          continue;
        }
      }
      size_t end = EndOfClass(p);
      char suffix = end < _pattern.size() ? _pattern[end] : 0;
      if (suffix == '?') {
        if (IsOne(s, p, end)) {
          // Tries with the character first; if the rest fails, the loop goes on without it from
          // the same place.
          if (auto found = Match(s + 1, end + 1)) return found;
        }
        p = end + 1;
        continue;
      }
      if (suffix == '*') return MatchMost(s, p, end);
      // One is required, and from the next character on it is the same as '*'.
      if (suffix == '+') return IsOne(s, p, end) ? MatchMost(s + 1, p, end) : std::nullopt;
      if (suffix == '-') return MatchLeast(s, p, end);
      if (!IsOne(s, p, end)) return std::nullopt;
      ++s;
      p = end;
    }
    return s;
  }

  lua_State* _L;
  std::string_view _text, _pattern;
  bool _isAnchored;
  int _captures = 0, _depth = 0;
  uint32_t _steps = 0;
  std::array<size_t, MaxCaptures> _starts{};
  std::array<ptrdiff_t, MaxCaptures> _lengths{};
};

std::string_view TextAt(lua_State* L, int index) {
  size_t length = 0;
  auto* text = luaL_checklstring(L, index, &length);
  return {text, length};
}

int Search(lua_State* L, bool isFind) {
  auto text = TextAt(L, 1), pattern = TextAt(L, 2);
  auto from = luaL_optinteger(L, 3, 1);
  // In a text of 5, -2 becomes 4 and then offset 3, the last two characters. What still lies
  // before the text begins at 0, and what lies beyond it at its end, where an empty match is
  // possible.
  if (from < 0) from += lua_Integer(text.size()) + 1;
  size_t start = from < 1 ? 0 : std::min(size_t(from) - 1, text.size());
  // A pattern without special characters, or a fourth argument that is true, needs no Matcher: it
  // is a plain search for bytes.
  if (isFind && (lua_toboolean(L, 4) || pattern.find_first_of(Special) == std::string_view::npos)) {
    auto* found = pattern.empty() ? text.data() + start
                                  : memmem(text.data() + start, text.size() - start, pattern.data(), pattern.size());
    if (!found) {
      lua_pushnil(L);
      return 1;
    }
    auto at = static_cast<const char*>(found) - text.data();
    lua_pushinteger(L, at + 1);
    lua_pushinteger(L, at + lua_Integer(pattern.size()));
    return 2;
  }
  Matcher matcher(L, text, pattern);
  // The start may equal the size, so that patterns that match nothing are also tried at the end.
  // An anchored one is tried once.
  do {
    if (auto end = matcher.At(start)) {
      if (!isFind) return matcher.PushCaptures(start, *end, true);
      lua_pushinteger(L, lua_Integer(start + 1));
      lua_pushinteger(L, lua_Integer(*end));
      return 2 + matcher.PushCaptures(start, *end, false);
    }
  } while (++start <= text.size() && !matcher.IsAnchored());
  lua_pushnil(L);
  return 1;
}

int Find(lua_State* L) { return Search(L, true); }
int Match(lua_State* L) { return Search(L, false); }

int NextMatch(lua_State* L) {  // upvalues: text, pattern, where to go on
  size_t textLength = 0, patternLength = 0;
  auto* text = lua_tolstring(L, lua_upvalueindex(1), &textLength);
  auto* pattern = lua_tolstring(L, lua_upvalueindex(2), &patternLength);
  Matcher matcher(L, {text, textLength}, {pattern, patternLength});
  for (auto start = size_t(lua_tointeger(L, lua_upvalueindex(3))); start <= textLength; ++start) {
    auto end = matcher.At(start);
    if (!end) continue;
    // An empty match goes on one further, or it would be found again forever. "a*" in "ba" gives
    // "" at 0, "a" at 1 and "" at 2; then the place is 3 and the loop ends.
    lua_pushinteger(L, lua_Integer(*end == start ? *end + 1 : *end));
    lua_replace(L, lua_upvalueindex(3));
    return matcher.PushCaptures(start, *end, true);
  }
  return 0;
}

int ForEachMatch(lua_State* L) {
  // Besides checking, this turns numbers into texts in their place on the stack, so NextMatch can
  // read its upvalues as strings.
  TextAt(L, 1);
  TextAt(L, 2);
  // Drops further arguments, so that the closure takes exactly the text, the pattern and the
  // place.
  lua_settop(L, 2);
  lua_pushinteger(L, 0);
  lua_pushcclosure(L, NextMatch, 3);
  return 1;
}

// What takes the place of a match, by the third argument; pushes nothing.
void Replace(lua_State* L, const Matcher& matcher, std::string& result, std::string_view match, size_t start) {
  size_t end = start + match.size();
  int kind = lua_type(L, 3);
  if (kind == LUA_TSTRING || kind == LUA_TNUMBER) {
    auto by = TextAt(L, 3);
    for (size_t i = 0; i < by.size(); ++i) {
      if (by[i] != Escape) {
        result += by[i];
      } else if (++i >= by.size() || !IsDigit(static_cast<unsigned char>(by[i]))) {
        if (i < by.size()) result += by[i];
      } else if (by[i] == '0') {
        result += match;
      } else {
        matcher.PushCapture(by[i] - '1', start, end);
        // A position is pushed as a number and becomes a text here; it is copied before the pop
        // lets go of it.
        result += TextAt(L, -1);
        lua_pop(L, 1);
      }
    }
    return;
  }
  if (kind == LUA_TTABLE) {
    // The first capture is the key, or the whole match if there are no groups.
    matcher.PushCapture(0, start, end);
    lua_gettable(L, 3);
  } else {
    lua_pushvalue(L, 3);
    // The function may be one of the library, which runs no instructions that the hook could
    // count.
    MachineOf(L).Check(L);
    lua_call(L, matcher.PushCaptures(start, end, true), 1);
  }
  // Nil and false leave the match as it was.
  if (!lua_toboolean(L, -1)) {
    result += match;
  } else if (lua_isstring(L, -1)) {
    result += TextAt(L, -1);
  } else {
    luaL_error(L, "invalid replacement value (a %s)", luaL_typename(L, -1));
  }
  lua_pop(L, 1);
}

int ReplaceAll(lua_State* L) {
  auto text = TextAt(L, 1), pattern = TextAt(L, 2);
  int kind = lua_type(L, 3);
  luaL_argcheck(L, kind == LUA_TNUMBER || kind == LUA_TSTRING || kind == LUA_TFUNCTION || kind == LUA_TTABLE, 3,
                "string/function/table expected");
  // There can be one match at each offset and one at the end, so size + 1 means no limit. Negative
  // numbers count as 0.
  auto most = size_t(std::max<lua_Integer>(luaL_optinteger(L, 4, lua_Integer(text.size()) + 1), 0));
  Matcher matcher(L, text, pattern);
  std::string result;
  size_t start = 0, count = 0;
  while (count < most) {
    auto end = matcher.At(start);
    if (end) {
      ++count;
      Replace(L, matcher, result, text.substr(start, *end - start), start);
      // This string isn't allocated by Lua and so isn't counted as the machine's memory; it needs
      // a limit of its own.
      if (result.size() > ScriptLimits::Memory) return luaL_error(L, "not enough memory");
    }
    // After an empty match, or none, one character is copied and the next start tried. Replacing
    // "" by "-" in "abc" thus gives "-a-b-c-" and 4.
    if (end && *end > start) {
      start = *end;
    } else if (start < text.size()) {
      result += text[start++];
    } else {
      break;
    }
    if (matcher.IsAnchored()) break;
  }
  // Adds what was not looked at, because the count was reached or the pattern is anchored.
  result += text.substr(std::min(start, text.size()));
  lua_pushlstring(L, result.data(), result.size());
  lua_pushinteger(L, lua_Integer(count));
  return 2;
}

}  // namespace

void OpenPatterns(lua_State* L) {
  for (auto [name, function] : std::initializer_list<std::pair<const char*, lua_CFunction>>{
           {"find", Find}, {"match", Match}, {"gmatch", ForEachMatch}, {"gsub", ReplaceAll}}) {
    lua_pushcfunction(L, function);
    // Replaces the library's functions of the same names, so the library must have been opened
    // into that table before.
    lua_setfield(L, -2, name);
  }
}

}  // namespace Vaziza::Lua
