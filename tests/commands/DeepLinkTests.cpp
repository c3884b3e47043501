/*
 * Checks the way from the text of a link to a command, and back from the builder to text. The
 * helpers at the top parse a link and turn it into a command without carrying it out, which is
 * enough for most tests. The last two go further: one sends links through the scheduler to see
 * which wait and which are carried out at once, the other reads the log for what must not be in
 * it.
 */
#include "commands/Account.h"
#include "commands/DeepLink.h"
#include "commands/Events.h"
#include "commands/Items.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/Shop.h"

#include "analytics/ShopTracking.h"
#include "commands/CommandModules.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/UrlPreProcessor.h"
#include "rooms/RoomAddress.h"
#include "shop/CashShopPage.h"
#include "support/AsyncFrames.h"
#include "support/LogLines.h"
#include "ui/texts/InternalLinkProcessor.h"

namespace Vaziza {

namespace {

// An empty command stands for both failures, a link that cannot be parsed and one that leads
// nowhere. NameOfCommand turns either into "".
AppCommand CommandOf(std::string_view link) {
  auto parsed = DeepLinkParser::Parse(link);
  return parsed ? DeepLinkProcessor::ParseCommand(*parsed) : AppCommand();
}

std::string NameOfCommand(std::string_view link) {
  auto command = CommandOf(link);
  return command ? command.Name() : "";
}

template <class Command>
Command As(std::string_view link) {
  // Kept in a variable, as the record below points into it.
  auto command = CommandOf(link);
  auto* record = command.As<Command>();
  EXPECT_TRUE(record) << link << " leads to " << (command ? command.Name() : "nothing");
  // After a wrong command the test has failed but goes on with an empty record, so the checks that
  // follow don't read through null.
  return record ? *record : Command();
}

}  // namespace

TEST(DeepLinkTest, LeadsWhereItSays) {
  // Where several parameters are given, one decides: a hashtag wins over a comment without a post
  // id, and `home` over a room's id. An item type may be a name or a number. A slash at the end is
  // taken in the app's own scheme but not in web links, where capitals count too. Of the foreign
  // ones, note that what stands before an @ in a web link is user info and not the host.
  const std::pair<std::string_view, std::string_view> links[] = {
      {"vaziza://announcements", "RouteToAnnouncements"},
      {"vaziza:///announcements", "RouteToAnnouncements"},
      {"vaziza://backpack/", "OpenBackpack"},
      {"vaziza://backpack?broken=\xff", ""},
      {"vaziza://block-user?user-id=1", "ConfirmBlockingUser"},
      {"vaziza://call?id=1", "RouteToVoiceCall"},
      {"vaziza://call", ""},
      {"vaziza://closet?ootd=true", "OpenClosetForOOTD"},
      {"vaziza://closet", "OpenCloset"},
      {"vaziza://item?id=1&type=furniture", "RouteToItemDeepLink"},
      {"vaziza://item?id=1&type=7", "RouteToItemDeepLink"},
      {"vaziza://item?id=1&type=no", ""},
      {"vaziza://marketplace?id=1&type=no&tab=all", "OpenMarketplace"},
      {"vaziza://marketplace?id=1&type=no&tab=recent", ""},
      {"vaziza://missions?id=1&userCampaignId=2", "RouteToMissionSelection"},
      {"vaziza://missions?userCampaignId=2", "RouteToActiveMission"},
      {"vaziza://post?id=1", "RouteToPost"},
      {"vaziza://post?id=1&comment=2", "RouteToPostComment"},
      {"vaziza://post?comment=2&hashtag=a", "RouteToHashtag"},
      {"vaziza://room?home=true&id=1", "RouteToHomeRoom"},
      {"vaziza://room", ""},
      {"vaziza://shop?type=gacha", "RouteToGrabs"},
      {"vaziza://shop?type=gacha&id=1", "OpenGachaPopup"},
      {"vaziza://shop?type=sell", ""},
      {"vaziza://user?id=1&name=Ann", "RouteToUserProfileWithUsername"},
      {"vaziza://user-grab-setup?entity-id=1", "RouteToUserGrabSetup"},
      {"vaziza://user-grab-claim?entity-id=1", ""},
      {"vaziza://world?id=1&rate=true&ownedRoomId=2", "RouteToRateWorldCallToAction"},
      {"vaziza://world?id=1&ownedRoomId=2", "RouteToRoomInfoSlideUp"},
      {"vaziza://world?id=1", "RouteToWorldProfile"},
      {"https://vaziza.example/inbox", "RouteToInbox"},
      {"https://vaziza.example/inbox/", ""},
      {"https://vaziza.example/Inbox", ""},
      {"vaziza://nowhere", ""},
      // Not ours, however they look
      {"https://elsewhere.example/inbox", ""},
      {"https://vaziza.example.elsewhere.example/inbox", ""},
      {"https://vaziza.example@elsewhere.example/inbox", ""},
      {"https://vaziza.example\\.elsewhere.example/inbox", ""},
      {"javascript://vaziza.example/inbox", ""},
      {"/inbox", ""},
      {"", ""},
  };
  for (auto& [link, name] : links) EXPECT_EQ(NameOfCommand(link), name) << link;
}

TEST(DeepLinkTest, ReadsTheQuery) {
  // Names of parameters are found in capitals too, &amp; parts them as & does, and both %20 and +
  // become spaces: a%20b+c is read as "a b c".
  auto room = As<RouteToRoom>("vaziza://room/?ID=a%20b+c&amp;password=p&invite_id=i");
  EXPECT_EQ(room.Address->Value, "a b c");
  EXPECT_EQ(room.Address->RawRoomId, "a b c");
  EXPECT_EQ(room.Password, "p");
  EXPECT_EQ(room.InviteId, "i");
  // The link itself is kept as it came, with nothing decoded.
  EXPECT_EQ(room.DeepLinkUrl, "vaziza://room/?ID=a%20b+c&amp;password=p&invite_id=i");
  EXPECT_EQ(As<RouteToConversationWithUser>("vaziza://message-user?user-id=1&message=Hi there").InitialMessage,
            "Hi there");
  EXPECT_TRUE(As<RouteToRoom>("vaziza://room?code=plaza").Address->IsCodeName());
  // A name that is given twice has its values joined by a comma.
  EXPECT_EQ(As<RouteToHashtag>("vaziza://post?hashtag=a&hashtag=b").Hashtag, "a,b");

  EXPECT_TRUE(As<RouteToUserProfileWithUsername>("vaziza://user?name=Ann&mini=true").MiniProfile);
  // Only the small "true" counts; other spellings are read as false, without an error.
  EXPECT_FALSE(As<RouteToUserProfileWithUsername>("vaziza://user?name=Ann&mini=TRUE").MiniProfile);
  EXPECT_EQ(As<RouteToSale>("vaziza://sale?id=x&source=push").Source, ShopTracking::IapSaleSource::Push);
  // A source that is not known does not spoil the link, it falls back to DeepLink.
  EXPECT_EQ(As<RouteToSale>("vaziza://sale?id=x&source=no").Source, ShopTracking::IapSaleSource::DeepLink);
  EXPECT_EQ(As<RouteToCashShop>("vaziza://cash-shop").Page, CashShopPage::Gold);
  EXPECT_EQ(As<RouteToSeasonPhone>("vaziza://story?id=Requests").Page, RouteToSeasonPhone::StoryPhonePage::Apps);
  EXPECT_EQ(As<OpenCloset>("vaziza://closet").PageId, "all");

  // Anybody may write links: they open our own pages only.
  EXPECT_EQ(As<RouteToWebPage>("vaziza://web-open?root=shop.vaziza.example&path=a").Root, "shop.vaziza.example");
  // The last two hold an encoded slash and backslash. Once decoded, the host may end there
  // although the whole text still ends in our domain, so looking at the ending alone is not
  // enough.
  for (std::string root : {"evil.example", "127.0.0.1:9", "evil.example%2F.vaziza.example", "evil.example%5C.vaziza.example"}) {
    const auto link = DeepLinkParser::Parse("vaziza://web-open?path=login&root=" + root);
    // Either step may refuse the link, the parser or the processor.
    EXPECT_FALSE(link && DeepLinkProcessor::ParseCommand(*link)) << root;
  }
}

TEST(DeepLinkTest, BuiltLinksAreReadBack) {
  EXPECT_EQ(DeepLinkBuilder::BuildWebPageLink("account/history", true),
            "https://vaziza.example/web-open?login=true&path=account/history");
  EXPECT_EQ(DeepLinkBuilder::BuildGachaLink("g", NavigationWindowType::Fullscreen),
            "https://vaziza.example/shop?type=gacha&id=g&navigation-type=fullscreen");
  // With an owned room the instance is left out: "i" is given but does not appear. Without one, as
  // below, it does.
  EXPECT_EQ(DeepLinkBuilder::BuildWorldLink("w", "i", "r"), "https://vaziza.example/world?id=w&ownedRoomId=r");
  EXPECT_EQ(DeepLinkBuilder::BuildWorldLink("w", "i"), "https://vaziza.example/world?id=w&instance=i");

  // Has the characters that part or encode a query. The %26 is part of the name: decoded once too
  // often it would become a second &, and the name would not come back the same.
  const std::string name = "a&b=c #+%26\"<é";
  EXPECT_EQ(As<RouteToUserProfileWithUsername>(DeepLinkBuilder::BuildUserProfileLinkByUsername(name)).Username, name);
  EXPECT_EQ(As<OpenGachaPopup>(DeepLinkBuilder::BuildGachaLink("g", NavigationWindowType::Modal)).NavigationType,
            NavigationWindowType::Modal);
  EXPECT_TRUE(As<RouteToMarketplaceItem>(
                  DeepLinkBuilder::BuildMarketplaceItemLink("m", fbs::item::GameItemType::RudAdezAdadu, true)).IsNFI);
  EXPECT_EQ(As<RouteToSale>(DeepLinkBuilder::BuildSaleLink("s", ShopTracking::IapSaleSource::HUDHead)).Source,
            ShopTracking::IapSaleSource::HUDHead);
}

TEST(DeepLinkTest, OnlyAnswersOfSignInServicesDoNotWait) {
  AsyncFrames frames;
  // Must come before the modules are loaded, while there is no scheduler yet; the link is then
  // refused and not lost in silence.
  EXPECT_FALSE(InternalLinkProcessor::TryProcess("vaziza://inbox"));  // nobody to keep it
  CommandModules modules(frames);
  LogLines log;
  EXPECT_TRUE(InternalLinkProcessor::TryProcess("vaziza://inbox"));
  EXPECT_TRUE(InternalLinkProcessor::TryProcess("vaziza://social-auth?code=secret"));
  // This scheme has its arguments in the path: the kind after the shop, then the id. A kind that
  // is not known, as in the next link, is refused.
  EXPECT_TRUE(InternalLinkProcessor::TryProcess("vaziza-bp://shop/gacha/abc"));
  EXPECT_FALSE(InternalLinkProcessor::TryProcess("vaziza-bp://shop/other/abc"));
  // True above only means that a link was taken. The inbox and the gacha page are scheduled and
  // wait, as the log shows, while the answer of the sign-in service has already been carried out.
  EXPECT_EQ(modules.Executor().Executed(), std::vector<std::string>{"HandleSocialAuthResponse"});
  EXPECT_TRUE(log.Contain("Command.Schedule.RouteToInbox"));
  EXPECT_TRUE(log.Contain("Command.Schedule.OpenGachaPopup"));
}

TEST(DeepLinkTest, SecretsStayOutOfLogs) {
  LogLines log;
  UrlPreProcessor::OnDeepLinkActivated("vaziza://social-auth?code=secret&id=secret");
  UrlPreProcessor::OnDeepLinkActivated("vaziza://room?id=abc&password=secret&PassWord=secret");
  // What follows a line break must not get into the log either, where it could pass for a line of
  // its own.
  UrlPreProcessor::OnDeepLinkActivated("vaziza://room?id=abc\nsecret");
  // A link that leads nowhere is still named in the log, but without its query.
  ProcessDeepLink("vaziza://nowhere?token=secret");
  ProcessDeepLink("vaziza-bp://web-open/page?root=secret&login=true");
  // The id of a room may be logged, so it is not the whole query that goes.
  EXPECT_TRUE(log.Contain("vaziza://room?id=abc"));
  EXPECT_TRUE(log.Contain("Requested unsupported link: vaziza://nowhere"));
  // Every value to be hidden is this same word, so one check covers all five links above.
  EXPECT_FALSE(log.Contain("secret"));
}

}  // namespace Vaziza
