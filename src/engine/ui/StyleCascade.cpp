/*
 * Works out the style that sheets give an element and shares it among elements with the same
 * inputs. FindSheetStyle collects the matching rules in order of strength, looks for a known style
 * with the same rules, inheritance and own declarations, and otherwise lets a Builder write them
 * over the defaults, weakest first. Custom properties are filled before any declaration is
 * applied, because the declarations look them up. The cache lives across calls, so calls must not
 * overlap.
 */
#include "engine/ui/StyleCascade.h"

namespace Vaziza::Engine {

namespace {

constexpr size_t MostStyles = 2000;  // that are kept for elements to come

struct Match {
  const StyleRule* rule;
  uint64_t strength;
};

// Puts a style together, value by value.
class Builder final : public StyleTarget {
 public:
  // Starts with the shared default groups, except that text comes from the parent. The inherited
  // text is held by reference and must outlive the builder.
  Builder(const Ref<const TextStyle>& inherited, const Ref<const CustomProperties>& customs) : _inherited(*inherited) {
    _style.groups = DefaultStyles();
    _style.groups.text = inherited;
    _style.customs = customs;
  }

  // Must run before Add, which looks variables up in the finished set. A later declaration
  // replaces an earlier one of the same name, so the element's own beat those of the rules.
  void AddCustoms(std::span<const Match> matches, std::span<const Ref<const StyleDeclarations>> own) {
    auto add = [&](const StyleDeclarations& declarations) {
      for (auto& custom : declarations.customs) _declared[custom.name] = {.tokens = &custom.value};
    };
    for (auto& match : matches) add(*match.rule->declarations);
    for (auto& declarations : own) add(*declarations);
    if (_declared.empty()) return;

    // Until the new set is made below, the style still holds the inherited customs, which is where
    // Fill looks for names not declared here.
    for (auto& [name, declared] : _declared) Fill(name);
    CustomProperties::Own filled;
    for (auto& [name, declared] : _declared) filled.emplace_back(name, std::move(declared.value));
    _style.customs = std::make_shared<const CustomProperties>(std::move(_style.customs), std::move(filled));
  }

  void Add(const StyleDeclarations& declarations) {
    declarations.ApplyTo(*this, [this](StyleName name) { return FindCustom(name); });
  }

  // Call it once and last, as it moves the style out. The font size is resolved here because
  // several rules may have written it; without an own text group it is the parent's, which needs
  // no resolving.
  SheetStyle Take() {
    if (auto& text = std::get<Ref<TextStyle>>(_own)) ResolveFontSize(text->fontSize, _inherited);
    _style.transitions = transitions.Rules();
    return std::move(_style);
  }

  // Reads one value into the element's own copy of the group. The word "initial" takes the
  // default, while "unset" takes the parent's value for text and the default for everything else.
  bool Read(StyleProperty property, StyleReader& reader) override {
    switch (property) {
#define P(Name, Group, member, ...)                                                              \
  case StyleProperty::Name: {                                                                    \
    auto& value = Edit<Group##Style>().member;                                                   \
    if (reader.TakeWord("initial")) value = DefaultStyles().Get<Group##Style>()->member;         \
    else if (reader.TakeWord("unset")) value = Unset<Group##Style>().member;                     \
    else return ReadStyleValue(reader, value);                                                   \
    return true;                                                                                 \
  }
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
    }
    return false;
  }

  void SetFontStyle(FontStyle parts, FontStyle value) override {
    auto& current = Edit<TextStyle>().fontStyle;
    // Clears only the named parts: setting Bold to Normal on a bold italic style leaves it italic.
    const int kept = static_cast<int>(current) & ~static_cast<int>(parts);
    current = static_cast<FontStyle>(kept | static_cast<int>(value));
  }

 private:
  template <class G>
  G& Edit() {  // its own from now on
    // Copies the group on its first write. Until then it is shared with the defaults or the
    // parent, which a direct write would change too.
    auto& own = std::get<Ref<G>>(_own);
    auto& group = _style.groups.Get<G>();
    if (!own) group = own = std::make_shared<G>(*group);
    return *own;
  }

  template <class G>
  const G& Unset() const {  // as if no rule spoke of it
    if constexpr (std::same_as<G, TextStyle>) return _inherited;
    else return *DefaultStyles().Get<G>();
  }

  const StyleTokens* FindCustom(StyleName name) const { return _style.customs ? _style.customs->Find(name) : nullptr; }

  struct Declared {  // by the element itself
    const StyleTokens* tokens;
    CustomProperties::Value value{};
    // Unknown has not been looked at, Open is being filled further up the call stack, and Known is
    // finished, with or without a value.
    enum { Unknown, Open, Known } state = Unknown;
    bool isCircular = false;
  };

  // What a custom property holds: nothing if it refers to itself, over others perhaps, or to what holds nothing.
  const StyleTokens* Fill(StyleName name) {
    auto found = _declared.find(name);
    if (found == _declared.end()) return FindCustom(name);
    auto& declared = found->second;
    if (declared.state == Declared::Open) {
      // Reaching an open property closes a circle, made up of it and all opened after it. If c
      // uses a, a uses b and b uses a, the stack is c, a, b: a and b are marked, and c is not.
      for (auto open = std::ranges::find(_open, &declared); open != _open.end(); ++open) (*open)->isCircular = true;
    } else if (declared.state == Declared::Unknown) {
      declared.state = Declared::Open;
      // The pointer stays good because filling adds nothing to the map.
      _open.push_back(&declared);
      StyleTokens value;
      const bool isFilled = FillStyleVariables(
          *declared.tokens, [this](StyleName other) { return Fill(other); }, value);
      _open.pop_back();
      declared.state = Declared::Known;
      if (isFilled && !declared.isCircular) declared.value = std::move(value);
    }
    return declared.value ? &*declared.value : nullptr;
  }

