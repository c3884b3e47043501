/*
 * Binds the element all others derive from, with its event handler and focus bases: names and
 * classes, the tree, style, layout, callbacks, gestures and tweens. Many members go straight to
 * the engine. Those that concern the world or the client pass through helpers first: WorldElements
 * checks names and inserts children, ScriptWorld sends events and decides about the focus.
 * Optional arguments are given their defaults here, before the shared functions are called.
 */
#include "engine/ui/VisualElement.h"

#include "bindings/ui/ElementEvents.h"
#include "core/tween/TweenStyle.h"
#include "device/gestures/Gesture.h"
#include "engine/MissingArgument.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "scripting/ScriptTweens.h"

namespace Vaziza::Lua {

namespace {
struct Order {  // that a script puts two things in: whatever is no number counts as 0, no answer at all ends the sorting
  bool isKnown = false;
  int value = 0;
};
}  // namespace
template <>
struct Convert<Order> {
  // Reached when there is an answer to convert, and so marks it as known. An Order that is merely
  // default-made stays unknown, and Sort takes that for a failed comparison.
  static Order Get(State* state, int index) { return {true, Convert<int>::Get(state, index)}; }
};

namespace {

using namespace Engine;
using E = VisualElement;

// What somebody types elsewhere must not go into a world's field.
void Focus(Focusable& focusable) {
  // A Focusable need not be an element. One that is not has no panel to look at and skips both
  // checks.
  auto* element = dynamic_cast<E*>(&focusable);
  const auto panel = element ? element->GetPanel() : nullptr;
  // Null if the element is in no panel or nothing there has the focus; either way there is no one
  // to take it from.
  const auto focused = panel ? panel->Focus().FocusedElement() : nullptr;
  // Asks who owns the focused element: another element of this world may lose the focus, one from
  // outside may not.
  if (focused && !ScriptWorld::Here().Has(*focused)) throw Error("the client has the focus");
  // Passing the first check is not enough, as the target itself may be covered by something of the
  // client's.
  if (element && !ScriptWorld::Here().Part<UI::UIService>().MayFocus(*element)) {
    throw Error("something of the client's lies over it");
  }
  focusable.Focus();
}

void SendEvent(CallbackEventHandler& handler, EventBase* event) {
  if (!event) throw MissingArgument("event");
  // Goes through the world instead of calling the handler directly. A handler that is no element
  // is passed over without an error.
  if (auto* element = dynamic_cast<E*>(&handler)) ScriptWorld::Here().SendEvent(*event, *element);
}

// Nothing here asks for them. They are read back as they were written.
struct Notes {
  uint64_t dataSourceType = 0;
  bool disablePlayModeTint = false;
  std::string viewDataKey;
};
// Gives the notes kept on the element itself, so they last as long as it does and need no table to
// be cleared.
Notes& NotesOf(E& element) {
  constexpr std::string_view key = "notes of scripts";
  // Made on first use, even by a read, so every later step can count on an entry being there.
  if (!element.GetUserProperty(key)) element.SetUserProperty(key, std::make_shared<Notes>());
  // The cast copies the shared pointer and the copy is gone after this line, but the element's
  // property still holds the same Notes, so the reference stays good while that entry is in place.
  return *std::any_cast<Ref<Notes>>(*element.GetUserProperty(key));
}

// Hands back the very string it was given once RequireName has let it pass, so setters can wrap
// their argument in it. The reference is good only as long as the caller's string.
const std::string& Named(const std::string& name) {
  WorldElements::Here().RequireName(name);
  return name;
}

void Sort(E& element, Fn<Order(E*, E*)> compare) {
  // Tested before the engine starts, since the comparison below calls it for each pair.
  if (!compare) throw MissingArgument("comp");
  element.Sort([&](E& a, E& b) {
    const auto order = compare(&a, &b);
    // A comparison that failed has no usable number, and going on with 0 would pass it off as a
    // tie. Throwing leaves the engine's sort at once.
    if (!order.isKnown) throw Error("the comparison has failed: the order stays");
    return order.value;
  });
}

void Remove(E& element, Ref<E> child) {
  // A script may pass nil, which is reported with the argument's name before the engine sees it.
  if (!child) throw MissingArgument("element");
  element.Remove(child);
}

// Lets a tween take a bare number: it becomes an Angle without a unit being named, the same way
// Angle.Degrees makes one.
StyleRotate Degrees(float angle) { return Rotate{{angle}}; }
// Drops z, so (2, 3, 5) scales by (2, 3).
StyleScale Flat(Vector3 scale) { return Scale(Vector2{scale.x, scale.y}); }

// Scripts may hold a handler under its base type, so its text is found by a cast: an element
// describes itself, anything else gives the type's name.
const Bound handler = Bind<CallbackEventHandler>("CallbackEventHandler")
    .Text<[](CallbackEventHandler& handler) {
      auto* element = dynamic_cast<E*>(&handler);
      return element ? element->ToString() : std::string("CallbackEventHandler");
    }>()
    .Method<"HasBubbleUpHandlers", &CallbackEventHandler::HasBubbleUpHandlers>()
    .Method<"HasTrickleDownHandlers", &CallbackEventHandler::HasTrickleDownHandlers>()
    .Method<"SendEvent", &SendEvent>();

// Focus is the checked function above, while Blur goes directly to the engine.
const Bound focusable = Bind<Focusable, CallbackEventHandler>("Focusable")
    .Getter<"canGrabFocus", &Focusable::CanGrabFocus>()
    .Property<"delegatesFocus", &Focusable::DelegatesFocus, &Focusable::SetDelegatesFocus>()
    .Property<"focusable", &Focusable::IsFocusable, &Focusable::SetFocusable>()
    .Property<"tabIndex", &Focusable::TabIndex, &Focusable::SetTabIndex>()
    .Method<"Blur", &Focusable::Blur>().Method<"Focus", &Focus>();

// Add is an Insert at the child count: with three children the new one gets index 3, behind them.
// The style reference shares ownership with the element, so a script that keeps the style keeps
// the element alive too. dataSourceType is read as a double, which is exact up to 2^53, and a type
// without a kind is stored as 0. ClassListContains looks a name up without Named, since it changes
// nothing.
const Bound element = Bind<E, Focusable>("VisualElement")
    .New<[] { return WorldElements::Here().Make<E>(); }>()
    .StaticProperty<"disabledUssClassName", [] { return E::DisabledUssClassName; }>()

