/*
 * Works out an element's style in two steps: changes are first noted as bits in styleChanges, with
 * styleChangesBelow set on those above, and a later pass goes down where these flags lead. What
 * sheets and parents give comes first, inline values go on top, and the result becomes target.
 * What is shown, style, is either target itself or a mix on its way there while transitions run.
 * Parents have to be resolved before their children, which inherit text values and custom
 * properties from them.
 */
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

// Undefined means that a plain value was given, which is taken over, while another keyword such as
// Initial gives the initial value. For a Length, auto and none are values of their own, so they
// are kept instead of reset.
template <class T>
void Assign(T& member, const StyleValue<T>& value, const T& initial) {
  const auto keyword = value.Keyword();
  bool holds = keyword == StyleKeyword::Undefined;
  if constexpr (std::same_as<T, Length>) holds |= keyword == StyleKeyword::Auto || keyword == StyleKeyword::None;
  member = holds ? value.Value() : initial;
}

// The inline values of one group on top of what sheets and parents give.
template <class G>
Ref<const G> WithInline(const Ref<const G>& base, const InlineStyle& style, const TextStyle& inherited) {
  // The copy is made at the first inline property of this group. Without one, base itself goes
  // back, so comparing pointers still shows that nothing changed.
  Ref<G> own;
  style.ForEach([&](StyleProperty property) {
    switch (property) {
#define P(Name, Group, member, ...)                                                                    \
  case StyleProperty::Name:                                                                            \
    if constexpr (std::same_as<G, Group##Style>) {                                                     \
      if (!own) own = std::make_shared<G>(*base);                                                      \
      Assign(own->member, style.Get<StyleProperty::Name>(), DefaultStyles().Get<G>()->member);         \
    }                                                                                                  \
    break;
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
    }
  });
  if (!own) return base;
  if constexpr (std::same_as<G, TextStyle>) ResolveFontSize(own->fontSize, inherited);
  return own;
}

// Adds up the impact bits of the properties that differ. Those without impact are left out at
// compile time, so 0 can come out for groups that are not equal; ShowStyle therefore compares them
// as a whole too.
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

bool AreEqual(const Ref<const CustomProperties>& a, const Ref<const CustomProperties>& b) {
  return a == b || (a && b && *a == *b);
}

class InlineTarget final : public StyleTarget {
 public:
  explicit InlineTarget(InlineStyle& style) : _style(style) {}

  bool Read(StyleProperty property, StyleReader& reader) override {
    bool isRead = false;
    _style.Change(property, [&]<class T>(StyleValue<T>& value) {
      // Read into a value of its own first, so text that can't be read leaves the inline value as
      // it was.
      T read{};
      isRead = reader.TakeWord("initial");
      if (isRead) value = StyleKeyword::Initial;
      else if ((isRead = ReadStyleValue(reader, read))) value = std::move(read);
    });
    return isRead;
  }
  void SetFontStyle(FontStyle parts, FontStyle value) override {
    // Clears the bits in parts and then sets those of value, so the other bits stay. With 3 so
    // far, parts 1 and value 0, 3 & ~1 leaves 2.
    const int kept = static_cast<int>(_style.FontStyleAndWeight().Value()) & ~static_cast<int>(parts);
    _style.SetFontStyleAndWeight(static_cast<FontStyle>(kept | static_cast<int>(value)));
  }

 private:
  InlineStyle& _style;
};

// The class's own name comes first, then those of its bases. The list is built once for each
// class, and the span stays valid because map entries don't move when others are added.
std::span<const StyleName> TypesOf(const ElementClass& elementClass) {
  static std::unordered_map<const ElementClass*, std::vector<StyleName>> known;
  auto& types = known[&elementClass];
  if (types.empty()) {
    for (auto* each = &elementClass; each; each = each->Base()) types.push_back(StyleName(each->Name()));
  }
  return types;
}

}  // namespace

ElementInternals::ElementInternals(VisualElement& element) : element(element), node(element) {
  target = style = DefaultStyles();
  node.SetLayoutStyle(*style.layout);
}

// Stops at the first one above that is already flagged, because then those above it are flagged
// too.
void ElementInternals::MarkStyle(uint8_t changes) {
  styleChanges |= changes;
  for (auto* above = element._physicalParent; above && !Of(*above).styleChangesBelow; above = above->_physicalParent) {
    Of(*above).styleChangesBelow = true;
  }
}

