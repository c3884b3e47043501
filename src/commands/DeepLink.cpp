/*
 * Turns the text of a link into an AppCommand and passes it on. Parse decides whether the text is
 * one of our links and splits it into a path and a query. ParseCommand finds the path in Routes,
 * checks that the required keys are there and lets the route build the command. ExecuteCommand
 * gives it to the executor or the scheduler, and Process joins these last two steps. An empty
 * AppCommand means throughout that the link leads nowhere, so routes return {} for a query that
 * they cannot use.
 */
#include "commands/DeepLink.h"

#include "analytics/ShopTracking.h"
#include "commands/Account.h"
#include "commands/Events.h"
#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "items/SubmitOotdSource.h"
#include "net/LinkSettings.h"
#include "rooms/RoomAddress.h"
#include "shop/CashShopPage.h"

namespace Vaziza {

namespace {

using fbs::item::GameItemType;
using fbs::room::channel::ChannelJoinType;

// The NamedValues overloads give Find the names and values of an enum. The argument only selects
// the overload; its value is not used.
auto NamedValues(GameItemType) {
  std::vector<std::pair<std::string_view, GameItemType>> values;
  for (auto type : fbs::item::EnumValuesGameItemType()) {
    values.emplace_back(fbs::item::EnumNameGameItemType(type), type);
  }
  return values;
}
// Links can reach just these two types: Find compares numbers with the values in this list, too,
// so any other number is unknown.
auto NamedValues(ChannelJoinType) {
  return std::to_array<std::pair<std::string_view, ChannelJoinType>>(
      {{"Default", ChannelJoinType::Default}, {"Speaker", ChannelJoinType::Speaker}});
}
template <NamedEnum E>
auto NamedValues(E value) {
  return NamesOf(value);
}

// The query of a link, as its route reads it. What is absent reads as empty.
class Query {
 public:
  explicit Query(const Uri::Parameters& parameters) : _parameters(parameters) {}

  // True for a key with an empty value as well: "id=" has an id. The required keys of a route are
  // checked in the same way.
  bool Has(const std::string& key) const { return _parameters.contains(key); }
  std::string operator[](const std::string& key) const {
    auto found = _parameters.find(key);
    return found == _parameters.end() ? "" : found->second;
  }
  // Only the exact text "true" counts; "1", "True" and an absent key are all false.
  bool Flag(const std::string& key) const { return (*this)[key] == "true"; }
  template <class E>
  std::optional<E> Find(const std::string& key) const {  // a name in any case, or the number
    auto text = (*this)[key];
    for (auto& [name, value] : NamedValues(E())) {
      // Numbers are compared as text, so "1" finds the value 1 but "01" does not. An absent key
      // reads as "", which equals no number.
      if (EqualsIgnoreCaseAscii(text, name) || text == fmt::to_string(int(value))) return value;
    }
    return std::nullopt;
  }

