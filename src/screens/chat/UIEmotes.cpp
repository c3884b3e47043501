/*
 * Shows the user's emotes in a collection, with one further cell at the end that leads to the
 * marketplace, and keeps the selection on the emote that loops in the room. Load gathers emotes
 * and pins and hands a sorted list to Show, which rebuilds the cells only if something differs. A
 * tap goes through Play to the room, and the selection follows from the LoopingEmoteChanged
 * signal, not from the tap. A changed pin comes back as another Load.
 */
#include "screens/chat/UIEmotes.h"

#include "analytics/RoomVisits.h"
#include "avatar/EmoteItem.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/signals/RoomSignals.h"
#include "engine/device/Plugins.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/OwnedItems.h"
#include "items/PinningManager.h"
#include "l10n/strings/screens/chat.h"
#include "net/InBackground.h"
#include "screens/chat/UIEmoteCell.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIActionSheet.h"
#include "world/IPlayer.h"
#include "world/IRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEmotes, UIView)

constexpr auto EmotePin = IPinningManager::ObjectPinType::Emote;

bool UIEmotes::Emote::IsLike(const Emote& other) const {
  return Item->Key() == other.Item->Key() && IsPinned == other.IsPinned;
}

void UIEmotes::Bind() {
  _emoteSection->SetProvider(std::make_shared<UICollectionDelegateProvider>([this](int index) -> Ref<UIView> {
    // The index after the last emote is the marketplace cell: with 5 emotes, 0 to 4 are emotes and
    // 5 leads to the shop. Whoever adds cells must therefore count one more than _emotes holds.
    if (size_t(index) == _emotes.size()) {
      auto more = Instantiate<UIAddEmoteCell>();
      BindPress(*more, [] { ScheduleCommand(OpenMarketplace{OpenMarketplace::MarketplacePage::AllListingsEmotes}); });
      return more;
    }
    // A copy, since the handlers run later, when Show may have replaced _emotes.
    const Emote emote = _emotes.at(size_t(index));
    auto cell = UIEmoteCell::Instantiate(*emote.Item, emote.IsPinned);
    BindPress(*cell, [this, emote] { Play(emote); },
              {.onLongPress = [this, emote, &cell = *cell] { ShowOptions(emote, cell); }});
    return cell;
  }));
  // _emotes is still empty, so this is the marketplace cell. Show would not add it for somebody
  // without emotes: an empty list equals the empty _emotes, and it returns early.
  _emoteSection->Collection()->PerformUpdates([this] { _emoteSection->AddCells(1); });
  _listening.push_back(Signal::AddListener<Signals::InventoryUpdated>([this](auto&) { Load(); }));
  _listening.push_back(Signal::AddListener<Signals::LoopingEmoteChanged>([this](auto& signal) {
    const auto* self = _room ? _room->LocalPlayer() : nullptr;
    if (self && self->Id() == signal.ClientId) ShowWhichLoops();
  }));
  Load();
}

void UIEmotes::OnDispose() {
  _listening.clear();
  _loading.Cancel();
}

void UIEmotes::SetRoom(VirtualWorld::IRoom* room) {
  // May be null, which clears the selection. The pointer is not owned, so it has to be replaced
  // before the room goes away.
  _room = room;
  ShowWhichLoops();
}

void UIEmotes::Load() {
  if (!Module::TryGet<IInventoryManager>()) return;
  // Signals can start a load while another one waits for the pins. Only the newest goes on after
  // the wait, so that older pins do not overwrite newer ones.
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    std::vector<std::string> pinned;  // none, if nobody tells: they are a matter of order
    co_await InBackground("UIEmotes.Load", [&pinned]() -> Task<> {
      if (auto* pins = Module::TryGet<IPinningManager>()) pinned = co_await pins->GetPinnedObjectsAsync(EmotePin);
    }());
    if (!turn.IsNewest()) co_return;
    std::vector<Emote> emotes;
    for (auto& emote : OwnedItems<EmoteItem>()) {
      emotes.push_back({emote, std::ranges::find(pinned, emote->DescriptorId()) != pinned.end()});
    }
    // Descending: pinned, then default items, then the latest acquired. A pinned (true, false, 10)
    // comes before a default (false, true, 5), and that before (false, false, 90).
    std::ranges::stable_sort(emotes, std::greater(), [](auto& emote) {
      return std::tuple(emote.IsPinned, emote.Item->IsDefaultItem(), emote.Item->AcquiredAt);
    });
    Show(std::move(emotes));
  });
}

