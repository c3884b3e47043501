/*
 * Lets two people swap goods step by step, and plays the part of those who live here. The handlers
 * that Answer registers change a trade in the shared list through Offer or Set; Tell then notes
 * the step, pushes the new state to the partner and schedules the residents among the two. A
 * scheduled Act looks the trade up again and makes its move by sending the same requests through
 * the server, which leads back to Tell, until it has to wait or is done. Goods laid down leave
 * their owner at once and return by withdrawal or cancelling.
 */
#include "loopback/town/Trades.h"

#include "loopback/server/Pin.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
using flatbuffers::GetString;

Trades::Trades(Server& server, const Rooms& rooms, Belongings& belongings, Inbox& inbox, Later later)
    : _server(server), _belongings(belongings), _inbox(inbox), _later(std::move(later)) {
  for (auto& entry : Json::parse(rooms.Read("town", "market.json"))["trades"]) _habits[entry["user_id"]] = entry;
  // Some have been waiting for those who know the town.
  for (auto& entry : Json::parse(rooms.Read("town", "conversations.json"))) {
    // Other conversations share this file, so those without a trade are passed over.
    if (!entry.contains("fbs.inbox.Trade")) continue;
    const auto& begun = entry["fbs.inbox.Trade"];
    // It starts as Locked, so the other one may lock and accept without waiting; an offer from
    // either side sets both back to NONE.
    Side waiting{.id = begun["trader_one_id"], .state = State::Locked};
    for (auto& item : begun["trader_one_offers"]) waiting.offer.emplace_back(item);
    // Each account gets a trade of its own with a copy of the offer, provided that both it and the
    // waiting trader exist.
    for (auto name : {"ada", "ben"}) {
      const auto* account = server.FindAccount(&Account::username, name);
      if (account && server.FindAccount(&Account::id, waiting.id)) _trades.push_back({.mine = waiting, .theirs = {account->id}});
    }
  }
  Answer();
}

// A side's goods leave the table when the other side collects, hence the crossed checks: if A has
// collected and B has not, A's offer still lies there for B, while B's is gone.
std::vector<Goods> Trades::OnTables() const {
  std::vector<Goods> all;
  for (auto& trade : _trades) {
    // What was collected belongs to somebody again.
    if (trade.theirs.state != State::Collected) all.insert(all.end(), trade.mine.offer.begin(), trade.mine.offer.end());
    if (trade.mine.state != State::Collected) all.insert(all.end(), trade.theirs.offer.begin(), trade.theirs.offer.end());
  }
  return all;
}

void Trades::CancelAll(Account& account) {
  // The ids are gathered first, because the handler of each cancel request erases from _trades,
  // which would break a loop over it.
  std::vector<std::string> partners;
  for (auto& trade : _trades) {
    if (trade.mine.id == account.id || trade.theirs.id == account.id) partners.push_back(trade.Other(account.id).id);
  }
  for (auto& id : partners) {
    _server.Do(account, [&](Call& call) { return inbox::CreateCancelTradeRequest(call.out, call.Text(id)); });
  }
}

Trades::Trade* Trades::Find(const std::string& a, const std::string& b) {
  const auto found = std::ranges::find_if(_trades, [&](auto& each) { return each.IsBetween(a, b); });
  return found == _trades.end() ? nullptr : &*found;
}

// Handlers call this before they change anything, so the Refusal leaves all as it was.
Trades::Trade& Trades::Needed(const Call& call, const flatbuffers::String* partnerId) {
  auto* trade = Find(call.account->id, GetString(partnerId));
  if (!trade) throw Refusal{"There is no trade"};
  return *trade;
}

void Trades::Remove(const Trade& trade) {
  // Compares addresses, not contents. The reference passed in is dead afterwards, and so may be
  // references to other trades, as erasing from a deque moves its elements.
  std::erase_if(_trades, [&](auto& each) { return &each == &trade; });
}

// --- What traders do

static auto* FindIn(auto& all, const Goods& goods) {
  const auto found = std::ranges::find(all, goods.Key(), &Goods::Key);
  return found == all.end() ? nullptr : &*found;
}

