/*
 * Puts the running program into the state that a page needs and then opens it. Functions that
 * return an Opener only prepare it, and its work happens when it is called; the others act at
 * once. What must be fetched or created first is awaited in a coroutine started with Async::Run,
 * and the page follows from there. Changes made on the way, such as a privilege, a setting or a
 * descriptor, are not undone here.
 */
#include "screens/events/Settings.h"
#include "screens/missions/Settings.h"
#include "tools/PageOpeners.h"

#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/Random.h"
#include "engine/device/Plugins.h"
#include "engine/ui/Panel.h"
#include "events/EventSignals.h"
#include "events/missions/MissionsManager.h"
#include "events/season/SeasonPassManager.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "net/ISession.h"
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
#include "screens/missions/UIMissionsSelect.h"
#include "screens/safety/Moderate.h"
#include "screens/season/UISeasonPurchaseTier.h"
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
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureDescriptor.h"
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

// Scrolls the feed until an element of that class is laid out, then to the post that holds it. The
// class must be a feed cell or stand inside one. After 200 rounds without it the search ends
// quietly. Only a view of the name is kept, so its text has to outlive the opener.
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
// Hands over the first post of the explore feed, which must have one.
Opener WithLook(std::function<void(Ref<UserPost>)> open) {
  return [open] {
    Async::Run([open]() -> Task<> {
      const auto looks = co_await Module::Get<FeedManager>().GetFeedExplorePostsAsync(std::nullopt);
      open(As<UserPost>(looks.Posts.front()));
    });
  };
}
void ShowWhoElseWears(const Ref<UserPost>& look) {
  const GameItem piece{.Id = look->Look->Outfit.Clothing().front().DescriptorId, .Type = GameItemType::Clothing};
  ScheduleCommand(OpenFullscreen{.View = UIBrowseSimilarLooks::Instantiate(std::make_shared<GameItem>(piece))});
}
// Makes a new view at each call. The name must be that of a known element class derived from
// UIView.
Opener Show(std::string_view type) {
  return [type] {
    auto view = std::dynamic_pointer_cast<UIView>(VisualTreeFactory::Instance().Instantiate(*Engine::ElementClass::Find(type)));
    UIView::BindHierarchy(view.get());
    ScheduleCommand(OpenFullscreen{.View = view});
  };
}

void ForgetPassword() {
  flatbuffers::FlatBufferBuilder out;
  fbs::user::RegistrationStatusBuilder status(out);
  status.add_prompt_registration(true);
  out.Finish(status.Finish());
  // The status is read in place from the builder's buffer, so the builder must live until this
  // call returns. Fields that weren't added read as their schema defaults.
  Module::Get<UserManager>().UpdateRegistrationStatus(
      *flatbuffers::GetRoot<fbs::user::RegistrationStatus>(out.GetBufferPointer()));
}
void ReportMila() {
  Async::Run([]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(std::string(Mila));
    ScheduleCommand(ReportUser{profile->UserStatus.User});
  });
}
void ModerateMila() {
  // Set before the profile is fetched and the page opens, and not set back afterwards.
  User::Local()->Privilege = fbs::user::Privilege::Admin;
  Async::Run([]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(std::string(Mila));
    ScheduleCommand(Moderate{.User = profile->UserStatus.User});
  });
}
void ChooseTeleporter(RoomInfo room) {
  const auto ignore = [](auto) {};
  // An empty id leads to the choice of a room, any other to the destination within that room. The
  // cast gives both branches one type; what is chosen is dropped.
  ScheduleCommand(OpenFullscreen{.View = room.Id.empty()
                                             ? Ref<UIView>(UISetTeleportDestinationRoom::Instantiate(ignore))
                                             : UISetTeleportDestination::Instantiate(room, ignore)});
}
void ChooseOwnRoom() {
  Async::Run([]() -> Task<> {
    const auto room = RoomProfile::New(Module::Get<RoomProfileManager>().Layouts().front());
    room->RoomInfo->Name = "Where the lamp is";
    // Awaited so that the room exists before the choice opens; the empty RoomInfo then makes
    // ChooseTeleporter start with the rooms.
    co_await Module::Get<IRoomDesignerManager>().CreateRoomAsync(*room, "", "");
    ChooseTeleporter({});
  });
}
Opener Tell(UITrustAndSafetyPopup::Config notice) {
  return [notice] { UITrustAndSafetyPopup::Open(notice); };
}
void FindContacts() {
  // In place before the upload starts, and left there.
  Engine::Plugins::Current().contacts = std::make_unique<PhoneBook>();
  Async::Run([]() -> Task<> {
    co_await Module::Get<UserPrivacyManager>().UploadContactsAsync();
    ScheduleCommand(RouteToFindFriends());
  });
}
// Copies the name into the command right away, so unlike with FeedAt the text needn't outlive the
// opener.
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
    for (auto& container : co_await Module::Get<InventoryManager>().FetchContainerItemsAsync()) {
      if (container->Descriptor()->IsHatchable()) co_return (void)ScheduleCommand(HatchEgg{container->ToGameItem(1)});
    }
  });
}
void RecycleClothes() {
  std::vector<Ref<const GameItem>> items;
  for (auto& piece : Module::Get<IInventoryManager>().ItemsOf<ClothingItem>()) {
    // Leaves out pieces below Common and those that aren't available, and takes no more than five.
    if (piece->Rarity() < ItemRarity::Common || !piece->IsAvailable() || items.size() == 5) continue;
    // The price goes into a copy and not into the piece's own descriptor. The copy is registered
    // before the piece is turned into a game item.
    auto descriptor = std::make_shared<ClothingDescriptor>(*piece->Descriptor());
    descriptor->ShopAttributes = ShopAttributes{.SellPrice = CurrencyCost{fbs::item::CurrencyType::Bubbles, 5}, .Rarity = descriptor->Rarity};
    Module::Get<IDescriptors>().Update({descriptor});
    items.push_back(piece->ToGameItem(1));
  }
  ScheduleCommand(ConfirmRecycling{std::move(items)});
}

