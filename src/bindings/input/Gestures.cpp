/*
 * Gives scripts the gesture types and lets them make drag gestures, with or without an element
 * that has a say in the start. The thresholds for taps are read and written in the current script
 * world. Tap, press and long press gestures have no constructor here.
 */
#include "device/gestures/Gestures.h"

#include "device/gestures/DragGesture.h"
#include "scripting/Binding.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::Lua {

namespace {

// Used by both constructors when the script gives no distance.
constexpr float DefaultDistance = 5;

Ref<DragGesture> Drag(std::optional<float> distance) {
  return std::make_shared<DragGesture>(distance.value_or(DefaultDistance));
}
// For an element that decides itself when it is dragged, such as a scroll view. Any other has no say, and once it has
// gone the distance decides.
struct HelpedDrag final : IDragGestureHelper {
  // The gesture gets a reference to this object as its helper, so the object must stay where it is
  // and live as long as the gesture.
  HelpedDrag(const Ref<Engine::VisualElement>& element, float distance) : element(element), gesture(*this, distance) {}
  bool CanStartTrackingGesture(DragGesture& drag, Vector2 position) override {
    const auto there = element.lock();
    // The cast gives null both for an element that has gone and for one that isn't a helper, so
    // both go by the distance. The lock keeps the element alive during the call.
    auto* helper = dynamic_cast<IDragGestureHelper*>(there.get());
    return helper ? helper->CanStartTrackingGesture(drag, position) : drag.HasReachedMinDistance(position);
  }
  const Weak<Engine::VisualElement> element;
  DragGesture gesture;
};
Ref<DragGesture> DragOf(Ref<Engine::VisualElement> element, std::optional<float> distance) {
  auto helped = std::make_shared<HelpedDrag>(element, distance.value_or(DefaultDistance));
  // Shares ownership of the whole HelpedDrag but points at the gesture inside it. The helper
  // therefore lives as long as anyone holds the gesture.
  return {helped, &helped->gesture};
}

// The template argument is a pointer to a member, so one pair of functions serves both thresholds.
template <auto field>
float GetTap() { return ScriptWorld::Here().Taps.get()->*field; }
template <auto field>
void SetTap(float value) { ScriptWorld::Here().Taps.get()->*field = value; }

const Bound pressEffect = BindEnum<UI::PressEffect>("PressEffect");

const Bound gesture = Bind<Gesture>("Gesture").Getter<"target", &Gesture::Target>();

// Of the taps that go to this world.
const Bound tapGesture = Bind<TapGesture, Gesture>("TapGesture")
    .StaticProperty<"cancelThreshold", &GetTap<&TapThresholds::distance>, &SetTap<&TapThresholds::distance>>()
    .StaticProperty<"durationThreshold", &GetTap<&TapThresholds::duration>, &SetTap<&TapThresholds::duration>>()
    .Text<[](TapGesture&) { return "Vaziza.TapGesture"; }>();

const Bound pressGesture = Bind<PressGesture, Gesture>("PressGesture")
    .Text<[](PressGesture&) { return "Vaziza.PressGesture"; }>();

const Bound longPressGesture = Bind<LongPressGesture, Gesture>("LongPressGesture")
    .Constant<"defaultCancelThreshold", LongPressGesture::DefaultCancelThreshold>()
    .Constant<"defaultDurationThreshold", LongPressGesture::DefaultDurationThreshold>()
    .Text<[](LongPressGesture&) { return "Vaziza.LongPressGesture"; }>();

// Horizontal, Vertical and Custom return the drag through the comma operator, so that calls can be
// chained.
const Bound dragGesture = Bind<DragGesture, Gesture>("DragGesture")
    .New<&DragOf, &Drag>()
    .Method<"Horizontal", [](Ref<DragGesture> drag) { return drag->Horizontal(), drag; }>()
    .Method<"Vertical", [](Ref<DragGesture> drag) { return drag->Vertical(), drag; }>()
    .Method<"Custom", [](Ref<DragGesture> drag, Vector2 limit, bool isBidirectional, float degrees) {
      return drag->Custom(limit, isBidirectional, degrees), drag;
    }>()
    .Method<"HasReachedMinDistance", &DragGesture::HasReachedMinDistance>()
    .Method<"HasReachedDuration", &DragGesture::HasReachedDuration>()
    .Text<[](DragGesture&) { return "Vaziza.UI.DragGesture"; }>();

}  // namespace

}  // namespace Vaziza::Lua
