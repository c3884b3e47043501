/*
 * Reads the text of style declarations into a list of properties and later applies them, in order,
 * to a StyleTarget. Each value without variables is tried on a Nowhere target while reading, so
 * mistakes are reported then; values with variables can be judged only once these are filled in
 * ApplyTo. Shorthands are functions that split one value into several reads on the target.
 * TakeInline later moves out the declarations that may become inline values without changing which
 * one wins.
 */
#include "engine/ui/StyleDeclarations.h"

namespace Vaziza::Engine {

namespace {

using enum StyleProperty;

// One value for all four, or two, three or four of them: top, right, bottom, left.
template <StyleProperty... P>
bool ReadSides(StyleReader& reader, StyleTarget& target) {
  // Each side keeps a copy of the reader from where its value starts, so a side that is left out
  // reads the same tokens again. With "1px 2px", bottom starts where top did and left where right
  // did; with "1px" alone all four start at the first token.
  constexpr StyleProperty properties[] = {P...};
  std::optional<StyleReader> starts[4];
  for (int i = 0; i < 4; ++i) {
    const bool isGiven = i == 0 || !reader.IsDone();
    starts[i] = isGiven ? reader : starts[i == 3 ? 1 : 0];
    auto from = *starts[i];
    if (!target.Read(properties[i], from)) return false;
    // Only a given side moves the reader on, so what is left afterwards is truly left over.
    if (isGiven) reader = from;
  }
  return true;
}

StyleReader Fixed(std::string_view word) {  // what a shorthand leaves out
  // Keeps the tokens for good, since the reader returned points into them; entries of a map don't
  // move when others are added.
  static std::map<std::string, StyleTokens, std::less<>> known;
  auto found = known.find(word);
  if (found == known.end()) found = known.emplace(word, ReadStyleTokens(word, "")).first;
  return {found->second};
}

bool ReadBorder(StyleReader& reader, StyleTarget& target) {  // "none", or a width, then a colour
  const bool isNone = reader.TakeWord("none");
  // All four sides read the one width from the same start, and the caller's reader then moves past
  // it once.
  const StyleReader width = isNone ? Fixed("0") : reader;
  for (auto property : {BorderTopWidth, BorderRightWidth, BorderBottomWidth, BorderLeftWidth}) {
    auto from = width;
    if (!target.Read(property, from)) return false;
    if (!isNone) reader = from;
  }
  // The word is optional. If nothing follows, the colours are not touched and keep what earlier
  // declarations gave them.
  reader.TakeWord("solid");
  return reader.IsDone() ||
         ReadSides<BorderTopColor, BorderRightColor, BorderBottomColor, BorderLeftColor>(reader, target);
}

// How it grows and shrinks, and from which size, which may also stand first; what is left out is 1, 1 and 0%.
bool ReadFlex(StyleReader& reader, StyleTarget& target) {
  auto set = [&](std::string_view grow, std::string_view shrink, std::string_view basis) {
    auto a = Fixed(grow), b = Fixed(shrink), c = Fixed(basis);
    return target.Read(FlexGrow, a) && target.Read(FlexShrink, b) && target.Read(FlexBasis, c);
  };
  if (reader.TakeWord("none")) return set("0", "0", "auto");
  if (reader.TakeWord("initial") || reader.TakeWord("unset")) return set("0", "1", "auto");
  // The defaults are written first and then overwritten by what is given: "2" ends as 2, 1 and 0%,
  // and "100px" as 1, 1 and 100px.
  if (!set("1", "1", "0%")) return false;
  auto isFactor = [&] {
    auto* token = reader.Next();
    // A factor is a number without a unit, which is how it is told from a basis such as 100px.
    return token && token->kind == StyleToken::Kind::Number && token->unit == StyleUnit::None;
  };
  const bool isBasisFirst = !isFactor();
  if (isBasisFirst && !target.Read(FlexBasis, reader)) return false;
  if (isFactor() && !target.Read(FlexGrow, reader)) return false;
  if (isFactor() && !target.Read(FlexShrink, reader)) return false;
  // At most two factors are read before this, so the last 0 in "1 1 0" is taken as the basis. If
  // the basis stood first, nothing more may follow.
  return reader.IsDone() || (!isBasisFirst && target.Read(FlexBasis, reader));
}

bool ReadFlexFlow(StyleReader& reader, StyleTarget& target) {
  auto direction = Fixed("initial"), wrap = direction;  // of what is left out
  // Both are reset before reading, so "wrap" alone also takes back an earlier direction.
  if (!target.Read(FlexDirection, direction) || !target.Read(FlexWrap, wrap)) return false;
  // If the first word is no direction, the same word is tried as a wrap, and then the direction
  // may follow.
  if (target.Read(FlexDirection, reader)) return reader.IsDone() || target.Read(FlexWrap, reader);
  return target.Read(FlexWrap, reader) && (reader.IsDone() || target.Read(FlexDirection, reader));
}

// One place across and one down, in either order; what is left out is the middle.
bool ReadBackgroundPosition(StyleReader& reader, StyleTarget& target) {
  // Takes the reader by value, so it looks ahead without using anything up.
  auto isNext = [](StyleReader at, std::string_view start, std::string_view end) {
    return at.TakeWord(start) || at.TakeWord(end);
  };
  auto second = reader;
  // "center" fits both ways, so the word after it decides: "center left" goes down first, "center
  // top" goes across first.
  const bool isDownFirst =
      isNext(reader, "top", "bottom") || (second.TakeWord("center") && isNext(second, "left", "right"));
  if (!target.Read(isDownFirst ? BackgroundPositionY : BackgroundPositionX, reader)) return false;
  // Two words for the same direction, as in "left right", are refused.
  if (isDownFirst ? isNext(reader, "top", "bottom") : isNext(reader, "left", "right")) return false;
  auto center = Fixed("center");
  return target.Read(isDownFirst ? BackgroundPositionX : BackgroundPositionY, reader.IsDone() ? center : reader);
}

// The weight is reduced to a single flag: 500 is normal, 600 is bold. Weight and slant each set
// only their own part, so neither declaration undoes the other.
bool ReadFontWeight(StyleReader& reader, StyleTarget& target) {
  float weight = 400;
  if (reader.TakeWord("bold")) weight = 700;
  else if (!reader.TakeWord("normal") && !ReadStyleValue(reader, weight)) return false;
  target.SetFontStyle(FontStyle::Bold, weight >= 600 ? FontStyle::Bold : FontStyle::Normal);
  return true;
}
bool ReadFontStyle(StyleReader& reader, StyleTarget& target) {
  bool isItalic = reader.TakeWord("italic");
  if (!isItalic && !reader.TakeWord("normal")) return false;
  target.SetFontStyle(FontStyle::Italic, isItalic ? FontStyle::Italic : FontStyle::Normal);
  return true;
}

bool ReadEasing(StyleReader& reader, CubicBezier& easing) {
  // A curve made without numbers is "ease", which is thus also what a transition gets when it
  // names none.
  constexpr std::pair<std::string_view, CubicBezier> named[] = {{"ease", {}},
                                                                {"linear", {0, 0, 1, 1}},
                                                                {"ease-in", {0.42f, 0, 1, 1}},
                                                                {"ease-out", {0, 0, 0.58f, 1}},
                                                                {"ease-in-out", {0.42f, 0, 0.58f, 1}}};
  for (auto& [name, curve] : named) {
    if (reader.TakeWord(name)) return easing = curve, true;
  }
  auto* token = reader.Next();
  if (!token || token->kind != StyleToken::Kind::Function || token->text != "cubic-bezier") return false;
  reader.Skip();
  for (float* part : {&easing.x1, &easing.y1, &easing.x2, &easing.y2}) {
    if (!ReadStyleValue(reader, *part)) return false;
    // Commas are taken where they stand but are not required.
    reader.Take(StyleToken::Kind::Comma);
  }
  return reader.Take(StyleToken::Kind::Close);
}
bool ReadTransitionProperty(StyleReader& reader, std::optional<StyleProperty>& property) {
  // No property stands for all of them.
  if (reader.TakeWord("all")) return property = std::nullopt, true;
  auto* token = reader.Next();
  auto* info = token ? FindStyleProperty(token->text) : nullptr;
  if (!info) return false;
  property = info->property;
  reader.Skip();
  return true;
}

template <class T>
bool ReadList(StyleReader& reader, std::vector<T>& list, bool (*read)(StyleReader&, T&)) {
  list.clear();
  while (auto part = reader.TakePart()) {
    // A part must be used up completely, so one stray word makes the whole list fail.
    if (!read(*part, list.emplace_back()) || !part->IsDone()) return false;
  }
  return !list.empty();
}

// "opacity 200ms ease-out 50ms, translate 0.3s", or "none"
bool ReadTransition(StyleReader& reader, StyleTarget& target) {
  // Replaces all four lists at once, so longhands that came earlier are gone. After "none" they
  // stay empty, which makes Rules return nothing.
  auto& lists = target.transitions = {};
  if (reader.TakeWord("none")) return true;
  while (auto part = reader.TakePart()) {
    auto& property = lists.properties.emplace_back();
    // These references hold for the whole part, because the lists grow only when the next part
    // begins.
    double &duration = lists.durations.emplace_back(0), &delay = lists.delays.emplace_back(0);
    auto& easing = lists.easings.emplace_back();
    bool hasDuration = false;
    while (!part->IsDone()) {
      // The first time is the duration and the next one the delay: "opacity 200ms ease-out 50ms"
      // gives 0.2 and 0.05 seconds. Other words are tried as an easing first, then as a property.
      if (ReadStyleSeconds(*part, hasDuration ? delay : duration)) hasDuration = true;
      else if (!ReadEasing(*part, easing) && !ReadTransitionProperty(*part, property)) return false;
    }
  }
  return !lists.properties.empty();
}

// Looked up before the plain properties. Names belong here if they set several properties, or
// something other than one plain value.
constexpr std::pair<std::string_view, bool (*)(StyleReader&, StyleTarget&)> Shorthands[] = {
    {"margin", ReadSides<MarginTop, MarginRight, MarginBottom, MarginLeft>},
    {"padding", ReadSides<PaddingTop, PaddingRight, PaddingBottom, PaddingLeft>},
    {"inset", ReadSides<Top, Right, Bottom, Left>},
    {"border-width", ReadSides<BorderTopWidth, BorderRightWidth, BorderBottomWidth, BorderLeftWidth>},
    {"border-color", ReadSides<BorderTopColor, BorderRightColor, BorderBottomColor, BorderLeftColor>},
    {"border-radius",
     ReadSides<BorderTopLeftRadius, BorderTopRightRadius, BorderBottomRightRadius, BorderBottomLeftRadius>},
    {"border", ReadBorder},
    {"slice", ReadSides<SliceTop, SliceRight, SliceBottom, SliceLeft>},
    {"flex", ReadFlex},
    {"flex-flow", ReadFlexFlow},
    {"background-position", ReadBackgroundPosition},
    {"font-weight", ReadFontWeight},
    {"font-style", ReadFontStyle},
    {"transition", ReadTransition},
    {"transition-property",
     [](StyleReader& reader, StyleTarget& target) {
       return ReadList(reader, target.transitions.properties, ReadTransitionProperty);
     }},
    {"transition-duration",
     [](StyleReader& reader, StyleTarget& target) {
       return ReadList(reader, target.transitions.durations, ReadStyleSeconds);
     }},
    {"transition-delay",
     [](StyleReader& reader, StyleTarget& target) {
       return ReadList(reader, target.transitions.delays, ReadStyleSeconds);
     }},
    {"transition-timing-function",
     [](StyleReader& reader, StyleTarget& target) {
       return ReadList(reader, target.transitions.easings, ReadEasing);
     }},
    // Nothing else exists here. They are understood so that a browser can be given the same sheet.
    {"box-sizing", [](StyleReader& reader, StyleTarget&) { return reader.TakeWord("border-box"); }},
    {"border-style", [](StyleReader& reader, StyleTarget&) { return reader.TakeWord("solid"); }}};

// Reads values into scratch groups and notes which properties were touched. ReadOne uses it to
// test a value, TakeInline to find declarations that speak of the same property.
class Nowhere final : public StyleTarget {
 public:
  std::set<StyleProperty> properties;  // that were read

