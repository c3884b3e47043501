/*
 * Keeps a table for each trade partner, with the trade as the servers last told it and the goods
 * the local user has laid down. Requests go through Change, which runs them in turn for each
 * partner and asks the servers again when an answer is missing or may be stale. Pushed events go
 * through Take, and partners whose state is in doubt wait in _outdated until LoadOutdated has
 * asked about them. Every new state ends in Show, which stores it and dispatches TradeChanged.
 */
#include "social/inbox/Trades.h"

#include "core/signals/AppSignals.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/Spending.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "social/User.h"
#include "social/inbox/TradeTracker.h"

namespace Vaziza {

MODULE_CLASS(Trades)

namespace inbox = fbs::networking::socket::inbox;

bool AreSameGoods(std::span<const Ref<GameItem>> a, std::span<const Ref<GameItem>> b) {
  // The order counts: the same goods in another order are not the same here.
  return std::ranges::equal(a, b, [](auto& one, auto& other) {
    return one->Amount == other->Amount && one->Key() == other->Key();
  });
}

static Ref<const Trade> Read(const fbs::inbox::Trade* record) {
  return record ? std::make_shared<const Trade>(*record) : nullptr;
}

Task<> Trades::LoadAsync(Ref<AsyncContext>) {
  // Whatever happened in between, nobody has told of.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    // Lets Change notice that a session began while it was working. The push counts can't tell it,
    // as they vanish with the tables and start again at zero.
    ++_sessions;
    for (auto& [partnerId, table] : std::exchange(_tables, {})) {
      if (table.Trade) _outdated.insert(partnerId);
    }
    LoadOutdated();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    _loading.Cancel();
    if (end.UserLeft()) Unload();
  });
  ListenWhileLoaded<ServerMessage<inbox::TradeUpdateEventV2>>([this](auto& push) {
    Guarded([&] { Take(*push.Content); });
  });
  co_return;
}

void Trades::Take(const inbox::TradeUpdateEventV2& event) {
  if (const auto trade = Read(event.trade())) {
    const bool isFirst = User::Local() && trade->TraderOne.Id == User::Local()->Id;
    const auto& partnerId = isFirst ? trade->TraderTwo.Id : trade->TraderOne.Id;
    // Counted before anything else, so a Change under way knows that its answer may be older than
    // this event.
    ++_tables[partnerId].Pushes;
    // Another device of the user may have laid something down, or taken it back.
    const auto before = Find(partnerId);
    const auto& mine = trade->LocalSide(partnerId).Offers;
    // If no trade was known, one in which the local user offers nothing holds no surprise.
    // Otherwise the goods laid down have changed without this device, and only Ask brings Mine up
    // to date, because Show doesn't.
    const bool isKnown = before ? AreSameGoods(before->LocalSide(partnerId).Offers, mine) : mine.empty();
    Show(partnerId, trade);
    if (isKnown) return;
    _outdated.insert(partnerId);
    return LoadOutdated();
  }
  for (auto& [partnerId, table] : _tables) {  // one of them has left; nobody says who
    ++table.Pushes;
    if (table.Trade) _outdated.insert(partnerId);
  }
  LoadOutdated();
}

void Trades::Unload() {
  _loading.Cancel();
  _outdated.clear();
  _tables.clear();
}

// One that can't be had keeps nobody from the others.
void Trades::LoadOutdated() {
  _loading.Run([this] {
    return KeepAsking("Trades.LoadOutdated", [this]() -> Task<> {
      std::exception_ptr error;
      // A copy, since partners are erased and may be added while this awaits. One that fails stays
      // in _outdated, and the last error is thrown after all have had their try.
      for (auto& partnerId : std::vector(_outdated.begin(), _outdated.end())) {
        try {
          co_await Load(partnerId);
          _outdated.erase(partnerId);
        } catch (const AsyncCancelException&) {
          throw;
        } catch (...) {
          error = std::current_exception();
        }
      }
      if (error) std::rethrow_exception(error);
    });
  });
}

Ref<const Trade> Trades::Find(const std::string& partnerId) const {
  const auto found = _tables.find(partnerId);
  return found == _tables.end() ? nullptr : found->second.Trade;
}

