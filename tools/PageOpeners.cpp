#include "tools/PageOpeners.h"

#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/Random.h"
#include "engine/device/Plugins.h"
#include "engine/ui/Panel.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/LoadingInfo.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomProfile.h"
#include "rooms/RoomProfileManager.h"
#include "screens/designer/UIFurnitureInfo.h"
#include "screens/designer/UISetTeleportDestination.h"
#include "screens/feed/UITimeline.h"
#include "screens/feed/looks/UISimilarLooks.h"
#include "screens/feed/posts/UIFeedCell.h"
#include "screens/safety/Moderate.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/UserPrivacyManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/feed/FeedRecords.h"
#include "social/feed/Post.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIScrollView.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza::UI::Tools {

namespace {

// Telephones have a phone book.
struct PhoneBook : Engine::ContactsProviderPlugin {
  Task<std::vector<Contact>> GetContacts() override {
    co_return std::vector<Contact>{{"1", "Grandma", {"+47 900 00 001"}},
                                   {"2", "Marius the plumber", {"+47 900 00 002"}},
                                   {"3", "Mum", {"+47 900 00 003"}}};
  }
};

}  // namespace

Opener FeedAt(std::string_view type) {
  return [type] {
    ScheduleCommand(RouteToFeed());
    Async::Run([type]() -> Task<> {
      for (int i = 0; i < 200; ++i) {
        co_await Async::Delay(10);
        const auto timeline = Screen::Root()->Q<UITimeline>();
        const auto list = timeline ? timeline->Q<UICollection>()->ScrollView() : nullptr;
        if (!list || list->ScrollableSize() <= 0) continue;
        const auto found = GetFirstInHierarchy(*list, [&](auto& element) {
          return element.Class().Name() == type && element.WorldBound().width > 0;
        });
        if (!found) {
          list->ScrollToOffset(list->Value() + 300);
          continue;
        }
        const auto* post = dynamic_cast<UIFeedCell*>(found.get());
        list->ScrollToElement(post ? *post : *found->GetFirstAncestor<UIFeedCell>());
        co_return;
      }
    });
  };
}
Opener WithLook(std::function<void(Ref<UserPost>)> open) {
  return [open] {
    Async::Run([open]() -> Task<> {
      const auto looks = co_await FeedManager::Instance()->GetFeedExplorePostsAsync(std::nullopt);
      open(As<UserPost>(looks.Posts.front()));
    });
  };
}
void ShowWhoElseWears(const Ref<UserPost>& look) {
  const GameItem piece{.Id = look->Look->Outfit.Clothing().front().DescriptorId, .Type = GameItemType::Clothing};
  ScheduleCommand(OpenFullscreen{.View = UIBrowseSimilarLooks::Instantiate(std::make_shared<GameItem>(piece))});
}
Opener Show(std::string_view type) {
  return [type] {
    auto view = std::dynamic_pointer_cast<UIView>(VisualTreeFactory::Instance().Instantiate(*Engine::ElementClass::Find(type)));
    UIView::BindHierarchy(view.get());
    ScheduleCommand(OpenFullscreen{.View = view});
  };
}

