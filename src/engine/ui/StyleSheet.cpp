/*
 * Parses the text of a style sheet into rules and decides which elements a rule matches. Comments
 * are blanked first, then the text is cut into blocks; each selector becomes a rule that shares
 * the declarations of its block and is filed under one feature of its last compound. A table for
 * all sheets notes which elements below can be affected when a feature changes. Faults are
 * collected with their lines, and the rest is still read where the end of the block is known.
 * Loaded sheets are cached by path.
 */
#include "engine/ui/StyleSheet.h"

#include <filesystem>

#include "base/Resources.h"
#include "engine/EngineLog.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

namespace {

// One count for all sheets; it goes up only when a variable really takes another value.
int s_variableVersion = 0;

// By the features of all sheets that were ever read: a few elements too many do no harm.
std::unordered_map<uint32_t, StyleReach>& AllReaches() {
  static std::unordered_map<uint32_t, StyleReach> reaches;
  return reaches;
}

// "root" and "enabled" are not here, as they stand for no bit of their own; SetState deals with
// them.
constexpr std::pair<std::string_view, PseudoState> States[] = {{"hover", PseudoState::Hover},
                                                               {"active", PseudoState::Active},
                                                               {"checked", PseudoState::Checked},
                                                               {"focus", PseudoState::Focus},
                                                               {"disabled", PseudoState::Disabled}};

template <class F>
void ForEachState(uint8_t states, F&& f) {
  // Calls f once for each bit that is set: 5 gives 1 and 4. The counter is an int because in a
  // uint8_t 128 * 2 would wrap to 0 and the loop would not end.
  for (int state = 1; state <= states; state *= 2) {
    if (states & state) f(static_cast<uint8_t>(state));
  }
}

}  // namespace

// Types are left out, just as in StyleRule::ancestorBits; the two must agree, or rules would be
// refused wrongly.
uint64_t StyleSubject::Bits() const {
  uint64_t bits = name ? StyleFeature::Name(name).Bit() : 0;
  for (auto each : classes) bits |= StyleFeature::Class(each).Bit();
  return bits;
}

void StyleReach::Add(StyleFeature feature) {
  below.insert(feature.Number());
  bits |= feature.Bit();
}

// The bits are a quick way to say no. Several features can share one of the 64, so the set has the
// last word. isAllBelow isn't looked at here and has to be asked separately.
bool StyleReach::Includes(const StyleSubject& descendant) const {
  auto has = [&](StyleFeature feature) { return (bits & feature.Bit()) && below.contains(feature.Number()); };
  return (descendant.name && has(StyleFeature::Name(descendant.name))) ||
         std::ranges::any_of(descendant.classes, [&](StyleName each) { return has(StyleFeature::Class(each)); }) ||
         std::ranges::any_of(descendant.types, [&](StyleName each) { return has(StyleFeature::Type(each)); });
}

bool StyleCompound::Matches(const StyleSubject& subject, const StyleSheet& sheet) const {
  if (type && std::ranges::find(subject.types, type) == subject.types.end()) return false;
  if (name && name != subject.name) return false;
  for (auto each : classes) {
    if (!subject.HasClass(each)) return false;
  }
  // All wanted states must be on and all missing ones off: ":hover:enabled" needs Hover set and
  // Disabled clear.
  if ((subject.states & states) != states || (subject.states & missingStates)) return false;
  // The holder is an element that has this very sheet, compared by address and not by path.
  return !isHolder || std::ranges::any_of(subject.sheets, [&](auto& held) { return held.get() == &sheet; });
}

// The order matters: AddRule files a rule under the first feature, so name goes before class and
// class before type. States come last and are never first, since Any stands in when there is
// nothing else, as for ":hover" or ":root".
std::vector<StyleFeature> StyleCompound::Features() const {
  std::vector<StyleFeature> features;
  if (name) features.push_back(StyleFeature::Name(name));
  for (auto each : classes) features.push_back(StyleFeature::Class(each));
  if (type) features.push_back(StyleFeature::Type(type));
  if (features.empty()) features.push_back(StyleFeature::Any());
  ForEachState(states | missingStates, [&](uint8_t state) { features.push_back(StyleFeature::State(state)); });
  return features;
}

