/*
 * Fills the first page of the settings. Bind ties the rows, found by their names in the markup, to
 * pages, links and commands, while UpdateUI sets what depends on the account: warnings, staff
 * rows, the monthly gold and whether one may sign out. UpdateUI runs at each display and again
 * when the registration or the notification settings report a change, so it reads everything
 * afresh and stores nothing. Choosing a style and signing out wait for an answer and therefore run
 * as coroutines.
 */
#include "screens/settings/UISettings.h"

#include "commands/Account.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/People.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "device/AppInfo.h"
#include "device/Platform.h"
#include "device/Settings.h"
#include "l10n/strings/screens/settings.h"
#include "net/InBackground.h"
#include "notify/NotificationSettings.h"
#include "screens/main/SessionKeeper.h"
#include "screens/people/Referrals.h"
#include "screens/people/UserOptions.h"
#include "screens/places/room/UIMyRooms.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/ConnectedAccounts.h"
#include "screens/settings/DeveloperSettings.h"
#include "screens/settings/DeviceSettings.h"
#include "screens/settings/Notifications.h"
#include "screens/settings/Privacy.h"
#include "screens/settings/PromoCode.h"
#include "screens/settings/Settings.h"
#include "screens/settings/UIManageSubscription.h"
#include "screens/start/ProfileRegistration.h"
#include "shop/IPremiumManager.h"
#include "shop/Subscription.h"
#include "social/AccountManager.h"
#include "social/RegistrationStatus.h"
#include "social/User.h"
#include "social/UserSupportManager.h"
#include "ui/texts/InternalLinkProcessor.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UISettings, UISettingsView)

void UISettings::Bind() {
  SetReportToAnalytics(true);
  // These two rows use OnAccountPress and not Opens, so that the prompt to register can step in at
  // the moment of the press.
  OnAccountPress<UIAccountManagementSettings>("_accountManagementButton");
  OnAccountPress<UIConnectedAccounts>("_connectedAccountsButton");
  Opens<UIPrivacySettings>("_privacyButton");
  Opens<UINotificationSettings>("_notificationsButton");
  Opens<UISoundSettings>("_soundButton");
  Opens<UILanguageSettingsMenu>("_languageButton");
  Opens<UIAppearanceSettings>("_appearanceButton");
  Opens<UIAppIconSettings>("_appIconButton");
  Opens<UIPerformanceSettings>("_performanceButton");
  Opens<UIAccessibilitySettings>("_accessibilityButton");
  Opens<UIHomeSpawnSettings>("_homeSpawnButton");
  Opens<UIGrabSettings>("_grabsButton");
  Opens<UIRoomSubscriptions>("_manageRoomSubscriptionsButton");
  Opens<UIRedeemPromoCode>("_redeemPromoCodeButton");
  // The row has to be in the markup even where promo codes are not shown, because Find throws when
  // a name is missing. Here it is only hidden.
  Find("_redeemPromoCodeButton").SetDisplay(Platform::Current().ShowPromoCodes);
  Opens<UIModeratorSettings>("_moderatorButton");
  Opens<UIDeveloperSettings>("_developerButton");

  // Each row is paired with a pointer to the method that it calls. The manager is looked up at the
  // press, not now, so a press while there is none does nothing.
  const std::pair<std::string_view, void (UserSupportManager::*)()> help[] = {
      {"_communityGuidelinesButton", &UserSupportManager::ShowCommunityGuidelines},
      {"_faqButton", &UserSupportManager::ShowFaq},
      {"_supportCenterButton", &UserSupportManager::ShowSupportCenter}};
  for (auto [row, show] : help) {
    OnPress(row, [show] {
      if (auto* support = UserSupportManager::Instance()) (support->*show)();
    });
  }
  OnPress("_transactionHistoryButton", [] {
    ProcessDeepLink(DeepLinkBuilder::BuildWebPageLink("account/transaction-history", true));
  });
  // The rows hold pointers to the addresses in SocialMediaUrls. Each lambda copies its pointer,
  // since this array is gone when Bind returns.
  const std::pair<std::string_view, const SocialMediaUrl*> pages[] = {{"_facebookButton", &SocialMediaUrls::Facebook},
                                                                      {"_instagramButton", &SocialMediaUrls::Instagram},
                                                                      {"_discordButton", &SocialMediaUrls::Discord},
                                                                      {"_twitterButton", &SocialMediaUrls::Twitter}};
  for (auto [button, page] : pages) {
    BindPress(Find(button), [page] { ScheduleCommand(RouteToSocialUrl{*page}); });
  }
  OnPress("_manageSubscriptionButton", UIManageSubscription::Open);
  OnPress("_findFriendsButton", [] { ScheduleCommand(RouteToFindFriends()); });
  OnPress("_inviteButton", OpenReferrals);
  OnPress("_shareUserButton", [this] { ShareUser(); });
  BindPress(*_signOutButton, [this] { SignOut(); });

  // The picker works with indexes, and these are cast straight to StylePreference and back, so the
  // names must keep the order of that enum. With nobody signed in, Get gives -1, which matches no
  // name and leaves the value blank. The function that Offers returns is kept for ChooseStyle.
  _showStyle = Offers(
      "_stylePreferenceButton",
      {.Title = Strings::style_preference,
       .Description = Strings::pick_your_style,
       .Names = {Strings::gender_feminine, Strings::gender_masculine, Strings::anything},
       .Get = [] { return User::Local() ? static_cast<int>(ToStylePreference(User::Local()->Gender)) : -1; },
       .Set = [this](int style) { ChooseStyle(static_cast<StylePreference>(style)); }});
  // The result is not read here: UpdateUI asks the manager for its settings and runs again on
  // NotificationSettingsUpdated. The task captures the manager and not the page, so it does not
  // depend on the page staying open.
  if (auto* notifications = Module::TryGet<INotificationSettingsManager>()) {
    Async::Run([notifications] {  // for the warning alone
      return InBackground("UISettings.LoadNotifications", notifications->GetNotificationSettingsAsync());
    });
  }
  _version->SetText(Strings::version, fmt::format("{} ({})", AppInfo::Current().Version, AppInfo::Current().BuildId));
}