  bool Read(StyleProperty property, StyleReader& reader) override {
    properties.insert(property);
    // These words fit every property, so there is nothing to read or store.
    if (reader.TakeWord("initial") || reader.TakeWord("unset")) return true;
    switch (property) {
#define P(Name, Group, member, ...) \
  case Name: return ReadStyleValue(reader, _##Group.member);
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
    }
    return false;
  }
  void SetFontStyle(FontStyle, FontStyle) override {}

 private:
  LayoutStyle _Layout;
  TextStyle _Text;
  BoxStyle _Box;
  TransformStyle _Transform;
};

}  // namespace

std::vector<TransitionRule> StyleTarget::Transitions::Rules() const {
  // A shorter list starts again from its beginning: three properties with durations 0.2 and 0.3
  // get 0.2, 0.3 and 0.2. An empty list gives the initial value.
  auto at = [](auto& list, size_t i, auto initial) { return list.empty() ? initial : list[i % list.size()]; };
  std::vector<TransitionRule> rules;
  // Without any duration or delay there is nothing to run. With times but no property, the loop
  // still makes one rule, which is for all properties.
  if (durations.empty() && delays.empty()) return rules;
  for (size_t i = 0; i < std::max<size_t>(properties.size(), 1); ++i) {
    rules.push_back({at(properties, i, std::optional<StyleProperty>()), at(durations, i, 0.0), at(delays, i, 0.0),
                     at(easings, i, CubicBezier())});
  }
  return rules;
}

struct StyleDeclarations::Reader {
  std::string_view text, folder;
  const Fail& fail;
  StyleDeclarations& result;

