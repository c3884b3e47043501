/*
 * Builds the view of a request's progress and adds it as a footer to banners that lead to the
 * season's requests. ShowQuestBanners registers MakeBanner, which loads the request by its id and
 * hands the banner a function that makes the view.
 */
#include "screens/season/UIQuestProgress.h"

#include "commands/Events.h"
#include "device/Palettes.h"
#include "l10n/strings/screens/season.h"
#include "notify/InAppNotifications.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/Percent.h"
#include "social/StringExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIQuestProgress, UIView)

Ref<UIQuestProgress> UIQuestProgress::Instantiate(const SeasonQuest& quest) {
  auto view = UIView::Instantiate<UIQuestProgress>();
  const auto season = CurrentSeason();
  // A banner may show up when no season is live, hence the other colour.
  const Color color = season ? season->Color : Accents::Primary();
  const bool isGoingOn = quest.ProgressAt < quest.ProgressMax;
  view->EnableInClassList("quest-progress--completed", !isGoingOn);
  view->_icon->SetDisplay(!isGoingOn);
  // 3 of 12 fills 25 percent; a maximum of 0 fills the bar, and such a request counts as completed
  // above as well.
  view->_fill->Style().SetWidth(Engine::Length::Percent(Percent(quest.ProgressAt, quest.ProgressMax)));
  view->_fill->Style().SetBackgroundColor(color);
  if (isGoingOn) {
    view->_label->SetPrelocalizedText(fmt::format("{}/{}", Boldened(fmt::to_string(quest.ProgressAt)), quest.ProgressMax));
    return view;
  }
  view->_label->SetText(Strings::completed_quest);
  view->_label->Style().SetColor(color);
  view->_icon->Style().SetBackgroundImageTintColor(color);
  return view;
}

// Without the request it is a notice like others.
static Task<Ref<Banner>> MakeBanner(InAppNotification notification, RouteToSeasonQuests route) {
  auto banner = notification.MakeBanner();
  auto* seasons = SeasonPassManager::Instance();
  if (route.QuestId.empty() || !seasons) co_return banner;
  try {
    const auto quest = co_await seasons->GetSeasonQuestAsync(route.QuestId);
    // The function holds the request itself, so the view can be made after this task is over.
    banner->OwnParts[Banner::Position::Footer] = [quest] { return UIQuestProgress::Instantiate(*quest); };
  } catch (const AsyncCancelException&) {
    // A cancelled task must end as cancelled and not go on to return a banner.
    throw;
  } catch (const Error&) {  // nobody asks for that any more
  }
  co_return banner;
}

Connection ShowQuestBanners() { return InAppNotificationManager::MakeBannersFor<RouteToSeasonQuests>(MakeBanner); }

}  // namespace Vaziza::UI
