/*
 * Lets someone in a call bring in more people, from the conversation or from outside it. Open
 * loads the conversation before it creates and fills the sheet, since the lists and titles are
 * worked out from it. The search text filters the members here and is handed to the PeoplePicker
 * for the others; picking somebody brings up the invite button. Members are invited singly from
 * their rows, while those picked are either invited together into the group's call or, outside a
 * group, taken along with the present members into a new group and a new call.
 */
#include "screens/calls/UIInviteVoiceCallSheet.h"

#include "base/SearchText.h"
#include "base/Text.h"
#include "commands/PopupCommands.h"
#include "l10n/strings/screens/calls.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/calls/CallOpener.h"
#include "screens/inbox/conversation/UIConversationInfo.h"
#include "screens/people/PeoplePicker.h"
#include "social/User.h"
#include "social/inbox/IInboxManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::ConversationType;
using Inbox::IInboxManager;
using Inbox::VoiceCallManager;

VIEW_CLASS(UIInviteVoiceCallSheet, UIView)

namespace {

class UIInviteLocalVoiceCallCell : public UIRecyclableCell {
  VIEW(UIInviteLocalVoiceCallCell)

 public:
  // Cells are reused for other people, so the label, the enabled state and both classes are set
  // anew for either case. Somebody who is both invited and there is shown as being called.
  void Show(const Ref<User>& user, const Inbox::VoiceCall& call, std::function<void()> onCall) {
    _thumbnail->Load(user);
    _name->SetPrelocalizedText(user->ShownName());
    const bool isCalled = call.IsInvited(user->Id), isThere = call.HasParticipant(user->Id);
    _callLabel->SetText(isCalled ? Strings::calling : isThere ? Strings::joined : Strings::call);
    _call->SetEnabled(!isCalled && !isThere);
    _call->EnableInClassList("button-primary", !isCalled && !isThere);
    _call->EnableInClassList("is-requested", isCalled || isThere);
    BindPress(*_call, std::move(onCall));
  }

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(UIButton, _call);
  BIND(UILabel, _callLabel);
};
VIEW_CLASS(UIInviteLocalVoiceCallCell, UIRecyclableCell)

}  // namespace

void UIInviteVoiceCallSheet::Open(Ref<const Inbox::VoiceCall> call) {
  Async::Run([call]() -> Task<> {
    auto conversation = co_await Module::Get<IInboxManager>().GetConversationAsync(call->ConversationId);
    // Without a conversation no sheet is opened at all.
    if (!conversation) co_return;
    auto sheet = UIView::Instantiate<UIInviteVoiceCallSheet>();
    sheet->_call = call;
    sheet->_conversation = std::move(conversation);
    sheet->ShowMembers();
    sheet->ShowButton();
    // A crew gets no list of others, so nobody can be picked there and the invite button stays
    // hidden.
    if (sheet->_conversation->Type != ConversationType::Crew) sheet->_remoteSectionCells->SetProvider(sheet->_others);
    ScheduleCommand(OpenPopup{.View = sheet, .Config = PopupConfig::BottomSheet({.IsExpanded = true})});
  });
}

void UIInviteVoiceCallSheet::Bind() {
  _others = std::make_shared<PeoplePicker>(PeoplePicker::Rules{
      .Find = [this](std::string text, int) -> Task<PeoplePicker::Found> {
        co_return {co_await Module::Get<VoiceCallManager>().SearchInvitees(_call->Id, std::move(text))};
      },
      .FindsWithoutText = true,
      .OnPick = [this] { ShowButton(); }});
  _localSectionCells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIInviteLocalVoiceCallCell>(); },
      [this](UIView& cell, int index) {
        // The id is copied into the action because ShowMembers rebuilds _members, after which the
        // same index can mean somebody else.
        const auto user = _members[index];
        static_cast<UIInviteLocalVoiceCallCell&>(cell).Show(user, *_call, [this, id = user->Id] { Invite({id}); });
      }));
  // ShowButton is needed too: the title above the others depends on whether there is a search
  // text.
  _search->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    _others->Search(std::string(Trim(change.newValue)));
    ShowMembers();
    ShowButton();
  }).Keep();
  BindPress(*_inviteButton, [this] { InviteChosen(); });
  BindPress(*_seeMembersButton,
            [this] { ScheduleCommand(OpenFullscreen{.View = UIConversationInfo::Instantiate(_conversation)}); });
}

void UIInviteVoiceCallSheet::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _localSectionCells->Collection()->ScrollView()}));
  ListenWhileDisplayed<Signals::VoiceCallUpdated>([this](auto& signal) {
    if (signal.Call->Id != _call->Id) return;
    // The cells read the state of each person from _call, so it has to be replaced before
    // ShowMembers reloads them.
    _call = signal.Call;
    ShowMembers();
  });
}