    // Names, classes and state
    .Property<"name", &E::Name, [](E& e, std::string name) { e.SetName(Named(name)); }>()
    .Property<"tooltip", &E::Tooltip, [](E& e, std::string text) { e.SetTooltip(std::move(text)); }>()
    .Method<"AddToClassList", [](E& e, std::string name) { e.AddToClassList(Named(name)); }>()
    .Method<"RemoveFromClassList", [](E& e, std::string name) { e.RemoveFromClassList(Named(name)); }>()
    .Method<"ToggleInClassList", [](E& e, std::string name) { e.ToggleInClassList(Named(name)); }>()
    .Method<"EnableInClassList", [](E& e, std::string name, bool on) { e.EnableInClassList(Named(name), on); }>()
    .Method<"ClassListContains", [](E& e, std::string name) { return e.ClassListContains(name); }>()
    .Method<"ClearClassList", &E::ClearClassList>()
    .Method<"GetClasses", &E::GetClasses>()
    .Getter<"enabledInHierarchy", &E::EnabledInHierarchy>()
    .Property<"enabledSelf", &E::EnabledSelf, &E::SetEnabled>().Method<"SetEnabled", &E::SetEnabled>()
    .Property<"visible", &E::IsVisible, &E::SetVisible>()
    .Property<"pickingMode", &E::Picking, &E::SetPicking>()
    .Property<"dataSourceType", [](E& e) { return double(NotesOf(e).dataSourceType); },
              [](E& e, TypeArgument type) { NotesOf(e).dataSourceType = type.kind ? type.code : 0; }>()
    .Property<"disablePlayModeTint", [](E& e) { return NotesOf(e).disablePlayModeTint; },
              [](E& e, bool disable) { NotesOf(e).disablePlayModeTint = disable; }>()
    .Property<"viewDataKey", [](E& e) { return NotesOf(e).viewDataKey; },
              [](E& e, std::string key) { NotesOf(e).viewDataKey = std::move(key); }>()
    .Missing<"customStyle", "experimental", "resolvedStyle", "schedule", "transform">()
    .Method<"ClearBindings", [](E& e) {
      // Other elements hold no binding, so for them the call does nothing.
      if (auto* bindable = dynamic_cast<BindableElement*>(&e)) bindable->SetBinding(nullptr);
    }>()