void ElementInternals::MarkStyle(StyleFeature feature) {
  auto* reach = FindStyleReach(feature);
  if (!reach) return;
  MarkStyle(reach->isAllBelow ? Match | MatchBelow : Match);
  if (reach->below.empty() || (styleChanges & MatchBelow)) return;
  auto visit = [&](this auto& self, const VisualElement& above) -> void {
    for (auto& child : above._children) {
      auto& inner = Of(*child);
      if (!inner.fromSheets || (inner.styleChanges & MatchBelow)) continue;  // will be matched with all below anyway
      if (reach->Includes(inner.subject)) inner.MarkStyle(Match);
      self(*child);
    }
  };
  visit(element);
}

void ElementInternals::ApplyInline(const StyleDeclarations& declarations) {
  InlineTarget target(element._style);
  declarations.ApplyTo(target, {});
}

void ElementInternals::AddOwnStyle(Ref<const StyleDeclarations> declarations) {
  subject.own.push_back(std::move(declarations));
  MarkStyle(Match);
}

// Goes up first and looks at styleChanges afterwards, since resolving a parent can set bits in its
// children. The flags for what lies below stay set for ResolveStyleBelow.
void ElementInternals::ResolveStyle() {
  if (auto* parent = element.PhysicalParent()) Of(*parent).ResolveStyle();
  if (styleChanges) ResolveOwnStyle();
}

void ElementInternals::ResolveStyleBelow() {
  if (styleChanges) ResolveOwnStyle();
  // Read after the own style is resolved, as that can set the flag. Those above must be up to date
  // already: unlike ResolveStyle, this doesn't go up to them.
  if (!std::exchange(styleChangesBelow, false)) return;
  for (auto& child : element._children) Of(*child).ResolveStyleBelow();
}

void ElementInternals::ResolveOwnStyle() {
  const uint8_t changes = std::exchange(styleChanges, 0);
  if (changes & MatchBelow) {
    // MatchBelow goes down one level at a time: each child passes it on when it is resolved
    // itself.
    for (auto& child : element._children) Of(*child).styleChanges |= Match | MatchBelow;
    styleChangesBelow = true;
  }
  uint8_t groups = changes & (Layout | Text | Box | Transform);
  if (!fromSheets || (changes & (Match | Inherited))) groups |= ApplySheets();
  // True if the last resolve already took place in a panel. Otherwise values are set at once, so a
  // newly added element doesn't start with transitions.
  const bool wasShown = std::exchange(isShown, panel != nullptr);
  if (!groups) return;

  auto* parent = element.PhysicalParent();
  const TextStyle& inherited = *(parent ? Of(*parent).style : DefaultStyles()).text;
  StyleGroups next = target;
  auto update = [&]<class G>(std::type_identity<G>) {
    if (groups & Group<G>::change) next.Get<G>() = WithInline(fromSheets->groups.Get<G>(), element._style, inherited);
  };
  update(std::type_identity<LayoutStyle>());
  update(std::type_identity<TextStyle>());
  update(std::type_identity<BoxStyle>());
  update(std::type_identity<TransformStyle>());

  auto& rules = fromSheets->transitions;
  const bool isChanging = !rules.empty() || (rare && rare->transitions.IsRunning());
  const double now = isChanging ? Clock::Current().Seconds() : 0;
  if (isChanging && panel && wasShown) {
    // Needs target from before the change, so it comes before the assignment below. Starting from
    // style, not target, keeps values from jumping when a change comes halfway.
    GetRare().transitions.Begin(style, target, next, rules, now);
    panel->GetWork().Follow(element);
  }
  isStyled = panel != nullptr;
  target = std::move(next);
  ShowStyle(rare && rare->transitions.IsRunning() ? rare->transitions.Apply(target, now) : target);
}

// Expects rare to be there. Transitions that have arrived are dropped first, so Apply leaves their
// values at the target.
void ElementInternals::AdvanceTransitions(double now) {
  rare->transitions.Advance(now);
  ShowStyle(rare->transitions.Apply(target, now));
  if (styleChangesBelow) MarkStyle(0);  // those above have to know of it
}