// Both have what they agreed on: that was it.
void Trades::Show(const std::string& partnerId, Ref<const Trade> trade) {
  const bool hasEnded =
      trade && trade->TraderOne.State == State::Collected && trade->TraderTwo.State == State::Collected;
  auto& table = _tables[partnerId];
  table.Trade = hasEnded ? nullptr : std::move(trade);
  // Callers that still need Mine, such as Cancel and LayDown, must use it before they call Show.
  if (!table.Trade) table.Mine.clear();
  Signal::Dispatch(TradeChanged{partnerId, table.Trade});
}

void Trades::LayDown(const std::string& partnerId, const Trade& trade) {
  auto& mine = _tables[partnerId].Mine;
  const auto& offers = trade.LocalSide(partnerId).Offers;
  const Goods now(offers.begin(), offers.end());
  // Mine is replaced by what the servers say lies there, not by what was requested, and
  // TakeInChange gets the state before and after.
  const auto before = std::exchange(mine, now);
  TakeInChange(before, now);
}

// One after the other. If nobody knows what came of one, the servers are asked what there is now.
template <class F>
Task<> Trades::Change(std::string partnerId, F work) {
  return _changes.InTurn(partnerId, [this, partnerId, work = std::move(work)]() mutable -> Task<> {
    // After a new session the table is gone, so the work would otherwise start from a trade nobody
    // has looked up.
    if (!_tables.contains(partnerId)) co_await Ask(partnerId);
    // Read after the Ask above and compared after the work. If 4 pushes were counted before and 5
    // after, the answer may be older than the fifth, and the servers are asked again.
    const int pushes = _tables[partnerId].Pushes, sessions = _sessions;
    // Kept for later because co_await isn't allowed in a catch handler. If the Ask that follows
    // fails as well, its error is thrown instead of this one.
    std::exception_ptr failure;
    try {
      co_await work();
    } catch (const NoAnswerException&) {
      failure = std::current_exception();
      // The request may have moved goods or not, so the inventory can't be corrected by
      // calculation.
      ReloadInventory();
    } catch (const AsyncCancelException&) {
      throw;
    } catch (...) {
      failure = std::current_exception();  // it may have ended, or begun anew
    }
    if (sessions != _sessions) ReloadInventory();  // the new one may have known already
    // What was pushed meanwhile may be newer than the answer.
    if (failure || sessions != _sessions || pushes != _tables[partnerId].Pushes) co_await Ask(partnerId);
    if (failure) std::rethrow_exception(failure);
  });
}

Task<> Trades::Ask(std::string partnerId) {
  WireBuilder builder;
  const auto request = inbox::CreateGetTradeRequest(builder, builder.Text(partnerId));
  const auto answer = co_await _session->Send<inbox::GetTradeResponse>(std::move(builder), request);
  const auto trade = Read(answer->trade());
  // Mine is read and set before Show, which clears it when there is no trade. Work inside Change
  // calls Ask directly: Load would queue for the turn that the work itself is holding.
  if (trade) {
    Module::Get<TradeTracker>().StartTradeTrackingIfNeeded(partnerId);
    const auto& offers = trade->LocalSide(partnerId).Offers;
    _tables[partnerId].Mine.assign(offers.begin(), offers.end());  // inventories come without them
  } else if (!_tables[partnerId].Mine.empty()) {
    ReloadInventory();  // the other one has left: the goods are back, and servers need not say so
  }
  Show(partnerId, trade);
}

Task<> Trades::Load(std::string partnerId) {
  return _changes.InTurn(partnerId, [this, partnerId] { return Ask(partnerId); });
}

// Without an answer, too, it may have begun.
Task<> Trades::Start(std::string partnerId) {
  try {
    co_await Change(partnerId, [this, partnerId]() -> Task<> {
      // The trade may have begun while this waited for its turn, or Change has just found it; then
      // there is nothing to request.
      if (Find(partnerId)) co_return;
      WireBuilder builder;
      const auto request = inbox::CreateStartTradeRequest(builder, builder.Text(partnerId));
      const auto answer = co_await _session->Send<inbox::StartTradeResponse>(std::move(builder), request);
      Module::Get<TradeTracker>().StartTradeTrackingIfNeeded(partnerId);
      const auto trade = Read(&Needed(answer->trade()));
      const auto& offers = trade->LocalSide(partnerId).Offers;
      _tables[partnerId].Mine.assign(offers.begin(), offers.end());
      Show(partnerId, trade);
    });
  } catch (const NoAnswerException&) {
    // Change has already asked what there is now. If a trade is found, the start counts as done,
    // and otherwise the missing answer is reported.
    if (!Find(partnerId)) throw;
  }
}