  // Up to the next semicolon that stands in no text and no function.
  size_t EndFrom(size_t at) const {
    int depth = 0;
    for (char quote = 0; at < text.size(); ++at) {
      const char c = text[at];
      if (quote) {
        // Skips the escaped character, so that an escaped quote doesn't end the text.
        if (c == '\\') ++at;
        else if (c == quote) quote = 0;
      } else if (c == '"' || c == '\'') {
        quote = c;
      } else if (c == '(') {
        ++depth;
      } else if (c == ')') {
        // A closing bracket too many takes the depth below zero; the semicolon still counts then,
        // so the damage stays within one declaration.
        --depth;
      } else if (c == ';' && depth <= 0) {
        break;
      }
    }
    // A backslash at the very end moves the position past the text, and this brings it back.
    return std::min(at, text.size());
  }

  void ReadOne(size_t start, std::string_view declaration) {
    const size_t colon = declaration.find(':');
    const auto name = Trim(declaration.substr(0, colon));
    if (colon == declaration.npos) return fail(start, fmt::format("'{}' has no value", name));
    StyleTokens value;
    try {
      value = ReadStyleTokens(declaration.substr(colon + 1), folder);
    } catch (const Error& error) {
      // A failure drops this declaration alone, and ReadAll goes on with the next.
      return fail(start, fmt::format("{}: {}", name, error.Message()));
    }
    if (name.starts_with("--")) {
      // Kept as tokens without a check, since what they must fit depends on the property that uses
      // them.
      result.customs.push_back({StyleName(name), std::move(value)});
      return;
    }
    Property property{.value = std::move(value)};
    auto shorthand = std::ranges::find(Shorthands, name, [](auto& each) { return each.first; });
    if (shorthand != std::end(Shorthands)) {
      property.shorthand = shorthand->second;
    } else {
      auto* info = FindStyleProperty(name);
      // The lookup may also find a property by another of its names, but a sheet must use the
      // sheet name.
      if (!info || info->sheetName != name) return fail(start, fmt::format("there is no property '{}'", name));
      property.property = info->property;
    }
    property.hasVariables = HasStyleVariables(property.value);
    // Values with variables depend on the element, and transitions are lists rather than values of
    // a property, so neither can become inline.
    property.isInline = !property.hasVariables && !name.starts_with("transition");
    Nowhere nowhere;
    // A trial run whose results are thrown away.
    if (!property.hasVariables && !property.ApplyTo(nowhere, property.value)) {
      return fail(start, fmt::format("'{}' is no value for {}", Trim(declaration.substr(colon + 1)), name));
    }
    result._properties.push_back(std::move(property));
  }

