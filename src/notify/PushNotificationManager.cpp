/*
 * Connects the platform's push provider to the program and reminds the user of full energy and
 * free boxes. What a push carries is turned into a command by ParseCommand and scheduled. Updates
 * of the shop page and of the event wallet schedule a reminder or cancel it. A scheduled reminder
 * is a task in _reminders that checks the user's settings, waits for its time and hands a
 * notification to InAppNotificationManager, so it needs the program to be running.
 */
#include "notify/PushNotificationManager.h"

#include "analytics/ShopTracking.h"
#include "app/UIApplication.h"
#include "commands/DeepLink.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/Shop.h"
#include "core/DelayUntil.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "events/EventManager.h"
#include "events/EventWallet.h"
#include "l10n/strings/notify.h"
#include "net/InBackground.h"
#include "notify/InAppNotifications.h"
#include "notify/NotificationSettings.h"
#include "notify/Settings.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomInfo.h"
#include "shop/CatalogueSignals.h"
#include "shop/ShopPage.h"
#include "shop/ShopSignals.h"
#include "social/User.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(PushNotificationManager)

namespace {

using Switch = bool NotificationSettings::*;

Task<bool> IsWanted(std::string identifier, Switch channel) {
  const auto settings = co_await Module::Get<INotificationSettingsManager>().LoadCachedNotificationSettingsAsync();
  // channel is a pointer to a member: with &NotificationSettings::PushEnabled this reads
  // PushEnabled.
  if (!(*settings.*channel)) co_return false;
  auto* setting = settings->Find(identifier);
  if (!setting) Log::Warning("PushNotificationManager: {} was not found in notification settings.", identifier);
  // A setting that the servers don't list counts as unwanted.
  co_return setting && setting->Current != NotificationSetting::Value::Off;
}

// For reminders, which nobody has asked for: whoever has no connection isn't told of it.
Task<bool> IsReminderWanted(std::string identifier, Switch channel) {
  bool isWanted = false;
  co_await KeepAsking("PushNotificationManager.Remind", [&]() -> Task<> {
    // Written by reference from the inner task; the outer coroutine waits for it, so isWanted
    // lives long enough. It stays false if no answer comes.
    isWanted = co_await Async::Wait(IsWanted(identifier, channel));
  });
  co_return isWanted;
}

// "Come back" is for whoever is elsewhere.
bool IsAtEvent() {
  const auto* events = Events::EventManager::Instance();
  const auto* current = Module::TryGet<ICurrentRoom>();
  // Without a current room, or without its info, the user counts as elsewhere.
  const auto info = current && current->Room() ? current->Room()->Info() : nullptr;
  return events && info && events->IsEventRoom(info->Address);
}

std::string ToServerIdentifier(LocalNotifications kind) {
  return kind == LocalNotifications::EnergyRefill ? "events/energy-full" : "shop/free-blind-box";
}

}  // namespace

Task<> PushNotificationManager::LoadAsync(Ref<AsyncContext> context) {
  _provider = UIApplication::PushNotificationProvider();
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (!end.UserLeft()) return;
    // Reminders belong to the user who left; a session that ends in another way keeps them.
    _reminders.clear();
    if (_provider) _provider->SetUser(std::nullopt);
  });
  ListenWhileLoaded<Shop::ShopPageUpdated>([this](auto& update) { RemindOfFreeBox(*update.ShopPage); });
  ListenWhileLoaded<Signals::EventWalletUpdated>([this](auto&) { RemindOfEnergy(); });
  // The listeners above work without a provider, as reminders are shown by the program itself;
  // those below need one.
  if (!_provider) co_return;
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    if (const auto& user = User::Local()) _provider->SetUser(user->Id);
  });
  WhileLoaded(_provider->OnNotification.Add([](const Data& data) {
    // A push without a known key gives an empty command and is passed over here.
    if (auto command = ParseCommand(data)) ScheduleCommand(std::move(command));
  }));
  WhileLoaded(_provider->OnPermissionChanged.Add(
      [](bool isGranted) { Signal::Dispatch(Signals::PushNotificationsPermissionChanged{isGranted}); }));
  WhileLoaded(_provider->OnNativePushTokenAssigned.Add(
      [](auto token) { Signal::Dispatch(Signals::PushNotificationsNativeTokenAssigned{token.value_or("")}); }));
  co_await _provider->LoadAsync(std::move(context));
}

void PushNotificationManager::Unload() {
  _reminders.clear();
  // Emptied before the provider unloads, so whatever calls back meanwhile finds none.
  if (auto provider = std::exchange(_provider, nullptr)) provider->Unload();
}

NativePermission PushNotificationManager::NativePermission() const {
  return _provider ? _provider->NativePermission() : Vaziza::NativePermission::NotDetermined;
}

void PushNotificationManager::RequestPermission() {
  if (Settings::ShownPushNotificationsPrompt.Get()) return;
  // With nobody to ask, the prompt counts as shown, so later calls return at once.
  if (!_provider) return Settings::ShownPushNotificationsPrompt.Set(true);
  _provider->RequestPermission([](Vaziza::NativePermission permission) {
    // No decision leaves the flag unset, and the next call asks again.
    if (permission == Vaziza::NativePermission::NotDetermined) return;
    Settings::ShownPushNotificationsPrompt.Set(true);
    Signal::Dispatch(
        Signals::PushNotificationsPermissionChanged{permission == Vaziza::NativePermission::Authorized});
  });
  _provider->Initialize();
}

