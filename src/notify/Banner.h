#pragma once
#include "commands/AppCommand.h"
#include "notify/Notification.h"

namespace Vaziza {

// Two lines about somebody or something, and what can be done about it.
class Banner final : public Notifications::Notification {
 public:
  using Position = fbs::inbox::InAppNotificationRichComponentPosition;
  struct Part {  // one of them
    std::vector<Ref<User>> Users{};
    std::string ImageUrl{};
    Ref<const GameItem> Item{};
  };
  using PartMaker = std::function<Ref<UI::UIView>()>;

  // The user has got or lost so many of something: the number runs from what there was to what there is.
  static Ref<Banner> ItemQuantityChange(const GameItem& change);
  static Ref<Banner> Wallet();  // what the user has in gold and bubbles

  bool IsBanner() const override { return true; }
  Ref<UI::UINotification> MakeView() const override;

  std::string Title{}, Message{};
  std::map<Position, Part> Parts{};
  std::map<Position, PartMaker> OwnParts{};  // where the others leave room: buttons, what runs out
  bool ShowsTimeLeft = false;                // on the lower edge
  bool MakesWay = false;                     // isn't seen while something is open that it could cover
  AppCommand Command{};                      // of a tap
  std::string Kind{};                        // a style class: "VoiceCallBanner"
  Ref<User> Caller{};                        // who leans in over the edge
};

}  // namespace Vaziza
