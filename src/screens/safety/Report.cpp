/*
 * Leads a user through a report: reasons to choose from, then a page with a comment field, then
 * sending. MakeReport begins with a choice between account and content if the subject wants
 * instructions, otherwise with the reasons themselves. Each reason pushes a UIReportDetails page,
 * whose Submit sends the report, may offer to block the reported account, shows a toast and takes
 * the report's pages away through Leave.
 */
#include "screens/safety/Report.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/Log.h"
#include "l10n/strings/screens/safety.h"
#include "screens/people/BlockPrompt.h"
#include "screens/safety/UIReasons.h"
#include "social/IUserManager.h"
#include "social/Moderation.h"
#include "social/User.h"
#include "social/UserFollower.h"
#include "social/UserProfile.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UITextField.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/Ask.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace UI {

// Where one can report posts, comments and the like.
class UIReportInstructions : public UINavigationView {
  VIEW(UIReportInstructions)

 protected:
  void Bind() override { NavigationItem().SetTitle(Strings::report_content); }
};
VIEW_CLASS(UIReportInstructions, UINavigationView)

class UIReportDetails : public UINavigationView {
  VIEW(UIReportDetails)

 public:
  static Ref<UIReportDetails> Instantiate(const Ref<IReportSubject>& subject, const ReportReason& reason);

 protected:
  void Bind() override;

 private:
  void OnDisplayBegin() override;
  // Called on each change of the text and of _isSending. The button works only with a comment,
  // even a single character, and not while a report is on its way, so a second press can't send it
  // twice.
  void UpdateSubmitButton() { _submitButton->SetEnabled(!_isSending && !_commentField->Value().empty()); }
  void Submit();
  void Leave();

  Ref<IReportSubject> _subject;
  // Not owned: the reason has to outlive the page.
  const ReportReason* _reason = nullptr;
  bool _isSending = false;
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _descriptionLabel);
  BIND(UILabel, _commentTitleLabel);
  BIND(UITextField, _commentField);
  BIND(UIButton, _submitButton);
};
VIEW_CLASS(UIReportDetails, UINavigationView)

Ref<UIReportDetails> UIReportDetails::Instantiate(const Ref<IReportSubject>& subject, const ReportReason& reason) {
  auto page = UIView::Instantiate<UIReportDetails>();
  page->_subject = subject;
  page->_reason = &reason;
  page->NavigationItem().SetTitle(subject->Title());
  page->_titleLabel->SetText(reason.Title);
  page->_descriptionLabel->SetText(reason.Description);
  page->_commentTitleLabel->SetText(reason.CommentTitle);
  // A reason that doesn't allow submission leaves just its title and description on the page, with
  // no field and no button.
  page->_commentTitleLabel->SetDisplay(reason.AllowSubmission);
  page->_commentField->SetDisplay(reason.AllowSubmission);
  page->_submitButton->SetDisplay(reason.AllowSubmission);
  return page;
}

void UIReportDetails::Bind() {
  // The button is moved out of the page's own layout into the navigation item.
  NavigationItem().SetRight(_submitButton.Get());
  _commentField->RegisterCallback<Engine::StringChangeEvent>([this] { UpdateSubmitButton(); }).Keep();
  BindPress(*_submitButton, [this] { Submit(); });
  // The field is still empty, so this disables the button from the start.
  UpdateSubmitButton();
}

void UIReportDetails::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  Schedule([this] {
    // The focus is left alone if the reason hides the field, or if no keyboard is at hand.
    if (_commentField->IsDisplayed() && IsKeyboardAtHand()) _commentField->Focus();
  }).Keep();
}

// None if they can't be asked for now.
static Task<Ref<User>> FindReported(std::string userId) {
  try {
    co_return (co_await Module::Get<IUserManager>().GetUserProfileAsync(userId))->UserStatus.User;
  } catch (const OperationCancelled&) {
    throw;
  } catch (const Error& error) {
    Log::Warning("UIReportDetails: {}", error.what());
  }
  co_return nullptr;
}