StyleRule::StyleRule(std::vector<StyleCompound> parts, uint32_t order, Ref<const StyleDeclarations> declarations)
    : compounds(std::move(parts)), order(order), declarations(std::move(declarations)) {
  static uint32_t numbers = 0;
  // Counts through all sheets from 1, so no two rules that are built get the same number; a copy
  // keeps that of its source.
  number = ++numbers;
  size_t names = 0, classes = 0, types = 0;
  for (auto& compound : compounds) {
    names += compound.name ? 1 : 0;
    // States are bits and count once however often they are written, while each class in the list
    // counts.
    classes += compound.classes.size() + std::popcount(compound.states) + std::popcount(compound.missingStates) +
               (compound.isHolder ? 1 : 0);
    types += compound.type ? 1 : 0;
    // The first compound is the element itself; only what is asked of its ancestors goes into the
    // bits.
    if (&compound == &compounds.front()) continue;
    if (compound.name) ancestorBits |= StyleFeature::Name(compound.name).Bit();
    for (auto each : compound.classes) ancestorBits |= StyleFeature::Class(each).Bit();
  }
  // Each count has one byte. Without the limit, 256 classes would carry over and weigh as much as
  // a name.
  auto limited = [](size_t count) { return static_cast<uint32_t>(std::min<size_t>(count, 255)); };
  // "#menu Label.big:hover" has one name, two of the class kind and one type: 65536 + 512 + 1 =
  // 66049.
  specificity = limited(names) << 16 | limited(classes) << 8 | limited(types);
}

// The bits must cover the names and classes of all ancestors, or rules that fit are refused.
// Having them all proves nothing yet, so the compounds are still compared.
bool StyleRule::Matches(const StyleSubject& subject, uint64_t bits, const StyleSheet& sheet) const {
  if ((bits & ancestorBits) != ancestorBits || !compounds[0].Matches(subject, sheet)) return false;
  // Each compound takes the nearest ancestor that fits. Where a parent is asked for and doesn't fit, the search goes on
  // above the last one that was free to be higher up.
  auto* ancestor = subject.parent;
  size_t next = 1, free = 0;
  const StyleSubject* retry = nullptr;
  while (next < compounds.size()) {
    // Going back wouldn't help here: a search that starts higher up runs out of ancestors as well.
    if (!ancestor) return false;
    const auto& compound = compounds[next];
    if (compound.Matches(*ancestor, sheet)) {
      // For "a > b c", c first takes the nearest b. If the parent of that b is no a, the search
      // for b goes on from that parent.
      if (!compound.isParent) free = next, retry = ancestor->parent;
      ancestor = ancestor->parent;
      ++next;
    } else if (!compound.isParent) {
      ancestor = ancestor->parent;
    } else {
      // Nothing before was free to move: in "a > b" the parent of the element is fixed, so there
      // is no second try.
      if (free == 0) return false;
      next = free;
      ancestor = retry;
    }
  }
  return true;
}

struct StyleSheet::Reader {
  StyleSheet& sheet;
  std::string text;  // with blanks in place of comments
  std::string folder;

  void Fail(size_t offset, std::string message) {
    constexpr size_t most = 100;  // nobody reads on
    if (sheet._errors.size() >= most) return;
    const int line = 1 + static_cast<int>(std::count(text.begin(), text.begin() + std::min(offset, text.size()), '\n'));
    sheet._errors.push_back({sheet._path, line, std::move(message)});
  }

  // Blanks of the same length, with line breaks kept, leave every offset and line as it was in the
  // source.
  void BlankComments() {
    for (size_t start = 0; (start = text.find("/*", start)) != text.npos;) {
      const size_t end = text.find("*/", start + 2);
      if (end == text.npos) Fail(start, "the comment has no end");
      // With no end found, npos is cut down to the size of the text, so all the rest is blanked
      // and the search stops.
      for (; start < std::min(end, text.size() - 2) + 2; ++start) {
        if (text[start] != '\n') text[start] = ' ';
      }
    }
  }

  void ReadAll() {
    BlankComments();
    for (size_t at = 0; (at = text.find_first_not_of(" \t\r\n", at)) != text.npos;) {
      // A semicolon before any brace ends a statement that is no rule; it is told, and reading
      // goes on behind it.
      const size_t open = text.find_first_of("{};", at);
      if (open == text.npos || text[open] != '{') {
        Fail(at, fmt::format("'{}' is no rule", Trim(std::string_view(text).substr(at, open - at))));
        if (open == text.npos) return;
        at = open + 1;
        continue;
      }
      bool isNested = false;
      const size_t close = EndOfBlock(open + 1, isNested);
      if (close == text.npos) Fail(at, "the rule has no end");
      else if (isNested) Fail(at, "there is a rule within the rule");
      else ReadRule(at, open, close);
      // Without its closing brace there is no telling where the next rule starts.
      if (close == text.npos) return;
      at = close + 1;
    }
  }