Task<> Trades::SetOffered(std::string partnerId, Ref<const GameItem> item, int32_t amount) {
  return Change(partnerId, [=, this]() -> Task<> {
    if (!Find(partnerId)) co_await Ask(partnerId);
    const auto before = Find(partnerId);
    if (!before) co_return;
    const auto& offers = before->LocalSide(partnerId).Offers;
    Goods offer(offers.begin(), offers.end());
    // The request carries the whole offer, not the difference. With two of A and one of B on the
    // table, setting A to 5 sends one B and five A. An amount of 0 or less just takes A away.
    std::erase_if(offer, [&](auto& each) { return each->Key() == item->Key(); });
    if (amount > 0) offer.push_back(item->WithAmount(amount));
    WireBuilder builder;
    const auto partner = builder.Text(partnerId);
    const auto request = inbox::CreateSetTradeOfferRequest(builder, partner, GameItem::Serialize(offer, builder));
    const auto answer = co_await _session->Send<inbox::SetTradeOfferResponse>(std::move(builder), request);
    const auto trade = Read(&Needed(answer->trade()));
    // Must come before Show, which would clear the earlier Mine that the change is worked out
    // from.
    LayDown(partnerId, *trade);
    Module::Get<TradeTracker>().MyItemsUpdated(std::move(offer));
    Show(partnerId, trade);
  });
}

Task<Ref<const Trade>> Trades::SendState(std::string partnerId, State state) {
  WireBuilder builder;
  const auto request = inbox::CreateSetTraderStateRequest(builder, builder.Text(partnerId), state);
  const auto answer = co_await _session->Send<inbox::SetTraderStateResponse>(std::move(builder), request);
  // Only after the answer, so a refused or lost request doesn't count as the state reached.
  Module::Get<TradeTracker>().UpdateEndState(TradeTracker::StateOf(state));
  co_return Read(&Needed(answer->trade()));
}

Task<> Trades::SetState(std::string partnerId, State state) {
  // What was known when the user decided is captured now, while the work may run later, after
  // other changes have had their turn.
  return Change(partnerId, [=, this, seen = Find(partnerId)]() -> Task<> {
    const auto before = Find(partnerId);
    auto trade = co_await SendState(partnerId, state);
    const auto& theirs = trade->SideOf(partnerId);
    const auto now = trade->LocalSide(partnerId).State;
    // The acceptance was meant for the goods seen then. If the partner has since taken a sword
    // back, the offers differ, and the acceptance is withdrawn with NONE.
    if (now == State::Accepted && seen && !AreSameGoods(seen->SideOf(partnerId).Offers, theirs.Offers)) {
      trade = co_await SendState(partnerId, State::NONE);
    } else if (now == State::Collected && before && before->LocalSide(partnerId).State != State::Collected) {
      const auto& offers = theirs.Offers.empty() ? before->SideOf(partnerId).Offers : theirs.Offers;  // it may be over
      TakeIn(Goods(offers.begin(), offers.end()));
      // These goods now belong to the partner. Left here, they would make a later Ask believe they
      // had come back and reload the inventory.
      _tables[partnerId].Mine.clear();
    }
    Show(partnerId, trade);
  });
}

Task<> Trades::Cancel(std::string partnerId) {
  return Change(partnerId, [this, partnerId]() -> Task<> {
    WireBuilder builder;
    const auto request = inbox::CreateCancelTradeRequest(builder, builder.Text(partnerId));
    std::exception_ptr refusal;
    try {
      co_await _session->Send<inbox::CancelTradeResponse>(std::move(builder), request);
    } catch (const ServerErrorException&) {
      refusal = std::current_exception();
    }
    if (refusal) {
      co_await Ask(partnerId);
      // If the trade still exists, the refusal was real and is reported. If not, Ask has already
      // reloaded the inventory in case goods were lying there.
      if (Find(partnerId)) std::rethrow_exception(refusal);
      co_return;  // the other one was faster
    }
    Module::Get<TradeTracker>().UpdateEndState(TradeTracker::EndState::Cancelled);
    // Emptied while it is handed over, and before Show clears it, so the goods return exactly
    // once.
    TakeIn(std::exchange(_tables[partnerId].Mine, {}));
    Show(partnerId, nullptr);
  });
}

}  // namespace Vaziza
