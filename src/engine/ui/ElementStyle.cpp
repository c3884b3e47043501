#include "engine/ui/ElementInternals.h"
#include "engine/ui/PanelWork.h"

// Which style an element has. Only what a change can have reached is looked at.
namespace Vaziza::Engine {

namespace {

template <class G>
struct Group;
template <>
struct Group<LayoutStyle> {
  static constexpr uint8_t change = ElementInternals::Layout;
};
template <>
struct Group<TextStyle> {
  static constexpr uint8_t change = ElementInternals::Text;
};
template <>
struct Group<BoxStyle> {
  static constexpr uint8_t change = ElementInternals::Box;
};
template <>
struct Group<TransformStyle> {
  static constexpr uint8_t change = ElementInternals::Transform;
};

template <class G>
const Ref<const G>& DefaultsOf() {
  static const Ref<const G> defaults = std::make_shared<const G>();
  return defaults;
}

template <class T>
void Assign(T& member, const StyleValue<T>& value, const T& initial) {
  const auto keyword = value.Keyword();
  bool holds = keyword == StyleKeyword::Undefined;
  if constexpr (std::same_as<T, Length>) holds |= keyword == StyleKeyword::Auto || keyword == StyleKeyword::None;
  member = holds ? value.Value() : initial;
}

void ResolveFontSize(Length& size, float parentFontSize) {
  if (size.Unit() == LengthUnit::Percent) size = parentFontSize * size.Value() / 100;
  else if (size.Unit() != LengthUnit::Pixel) size = parentFontSize;
}

// The inline values of one group on top of what sheets and parents give.
template <class G>
Ref<const G> WithInline(const Ref<const G>& base, const InlineStyle& style, float parentFontSize) {
  Ref<G> own;
  style.ForEach([&](StyleProperty property) {
    switch (property) {
#define P(Name, Group, member, ...)                                                                    \
  case StyleProperty::Name:                                                                            \
    if constexpr (std::same_as<G, Group##Style>) {                                                     \
      if (!own) own = std::make_shared<G>(*base);                                                      \
      Assign(own->member, style.Get<StyleProperty::Name>(), DefaultsOf<G>()->member);                  \
    }                                                                                                  \
    break;
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
    }
  });
  if (!own) return base;
  if constexpr (std::same_as<G, TextStyle>) ResolveFontSize(own->fontSize, parentFontSize);
  return own;
}

template <class G>
StyleImpact ImpactOf(const G& a, const G& b) {
  int impact = 0;
#define P(Name, Group, member, Impact)                                                        \
  if constexpr (std::same_as<G, Group##Style> && StyleImpact::Impact != StyleImpact::None) {  \
    if (!(a.member == b.member)) impact |= static_cast<int>(StyleImpact::Impact);             \
  }
  VAZIZA_STYLE_PROPERTIES(P)
#undef P
  return static_cast<StyleImpact>(impact);
}

}  // namespace

ElementInternals::ElementInternals(VisualElement& element) : element(element), node(element) {
  fromSheets = target = style = {DefaultsOf<LayoutStyle>(), DefaultsOf<TextStyle>(), DefaultsOf<BoxStyle>(),
                        DefaultsOf<TransformStyle>()};
  node.SetLayoutStyle(*style.layout);
}

void ElementInternals::MarkStyle(uint8_t changes) {
  styleChanges |= changes;
  for (auto* above = element.PhysicalParent(); above && !Of(*above).styleChangesBelow; above = above->PhysicalParent()) {
    Of(*above).styleChangesBelow = true;
  }
}

void ElementInternals::ResolveStyle() {
  if (auto* parent = element.PhysicalParent()) Of(*parent).ResolveStyle();
  if (styleChanges) ResolveOwnStyle();
}

void ElementInternals::ResolveStyleBelow() {
  if (styleChanges) ResolveOwnStyle();
  if (!std::exchange(styleChangesBelow, false)) return;
  for (auto& child : element._children) Of(*child).ResolveStyleBelow();
}

void ElementInternals::ResolveOwnStyle() {
  const uint8_t changes = std::exchange(styleChanges, 0);
  if (changes & MatchBelow) {
    for (auto& child : element._children) Of(*child).styleChanges |= Match | MatchBelow;
    styleChangesBelow = true;
  }
  uint8_t groups = changes & (Layout | Text | Box | Transform);
  if (changes & (Match | Inherited)) groups |= ApplySheets(changes & Match);
  if (!groups) return;

  auto* parent = element.PhysicalParent();
  const float parentFontSize = (parent ? Of(*parent).style.text : DefaultsOf<TextStyle>())->fontSize.Value();
  StyleGroups next = target;
  auto update = [&]<class G>(std::type_identity<G>) {
    if (groups & Group<G>::change) next.Get<G>() = WithInline(fromSheets.Get<G>(), element._style, parentFontSize);
  };
  update(std::type_identity<LayoutStyle>());
  update(std::type_identity<TextStyle>());
  update(std::type_identity<BoxStyle>());
  update(std::type_identity<TransformStyle>());

  const double now = transitionRules.empty() ? 0 : Clock::Current().Seconds();
  if (!transitionRules.empty() && panel && isStyled) {
    GetRare().transitions.Begin(style, target, next, transitionRules, now);
    panel->GetWork().Follow(element);
  }
  isStyled = panel != nullptr;
  target = std::move(next);
  ShowStyle(rare && rare->transitions.IsRunning() ? rare->transitions.Apply(target, now) : target);
}

void ElementInternals::AdvanceTransitions(double now) {
  rare->transitions.Advance(now);
  ShowStyle(rare->transitions.Apply(target, now));
}

void ElementInternals::ShowStyle(const StyleGroups& shown) {
  int impact = 0;
  bool isNew = false;
  auto update = [&]<class G>(std::type_identity<G>) {
    auto& current = style.Get<G>();
    auto& next = shown.Get<G>();
    if (next == current) return false;
    const bool differs = *next != *current;
    if (differs) {
      const StyleImpact change = ImpactOf(*current, *next);
      impact |= static_cast<int>(change);
      if (std::same_as<G, TextStyle> && isMeasured && Includes(change, StyleImpact::Layout)) node.MarkLayoutDirty();
    }
    if constexpr (std::same_as<G, LayoutStyle>) node.SetLayoutStyle(*next);
    current = next;
    isNew |= differs;
    return differs;
  };
  update(std::type_identity<LayoutStyle>());
  if (update(std::type_identity<TextStyle>())) {
    for (auto& child : element._children) Of(*child).styleChanges |= Inherited;
    styleChangesBelow = true;
  }
  update(std::type_identity<BoxStyle>());
  if (update(std::type_identity<TransformStyle>())) MarkBounds();
  if (!isNew) return;

  element.OnStyleResolved();
  if (Includes(static_cast<StyleImpact>(impact), StyleImpact::Mesh)) MarkMesh();
  MarkRepaint();
}

// Gives the groups that differ from before.
uint8_t ElementInternals::ApplySheets(bool /*match*/) {
  uint8_t changed = 0;
  auto* parent = element.PhysicalParent();
  auto& inherited = parent ? Of(*parent).style.text : DefaultsOf<TextStyle>();
  if (fromSheets.text != inherited) {
    fromSheets.text = inherited;
    changed |= Text;
  }
  return changed;
}

void ElementInternals::MarkMesh() {
  isMeshDirty = true;
  MarkRepaint();
}

void ElementInternals::MarkRepaint() {
  if (panel) panel->GetWork().needsDrawing = true;
}

void VisualElement::MarkDirtyRepaint() { _internals->MarkMesh(); }

void VisualElement::SetClippingDisabled(bool disabled) {
  _internals->isClippingDisabled = disabled;
  _internals->MarkBounds();
  _internals->MarkRepaint();
}

}  // namespace Vaziza::Engine
