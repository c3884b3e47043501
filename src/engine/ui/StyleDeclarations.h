#pragma once
#include "engine/ui/ElementTransitions.h"
#include "engine/ui/SourceError.h"
#include "engine/ui/StyleTokens.h"

namespace Vaziza::Engine {

// Where declared values go: into the style of an element, or nowhere when a sheet is only checked.
class StyleTarget {
 public:
  virtual ~StyleTarget() = default;
  virtual bool Read(StyleProperty property, StyleReader& reader) = 0;  // a value; false if there is none that fits
  virtual void SetFontStyle(FontStyle parts, FontStyle value) = 0;     // "parts" says which of the two it speaks of

  struct Transitions {  // lists that are matched by position; shorter ones start again
    std::vector<std::optional<StyleProperty>> properties;
    std::vector<double> durations, delays;
    std::vector<CubicBezier> easings;
    std::vector<TransitionRule> Rules() const;
  } transitions;
};

// What stands between the braces of a rule, or in the style attribute of an element.
class StyleDeclarations {
 public:
  // What is wrong is told and left out: by its offset in the text, and in words.
  using Fail = std::function<void(size_t offset, std::string message)>;
  static StyleDeclarations Read(std::string_view text, std::string_view folder, const Fail& fail);

  void ApplyTo(StyleTarget& target, const StyleVariables& variables) const;
  // What can be written on an element as code does it: no variables, nor what they overrule.
  StyleDeclarations TakeInline();

  struct Custom {
    StyleName name;
    StyleTokens value;
  };
  std::vector<Custom> customs;
  bool IsEmpty() const { return customs.empty() && _properties.empty(); }

 private:
  using Shorthand = bool (*)(StyleReader& reader, StyleTarget& target);
  struct Property {
    std::optional<StyleProperty> property{};  // none: a shorthand
    Shorthand shorthand = nullptr;
    StyleTokens value;
    bool hasVariables = false, isInline = true;
    bool ApplyTo(StyleTarget& target, std::span<const StyleToken> tokens) const;
  };
  struct Reader;
  std::vector<Property> _properties;
};

}  // namespace Vaziza::Engine
