#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza::UI {

class ITextCommandView;

// What can be written after a slash, in any text: "look at this /item red hat".
struct TextCommand {
  std::string_view Name;                        // "item"
  LocalizedString Subtitle, Description;        // what it does, shorter and longer
  Ref<ITextCommandView> (*MakeView)();          // helps with what follows the name

  std::string SlashName() const { return fmt::format("/{}", Name); }
  static const std::vector<TextCommand>& All();
};

// The command at the end of a text.
struct TextCommandInput {
  std::string Name, Arguments;  // as far as they are written
  bool IsComplete = false;      // a blank follows the name
  size_t Position = 0;          // of the slash

  static std::optional<TextCommandInput> Read(std::string_view text);
  const TextCommand* Command() const;         // none if there is none of that name
  std::vector<const TextCommand*> Matches() const;  // whose names begin like that
};

}  // namespace Vaziza::UI
