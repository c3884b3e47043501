#include "loopback/town/Seasons.h"

// What comes by itself: the next part of the story, and the pass that somebody has paid for.
namespace Vaziza::Loopback {

// Ruby and the others call one after the other, all season long. Whoever has missed somebody is called by them first.
void Seasons::ChooseCall(Player& player) {
  auto& own = player.season;
  const auto length = std::chrono::seconds(own["expires_in"].get<int64_t>());
  const std::chrono::seconds passed(AgeOf(player));
  const auto count = int64_t(own["cutscenes"].size()) - 1;  // the first one introduces the telephone
  const auto open = std::clamp<int64_t>(count * passed / length + 1, 1, count);
  for (int64_t i = 1; i <= open; ++i) {
    const auto& call = own["cutscenes"][i];
    own["daily_cutscene_id"] = call["id"];
    if (call["status"] != "WATCHED") return;
  }
}

void Seasons::Live() {
  for (auto* account : _server.SignedIn()) {
    const auto player = _players.find(account->id);
    if (player == _players.end() || !HasSeason(*account)) continue;
    const auto ids = [](const Json& season) { return std::pair(season["id"], season["daily_cutscene_id"]); };
    const auto before = ids(player->second.season);
    if (ids(Of(*account).season) != before) Tell(*account);
  }
}

bool Seasons::BeginPass(const Account& account, const std::string& product) {
  const auto& passes = _town["pass"];
  const bool isPass = std::ranges::any_of(passes, [&](auto& pass) { return pass["product"] == product; });
  if (!isPass || !HasSeason(account)) return false;
  Of(account).season["has_premium"] = true;
  return true;
}

}  // namespace Vaziza::Loopback
