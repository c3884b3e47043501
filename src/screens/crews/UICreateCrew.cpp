/*
 * Edits the name, description, flag and access of a crew, either a new one or the one whose
 * profile is given. Changes from the fields and from the two pages pushed on top go into the
 * members here and then through Changed, which checks the input again and sets up the question
 * about leaving. Finish either passes the configuration on to the page for invitations or updates
 * the existing crew. Whether _profile is null decides between the two throughout.
 */
#include "screens/crews/UICreateCrew.h"

#include "engine/text/TextBreaks.h"
#include "l10n/strings/screens/crews.h"
#include "screens/crews/UICreateCrewFlag.h"
#include "screens/crews/UIInviteToCrew.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/profile/UIProfileToggle.h"
#include "social/crews/CrewManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UITextField.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/images/UIImage.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UnsavedChanges.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreateCrew, UINavigationView)

static constexpr int ShortestName = 3, LongestName = 22, LongestBio = 1000;

Ref<UICreateCrew> UICreateCrew::Instantiate(Ref<const CrewProfile> profile) {
  auto page = UIView::Instantiate<UICreateCrew>();
  const auto crew = profile ? profile->Crew : nullptr;
  // A crew without a flag gets a random one too, and it is stored if the user saves.
  page->_flag = crew && crew->Flag ? *crew->Flag : CrewFlag::Random(Module::Get<CrewManager>().FlagColors);
  if (crew) {
    page->_isPublic = crew->IsPublic;
    // Filling in the present name is not a change by the user, so no event is sent. The counter
    // hears nothing either and has to be updated by hand.
    page->_nameField->SetValueWithoutNotify(crew->Name);
    page->_nameTextFieldCounter->ForceUpdate();
    page->_bio.Edit(profile->Description);
  }
  page->_nextButton->SetDisplay(!crew);
  page->_saveButton->SetDisplay(crew != nullptr);
  // Moved only now, because the description is read from profile above.
  page->_profile = std::move(profile);
  page->ShowFlag();
  page->ShowAccess();
  page->Update();
  return page;
}

void UICreateCrew::Bind() {
  DirectoryHelper::ArrangeByWidth(*this);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _nameField->InputLengthLimit = LongestName;
  _nameTextFieldCounter->BindTextField(_nameField.Get());
  _nameField->RegisterCallback<Engine::StringChangeEvent>([this] { Changed(); }).Keep();
  _bio.Attach(_bioField.Get(), *_bioTextFieldCounter, [this] { Changed(); }, LongestBio);
  BindPress(*_back, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_nextButton, [this] { Finish(); });
  BindPress(*_saveButton, [this] { Finish(); });
  _nameField->ShowPlaceholderOnEmptyFocus = true;  // it has the keyboard from the start
  BindPress(*_editLogoButton, [this] {
    NavigationController()->Push(UICreateCrewFlag::Instantiate(_flag, WhileThere(*this, [this](const CrewFlag& flag) {
      _flag = flag;
      ShowFlag();
      Changed();
    })));
  });
  BindPress(*_accessButton, [this] {
    // The toggle asks whether the crew is private, while _isPublic holds the opposite, so the
    // value is turned round on the way in and again on the way back.
    NavigationController()->Push(UIProfileToggle::Instantiate(
        Strings::privacy, Strings::_private, Strings::private_crew_explanation, !_isPublic,
        WhileThere(*this, [this](bool isPrivate) {
          _isPublic = !isPrivate;
          ShowAccess();
          Changed();
        })));
  }, {.effect = PressEffect::Highlight});
}

void UICreateCrew::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // Only a new crew that has no name yet takes the focus, so coming back from the flag or access
  // page does not pull it to a name already typed.
  if (!_profile && _nameField->Value().empty() && IsKeyboardAtHand()) _nameField->Focus();
}

void UICreateCrew::OnDispose() {
  UINavigationView::OnDispose();
  _bio.Dispose();
}

void UICreateCrew::ShowFlag() { ShowFlagOnStage(*_stage, *_flagImage, _flag); }

void UICreateCrew::ShowAccess() { _accessLabel->SetText(_isPublic ? Strings::_public : Strings::_private); }

void UICreateCrew::Update() {
  // The length is in characters, as the size of the string would count bytes. Two characters are
  // too few, 3 to 22 are right, and the description has to fit as well.
  const auto length = int(Engine::CountCharacters(_nameField->Value()));
  const bool isRight = length >= ShortestName && length <= LongestName && _bio.Fits();
  _nextButton->SetEnabled(isRight);
  _saveButton->SetEnabled(isRight);
}

void UICreateCrew::Changed() {
  Update();
  // A new crew has no save button to offer, so null is passed for it.
  AskAboutChanges(*this, true, _profile ? _saveButton.Get() : nullptr);
}

CrewConfiguration UICreateCrew::Configuration() const {
  return {.Name = _nameField->Value(), .Description = _bio.Text(), .Flag = _flag, .IsPublic = _isPublic};
}

void UICreateCrew::Finish() {
  if (!_profile) {
    // The guests are made once and shared with the page for invitations. Going back and pressing
    // next again keeps them, while the configuration is read afresh.
    if (!_guests) _guests = std::make_shared<CrewGuests>();
    return NavigationController()->Push(UIInviteToCrew::Instantiate(Configuration(), _guests));
  }
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<CrewManager>().UpdateCrewAsync(_profile, Configuration());
    // The page may have been disposed during the wait. If the update throws, this line is not
    // reached and the page stays open with what was typed.
    if (!IsDisposed()) CloseWithoutAsking(*this);
  });
}

}  // namespace Vaziza::UI