void OpenTiers() { UISeasonPurchaseTier::Open(7); }

void IntroducePhone() {
  auto* seasons = SeasonPassManager::Instance();
  // Copies the current season, which must exist. The copy with its cutscenes unlocked has to
  // replace it before the introduction plays.
  auto season = std::make_shared<Season>(*seasons->CurrentSeason());
  for (auto& cutscene : season->Cutscenes) cutscene.Status = fbs::room::story::CutsceneStatus::UNLOCKED;
  seasons->UpdateSeason(season);
  seasons->PlayPhoneIntroduction();
}

void RevealOutfits() {
  Settings::LastRevealedCampaignId.Set("");
  Async::Run([]() -> Task<> {
    auto offer = std::make_shared<CampaignSelection>(CampaignSelection{.CampaignId = "who-to-become", .CycleInDays = 14});
    offer->Tracks = co_await MissionsManager::Instance()->GetCampaignInfoAsync(offer->CampaignId);
    ScheduleCommand(OpenFullscreen{.View = UIMissionsSelect::Instantiate(offer, false), .Config = PopupConfig::FullscreenSheet()});
  });
}

void ShowReward() {
  // Takes the first Legendary item of the inventory; without one nothing opens.
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Rarity() != ItemRarity::Legendary) continue;
    return (void)ScheduleCommand(OpenRewardPopup{.Rewards = {item->ToGameItem(1)}});
  }
}
Opener WithItem(std::string_view id, std::function<void(Ref<const GameItem>)> open) {
  return [id, open] {
    Async::Run([id, open]() -> Task<> {
      const auto descriptor = co_await LoadDescriptor<ItemDescriptor>(std::string(id));
      // An item of the inventory goes before one made from the descriptor. The co_return leaves at
      // the first match, so that open isn't called a second time below.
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
    // Calling an empty function would throw. The change comes after the item is set, so it can
    // read or replace it.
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

// Null when the item isn't there, and also when there is no current room, so it can be asked while
// rooms change.
static VirtualWorld::Furniture* PieceInRoom(std::string_view item) {
  auto* room = VirtualWorld::Room::Current();
  for (auto* piece : room ? room->Entities().OfType<VirtualWorld::Furniture>() : std::vector<VirtualWorld::Furniture*>()) {
    if (piece->Descriptor().Id == item) return piece;
  }
  return nullptr;
}
// Looks again and again without a limit, so callers must be sure that the piece comes. The name is
// taken by value because a view could lose its text while the coroutine waits.
static Task<VirtualWorld::Furniture*> FindPiece(std::string item) {
  while (!PieceInRoom(item)) co_await Async::Delay(10);
  co_return PieceInRoom(item);
}
void DrawFromTheo() {
  Enter("vinyl-evening")();
  Async::Run([]() -> Task<> {
    const auto* sideboard = co_await FindPiece("sideboard");
    ScheduleCommand(RouteToUserGrab{"63b0cd00c59fb5eac2ca104a", sideboard->Id().ToString()});
  });
}
// Needs a current room that is a Room2D; for another kind the cast throws.
static Task<> PutUpMachine() {
  namespace iso = fbs::networking::socket::room::iso;
  WireBuilder builder;
  auto& home = dynamic_cast<VirtualWorld::Room2D&>(*VirtualWorld::Room::Current());
  // Strings and tables are written before the table that refers to them, as FlatBuffers can't nest
  // their building. The room's present backdrop goes along with the one new piece.
  const auto room = builder.Text(home.Id()), item = builder.Text("arcade-machine"),
             id = builder.Text(ObjectId::GenerateNewId().ToString());
  const auto place = fbs::geometry::CreateVec3(builder, 0, 0, 6);
  const auto state = fbs::entity::CreateRenderState(builder, builder.Text("default"));
  const auto piece = fbs::furniture::CreateFurnitureEntity(builder, id, item, 0, place, state, 0, 0, true);
  const auto pieces = builder->CreateVector(std::vector{piece});
  const auto behind = home.Backdrop()->Serialize(builder);
  const auto request = iso::CreateDeployRoomStructuresRequest(builder, room, pieces, behind);
  co_await Module::Get<ISession>().Send<iso::DeployRoomStructuresResponse>(std::move(builder), request);
}
void FillMachine() {
  Async::Run([]() -> Task<> {
    // A machine that already stands in the room is used, so repeated calls don't pile them up.
    // Either way its id is read only once the piece is found there.
    if (!PieceInRoom("arcade-machine")) co_await PutUpMachine();
    const auto* machine = co_await FindPiece("arcade-machine");
    ScheduleCommand(RouteToUserGrabSetup{"", machine->Id().ToString()});
  });
}
Opener KnowEvents(bool knows) {
  return [knows] {
    for (auto* shown : {&Settings::ShownStyleHint, &Settings::ShownPrankHint, &Settings::ShownDonateHint}) shown->Set(knows);
  };
}
Opener EnterEvent(std::string_view room) {
  return [room] {
    // The hints are written before the request to join goes out. KnowEvents and Enter only return
    // openers; the second parentheses run them.
    KnowEvents()();
    Enter(room)();
  };
}

void WinPrize() {
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Rarity() != ItemRarity::Legendary) continue;
    // Goes out as a signal, where ShowReward schedules a popup for the same item.
    return Signal::Dispatch(Events::EventRewardsReceived{{item->ToGameItem(1)}, 1000, "Space Disco: 1000"});
  }
}

void EnterSlowly() {
  // The loading information comes from the current room, so there must be one, while the address
  // is that of "slow".
  auto info = std::make_shared<LoadingInfo>(LoadingInfo::Of(*VirtualWorld::Room::Current()->Info()));
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("slow")),
                                            .LoadingInfo = std::move(info)});
}
// Taps at random points until the confirmation shows, without a limit. Its container is looked up
// once, so it must be on the page already.
void PickSomebody() {
  Async::Run([]() -> Task<> {
    const auto& screen = Screen::Root()->WorldBound();
    const auto picked = Screen::Root()->Q("_confirmSelectionContainer");
    while (!picked->IsDisplayed()) {
      // On a screen of 400 by 800 the taps fall between 80 and 320 across and between 320 and 560
      // down.
      const Engine::DisplayPoint at{screen.width * Engine::RandomBetween(0.2f, 0.8f),
                                    screen.height * Engine::RandomBetween(0.4f, 0.7f)};
      Engine::InputQueue::Current().FingerDown(0, at);
      Engine::InputQueue::Current().FingerUp(0, at);
      co_await Async::Delay(30);
    }
  });
}

}  // namespace Vaziza::UI::Tools