void UISettings::Reset() {
  // Resets the stack of pages that this one stands in. Outside of a navigation controller there is
  // nothing to reset.
  if (auto* pages = NavigationController()) pages->Reset();
}

// The servers may want those to be asked first who could not even sign in again.
template <class Page>
void UISettings::OnAccountPress(std::string_view row) {
  // The registration is read at each press, so a change since Bind counts. If it wants a prompt,
  // Page is not even made; without any registration the page opens as usual.
  OnPress(row, [this] {
    const auto registration = Registration();
    if (registration && registration->PromptRegistration) return UIProfileRegistration::Prompt();
    Push(UIView::Instantiate<Page>());
  });
}

void UISettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  // Both listeners last only while the page is displayed. The UpdateUI at the end catches up with
  // whatever changed while nobody listened.
  ListenWhileDisplayed<Signals::RegistrationStatusUpdated>([this](auto&) { UpdateUI(); });
  ListenWhileDisplayed<NotificationSettingsUpdated>([this](auto&) { UpdateUI(); });
  UpdateUI();
}

void UISettings::UpdateUI() {
  const auto user = User::Local();
  // With nobody signed in, both the staff section and the developer row are hidden.
  _staffSection->SetDisplay(user && user->HasModPrivilege());
  _developerButton->SetDisplay(user && user->IsAdmin());

  const auto registration = Registration();
  const bool isRegistered = registration && registration->HasRegistration();
  // A user without a registration can press this only if ImmediateSignOut is set, and the warning
  // below shows either way. With no user at all the button stays enabled.
  _signOutButton->SetEnabled(isRegistered || !user || Settings::ImmediateSignOut.Get());
  _signOutWarningLabel->SetDisplay(!isRegistered);
  // It takes both a password and a PIN to be without a warning, and a missing registration counts
  // as not secure. An unverified address adds a warning only where verification is enabled.
  const bool isSecure = registration && registration->HasPassword && Settings::PinEnabled;
  const bool lacksEmail = IsEmailVerificationEnabled() && registration && !registration->IsEmailVerified;
  _accountManagementButton->SetWarning(!isSecure || lacksEmail);

  const auto* premium = Module::TryGet<IPremiumManager>();
  // No manager, no active or pending subscription and no details about it all end the same way:
  // gold is 0, the value is an empty string, and the row hides its label. A stipend of 1500 is
  // formatted as gold per month.
  const auto subscription = premium && premium->IsSubscriptionActiveOrPending() ? premium->ActiveSubscriptionInfo() : nullptr;
  const int gold = subscription ? subscription->Features.GoldStipend : 0;
  Find<UISettingButton>("_manageSubscriptionButton")
      .SetValue(gold > 0 ? Strings::subscription_gold_per_month.Format(LocalizedValue::Numeric(gold)) : "");

  auto* notifications = Module::TryGet<INotificationSettingsManager>();
  const auto settings = notifications ? notifications->Settings() : nullptr;
  // Settings that have not come yet are null and give no warning.
  _notificationsButton->SetWarning(settings && settings->AreNotificationsOff());
}

void UISettings::ChooseStyle(StylePreference style) {
  RunAsync([this, style](Ref<AsyncContext>) -> Task<> {
    // The picker has put the new name on the row before this runs. When the coroutine ends, by
    // success or by an error, the row is drawn again from the gender that the user really has.
    const Connection showAgain([this] { _showStyle(); });  // a refused choice goes back
    co_await Module::Get<AccountManager>().UpdateGenderAsync(ToGender(style));
  });
}

void UISettings::ShareUser() {
  if (User::Local()) ShareProfile(*User::Local(), Find("_shareUserButton").WorldBound());
}

void UISettings::SignOut() {
  // This lambda and the one inside it capture nothing of the page, so signing out can go on after
  // the page has closed.
  RunAsync([](Ref<AsyncContext>) -> Task<> {
    const bool isSure = co_await UIGenericMenu::Confirm({.Title = Strings::sign_out,
                                                         .Icon = UIGenericMenu::IconType::Alert,
                                                         .Content = Engine::Make<UILabel>(Strings::are_you_sure)});
    // Whoever does not confirm stays signed in, and nothing has been changed by then.
    if (!isSure) co_return;
    // Apart from this page: in wide windows it closes with the room.
    co_await AsyncContext::Wait(Async::Run([] { return SessionKeeper::SignOut(); }));
  });
}

}  // namespace Vaziza::UI