// Whoever reports an account may want to be rid of it.
static Task<> OfferToBlock(std::string userId) {
  const auto user = co_await FindReported(userId);
  // There is nothing to offer if the account is unknown or already blocked.
  if (!user || user->IsBlocked) co_return;
  const auto block = co_await Ask<bool>([&](auto answer) {
    return OpenBlockUserMenu(
        user, {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::block, .Callback = answer.With(true)}});
  });
  // The report has arrived, whatever becomes of this.
  if (block) Async::Run([userId] { return Module::Get<UserFollower>().BlockUserAsync(userId, true); });
}

void UIReportDetails::Submit() {
  _isSending = true;
  UpdateSubmitButton();
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The connection's end runs when this coroutine is left, by an error as well, so a refused
    // report can't leave the button disabled.
    const Connection end([this] {  // it may be sent again if it was refused
      _isSending = false;
      UpdateSubmitButton();
    });
    co_await Report(ReportConfig::Config(*_subject, *_reason, _commentField->Value()));
    // Only reports on a profile lead to the offer, and only if the subject knows the user's id.
    // Reports on posts or comments skip it.
    if (_subject->ContentType() == IReportSubject::ReportedContentType::Profile && _subject->UserID()) {
      co_await OfferToBlock(*_subject->UserID());
    }
    ScheduleCommand(ShowConfirmationToast{Strings::report_submitted});
    Leave();
  });
}

// All pages of the report go. In a wide window others may lie below them.
void UIReportDetails::Leave() {
  // In a popup the report is closed as a whole, without going through its pages.
  if (UIPopup::IsInPopup(*this)) return UIPopup::Close(*this, true);
  auto* pages = NavigationController();
  const auto isOnReport = [pages] {
    const auto top = pages->TopView();
    return dynamic_cast<UIReasons*>(top.get()) || dynamic_cast<UIReportDetails*>(top.get());
  };
  // Pops from the top while a page of the report is there. With a chat, the reasons and the
  // details on the stack, two pops leave the chat. If the reasons are the lowest page and Pop
  // refuses, the loop ends with them still on top, and the next line closes them.
  while (pages && isOnReport() && pages->Pop(false)) {}
  if (pages && isOnReport()) ClosePopupOrNavigateBack(*pages->TopView());
}

}  // namespace UI

using UI::UIReasons;
using UI::UIView;

Ref<UIView> MakeReportDetails(const Ref<IReportSubject>& subject, const ReportReason& reason) {
  return UI::UIReportDetails::Instantiate(subject, reason);
}

static Ref<UIView> MakeReasons(const Ref<IReportSubject>& subject) {
  // A subject without a user id is looked up with an empty one.
  UIReasons::Options page{.Title = subject->Title(), .About = User::Find(subject->UserID().value_or("")), .Reasons{}};
  for (auto* reason : subject->PossibleReasons()) {
    // The line shares the subject but keeps a mere pointer to the reason, as the details page
    // does.
    page.Reasons.push_back({.Title = reason->Title, .OnChosen = [subject, reason](UIReasons& reasons) {
                              reasons.Push(MakeReportDetails(subject, *reason));
                            }});
  }
  return UIReasons::Instantiate(page);
}

Ref<UIView> MakeReport(const Ref<IReportSubject>& subject) {
  // Subjects that don't show instructions skip the first choice and start with the reasons.
  if (!subject->ShowsInstructions()) return MakeReasons(subject);
  return UIReasons::Instantiate(
      {.Title = Strings::report_account,
       .About = User::Find(subject->UserID().value_or("")),
       .Reasons = {{.Title = Strings::report_account,
                    .OnChosen = [subject](UIReasons& page) { page.Push(MakeReasons(subject)); }},
                   {.Title = Strings::report_content,
                    .OnChosen = [](UIReasons& page) { page.Push(UIView::Instantiate<UI::UIReportInstructions>()); }}}});
}

void OpenReport(const Ref<IReportSubject>& subject) {
  ScheduleCommand(OpenFullscreen{.View = MakeReport(subject), .Config = UI::PopupConfig::FullscreenStack()});
}

}  // namespace Vaziza
