/*
 * Lists the people in a room, grouped by channel where there are channels. Room, voice and user
 * signals schedule an update while the view is displayed; the provider then works out the wanted
 * rows, edits its present rows toward them one cell at a time, and binds the visible cells again.
 * Bind has to come first, since it makes the provider.
 */
#include "screens/room/info/UIRoomInfoChannels.h"

#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "rooms/IRoomInfoProvider.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/info/UIRoomInfoPlayerCell.h"
#include "social/User.h"
#include "ui/lists/UICollectionCells.h"
#include "world/IPlayer.h"
#include "world/IRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoChannels, UIView)

// Keeps the rows in step with the room.
class RoomInfoChannelsProvider final : public UICollectionProvider {
 public:
  explicit RoomInfoChannelsProvider(IRoomInfoProvider& provider) : _provider(provider) {}

  // Rows that stay keep their cells.
  void Update() {
    auto wanted = WantedRows();
    auto isOf = [](const Ref<User>& user) { return [user](const RoomInfoRow& row) { return row.User == user; }; };
    // Each change to _rows goes with the same change to the cells, so an index means the same in
    // both.
    PerformUpdates([&] {
      auto remove = [&](int index) {
        _rows.erase(_rows.begin() + index);
        RemoveCell(index);
      };
      // From the back, so that a removal does not shift the rows still to be tested.
      for (int i = int(_rows.size()); i-- > 0;) {
        if (std::ranges::none_of(wanted, isOf(_rows[i].User))) remove(i);
      }
      // Before step i, the first i rows already match. With A C D present and C A D wanted, C is
      // taken out at 1 and put in at 0, and A and D then match where they are. This relies on each
      // user standing in wanted once.
      for (int i = 0; i < int(wanted.size()); ++i) {
        if (i < int(_rows.size()) && _rows[i].User == wanted[i].User) continue;
        const auto old = std::ranges::find_if(_rows, isOf(wanted[i].User));
        if (old != _rows.end()) remove(int(old - _rows.begin()));  // it has another place now
        _rows.insert(_rows.begin() + i, wanted[i]);
        InsertCell(i);
      }
    });
    // Rows that stayed still hold their old channel and member, hence the full replacement and the
    // new binding of the visible cells.
    _rows = std::move(wanted);
    for (auto& [cell, index] : std::vector(Cells()->VisibleCells())) BindCell(*cell, index);
  }

 private:
  void Bind() override { AddCells(int(_rows.size())); }
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIRoomInfoPlayerCell>(); }
  void BindCell(UIView& cell, int index) override {
    static_cast<UIRoomInfoPlayerCell&>(cell).Show(_provider, _rows[index]);
  }
  // Channel by channel. Without any, all who are there.
  std::vector<RoomInfoRow> WantedRows() const {
    std::vector<RoomInfoRow> people, rows;
    for (auto* player : _provider.Room()->Players()) {
      if (player->IsHumanPlayer() && player->User()) people.push_back({player->User()});
    }
    auto* manager = Module::TryGet<IRoomChannelManager>();
    const auto channels = manager ? manager->GetChannels() : std::vector<Ref<RoomChannel>>();
    if (channels.empty()) return people;
    for (auto& channel : channels) {
      for (auto& member : manager->GetUsers(channel->Id)) {
        // Members who are not among the human players here are skipped. Someone in the room but in
        // no channel is not listed either.
        const auto row = std::ranges::find(people, member->UserId, [](auto& row) { return row.User->Id; });
        if (row == people.end()) continue;
        // Has to read from row before the erase, which makes row invalid.
        rows.push_back({row->User, channel, member});
        people.erase(row);  // nobody stands here twice
      }
    }
    return rows;
  }

  IRoomInfoProvider& _provider;
  std::vector<RoomInfoRow> _rows;
};

void UIRoomInfoChannels::Bind(IRoomInfoProvider& provider) {
  _rows = std::make_shared<RoomInfoChannelsProvider>(provider);
  _channelCells->SetProvider(_rows);
}

void UIRoomInfoChannels::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  auto update = [this](auto&) { _updating = Schedule([this] { _rows->Update(); }); };  // once for all that happens in a frame
  ListenWhileDisplayed<Signals::RoomCountsChanged>(update);
  ListenWhileDisplayed<Signals::RoomBoosted>(update);
  ListenWhileDisplayed<Signals::RoomChannelsUpdated>(update);
  ListenWhileDisplayed<Signals::RoomChannelsConnectionChanged>(update);
  ListenWhileDisplayed<Signals::UserUpdated>([update](auto& signal) {
    if (signal.SilencedChanged()) update(signal);
  });
  if (_rows) _rows->Update();
}

}  // namespace Vaziza::UI
