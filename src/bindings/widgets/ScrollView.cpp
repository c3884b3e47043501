/*
 * Binds the scroll view for scripts, with its constants, style names, state, callbacks and
 * movements. Two rates are shared by all scroll views, so a world's change to them is undone when
 * its part goes. Callbacks can be set but not read. Setters pass each function to WorldElements
 * together with its view before they install it, and the size listener is held by a part of the
 * world.
 */
#include "ui/lists/UIScrollView.h"

#include "bindings/widgets/Disposal.h"
#include "engine/MissingArgument.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"

namespace Vaziza::Lua {

namespace {

using Engine::VisualElement;
using UI::UIScrollView;
using Duration = std::optional<float>;

// How all scroll views of the program move. A world may change it while it is there.
template <float& rate>
struct Rate {
  static float Get() { return rate; }
  static void Set(float value) {
    // Comes before any change, so NaN or infinity leaves the rate as it was.
    if (!std::isfinite(value)) throw Error("a rate needs a finite number");
    struct Changed {};
    auto& world = ScriptWorld::Here();
    // Reads the rate when it is made and writes it back when it is destroyed. If the rate is 18
    // and a script sets 30 and then 40, the one part still holds 18 and restores that.
    struct Earlier {
      float value = rate;
      ~Earlier() { rate = value; }
    };
    // Must stand before the assignment, or the part would remember the new rate as the earlier
    // one.
    world.Part<Earlier>();
    rate = value;
  }
};
using Deceleration = Rate<UIScrollView::ScrollDecelerationRate>;
using Wheel = Rate<UIScrollView::ScrollWheelRate>;

// The return type only gives the property a type to read; the call always throws.
OrNil<bool> Refuse(UIScrollView&) { throw Error("functions can be set, but not read"); }
// Hands the function back so that a setter can keep and install it in one expression. An empty
// function passes through without being kept.
template <class F>
F Kept(UIScrollView& view, F function) {
  if (function) WorldElements::Here().Keep(view, function);
  return function;
}

struct SizeListeners {  // one function for each view
  // The address serves as a key only and doesn't keep the view alive.
  std::map<const UIScrollView*, Connection> connections;
};

const Bound scrollView = Bind<UIScrollView, VisualElement>("UIScrollView")
    .New<[] { return WorldElements::Here().Make<UIScrollView>(); }>()
    .Constant<"defaultScrollDecelerationRate", 0.998f>().Constant<"fastScrollDecelerationRate", 0.97f>()
    .Constant<"minInertiaVelocity", 50>()
#define CLASS(name, text) .StaticProperty<name, [] { return text; }>()
    CLASS("ussScrollView", "scroll-view") CLASS("ussScrollViewContent", "scroll-view__content-container")
    CLASS("ussScrollViewFadeEdges", "scroll-view--fade-edges") CLASS("ussScrollViewGradients", "scroll-view__gradients")
    CLASS("ussScrollViewGradientsBottom", "scroll-view__gradients-bottom")
    CLASS("ussScrollViewGradientsTop", "scroll-view__gradients-top")
    CLASS("ussScrollViewHorizontal", "scroll-view--horizontal") CLASS("ussScrollViewVertical", "scroll-view--vertical")
    CLASS("ussScrollViewViewport", "scroll-view__content-viewport")
#undef CLASS
    .StaticProperty<"isClamped", &UIScrollView::IsClamped>().StaticProperty<"isElastic", &UIScrollView::IsElastic>()
    .StaticProperty<"scrollDecelerationRate", &Deceleration::Get, &Deceleration::Set>()
    .StaticProperty<"scrollWheelRate", &Wheel::Get, &Wheel::Set>()

    .Getter<"contentSize", &UIScrollView::ContentSize>().Getter<"contentViewport", &UIScrollView::ContentViewport>()
    .Getter<"hasInertia", &UIScrollView::HasInertia>().Getter<"isAtEnd", &UIScrollView::IsAtEnd>()
    .Getter<"isScrolling", &UIScrollView::IsScrolling>().Getter<"scrollableSize", &UIScrollView::ScrollableSize>()
    .Getter<"viewportSize", &UIScrollView::ViewportSize>()
    .Field<"isDraggable", &UIScrollView::IsDraggable>().Field<"isInertiaEnabled", &UIScrollView::IsInertiaEnabled>()
    .Property<"isEnabled", &UIScrollView::IsEnabled, &UIScrollView::SetIsEnabled>()
    .Property<"value", &UIScrollView::Value, &UIScrollView::SetValue>()
    .Property<"isPanEndIntercepted", &Refuse, [](UIScrollView& view, Fn<bool()> ask) {
      // An empty function has to become nullptr here: wrapped in a std::function it would count as
      // set, and would be called.
      view.IsPanEndIntercepted = ask ? std::function<bool()>(Kept(view, std::move(ask))) : nullptr;
    }>()
    .Property<"onScrollEnd", &Refuse, [](UIScrollView& view, Fn<void()> end) {
      view.OnScrollEnd = end ? std::function<void()>(Kept(view, std::move(end))) : nullptr;
    }>()
    .Property<"onScrollableSizeChanged", &Refuse, [](UIScrollView& view, Fn<void(float)> changed) {
      // The first use for a view makes an empty entry. Later ones find the connection of the
      // function set before, which the assignment below replaces.
      auto& connection = ScriptWorld::Here().Part<SizeListeners>().connections[&view];
      // Setting nil puts an empty connection in place of the former one, so the view has at most
      // one listener from this property.
      connection = changed ? view.OnScrollableSizeChanged.Add(Kept(view, std::move(changed))) : Connection();
    }>()

    .Method<"AdjustScrollOffset", &UIScrollView::AdjustScrollOffset>()
    .Method<"AdjustScrollOffsetForNewContent", &UIScrollView::AdjustScrollOffsetForNewContent>()
    .Method<"CancelAnimation", &UIScrollView::CancelAnimation>().Method<"Dispose", &DisposeElement>()
    .Method<"OnScrollWheel", [](UIScrollView& view, Engine::WheelEvent& event) { view.OnScrollWheel(event); }>()
    .Method<"ScrollTo", [](UIScrollView& view, VisualElement* child) {
      // A script can pass nil for the child, so this is checked before the pointer is
      // dereferenced.
      if (!child) throw Engine::MissingArgument("child");
      view.ScrollTo(*child);
    }>()
    .Method<"ScrollToElement", [](UIScrollView& view, VisualElement& element, Duration seconds) {
      // Without a duration the scroll takes 0 seconds; the other movements do the same.
      view.ScrollToElement(element, seconds.value_or(0));
    }>()
    .Method<"ScrollToBeginning", [](UIScrollView& view, Duration seconds) {
      view.ScrollToBeginning(seconds.value_or(0));
    }>()
    .Method<"ScrollToEnd", [](UIScrollView& view, Duration seconds) { view.ScrollToEnd(seconds.value_or(0)); }>()
    .Method<"ScrollToOffset", [](UIScrollView& view, float offset, Duration seconds, std::optional<bool> tellsEnd) {
      // ScrollToOffset(120) from a script becomes ScrollToOffset(120, 0, true): the last argument
      // has to be an explicit false to turn it off.
      view.ScrollToOffset(offset, seconds.value_or(0), tellsEnd.value_or(true));
    }>()
    .Method<"SetValueWithoutNotify", &UIScrollView::SetValueWithoutNotify>();

}  // namespace

}  // namespace Vaziza::Lua
