/*
 * Supplies the screens of events with their slides, the items left out of style challenges, and
 * texts with the names filled in. Slides and items are made at the first request and kept in
 * static variables, so the references stay valid, but later changes of the link settings or of the
 * asset do not reach them.
 */
#include "ui/EventConstants.h"

#include "device/Palettes.h"
#include "engine/DataAsset.h"
#include "l10n/strings/ui.h"
#include "net/LinkSettings.h"
#include "social/StringExtensions.h"

namespace Vaziza::UI {

namespace {

// The last slide leads to the questions that people ask.
std::vector<EventHowToPlaySlide> MakeHints(std::string_view event, const std::array<LocalizedString, 3>& captions) {
  std::vector<EventHowToPlaySlide> slides;
  for (auto& caption : captions) slides.push_back({caption});
  // The array holds three captions, so there is a last slide. For "style" the path ends in
  // /events/style-faq.
  slides.back().SeeMoreLink = fmt::format("https://{}/events/{}-faq", LinkSettings::Current().webSiteHost, event);
  return slides;
}

class StyleChallengeSettings : public Engine::DataAsset {
 public:
  std::vector<std::string> excludedItems;

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(excludedItems); }
};

}  // namespace

const std::vector<EventHowToPlaySlide>& EventConstants::StyleHints() {
  static const auto hints = MakeHints("style", {Strings::style_hint_1, Strings::style_hint_2, Strings::style_hint_3});
  return hints;
}

const std::vector<EventHowToPlaySlide>& EventConstants::DonateHints() {
  static const auto hints =
      MakeHints("donate", {Strings::donate_hint_1, Strings::donate_hint_2, Strings::donate_hint_3});
  return hints;
}

const std::vector<EventHowToPlaySlide>& EventConstants::PrankHints() {
  static const auto hints = MakeHints("prank", {Strings::prank_hint_1, Strings::prank_hint_2, Strings::prank_hint_3});
  return hints;
}

const std::set<std::string, std::less<>>& EventConstants::ExcludedStylePickerItems() {
  // Items listed twice in the asset become one. The comparison with std::less<> lets callers look
  // up a string_view without making a string of it.
  static const auto items = [] {
    const auto settings = Engine::DataAsset::Load<StyleChallengeSettings>("style-challenges");
    return std::set<std::string, std::less<>>(settings->excludedItems.begin(), settings->excludedItems.end());
  }();
  return items;
}

EventRewardAnimationConfiguration EventRewardAnimationConfiguration::Event(const std::optional<Reward>& reward,
                                                                           int32_t tickets, std::string_view goalName) {
  // Both bottom texts begin as none. Without a reward they stay so, and clothing fills in only the
  // title.
  EventRewardAnimationConfiguration configuration{tickets, Strings::goal_reached.Format(goalName)};
  if (reward) configuration.BottomTitle = reward->DisplayName;
  if (reward && !reward->IsClothing) configuration.BottomDescription = reward->Description;
  return configuration;
}

ClosetPrompt ClosetPrompt::ForEvent(std::string_view themeTitle, std::string_view themeDescription) {
  // The text takes the description first and the title second, the reverse of this method's
  // parameters.
  return {UIGenericMenu::IconType::Closet,
          Strings::submit_your_look_prompt_message.Format(themeDescription,
                                                          Boldened(Colored(themeTitle, Granite::Whitefish()))),
          Strings::create_an_outfit};
}

ClosetPrompt ClosetPrompt::ForOOTD(std::string_view hashtag) {
  // "summer" is shown as #summer; a hashtag that already has its sign would get two.
  return {UIGenericMenu::IconType::OOTD,
          Strings::ootd_prompt.Format(Colored(Boldened(fmt::format("#{}", hashtag)), Granite::Whitefish())),
          Strings::create_an_outfit};
}

}  // namespace Vaziza::UI
