/*
 * Helpers for elements, the largest part of which turns gestures into callbacks. An element that
 * is bound or registered gets one PressBinding, stored as a user property, with a single
 * recognizer that its callbacks share. BindPress() and the Register functions all end in
 * PressBinding::Add(), which keeps how to add the gestures next to the callback's Connection.
 * BindPress() first removes what an earlier BindPress() added and has the rest put its gestures
 * back. The other helpers work on classes, style sheets, borders, geometry, visibility and text,
 * and keep no state of their own.
 */
#include "ui/VisualElementExtensions.h"

#include "core/CrashManager.h"
#include "core/tween/TweenStyle.h"
#include "device/audio/PlaySound.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "engine/EngineLog.h"
#include "engine/ui/PointerShapes.h"
#include "engine/ui/StyleSheet.h"
#include "ui/CanBePressed.h"
#include "ui/PressFeedback.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

using Engine::StyleProperty;
using Engine::VisualElement;

namespace {

constexpr std::string_view PressKey = "press";

// What BindPress and its like keep with an element.
struct PressBinding {
  using AddGestures = std::function<void(GestureRecognizer&)>;
  // One registration. The function is kept, not just run, because Unbind() empties the recognizer
  // and must be able to add these gestures again.
  struct Entry {
    AddGestures addGestures;
    Connection callback;
    bool isBound;  // by BindPress
  };

  ~PressBinding() { recognizer->Detach(); }
  void Add(AddGestures addGestures, Connection callback = {}) {
    addGestures(*recognizer);
    entries.push_back({std::move(addGestures), std::move(callback), isBinding});
  }
  // The gestures of those that stay are still needed.
  void Unbind(VisualElement& element) {
    recognizer->Detach();
    recognizer->Clear();
    // Erasing an entry closes its Connection, which ends the callback. Entries from the Register
    // functions survive.
    std::erase_if(entries, [](auto& entry) { return entry.isBound; });
    Engine::SetPointerShape(element, Engine::PointerShape::Arrow);
    for (auto& entry : entries) entry.addGestures(*recognizer);
    recognizer->AttachTo(element);
  }

