/*
 * Answers what a player has not seen yet, and serves a folder of GIFs as searchable pages. The
 * first gathers counts from the conversations, the account and the town's news into one response.
 * The second reads the file names once, when it is set up, and both of its addresses share one
 * function that filters and cuts them into pages.
 */
#include "loopback/town/Inbox.h"

#include <ranges>

#include "base/Text.h"
#include "core/ObjectId.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Shop.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using nlohmann::json;

void Inbox::AnswerUnseen() {
  _server.Answer([this](Call& call, const user::GetUnseenIndicatorsRequest&) {
    // Comes before the counting, so that what a newcomer finds in the inbox is counted at once.
    Welcome(*call.account);
    // Conversations that are not joined yet are left out, and with them their alerts.
    const auto unread = AllOf(*call.account, [](auto&, auto& reader) { return reader.isJoined && reader.unread > 0; });
    const auto alerts = std::ranges::count_if(unread, [&](auto* each) {
      return each->readers.at(call.account->id).isAlert;
    });
    const auto news = _talk.newsOf(*call.account);
    std::vector<flatbuffers::Offset<fbs::user::UnseenShopTab>> tabs;
    for (auto& [where, things] : news.shop) {
      const auto page = call.Text(where.first), tab = call.Text(where.second);
      tabs.push_back(fbs::user::CreateUnseenShopTab(call.out, page, tab, call.out.CreateVectorOfStrings(things)));
    }
    // Texts, tabs and their vector have to be finished before the builder below opens its table,
    // as FlatBuffers doesn't allow nesting.
    const auto shop = call.out.CreateVector(tabs);
    user::GetUnseenIndicatorsResponseBuilder unseen(call.out);
    unseen.add_unseen_shop_tabs(shop);
    unseen.add_lucky_wheel_reset_hour_utc(Shop::WheelHour);
    unseen.add_daily_gifts_reset_hour_utc(Shop::GiftsHour);
    unseen.add_num_unclaimed_referral_rewards(call.account->unclaimed);
    unseen.add_num_unread_conversations(uint8_t(unread.size()));
    unseen.add_has_unseen_alert_messages(alerts > 0);
    // An entry without "seen" counts as not seen. Without entries there is nothing unseen.
    unseen.add_has_unseen_activities(
        !std::ranges::all_of(call.account->news, [](auto& each) { return each.value("seen", false); }));
    unseen.add_num_unopened_gifts(uint8_t(news.gifts));
    unseen.add_num_unseen_marketplace_activities(uint8_t(news.sales));
    return unseen.Finish();
  });
}

// Each is as large as it is; nobody is told so of the last.
void Inbox::ServeGifs(const std::filesystem::path& folder) {
  constexpr size_t pageSize = 8;
  std::vector<std::string> names;
  std::error_code none;  // there may be no such folder
  // With an error code, a missing folder gives no files instead of an exception, and the pages are
  // then empty.
  for (auto& file : std::filesystem::directory_iterator(folder, none)) names.push_back(file.path().filename());
  // A folder is listed in no certain order, and "pos" needs the same one from page to page.
  std::ranges::sort(names);
  auto write = [address = _server.Address("/content/gifs/"), names](const std::string& query) {
    auto valueOf = [&](const std::string& name) {
      // The & in front makes a name match as a whole. It also shifts by one, so at is where the
      // name begins in query itself: in "q=cat&pos=8", pos is found at 6 and its value at 6 + 3 +
      // 1 = 10.
      const auto at = ("&" + query).find("&" + name + "=");
      return at == query.npos ? "" : query.substr(at + name.size() + 1, query.find('&', at + 1) - at - name.size() - 1);
    };
    const auto words = valueOf("q");
    // A position that is missing or is no number begins at the first.
    const size_t first = Parse<size_t>(valueOf("pos")).value_or(0);
    json page = {{"results", json::array()}};
    std::vector<std::string> found;
    // Without words all names match, so the same function serves the featured ones.
    std::ranges::copy_if(names, std::back_inserter(found),
                         [&](auto& name) { return name.contains(ToLowerAscii(words)); });
    for (size_t i = first; i < found.size(); ++i) {
      // One more than fits proves that there is a next page. Of 20 found, position 8 gives 8 to 15
      // and "next" is 16; from 16 on, the last four come without it.
      if (i == first + pageSize) {
        page["next"] = fmt::to_string(i);
        break;
      }
      json gif = {{"url", address + found[i]}};
      if (i + 1 < found.size()) gif["dims"] = {200, 200};
      page["results"].push_back({{"media_formats", {{"tinygif", gif}, {"mediumgif", gif}}}});
    }
    return page.dump();
  };
  _server.ServePage("/gifs/v2/featured", write);
  _server.ServePage("/gifs/v2/search", write);
}

}  // namespace Vaziza::Loopback
