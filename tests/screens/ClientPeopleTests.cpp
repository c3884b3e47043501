#include "avatar/Outfit.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "commands/Items.h"
#include "commands/Places.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/scene/SceneCamera.h"
#include "events/season/SeasonPassManager.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/ItemInfoConfiguration.h"
#include "screens/ClientTest.h"
#include "screens/feed/posts/UIPostThumbnailCell.h"
#include "screens/season/UISeasonRequests.h"
#include "scripting/WorldScene.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIGenericMenu.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/furniture/Furniture.h"
#include "world3d/WorldRoom.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

// What somebody does in a day, with everybody there is: the next day it is all still there.
TEST_F(ClientTest, ADayLeavesItsTraces) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  auto here = [] { return dynamic_cast<VirtualWorld::Room2D*>(VirtualWorld::Room::Current()); };
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->LocalPlayer(); });

  auto& self = dynamic_cast<VirtualWorld::Avatar2D&>(*here()->LocalPlayer());
  auto findSeat = [&]() -> std::optional<Vector2> {  // that nobody has, and that can be seen
    std::set<VirtualWorld::Anchor2D*> taken;
    for (auto* avatar : here()->Entities().OfType<VirtualWorld::Avatar2D>()) taken.insert(avatar->Anchor());
    for (auto* piece : here()->Entities().OfType<VirtualWorld::Furniture>()) {
      for (int i = 0; i < std::ssize(piece->Asset()->Anchors); ++i) {
        auto* seat = VirtualWorld::TryGetAnchor(here()->Entities(), piece->Id(), i);
        if (!seat || !seat->IsSitAnimation() || taken.contains(seat)) continue;
        const Vector3 place = here()->Camera()->Now().WorldToViewport(seat->Owner().Position() + Vector3(0, 0.4f, 0));
        if (place.x > 0.05f && place.x < 0.95f && place.y > 0.2f && place.y < 0.8f) return Vector2(place.x * 390, (1 - place.y) * 844);
      }
    }
    return std::nullopt;
  };
  double nextTap = 0;
  Until("a free seat", [&] {
    const double now = Clock::Current().Seconds();
    const auto seat = now > nextTap ? findSeat() : std::nullopt;
    if (seat) Tap(*seat), nextTap = now + 10;
    return self.IsAnchored();
  });
  SavePicture("day-1-seated");

  Tap("_editRoomButton");
  Until("the designer", [] { return Find("_furniturePicker") != nullptr; });
  auto isEnabled = [](std::string_view name) { return Find(name) && Find(name)->EnabledInHierarchy(); };
  auto places = [&] {
    std::map<ObjectId, Vector3> found;
    for (auto* piece : here()->Entities().OfType<VirtualWorld::Furniture>()) found[piece->Id()] = piece->ServerPosition();
    return found;
  };
  const auto before = places();
  for (int i = 0; i < 60; ++i) Frame();
  Tap({175, 290});
  Until("the buttons of the desk", [] { return Find("_furnitureToolbar") != nullptr; });
  Drag({175, 290}, {50, 40});
  Until("a change", [&] { return isEnabled("_saveButton"); });
  Tap("_saveButton");
  Until("the desk at its new place", [&] { return places() != before; });
  Tap("_exitButton");
  const auto furnished = places();

  Tap("_cameraButton");
  for (int i = 0; i < 60 && !Find("_postButton"); ++i) Frame(true);  // it takes what is drawn
  Tap("_postButton");
  Tap("_nextButton");
  Write("_caption", "Everybody came");
  SavePicture("day-2-post");
  Tap("_shareButton");
  Until("the post at the server", [&] { return WasAsked("CreatePostRequestV2"); });
  Tap("_closeButton");

  std::string answer;
  auto canBeRead = [](const std::string& words) {  // links and emojis may stand round them
    return Search(Screen::Root(), [&](auto& element) {
             auto* label = dynamic_cast<Engine::TextElement*>(&element);
             return label && label->Text().contains(words);
           }) != nullptr;
  };
  Connection listening = Signal::AddListener<Signals::NewInboxMessage>([&](auto& message) {
    const auto partner = message.Conversation->Partner();
    if (partner && partner->Name == "ann_ashore") answer = message.Conversation->LastMessage->Content;
  });
  Tap("_inboxTab");
  OpenLetters("Ann");
  Tap("_trustAndSafetyOverlayButton");  // before the first message one reads the rules
  TapText(Strings::okay);
  Write("_conversationInput", "Is there soup?");
  Tap("_sendButton");
  Until("an answer", [&] { return !answer.empty(); });
  Until("it on the page", [&] { return canBeRead(answer); });
  SavePicture("day-3-answer");
  GoBack();

  auto findAmina = [&] {
    Tap("_directoryTab");
    Tap("_menuButton");
    Tap("_searchButton");
    Write("_search", "Amina");
    Tap("@amina.eight.wheels", [] { return FindText("@amina.eight.wheels"); });
    Until("her profile", [] { return Find("_followersStat") && Find("_follow"); });
  };
  findAmina();
  Tap("_follow");
  Until("that she is followed", [] { return FindText(Strings::following) != nullptr; });
  Tap("_back");
  Tap("_cancel");  // what was found is still there

  const auto isDressed = [] {
    return std::ranges::count(User::Local()->Outfit->Clothing(), "dress-sari", &ClothingEntity::DescriptorId) > 0;
  };
  EXPECT_FALSE(isDressed());
  Async::Run([]() -> Task<> {
    ShowItemInfo(ItemInfoConfiguration::ForShop(GameItem::Of(co_await LoadDescriptor<ItemDescriptor>("dress-sari"), {})));
  });
  Tap("_purchaseButton");
  Tap("whoever is sure", [] {
    const auto menu = Find<UI::UIGenericMenu>();
    return menu ? Search(menu, [](auto& element) { return element.ClassListContains("button-primary"); }) : nullptr;
  });
  Tap("_gotItButton");
  TapText(Strings::yes);  // it is worn at once
  Until("the new dress", isDressed);
  SavePicture("day-4-dressed");

  const auto season = [] { return SeasonPassManager::Instance()->CurrentSeason(); };
  const int tier = season()->CurrentTier().Number;
  ScheduleCommand(RouteToSeasonPhone{RouteToSeasonPhone::StoryPhonePage::Requests});
  while (season()->CurrentTier().Number == tier) {
    const auto xp = season()->CollectedXp;
    Tap("_claimButton");
    Until("more XP", [&] { return season()->CollectedXp > xp; });
  }
  SavePicture("day-5-tier");
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the room", [] { return !Find<UI::UISeasonRequests>(); });

  ScheduleCommand(RouteToWorldProfile{.WorldId = "harbour"});
  Tap("_enterWorld");
  const auto me = [] {
    const auto* world = WorldRoom::Current();
    const auto player = world ? world->Client().LocalPlayer() : nullptr;
    return player ? player->Character() : nullptr;
  };
  Until("the harbour", [&] { return me() && me()->IsOutfitLoaded(); });
  double nextStep = 0;
  Until("a seat there", [&] {  // it may be some steps away
    const double now = Clock::Current().Seconds();
    if (me()->IsAnchored() || now < nextStep) return me()->IsAnchored();
    nextStep = now + 4;
    std::optional<Vector3> nearest;
    WorldRoom::Current()->Client().World().Active()->Root().ForEachBelow<Anchor>([&](auto& seat) {
      if (seat.Animation() != AnchorAnimation::Sit || seat.IsOccupied()) return;
      const auto place = WorldRoom::Current()->Camera()->Now().WorldToViewport(seat.Owner().Position());
      if (place.z > 0 && (!nearest || std::abs(place.x - 0.5f) < std::abs(nearest->x - 0.5f))) nearest = place;
    });
    if (nearest) Tap({std::clamp(nearest->x, 0.1f, 0.9f) * 390, (1 - std::clamp(nearest->y, 0.25f, 0.75f)) * 844});
    return false;
  });
  Write("_chatInput", "what a view");
  Tap("_sendMessageButton");
  Until("that it was heard", [&] { return canBeRead("what a view"); });
  SavePicture("day-6-harbour");
  Tap(Vector2(195, 300));  // the keyboard goes first
  Tap("_roomInfoButton");
  Tap("_leaveButton");
  TapText(Strings::yes);
  Tap("_homeButton");
  Until("home again", [&] { return here() && here()->IsLoaded() && here()->LocalPlayer(); });

  OpenSettings();
  SignOut();
  LogIn();
  Until("the home", [&] { return here() && here()->IsLoaded() && here()->LocalPlayer(); });
  EXPECT_EQ(places(), furnished);
  EXPECT_TRUE(isDressed());
  Until("the tier that was reached", [&] { return season() && season()->CurrentTier().Number > tier; });
  Tap("_inboxTab");
  OpenLetters("Ann");
  Until("what was said", [&] { return canBeRead("Is there soup?") && canBeRead(answer); });
  GoBack();
  findAmina();
  Until("that she is still followed", [] { return FindText(Strings::following) != nullptr; });
  Tap("_back");
  Tap("_cancel");
  Tap("_profileTab");
  Until("the post", [] { return Find<UI::UIPostThumbnailCell>() != nullptr; });
  for (int i = 0; i < 60; ++i) Frame();  // the sheet comes to rest
  Tap(Find<UI::UIPostThumbnailCell>()->WorldBound().Center());
  Until("its words", [&] { return canBeRead("Everybody came"); });
}

