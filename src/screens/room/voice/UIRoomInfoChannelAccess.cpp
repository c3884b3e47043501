/*
 * Shows who may speak in a voice channel and lets the user change it. SetUp takes a channel, shows
 * its policy on the two switches and loads the allowed people; it runs again whenever
 * RoomChannelsUpdated brings a newer state of the same channel. Changes go the other way: the
 * switches are read by SendPermissions, which sends the policy to the channel manager. _channel is
 * what was last received, so the switches can be set back to it at any time.
 */
#include "screens/room/voice/UIRoomInfoChannelAccess.h"

#include "commands/People.h"
#include "l10n/strings/screens/room/voice.h"
#include "rooms/CurrentRoom.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/RoomPopups.h"
#include "screens/room/voice/UIRoomInfoChannelInvite.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoChannelAccess, UIView)

namespace {

// Somebody who may speak. Whoever does stands on the lit tile.
class UIRoomInfoChannelAllowedUserCell : public UIView {
  VIEW(UIRoomInfoChannelAllowedUserCell)

 public:
  void Show(const Ref<User>& user, const std::string& channelId) {
    auto& channels = Module::Get<IRoomChannelManager>();
    const auto where = channels.GetUserChannel(user->Id);
    // Somebody may be allowed here and yet be in another channel or in none; the tile is lit only
    // if the ids match.
    _stand->EnableInClassList("stand--lit", where && where->Id == channelId);
    _userThumbnail->Load(user);
    auto openProfile = [user] { ScheduleCommand(RouteToUserProfile{.User = user}); };
    _userThumbnail->SetUserClickListener([openProfile](auto&) { openProfile(); });
    BindPress(*_name, openProfile);
    SetNameWithBadgeText(*_name, user->ShownName(), NameBadgeOf(*user), true);
    _moreButton->SetDisplay(channels.CanRemoveUserFromPrivateVoiceChannel(user->Id, channelId));
    BindPress(*_moreButton, [this, userId = user->Id, channelId] {
      // ShowPeople may dispose of this cell while the sheet is open, hence the tie to it. The ids
      // are copied for the same reason.
      auto remove = WhileThere(*this, [this, userId, channelId] {
        RunAsync([=](Ref<AsyncContext>) {
          return Module::Get<IRoomChannelManager>().RemoveUserFromPrivateVoiceChannel(userId, channelId);
        }, {.modal = false});
      });
      OpenRoomActions({.Categories = {{{{.Icon = "icon-voice-muted",
                                         .Title = Strings::remove_from_voice,
                                         .Type = UIActionSheet::ButtonType::Destructive,
                                         .Action = std::move(remove)}}}}},
                      _moreButton.Get());
    });
  }

 private:
  BIND(VisualElement, _stand);
  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _name);
  BIND(UIButton, _moreButton);
};
VIEW_CLASS(UIRoomInfoChannelAllowedUserCell, UIView)

Task<std::vector<Ref<User>>> AllowedUsers(Ref<RoomChannel> channel) {
  std::vector<Ref<User>> people;
  // In a public channel everybody may speak, so there is no list to fetch.
  if (channel->AccessPolicy == ChannelAccessPolicy::Public) co_return people;
  for (int page = 0;; ++page) {
    const auto more = co_await Module::Get<IRoomChannelManager>().GetAllowedUsersAsync(channel->Id, page);
    const size_t known = people.size();
    // Checked against what has been gathered so far, including this page, as people may shift
    // between pages while they are fetched.
    std::ranges::copy_if(more.Users, std::back_inserter(people), [&](auto& user) { return !std::ranges::count(people, user); });
    // Also ends if a page brings nobody new, whatever HasMore says. If page 0 gave A and B and
    // page 1 gives B again, the size stays 2 and the loop stops instead of asking forever.
    if (!more.HasMore || people.size() == known) co_return people;
  }
}

}  // namespace

void UIRoomInfoChannelAccess::Open(Ref<RoomChannel> channel) {
  OpenRoomSheet(Instantiate(std::move(channel)), {.IsExpanded = true});
}

Ref<UIRoomInfoChannelAccess> UIRoomInfoChannelAccess::Instantiate(Ref<RoomChannel> channel) {
  auto view = UIView::Instantiate<UIRoomInfoChannelAccess>();
  view->SetUp(std::move(channel));
  return view;
}