    // The tree
    .Getter<"childCount", &E::ChildCount>()
    .Getter<"contentContainer", [](E& e) -> E& { return e.ContentContainer(); }>()
    .Getter<"parent", &E::Parent>()
    .Getter<"panel", &E::GetPanel>()
    .Getter<"visualTreeAssetSource", &E::VisualTreeAssetSource>()
    .Method<"Add", [](E& e, Ref<E> child) { WorldElements::Here().Insert(e, e.ChildCount(), child); }>()
    .Method<"Insert", [](E& e, int index, Ref<E> child) { WorldElements::Here().Insert(e, index, child); }>()
    .Method<"Remove", &Remove>().Method<"RemoveAt", &E::RemoveAt>().Method<"Clear", &E::Clear>()
    .Method<"ElementAt", [](E& e, int index) { return e.ElementAt(index); }>()
    .Method<"IndexOf", [](E& e, E* child) { return e.IndexOf(child); }>()
    .Method<"Children", [](E& e) { return std::vector(e.Children().begin(), e.Children().end()); }>()
    .Method<"Contains", [](E& e, E* other) { return e.Contains(other); }>()
    .Method<"FindCommonAncestor", [](E& e, E* other) { return e.FindCommonAncestor(other); }>()
    .Method<"RemoveFromHierarchy", &E::RemoveFromHierarchy>()
    .Method<"BringToFront", &E::BringToFront>().Method<"SendToBack", &E::SendToBack>()
    .Method<"PlaceBehind", [](E& e, E* sibling) {
      // Both Place methods pass the sibling on by reference, so nil has to be caught before it is
      // dereferenced.
      if (!sibling) throw MissingArgument("sibling");
      e.PlaceBehind(*sibling);
    }>()
    .Method<"PlaceInFront", [](E& e, E* sibling) {
      if (!sibling) throw MissingArgument("sibling");
      e.PlaceInFront(*sibling);
    }>()
    .Method<"Sort", &Sort>()
    .Method<"Q", [](E& e, std::optional<std::string> name, std::optional<std::string> className) {
      return e.Q(name.value_or(""), className.value_or(""));
    }>()

    // Style, layout and places
    .Getter<"style", [](E& e) { return Ref<InlineStyle>(e.Share(), &e.Style()); }>()
    .Method<"AddStyleSheet", [](E& e, Ref<StyleSheet> sheet) {
      // Without a sheet there is nothing to add, and the call returns quietly; a missing child or
      // sibling is an error instead.
      if (sheet) e.AddStyleSheet(std::move(sheet));
    }>()
    .Method<"RemoveStyleSheet", [](E& e, Ref<StyleSheet> sheet) {
      if (sheet) e.RemoveStyleSheet(sheet);
    }>()
    .Method<"IsDisplayed", &E::IsDisplayed>().Method<"SetDisplay", &E::SetDisplay>()
    .Method<"GetResolvedStyleSize", [](E& e) { return Vector2{e.ResolvedStyle().Width(), e.ResolvedStyle().Height()}; }>()
    .Getter<"contentRect", &E::ContentRect>().Getter<"layout", &E::Layout>().Getter<"localBound", &E::LocalBound>()
    .Getter<"worldBound", &E::WorldBound>().Getter<"worldTransform", &E::WorldTransform>()
    .Getter<"scaledPixelsPerPoint", &E::ScaledPixelsPerPoint>()
    .Method<"LocalToWorld", [](E& e, Rect rect) { return e.LocalToWorld(rect); },
            [](E& e, Vector2 point) { return e.LocalToWorld(point); }>("__LocalToWorldRect")
    .Method<"WorldToLocal", [](E& e, Rect rect) { return e.WorldToLocal(rect); },
            [](E& e, Vector2 point) { return e.WorldToLocal(point); }>("__WorldToLocalRect")
    .Method<"ContainsPoint", &E::ContainsPoint>()
    .Method<"Overlaps", [](E& e, Rect rect) { return e.Overlaps(rect); }>()
    .Method<"MarkDirtyRepaint", &E::MarkDirtyRepaint>()