// Takes the whole offer as it should be, not a change to it, and works out what must move between
// the owner and the table. Returns those moves as "Add" and "Remove" entries for the notes.
Trades::Json Trades::Offer(Trade& trade, Account& account, const std::vector<Goods>& wanted) {
  auto& side = trade.Of(account.id);
  // insert succeeds once per resident, so the goods are brought in with the first offer and not
  // again in later ones or in other trades.
  if (const auto* habits = HabitsOf(account.id); habits && _haveGoods.insert(account.id).second) {
    Deal brought;
    for (auto& entry : habits->at("has")) brought.gets.emplace_back(entry["fbs.item.GameItem"]);
    Exchange(account, "brought it along", brought);
  }
  if (side.state != State::NONE) throw Refusal{"Unlock your offer first"};
  std::vector<Goods> now;
  for (auto& goods : wanted) {
    if (goods.isBound) throw Refusal{"That is yours for good"};
    if (goods.amount < 1) throw Refusal{"There is no less than nothing"};
    // Entries with the same key are merged, so the comparison below meets each kind once: 2 and 3
    // of one thing become 5.
    auto* same = FindIn(now, goods);
    if (same) same->amount += goods.amount;
    else now.push_back(goods);
  }
  Deal deal;
  for (auto& goods : now) {
    const auto* before = FindIn(side.offer, goods);
    // The owner moves the difference alone: with 5 on the table and 8 wanted, 3 are paid; with 3
    // wanted, the next loop gives 2 back.
    const int64_t more = goods.amount - (before ? before->amount : 0);
    if (more > 0) deal.pays.emplace_back(goods).amount = more;
  }
  for (auto& goods : side.offer) {
    const auto* left = FindIn(now, goods);
    const int64_t less = goods.amount - (left ? left->amount : 0);
    if (less > 0) deal.gets.emplace_back(goods).amount = less;
  }
  // This comes before side.offer changes, so an exchange that throws leaves the offer and both
  // states as they were.
  auto laidDown = Exchange(account, "a trade", deal);
  for (auto& goods : now) {  // with all that is known of it
    const auto* known = FindIn(side.offer, goods);
    if (!known) known = FindIn(laidDown, goods);
    if (known) goods.about = known->about;
  }
  side.offer = std::move(now);
  // Both sides are reset, not just this one: the other may have locked or accepted on the strength
  // of the old offer.
  trade.mine.state = trade.theirs.state = State::NONE;
  Json changes = Json::array();
  const auto tell = [&](const char* type, const std::vector<Goods>& all) {
    for (auto& goods : all) {
      auto item = goods.IsMoney() ? Json{{"type", EnumNameGameItemType(goods.type)}} : _belongings.ItemOf(goods.id);
      item.update(goods.about);
      // Set after the update, so that the amount moved wins over one in the item or in what is
      // known of it.
      item["amount"] = goods.amount;
      changes.push_back({{"type", type}, {"item", std::move(item)}});
    }
  };
  tell("Add", laidDown);
  tell("Remove", deal.gets);
  return changes;
}

// Steps that don't fit the present state are passed over silently, except for unlocking after
// agreement and collecting before it, which are refused. The comparisons rely on the order NONE,
// Locked, Accepted, Collected.
void Trades::Set(Trade& trade, Account& account, State state) {
  auto &side = trade.Of(account.id), &other = trade.Other(account.id);
  const bool isAgreed = trade.IsAgreed();
  switch (state) {
    case State::NONE:
      if (isAgreed) throw Refusal{"You have agreed"};
      // Unlocking frees the other side too, so neither keeps an acceptance of an offer that may
      // now change.
      side.state = other.state = State::NONE;
      break;
    case State::Locked:
      if (side.state == State::NONE) side.state = State::Locked;
      break;
    case State::Accepted:
      // Nobody can accept while the other side may still change its offer. Once both have
      // accepted, IsAgreed holds and there is no way back.
      if (side.state == State::Locked && other.state >= State::Locked) side.state = State::Accepted;
      break;
    case State::Collected:
      if (!isAgreed) throw Refusal{"You have not agreed"};
      // A repeated request must not hand out the other's goods twice.
      if (side.state == State::Collected) break;
      Exchange(account, "a trade", {.gets = other.offer});
      side.state = State::Collected;
      break;
  }
}

// --- Requests

flatbuffers::Offset<fbs::inbox::Trade> Trades::Write(Call& call, const Trade& trade) {
  // FlatBuffers can't nest, so strings and vectors are finished before the table that refers to
  // them.
  const auto one = call.Text(trade.mine.id), two = call.Text(trade.theirs.id);
  const auto oneOffers = _belongings.Write(call, trade.mine.offer), twoOffers = _belongings.Write(call, trade.theirs.offer);
  return fbs::inbox::CreateTrade(call.out, one, two, oneOffers, twoOffers, trade.mine.state, trade.theirs.state);
}

