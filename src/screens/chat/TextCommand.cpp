/*
 * Finds a slash command at the end of a text and looks it up in a fixed table. Read splits the
 * text into name and arguments; then Command wants the exact name, while Matches takes it as a
 * beginning, for a name still being written.
 */
#include "screens/chat/TextCommand.h"

#include "l10n/strings/screens/chat.h"
#include "screens/chat/UIItemCommandAutocomplete.h"

namespace Vaziza::UI {

const std::vector<TextCommand>& TextCommand::All() {
  // Made on the first call and constant from then on, so pointers to its elements stay valid.
  static const std::vector<TextCommand> commands = {
      {.Name = "item",
       .Subtitle = Strings::mention_item_by_name,
       .Description = Strings::mention_item_by_name_creates_link,
       .MakeView = []() -> Ref<ITextCommandView> { return UIView::Instantiate<UIItemCommandAutocomplete>(); }}};
  return commands;
}

// "look at this /item red hat" gives Name "item", Arguments "red hat", Position 13 and IsComplete;
// "/item" alone isn't complete.
std::optional<TextCommandInput> TextCommandInput::Read(std::string_view text) {
  auto isBlank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
  auto isPartOfWord = [](char c) {
    // Bytes from 0x80 up belong to longer UTF-8 characters and count as letters.
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' ||
           static_cast<uint8_t>(c) >= 0x80;
  };
  const size_t slash = text.rfind('/');
  // Only the last slash counts, and it must begin the text or follow a blank: "and/or" is no
  // command.
  if (slash == text.npos || (slash > 0 && !isBlank(text[slash - 1]))) return std::nullopt;
  const auto rest = text.substr(slash + 1);
  const auto nameEnd = std::ranges::find_if_not(rest, isPartOfWord);
  const auto arguments = std::find_if_not(nameEnd, rest.end(), isBlank);
  if (std::find(arguments, rest.end(), '\n') != rest.end()) return std::nullopt;
  return TextCommandInput{.Name = {rest.begin(), nameEnd}, .Arguments = {arguments, rest.end()},
                          .IsComplete = arguments != nameEnd, .Position = slash};
}

const TextCommand* TextCommandInput::Command() const {
  const auto& all = TextCommand::All();
  const auto found = std::ranges::find(all, Name, &TextCommand::Name);
  return found == all.end() ? nullptr : &*found;
}

std::vector<const TextCommand*> TextCommandInput::Matches() const {
  std::vector<const TextCommand*> matches;
  // Right after the slash the name is empty, and every command matches.
  for (auto& command : TextCommand::All()) {
    if (command.Name.starts_with(Name)) matches.push_back(&command);
  }
  return matches;
}

}  // namespace Vaziza::UI