  const Ref<GestureRecognizer> recognizer = std::make_shared<GestureRecognizer>();
  std::vector<Entry> entries;
  Connection rightButton;
  // True only while BindPress() runs, so that Add() can mark the entries made on its behalf, even
  // those that come by way of RegisterPressCallback().
  bool isBinding = false;
};

Ref<PressBinding> FindBinding(const VisualElement& element) {
  auto* found = element.GetUserProperty(PressKey);
  // The cast throws if something of another type is stored under this key, so the key must stay
  // reserved for bindings.
  return found ? std::any_cast<Ref<PressBinding>>(*found) : nullptr;
}

// A mouse has a button for what fingers do by a long press.
Connection AnswerRightButton(VisualElement& element, const GestureRecognizer& recognizer) {
  return element.RegisterCallback<Engine::PointerDownEvent>([&](Engine::PointerDownEvent& down) {
    constexpr int RightButton = 1;
    // Looked up at the time of the click, so long presses added later count too. Without one the
    // event goes on to the ancestors.
    if (down.button != RightButton || !recognizer.HasGesture<LongPressGesture>()) return;
    down.StopPropagation();
    // Sent as if a finger had held on to the end, so the callbacks for long presses need no case
    // for the mouse.
    const auto press = LongPressEndedEvent::GetPooled();
    press->Position = {down.position.x, down.position.y};
    press->Progress = 1;
    element.SendEvent(*press);
  });
}

Ref<PressBinding> GetBinding(VisualElement& element) {
  auto binding = FindBinding(element);
  if (!binding) {
    binding = std::make_shared<PressBinding>();
    element.SetUserProperty(PressKey, binding);
    binding->recognizer->AttachTo(element);
    binding->rightButton = AnswerRightButton(element, *binding->recognizer);
  }
  return binding;
}

void LogPress(const VisualElement& element, bool isLong) {
  std::string text(element.Class().Name());
  // For elements with a mark the report gets the class name alone, neither name nor index.
  if (!element.Mark()) {  // a world's scripts name theirs as they like: that is not for reports
    if (!element.Name().empty()) text += " " + element.Name();
    else if (auto* parent = element.Parent()) text += fmt::format(" index={}", parent->IndexOf(&element));
  }
  if (isLong) text += " long=true";
  Engine::LogInfo("UIPress: " + text);
  CrashManager::SetMetaData("last_pressed_element", text);
}

// One gesture tells all callbacks of the element.
template <class G, class... A>
void AddOnce(GestureRecognizer& recognizer, A... arguments) {
  // The first one wins: if a long press gesture is there already, a later call with another
  // duration changes nothing and shares the existing one.
  if (!recognizer.HasGesture<G>()) recognizer.Add(std::make_shared<G>(arguments...));
}

void AddPressEffect(GestureRecognizer& recognizer, PressEffect effect) {
  if (effect == PressEffect::Press) AddOnce<AnimatedPressAndReleaseGesture>(recognizer);
  if (effect == PressEffect::Highlight) AddOnce<AnimatedHighlightGesture>(recognizer);
}

void AddPress(VisualElement& element, std::function<void()> action, const PressOptions& options) {
  // The hand is more than a cursor: CanBePressed() reads it. A press without effect, such as one
  // that only blocks touches, leaves the shape as it is.
  if (options.effect != PressEffect::NONE) Engine::SetPointerShape(element, Engine::PointerShape::Hand);
  RegisterPressCallback(
      element,
      [action = std::move(action), sound = options.sound, haptic = options.haptic](PressEvent&) {
        if (sound) PlaySound(Sounds::ButtonClick());
        if (haptic) PlaySound(Sounds::HapticsLight());
        action();
      },
      options.effect);
}

std::string RarityClass(fbs::item::ItemRarity rarity) {
  return "rarity-" + ToLowerAscii(fbs::item::EnumNameItemRarity(rarity));
}

}  // namespace

void BindPress(VisualElement& element, std::function<void()> onPress, PressOptions options) {
  // Comes before the check for actions, so that a call without any still clears the old binding.
  // FindBinding() creates none where there was none.
  if (const auto binding = FindBinding(element)) binding->Unbind(element);
  if (!onPress && !options.onLongPress) return;
  const auto binding = GetBinding(element);
  binding->isBinding = true;
  // Resets the flag on each way out, the early return below included. Otherwise later
  // registrations would count as bound and vanish with the next BindPress().
  const Connection end([&] { binding->isBinding = false; });
  if (onPress) AddPress(element, std::move(onPress), options);
  if (!options.onLongPress) return;
  // With the default of 0.3 the right button stays a shortcut; with 1.5 it goes, since a click
  // would skip the wait.
  if (options.longPressDuration > PressOptions().longPressDuration) binding->rightButton.Close();  // the time is what confirms
  binding->Add(
      [options](GestureRecognizer& recognizer) {
        // Needed for elements that have only a long press, where AddPress() didn't run. After
        // AddPress() it adds nothing new.
        AddPressEffect(recognizer, options.effect);
        AddOnce<LongPressGesture>(recognizer, options.longPressDuration, options.longPressCancelThreshold);
      },
      element.RegisterCallback<LongPressEndedEvent>(
          [&element, action = options.onLongPress, sound = options.sound](LongPressEndedEvent& event) {
            if (event.Cancelled) return;
            LogPress(element, true);
            if (sound) PlaySound(Sounds::LongPressComplete());
            action();
          }));
}

bool CanBePressed(const VisualElement& element) {
  if (element.Picking() == Engine::PickingMode::Ignore) return false;
  const auto binding = FindBinding(element);
  // The gesture alone isn't enough, as elements that merely catch touches have it too. The hand
  // tells them apart.
  return binding && binding->recognizer->HasGesture<PressGesture>() &&
         Engine::PointerShapeOf(element) == Engine::PointerShape::Hand;
}