void Trades::Tell(const Call& call, const Trade& trade, std::string_view step, Json changes) {
  const auto& partnerId = trade.mine.id == call.account->id ? trade.theirs.id : trade.mine.id;
  const bool hasEnded = trade.mine.state == State::Collected && trade.theirs.state == State::Collected;
  // A step without changes, such as locking, still gets one note; so does an offer equal to the
  // last one.
  if (changes.empty()) _inbox.NoteTrade(call, partnerId, step, !hasEnded);
  for (auto& change : changes) {  // a note names one thing
    _inbox.NoteTrade(call, partnerId, step, !hasEnded, Json::array({std::move(change)}));
  }
  // Run anew for each receiver, because offsets belong to the builder in which they were made.
  const auto write = [&](Call& other) { return inbox::CreateTradeUpdateEventV2(other.out, Write(other, trade)); };
  if (auto* partner = _server.FindAccount(&Account::id, partnerId)) _server.PushTo(*partner, write);
  _server.PushElsewhere(call, write);
  // Each step told wakes the residents in the trade; this is what keeps Act going.
  Expect(trade);
}

void Trades::Answer() {
  _server.Answer([this](Call& call, const inbox::GetTradeRequest& request) {
    const auto* trade = Find(call.account->id, GetString(request.partner_id()));
    return inbox::CreateGetTradeResponse(call.out, trade ? Write(call, *trade) : 0);
  });
  _server.Answer([this](Call& call, const inbox::StartTradeRequest& request) {
    auto& partner = call.Reach(request.partner_id());
    if (&partner == call.account) throw Refusal{"That is you"};
    RequirePin(call);
    auto* trade = Find(call.account->id, partner.id);
    // Starting again with the same partner returns the running trade, whoever began it, and tells
    // nobody.
    if (!trade) {
      trade = &_trades.emplace_back(Trade{.mine = {call.account->id}, .theirs = {partner.id}});
      Tell(call, *trade, "created");
    }
    return inbox::CreateStartTradeResponse(call.out, Write(call, *trade));
  });
  _server.Answer([this](Call& call, const inbox::SetTradeOfferRequest& request) {
    auto& trade = Needed(call, request.partner_id());
    std::vector<Goods> wanted;
    // A request without offers leaves wanted empty, which takes everything back from the table.
    for (unsigned i = 0; request.offers() && i < request.offers()->size(); ++i) wanted.emplace_back(*request.offers()->Get(i));
    Tell(call, trade, "updated", Offer(trade, *call.account, wanted));
    return inbox::CreateSetTradeOfferResponse(call.out, Write(call, trade));
  });
  _server.Answer([this](Call& call, const inbox::SetTraderStateRequest& request) {
    auto& trade = Needed(call, request.partner_id());
    const auto before = trade.Of(call.account->id).state;
    Set(trade, *call.account, request.state());
    constexpr std::string_view steps[] = {"unlocked", "locked", "accepted", "collected"};
    const auto now = trade.Of(call.account->id).state;
    // Set may have ignored the request, so only a real change is told. The steps are picked by the
    // number of the state and must keep its order.
    if (now != before) Tell(call, trade, steps[size_t(now)]);
    // Written before the trade is removed, which happens as soon as both have collected.
    const auto answer = Write(call, trade);
    if (trade.mine.state == State::Collected && trade.theirs.state == State::Collected) Remove(trade);
    return inbox::CreateSetTraderStateResponse(call.out, answer);
  });
  // Who leaves takes the own things along; those of the other one come back by themselves.
  _server.Answer([this](Call& call, const inbox::CancelTradeRequest& request) {
    auto& trade = Needed(call, request.partner_id());
    if (trade.IsAgreed()) throw Refusal{"You have agreed"};
    // Copies, because Remove destroys the trade while both offers are still to be handed back.
    const auto mine = trade.Of(call.account->id), theirs = trade.Other(call.account->id);
    Remove(trade);
    Exchange(*call.account, "no trade", {.gets = mine.offer});
    auto& partner = call.Find(request.partner_id());
    if (!theirs.offer.empty()) {
      _belongings.Bring(partner, "no trade", {.gets = theirs.offer}, Belongings::Source::TradeCancelled);
    }
    _inbox.NoteTrade(call, partner.id, "cancelled", false);
    if (const auto* habits = HabitsOf(partner.id)) {
      // Captures copies of the ids and the text, as the call is over by the time this runs.
      _later(2, [this, from = partner.id, to = call.account->id, text = habits->at("says").value("left", "")] {
        _inbox.Say(from, to, text);
      });
    }
    const auto write = [](Call& other) { return inbox::CreateTradeUpdateEventV2(other.out); };
    _server.PushTo(partner, write);
    _server.PushElsewhere(call, write);
    return inbox::CreateCancelTradeResponse(call.out);
  });
}