void ReportMila() {
  Async::Run([]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(std::string(Mila));
    ScheduleCommand(ReportUser{profile->UserStatus.User});
  });
}
void ModerateMila() {
  User::Local()->Privilege = fbs::user::Privilege::Admin;
  Async::Run([]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(std::string(Mila));
    ScheduleCommand(Moderate{.User = profile->UserStatus.User});
  });
}
void ChooseTeleporter(RoomInfo room) {
  const auto ignore = [](auto) {};
  ScheduleCommand(OpenFullscreen{.View = room.Id.empty()
                                             ? Ref<UIView>(UISetTeleportDestinationRoom::Instantiate(ignore))
                                             : UISetTeleportDestination::Instantiate(room, ignore)});
}
void ChooseOwnRoom() {
  Async::Run([]() -> Task<> {
    const auto room = RoomProfile::New(RoomProfileManager::Instance()->Layouts().front());
    room->RoomInfo->Name = "Where the lamp is";
    co_await Module::Get<IRoomDesignerManager>().CreateRoomAsync(*room, "", "");
    ChooseTeleporter({});
  });
}
Opener Tell(UITrustAndSafetyPopup::Config notice) {
  return [notice] { UITrustAndSafetyPopup::Open(notice); };
}
void FindContacts() {
  Engine::Plugins::Current().contacts = std::make_unique<PhoneBook>();
  Async::Run([]() -> Task<> {
    co_await UserPrivacyManager::Instance()->UploadContactsAsync();
    ScheduleCommand(RouteToFindFriends());
  });
}
Opener Visit(std::string_view username) {
  return Schedule(RouteToUserProfileWithUsername{std::string(username)});
}
void ShowPiece() {
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (auto piece = std::dynamic_pointer_cast<FurnitureItem>(item)) return UIFurnitureInfo::Open(piece);
  }
}
void HatchSomebody() {
  Async::Run([]() -> Task<> {
    for (auto& container : co_await InventoryManager::Instance()->FetchContainerItemsAsync()) {
      if (container->Descriptor()->IsHatchable()) co_return (void)ScheduleCommand(HatchEgg{container->ToGameItem(1)});
    }
  });
}
void RecycleClothes() {
  std::vector<Ref<const GameItem>> items;
  for (auto& piece : InventoryManager::Instance()->ItemsOf<ClothingItem>()) {
    if (piece->Rarity() < ItemRarity::Common || !piece->IsAvailable() || items.size() == 5) continue;
    auto descriptor = std::make_shared<ClothingDescriptor>(*piece->Descriptor());
    descriptor->ShopAttributes = ShopAttributes{.SellPrice = CurrencyCost{fbs::item::CurrencyType::Bubbles, 5}, .Rarity = descriptor->Rarity};
    Module::Get<IDescriptors>().Update({descriptor});
    items.push_back(piece->ToGameItem(1));
  }
  ScheduleCommand(ConfirmRecycling{std::move(items)});
}

void ShowReward() {
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Rarity() != ItemRarity::Legendary) continue;
    return (void)ScheduleCommand(OpenRewardPopup{.Rewards = {item->ToGameItem(1)}});
  }
}
Opener WithItem(std::string_view id, std::function<void(Ref<const GameItem>)> open) {
  return [id, open] {
    Async::Run([id, open]() -> Task<> {
      const auto descriptor = co_await LoadDescriptor<ItemDescriptor>(std::string(id));
      for (auto& item : *Module::Get<IInventoryManager>().Items()) {
        if (item->DescriptorId() == id) co_return open(item->ToGameItem(1));
      }
      open(GameItem::Of(descriptor, {}));
    });
  };
}
Opener ShowItem(std::string_view id, std::function<void(ItemInfoConfiguration& about)> change) {
  return WithItem(id, [change](auto item) {
    ItemInfoConfiguration about{.Item = item};
    if (change) change(about);
    ShowItemInfo(about);
  });
}
Opener Talk(std::string_view user) {
  return Schedule(RouteToConversationWithUser{.UserName = std::string(user)});
}
Opener Enter(std::string_view room) {
  return [room] {
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName(std::string(room)))});
  };
}

Opener KnowEvents(bool knows) {
  return [knows] {
    for (auto* shown : {&Settings::ShownStyleHint, &Settings::ShownPrankHint, &Settings::ShownDonateHint}) shown->Set(knows);
  };
}
Opener EnterEvent(std::string_view room) {
  return [room] {
    KnowEvents()();
    Enter(room)();
  };
}

void EnterSlowly() {
  auto info = std::make_shared<LoadingInfo>(LoadingInfo::Of(*VirtualWorld::Room::Current()->Info()));
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("slow")),
                                            .LoadingInfo = std::move(info)});
}
void PickSomebody() {
  Async::Run([]() -> Task<> {
    const auto& screen = Screen::Root()->WorldBound();
    const auto picked = Screen::Root()->Q("_confirmSelectionContainer");
    while (!picked->IsDisplayed()) {
      const Engine::DisplayPoint at{screen.width * Engine::RandomBetween(0.2f, 0.8f),
                                    screen.height * Engine::RandomBetween(0.4f, 0.7f)};
      Engine::InputQueue::Current().FingerDown(0, at);
      Engine::InputQueue::Current().FingerUp(0, at);
      co_await Async::Delay(30);
    }
  });
}

}  // namespace Vaziza::UI::Tools