void UIEmotes::Show(std::vector<Emote> emotes) {
  if (std::ranges::equal(emotes, _emotes, &Emote::IsLike)) return;
  // Has to come before the update, because the provider looks up its cells in _emotes.
  _emotes = std::move(emotes);
  _emoteSection->Collection()->PerformUpdates([this] {
    _emoteSection->RemoveAllCells();
    _emoteSection->AddCells(int(_emotes.size()) + 1);
  });
  ShowWhichLoops();
}

void UIEmotes::ShowWhichLoops() {
  const auto looping = _room ? _room->LoopingEmote() : nullptr;
  // Without a looping emote nothing matches, and neither does one that is not in the list: both
  // end in DeselectAll.
  const auto found =
      std::ranges::find_if(_emotes, [&](auto& emote) { return looping && emote.Item->Key() == looping->Key(); });
  if (found == _emotes.end()) _emoteSection->DeselectAll();
  else _emoteSection->Select(int(found - _emotes.begin()));
}

void UIEmotes::Play(const Emote& emote) {
  if (!_room) return;
  const auto looping = _room->LoopingEmote();
  if (looping && looping->Key() == emote.Item->Key()) return _room->StopEmote(true);
  _room->PlayEmote(emote.Item, true, true);
  Signal::Dispatch(Analytics::EmoteSelected{emote.Item->DescriptorId()});
}

void UIEmotes::ShowOptions(const Emote& emote, UIView& cell) {
  const auto item = emote.Item;
  // The sheet can outlast this view, so the reload is wrapped in WhileThere and the other actions
  // hold the item itself.
  UIActionSheet::Category change{{
      {.Icon = emote.IsPinned ? "icon-pin-small" : "icon-pin-unfilled",
       .Title = emote.IsPinned ? Strings::unpin_emote : Strings::pin_emote,
       .Action = [reload = WhileThere(*this, [this] { Load(); }), emote] { Pin(emote, reload); }},
      {.Icon = "icon-share", .Title = Strings::share_item, .Action = [id = item->DescriptorId()] {
         Engine::Plugins::Current().clipboard->SetText(
             DeepLinkBuilder::BuildItemDetailsLink(id, fbs::item::GameItemType::Emote));
         ScheduleCommand(ShowIconTextToast{Strings::item_link_copied, "icon-link"});
       }}}};
  UIActionSheet::Category about{{{.Icon = "icon-info",
                                  .Title = Strings::emote_info,
                                  .Action = [item] { ShowItemInfo({.Item = item->ToGameItem()}); }}}};
  ScheduleCommand(OpenPopover{.View = UIActionSheet::Instantiate(
                                  {.Categories = {std::move(change), std::move(about)}, .Item = item->ToGameItem()}),
                              .Origin = cell.Share(),
                              .Config = PopupConfig::ActionSheet()});
}

void UIEmotes::Pin(const Emote& emote, std::function<void()> onPinned) {
  auto* pins = Module::TryGet<IPinningManager>();
  if (!pins) return;
  Async::Run([pins, emote, onPinned = std::move(onPinned)]() -> Task<> {
    // IsPinned is the state before the tap, so the toast names the opposite. If this throws,
    // neither the toast nor the reload follows.
    co_await pins->PinObjectAsync(emote.Item->DescriptorId(), EmotePin, emote.IsPinned);
    ScheduleCommand(ShowConfirmationToast{emote.IsPinned ? Strings::unpinned_emote : Strings::pinned_emote});
    onPinned();
  });
}

}  // namespace Vaziza::UI
