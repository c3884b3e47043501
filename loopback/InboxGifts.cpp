/*
 * Answers requests about gifts, unseen things and streaks, and serves pages of GIFs. Gifts and
 * conversations are kept as JSON, which is changed in place and written as FlatBuffers through
 * _tables whenever a client is to see it. The flag "redeemed" of a gift ties the list, the opening
 * and the count of unopened gifts together. GIFs take another way: they are JSON pages over HTTP,
 * made from the names in a folder that is read once.
 */
#include "loopback/Inbox.h"

#include <ranges>

#include "base/Text.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using nlohmann::json;

void Inbox::AnswerGifts() {
  _server.Answer([this](Call& call, const inbox::GetGiftsRequestV2& request) {
    std::vector<flatbuffers::Offset<fbs::inbox::Gift>> gifts;
    for (auto& gift : _gifts) {
      // Unequal means wanted: with show_unopened true, gifts whose flag is false are listed, and
      // with false those already opened. A gift without the flag counts as unopened.
      if (gift.value("redeemed", false) != request.show_unopened()) {
        gifts.push_back(call.Embed<fbs::inbox::Gift>(_tables.Write("fbs.inbox.Gift", gift)));
      }
    }
    return inbox::CreateGetGiftsResponse(call.out, call.out.CreateVector(gifts), true);
  });
  // Shared by both ways of opening, which copy it, since their handlers outlive this function. It
  // marks the gift and returns the vector of its rewards, empty if it has none.
  auto open = [this](Call& call, json& gift) {
    gift["redeemed"] = true;
    std::vector<flatbuffers::Offset<fbs::item::GameItem>> rewards;
    for (auto& item : gift.value("rewards", json::array())) {
      rewards.push_back(call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item)));
    }
    return call.out.CreateVector(rewards);
  };
  _server.Answer([this, open](Call& call, const inbox::RedeemGiftRequest& request) {
    const auto gift =
        std::ranges::find_if(_gifts, [&](auto& each) { return each["id"] == GetString(request.gift_id()); });
    if (gift == _gifts.end()) throw Refusal{"There is no such gift"};
    return inbox::CreateRedeemGiftResponse(call.out, open(call, *gift));
  });
  _server.Answer([this, open](Call& call, const inbox::RedeemUnclaimedGiftsRequest&) {
    std::vector<flatbuffers::Offset<inbox::RedeemedGift>> opened;
    for (auto& gift : _gifts) {
      // Skipped, so that rewards of gifts opened earlier aren't handed out again.
      if (gift.value("redeemed", false)) continue;
      const auto id = call.Text(gift["id"].get<std::string>());
      opened.push_back(inbox::CreateRedeemedGift(call.out, id, open(call, gift), gift.contains("wrapping_paper_url")));
    }
    return inbox::CreateRedeemUnclaimedGiftsResponse(call.out, call.out.CreateVector(opened));
  });
}

void Inbox::AnswerUnseen() {
  _server.Answer([this](Call& call, const user::GetUnseenIndicatorsRequest&) {
    Welcome(*call.account);
    const auto unread = AllOf(*call.account, [](auto&, auto& reader) { return reader.isJoined && reader.unread > 0; });
    // Looks at unread conversations alone: an alert in one that has been read doesn't count.
    const auto alerts = std::ranges::count_if(unread, [&](auto* each) {
      return each->readers.at(call.account->id).isAlert;
    });
    const auto gifts = std::ranges::count_if(_gifts, [](auto& gift) { return !gift.value("redeemed", false); });
    // Begun after all counting, as nothing else may be built in the same buffer until Finish.
    user::GetUnseenIndicatorsResponseBuilder unseen(call.out);
    unseen.add_num_unclaimed_referral_rewards(call.account->unclaimed);
    unseen.add_num_unread_conversations(uint8_t(unread.size()));
    unseen.add_has_unseen_alert_messages(alerts > 0);
    unseen.add_num_unopened_gifts(uint8_t(gifts));
    return unseen.Finish();
  });
}

void Inbox::AnswerStreaks() {
  namespace streak = fbs::networking::socket::user::streak;
  _server.Answer([this](Call& call, const streak::RestoreStreakRequest& request) {
    // Both contains come first, so that no missing key is read. A streak without an offer to
    // restore it isn't found at all.
    const auto lost = AllOf(*call.account, [&](auto& each, auto&) {
      return each.record.contains("streak_info") && each.record["streak_info"].contains("restore") &&
             each.record["streak_info"]["active_streak_id"] == GetString(request.streak_id());
    });
    if (lost.empty()) throw Refusal{"There is no such streak"};
    const uint32_t price = lost.front()->record["streak_info"]["restore"]["price"]["amount"];
    // Compared before it is subtracted, so gold can't fall below zero: at a price of 50, 49 gold
    // is refused and 50 leaves 0.
    if (call.account->gold < price) throw Refusal{"Not enough gold"};
    call.account->gold -= price;
    // This also takes the offer away, so a repeated request finds no streak and isn't charged
    // again.
    KeepStreak(*lost.front());
    return streak::CreateRestoreStreakResponse(call.out, call.Wallet());
  });
}

// Changes the record first and then tells of it, so that the event carries the new state. The
// conversation must have "streak_info" already.
void Inbox::KeepStreak(Conversation& conversation) {
  auto& streak = conversation.record["streak_info"];
  streak["status"] = "Unlocked";
  streak.erase("restore");
  Tell(conversation, "", [&](Call& call, const std::string&) {
    const auto id = call.Text(conversation.Id());
    const auto info = call.Embed<fbs::streak::StreakInfo>(_tables.Write("fbs.streak.StreakInfo", streak));
    return inbox::CreateConversationStreakUpdatedEvent(call.out, id, info);
  });
}

// Each is as large as it is; nobody is told so of the last.
void Inbox::ServeGifs(const std::filesystem::path& folder) {
  constexpr size_t pageSize = 8;
  std::vector<std::string> names;
  std::error_code none;  // there may be no such folder
  // With an error code the iterator of a missing folder is simply at its end, and the pages stay
  // empty.
  for (auto& file : std::filesystem::directory_iterator(folder, none)) names.push_back(file.path().filename());
  // Folders are listed in no particular order, but "pos" is an index and needs a fixed one.
  std::ranges::sort(names);
  // Address and names are copied in, since the pages are served after this function has returned.
  auto write = [address = _server.Address("/content/gifs/"), names](const std::string& query) {
    auto valueOf = [&](const std::string& name) {
      // The "&" in front lets whole names match, not the ends of longer ones. In "q=cat&pos=8",
      // "&q=" is at 0, so the value begins at 0 + 1 + 1 = 2 and ends before the "&" at 5: "cat".
      // For the last value find gives npos, and substr stops at the end.
      const auto at = ("&" + query).find("&" + name + "=");
      return at == query.npos ? "" : query.substr(at + name.size() + 1, query.find('&', at + 1) - at - name.size() - 1);
    };
    const auto words = valueOf("q");
    // A missing or unreadable position means the first page; one beyond the end gives empty
    // results.
    const size_t first = Parse<size_t>(valueOf("pos")).value_or(0);
    json page = {{"results", json::array()}};
    std::vector<std::string> found;
    std::ranges::copy_if(names, std::back_inserter(found),
                         [&](auto& name) { return name.contains(ToLowerAscii(words)); });
    for (size_t i = first; i < found.size(); ++i) {
      // Of 20 names the first page has 0 to 7 and "next" is 8, the second goes on to 15, and the
      // third has 16 to 19 and no "next", which ends the list.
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