void RegisterPressCallback(VisualElement& element, std::function<void()> action, PressOptions options) {
  AddPress(element, std::move(action), options);
}

void RegisterPressCallback(VisualElement& element, std::function<void(PressEvent&)> callback, PressEffect effect) {
  GetBinding(element)->Add(
      [effect](GestureRecognizer& recognizer) {
        AddPressEffect(recognizer, effect);
        AddOnce<PressGesture>(recognizer);
      },
      element.RegisterCallback<PressEvent>([&element, callback = std::move(callback)](PressEvent& event) {
        LogPress(element, false);
        callback(event);
      }));
}

void RegisterLongPressCallback(VisualElement& element, std::function<void(LongPressEndedEvent&)> callback,
                               PressEffect effect) {
  GetBinding(element)->Add(
      [effect](GestureRecognizer& recognizer) {
        AddPressEffect(recognizer, effect);
        // No duration is passed, so the gesture's own defaults apply, unless the element has a
        // long press gesture already.
        AddOnce<LongPressGesture>(recognizer);
      },
      element.RegisterCallback<LongPressEndedEvent>(
          [&element, callback = std::move(callback)](LongPressEndedEvent& event) {
            LogPress(element, true);
            callback(event);
          }));
}

void RegisterGesture(VisualElement& element, Ref<Gesture> gesture) {
  // Has no callback, and no check for a gesture of the same kind. Unbind() puts the same object
  // back.
  GetBinding(element)->Add([gesture = std::move(gesture)](GestureRecognizer& recognizer) { recognizer.Add(gesture); });
}

void SetRarityClass(VisualElement& element, fbs::item::ItemRarity rarity) {
  RemoveRarityClasses(element);
  element.AddToClassList(RarityClass(rarity));
}

void RemoveRarityClasses(VisualElement& element) {
  for (auto rarity : fbs::item::EnumValuesItemRarity()) element.RemoveFromClassList(RarityClass(rarity));
}

void SetEnumClass(VisualElement& element, std::string_view enumeration, std::span<const std::string_view> names,
                  std::string_view name) {
  for (auto& other : names) element.RemoveFromClassList(fmt::format("{}-{}", enumeration, other));
  element.AddToClassList(fmt::format("{}-{}", enumeration, name));
}

void InheritStyleSheets(VisualElement& element, const VisualElement& from) {
  auto* source = &from;
  while (source && source->StyleSheets().empty()) source = source->PhysicalParent();
  if (!source) return;
  const auto sheets = source->StyleSheets();
  // Walks a copy, because `element` may itself be the source, and adding to it would change the
  // list under the loop.
  for (auto& sheet : std::vector(sheets.begin(), sheets.end())) element.AddStyleSheet(sheet);
}

void SetBorderWidth(Engine::InlineStyle& style, float width) {
  style.SetBorderTopWidth(width);
  style.SetBorderRightWidth(width);
  style.SetBorderBottomWidth(width);
  style.SetBorderLeftWidth(width);
}

void SetBorderColors(Engine::InlineStyle& style, const Color& color) {
  style.SetBorderTopColor(color);
  style.SetBorderRightColor(color);
  style.SetBorderBottomColor(color);
  style.SetBorderLeftColor(color);
}

Tween AnimateBorderWidth(VisualElement& element, float width, float duration) {
  return Tween::Group(StyleOf(element))
      .Element(TweenStyle<StyleProperty::BorderLeftWidth>(element, width).Duration(duration))
      .Element(TweenStyle<StyleProperty::BorderRightWidth>(element, width).Duration(duration))
      .Element(TweenStyle<StyleProperty::BorderTopWidth>(element, width).Duration(duration))
      .Element(TweenStyle<StyleProperty::BorderBottomWidth>(element, width).Duration(duration));
}

