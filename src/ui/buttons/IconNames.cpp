/*
 * Finds a tooltip name for buttons that show only an icon. While the program starts, NameOf is
 * installed as the hook of Engine::PanelTooltip. It turns away large buttons and those with text,
 * then looks for a displayed icon among the button's children and translates its style class
 * through the Meanings table. An empty result means that there is no name to show.
 */
#include "engine/ui/PanelTooltip.h"
#include "l10n/strings/ui/buttons.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::UI {

namespace {

using Engine::VisualElement;

struct Meaning {
  std::string_view icon;
  LocalizedString name;
};
// Searched from the top, so an icon that has two of these classes gets the name of the upper one.
// Names may repeat: icon-menu and icon-more both give Strings::more.
constexpr Meaning Meanings[] = {
    {"icon-account-bound", Strings::account_bound},
    {"icon-add", Strings::add},
    {"icon-animals-nature", Strings::pets},
    {"icon-back", Strings::back},
    {"icon-background", Strings::background},
    {"icon-bookmark-unfilled", Strings::save},
    {"icon-bricks", Strings::walls},
    {"icon-call", Strings::call},
    {"icon-call-end", Strings::leave_call},
    {"icon-camera", Strings::photo},
    {"icon-change", Strings::change},
    {"icon-clock", Strings::history},
    {"icon-close", Strings::close},
    {"icon-closet", Strings::edit_avatar},
    {"icon-delete", Strings::delete_},
    {"icon-edit", Strings::edit},
    {"icon-emotes", Strings::emotes},
    {"icon-filter", Strings::filter},
    {"icon-floor", Strings::floors},
    {"icon-gift", Strings::gifts},
    {"icon-height", Strings::height},
    {"icon-hint-new", Strings::interactive},
    {"icon-inbox", Strings::inbox},
    {"icon-info", Strings::info},
    {"icon-inventory-furniture", Strings::furniture},
    {"icon-layers", Strings::layers},
    {"icon-leave", Strings::leave},
    {"icon-live-broadcast", Strings::go_live},
    {"icon-marketplace", Strings::shop},
    {"icon-menu", Strings::more},
    {"icon-message", Strings::messages},
    {"icon-more", Strings::more},
    {"icon-ootd", Strings::outfit_of_the_day},
    {"icon-outfit-sets", Strings::all},
    {"icon-redo", Strings::redo},
    {"icon-remove", Strings::remove},
    {"icon-report", Strings::report},
    {"icon-right-arrow", Strings::next},
    {"icon-rotate", Strings::rotate},
    {"icon-search", Strings::search},
    {"icon-share", Strings::share},
    {"icon-sound", Strings::sound},
    {"icon-sound-settings", Strings::sound_settings},
    {"icon-star-unfilled", Strings::favorites},
    {"icon-tab-bar-home", Strings::home},
    {"icon-tab-feed", Strings::feed},
    {"icon-travel-places", Strings::travel},
    {"icon-undo", Strings::undo},
    {"icon-voice", Strings::voice},
};

// Goes through the physical children, so it also sees what an element keeps outside its content
// container. Text counts even if it is not displayed.
bool HasWords(const VisualElement& element) {
  const auto* text = dynamic_cast<const Engine::TextElement*>(&element);
  return (text && !text->Text().empty()) ||
         std::ranges::any_of(element.PhysicalChildren(), [](auto& child) { return HasWords(*child); });
}

// Of a button without words, for whoever rests the mouse on it.
std::string NameOf(const VisualElement& button) {
  constexpr float largest = 80;
  // 80 by 80 still passes, 81 by 40 does not. HasWords comes last because it walks the whole
  // subtree.
  if (button.Layout().width > largest || button.Layout().height > largest || HasWords(button)) return {};
  for (auto& child : button.PhysicalChildren()) {
    // A hidden icon is skipped, so a button that switches between two icons is named after the one
    // on show.
    if (!child->ClassListContains("icon") || !child->IsDisplayed()) continue;
    // Has to come before the table, which would answer Strings::close for this icon.
    const bool endsLine = button.ClassListContains("user-cell__remove") && child->ClassListContains("icon-close");
    if (endsLine) return FixDirection(Strings::remove, nullptr);  // somebody goes, and no page closes
    for (auto& [icon, name] : Meanings) {
      if (child->ClassListContains(icon)) return FixDirection(name, nullptr);
    }
  }
  return {};
}

// The comma expression sets the hook and yields true. The variable is there only so that its
// initializer runs.
[[maybe_unused]] const bool s_isKnown = (Engine::PanelTooltip::NameOf = NameOf, true);

}  // namespace

}  // namespace Vaziza::UI