  const TextStyle& _inherited;
  SheetStyle _style;
  std::tuple<Ref<LayoutStyle>, Ref<TextStyle>, Ref<BoxStyle>, Ref<TransformStyle>> _own;
  std::map<StyleName, Declared> _declared;
  std::vector<Declared*> _open;  // are being filled, each for the one before it
};

// Everything that a style depends on.
struct StyleKey {
  std::vector<uint32_t> rules;
  Ref<const TextStyle> inherited;
  Ref<const CustomProperties> customs;
  std::vector<Ref<const StyleDeclarations>> own;
};

// The keys hold references to what they compare by address, so no new object can take the address
// of an old one while its entry lives.
struct Cache {
  std::unordered_multimap<size_t, std::pair<StyleKey, Ref<const SheetStyle>>> styles;
  int variableVersion = 0;
  std::vector<Match> matches;  // of the latest element
};

void FindRules(const StyleSubject& subject, std::vector<Match>& matches) {
  matches.clear();
  uint64_t bits = 0;
  for (auto* above = subject.parent; above; above = above->parent) bits |= above->Bits();
  // With two sheets on the element, the last gets 0xffff and the first 0xfffe; the last sheet of
  // the nearest parent that has one gets 0xfffd.
  uint64_t distance = 0xffff;  // counts down from the element outwards
  for (auto* holder = &subject; holder; holder = holder->parent) {
    for (auto sheet = holder->sheets.rbegin(); sheet != holder->sheets.rend(); ++sheet, --distance) {
      auto add = [&](const StyleRule& rule) {
        if (!rule.Matches(subject, bits, **sheet)) return;
        // Specificity fills the bits from 40 up, distance the 16 below and rule order the lowest
        // 24, so comparing one number compares the three in turn.
        const uint64_t order = (distance & 0xffff) << 24 | (rule.order & 0xffffff);
        matches.push_back({&rule, uint64_t(rule.specificity) << 40 | order});
      };
      (*sheet)->ForEachRule(StyleFeature::Any(), add);
      // Rules are looked up by the element's own types, classes and name, so those filed under
      // others are not tested at all.
      for (auto type : subject.types) (*sheet)->ForEachRule(StyleFeature::Type(type), add);
      for (auto each : subject.classes) (*sheet)->ForEachRule(StyleFeature::Class(each), add);
      if (subject.name) (*sheet)->ForEachRule(StyleFeature::Name(subject.name), add);
    }
  }
  std::ranges::sort(matches, {}, &Match::strength);
}

}  // namespace

const StyleGroups& DefaultStyles() {
  static const StyleGroups defaults{std::make_shared<const LayoutStyle>(), std::make_shared<const TextStyle>(),
                                    std::make_shared<const BoxStyle>(), std::make_shared<const TransformStyle>()};
  return defaults;
}

// With 20 inherited, 150% becomes 30. The inherited size is used as a plain number, so it must be
// resolved already; pixels stay as they are.
void ResolveFontSize(Length& size, const TextStyle& inherited) {
  const float parent = inherited.fontSize.Value();
  if (size.Unit() == LengthUnit::Percent) size = parent * size.Value() / 100;
  else if (size.Unit() != LengthUnit::Pixel) size = parent;
}

Ref<const SheetStyle> FindSheetStyle(const StyleSubject& subject, const Ref<const TextStyle>& inherited,
                                     const Ref<const CustomProperties>& customs) {
  static Cache cache;
  // Styles hold filled values, so a new variable version makes all of them stale. The same
  // clearing keeps the cache from growing without end.
  if (std::exchange(cache.variableVersion, StyleSheet::VariableVersion()) != StyleSheet::VariableVersion() ||
      cache.styles.size() > MostStyles) {
    cache.styles.clear();
  }
  auto& matches = cache.matches;
  FindRules(subject, matches);

  auto number = [](auto& ref) { return reinterpret_cast<size_t>(ref.get()); };
  // The hash only narrows the search. The full comparison below decides, so a collision costs time
  // but gives no wrong style.
  size_t hash = number(inherited) ^ number(customs) * 3;
  for (auto& match : matches) hash = hash * 31 + match.rule->number;
  for (auto& declarations : subject.own) hash = hash * 31 + number(declarations);
  auto [first, last] = cache.styles.equal_range(hash);
  for (auto known = first; known != last; ++known) {
    auto& [key, style] = known->second;
    if (key.inherited == inherited && key.customs == customs && key.own == subject.own &&
        std::ranges::equal(key.rules, matches, {}, {}, [](auto& match) { return match.rule->number; })) {
      return style;
    }
  }

  Builder builder(inherited, customs);
  builder.AddCustoms(matches, subject.own);
  // Weakest first, so that stronger values overwrite weaker ones; the element's own declarations
  // come last and beat every rule.
  for (auto& match : matches) builder.Add(*match.rule->declarations);
  for (auto& declarations : subject.own) builder.Add(*declarations);
  auto style = std::make_shared<const SheetStyle>(builder.Take());
  StyleKey key{{}, inherited, customs, subject.own};
  for (auto& match : matches) key.rules.push_back(match.rule->number);
  cache.styles.emplace(hash, std::pair{std::move(key), style});
  return style;
}

}  // namespace Vaziza::Engine