void ElementInternals::ShowStyle(const StyleGroups& shown) {
  int impact = 0;
  bool isNew = false;
  auto update = [&]<class G>(std::type_identity<G>) {
    auto& current = style.Get<G>();
    auto& next = shown.Get<G>();
    if (next == current) return false;
    // Equal contents behind another pointer don't count as new, but the pointer is still taken
    // over, so that the next comparison is quick.
    const bool differs = *next != *current;
    if (differs) {
      const StyleImpact change = ImpactOf(*current, *next);
      impact |= static_cast<int>(change);
      // Measured text takes part in layout through its size, so the node has to hear of it
      // although no layout value changed.
      if (std::same_as<G, TextStyle> && isMeasured && Includes(change, StyleImpact::Layout)) node.MarkLayoutDirty();
    }
    if constexpr (std::same_as<G, LayoutStyle>) node.SetLayoutStyle(*next);
    current = next;
    isNew |= differs;
    return differs;
  };
  update(std::type_identity<LayoutStyle>());
  if (update(std::type_identity<TextStyle>())) {
    // Children take text values from here, so they have to look at the sheets again. During a
    // transition this happens at each step that changes the text.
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
uint8_t ElementInternals::ApplySheets() {
  auto* parent = element.PhysicalParent();
  // Taken from what the parent shows, not from its target, so children follow its transitions.
  auto& inherited = (parent ? Of(*parent).style : DefaultStyles()).text;
  static const Ref<const CustomProperties> none;
  auto& customs = parent && Of(*parent).fromSheets ? Of(*parent).fromSheets->customs : none;
  if (subject.types.empty()) subject.types = TypesOf(element.Class());

  auto next = FindSheetStyle(subject, inherited, customs);
  const Ref<const SheetStyle> before = std::exchange(fromSheets, next);
  const bool hasNewCustoms = before && !AreEqual(before->customs, next->customs);
  if (panel && (hasNewCustoms || !isStyled)) panel->GetWork().CustomStyleChanged(element);
  if (before == next) return 0;
  if (hasNewCustoms) {
    for (auto& child : element._children) Of(*child).styleChanges |= Inherited;
    styleChangesBelow = true;
  }
  if (!before) return Layout | Text | Box | Transform;
  uint8_t changed = 0;
  // Compares pointers, so equal contents can count as changed here; ShowStyle sorts those out.
  if (before->groups.layout != next->groups.layout) changed |= Layout;
  if (before->groups.text != next->groups.text) changed |= Text;
  if (before->groups.box != next->groups.box) changed |= Box;
  if (before->groups.transform != next->groups.transform) changed |= Transform;
  return changed;
}

void ElementInternals::MarkMesh() {
  isMeshDirty = true;
  MarkRepaint();
}

// What lies in something hidden is drawn once that is shown.
void ElementInternals::MarkRepaint() {
  if (!panel || panel->GetWork().needsDrawing) return;
  for (auto* above = element.PhysicalParent(); above; above = above->PhysicalParent()) {
    // Just those above are asked, not the element itself: when it turns to None, its old picture
    // still has to go.
    if (Of(*above).style.layout->display == DisplayStyle::None) return;
  }
  panel->GetWork().needsDrawing = true;
}

namespace {

template <class T>
T ReadCustomProperty(const VisualElement& element, std::string_view name, T otherwise = {}) {
  auto& internals = ElementInternals::Of(element);
  internals.Resolved();
  auto& customs = internals.fromSheets->customs;
  auto* tokens = customs ? customs->Find(StyleName(name)) : nullptr;
  if (!tokens || tokens->empty()) return otherwise;
  auto& first = tokens->front();
  if constexpr (std::same_as<T, std::string>) {
    return first.text;
  } else if constexpr (std::same_as<T, bool>) {
    // Whatever isn't the word true gives false, a number 1 too.
    return first.kind == StyleToken::Kind::Word && first.text == "true";
  } else if constexpr (std::same_as<T, Color>) {
    StyleReader reader(*tokens);
    Color color;
    return ReadStyleValue(reader, color) ? color : otherwise;
  } else {
    if (first.kind != StyleToken::Kind::Number) return otherwise;
    if constexpr (std::integral<T>) return Saturate<T>(first.number);
    else return first.number;
  }
}

}  // namespace

template <>
float VisualElement::GetCustomProperty(std::string_view name) const {
  return ReadCustomProperty<float>(*this, name);
}
template <>
int VisualElement::GetCustomProperty(std::string_view name) const {
  return ReadCustomProperty<int32_t>(*this, name);
}
template <>
bool VisualElement::GetCustomProperty(std::string_view name) const {
  return ReadCustomProperty<bool>(*this, name);
}
template <>
std::string VisualElement::GetCustomProperty(std::string_view name) const {
  return ReadCustomProperty<std::string>(*this, name);
}
template <>
Color VisualElement::GetCustomProperty(std::string_view name) const {
  // Missing or unreadable colors come out clear, where the other types give their empty value.
  return ReadCustomProperty(*this, name, Color::Clear());
}

void VisualElement::MarkDirtyRepaint() { _internals->MarkMesh(); }

void VisualElement::SetClippingDisabled(bool disabled) {
  _internals->isClippingDisabled = disabled;
  _internals->MarkBounds();
  _internals->MarkRepaint();
}

}  // namespace Vaziza::Engine
