/*
 * Runs the settings page of one conversation: its title, members and streak, the mute and pin
 * switches, and the actions to rename, leave, delete, add people or report. Instantiate hands the
 * conversation to a new view, Bind wires the controls, and OnDisplayBegin starts the listeners and
 * draws the page. From then on, signals about this conversation lead back to RefreshVisualValues,
 * which reads what it shows from _conversation. The handlers do not write to the conversation
 * themselves; they start a request, open a popup or push another page.
 */
#include "screens/inbox/conversation/UIConversationInfo.h"

#include <ranges>

#include "analytics/IAnalyticsManager.h"
#include "analytics/MessageEvents.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/RoomSignals.h"
#include "engine/ui/BindableElement.h"
#include "l10n/strings/screens/inbox/conversation.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/inbox/UIComposeConversation.h"
#include "screens/inbox/UIConversationCell.h"
#include "screens/inbox/conversation/ConversationMembersProvider.h"
#include "screens/inbox/conversation/UIStreakInfo.h"
#include "screens/inbox/conversation/UIUserStand.h"
#include "screens/people/UserOptions.h"
#include "social/Crew.h"
#include "social/IUserManager.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "social/UserProfile.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/InboxSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

using Inbox::ConversationChange;
using Inbox::ConversationType;

VIEW_CLASS(UIConversationInfo, UINavigationView)

Ref<UIConversationInfo> UIConversationInfo::Instantiate(Ref<Inbox::Conversation> conversation) {
  auto page = UIView::Instantiate<UIConversationInfo>();
  // Bind reads _conversation only inside its handlers, so the view can be made first and given its
  // conversation here.
  page->_conversation = std::move(conversation);
  // Decided once, since RefreshVisualValues leaves this button alone.
  page->_moreButton->SetDisplay(page->_conversation->Type == ConversationType::Direct);
  return page;
}

void UIConversationInfo::Bind() {
  NavigationItem().SetTitle(Strings::chat_info);
  NavigationItem().SetRight(_moreButton.Get());
  // What the switches show is what the servers have confirmed.
  _notificationsToggle->RegisterCallback<Engine::BoolChangeEvent>([this](auto& change) {
    const bool mute = change.newValue;
    // The switch has already flipped when this runs, so it is put back to the stored value,
    // silently, or this handler would be called again. With IsMuted false, a tap gives newValue
    // true: the switch returns to false, and true goes to MuteConversation. RefreshVisualValues
    // shows true once IsMuted has changed.
    _notificationsToggle->SetValueWithoutNotify(_conversation->IsMuted);
    MuteConversation(_conversation, mute, _notificationsToggle.Get());
  }).Keep();
  _pinToggle->RegisterCallback<Engine::BoolChangeEvent>([this](auto& change) {
    const bool pin = change.newValue;
    _pinToggle->SetValueWithoutNotify(_conversation->IsPinned);
    PinConversation(_conversation, pin);
  }).Keep();
  BindPress(*_renameConversationButton, [this] { Rename(); });
  BindPress(*_leaveConversationButton, [this] { LeaveConversation(_conversation, false); });
  BindPress(*_deleteConversationButton, [this] { DeleteConversation(_conversation, true); });
  BindPress(*_addUsersButton, [this] {
    // Outside a navigation controller the press does nothing.
    if (auto* controller = UINavigationController::Get(this)) {
      controller->Push(UIComposeConversation::Instantiate(_conversation));
    }
  });
  BindPress(*_moreButton, [this] {
    // The handler captures the conversation and not this view, so the report does not depend on
    // the page still being there.
    UIActionSheet::Button report{"icon-report", Strings::report_conversation, UIActionSheet::ButtonType::Destructive,
                                 [conversation = _conversation] {
      Signal::Dispatch(Signals::OpenReport{ReportSubject::FromConversation(*conversation)});
    }};
    ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = {{{std::move(report)}}}},
                                         .Origin = _moreButton.Get()});
  });
}

void UIConversationInfo::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // The handlers below dereference _conversation unchecked, so none of them may be registered
  // without one.
  if (!_conversation) return;
  // These signals carry the conversation itself and are matched by it; the streak and deletion
  // signals carry an id, and are matched by that.
  const auto refresh = [this](auto& signal) {
    if (signal.Conversation == _conversation) RefreshVisualValues();
  };
  ListenWhileDisplayed<Signals::ConversationUpdated>(refresh);
  ListenWhileDisplayed<Signals::NewInboxMessage>(refresh);  // somebody has come or left
  ListenWhileDisplayed<Signals::StreakInfoUpdated>([this](auto& signal) {
    if (signal.ConversationId == _conversation->Id) _streakInfo->Setup(_conversation);
  });
  ListenWhileDisplayed<Signals::ConversationDeleted>([this](auto& signal) {
    // The delete button's handler does not close the page; it goes once the deletion is signalled.
    if (signal.ConversationId == _conversation->Id) ClosePopupOrNavigateBack(*this);
  });
  // The listeners work only while the page is displayed, so this catches up with what changed
  // before.
  RefreshVisualValues();
}

