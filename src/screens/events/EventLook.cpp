/*
 * Holds what the event pages share: icons and rewards, leaving a page once its event is over, and
 * prizes that wait. Prize cards pass through one queue: ShowPrize adds to it, each Connection from
 * HoldPrizes keeps it shut, and it empties some frames after the last hold has gone. The queue and
 * the count of holds are static, so pages needn't know of each other.
 */
#include "screens/events/EventLook.h"

#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventRanks.h"
#include "events/EventSignals.h"
#include "shop/ItemCollection.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"

namespace Vaziza::UI {

std::string_view TicketsIconClass(EventProgressType type) {
  switch (type) {
    case EventProgressType::Individual: break;
    case EventProgressType::Judge: return "event-judge-tickets-icon";
    case EventProgressType::Model: return "event-model-tickets-icon";
  }
  return "event-tickets-icon";
}

void ShowOnPlinth(Engine::VisualElement& stand, UIImage& image, const GameItem* item) {
  if (!item) return image.Unload();
  SetRarityClass(stand, item->Rarity);
  LoadItemImage(image, *item);
}

Ref<const GameItem> ShownReward(const Events::TierReward& tier) {
  return tier.Rewards.empty() ? nullptr : tier.Rewards.front();
}

void ShowRewardInfo(Ref<const GameItem> reward, EventProgressType type, int64_t tickets, uint32_t needed,
                    Engine::VisualElement& origin) {
  if (!reward) return;
  ShowItemInfo({.Mode = ItemInfoMode::EventProgressReward,
                .Item = std::move(reward),
                .Details = ItemInfoConfiguration::EventProgressRewardItemInfo{
                    .Type = type, .CurrentTicketCount = Saturate<uint32_t>(tickets), .RewardMin = needed}},
               origin.Share());
}

Connection CloseWithEvent(UIView& page) {
  // page is held by reference, so the Connection returned must not outlive it.
  const auto closeIfOver = [&page] {
    const auto* manager = Events::EventManager::Instance();
    if (manager && !manager->ActiveEvent()) ClosePopupOrNavigateBack(page);
  };
  const auto ends = std::make_shared<std::array<Connection, 2>>(std::array{
      Signal::AddListener<Events::EventThemeUpdated>([closeIfOver](auto&) { closeIfOver(); }), page.Schedule(closeIfOver)});
  // The lambda does nothing; its capture keeps both connections until this one goes.
  return Connection([ends] {});
}

static int s_prizeHolds = 0;
static std::vector<OpenEventRewardPopup> s_heldPrizes;

void ShowPrize(OpenEventRewardPopup card) {
  s_heldPrizes.push_back(std::move(card));
  if (s_prizeHolds == 0) ShowHeldPrizes();
}

Connection HoldPrizes() {
  ++s_prizeHolds;
  return Connection([] {
    --s_prizeHolds;
    Async::RunNextFrameOnMainThread([] {
      constexpr int frames = 3;  // pages that only move, because the window turns, are back by then
      // The count is read only after the wait: a page that comes back takes a new hold, 0 becomes
      // 1, and the cards stay.
      Async::RunNextRenderFrame([] { if (s_prizeHolds == 0) ShowHeldPrizes(); }, frames);
    });
  });
}

void ShowHeldPrizes() {
  // The list is emptied before the first command goes out, so no card is shown twice and one that
  // arrives meanwhile lands in a fresh list.
  for (auto& card : std::exchange(s_heldPrizes, {})) ScheduleCommand(std::move(card));
}

void ForgetPrizes() { s_heldPrizes.clear(); }

void OpenEventItemCollection() {
  const auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  if (!event) return;
  const auto info = manager->Info();
  // The collection in Info goes before the id in the event itself; an empty id opens nothing.
  const auto& id = info && info->ItemCollection ? info->ItemCollection->Id : event->ItemCollectionId;
  if (!id.empty()) ScheduleCommand(RouteToItemCollection{id});
}

}  // namespace Vaziza::UI
