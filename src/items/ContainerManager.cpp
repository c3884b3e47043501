/*
 * Opens a container for the user or gives it to somebody else. Both ways end in Use, which sends
 * its request when its turn in _spending comes, reads the rewards from the answer and hands them
 * to TakeIn along with the container that was used. Gifts go through _gifts first, which joins
 * repeated attempts. Rewards are taken in and gifts logged after the answer, so a request that
 * throws leaves no trace of either.
 */
#include "items/ContainerManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/MessageEvents.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/GameItemExtensions.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(ContainerManager)

namespace user = fbs::networking::socket::user;

namespace {

void LogGift(const GameItem& gift, const std::optional<std::string>& recipientId,
             const std::vector<Ref<GameItem>>& content) {
  std::vector<std::string> names;
  for (auto& item : content) names.push_back(item->DisplayName());
  Analytics::GiftSent sent{
      .gift_id = gift.Id,
      .gift_name = gift.DisplayName(),
      .gift_recipient_id = recipientId,
      .gift_item_content = fmt::format("{}", fmt::join(names, ", ")),
      .gift_rarity = std::string(AnalyticsName(gift.Rarity)),
  };
  // A recipient who is not found here is logged by id alone, without a name.
  if (auto recipient = recipientId ? User::Find(*recipientId) : nullptr) sent.gift_recipient = recipient->Name;
  Analytics::Log(sent);
}

}  // namespace

// Whoever gave up waiting and gives it again has given it once.
Task<IContainers::Opened> ContainerManager::UseContainerAsync(Ref<const GameItem> container,
                                                              std::optional<std::string> giftToUserId) {
  if (!giftToUserId) return Use(std::move(container), {});
  // The key holds amount, container and recipient, so giving 2 of something and then 3 of it are
  // two changes, not a repeat.
  return _gifts.Once(fmt::format("give {} {} to {}", container->Amount, container->Key().ToString(), *giftToUserId),
                     [=, this] { return Use(container, giftToUserId); });
}

Task<IContainers::Opened> ContainerManager::Use(Ref<const GameItem> container, std::optional<std::string> giftToUserId) {
  return _spending.InTurn("containers", [=]() -> Task<Opened> {
    WireBuilder builder;
    // FlatBuffers needs nested tables and strings finished before the table that refers to them is
    // begun, so the item is written first.
    const auto item = container->Serialize(builder);
    auto request = user::CreateUseContainerRequest(builder, item, builder.Text(giftToUserId));
    auto answer = co_await AskServer<user::UseContainerResponse>(std::move(builder), request);
    const auto rewards = GameItem::Read(answer->rewards());
    Opened opened{{rewards.begin(), rewards.end()}, Texts(answer->prompt_sell())};
    TakeIn(opened.Rewards, std::array{Ref<const GameItem>(container)});
    if (opened.Rewards.empty() && !giftToUserId) ReloadInventory();  // servers need not say what was in it
    if (IsGift(*container)) LogGift(*container, giftToUserId, GameItem::Read(answer->original_items()));
    co_return opened;
  });
}

}  // namespace Vaziza