Vector2 GetSizeWithMargins(const Engine::ResolvedStyle& style) {
  // Sizes are NaN before layout, and one NaN would spoil the sum. A width of 100 with margins of 8
  // and NaN gives 108.
  auto known = [](float value) { return std::isnan(value) ? 0 : value; };
  const auto margin = style.Margin();
  return {known(style.Width()) + known(margin.left) + known(margin.right),
          known(style.Height()) + known(margin.top) + known(margin.bottom)};
}

Vector2 GetAnchoredPosition(const VisualElement& target, const VisualElement* relativeTo, Vector2 normalizedOffset) {
  const auto style = target.ResolvedStyle();
  const Vector2 origin = relativeTo ? relativeTo->LocalToWorld(Vector2()) : Vector2();
  const Vector2 offset{normalizedOffset.x * style.Width(), normalizedOffset.y * style.Height()};
  // A target at (100, 50) of size 200 x 40 with offset (0.5, 1) gives (200, 90), or (180, 80)
  // relative to an element at (20, 10).
  return target.LocalToWorld(Vector2()) + offset - origin;
}

Ref<VisualElement> GetFirstInHierarchy(VisualElement& element, const std::function<bool(VisualElement&)>& predicate) {
  if (predicate(element)) return element.Share();
  for (auto& child : element.Children()) {
    if (auto found = GetFirstInHierarchy(*child, predicate)) return found;
  }
  return nullptr;
}

bool IntersectsWith(const VisualElement& element, const Rect& rect, float threshold) {
  const Rect bound = element.WorldBound();
  const float width = std::min(bound.x + bound.width, rect.x + rect.width) - std::max(bound.x, rect.x);
  const float height = std::min(bound.y + bound.height, rect.y + rect.height) - std::max(bound.y, rect.y);
  // Both sides are cut off at 0 first, as two negative ones would multiply to a positive area.
  // With 50 x 50 of a 100 x 50 element inside, 2500 of 5000 passes a threshold of 0.5 but not 1.
  // An element without area always passes for thresholds that are finite.
  return std::max(width, 0.0f) * std::max(height, 0.0f) >= bound.width * bound.height * threshold;
}

bool IsVisibleToUser(const VisualElement& element, float threshold) {
  if (!element.IsHierarchyDisplayed()) return false;
  auto* list = element.GetFirstAncestor<UICollection>();
  // Only the nearest list is checked. Outside of lists, being displayed is enough.
  return !list || IntersectsWith(element, list->ScrollView()->WorldBound(), threshold);
}

void ScrollToBeginning(VisualElement& view, bool animated) {
  view.ForEachInHierarchy([&](VisualElement& element) {
    auto* collection = dynamic_cast<UICollection*>(&element);  // whose scroll view is none of its children
    auto* list = collection ? collection->ScrollView().get() : dynamic_cast<UIScrollView*>(&element);
    // Horizontal lists keep their position, even inside a vertical one.
    if (!list || list->Mode() != ScrollViewMode::Vertical) return;
    if (list->IsDisplayed() && list->IsHierarchyDisplayed()) list->ScrollToBeginning(animated ? 0.5f : 0);
  });
}

// The null character counts as well, so RemoveLineBreaks() drops it too. Nothing is put in place
// of a break: "a\r\nb" becomes "ab".
bool IsLineBreak(char c) { return c == '\n' || c == '\r' || c == '\0'; }

bool ContainsLineBreak(std::string_view text) { return std::ranges::any_of(text, IsLineBreak); }

std::string RemoveLineBreaks(std::string_view text) {
  std::string result(text);
  std::erase_if(result, IsLineBreak);
  return result;
}

std::string Sanitized(std::string_view text) {
  std::string result(text);
  // Only the backslash goes, not what it escapes: a typed backslash and n leave the n.
  std::erase(result, '\\');
  return result;
}

}  // namespace Vaziza::UI