void UIRoomInfoChannelAccess::Bind() {
  // Reads _channel at the press, so the invitation page gets the latest state.
  BindPress(*_inviteUserCell, [this] { UIRoomInfoChannelInvite::Open(_channel); });
  _privateChannel->RegisterCallback<Engine::ChangeEvent<bool>>([this](auto& change) {
    // Without an event, since this listener would otherwise be called again by its own change.
    _privateChannel->SetValueWithoutNotify(change.previousValue);  // until the user says that it is meant
    AskToSetPrivate(change.newValue);
  }).Keep();
  _friendsToggle->RegisterCallback<Engine::ChangeEvent<bool>>([this](auto&) {
    // Sent at once, without the question that the other switch asks.
    RunAsync([this](Ref<AsyncContext>) { return SendPermissions(); }, {.modal = false});
  }).Keep();
}

void UIRoomInfoChannelAccess::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scroll.Get()}));
  ListenWhileDisplayed<Signals::RoomChannelsUpdated>([this](auto& signal) {
    // The signal may be about other channels only; then nothing is touched.
    const auto updated = std::ranges::find(signal.UpdatedChannels, _channel->Id, &RoomChannel::Id);
    if (updated != signal.UpdatedChannels.end()) SetUp(*updated);
  });
}

void UIRoomInfoChannelAccess::SetUp(Ref<RoomChannel> channel) {
  // Replaced first, because ShowPolicy reads it.
  _channel = std::move(channel);
  ShowPolicy();
  // Updates may come faster than the pages load. Each run keeps its own Ref to the channel, and
  // only the newest may show its people, so a slow older answer cannot overwrite a later one.
  _loading.Run([this, channel = _channel](Newest::Turn turn) -> Task<> {
    const auto people = co_await AllowedUsers(channel);
    if (turn.IsNewest()) ShowPeople(people);
  });
}

void UIRoomInfoChannelAccess::ShowPolicy() {
  _privateChannel->SetValueWithoutNotify(_channel->AccessPolicy != ChannelAccessPolicy::Public);
  _friendsToggle->SetValueWithoutNotify(_channel->AccessPolicy == ChannelAccessPolicy::PrivateAndFriends);
  EnableInClassList("room-info-channel-access-public", _channel->AccessPolicy == ChannelAccessPolicy::Public);
}

void UIRoomInfoChannelAccess::ShowPeople(const std::vector<Ref<User>>& people) {
  // Clears all but the last child, which stays at the end. With four children the first three go;
  // new cells are then inserted just before the last one, which keeps them in the order of the
  // list.
  while (_invitedCells->ChildCount() > 1) {
    auto cell = _invitedCells->Children().front();
    DisposeElement(*cell);
    cell->RemoveFromHierarchy();
  }
  for (auto& user : people) {
    auto cell = UIView::Instantiate<UIRoomInfoChannelAllowedUserCell>();
    cell->Show(user, _channel->Id);
    _invitedCells->Insert(_invitedCells->ChildCount() - 1, cell);
  }
}

void UIRoomInfoChannelAccess::AskToSetPrivate(bool isPrivate) {
  RunAsync([this, isPrivate](Ref<AsyncContext>) -> Task<> {
    const auto title = isPrivate ? Strings::make_voice_private : Strings::make_voice_open_to_everyone;
    const auto text =
        isPrivate ? Strings::your_voice_channel_will_be_private : Strings::anyone_will_be_able_to_join_voice;
    if (!co_await UIGenericMenu::Confirm({.Title = title,
                                          .Icon = UIGenericMenu::IconType::Alert,
                                          .Content = Engine::Make<UILabel>(text)})) {
      co_return;
    }
    // SendPermissions reads the switches, so they are set before it is called, and without events,
    // which would ask or send a second time.
    _privateChannel->SetValueWithoutNotify(isPrivate);
    // Friends are never let in by this step: the outcome is Private or Public, and friends need
    // their own switch afterwards.
    _friendsToggle->SetValueWithoutNotify(false);
    co_await SendPermissions();
  });
}

Task<> UIRoomInfoChannelAccess::SendPermissions() {
  using enum ChannelAccessPolicy;
  // The friends switch counts only while the channel is private; in a public one its value is
  // ignored.
  const auto policy = !_privateChannel->Value() ? Public : _friendsToggle->Value() ? PrivateAndFriends : Private;
  // Lives until the request is over, then puts the switches back to what _channel says by that
  // time. An accepted change shows through the update that SetUp receives.
  const Connection end([this] { ShowPolicy(); });  // the servers may have refused
  co_await Module::Get<IRoomChannelManager>().UpdateChannel(_channel->Id, policy, {}, {}, true);
}

}  // namespace Vaziza::UI
