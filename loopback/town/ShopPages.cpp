/*
 * Answers a client that looks round the shop, from its pages down to search and feature tables.
 * The handlers read the JSON in _shop; where an answer depends on the account, Now adapts it
 * first, and Tell writes it into the response. The account's set of seen ids ties the handlers
 * together: SetSeenItems adds to it, FindNew leaves out what is in it, and GetShopPage uses it to
 * take "New" off links.
 */
#include <ranges>

#include "base/Text.h"
#include "core/Dates.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Shop.h"

// What one can look at.
namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
namespace shop = fbs::networking::socket::shop;
using flatbuffers::GetString;

// Groups unseen things by page and tab. Links are on no tab, so the page's id stands in both
// places: a new link on page "a" is filed under {"a", "a"}. A thing on two tabs is listed under
// both.
std::map<std::pair<std::string, std::string>, std::vector<std::string>> Shop::FindNew(const Account& account) {
  const auto& seen = Of(account).seen;
  std::map<std::pair<std::string, std::string>, std::vector<std::string>> found;
  for (auto& page : _shop["pages"]) {
    const std::string id = page["page"];
    const auto add = [&](const std::string& tab, const std::string& thing) {
      if (!seen.contains(thing)) found[{id, tab}].push_back(thing);
    };
    for (auto& link : Now(page["fbs.shop.ShopPage"], account).value("links", Json::array())) {
      // A missing expires_in counts as 0, so a link that says it expires but gives no time is
      // over. Without has_expiration it never is.
      const bool isOver = link.value("has_expiration", false) && link.value("expires_in", 0) == 0;
      if (!isOver && std::ranges::count(link.value("badges", Json::array()), "New") > 0) add(id, link["link_id"]);
    }
    for (auto& tab : page.value("tabs", Json::array())) {
      for (auto& entry : tab["fbs.networking.socket.shop.GetShopItemTabResponse"]["entries"]) {
        if (entry.value("is_unseen", false)) add(tab["fbs.shop.ShopItemTab"]["tab_id"], entry["item"]["id"]);
      }
    }
  }
  return found;
}