void UIConversationInfo::RefreshVisualValues() {
  const auto& conversation = *_conversation;
  const bool isGroup = conversation.Type == ConversationType::Group;
  const bool isCrew = conversation.Type == ConversationType::Crew;
  // What counts is whether there is a partner, not the type of the conversation.
  if (const auto partner = conversation.Partner()) {
    SetNameWithBadgeText(*_title, partner->ShownName(), partner->NameBadge());
  } else {
    _title->SetEmojiPrelocalizedText(UIConversationCell::TitleOf(conversation));
  }
  // IsGroup() is a wider question than isGroup above, which is true for the type Group alone.
  // Renaming and leaving follow the narrower one, so a Crew conversation offers neither.
  _groupMembers->SetDisplay(conversation.IsGroup());
  _groupMembersLabel->SetText(isCrew ? Strings::crew_members_title : Strings::group_members);
  _groupMembersCount->SetPrelocalizedText(conversation.NumOfMembers());
  _streakInfo->Setup(_conversation);
  _notificationsToggle->SetValueWithoutNotify(conversation.IsMuted);
  _pinToggle->SetValueWithoutNotify(conversation.IsPinned);
  _pinToggle->SetDisplay(!isCrew);
  _renameConversationButton->SetDisplay(isGroup);
  _leaveConversationButton->SetDisplay(isGroup);
  _deleteConversationButton->SetDisplay(conversation.Type == ConversationType::Direct);
  _addUsersButton->SetDisplay(conversation.CanAddUsers(User::Local()->Id));
  ShowPeople();
}

// Those who stand there, and the list of all, only if somebody came, went, or is something else now.
void UIConversationInfo::ShowPeople() {
  // Builds a flat list of text keys to compare with the last one. Admins and invited people are
  // added again with a prefix, so a change of role alone is noticed: if u7 becomes an admin,
  // "admin u7" joins the list though the members are the same. The order counts too.
  auto members = ConversationMembersProvider::UserIdsOf(*_conversation);
  for (auto& id : _conversation->AdminsIds) members.push_back("admin " + id);
  if (!_conversation->Crew) for (auto& id : _conversation->InvitedIds) members.push_back("invited " + id);
  if (members == _shownMembers) return;
  _shownMembers = std::move(members);

  // Reached only if the keys differ, so a refresh after muting or pinning does not rebuild the
  // pictures.
  ClearAndDisposeChildren(*_chatImage);
  if (_conversation->Crew) {
    const auto flag = Engine::Make<UIImage>();
    flag->AddToClassList("info__crew");
    LoadCrewFlag(*flag, _conversation->Crew);
    _chatImage->Add(flag);
  } else {
    constexpr size_t most = 3;
    // A copy, so that adding the local user below leaves the conversation's own list as it was.
    auto people = _conversation->RecentMembers;
    if (people.empty()) people.push_back(User::Local());  // all others have left
    const auto openProfile = [](auto& user) { ScheduleCommand(RouteToUserProfile{.User = user}); };
    // Of five recent members the first three get a stand; with none, the local user stands alone.
    for (auto& person : people | std::views::take(most)) _chatImage->Add(UIUserStand::Instantiate(person, openProfile));
  }
  // The first pass has no provider yet and goes on to make one. Later passes keep it, so the list
  // is given its provider once.
  if (_members) return _members->Refresh();  // the others stay meanwhile
  _members = std::make_shared<ConversationMembersProvider>(
      _conversation, [this](auto& user, auto& origin) { ShowMemberOptions(user, origin); });
  _usersList->SetProvider(_members);
}

// --- The name

