/*
 * Prepares texts for elements that draw letters in the order they get them. FixDirection turns a
 * text and can tell the element its direction, ShowText uses it to keep the written and the drawn
 * text apart, and FixAlignment swaps alignment by classes.
 */
#include "ui/texts/TextDirection.h"

#include "engine/ui/TextElement.h"
#include "l10n/LocalizationManager.h"
#include "l10n/RightToLeft.h"

namespace Vaziza::UI {

using Localization::RightToLeft;

// Without an element only the text is turned.
std::string FixDirection(std::string text, Engine::TextElement* element) {
  if (text.empty() || !Localization::LocalizationManager::IsLoaded()) return text;
  if (element) {
    const bool isRightToLeft = RightToLeft::IsRightToLeft(text);
    using Engine::LanguageDirection;
    element->SetDirection(isRightToLeft ? LanguageDirection::RightToLeft : LanguageDirection::LeftToRight);
    using Engine::TextOverflowPosition;
    element->Style().SetTextOverflowPosition(isRightToLeft ? TextOverflowPosition::Start : TextOverflowPosition::End);
  }
  return RightToLeft::Fix(std::move(text));
}

void ShowText(Engine::TextElement& element, std::string text) {
  // An element that showed a turned text before must have its direction set again, even if the new
  // text needs no turning.
  const bool wasTurned = element.RenderedText() != element.Text();
  // A trial without the element: one that has only had unturned texts keeps its own settings.
  auto shown = FixDirection(text, nullptr);
  if (wasTurned || shown != text) shown = FixDirection(text, &element);
  element.SetRenderedText(shown == text ? std::nullopt : std::optional(std::move(shown)));
  element.SetText(std::move(text));
}

void FixAlignment(Engine::TextElement& element) {
  if (!RightToLeft::IsEnabled()) return;
  using Engine::TextAnchor;
  constexpr std::pair<TextAnchor, std::string_view> classes[] = {{TextAnchor::UpperLeft, "text-upper-start"},
                                                                 {TextAnchor::MiddleLeft, "text-middle-start"},
                                                                 {TextAnchor::LowerLeft, "text-lower-start"}};
  for (auto& [anchor, name] : classes) element.RemoveFromClassList(name);
  const auto resolved = element.ResolvedStyle().Text().align;
  // At most one class is left, the one that matches the resolved alignment; centred texts get
  // none.
  for (auto& [anchor, name] : classes) element.EnableInClassList(name, anchor == resolved);
}

}  // namespace Vaziza::UI