  // Its brace; with others inside, the rule is left out.
  size_t EndOfBlock(size_t at, bool& isNested) {
    int depth = 0;
    // Braces in quotes don't count. A line break ends a quote too, so that a forgotten one doesn't
    // swallow the rest of the sheet.
    for (char quote = 0; at < text.size(); ++at) {
      const char c = text[at];
      if (quote && c == '\\') ++at;
      else if (quote) quote = c == quote || c == '\n' ? 0 : quote;
      else if (c == '"' || c == '\'') quote = c;
      else if (c == '{') ++depth, isNested = true;
      else if (c == '}' && depth-- == 0) return at;
    }
    return text.npos;
  }

  void ReadRule(size_t start, size_t open, size_t close) {
    const std::string_view all = text;
    // Offsets from the declarations start behind the brace; this makes them offsets in the whole
    // text.
    auto fail = [&](size_t offset, std::string message) { Fail(open + 1 + offset, std::move(message)); };
    auto declarations = std::make_shared<StyleDeclarations>(
        StyleDeclarations::Read(all.substr(open + 1, close - open - 1), folder, fail));
    // Kept here in a form that can be changed, as rules see them as const. SetVariable writes
    // through this list, and the rules that share the object see it.
    sheet._declarations.push_back(declarations);
    for (auto selector : Split(all.substr(start, open - start), ',')) {
      try {
        // The order is the index the rule is about to get. A selector that can't be read costs
        // only itself, not its neighbours between the commas.
        AddRule({ReadSelector(Trim(selector)), static_cast<uint32_t>(sheet._rules.size()), declarations});
      } catch (const Error& error) {
        Fail(start, fmt::format("{}: {}", Trim(selector), error.Message()));
      }
    }
  }

  // The last compound comes first in the result: "a > b" gives b, then a with isParent set,
  // because '>' marks the compound read just before it.
  static std::vector<StyleCompound> ReadSelector(std::string_view selector) {
    std::vector<StyleCompound> compounds;
    if (selector.empty()) throw Error("there is no selector");
    while (!selector.empty()) {
      if (selector.front() == '>') {
        if (compounds.empty() || compounds.front().isParent) throw Error("'>' has no place here");
        compounds.front().isParent = true;
        selector = Trim(selector.substr(1));
        if (selector.empty()) throw Error("'>' has no place here");
        continue;
      }
      // Stops at '>' too, so "a>b" reads like "a > b".
      const size_t end = std::min(selector.find_first_of(" \t\r\n>"), selector.size());
      compounds.insert(compounds.begin(), ReadCompound(selector.substr(0, end)));
      selector = Trim(selector.substr(end));
    }
    return compounds;
  }

  // "Label.big:hover" is cut into "Label", ".big" and ":hover". A lone "*" leaves the compound
  // empty, which matches every element.
  static StyleCompound ReadCompound(std::string_view text) {
    StyleCompound compound;
    if (text.starts_with('*')) text.remove_prefix(1);
    while (!text.empty()) {
      // Starts at 1 to pass over the sign that tells the kind. The signs *, +, ~ and [ end a name
      // as well, only to be refused by themselves in the error below.
      const size_t end = std::min(text.find_first_of(".#:*+~[", 1), text.size());
      const char kind = text.front();
      const bool isPlain = !std::string_view(".#:*+~[").contains(kind);
      auto name = text.substr(isPlain ? 0 : 1, end - (isPlain ? 0 : 1));
      text.remove_prefix(end);
      if (name.empty() || (!isPlain && !std::string_view(".#:").contains(kind)) ||
          !std::ranges::all_of(name, IsStyleNamePart)) {
        throw Error(fmt::format("'{}' has no place here", isPlain ? name : std::string_view(&kind, 1)));
      }
      if (kind == '.') compound.classes.push_back(StyleName(name));
      else if (kind == '#') compound.name = StyleName(name);
      else if (kind == ':') SetState(compound, name);
      else compound.type = StyleName(name);
    }
    return compound;
  }
  static void SetState(StyleCompound& compound, std::string_view name) {
    if (name == "root") {
      compound.isHolder = true;
    } else if (name == "enabled") {
      // Enabled is no state of its own but the lack of Disabled.
      compound.missingStates |= static_cast<uint8_t>(PseudoState::Disabled);
    } else {
      auto state = std::ranges::find(States, name, [](auto& each) { return each.first; });
      if (state == std::end(States)) throw Error(fmt::format("there is no state '{}'", name));
      compound.states |= static_cast<uint8_t>(state->second);
    }
  }