void UIInviteVoiceCallSheet::ShowMembers() {
  // Names and search text go through the same conversion before they are compared. An empty text
  // is contained in each name, so without a search all recent members but the user are listed.
  const auto text = ToSearchText(Trim(_search->Value()));
  _members.clear();
  std::ranges::copy_if(_conversation->RecentMembers, std::back_inserter(_members), [&](auto& user) {
    auto isFoundIn = [&](auto& name) { return ToSearchText(name).contains(text); };
    return !user->IsLocal() && (isFoundIn(user->Name) || isFoundIn(user->DisplayName));
  });
  auto& provider = *_localSectionCells->Provider();
  provider.ReloadAllCellsWithAnimation(int(_members.size()));
  const bool isCrew = _conversation->Type == ConversationType::Crew;
  _seeMembersButton->SetDisplay(_conversation->Type == ConversationType::Group);
  _localSectionTitle->SetDisplay(_conversation->IsGroup() && !_members.empty());
  // The number is that of the whole conversation, not of the matches: with 3 found among 40
  // members the title still says 40.
  _localSectionTitle->SetPrelocalizedText(
      fmt::format("{} ({})", std::string(isCrew ? Strings::crew_members_title : Strings::group_members),
                  _conversation->NumOfMembers()));
}

void UIInviteVoiceCallSheet::ShowButton() {
  const bool isGroup = _conversation->Type == ConversationType::Group;
  const auto partner = _conversation->Partner();
  const auto name = partner ? partner->ShownName() : "";
  _remoteSectionTitle->SetDisplay(_conversation->Type != ConversationType::Crew);
  // A search takes precedence over the kind of conversation. The last case names the partner, or
  // leaves the name empty if there is none.
  if (!_search->Value().empty()) _remoteSectionTitle->SetText(Strings::invite_others);
  else if (isGroup) _remoteSectionTitle->SetText(Strings::invite_to_group);
  else _remoteSectionTitle->SetPrelocalizedText(Strings::invite_to_new_group.Format(name));
  _inviteButton->SetDisplay(!_others->Picked().empty());
  _inviteButtonLabel->SetText(isGroup ? Strings::invite_to_group : Strings::create_new_group);
}

// Works on copies of the ids, since _call can be replaced while the invitation is under way.
// onDone runs only after Invite has come back without an exception; the member rows pass none, so
// the sheet stays open for the next person.
void UIInviteVoiceCallSheet::Invite(std::vector<std::string> userIds, std::function<void()> onDone) {
  RunAsync([=, callId = _call->Id](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<VoiceCallManager>().Invite(callId, userIds);
    if (onDone) onDone();
  }, {.modal = false});
}

void UIInviteVoiceCallSheet::InviteChosen() {
  auto ids = _others->PickedIds();
  if (_conversation->Type == ConversationType::Group) {
    // The sheet closes only when the invitation is through, not at the press.
    return Invite(std::move(ids), [this] { ClosePopupOrNavigateBack(*this); });
  }
  RunAsync([this, ids](Ref<AsyncContext>) { return MoveToGroup(ids); });
}

// The old call goes on until there is somewhere to go.
Task<> UIInviteVoiceCallSheet::MoveToGroup(std::vector<std::string> userIds) {
  using Menu = UIGenericMenu;
  // Declining ends it here: the call, the choice and the sheet stay as they are.
  if (!co_await Menu::Confirm({.Title = Strings::you_are_in_a_call,
                               .Icon = Menu::IconType::Alert,
                               .Content = Engine::Make<UILabel>(Strings::move_current_call_to_group),
                               .Buttons = {{.Type = Menu::ButtonType::Destructive, .Text = Strings::leave_current_call},
                                           Menu::Button::Cancel()}})) {
    co_return;
  }
  // The ids so far are only those picked; the people of the present conversation are added,
  // without the user. In a conversation of two with two picked, three ids go into the new group.
  for (auto& user : _conversation->RecentMembers) {
    if (!user->IsLocal()) userIds.push_back(user->Id);
  }
  const auto group = co_await Module::Get<IInboxManager>().CreateConversationAsync(std::move(userIds));
  // If no group came about, the call isn't hung up and the sheet stays open with its choice.
  if (!group) co_return;
  // The order matters: the group exists by now, the old call is left before the next one is
  // opened, and _call and the sheet are needed until then. The empty call id makes OpenVoiceCall
  // begin a call in the new group.
  VoiceCallManager::Instance()->HangUp(_call->Id, Inbox::LeaveVoiceCallReason::SwitchedCall);
  OpenVoiceCall({.CallId = {}, .ConversationId = group->Id});
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
