#pragma once
#include "items/ItemInfoConfiguration.h"

namespace Vaziza {
class GameItem;
struct OpenEventRewardPopup;
namespace Events {
struct TierReward;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIImage;

// What all pages of an event have in common. In style events one judges, and is a model; others have one way to win.
using EventProgressType = ItemInfoConfiguration::EventProgressRewardItemInfo::ProgressType;

std::string_view TicketsIconClass(EventProgressType type);

// A thing on its plinth, in the colour of its rarity. None: nothing stands there.
void ShowOnPlinth(Engine::VisualElement& stand, UIImage& image, const GameItem* item);
// What a tier shows of itself: the first thing in it, which may be none.
Ref<const GameItem> ShownReward(const Events::TierReward& tier);
void ShowRewardInfo(Ref<const GameItem> reward, EventProgressType type, int64_t tickets, uint32_t needed,
                    Engine::VisualElement& origin);

// A page goes with the event that it is about, also if that has ended while another page lay over it.
Connection CloseWithEvent(UIView& page);

// The servers hand out a prize before they tell what the action has brought that won it: its card waits until the user
// has seen that.
void ShowPrize(OpenEventRewardPopup card);
Connection HoldPrizes();
void ShowHeldPrizes();  // all there was to see has been seen
void ForgetPrizes();    // the user has signed out

void OpenEventItemCollection();  // where one buys what is missing; nothing if the event has none

}  // namespace Vaziza::UI