Task<bool> PushNotificationManager::CheckPushNotificationPermission(std::string identifier) {
  if (!IsPermissionGranted()) co_return false;
  co_return co_await IsWanted(std::move(identifier), &NotificationSettings::PushEnabled);
}

void PushNotificationManager::ScheduleNotification(LocalNotifications kind, std::string message, Clock::Utc fireTime,
                                                   std::string mediaUrl, std::string deeplinkUrl) {
  _reminders[kind].Run([=]() -> Task<> {
    const auto identifier = ToServerIdentifier(kind);
    // Push is asked before the wait and in-app after it, so a reminder needs both, and an in-app
    // switch turned off meanwhile still counts.
    if (!co_await IsReminderWanted(identifier, &NotificationSettings::PushEnabled)) co_return;
    co_await DelayUntil(fireTime);
    // Asked after the wait, since what matters is where the user is when the energy is full.
    if (kind == LocalNotifications::EnergyRefill && IsAtEvent()) co_return;
    if (!co_await IsReminderWanted(identifier, &NotificationSettings::InAppEnabled)) co_return;
    auto* banners = InAppNotificationManager::Instance();
    if (!banners) co_return;
    InAppNotification notification{.Identifier = identifier, .Message = message};
    if (!mediaUrl.empty()) notification.Parts[Banner::Position::Left] = {.ImageUrl = mediaUrl};
    // A link that can't be parsed leaves the command empty; the notification is still added.
    if (auto link = DeepLinkParser::Parse(deeplinkUrl)) notification.Command = DeepLinkProcessor::ParseCommand(*link);
    banners->Add(std::move(notification));
  });
}

// The shop's first page knows of all that is free; the others only of what they have.
void PushNotificationManager::RemindOfFreeBox(const Shop::ShopPage& page) {
  // An empty page other than the first leaves the reminder as it is; an empty first page cancels
  // it below.
  if (page.PageId != Shop::ShopPageIdentifier::Storefront && page.Offers.empty()) return;
  std::optional<Clock::Utc> next;
  for (auto& offer : page.Offers) {
    if (offer->Type != fbs::shop::ShopPageOfferType::FreeSpin) continue;
    // The earliest counts: offers free at 14:00 and 12:00 give 12:00. value_or lets the first one
    // compare with itself.
    next = std::min(next.value_or(offer->AvailableInUtc), offer->AvailableInUtc);
  }
  // A box that is free already needs no reminder.
  if (!next || *next <= Clock::Current().UtcNow()) return CancelScheduledNotification(LocalNotifications::FreeBlindBox);
  ScheduleNotification(LocalNotifications::FreeBlindBox, Strings::free_blind_box_waiting, *next, "",
                       DeepLinkBuilder::BuildMainShopLink());
}

// Studio events need none, and nobody can come back to an event that is over.
void PushNotificationManager::RemindOfEnergy() {
  auto* events = Events::EventManager::Instance();
  const auto event = events ? events->ActiveEvent() : nullptr;
  const auto wallet = events ? events->Wallet() : nullptr;
  const bool isNeeded = event && wallet && event->Type != fbs::events::AnyEvent::studio_StudioEvent;
  // FullAt may give no time either, and then the reminder is cancelled too.
  const auto fullAt = isNeeded ? wallet->Energy.FullAt() : std::nullopt;
  if (!fullAt) return CancelScheduledNotification(LocalNotifications::EnergyRefill);
  const auto link = event->RoomCodename ? DeepLinkBuilder::BuildRoomCodeLink(*event->RoomCodename)
                                        : DeepLinkBuilder::BuildWorldLink(event->WorldId.value_or(""));
  ScheduleNotification(LocalNotifications::EnergyRefill, Strings::energy_refilled_notification, *fullAt,
                       event->HudImageUrl, link);
}

// The first key that has a text decides.
AppCommand PushNotificationManager::ParseCommand(const Data& data) {
  auto find = [&](const char* key) -> std::optional<std::string> {
    const auto found = data.find(key);
    // A key that is there without a text counts as missing, so the next one is tried.
    return found == data.end() ? std::nullopt : found->second;
  };
  if (auto url = find("deeplinkUrl")) {
    const auto link = DeepLinkParser::Parse(*url);
    // A link that can't be parsed ends the search with an empty command, even if other keys have a
    // text.
    return link ? DeepLinkProcessor::ParseCommand(*link) : AppCommand();
  }
  if (auto name = find("username")) return RouteToUserProfileWithUsername{*name};
  // Must come before conversationId, which a call may carry as well: voiceCallId 7 with
  // conversationId 3 leads to the call, not to the conversation.
  if (auto id = find("voiceCallId")) return RouteToVoiceCall{*id, find("conversationId").value_or("")};
  if (auto id = find("conversationId")) return RouteToConversation{*id};
  if (auto id = find("postId")) return RouteToPost{*id};
  if (auto id = find("crewId")) return RouteToCrewProfileWithId{*id};
  if (auto id = find("roomId")) return RouteToRoom{std::make_shared<RoomAddress>(RoomAddress::OfRoom(*id))};
  if (auto code = find("roomCode")) return RouteToRoom{std::make_shared<RoomAddress>(RoomAddress::OfCodeName(*code))};
  if (auto id = find("iapSaleId")) return RouteToSale{*id, ShopTracking::IapSaleSource::Push};
  return {};
}

}  // namespace Vaziza