 private:
  // Only refers to the parameters of the link, so a Query must not outlive it.
  const Uri::Parameters& _parameters;
};

using Route = std::function<AppCommand(const Query& query, const DeepLink& link)>;

// The command with the values of these keys as its first fields.
template <class Command, class... Keys>
Route To(Keys... keys) {
  // Values land in the fields by position: To<RouteToVoiceCall>("id", "conversation") fills
  // CallId, then ConversationId. Changing the order of fields in a command changes what its link
  // means. An absent key gives an empty text, and no keys give Command{}.
  return [=](const Query& query, const DeepLink&) -> AppCommand { return Command{query[keys]...}; };
}

AppCommand ToCashShop(const Query& query, const DeepLink&) {
  return RouteToCashShop{query.Find<CashShopPage>("page").value_or(CashShopPage::Gold)};
}

AppCommand ToChannel(const Query& query, const DeepLink&) {
  auto type = query.Find<ChannelJoinType>("invite-type").value_or(ChannelJoinType::Default);
  // The true is Force: a link always sets it. An unknown invite type counts as Default.
  return RouteToJoinRoomChannel{query["id"], true, type};
}

AppCommand ToCloset(const Query& query, const DeepLink&) {
  if (query.Flag("ootd")) return OpenClosetForOOTD{.SubmitOotdSource = SubmitOotdSource::DeepLink};
  // Without a page the default of the command has to stay; passing query["page"] would replace it
  // with an empty text.
  return query.Has("page") ? OpenCloset{.PageId = query["page"]} : OpenCloset();
}

AppCommand ToItem(const Query& query, const DeepLink&) {
  auto type = query.Find<GameItemType>("type");
  // An item needs both: without a type that Find knows, the id alone is not enough.
  if (!query.Has("id") || !type) return {};
  return RouteToItemDeepLink{query["id"], *type};
}

AppCommand ToMarketplace(const Query& query, const DeepLink&) {
  using enum OpenMarketplace::MarketplacePage;
  auto type = query.Find<GameItemType>("type");
  // An item goes before a tab. If the id is there but the type is missing or unknown, the link can
  // still open its tab.
  if (query.Has("id") && type) return RouteToMarketplaceItem{query["id"], *type, query.Flag("nfi")};
  auto tab = query["tab"];
  if (tab == "featured") return OpenMarketplace{Featured};
  if (tab == "all") return OpenMarketplace{AllListings};
  if (tab == "my") return OpenMarketplace{MyListings};
  return {};
}

AppCommand ToMissions(const Query& query, const DeepLink&) {
  // The id wins if a link has both keys.
  if (query.Has("id")) return RouteToMissionSelection{query["id"], query.Flag("force")};
  if (query.Has("usercampaignid")) return RouteToActiveMission{query["usercampaignid"]};
  return {};
}

AppCommand ToPost(const Query& query, const DeepLink&) {
  // The narrowest target comes first. A comment without the id of its post is ignored, and the
  // link falls through to the hashtag, if it has one.
  if (query.Has("id") && query.Has("comment")) return RouteToPostComment{query["id"], query["comment"]};
  if (query.Has("id")) return RouteToPost{query["id"]};
  if (query.Has("hashtag")) return RouteToHashtag{query["hashtag"]};
  return {};
}

AppCommand ToRoom(const Query& query, const DeepLink& link) {
  // The home room needs no id, so this comes before the check for one. The link is passed on as it
  // was written.
  if (query.Flag("home")) return RouteToHomeRoom{.DeepLinkUrl = link.Url, .Password = query["password"]};
  if (!query.Has("id") && !query.Has("code")) return {};
  // The id wins over the code name.
  auto address = query.Has("id") ? RoomAddress::OfRoom(query["id"]) : RoomAddress::OfCodeName(query["code"]);
  return RouteToRoom{.Address = std::make_shared<const RoomAddress>(std::move(address)),
                     .InviteId = query["invite_id"],
                     .DeepLinkUrl = link.Url,
                     .Password = query["password"]};
}

AppCommand ToSale(const Query& query, const DeepLink&) {
  using ShopTracking::IapSaleSource;
  return RouteToSale{query["id"], query.Find<IapSaleSource>("source").value_or(IapSaleSource::DeepLink)};
}

AppCommand ToShop(const Query& query, const DeepLink&) {
  auto type = query["type"];
  if (type == "main") return RouteToShop();
  // Without an id there is no single gacha to open, so the link leads to all of them.
  if (type == "gacha" && !query.Has("id")) return RouteToGrabs();
  if (type == "gacha") {
    auto window = query.Find<NavigationWindowType>("navigation-type").value_or(NavigationWindowType::Popup);
    return OpenGachaPopup{query["id"], window};
  }
  // These two need their key: without it the link falls through to {} and opens nothing.
  if (type == "ic" && query.Has("id")) return RouteToItemCollection{query["id"]};
  if (type == "sell" && query.Has("npc_id")) return RouteToSellItems{query["npc_id"]};
  return {};
}

AppCommand ToStory(const Query& query, const DeepLink&) {
  using enum RouteToSeasonPhone::StoryPhonePage;
  auto id = query["id"];
  // An unknown or absent id opens Apps.
  return RouteToSeasonPhone{id == "requests" ? Requests : id == "rewards" ? Rewards : Apps};
}

AppCommand ToUser(const Query& query, const DeepLink&) {
  if (query.Has("name")) return RouteToUserProfileWithUsername{query["name"], query.Flag("mini")};
  if (query.Has("id")) return RouteToUserProfileWithId{query["id"], query.Flag("mini")};
  return {};
}

// Serves both grab commands, which have the same three fields in the same order. The setup route
// requires only the entity, so its id may be empty.
template <class Command>
AppCommand ToUserGrab(const Query& query, const DeepLink&) {
  return Command{query["id"], query["entity-id"], query.Flag("enabled")};
}

AppCommand ToWebPage(const Query& query, const DeepLink&) {
  // Anybody may have written the link: it opens no pages but ours.
  const auto root = query["root"];
  // An empty root passes, since it stands for the product's own site. Any other has to pass the
  // host check before a command is built from it.
  if (!root.empty() && !LinkSettings::Current().IsVazizaHost(root)) return {};
  return RouteToWebPage{query["path"], root, query.Flag("login")};
}

AppCommand ToWorld(const Query& query, const DeepLink&) {
  if (!query.Has("id")) return {};
  // Tested before the owned room: a link with both "rate" and "ownedroomid" asks for a rating.
  if (query.Flag("rate")) return RouteToRateWorldCallToAction{query["id"]};
  if (query.Has("ownedroomid")) return RouteToRoomInfoSlideUp{query["id"], query["ownedroomid"], query["invite_id"]};
  return RouteToWorldProfile{.WorldId = query["id"],
                             .InstanceId = query["instance"],
                             .InviteId = query["invite_id"],
                             .Password = query["password"]};
}

// Keys are in lower case here: links may write them in any.
struct RouteEntry {
  // Compared as a whole with the path of the link, so it starts with a slash and ends without one.
  // The view points to a literal, which lives as long as the program.
  std::string_view path;
  Route route;
  // Keys without which the route is not called at all. A route that accepts one of several keys,
  // such as ToUser, checks them itself.
  std::vector<std::string> required = {};
};
// Searched from the top, so if a path stood here twice, the second entry would never be reached.
// Functions and vectors are built when the program starts: no link can be parsed into a command
// before that.
const RouteEntry Routes[] = {
    {"/announcements", To<RouteToAnnouncements>()},
    {"/backpack", To<OpenBackpack>()},
    {"/block-user", To<ConfirmBlockingUser>("user-id", "message")},
    {"/call", To<RouteToVoiceCall>("id", "conversation"), {"id"}},
    {"/cash-shop", ToCashShop},
    {"/channel", ToChannel, {"id"}},
    {"/closet", ToCloset},
    {"/closet-camera", To<RouteToClosetCamera>()},
    {"/connected-accounts", To<RouteToConnectedAccounts>()},
    {"/conversation", To<RouteToConversation>("id"), {"id"}},
    {"/crew", To<RouteToCrewProfileWithId>("id"), {"id"}},
    {"/event-info", To<OpenEventInfo>()},
    {"/featured-grabs", To<RouteToGrabs>()},
    {"/feed", To<RouteToFeed>()},
    {"/find-friends", To<RouteToFindFriends>()},
    {"/following", To<RouteToFollowing>()},
    {"/gift", To<ShowGifts>()},
    {"/inbox", To<RouteToInbox>()},
    {"/item", ToItem},
    {"/marketplace", ToMarketplace},
    {"/message-user", To<RouteToConversationWithUser>("user-name", "user-id", "message")},
    {"/missions", ToMissions},
    {"/post", ToPost},
    {"/promo", To<RedeemPromoCode>("code"), {"code"}},
    {"/quests", To<RouteToSeasonQuests>("id")},
    {"/room", ToRoom},
    {"/sale", ToSale, {"id"}},
    {"/shop", ToShop},
    {"/social-auth", [](auto&, auto& link) { return HandleSocialAuthResponse{link.Query}; }},
    {"/story", ToStory},
    {"/style-challenge-entry", To<OpenClosetForStyleChallenge>()},
    {"/style-challenge-judge", To<RouteToStyleVoting>("judge"), {"judge"}},
    {"/tip-jar", To<RouteToTipJar>("id", "room-id", "instance-id")},
    {"/travel", To<RouteToRoomDirectory>()},
    {"/user", ToUser},
    {"/user-grab", To<RouteToUserGrab>("id", "entity-id"), {"id", "entity-id"}},
    {"/user-grab-claim", ToUserGrab<RouteToUserGrabClaim>, {"id", "entity-id"}},
    {"/user-grab-setup", ToUserGrab<RouteToUserGrabSetup>, {"entity-id"}},
    {"/verify-age", To<RouteToVerifyAgeAlert>()},
    {"/web-close", To<CloseWebPage>()},
    {"/web-open", ToWebPage, {"path"}},
    {"/world", ToWorld},
};

}  // namespace

std::optional<DeepLink> DeepLinkParser::Parse(std::string_view text) {
  auto uri = Uri::Parse(text);
  if (!uri) return std::nullopt;
  auto& settings = LinkSettings::Current();
  bool hasOurScheme = uri->Scheme == "vaziza", isWebLink = uri->Scheme == "https" || uri->Scheme == "http";
  // Web links count only if their host is exactly the one for short links; other pages are not
  // ours to open.
  if (!hasOurScheme && !(isWebLink && uri->Host == settings.shortLinkHost)) return std::nullopt;
  auto path = uri->Path;
  if (hasOurScheme) {  // what stands where others have their host is the first part of the route
    // A host "room" with the path "/" becomes "/room/", and the next line trims it to "/room".
    if (!uri->Host.empty()) path = "/" + uri->Host + path;
    // If the path is nothing but slashes, npos + 1 is 0 and all of it is erased.
    path.erase(path.find_last_not_of('/') + 1);
  }
  return DeepLink{std::string(text), std::move(path), uri->ParseQuery(),
                  BelongsToDomain(uri->Host, settings.attributionLinkDomain)};
}

AppCommand DeepLinkProcessor::ParseCommand(const DeepLink& link) {
  auto route = std::ranges::find(Routes, link.Path, &RouteEntry::path);
  if (route == std::end(Routes)) return {};
  Query query(link.Query);
  // Checked here once, so that routes made by To need no checks of their own.
  bool isComplete = std::ranges::all_of(route->required, [&](auto& key) { return query.Has(key); });
  return isComplete ? route->route(query, link) : AppCommand();
}

AppCommand DeepLinkProcessor::ExecuteCommand(AppCommand command) {
  auto* scheduler = Module::TryGet<IAppCommandScheduler>();
  // An empty result tells the caller that nothing was done. This holds for immediate commands,
  // too, although they would not use the scheduler.
  if (!scheduler) return {};
  // An immediate command without an executor is scheduled like the others, so it is kept and not
  // lost.
  auto* executor = command.IsImmediate() ? Module::TryGet<IAppCommandExecutor>() : nullptr;
  if (executor) {
    executor->Execute(command);
  } else {
    // Passes a copy, which shares the record, because the command is still returned to the caller.
    scheduler->Schedule(command);
  }
  return command;
}

AppCommand DeepLinkProcessor::Process(const DeepLink& link) {
  auto command = ParseCommand(link);
  // An empty command must not reach the scheduler, which would queue it like any other.
  return command ? ExecuteCommand(std::move(command)) : command;
}

}  // namespace Vaziza