// A user who signs in anew finds the account as it was left.
TEST_F(ClientTest, WhatIsSetStaysSet) {
  Start([] { Settings::ShownSafetyPopupInVw.Set(true); });
  LogIn();
  OpenSettings();
  TakePicture("settings-1");

  Tap("_accountManagementButton");
  Tap("_emailButton");
  Write("_emailInput", "ada@example.org");
  Write("_repeatEmailInput", "ada@example.org");
  Switch("_marketingOptInToggle");
  TakePicture("settings-2-email");
  Tap("_sendVerificationEmailButton");
  Until("the proof", [] { return FindText(Strings::email_verified) != nullptr; });
  GoBack();
  Tap("_passwordButton");
  Write("_passwordInput", "ada");
  TapText(Strings::next);
  Write("_passwordInput", "lampshade");
  TakePicture("settings-2-password");
  TapText(Strings::next);
  Tap("_safetyLockButton");
  Switch("_safetyLockToggle");
  TypeCode("407118");
  TypeCode("407118");
  Tap("_confirmationToggle");
  TakePicture("settings-3-pin");
  Tap("_confirmationButton");

  Tap("_connectedAccountsButton");
  Tap("_phoneNumberCell");
  Tap("_connectButton");
  Write("_phoneField", "2025550142");
  Tap("_optInToggle");
  TakePicture("settings-4-phone");
  Tap("_nextButton");
  TypeCode("000000");
  Until("why not", [] { return FindText(Strings::incorrect_code) != nullptr; });
  TypeCode("123456");
  Until("the number", [] { return FindText("+1 202-555-0142") != nullptr; });
  TakePicture("settings-5-connected");
  GoBack();
  Tap("_privacyButton");
  Tap("_findMeButton");
  Tap("_enableFindMe");
  GoBack();
  Tap("_notificationsButton");
  Switch("_inAppNotificationsToggle");
  Until("the wish at the server", [&] { return WasAsked("SetNotificationSettingsRequest"); });
  GoBack();

  SignOut();
  LogIn("lampshade");
  OpenSettings();
  EXPECT_TRUE(Settings::PinEnabled);
  Tap("_accountManagementButton");
  Tap("_emailButton");
  Until("the address", [] { return FindText("ada@example.org") != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the page before", [] { return !Find("_emailInput"); });
  GoBack();
  Tap("_connectedAccountsButton");
  Until("the number", [] { return FindText("+1 202-555-0142") != nullptr; });
  GoBack();
  Tap("_privacyButton");
  Until("who is found", [] { return FindText(Strings::on) != nullptr; });
  GoBack();
  Tap("_notificationsButton");
  Until("what was wished", [] {
    auto toggle = std::dynamic_pointer_cast<UI::UISettingToggle>(Find("_inAppNotificationsToggle"));
    return toggle && !toggle->Value();
  });
  GoBack();
  Tap("_redeemPromoCodeButton");
  Write("_redeemTextField", "LAMP-2026");
  Tap("_redeemButton");
  Until("what it wins", [] { return FindText(Strings::got_it) != nullptr; });
}

// Somebody tells of himself what is new, wins what friends brought him, and is rid of who pretends to be another.
TEST_F(ClientTest, PeopleGetAlong) {
  Start([] {
    Settings::ShownSafetyPopupInVw.Set(true);
    Settings::SeenReferrals.Set(true);
  });
  LogIn();
  Tap("_profileTab");
  Tap("_editProfile");
  Write("_bioTextField", "I water lamps.");
  TapText(Strings::save);
  Until("the new words", [] { return FindText("I water lamps.") != nullptr; });

  Tap("_friendsStat");
  TapText("Mila");
  Tap("_more");
  TapText(Strings::report_user);
  auto choose = [&](const std::string& reason) {
    Tap(reason, [&] {
      return Search(Screen::Root(), [&](auto& element) {
        auto* label = dynamic_cast<Engine::TextElement*>(&element);
        return label && label->Name() == "_titleLabel" && label->Text() == reason;
      });
    });
  };
  choose(Strings::report_account);
  choose(Strings::pretending_to_be_someone);
  Write("_commentField", "A lamp");
  Tap("_submitButton");
  TapText(Strings::block);
  Until("the end of a friendship", [&] { return WasAsked("BlockUserRequest"); });
  Tap("_more");
  TapText(Strings::unblock_user);
  Until("her again", [&] { return WasAsked("BlockUserRequest"); });

  Tap("_back");
  GoBack();
  TapText(Strings::showcase);
  TapText(Strings::add_my_first_item);
  Tap("something to show", [] { return Find<UI::UIItemCardRecyclable>(); });
  Tap("_showcaseButton");
  Until("the choice", [&] { return WasAsked("AddStorefrontListingRequest"); });
  Until("the inventory", [] { return !Find("_showcaseButton"); });
  for (int i = 0; i < 30; ++i) Frame();
  Engine::InputQueue::Current().Press(Engine::Key::Escape);  // there is room for more
  Until("it on the profile", [] { return Find("_hamburgerButton") && Find<UI::UIItemCardRecyclable>(); });

  Tap("_hamburgerButton");
  Tap("_inviteFriendsCell");
  Tap("the first prize", [] {
    auto way = Find("_progress");
    return way && way->ChildCount() ? way->Children()[0] : nullptr;
  });
  Until("it", [] { return FindText(Strings::got_it) != nullptr; });
  SavePicture("people-prize");
}

}  // namespace Vaziza