// --- Those who live here

const Trades::Json* Trades::HabitsOf(const std::string& userId) const {
  const auto own = _habits.find(userId);
  if (own != _habits.end()) return &own->second;
  const auto* account = _server.FindAccount(&Account::id, userId);
  return account && !account->record.empty() ? &_habits.at("") : nullptr;
}

void Trades::Expect(const Trade& trade) {
  for (auto* side : {&trade.mine, &trade.theirs}) {
    const auto* habits = HabitsOf(side->id);
    if (!habits) continue;
    const auto& userId = side == &trade.mine ? trade.theirs.id : trade.mine.id;
    // Takes ids rather than the trade, which may be gone when the time comes.
    _later(habits->value("after", 2), [this, residentId = side->id, userId] { Act(residentId, userId); });
  }
}

// Makes one move of a resident. Each request it sends ends in Tell, which schedules the next Act,
// so a whole trade unfolds as a chain of these calls.
void Trades::Act(const std::string& residentId, const std::string& userId) {
  auto* trade = Find(residentId, userId);
  auto* resident = _server.FindAccount(&Account::id, residentId);
  if (!trade || !resident) return;
  const auto& habits = *HabitsOf(residentId);
  const std::string does = habits["does"];
  std::vector<Goods> has;
  for (auto& entry : habits["has"]) has.emplace_back(entry["fbs.item.GameItem"]);
  const auto say = [&](const char* what) { _inbox.Say(residentId, userId, habits["says"].value(what, "")); };
  const auto send = [&](State state) {
    _server.Do(*resident, [&](Call& call) { return inbox::CreateSetTraderStateRequest(call.out, call.Text(userId), state); });
  };
  const auto offer = [&](const std::vector<Goods>& goods) {
    _server.Do(*resident, [&](Call& call) {
      const auto partner = call.Text(userId);
      return inbox::CreateSetTradeOfferRequest(call.out, partner, _belongings.Write(call, goods));
    });
  };
  const auto &own = trade->Of(residentId), &user = trade->Other(residentId);
  if (_haveGoods.contains(residentId)) {  // others have some of it by now, or it lies before them
    // What was traded away can't be offered again, but what already lies in this trade still
    // counts.
    std::erase_if(has, [&](const Goods& goods) { return !FindIn(own.offer, goods) && !Has(*resident, {goods}); });
  }
  if (trade->IsAgreed()) {
    // If the user has collected already, this request makes the handler remove the trade, so own
    // and user must not be read after it.
    if (own.state != State::Collected) send(State::Collected), say("done");
    return;
  }
  const bool hasBegun = trade->mine.id == residentId;
  // The flag is set even for a resident who began the trade and therefore doesn't greet.
  if (!std::exchange(trade->hasGreeted, true) && !hasBegun) say("hi");
  const size_t given = user.offer.size();
  // Counts entries, not amounts. For 3 entries from the user, "exact" lays down 1, "haggle" 2,
  // "gift" all it has, and the others 3.
  const size_t wanted = does == "gift" ? has.size() : does == "exact" ? std::min<size_t>(given, 1)
                        : does == "haggle" ? (given > 1 ? given - 1 : 0) : given;
  if (own.state == State::NONE && own.offer.size() != std::min(wanted, has.size())) {
    const bool isMore = own.offer.size() < wanted;
    // This can only shrink, so the filler is never put in. With 2 wanted and 5 at hand, the first
    // 2 are offered.
    has.resize(std::min(wanted, has.size()), Goods(Goods::Type::Gold, 0));
    offer(has);
    return say(isMore ? "more" : "less");
  }
  // The resident's offer matches by now; it waits until the user locks.
  if (user.state == State::NONE) return;
  if (does == "leave") {
    say("lock");
    _server.Do(*resident, [&](Call& call) { return inbox::CreateCancelTradeRequest(call.out, call.Text(userId)); });
  } else if (own.state == State::NONE) {
    send(State::Locked);
    say("lock");
  } else if (does == "swap" && own.state == State::Locked && !std::exchange(trade->hasChangedMind, true)) {
    // Happens once per trade. Unlocking resets the user as well, who must look at the new goods
    // and lock again before the resident accepts.
    send(State::NONE);
    std::ranges::reverse(has);
    has.resize(std::min(std::max<size_t>(given, 1), has.size()), Goods(Goods::Type::Gold, 0));
    offer(has);
    send(State::Locked);
  } else if (own.state == State::Locked) {
    send(State::Accepted);
  }
}

}  // namespace Vaziza::Loopback
