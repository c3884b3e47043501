/*
 * Asks whether a name can be had and turns the answer into a verdict with a text to show. Both
 * kinds of names go through Judge, which makes a failed check an offline verdict, while
 * cancellation still reaches the caller. Suggested names become buttons that fill the field.
 */
#include "screens/start/NameVerdict.h"

#include "core/Log.h"
#include "l10n/strings/screens/start.h"
#include "social/NameValidators.h"
#include "social/Registration.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

Task<NameVerdict> Judge(Task<NameVerdict> (*ask)(std::string name), std::string name) {
  try {
    // Awaited inside the try block, as returning the task itself would carry its exceptions past
    // the handlers.
    co_return co_await ask(std::move(name));
  } catch (const AsyncCancelException&) {
    // A cancelled check says nothing about the connection, so it must not end as an offline
    // verdict.
    throw;
  } catch (const std::exception&) {
    Log::Exception(std::current_exception());
    co_return NameVerdict{.Text = Strings::no_internet_error, .IsOffline = true};
  }
}

Task<NameVerdict> AskForUsername(std::string name) {
  // The name isn't moved away, because the default case needs it for the refusal.
  auto answer = co_await CheckUsernameAsync(name);
  switch (answer.ResponseCode) {
    case UsernameResponseCodeType::Success: co_return NameVerdict{true, Strings::available};
    case UsernameResponseCodeType::NameTaken:
      co_return NameVerdict{false, Strings::already_taken, std::move(answer.SuggestedNames)};
    default: co_return NameVerdict{false, UserNameValidator::GetRefusal(name), std::move(answer.SuggestedNames)};
  }
}

Task<NameVerdict> AskForDisplayName(std::string name) {
  const bool isGood = co_await CheckDisplayNameAsync(std::move(name)) == DisplayNameResponseCodeType::Success;
  co_return NameVerdict{isGood, isGood ? Strings::available : Strings::contains_words_that_are_not_allowed};
}

}  // namespace

Task<NameVerdict> JudgeUsername(std::string name) { return Judge(AskForUsername, std::move(name)); }
Task<NameVerdict> JudgeDisplayName(std::string name) { return Judge(AskForDisplayName, std::move(name)); }

void ShowSuggestedNames(Engine::VisualElement& container, const std::vector<std::string>& names, UITextField& field) {
  container.Clear();
  container.SetDisplay(!names.empty());
  for (auto& name : names) {
    auto chip = Engine::Make<UIButton>();
    chip->AddToClassList("suggested-username");
    auto label = Engine::Make<UILabel>();
    label->SetPrelocalizedText(name);
    chip->Add(label);
    // The field is held by reference and has to outlive the buttons; the name is copied, as the
    // list may be gone by then.
    BindPress(*chip, [&field, name] {
      field.SetValue(name);
      field.Focus();  // whoever uses keys goes on with them
    });
    container.Add(chip);
  }
}

}  // namespace Vaziza::UI