    // Events
    .Method<"RegisterCallback", [](E& e, TypeArgument type, LuaCallback::Function f, std::optional<TrickleDown> phase) {
      // If no phase is given, the callback is registered without trickling down. The result goes
      // back to the script, which can pass it to UnregisterCallback.
      return RegisterCallback(e, type, std::move(f), phase.value_or(TrickleDown::NoTrickleDown));
    }>()
    .Method<"RegisterPressCallback", [](E& e, LuaCallback::Function f, std::optional<UI::PressEffect> effect,
                                        std::optional<bool> sound, std::optional<bool> haptic) {
      // Each option has its own default: the Press effect, with sound, without haptics. A script
      // that passes nil, nil, true gets the effect, the sound and the haptics.
      return RegisterPressCallback(
          e, std::move(f), {effect.value_or(UI::PressEffect::Press), sound.value_or(true), haptic.value_or(false)});
    }>()
    .Method<"RegisterLongPressCallback", [](E& e, LuaCallback::Function f, std::optional<UI::PressEffect> effect,
                                            std::optional<bool> sound, std::optional<bool> haptic) {
      // Takes the same options with the same defaults as the short press, so the two have to be
      // changed together.
      return RegisterLongPressCallback(
          e, std::move(f), {effect.value_or(UI::PressEffect::Press), sound.value_or(true), haptic.value_or(false)});
    }>()
    .Method<"UnregisterCallback", [](E&, LuaCallback& callback) { callback.Dispose(); }>()
    .Method<"RegisterGesture", [](E& e, Ref<Gesture> gesture) {
      // Stops a nil gesture here, before it is moved into the registration.
      if (!gesture) throw NullUse();
      UI::RegisterGesture(e, std::move(gesture));
    }>()

    // Tweens, which begin when they are played
    .Method<"TweenOpacity", [](E& e, float to) { return TweenOpacity(e, to); },
            [](E& e, float from, float to) { return TweenOpacity(e, from, to); }>("__TweenOpacity")
    .Method<"TweenRotate", [](E& e, StyleRotate to) { return TweenRotate(e, to); },
            [](E& e, StyleRotate from, StyleRotate to) { return TweenRotate(e, from, to); },
            [](E& e, float to) { return TweenRotate(e, Degrees(to)); },
            [](E& e, float from, float to) { return TweenRotate(e, Degrees(from), Degrees(to)); }>(
        "__TweenRotate")
    .Method<"TweenScale", [](E& e, StyleScale to) { return TweenScale(e, to); },
            [](E& e, StyleScale from, StyleScale to) { return TweenScale(e, from, to); },
            [](E& e, Vector2 to) { return TweenScale(e, Scale(to)); },
            [](E& e, Vector2 from, Vector2 to) { return TweenScale(e, Scale(from), Scale(to)); },
            [](E& e, Vector3 to) { return TweenScale(e, Flat(to)); },
            [](E& e, Vector3 from, Vector3 to) { return TweenScale(e, Flat(from), Flat(to)); },
            [](E& e, float to) { return TweenScale(e, to); },
            [](E& e, float from, float to) { return TweenScale(e, from, to); }>("__TweenScale")
    .Method<"TweenTranslate", [](E& e, StyleTranslate to) { return TweenTranslate(e, to); },
            [](E& e, StyleTranslate from, StyleTranslate to) { return TweenTranslate(e, from, to); },
            [](E& e, Vector2 to) { return TweenTranslate(e, Vector3{to.x, to.y}); },
            [](E& e, Vector2 from, Vector2 to) {
              // The tween works on three numbers, so a Vector2 is widened: (10, 20) gives x 10 and
              // y 20, and z is left to Vector3.
              return TweenTranslate(e, Vector3{from.x, from.y}, Vector3{to.x, to.y});
            },
            [](E& e, Vector3 to) { return TweenTranslate(e, to); },
            [](E& e, Vector3 from, Vector3 to) { return TweenTranslate(e, from, to); }>("__TweenTranslate");

}  // namespace

}  // namespace Vaziza::Lua
