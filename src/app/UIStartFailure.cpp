/*
 * Fills a start-up error view in one call: the title and button label fall back to fixed English
 * when their localized strings are empty.
 */
#include "app/UIStartFailure.h"

#include "l10n/strings/app.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIStartFailure, UIView)

namespace {

std::string TextOr(LocalizedString string, std::string_view otherwise) {
  std::string text = string;
  return text.empty() ? std::string(otherwise) : text;
}

}  // namespace

void UIStartFailure::Initialize(const std::exception_ptr& error, std::function<void()> retry) {
  auto message = MessageOf(error);
  _title->SetPrelocalizedText(TextOr(Strings::error, "Error"));
  // An exception that carries no message of its own is shown by its description, so the label
  // isn't left blank.
  _message->SetPrelocalizedText(message.empty() ? Describe(error) : message);
  _retry->Add(UILabel::PreLocalized(TextOr(Strings::retry, "Try again")));
  BindPress(*_retry, std::move(retry));
}

}  // namespace Vaziza::UI
