/*
 * Ties each line of the menu to a command and keeps what the lines say up to date. Most go through
 * Lead, which hides a line whose command can't be carried out; the others work out at the press
 * where they go. Each schedules its destination first and the closing of the menu after it. When
 * the menu comes on display, it fills in the user, the crew and the marks for news, and then hides
 * the groups in which no line is left.
 */
#include "screens/main/UIHamburgerMenu.h"

#include "commands/Account.h"
#include "commands/Events.h"
#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/signals/UserSignals.h"
#include "events/missions/MissionsManager.h"
#include "l10n/strings/screens/main.h"
#include "net/LinkSettings.h"
#include "screens/main/CommandTable.h"
#include "screens/people/Referrals.h"
#include "screens/places/room/UIMyRooms.h"
#include "screens/settings/UISettings.h"
#include "shop/CashShopPage.h"
#include "shop/IPremiumManager.h"
#include "social/Crew.h"
#include "social/UnseenIndicators.h"
#include "social/User.h"
#include "social/UserProfileMode.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UIScrollView.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHamburgerMenu, UIView)

// Lines that lead nowhere yet are left out.
void UIHamburgerMenu::Lead(Engine::VisualElement& element, const AppCommand& command) {
  element.SetDisplay(CanCarryOut(command));
  // Captures a copy of the command, as the reference may be to a temporary that is gone by the
  // time of the press.
  BindPress(element, [command] {
    ScheduleCommand(command);
    ScheduleCommand(CloseHamburgerMenu());
  });
}

// To the one on which the user is, else to those on offer; none: there are no missions.
static AppCommand WayToMissions() {
  const auto* missions = MissionsManager::Instance();
  // An empty command stands for "no way there"; OnDisplayBegin hides the quests line on it.
  if (!missions) return {};
  if (!missions->Campaigns().empty()) return RouteToActiveMission{missions->Campaigns().front()->UserCampaignId};
  if (missions->AvailableCampaigns().empty()) return {};
  return RouteToMissionSelection{missions->AvailableCampaigns().front()->CampaignId};
}

void UIHamburgerMenu::Bind() {
  Lead(*_searchButton, ShowUniversalSearch());
  // Holds the user as of Bind; the name and picture are read again at each display.
  const RouteToUserProfile toProfile{.User = User::Local(), .OpenProfileTab = true};
  Lead(*_profileButton, toProfile);
  Lead(*_thumbnail, toProfile);
  Lead(*_editAvatarCell, OpenCloset{.Animation = UIPopup::Animation::SlideAndFadeBottom});
  Lead(*_dailyRewardsCell, RouteToCashShop{.Page = CashShopPage::DailyRewards});
  Lead(*_savedCell, RouteToSavedItems());
  Lead(*_myItemsCell, OpenMyItems());
  Lead(*_marketplaceCell, OpenMarketplace());
  Lead(*_salesCell, RouteToCashShop{.Page = CashShopPage::Sales});
  Lead(*_deZuroCell, RouteToPremiumOverview());
  Lead(*_creatorCenterCell, RouteToWebPage{.Path = "", .Root = LinkSettings::Current().creatorPortalHost});
  Lead(*_supportCenterCell, ShowSupportCenter());
  // Finds the way at the press and not here, because the missions may change while the menu
  // exists.
  BindPress(*_dailyQuestsCell, [] {
    ScheduleCommand(WayToMissions());
    ScheduleCommand(CloseHamburgerMenu());
  });
  // Builds the page when it is asked for. User::Local() is dereferenced, so somebody must be
  // logged in by then.
  BindPress(*_myRoomsCell, [] {
    ScheduleCommand(OpenFullscreen{.View = UIMyRooms::Instantiate(*User::Local())});
    ScheduleCommand(CloseHamburgerMenu());
  });
  BindPress(*_settingsCell, [] {
    ScheduleCommand(OpenFullscreen{.View = Instantiate<UISettings>()});
    ScheduleCommand(CloseHamburgerMenu());
  });
  BindPress(*_inviteFriendsCell, [] {
    OpenReferrals();
    ScheduleCommand(CloseHamburgerMenu());
  });
  // Leaves gold as the one currency shown.
  _wallet->ClearAllCurrencies();
  _wallet->AddCurrency(CurrencyCost::CurrencyType::Gold);
}

void UIHamburgerMenu::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<WalletTap>([](auto&) { ScheduleCommand(CloseHamburgerMenu()); });
  WhileDisplayed(Indicators::Follow([this](auto& unseen) { ShowUnseen(unseen); }));
  const auto* premium = Module::TryGet<IPremiumManager>();
  const bool isSubscriber = premium && premium->IsSubscriptionActiveOrPending();
  if (const auto& user = User::Local()) {
    _thumbnail->Load(user);
    SetNameWithBadgeText(*_displayName, user->ShownName(), isSubscriber ? UserNameBadge::DEZuro : UserNameBadge::None);
    _username->SetPrelocalizedText(user->Handle());
  }
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {
    // Other users' updates arrive here too, and just a change of the local user's crew matters.
    if (signal.User->IsLocal() && signal.CrewChanged()) ShowCrew();
  });
  // This and the next two lines decide which cells are displayed, so they have to come before the
  // groups are checked.
  ShowCrew();
  _deZuroCell->SetDisplay(!isSubscriber);
  _dailyQuestsCell->SetDisplay(bool(WayToMissions()));
  bool isFirst = true;
  for (auto& group : _groups->Children()) {
    const bool isShown = std::ranges::any_of(group->Children(), [](auto& cell) { return cell->IsDisplayed(); });
    group->SetDisplay(isShown);
    // The exchange runs just for groups that are shown, so the first of those takes the mark:
    // hidden, shown, shown gives no, yes, no.
    group->EnableInClassList("hamburger-menu__group--first", isShown && std::exchange(isFirst, false));
  }
}

void UIHamburgerMenu::ShowCrew() {
  // Nobody logged in is treated like a user without a crew: the line then leads to joining one.
  const auto crew = User::Local() ? User::Local()->Crew : nullptr;
  if (crew) Lead(*_crewCell, RouteToCrewProfile{crew});
  else Lead(*_crewCell, RouteToJoinCrew());
  _crewName->SetEmojiPrelocalizedText(crew ? crew->Name : std::string(Strings::join_a_crew));
  _crewCell->EnableInClassList("hamburger-menu__cell--without-crew", !crew);
  if (crew) LoadCrewFlag(*_crewFlag, crew);
  else _crewFlag->Unload();
}

void UIHamburgerMenu::ShowUnseen(const Indicators::UnseenIndicators& indicators) {
  const std::pair<Engine::VisualElement&, bool> cells[] = {
      {*_salesCell, indicators.HasPaymentCardActivity()},
      {*_dailyRewardsCell, indicators.NewDailyGifts},
      {*_dailyQuestsCell, indicators.UncollectedQuests > 0},
      {*_inviteFriendsCell, indicators.HasClaimableReferralRewards()},
      {*_marketplaceCell, indicators.UnseenMyMarketplaceListings > 0}};
  // Sets the class as well as removing it, so a mark goes away once its news has been seen.
  for (auto& [cell, isNew] : cells) cell.EnableInClassList("visible-indicator", isNew);
}

}  // namespace Vaziza::UI
