/*
 * Says what happens on the commands for popups, for the main screen and for toasts. Handlers under
 * OnGame are given the game and mostly pass the command on to it, while those under On have to
 * look at IGame::Instance themselves if they want it. Popups and alerts are offered to the game
 * first and open without it if no view comes back. Toasts are put together from the command and go
 * to Notify, with no need for a game.
 */
#include "commands/AskWhether.h"
#include "commands/Main.h"
#include "commands/Toasts.h"
#include "core/RichText.h"
#include "device/AppearanceManager.h"
#include "device/Palettes.h"
#include "device/audio/AVManager.h"
#include "device/audio/Sounds.h"
#include "l10n/strings/screens/main.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/RoomInfoPlayerIcons.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIBottomSheet.h"

namespace Vaziza {

using UI::UIGenericMenu;
using UI::UIPopup;
using UI::UIView;

namespace {

// In front of what there is, when no main screen could say where.
UI::PopupOpenConfig WithoutGame(const auto& popup) {
  // The command holds its parent weakly. If that is gone by now, lock() gives null and the popup
  // opens without a parent.
  return {.Animation = popup.Animation,
          .CloseOnBackgroundClick = popup.CloseOnBackgroundClick,
          .OnClosed = popup.OnClosed,
          .ParentView = popup.ParentView.lock(),
          .WalletConfig = popup.WalletConfig};
}

// The icon decides first, and only for one that is neither Unmuted nor Muted does it matter whose
// it is. The order of the last checks counts: the local player reads about their own missing
// permission even if the tint is Silenced, and another player with that tint is described as muted
// by the user.
void ExplainMicrophone(const ShowMicIconDescriptionToast& command) {
  using enum RoomInfoPlayerMicrophoneIcon;
  // The tint is worked out once and kept in the lambda. The last case below doesn't go through it
  // and so has no tint.
  auto show = [tint = TintColor(command.Tint)](std::string text, RoomInfoPlayerMicrophoneIcon icon) {
    Notify(Toast::WithIcon(std::move(text), std::string(UssClassName(icon)), tint));
  };
  const bool isSilenced = command.Tint == RoomInfoPlayerIconsTint::Silenced;
  if (command.Icon == Unmuted) return show(Strings::user_unmuted_mic.Format(command.UserName), Unmuted);
  if (command.Icon == Muted) return show(Strings::user_muted_mic.Format(command.UserName), Muted);
  if (command.IsLocalPlayer) return show(Strings::no_permission_to_speak, Disabled);
  if (isSilenced) return show(Strings::you_muted_user.Format(command.UserName), Muted);
  Notify(Toast::WithIcon(Strings::user_without_permission_to_speak.Format(command.UserName),
                         std::string(UssClassName(Disabled))));
}

}  // namespace

// --- Popups

COMMANDS(On<OpenPopup>([](auto& popup) -> Ref<UIView> {
           // Null comes from two cases, no game at all or a game that opened nothing, and both go
           // on to the fallback. Only there is the view put in a bottom sheet by this handler; the
           // game gets the popup as it came.
           auto opened = IGame::Instance ? IGame::Instance->OpenPopup(popup) : nullptr;
           if (opened) return opened;
           return UIPopup::Open(UI::UIBottomSheet::PutIn(popup.View, popup.Config), WithoutGame(popup),
                                popup.CommonNavigation);
         }),
         On<OpenAlert>([](auto& alert) -> Ref<UIView> {
           // The same two steps as for a popup, but the fallback opens the view as it is, without
           // a sheet around it.
           auto opened = IGame::Instance ? IGame::Instance->OpenAlert(alert) : nullptr;
           return opened ? opened : UIPopup::Open(alert.View, WithoutGame(alert));
         }),
         OnGame<OpenPopover>([](IGame& game, auto& popover) { return game.OpenPopover(popover); }),
         OnGame<OpenModal>([](IGame& game, auto& modal) { return game.OpenModal(modal); }),
         OnGame<OpenFullscreen>([](IGame& game, auto& screen) { return game.OpenInFullScreen(screen); }),
         On<OpenActionSheetPopup>([](auto& sheet, auto& executor) {
           // Goes back to the executor as a popover instead of being opened here, so action sheets
           // and popovers take the same route.
           return executor.OpenPopupRoute(OpenPopover{.View = UI::UIActionSheet::Instantiate(sheet.Configuration),
                                                      .Origin = sheet.Origin,
                                                      .ParentView = sheet.Parent,
                                                      .Config = UI::PopupConfig::ActionSheet()});
         }),
         On<AskWhether>([](auto& question) {
           using enum UIGenericMenu::ButtonType;
           // HasNo decides about the buttons, IsDestructive below only about the icon. With HasNo
           // there is a Destructive button followed by Cancel, without it a single Primary one. A
           // question with HasNo but without IsDestructive therefore shows a Destructive button
           // under the Alert icon.
           std::vector<UIGenericMenu::Button> buttons = {
               {.Type = question.HasNo ? Destructive : Primary, .Text = question.Yes}};
           if (question.HasNo) buttons.push_back(UIGenericMenu::Button::Cancel());
           // Answer receives what Confirm returns at once, while the question is still open.
           // Nothing here waits for the user.
           question.Answer(UIGenericMenu::Confirm(
               {.Title = question.Title,
                .Icon = question.IsDestructive ? UIGenericMenu::IconType::Destructive : UIGenericMenu::IconType::Alert,
                .Content = UI::UILabel::PreLocalized(question.Text),
                .Buttons = std::move(buttons)}));
         }),
         On<OpenRoomInfoPopup>([](auto& wrapped, auto& executor) {
           auto* game = IGame::Instance;
           // The popup is executed as a command of its own. With a game it first gets the
           // container for room info as its parent, without one it goes on unchanged.
           executor.Execute(game ? wrapped.Popup.WithParent(game->RoomInfoPopupsContainer()) : wrapped.Popup);
         }),

         // --- The main screen
         OnGame<OpenInInbox>([](IGame& game, auto& command) {
           // A page of the main screen would be hidden behind open popups, so a view that arrives
           // while there are some is opened in full screen, above them. Without a view there is
           // nothing to lift out, and the inbox is asked even if two popups are open.
           auto container = game.FullScreenPopupsContainer();
           if (command.View && container && container->ChildCount() > 0) {
             ScheduleCommand(OpenFullscreen{.View = command.View});
           } else {
             game.OpenInInbox(command.View);
           }
         }),
         OnGame<OpenInShop>([](IGame& game, auto& command) { game.OpenInShop(command.View); }),
         OnGame<OpenInFeed>([](IGame& game, auto& command) { game.OpenInFeed(command.View); }),
         OnGame<ShowGifts>([](IGame& game, auto&) { game.ShowGifts(); }),
         OnGame<RouteToInbox>([](IGame& game, auto&) { game.ShowInbox(); }),
         OnGame<RouteToFeed>([](IGame& game, auto& command) { game.ShowFeed(command.Tab); }),
         OnGame<RouteToRoomDirectory>([](IGame& game, auto&) { game.ShowDirectory(); }),
         OnGame<ShowVirtualWorld>([](IGame& game, auto&) { game.ShowWorld(); }),
         OnGame<OpenHamburgerMenu>([](IGame& game, auto&) { game.OpenHamburgerMenu(); }),
         OnGame<CloseHamburgerMenu>([](IGame& game, auto&) { game.CloseHamburgerMenu(); }),
         OnGame<PushToCurrentNavigationStack>([](IGame& game, auto& command) {  // sheets would lie on it
           game.ClosePopupsAndPushToNavigationStack(command.Content);
         }),
         OnGame<ClosePopupsAndPush>([](IGame& game, auto& command) {
           // Does the same as the push above: both commands close the popups before the view goes
           // on the stack.
           game.ClosePopupsAndPushToNavigationStack(command.Content);
         }),
         OnGame<EnterEditor>([](IGame& game, auto&) { game.EnterEditor(); }),
         OnGame<ExitEditor>([](IGame& game, auto&) { game.ExitEditor(); }),
         On<PlayAlertSound>([](auto&) {
           // Without an audio manager the alert stays silent.
           if (auto* sounds = AVManager::Instance()) sounds->PlaySound(Sounds::Alert());
         }),
         On<ChangeAppearance>([](auto& command) { UI::AppearanceManager::SetAppearance(command.Appearance); }),

         // --- Toasts
         On<ShowConfirmationToast>([](auto& command) {
           // The toast has to be complete before Notify, which takes it over: after the move it
           // can't be changed from here.
           auto toast = Toast::Confirmation(command.Message);
           toast->ClearsQueue = command.ShouldClearQueue;
           toast->OnClick = command.OnClick;
           Notify(std::move(toast));
         }),
         On<ShowContentShareToast>([](auto& command) { Notify(Toast::WithIcon(command.Message, "icon-link")); }),
         On<ShowIconTextToast>([](auto& command) { Notify(Toast::WithIcon(command.Message, command.IconClass)); }),
         On<ShowUserMutedToast>([](auto& command) {
           // A name may contain rich text tags. They are taken out so that the name can't change
           // how the rest of the message looks.
           Notify(Toast::WithIcon(Strings::you_muted_user.Format(RichTextUtils::RemoveAllTags(command.UserName)),
                                  "room-info-player-cell-mute-icon-muted", UI::Basic::Destructive));
         }),
         On<ShowUserUnmutedToast>([](auto& command) {
           Notify(Toast::WithIcon(Strings::you_unmuted_user.Format(RichTextUtils::RemoveAllTags(command.UserName)),
                                  "room-info-player-cell-mute-icon-unmuted", UI::Granite::Bonito()));
         }),
         On<ShowMicIconDescriptionToast>(ExplainMicrophone),
         On<ShowDeafenedIconDescriptionToast>([](auto& command) {
           Notify(Toast::WithIcon(Strings::user_deafened, "icon-deafened", TintColor(command.Tint)));
         }),
         On<ShowNoPermissionsToJoinChannelToast>([](auto&) {
           Notify(Toast::WithIcon(Strings::no_permission_to_enter_channel, "icon-trade-locked"));
         }),
         On<ShowLiveSessionToast>([](auto& command) { Notify(Toast::WithIcon(command.Message, "icon-proximity")); }))

}  // namespace Vaziza
