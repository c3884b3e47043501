/*
 * Asks for the user name and then for the display name, with one base page that does the work for
 * both. Each edit is corrected, trimmed, stored in the account and tested locally; only what
 * passes goes to the delayed check, whose verdict decides whether one may go on. ShowState is the
 * one place that enables the button, and Next relies on that. The derived pages say which field of
 * the account is meant, how it is judged and which page comes next.
 */
#include "screens/start/UIPlazaRegistrationName.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "device/Screen.h"
#include "l10n/strings/screens/start.h"
#include "screens/start/PlazaScene.h"
#include "screens/start/UIPlazaRegistrationQuestions.h"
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
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(_nextButton.Get());
  BindPress(*_nextButton, [this] { Next(); });
  _form->RegisterCallback<Engine::GeometryChangedEvent>([this] { _flow.StandBeside(*_form); }).Keep();
  _name->DisableAutocorrection = true;
  _name->ShowPlaceholderOnEmptyFocus = true;
  _name->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) {
    _isUntouched = false;
    OnNameUpdated(change.newValue);
  }).Keep();
  _name->RegisterCallback<ReturnEvent>([this](auto&) {
    // Noted before Next() is tried: if the verdict is still on its way, Next() does nothing and
    // Present() tries again when it arrives.
    _isDone = true;
    Next();
  }).Keep();
  // The connection runs its function when the coroutine ends, so the loading style goes away
  // however the check comes out.
  _check.Request = [this](std::string name) -> Task<NameVerdict> {
    EnableInClassList("name--loading", true);
    const Connection end([this] { EnableInClassList("name--loading", false); });
    co_return co_await CheckAsync(std::move(name));
  };
  _check.OnAnswer = [this](const NameVerdict& verdict) { Present(verdict); };
  _check.IsPassing = [](const NameVerdict& verdict) { return verdict.IsOffline; };
  ShowState(std::nullopt, "");
}

void UIPlazaNamePage::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  _flow.StandBeside(*_form);
  if (_flow.Room) _flow.Room->Focus(Plaza::PlazaCreatorRoom::Shot::Face);
  if (!_flow.Account) return;
  // Set silently, for a change event would count as typing and clear _isUntouched. OnNameUpdated
  // is therefore called by hand below, and starts a new check.
  _name->SetValueWithoutNotify(Name());
  _check.Forget();  // whoever comes back has heard perhaps that it is taken by now
  OnNameUpdated(Name());
  // The field may have gone by the next frame, so it is held weakly.
  Async::RunNextRenderFrame([field = Weak<UITextField>(_name.Get())] {
    if (auto found = field.lock()) found->SelectAll();
  });
  // Mostly it is our suggestion that stands there: whoever taps it first wants to write over it.
  _isUntouched = true;
  // Listens at the root of the panel and compares positions. A tap elsewhere leaves the flag
  // alone; the first one on the field clears it, and later taps place the cursor as usual.
  WhileDisplayed(GetPanel()->VisualTree()->RegisterCallback<Engine::PointerUpEvent>([this](auto& event) {
    const bool isOnName = _name->WorldBound().Contains({event.position.x, event.position.y});
    if (isOnName && std::exchange(_isUntouched, false)) _name->SelectAll();
  }));
}

// The field keeps what was typed, while the account gets the trimmed name: "Ana " stays in the
// field as it is and is stored as "Ana". A correction is written back silently, or it would call
// this method again. Typing also takes back an earlier Return.
void UIPlazaNamePage::OnNameUpdated(const std::string& typed) {
  _isDone = false;
  const auto corrected = Correct(typed);
  if (corrected != typed) _name->SetValueWithoutNotify(corrected);
  const std::string name(Trim(corrected));
  Name() = name;
  const auto error = name.empty() ? std::string() : FindError(name);
  if (!error.empty()) ++_changeAttempts;
  // A name without a local error is not good yet. It stays undecided, with the button disabled,
  // until the verdict comes.
  ShowState(error.empty() ? std::nullopt : std::optional(false), error);
  if (!name.empty() && error.empty()) _check.Update(name);
  else _check.Forget();
}

void UIPlazaNamePage::Present(const NameVerdict& verdict) {
  // The name may have been emptied or spoilt since the question was sent, and then the local state
  // stands.
  if (verdict.Text.empty() || Name().empty() || !FindError(Name()).empty()) return;
  if (!verdict.IsGood && !verdict.IsOffline) ++_changeAttempts;
  // ShowState clears the suggestions, so the new ones have to come after it.
  ShowState(verdict.IsGood, verdict.Text);
  ShowSuggestedNames(*_suggestedContainer, verdict.Suggestions, *_name);
  // After a bad verdict this does nothing, since the button is disabled by now.
  if (_isDone) Next();
}

// Three states: true enables the button, false marks the name as bad and hides the texts, and
// nullopt sets neither class but keeps the button disabled and the texts visible.
void UIPlazaNamePage::ShowState(std::optional<bool> isGood, const std::string& text) {
  EnableInClassList("name--good", isGood == true);
  EnableInClassList("name--bad", isGood == false);
  _nextButton->SetEnabled(isGood == true);
  _statusLabel->SetPrelocalizedText(text);
  ShowSuggestedNames(*_suggestedContainer, {}, *_name);
  _textsContainer->SetDisplay(isGood != false);
}

void UIPlazaNamePage::Next() {
  // Return and a late verdict come here without the button, so its state is tested again.
  if (!_nextButton->EnabledSelf()) return;
  Screen::Blur(nullptr, true);
  GoOn();
}

// --- The user name

Ref<UIPlazaRegistrationName> UIPlazaRegistrationName::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationName>();
  page->SetUp(std::move(flow));
  return page;
}

Task<NameVerdict> UIPlazaRegistrationName::CheckAsync(std::string name) {
  if (name == Flow().Account->Unanswered) co_return NameVerdict{true, Strings::available};  // taken by themselves
  co_return co_await JudgeUsername(std::move(name));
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

void UIPlazaRegistrationDisplayName::GoOn() {
  // Set before the push, so that disposing of the page after the flow went on is not reported as
  // cancelled. Whoever comes back clears it again in OnDisplayBegin, and leaving from there does
  // count.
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