  void ReadAll() {
    for (size_t start = 0; start < text.size();) {
      const size_t end = EndFrom(start);
      while (start < end && std::string_view(" \t\r\n").contains(text[start])) ++start;
      // Passes on where the declaration starts in the whole text, after the blanks, so that a
      // failure can be placed. Empty ones, as in ";;", are skipped.
      if (start < end) ReadOne(start, text.substr(start, end - start));
      start = end + 1;
    }
  }
};

StyleDeclarations StyleDeclarations::Read(std::string_view text, std::string_view folder, const Fail& fail) {
  StyleDeclarations result;
  Reader{text, folder, fail, result}.ReadAll();
  return result;
}

// Succeeds only if there is something to read and nothing is left over, so "1px 2px" fails for a
// property that takes one length.
bool StyleDeclarations::Property::ApplyTo(StyleTarget& target, std::span<const StyleToken> tokens) const {
  StyleReader reader(tokens);
  if (reader.IsDone()) return false;
  return (property ? target.Read(*property, reader) : shorthand(reader, target)) && reader.IsDone();
}

void StyleDeclarations::ApplyTo(StyleTarget& target, const StyleVariables& variables) const {
  StyleTokens filled;
  for (auto& property : _properties) {
    // Later properties overwrite earlier ones on the target, so the order of the list matters. The
    // buffer for filled values is reused and must be emptied before each filling.
    if (!property.hasVariables) {
      property.ApplyTo(target, property.value);
    } else if (filled.clear();
               !FillStyleVariables(property.value, variables, filled) || !property.ApplyTo(target, filled)) {
      static const StyleTokens unset{{.text = "unset"}};  // as browsers do: earlier rules don't come back
      property.ApplyTo(target, unset);
    }
  }
}

// Splits off what can be set inline and leaves the rest here, custom properties included. In
// "width: 10px; width: var(--w); height: 5px" only the height is taken: the first width would
// otherwise become inline and beat the second, which must win.
StyleDeclarations StyleDeclarations::TakeInline() {
  static const StyleTokens initial{{.text = "initial"}};
  StyleDeclarations result;
  Nowhere later;  // what stays speaks of these
  // Goes from last to first, so that at each declaration it is known what stays behind it.
  std::ranges::reverse(_properties);
  // The member is emptied first because the loop puts back into it what stays.
  for (auto& property : std::exchange(_properties, {})) {
    Nowhere own;
    // A value with variables can't be read yet, so "initial" is applied instead to learn which
    // properties it is about.
    property.ApplyTo(own, property.hasVariables ? initial : property.value);
    const bool isOverruled =
        std::ranges::any_of(own.properties, [&](auto each) { return later.properties.contains(each); });
    const bool isTaken = property.isInline && !isOverruled;
    // Those that are taken don't block earlier ones: two plain widths are both taken, and the
    // later still wins.
    if (!isTaken) later.properties.merge(own.properties);
    (isTaken ? result : *this)._properties.push_back(std::move(property));
  }
  // Both lists were filled backwards, and applying them needs the written order.
  std::ranges::reverse(_properties);
  std::ranges::reverse(result._properties);
  return result;
}

}  // namespace Vaziza::Engine