void UIConversationInfo::Rename() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    std::string name = _conversation->From();
    // Each round asks for a name. Cancelling the question or a successful change ends the loop; a
    // wrong length or an Error shows a refusal and asks again, with the typed text kept in name.
    while (true) {
      const auto field = Engine::Make<UITextField>();
      field->SetValueWithoutNotify(name);
      // Of a group without a name it has those who are in it. Whoever writes replaces them.
      const bool areMembers = name == _conversation->From() && name != _conversation->Name;
      // If Name is empty and From() gives "Ann, Ben", the two differ and the whole text is
      // selected, so the first key replaces it. After a refused "ab", name no longer equals
      // From(), and the field is only focused, which leaves the typed text to be corrected.
      field->Schedule([field = field.get(), areMembers] {
        if (areMembers) field->SelectAll();
        else field->Focus();
      }, {.delay = 0.3}).Keep();  // once the menu is there
      const UIGenericMenu::Configuration question{
          .Title = Strings::name_group_chat,
          .ClassName = "generic-menu--edit",
          .Icon = UIGenericMenu::IconType::Alert,
          .Sign = "icon-edit",
          .Content = field,
          .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::save_changes},
                      UIGenericMenu::Button::Cancel()}};
      if (!co_await UIGenericMenu::Confirm(question)) co_return;
      name = field->Value();
      LocalizedString problem = Strings::group_names_length_range;
      constexpr size_t shortest = 3, longest = 22;
      // Both ends are included: 3 and 22 pass, 2 and 23 do not. UTF-16 units are counted and not
      // visible characters, so an emoji that takes a surrogate pair counts as two.
      if (Utf16Length(name) >= shortest && Utf16Length(name) <= longest) {
        // Logged before the request is sent, so each attempt with a fitting length counts, whether
        // or not it succeeds.
        Analytics::Log(Analytics::NamedGroupDm{int(_conversation->MemberIds.size()), name, _conversation->Id});
        try {
          co_return co_await ChangeConversation(_conversation, {.Name = name});
        } catch (const OperationCancelled&) {
          // Must stay ahead of the clause for Error: handlers are tried in order, and a
          // cancellation that ended up there would be shown as an unknown error.
          throw;
        } catch (const Error&) {
          Log::Exception(std::current_exception());
          problem = Strings::unknown_error;
        }
      }
      const UIGenericMenu::Configuration refusal{
          .Icon = UIGenericMenu::IconType::Alert,
          .Content = Engine::Make<UILabel>(problem),
          .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::got_it}}};
      co_await UIGenericMenu::Confirm(refusal);  // and it can be changed, or tried again
    }
  }, {.modal = false, .disable = false});
}

// --- Members

void UIConversationInfo::ShowMemberOptions(const Ref<User>& user, const Ref<VisualElement>& origin) {
  // The parameters are references, and the coroutine goes on after this method has returned, so it
  // captures copies.
  RunAsync([this, user, origin](Ref<AsyncContext>) -> Task<> {
    // The sheet offers different safety options for somebody who is blocked, so the profile has to
    // come first. If the request throws, no sheet opens.
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(user->Id);
    ShowMemberOptions(user, profile->UserStatus.IsBlocked, origin);
  });
}

void UIConversationInfo::ShowMemberOptions(const Ref<User>& user, bool isBlocked, const Ref<VisualElement>& origin) {
  using enum UIActionSheet::ButtonType;
  const auto& self = User::Local()->Id;
  UIActionSheet::Category roles, safety;
  // Adds a role button if it is offered and this is a group. The member pointer names the list of
  // a fresh ConversationChange that gets the user: promoting u7 puts "u7" into PromotedAdminIds
  // and touches no other list.
  auto add = [&](bool isOffered, UIActionSheet::ButtonType type, std::string icon, LocalizedString title,
                 std::vector<std::string> ConversationChange::*ids) {
    if (!isOffered || !_conversation->IsGroup()) return;
    // The button keeps its own conversation and id and runs through Async::Run, not through the
    // view's RunAsync, so the change does not hang on this page.
    roles.Buttons.push_back({std::move(icon), title, type, [conversation = _conversation, ids, id = user->Id] {
      ConversationChange change;
      (change.*ids).push_back(id);
      Async::Run([conversation, change = std::move(change)] { return ChangeConversation(conversation, change); });
    }});
  };
  add(_conversation->CanPromote(self, user->Id), Regular, "icon-promote", Strings::promote_to_admin,
      &ConversationChange::PromotedAdminIds);
  add(_conversation->CanDemote(self, user->Id), Destructive, "icon-demote", Strings::remove_admin_rights,
      &ConversationChange::DemotedAdminIds);
  add(_conversation->CanRemove(self, user->Id), Destructive, "icon-remove", Strings::remove_from_group,
      &ConversationChange::RemovedMemberIds);
  safety.Buttons = SafetyOptions(user, isBlocked);
  std::vector<UIActionSheet::Category> categories;
  // Without a role to offer, the category is left out rather than shown empty. The safety options
  // are added in either case.
  if (!roles.Buttons.empty()) categories.push_back(std::move(roles));
  categories.push_back(std::move(safety));
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = std::move(categories)}, .Origin = origin});
}

}  // namespace Vaziza::UI
