#pragma once
#include "base/EnumNames.h"
#include "engine/ui/VisualElement.h"

// What views do with elements of any kind.
namespace Vaziza {

class Gesture;
class Tween;
struct LongPressEndedEvent;
struct PressEvent;

namespace UI {

enum class PressEffect : int32_t {
  NONE,
  Press,      // the element shrinks under the finger and springs back
  Highlight,  // it gets lighter
};
ENUM_NAMES(PressEffect, NONE, Press, Highlight)

struct PressOptions {
  std::function<void()> onLongPress = {};
  PressEffect effect = PressEffect::Press;
  bool sound = true;
  bool haptic = false;
  float longPressDuration = 0.3f;        // seconds
  float longPressCancelThreshold = 5;  // units that the finger may move
};

// What a press on the element does. Each call takes the place of the one before, so that cells may bind again for each
// item; without an action nothing is left. An action that does nothing keeps touches from what lies behind.
//
//   BindPress(*_likeButton, [this] { Like(); });
//   BindPress(*_row, [this] { Open(); }, {.onLongPress = [this] { ShowMenu(); }, .effect = PressEffect::Highlight});
void BindPress(Engine::VisualElement& element, std::function<void()> onPress, PressOptions options = {});

// These add to what is there, and stay. Long presses that were cancelled arrive too.
void RegisterPressCallback(Engine::VisualElement& element, std::function<void()> action, PressOptions options = {});
void RegisterPressCallback(Engine::VisualElement& element, std::function<void(PressEvent&)> callback,
                           PressEffect effect = PressEffect::Press);
void RegisterLongPressCallback(Engine::VisualElement& element, std::function<void(LongPressEndedEvent&)> callback,
                               PressEffect effect = PressEffect::Press);
void RegisterGesture(Engine::VisualElement& element, Ref<Gesture> gesture);

// "rarity-epic", one at a time
void SetRarityClass(Engine::VisualElement& element, fbs::item::ItemRarity rarity);
void RemoveRarityClasses(Engine::VisualElement& element);

// The class of an enumeration's value, "PressEffect-Highlight", in place of that of any other value.
void SetEnumClass(Engine::VisualElement& element, std::string_view enumeration, std::span<const std::string_view> names,
                  std::string_view name);
template <NamedEnum E>
void SetEnumClass(Engine::VisualElement& element, std::string_view enumeration, E value) {
  constexpr auto named = NamesOf(E());
  std::array<std::string_view, named.size()> names;
  std::ranges::transform(named, names.begin(), [](auto& pair) { return pair.first; });
  const std::string name(NameOf(value));
  SetEnumClass(element, enumeration, names, name.empty() ? fmt::to_string(static_cast<int64_t>(value)) : name);
}

// For what is shown elsewhere on the panel, but belongs to `from`: it gets the sheets of the nearest ancestor with any.
void InheritStyleSheets(Engine::VisualElement& element, const Engine::VisualElement& from);

void SetBorderWidth(Engine::InlineStyle& style, float width);
void SetBorderColors(Engine::InlineStyle& style, const Color& color);
Tween AnimateBorderWidth(Engine::VisualElement& element, float width, float duration);  // to be played
Vector2 GetSizeWithMargins(const Engine::ResolvedStyle& style);  // what is not known yet counts as 0

// A point of the target, (0, 0) at its top left and (1, 1) at its bottom right: on the panel, or from the top left of
// another element.
Vector2 GetAnchoredPosition(const Engine::VisualElement& target, const Engine::VisualElement* relativeTo,
                            Vector2 normalizedOffset);
// This element first, then its descendants in their order; none if there is none.
Ref<Engine::VisualElement> GetFirstInHierarchy(Engine::VisualElement& element,
                                               const std::function<bool(Engine::VisualElement&)>& predicate);

// At least that part of the element's area lies in the rectangle, which is on the panel.
bool IntersectsWith(const Engine::VisualElement& element, const Rect& rect, float threshold = 1);
// The same for the list that the element is in, if any. What popups hide still counts as visible.
bool IsVisibleToUser(const Engine::VisualElement& element, float threshold = 1);

// Lists in the view go back to their start, but only those that are showing.
void ScrollToBeginning(Engine::VisualElement& view, bool animated = true);

// --- Text input

bool IsLineBreak(char c);
bool ContainsLineBreak(std::string_view text);
std::string RemoveLineBreaks(std::string_view text);
std::string Sanitized(std::string_view text);  // without backslashes

}  // namespace UI

}  // namespace Vaziza