  void AddRule(StyleRule rule) {
    // Each rule is filed under one feature only, so a lookup has to ask for the name, every class,
    // every type and Any.
    const StyleFeature feature = rule.compounds[0].Features()[0];
    // The index of the rule that is added at the end of this method.
    sheet._rulesByFeature[feature.Number()].push_back(static_cast<uint32_t>(sheet._rules.size()));
    sheet._featureBits |= feature.Bit();
    for (auto& compound : rule.compounds) {
      for (auto each : compound.Features()) {
        // Makes an entry even for features of the element itself, so that FindStyleReach finds
        // whatever a rule speaks of.
        auto& reach = AllReaches()[each.Number()];
        if (&compound == &rule.compounds[0]) continue;
        // For ".open *" any element below may change with the class, so there is no single feature
        // to note.
        if (feature == StyleFeature::Any()) reach.isAllBelow = true;
        else reach.Add(feature);
      }
    }
    sheet._rules.push_back(std::move(rule));
  }
};

Ref<StyleSheet> StyleSheet::Read(std::string_view text, const std::string& path) {
  auto sheet = std::make_shared<StyleSheet>();
  sheet->_path = path;
  Reader{*sheet, std::string(text), std::filesystem::path(path).parent_path().string()}.ReadAll();
  return sheet;
}

static auto& LoadedSheets() {
  static std::map<std::string, Ref<StyleSheet>, std::less<>> sheets;
  return sheets;
}

// Only the cache lets go: whoever holds a sheet keeps it, and the next Load reads the file anew.
void StyleSheet::Forget(std::string_view folder) {
  std::erase_if(LoadedSheets(), [&](auto& each) { return each.first.starts_with(folder); });
}

Ref<StyleSheet> StyleSheet::Load(const std::string& path) {
  auto& loaded = LoadedSheets();
  auto found = loaded.find(path);
  if (found != loaded.end()) return found->second;
  auto sheet = Read(ReadResource(path), path);
  // Errors are logged when the sheet is first read, not when it comes from the cache; what could
  // be read is used all the same.
  for (auto& error : sheet->Errors()) LogError(error.ToString());
  return loaded[path] = sheet;
}

// Changes the first custom property of that name, and only if it is a single number with a unit;
// otherwise nothing happens.
void StyleSheet::SetVariable(std::string_view name, Length length) {
  const StyleName wanted(name);
  for (auto& declarations : _declarations) {
    for (auto& custom : declarations->customs) {
      if (custom.name != wanted) continue;
      if (custom.value.size() != 1) return;
      auto& token = custom.value.front();
      if (token.kind != StyleToken::Kind::Number || token.unit == StyleUnit::None) return;
      if (length.Unit() != LengthUnit::Pixel && length.Unit() != LengthUnit::Percent) {
        throw Error(fmt::format("{} takes pixels or percent, not {}", name, ToString(length)));
      }
      const StyleUnit unit = length.Unit() == LengthUnit::Pixel ? StyleUnit::Pixel : StyleUnit::Percent;
      // An equal value must not raise the version, or setting it again and again would look like a
      // change.
      if (token.unit == unit && token.number == length.Value()) return;
      token.unit = unit;
      token.number = length.Value();
      ++s_variableVersion;
      return;
    }
  }
}

int StyleSheet::VariableVersion() { return s_variableVersion; }

// Null if no rule read so far speaks of the feature. The pointer stays good as the map grows, but
// later sheets can add to what it shows.
const StyleReach* FindStyleReach(StyleFeature feature) {
  auto found = AllReaches().find(feature.Number());
  return found == AllReaches().end() ? nullptr : &found->second;
}

}  // namespace Vaziza::Engine
