/*
 * Plays whole errands of users against the test's own server: settings, friends, gifts, posts,
 * reviews, calls and letters. A test starts the client, gives it taps, drags, text or scheduled
 * commands, and runs frames until the screen or the requests at the server show the result. Where
 * somebody else has to act, the test does it at the server, and the client learns of it from
 * there. Stretches of fixed length stand where a thing has to lie still, or where something
 * unwanted needs time to show itself.
 */
#include "commands/AppCommandScheduler.h"
#include "commands/Items.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "core/signals/FeedSignals.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "l10n/strings/screens.h"
#include "notify/Settings.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/ClientTest.h"
#include "screens/calls/UIVoiceCallSheet.h"
#include "screens/feed/comments/UIPostComments.h"
#include "screens/feed/create/UICreateLookPost.h"
#include "screens/feed/create/UICreateTextPost.h"
#include "screens/inbox/messages/UIMediaCellGridCell.h"
#include "screens/inbox/messages/UIMessageMediaViewer.h"
#include "screens/safety/Settings.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Outbox.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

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
  // The same code is typed twice, to choose it and to repeat it, before the confirmation can be
  // given.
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
  // A wrong code comes first: the page has to say so and still take the right one afterwards.
  TypeCode("000000");
  Until("why not", [] { return FindText(Strings::incorrect_code) != nullptr; });
  TypeCode("123456");
  // The number was typed as 2025550142; the page shows it with the country's +1 and in groups.
  Until("the number", [] { return FindText("+1 202-555-0142") != nullptr; });
  TakePicture("settings-5-connected");
  GoBack();
  Tap("_privacyButton");
  Tap("_findMeButton");
  Tap("_enableFindMe");
  GoBack();
  Tap("_notificationsButton");
  Switch("_inAppNotificationsToggle");
  // Signing out follows soon, so the request has to be at the server before that, or the later
  // check could find the old setting.
  Until("the wish at the server", [&] { return WasAsked("SetNotificationSettingsRequest"); });
  GoBack();

  SignOut();
  // This is the password chosen above, so getting in also proves that the change was kept.
  LogIn("lampshade");
  OpenSettings();
  EXPECT_TRUE(Settings::PinEnabled);
  Tap("_accountManagementButton");
  Tap("_emailButton");
  Until("the address", [] { return FindText("ada@example.org") != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  // Waits until the email page is gone, so that the next step back starts from the page before it.
  Until("the page before", [] { return !Find("_emailInput"); });
  GoBack();
  Tap("_connectedAccountsButton");
  Until("the number", [] { return FindText("+1 202-555-0142") != nullptr; });
  GoBack();
  Tap("_privacyButton");
  Until("who is found", [] { return FindText(Strings::on) != nullptr; });
  GoBack();
  Tap("_notificationsButton");
  // The toggle was switched once, from on to off, so it has to read off now. The cast gives null
  // while the page is not there yet, and the wait goes on.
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

// Somebody tells of themselves what is new, wins what friends brought them, and is rid of who pretends to be another.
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
  // Asks for the label's name as well as its words, so the same words in another kind of label are
  // not tapped.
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
  ScheduleCommand(OpenFullscreen{.View = UI::InstantiateByName("UIBlockedUserList")});
  TapText("mila.1979");  // leads to who that is
  Tap("_more");
  TapText(Strings::unblock_user);
  // Blocking and unblocking go by the same request; the flag at its end tells them apart and is
  // true for a block, as in the call made for ada below.
  Until("them again", [&] { return WasAsked("BlockUserRequest"); });
  Tap("_back");
  // The line stays in the list after the unblocking and now offers to block again.
  Until("the line that knows it", [] { return FindText(Strings::block) != nullptr; });
  server->Exclusively([&] {  // with another device
    const auto account = [&](std::string_view name) { return server->FindAccount(&Loopback::Account::username, name); };
    server->Do(*account("ada"), [&](Loopback::Call& call) {
      return fbs::networking::socket::user::CreateBlockUserRequest(call.out, call.Text(account("mila.1979")->id), true);
    });
  });
  for (int i = 0; i < 30; ++i) Frame();
  // Pulls the list down so that it loads again. The block was made at the server, not by this
  // client, so until then the line still offers to block.
  Drag({195, 300}, {0, 300});
  Until("the list anew", [] { return FindText(Strings::block) == nullptr; });
  GoBack();

  Tap("_back");
  GoBack();
  TapText(Strings::showcase);
  TapText(Strings::add_my_first_item);
  Tap("something to show", [] { return Find<UI::UIItemCardRecyclable>(); });
  Tap("_showcaseButton");
  Until("the choice", [&] { return WasAsked("AddStorefrontListingRequest"); });
  // Two things are waited for, the request at the server and the button's end on the screen, since
  // neither proves the other.
  Until("the inventory", [] { return !Find("_showcaseButton"); });
  for (int i = 0; i < 30; ++i) Frame();
  Engine::InputQueue::Current().Press(Engine::Key::Escape);  // there is room for more
  Until("it on the profile", [] { return Find("_hamburgerButton") && Find<UI::UIItemCardRecyclable>(); });

  Tap("_hamburgerButton");
  Tap("_inviteFriendsCell");
  // The first child of the progress line is the first prize. As long as there are no children the
  // search gives null, and the tap has nothing to land on yet.
  Tap("the first prize", [] {
    auto way = Find("_progress");
    return way && way->ChildCount() ? way->Children()[0] : nullptr;
  });
  Until("it", [] { return FindText(Strings::got_it) != nullptr; });
  SavePicture("people-prize");
}

// Who has nothing to give finds it in the shop, and it goes to whom it was meant for.
TEST_F(ClientTest, AGiftIsBoughtAndSent) {
  StartAtHome(nullptr, "ben");  // what comes with the home makes the list anew
  // Ben is signed in and the gift is meant for ada, so the picker gets the id of her account.
  ScheduleCommand(RouteToGiftPicker{server->FindAccount(&Loopback::Account::username, "ada")->id});
  TapText(Strings::go_to_shop);
  TapText("Brown Paper, One Corner Left Open");
  Tap("_purchaseButton");
  // Buying and sending both ask for agreement. The button is found by its class within the menu,
  // so its words don't matter.
  const auto agree = [&] {
    Tap("yes", [] {
      return Search(Find<UI::UIGenericMenu>(), [](auto& element) { return element.ClassListContains("button-primary"); });
    });
  };
  agree();
  Tap("_selectGiftButton");
  Tap("_sendButton");
  agree();
  Until("the gift on its way", [&] { return WasAsked("UseContainerRequest"); });
  Until("the word of it", [] { return FindText(Strings::gift_sent) != nullptr; });
}

// The line of the feed takes words, and who hears of an answer to them sees it.
TEST_F(ClientTest, WordsArePostedAndAnswered) {
  std::string post;
  // The new post's id is known only from this signal, and ben's comment below needs it, so the
  // listener has to stand before anything is shared.
  const auto listening = Signal::AddListener<Signals::PostCreated>([&](auto& signal) { post = signal.Post->Id; });
  StartAtHome();
  UntilPosts();
  Tap("_createPostButton");
  // The button opens the page for a look, not the one for text. That one is reached through the
  // line in the feed, after going back.
  Until("one's own look", [] { return Find<UI::UICreateLookPost>() && !Find<UI::UICreateTextPost>(); });
  Tap("_backButton");
  TapText(Strings::text_post_placeholder);
  // Text from the queue goes to the field that has the focus, so the right field must have it,
  // with nothing lying over it, before words are pushed.
  Until("that one can write", [] {
    auto* field = UI::UITextField::FocusedTextField();
    return field && field->Name() == "_postText" && !IsCovered(*field);
  });
  Engine::InputQueue::Current().Push(Engine::TextInput{"Who has my umbrella?"});
  SavePicture("people-words");
  Tap("_share");
  Until("the post", [&] { return !post.empty() && !Find("_postText"); });

  server->Exclusively([&] {
    server->Do(*server->FindAccount(&Loopback::Account::username, "ben"), [&](Loopback::Call& call) {
      const auto id = call.Text(post), text = call.Text("The sea");
      return fbs::networking::socket::feed::CreateCreateCommentRequest(call.out, id, text);
    });
  });
  Tap("_inboxTab");
  TapText(Strings::activity);
  TapText("The sea");
  // Searches only within the comments, because the same words also stand in the list of activity
  // that led here.
  const auto isSaid = [](std::string_view words) {
    const auto comments = Find<UI::UIPostComments>();
    return comments && Search(comments, [words](auto& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      return label && label->Text() == words;
    });
  };
  Until("the answer below the post", [=] { return isSaid("The sea"); });
  SavePicture("people-answer");
  Find<UI::UIPostComments>()->Q("_commentText")->Focus();
  for (std::string words : {"Which one?", "It has many."}) {  // nobody waits until the first is there
    Engine::InputQueue::Current().Push(Engine::TextInput{words});
    Engine::InputQueue::Current().Press(Engine::Key::Enter);
  }
  // Both have to be there at once, so the second answer may neither replace the first nor be lost
  // while that one is under way.
  Until("both answers to it", [=] { return isSaid("Which one?") && isSaid("It has many."); });
}

// What one says of a world is a post like others, even if only the world's page shows it.
TEST_F(ClientTest, AReviewIsWrittenChangedAndTakenBack) {
  Start();
  LogIn();
  ScheduleCommand(RouteToWorldProfile{.WorldId = "harbour"});
  Tap("_ratingsBar", [] {
    const auto bar = Find("_ratingsBar");
    return bar ? bar->Q("_dislike") : nullptr;
  });
  TapText(Strings::nevermind);  // they have never been there
  // This way leads straight to the form, without the visit that the bar of ratings asked for.
  ScheduleCommand(RouteToRateWorldCallToAction{.WorldId = "harbour"});
  Until("the review", [] { return Find("_input") != nullptr; });
  Tap("_dislike");
  auto isSaid = [](std::string_view words) {  // before what stands at the end of long ones
    return Search(Screen::Root(), [words](auto& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      return label && label->Text().starts_with(words);
    }) != nullptr;
  };
  Write("_input", "Loud gulls");
  Tap("_submit");
  // The field has to be gone as well: the words were typed into it, and finding them there would
  // prove nothing.
  Until("the review", [=] { return !Find("_input") && isSaid("Loud gulls"); });

  // Looks the button up anew at each use, as the review may be shown by another element after a
  // change. The container must be on the page by then.
  auto more = [] { return Find("_reviewsContainer")->Q("_more"); };
  Tap("more", more);
  TapText(Strings::edit_review);
  Until("what was written", [] {
    const auto field = std::dynamic_pointer_cast<UI::UITextField>(Find("_input"));
    return field && field->Value() == "Loud gulls";
  });
  Write("_input", "Quiet gulls");
  Tap("_submit");
  Until("the other words", [=] { return !Find("_input") && isSaid("Quiet gulls"); });

  Tap("more", more);
  TapText(Strings::delete_review);
  // The menu's entry and the button that confirms have the same words. Waiting for the question
  // between them makes the second tap land on the button.
  Until("the question", [] { return FindText(Strings::delete_this_review) != nullptr; });
  TapText(Strings::delete_review);
  Until("nothing of it", [=] { return !isSaid("Quiet gulls"); });
}

// Whoever clicks twice may do so when it has begun, but isn't seen yet.
TEST_F(ClientTest, ACallHasOnePage) {
  StartAtHome([] {
    Settings::ShownSafetyPopupInInbox.Set(true);
    Settings::ShownSafetyPopupForVoiceCalls.Set(true);
  });
  const std::string kofi = "63b0cd00f2467094990d41e1";
  const auto current = [] { return Module::Get<Inbox::VoiceCallManager>().CurrentCall(); };
  ScheduleCommand(RouteToVoiceCall{.ConversationId = kofi});
  Until("a call", [&] { return current() != nullptr; });
  // The second route names the call that already runs, whose page may not be there yet. It has to
  // end at that same page and not open another.
  ScheduleCommand(RouteToVoiceCall{.CallId = current()->Id, .ConversationId = kofi});
  const auto count = [] {
    int found = 0;
    Screen::Root()->ForEachInHierarchy([&](VisualElement& element) {
      found += dynamic_cast<UI::UIVoiceCallSheet*>(&element) != nullptr;
    });
    return found;
  };
  Until("its page", [&] { return count() > 0; });
  // Runs on for 0.7 seconds after the first page is seen, so that a second one would have time to
  // appear and be counted.
  for (const double end = Clock::Current().Seconds() + 0.7; Clock::Current().Seconds() < end;) Frame();
  EXPECT_EQ(count(), 1);
}

// Follows one call from its sheet to the small head that is left when the sheet closes. The head
// has to keep clear of the buttons in a narrow and in a wide window, stay where it is dragged, and
// a question about a second call must end up on top.
TEST_F(ClientTest, ACallLiesOnNothingThatOneNeeds) {
  StartAtHome([] {
    Settings::ShownSafetyPopupInInbox.Set(true);
    Settings::ShownSafetyPopupForVoiceCalls.Set(true);
  });
  ScheduleCommand(RouteToConversationWithUser{.UserName = "ann_ashore"});
  Until("the button", [] { return Find("_callButton") != nullptr; });
  // Answers come two seconds late, while word of the call does not wait for them. The three
  // seconds of frames below outlast this, so the late answer is there before the sheets are
  // counted.
  server->SetLateness([] { return 2.0; });
  Tap("_callButton");
  TapText(Strings::join);  // the servers tell of the call before they answer
  Until("a call", [] { return Module::Get<Inbox::VoiceCallManager>().CurrentCall() != nullptr; });
  for (const double end = Clock::Current().Seconds() + 3; Clock::Current().Seconds() < end;) Frame();
  server->SetLateness(nullptr);
  int sheets = 0;
  Screen::Root()->ForEachInHierarchy([&](auto& element) { sheets += dynamic_cast<UI::UIVoiceCallSheet*>(&element) != nullptr; });
  EXPECT_EQ(sheets, 1);
  Tap("the end of its sheet", [] {
    const auto sheet = Find<UI::UIVoiceCallSheet>();
    return sheet ? sheet->Q("_closeButton") : nullptr;
  });
  Until("the letters alone", [] { return Find("_conversationInput") != nullptr; });
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Tap("_inboxTab");
  Tap("letters", [] { return Find<UI::UIConversationCell>(); });
  // The head must begin within 10 units of the top and share no area with the button. Either may
  // be missing while a page is being built, which counts as not yet.
  const auto isBeside = [](std::string_view button) {
    const auto head = Find("_callHead"), other = Find(button);
    return head && other && head->WorldBound().y < 10 && !head->WorldBound().Overlaps(other->WorldBound());
  };
  Until("a place in the header", [&] { return isBeside("_callButton"); });
  window->Resize({844, 390});
  Tap("_profileButton");
  Until("a place beside the buttons", [&] { return isBeside("_editAvatar"); });
  // The head begins less than 10 units from the top and is pulled down by 200, so it has to end
  // below 150. It must then stay there for 60 frames and not slide back.
  Drag(Find("_callHead")->WorldBound().Center(), {-300, 200});
  const auto place = Find("_callHead")->WorldBound();
  EXPECT_GT(place.y, 150);
  for (int i = 0; i < 60; ++i) Frame();
  EXPECT_EQ(Find("_callHead")->WorldBound(), place);

  ScheduleCommand(RouteToVoiceCall{.ConversationId = "63b0cd00f2467094990d41e1"});  // Kofi's
  Until("the question", [] { return FindText(Strings::you_are_in_a_call) != nullptr; });
  // A waiting sign may come later than the question, so there is time for it to show before the
  // order is looked at.
  for (const double end = Clock::Current().Seconds() + 1.2; Clock::Current().Seconds() < end;) Frame();
  // Each match overwrites the one before, so what remains is the last of the two kinds that the
  // walk through the tree meets, which is the one that lies above.
  std::string_view uppermost;
  Screen::Root()->ForEachInHierarchy([&](VisualElement& element) {
    if (dynamic_cast<UI::UIGenericMenu*>(&element)) uppermost = "the question";
    if (dynamic_cast<UI::UILoadingCell*>(&element)) uppermost = "a waiting sign";
  });
  EXPECT_EQ(uppermost, "the question");
}

// With the menu open the message is on the screen twice, in the list and above the menu. The two
// have to cover each other, also after the window changes its shape or a new message moves the
// list.
TEST_F(ClientTest, AMessageIsLitWhereItStandsWhileItsMenuIsOpen) {
  StartAtHome([] { Settings::ShownSafetyPopupInInbox.Set(true); });
  ScheduleCommand(RouteToConversationWithUser{.UserName = "ann_ashore"});
  const auto find = [] {  // in the list, and above its menu
    std::vector<Rect> places;
    Screen::Root()->ForEachInHierarchy([&](VisualElement& element) {
      auto* label = dynamic_cast<Engine::TextElement*>(&element);
      const bool isIt = label && label->Text() == "(A little hurry. There's soup in it.)" && label->IsHierarchyDisplayed();
      if (isIt) places.push_back(label->WorldBound());
    });
    return places;
  };
  std::vector<Rect> places;
  // The exchange stores the places of this look and returns those of the look before, so they are
  // equal only if nothing moved in between. Two empty lists are equal too, hence the check for
  // exactly one.
  Until("a message that lies still", [&] { return std::exchange(places, find()) == places && places.size() == 1; });
  const Vector2 finger = places[0].Center();
  // The finger stays down until the menu is open, since holding it is what opens the menu. Lifting
  // it afterwards must leave the menu there.
  Engine::InputQueue::Current().FingerDown(0, At(finger));
  // Also refreshes the places outside of it, which the lines after the waits rely on.
  const auto isLit = [&] {
    places = find();
    return places.size() == 2 && Length(places[0].Center() - places[1].Center()) < 1;
  };
  Until("the message above its menu", isLit);
  Engine::InputQueue::Current().FingerUp(0, At(finger));
  for (const Vector2Int size : {Vector2Int{844, 390}, Vector2Int{390, 844}, Vector2Int{1180, 820}, Vector2Int{500, 844}}) {
    window->Resize(size);
    // Without this time the places from before the change of size could pass at once.
    const double end = Clock::Current().Seconds() + 0.5;  // by then the other layout has come
    Until("the message above its menu again", [&] { return Clock::Current().Seconds() > end && isLit(); });
  }
  const float height = places[0].y;
  Module::Get<Inbox::Outbox>().SendText(Module::Get<Inbox::IInboxManager>().ActiveConversation(), "On my way", nullptr);
  // A new message pushes the older one up, so its y gets smaller, and the copy above the menu has
  // to go along with it.
  Until("the message above a new one", [&] { return isLit() && places[0].y < height; });
}

TEST_F(ClientTest, PhotosInLettersArePulledDownToCloseThem) {
  StartAtHome();
  ScheduleCommand(RouteToConversationWithUser{.UserName = "kofi_one_more"});
  Tap("a photo", [] { return Find<UI::UIMediaCellGridCell>(); });
  const auto viewer = [] { return Find<UI::UIMessageMediaViewer>(); };
  // The viewer has arrived when its top is at 0; a drag before that would meet it while it still
  // moves.
  Until("it alone", [&] { return viewer() && viewer()->WorldBound().y == 0; });
  for (int i = 0; i < 30; ++i) Frame();
  Drag({195, 420}, {-200, 0});  // to the next one, if there is one
  for (int i = 0; i < 30; ++i) Frame();
  // A drag to the side must not close the viewer. The test ends here if it did, as there would be
  // nothing left to pull down.
  ASSERT_TRUE(viewer());
  Drag({195, 300}, {0, 400});
  Until("the letters", [&] { return !viewer(); });
}

// It would be taken back without a question.
TEST_F(ClientTest, WhoTapsTwiceOnFollowAsksOnce) {
  StartAtHome();
  ScheduleCommand(RouteToUserProfileWithUsername{"juno.under.fringe"});  // who wants to be asked
  Tap("_follow");
  const auto hasAsked = [] { return FindText(Strings::requested) != nullptr; };
  Until("the request", hasAsked);
  Tap(Find("_follow")->WorldBound().Center());
  const double now = Clock::Current().Seconds();
  // The clock alone ends this wait. It leaves half a second in which a request taken back by the
  // second tap would vanish from the screen.
  Until("an answer, if there is one", [&] { return Clock::Current().Seconds() > now + 0.5; });
  EXPECT_TRUE(hasAsked());
  // After that pause a tap counts as a new wish, and this one does take the request back.
  Tap("_follow");
  Until("the end of the request", [&] { return !hasAsked(); });
}

}  // namespace Vaziza