void Shop::AnswerPages() {
  _server.Answer([this](Call& call, const shop::SetSeenItemsRequest& request) {
    // This has to come before FindNew, which leaves out whatever is in this set.
    Of(*call.account).seen.merge(SetOf(request.descriptor_ids()));
    // The same thing may be on several tabs; the set names it once in the answer.
    std::set<std::string> left;
    for (auto& things : FindNew(*call.account) | std::views::values) left.insert(things.begin(), things.end());
    return shop::CreateSetSeenItemsResponse(call.out, call.out.CreateVectorOfStrings(std::vector(left.begin(), left.end())));
  });

  auto findPage = [this](const flatbuffers::String* id) -> const Json& {
    for (auto& entry : _shop["pages"]) {
      if (entry["page"] == GetString(id)) return entry;
    }
    throw Refusal{"There is no such page"};
  };
  _server.Answer([=, this](Call& call, const shop::GetShopPageRequest& request) {
    const auto& page = findPage(request.page_id());
    Json tabs = Json::array();
    // Only the descriptions of the tabs go out here. Their entries are fetched one tab at a time
    // with GetShopItemTabRequest.
    for (auto& tab : page.value("tabs", Json::array())) tabs.push_back(tab["fbs.shop.ShopItemTab"]);
    // This is a copy, so the changes below for one account don't reach _shop.
    auto shown = Now(page["fbs.shop.ShopPage"], *call.account);
    if (const auto links = shown.find("links"); links != shown.end()) {
      for (auto& link : *links) {
        // Badges must be known to exist before get_ref, which throws if the value isn't an array.
        // Other badges stay: "New" and "Sale" become "Sale".
        const bool isSeen = link.contains("badges") && Of(*call.account).seen.contains(link["link_id"]);
        if (isSeen) std::erase(link["badges"].get_ref<Json::array_t&>(), "New");
      }
    }
    if (const auto offers = shown.find("free_offers"); offers != shown.end()) {
      const int wait = SecondsUntil(Of(*call.account).nextFreeBox);
      // The longer wait wins. With 3600 seconds until nextFreeBox, an offer at 0 shows 3600, while
      // one at 7200 keeps its own.
      for (auto& offer : *offers) offer["available_in"] = std::max(offer.value("available_in", 0), wait);
    }
    return Tell<shop::GetShopPageResponse>(call, {{"page", shown}, {"tabs", tabs}});
  });
  _server.Answer([=, this](Call& call, const shop::GetShopItemTabRequest& request) {
    for (auto& tab : findPage(request.page_id()).value("tabs", Json::array())) {
      if (tab["fbs.shop.ShopItemTab"]["tab_id"] != GetString(request.tab_id())) continue;
      return Tell<shop::GetShopItemTabResponse>(call, tab["fbs.networking.socket.shop.GetShopItemTabResponse"]);
    }
    throw Refusal{"There is no such tab"};
  });
  _server.Answer([=, this](Call& call, const shop::GetShopOfferDetailsRequest& request) {
    Json gachas = Json::array();
    // An unknown page is refused, but an unknown offer on a known page just gives an empty list.
    for (auto& offer : findPage(request.page_id())["fbs.shop.ShopPage"].value("free_offers", Json::array())) {
      if (offer["offer_id"] != GetString(request.offer_id())) continue;
      for (auto& entry : offer["entries"]) gachas.push_back(Show(MachineOf(*call.account, entry["gacha_id"]), *call.account));
    }
    return Tell<shop::GetShopOfferDetailsResponse>(call, {{"details", {{"gachas", gachas}}}});
  });
  _server.Answer([this](Call& call, const shop::GetItemCollectionRequest& request) {
    const auto id = GetString(request.id());
    call.ObeyWord(id);
    for (auto& entry : _shop["collections"]) {
      if (entry["key"] != id) continue;
      auto collection = Now(entry["fbs.shop.ItemCollection"], *call.account);
      TellLimits(collection, *call.account);
      return Tell<shop::GetItemCollectionResponse>(call, {{"ic", collection}});
    }
    return shop::CreateGetItemCollectionResponse(call.out);
  });
  _server.Answer([this](Call& call, const shop::GetCurrencyShopRequest& request) {
    Json found = Json::array();
    for (auto* wanted : *request.currencies()) {
      for (auto& source : _shop["sources"]) {
        const auto& shopOf = source["fbs.shop.CurrencyShop"];
        // The answer follows the order of the request. A currency with several sources brings them
        // all, and one without any adds nothing.
        if (Goods(shopOf["currency"]).Key() == Goods(*wanted).Key()) found.push_back(Now(shopOf, *call.account));
      }
    }
    return Tell<shop::GetCurrencyShopResponse>(call, {{"currencies", found}});
  });
  _server.Answer([this](Call& call, const shop::SearchItemsRequest& request) {
    Json found = Json::array();
    const auto query = ToLower(GetString(request.query()));
    call.ObeyWord(query);
    for (auto& page : _shop["pages"]) {
      for (auto& tab : page.value("tabs", Json::array())) {
        for (auto& entry : tab["fbs.networking.socket.shop.GetShopItemTabResponse"]["entries"]) {
          if (call.IsCalled(entry["item"], query)) found.push_back(entry["item"]);
        }
      }
    }
    // Pages count from 0, and both ends are cut to what was found. If PageSize were 20, 45 hits
    // would put 40 to 44 on page 2 and leave page 3 empty instead of running past the end.
    const size_t first = std::min(request.page() * PageSize, found.size());
    const auto page = Json(found.begin() + std::ptrdiff_t(first),
                           found.begin() + std::ptrdiff_t(std::min(first + PageSize, found.size())));
    return shop::CreateSearchItemsResponse(call.out, WriteItems(call, page));
  });

  _server.Answer([](Call& call, const room::LogAdImpressionRequest&) {
    return room::CreateLogAdImpressionResponse(call.out);
  });
  _server.Answer([](Call& call, const room::LogAdClickRequest&) { return room::CreateLogAdClickResponse(call.out); });

  // Entries are keyed by the full name of the response table they hold, and the first that has it
  // wins. The three handlers below pass it on as it is, the same for everybody.
  auto feature = [this](const char* table) -> const Json& {
    for (auto& entry : _shop["features"]) {
      if (entry.contains(table)) return entry[table];
    }
    throw Refusal{"Nobody knows"};
  };
  _server.Answer([=, this](Call& call, const shop::GetShopFeaturesRequest&) {
    return Tell<shop::GetShopFeaturesResponse>(call, feature("fbs.networking.socket.shop.GetShopFeaturesResponse"));
  });
  _server.Answer([=, this](Call& call, const shop::GetTokenShopRequest&) {
    return Tell<shop::GetTokenShopResponse>(call, feature("fbs.networking.socket.shop.GetTokenShopResponse"));
  });
  _server.Answer([=, this](Call& call, const shop::GetUserGrabTaxRequest&) {
    return Tell<shop::GetUserGrabTaxResponse>(call, feature("fbs.networking.socket.shop.GetUserGrabTaxResponse"));
  });
}

}  // namespace Vaziza::Loopback
