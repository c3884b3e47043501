#pragma once
#include "l10n/LocalizedString.h"
#include "ui/popups/UIGenericMenu.h"

// What the screens of events, the closet and the first days of a user share.
namespace Vaziza::UI {

struct EventHowToPlaySlide {
  LocalizedString Caption;
  std::string SeeMoreLink{};  // none: the empty text
};

class EventConstants {
 public:
  static const std::vector<EventHowToPlaySlide>& StyleHints();
  static const std::vector<EventHowToPlaySlide>& DonateHints();
  static const std::vector<EventHowToPlaySlide>& PrankHints();
  // Clothing that hides the rest of a look: nobody wears it in a style challenge.
  static const std::set<std::string, std::less<>>& ExcludedStylePickerItems();
};

// What the animation of a reward shows.
struct EventRewardAnimationConfiguration {
  struct Reward {  // the first one
    std::string DisplayName, Description;
    bool IsClothing = false;
  };

  int32_t TicketsAmount = 0;
  std::string TopTitle;
  std::optional<std::string> BottomTitle{}, BottomDescription{};

  static EventRewardAnimationConfiguration Event(const std::optional<Reward>& reward, int32_t tickets,
                                                 std::string_view goalName);
};

// Asks the user to dress up.
struct ClosetPrompt {
  UIGenericMenu::IconType Icon;
  std::string Message;  // with tags
  std::string ButtonLabel;

  static ClosetPrompt ForEvent(std::string_view themeTitle, std::string_view themeDescription);
  static ClosetPrompt ForOOTD(std::string_view hashtag);  // without its sign
};

}  // namespace Vaziza::UI
