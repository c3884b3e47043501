#pragma once
#include <unordered_set>

#include "engine/ui/StyleDeclarations.h"

namespace Vaziza::Engine {

class StyleSheet;

// What selectors can look at: a type, class, name or state.
class StyleFeature {
 public:
  static constexpr StyleFeature Type(StyleName name) { return name.Number() * 4; }
  static constexpr StyleFeature Class(StyleName name) { return name.Number() * 4 + 1; }
  static constexpr StyleFeature Name(StyleName name) { return name.Number() * 4 + 2; }
  static constexpr StyleFeature State(uint8_t state) { return state * 4u + 3; }
  static constexpr StyleFeature Any() { return 0u; }

  constexpr uint32_t Number() const { return _number; }
  constexpr uint64_t Bit() const { return 1ull << (_number * 0x9E3779B1u >> 26); }  // to tell at once what can't match
  friend constexpr auto operator<=>(StyleFeature, StyleFeature) = default;

 private:
  constexpr StyleFeature(uint32_t number) : _number(number) {}
  uint32_t _number;
};

// An element as style sheets see it.
struct StyleSubject {
  const StyleSubject* parent = nullptr;
  std::span<const StyleName> types{};  // the class and its bases
  StyleName name{};
  std::vector<StyleName> classes{};
  uint8_t states = 0;
  std::vector<Ref<StyleSheet>> sheets{};  // for this element and all below; later ones win
  std::vector<Ref<const StyleDeclarations>> own{};  // what markup says of this element alone; beats all sheets

  bool HasClass(StyleName name) const { return std::ranges::find(classes, name) != classes.end(); }
  uint64_t Bits() const;  // of its name and classes
};

// "UILabel.title:hover", the part of a selector that speaks of one element.
struct StyleCompound {
  StyleName type, name;
  std::vector<StyleName> classes;
  uint8_t states = 0, missingStates = 0;
  bool isHolder = false;  // ":root": holds the sheet
  bool isParent = false;  // of the element that the compound after it speaks of, not just any ancestor

  bool Matches(const StyleSubject& subject, const StyleSheet& sheet) const;
  std::vector<StyleFeature> Features() const;  // the rarest first; Any without one
};

struct StyleRule {
  StyleRule(std::vector<StyleCompound> compounds, uint32_t order, Ref<const StyleDeclarations> declarations);

  bool Matches(const StyleSubject& subject, uint64_t ancestorBits, const StyleSheet& sheet) const;

  std::vector<StyleCompound> compounds;  // the element's own first, then outwards
  uint64_t ancestorBits = 0;             // that the names and classes it asks for have
  uint32_t specificity = 0, order;
  uint32_t number;                       // no other rule ever has it
  Ref<const StyleDeclarations> declarations;
};

// A style sheet. Reading one never fails: what is wrong in it is listed and left out.
class StyleSheet {
 public:
  // From a file that comes with the program; each is read once, and its mistakes logged. Throws if there is none.
  static Ref<StyleSheet> Load(const std::string& path);
  static Ref<StyleSheet> Read(std::string_view text, const std::string& path);
  static void Forget(std::string_view folder);  // what was loaded from there, for files from outside that have gone

  const std::string& Path() const { return _path; }
  std::span<const SourceError> Errors() const { return _errors; }

  // Gives a custom property, "--anything", another length wherever it is used. Only its first declaration counts, and
  // it has to be a single number with a unit already. Throws if the length is neither in pixels nor in percent.
  void SetVariable(std::string_view name, Length length);
  static int VariableVersion();  // grows with every such change: all styles have to be put together again

  // Calls f for each rule that may match an element with this feature.
  template <class F>
  void ForEachRule(StyleFeature feature, F&& f) const {
    if (!(_featureBits & feature.Bit())) return;
    auto found = _rulesByFeature.find(feature.Number());
    if (found == _rulesByFeature.end()) return;
    for (uint32_t index : found->second) f(_rules[index]);
  }

 private:
  struct Reader;
  std::string _path;
  std::vector<SourceError> _errors;
  std::vector<Ref<StyleDeclarations>> _declarations;
  std::vector<StyleRule> _rules;
  std::unordered_map<uint32_t, std::vector<uint32_t>> _rulesByFeature;
  uint64_t _featureBits = 0;
};

// Whose style can change when an element gains or loses a feature.
struct StyleReach {
  std::unordered_set<uint32_t> below;  // descendants that have one of these names, classes or types
  uint64_t bits = 0;                   // of these
  bool isAllBelow = false;

  void Add(StyleFeature feature);
  bool Includes(const StyleSubject& descendant) const;
};
const StyleReach* FindStyleReach(StyleFeature feature);  // none if no sheet looks at it

}  // namespace Vaziza::Engine
