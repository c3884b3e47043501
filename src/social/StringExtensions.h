#pragma once
#include "social/UserNameBadge.h"

// Texts for labels: with the tags that they understand, and as people write.
namespace Vaziza {

enum class TextGradient { MythicalGradient, MythicalGradientLightMode };
ENUM_NAMES(TextGradient, MythicalGradient, MythicalGradientLightMode)

std::string Boldened(std::string_view text);
std::string Italicized(std::string_view text);
std::string Sized(std::string_view text, int fontSize);
std::string WithLineHeight(std::string_view text, int lineHeight);  // of all that follows in the label
std::string Colored(std::string_view text, Color color);
std::string Link(std::string_view text, std::optional<std::string_view> id = std::nullopt);  // none: the text itself
std::string WithGradient(std::string_view text, TextGradient gradient);
std::string WithAlpha(std::string_view text, float alpha);
std::string Rotated(std::string_view text, int degrees);
std::string WithNoBreak(std::string_view text);
std::string WithBadge(std::string_view name, UserNameBadge badge, bool colorName = false);
std::string WithVerboseBadge(std::string_view name, UserNameBadge badge);

// What somebody says in a room, as it may stand over all heads: a few lines, and no badge but the speaker's own.
std::string ToSpokenText(std::string_view text);
std::string WithFewLines(std::string_view text);

std::string WithCollapsedWhitespace(std::string_view text);
std::string OnlyAlphaNumeric(std::string_view text);      // of ASCII
std::string ToTitleCase(std::string_view text);           // "The Lord Of the Rings"
std::string EachWordCapitalized(std::string_view text);   // "The Lord Of The Rings"; words in capitals stay
std::string ToHashtag(std::string_view text);  // "Café racer jacket": "CafeRacerJacket"; empty if nothing is left
int TextElementsLength(std::string_view text);            // what a reader counts as characters

}  // namespace Vaziza
