#include "screens/start/UIPlazaRegistrationName.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/AccountEvents.h"
#include "analytics/RegistrationEvents.h"
#include "app/UIApplication.h"
#include "core/Log.h"
#include "screens/start/PlazaScene.h"
#include "screens/start/UIPlazaRegistrationQuestions.h"
#include "social/NameValidators.h"
#include "social/Registration.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPlazaNamePage, UINavigationView)
VIEW_CLASS(UIPlazaRegistrationName, UIPlazaNamePage)
VIEW_CLASS(UIPlazaRegistrationDisplayName, UIPlazaNamePage)

// --- What both have

void UIPlazaNamePage::Bind() {
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(_nextButton.Get());
  BindPress(*_nextButton, [this] { Next(); });
  _name->DisableAutocorrection = true;
  _name->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) { OnNameUpdated(change.newValue); }).Keep();
  _name->RegisterCallback<ReturnEvent>([this](auto&) { Next(); }).Keep();
  _check.Request = [this](std::string name) -> Task<Verdict> {
    EnableInClassList("name--loading", true);
    const Connection end([this] { EnableInClassList("name--loading", false); });
    try {
      co_return co_await CheckAsync(std::move(name));
    } catch (const AsyncCancelException&) {
      throw;
    } catch (const std::exception&) {
      Log::Exception(std::current_exception());
      co_return Verdict{.Text = Strings::no_internet_error};
    }
  };
  _check.OnAnswer = [this](const Verdict& verdict) { Present(verdict); };
  ShowState(std::nullopt, "");
}

void UIPlazaNamePage::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (_flow.Room) _flow.Room->Focus(Plaza::PlazaCreatorRoom::Shot::Face);
  if (!_flow.Account) return;
  _name->SetValueWithoutNotify(Name());
  OnNameUpdated(Name());
  Async::RunNextRenderFrame([field = Weak<UITextField>(_name.Get())] {
    if (auto found = field.lock()) found->Focus();
  });
}

void UIPlazaNamePage::OnNameUpdated(const std::string& typed) {
  const auto name = Correct(typed);
  if (name != typed) _name->SetValueWithoutNotify(name);
  Name() = name;
  const auto error = name.empty() ? std::string() : FindError(name);
  if (!error.empty()) ++_changeAttempts;
  ShowState(error.empty() ? std::nullopt : std::optional(false), error);
  if (!name.empty() && error.empty()) _check.Update(name);
}

void UIPlazaNamePage::Present(const Verdict& verdict) {
  if (verdict.Text.empty() || Name().empty() || !FindError(Name()).empty()) return;
  if (!verdict.IsGood) ++_changeAttempts;
  ShowState(verdict.IsGood, verdict.Text);
  for (auto& name : verdict.Suggestions) {
    auto chip = Engine::Make<UIButton>();
    chip->AddToClassList("suggested-username");
    auto label = Engine::Make<UILabel>();
    label->SetPrelocalizedText(name);
    chip->Add(label);
    BindPress(*chip, [this, name] { _name->SetValue(name); });
    _suggestedContainer->Add(chip);
  }
  _suggestedContainer->SetDisplay(!verdict.Suggestions.empty());
}

void UIPlazaNamePage::ShowState(std::optional<bool> isGood, const std::string& text) {
  EnableInClassList("name--good", isGood == true);
  EnableInClassList("name--bad", isGood == false);
  _nextButton->SetEnabled(isGood == true);
  _statusLabel->SetPrelocalizedText(text);
  _suggestedContainer->Clear();
  _suggestedContainer->SetDisplay(false);
  _textsContainer->SetDisplay(isGood != false);
}

void UIPlazaNamePage::Next() {
  if (!_nextButton->EnabledSelf()) return;
  UIApplication::Blur(nullptr, true);
  GoOn();
}

// --- The user name

Ref<UIPlazaRegistrationName> UIPlazaRegistrationName::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationName>();
  page->SetUp(std::move(flow));
  return page;
}

std::string UIPlazaRegistrationName::Correct(std::string typed) const { return UserNameValidator::Correct(typed); }

std::string UIPlazaRegistrationName::FindError(const std::string& name) const {
  return UserNameValidator::HasCorrectLength(name) ? std::string() : UserNameValidator::GetLengthError();
}

Task<UIPlazaNamePage::Verdict> UIPlazaRegistrationName::CheckAsync(std::string name) {
  auto answer = co_await CheckUsernameAsync(std::move(name));
  switch (answer.ResponseCode) {
    case UsernameResponseCodeType::Success: co_return Verdict{true, Strings::available};
    case UsernameResponseCodeType::NameTaken:
      co_return Verdict{false, Strings::already_taken, std::move(answer.SuggestedNames)};
    default: co_return Verdict{false, Strings::username_words_not_allowed, std::move(answer.SuggestedNames)};
  }
}

void UIPlazaRegistrationName::GoOn() {
  Analytics::Log(
      Analytics::RegistrationPickedUsername{.attempt_count = Attempts(), .tap_count = RegistrationFlow::Taps()});
  if (auto* stack = NavigationController()) stack->Push(UIPlazaRegistrationDisplayName::Instantiate(Flow()));
}

// --- The name that others see

Ref<UIPlazaRegistrationDisplayName> UIPlazaRegistrationDisplayName::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationDisplayName>();
  page->SetUp(std::move(flow));
  return page;
}

std::string UIPlazaRegistrationDisplayName::FindError(const std::string& name) const {
  if (!DisplayNameValidator::HasCorrectLength(name)) return DisplayNameValidator::GetLengthError();
  if (!DisplayNameValidator::HasCorrectCharacters(name)) return Strings::contains_characters_that_are_not_allowed;
  return {};
}

Task<UIPlazaNamePage::Verdict> UIPlazaRegistrationDisplayName::CheckAsync(std::string name) {
  const bool isGood = co_await CheckDisplayNameAsync(std::move(name)) == DisplayNameResponseCodeType::Success;
  co_return Verdict{isGood, isGood ? Strings::available : Strings::contains_words_that_are_not_allowed};
}

void UIPlazaRegistrationDisplayName::GoOn() {
  _continuedFlow = true;
  Analytics::Log(
      Analytics::RegistrationPickedDisplayName{.attempt_count = Attempts(), .tap_count = RegistrationFlow::Taps()});
  if (auto* stack = NavigationController()) stack->Push(UIPlazaRegistrationGender::Instantiate(Flow()));
}

void UIPlazaRegistrationDisplayName::OnDisplayBegin() {
  _continuedFlow = false;
  UIPlazaNamePage::OnDisplayBegin();
}

void UIPlazaRegistrationDisplayName::OnDispose() {
  UIPlazaNamePage::OnDispose();
  if (_continuedFlow || !Flow().Account) return;
  Analytics::Log(Analytics::ProfileSetDisplayName{
      .source = "legacy_registration", .attempts_rejected = Attempts(), .result = "cancelled"});
}

}  // namespace Vaziza::UI
