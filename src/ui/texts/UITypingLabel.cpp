/*
 * Keeps the names of those who are typing and words the line by their number: one or two are
 * named, three or more get a general phrase, none hides the label.
 */
#include "ui/texts/UITypingLabel.h"

#include "core/RichText.h"
#include "l10n/strings/ui/texts.h"
#include "social/StringExtensions.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UITypingLabel, UILabel)

void UITypingLabel::SetTyping(const std::string& name, bool isTyping) {
  // Names are stored and compared without tags, so two people whose stripped names are equal count
  // as one.
  auto shown = RichTextUtils::RemoveAllTags(name);
  const auto known = std::ranges::find(_names, shown);
  if (isTyping && known == _names.end() && !shown.empty()) _names.push_back(std::move(shown));
  else if (!isTyping && known != _names.end()) _names.erase(known);
  else return;
  Show();
}

void UITypingLabel::Clear() {
  _names.clear();
  Show();
}

void UITypingLabel::Show() {
  SetDisplay(!_names.empty());
  if (_names.size() == 1) SetText(Strings::user_is_typing, Boldened(_names[0]));
  else if (_names.size() == 2) SetText(Strings::users_are_typing, Boldened(_names[0]), Boldened(_names[1]));
  else if (!_names.empty()) SetText(Strings::several_people_are_typing);
}

}  // namespace Vaziza::UI
