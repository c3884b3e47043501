/*
 * Fills the room sheet from a provider and keeps it current. Instantiate stores the provider,
 * subscribes to its events and passes it to child views before the first SetUpUI. After that,
 * changed room info redraws everything, a changed head count only the count section, and voice
 * signals only the voice parts, these last just while the sheet is displayed.
 */
#include "screens/room/info/UIRoomInfo.h"

#include "core/signals/VoiceSignals.h"
#include "l10n/strings/screens/room/info.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "screens/room/info/UIRoomBoost.h"
#include "screens/room/info/UIRoomInfoChannels.h"
#include "screens/room/info/UIRoomInfoVisitorInfo.h"
#include "screens/room/voice/UIRoomInfoHostControls.h"
#include "screens/room/voice/UIRoomInfoVoiceControls.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfo, UIView)

Ref<UIRoomInfo> UIRoomInfo::Instantiate(std::shared_ptr<IRoomInfoProvider> provider) {
  auto view = UIView::Instantiate<UIRoomInfo>();
  view->_provider = std::move(provider);
  // A plain pointer is enough, as OnDispose clears the listeners; the provider is shared and may
  // live longer than the view.
  view->_listening.push_back(view->_provider->RoomInfoUpdated.Add([view = view.get()] { view->SetUpUI(); }));
  view->_listening.push_back(
      view->_provider->RoomPlayerCountUpdated.Add([view = view.get()] { view->SetUpPlayerCountUI(); }));
  view->_channels->Bind(*view->_provider);
  view->_roomBoost->Bind(*view->_provider);
  view->_visitorInfo->Bind(*view->_provider);
  view->_hostControls->Bind(*view->_provider);
  // Comes after the child views are bound: _roomBoost uses its provider here without a test.
  view->SetUpUI();
  return view;
}

void UIRoomInfo::Bind() {
  // The presses read _provider when they happen, so it need not be set yet when they are bound.
  BindPress(*_header, [this] { _provider->OpenAdditionalInfo(); }, {.effect = PressEffect::NONE});
  BindPress(*_spectatorSection, [this] { _provider->OpenSpectatorList(); });
  BindPress(*_leaveButton, [this] { AskToLeave(); });
}

void UIRoomInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_provider) return;
  ListenWhileDisplayed<Signals::RoomChannelsUpdated>([this](auto&) { SetUpVoiceUI(); });
  ListenWhileDisplayed<Signals::RoomChannelsConnectionChanged>([this](auto&) { SetUpVoiceUI(); });
  // Voice signals are heard only while displayed, so this catches up on what changed before.
  SetUpVoiceUI();
}
void UIRoomInfo::OnDispose() { _listening.clear(); }

void UIRoomInfo::SetUpUI() {
  _roomName->SetEmojiPrelocalizedText(_provider->RoomName());
  _roomOwner->SetPrelocalizedText(_provider->RoomOwnerDisplayName());
  _roomIcon->Load(_provider->ThumbnailUrl(), {.resizeMode = ImageResizeMode::ScaleToFill});
  SetUpPlayerCountUI();
  _roomBoost->SetUpUI();
  SetUpVoiceUI();
}

void UIRoomInfo::SetUpPlayerCountUI() {
  const auto info = _provider->Room()->Info();
  const auto players = _provider->Room()->Players();
  // Players who are not human are left out: five players, two of them bots, count as three.
  const auto people = std::ranges::count_if(players, [](auto* player) { return player->IsHumanPlayer(); });
  _playerCount->SetPluralText(Strings::x_here, double(people));
  _adultsOnlyLabel->SetDisplay(info->Requires18Plus);
  _spectatorSection->SetDisplay(info->SpectatorCount > 0);
  _spectatorCount->SetPluralText(Strings::num_spectators, info->SpectatorCount);
}

void UIRoomInfo::SetUpVoiceUI() {
  _voiceControls->SetUpUI();
  _visitorInfo->SetUpUI();
  _hostControls->SetUpUI();
}

void UIRoomInfo::AskToLeave() {
  using Menu = UIGenericMenu;
  // The callback for yes uses nothing of this view, so the answer still works if the sheet has
  // closed under the menu.
  Menu::Open({.Title = Strings::exit_room,
              .Icon = Menu::IconType::Alert,
              .Sign = "icon-leave",
              .Content = Engine::Make<UILabel>(Strings::you_want_to_leave_room),
              .Buttons = {{.Type = Menu::ButtonType::Primary25, .Text = Strings::yes,
                           .Callback = [] { Module::Get<ICurrentRoom>().UnloadRoom(false); }},
                          Menu::Button::Cancel()}});
}

void UIRoomInfo::UpdateRadio(const RadioStation&) { SetUpUI(); }

}  // namespace Vaziza::UI
