/*
 * Reads what the servers tell of an event's room and brings its bots into the 2D world.
 * ReadEventRoom picks the kind of room by its content, and the readers for donations and style
 * meet their bots through Invite while they read. The rest derives tickets and signs from what was
 * read.
 */
#include "events/EventRoom.h"

#include "net/WireRead.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::Events {

using VirtualWorld::Avatar2D;

Engine::Handle<Avatar2D> MeetBot(const fbs::avatar::Avatar* record) {
  auto* room = dynamic_cast<VirtualWorld::Room2D*>(VirtualWorld::Room::Current());
  if (!room || !record) return {};
  // A bot already in the room is reused, so reading the room again does not put a second one
  // there.
  auto* known = Avatar2D::TryGet(*room, record->user_id());
  return Engine::Handle(known ? known : &Avatar2D::Instantiate(*room, *record));
}

uint32_t PrankRoom::BaseTickets() const {
  if (StageTickets.empty()) return 0;
  // The stage is held within the list: with 10, 20 and 40 tickets, stage -1 gives 10, stage 1
  // gives 20 and stage 7 gives 40. The check for an empty list must come first, as size() - 1
  // would wrap around.
  return StageTickets[std::min(size_t(std::max(StageIndex, 0)), StageTickets.size() - 1)];
}

const std::string& PrankRoom::SignUrl() const {
  // With 3 regular and 2 bonus stages, 0 to 2 show the regular sign, 3 and 4 the bonus sign, and 5
  // onwards the final one.
  if (StageIndex < RegularStages) return RegularSignUrl;
  return StageIndex < RegularStages + BonusStages ? BonusSignUrl : FinalSignUrl;
}

static PrankRoom Read(const fbs::events::prank::PrankEventRoomInfo& table) {
  PrankRoom room{.StageIndex = table.stage_ix(),
                 .NextPrankChance = table.next_prank_chance(),
                 .ActionImageUrl = flatbuffers::GetString(table.prank_action_image_url()),
                 .RegularSignUrl = flatbuffers::GetString(table.indicator_regular_url()),
                 .BonusSignUrl = flatbuffers::GetString(table.indicator_bonus_url()),
                 .FinalSignUrl = flatbuffers::GetString(table.indicator_final_url())};
  for (const auto tickets : Entries(table.stage_tickets())) room.StageTickets.push_back(tickets);
  return room;
}

static std::string Invite(const fbs::avatar::Avatar* record) {  // their id
  // The id is returned even if no avatar could be made, as when the user is not in a 2D room.
  MeetBot(record);
  return record ? flatbuffers::GetString(record->user_id()) : "";
}

static DonateRoom Read(const fbs::events::donate::DonateEventRoomInfo& table) {
  return {.Stands = {{{Invite(table.track_a_bot()), DonateOrder::Read(table.track_a_next_order())},
                      {Invite(table.track_b_bot()), DonateOrder::Read(table.track_b_next_order())},
                      {Invite(table.bonus_bot()), DonateOrder::Read(table.bonus_bot_next_order())}}},
          .ScavengeSignUrl = flatbuffers::GetString(table.indicator_regular_url())};
}

static StyleRoom Read(const fbs::events::style::StyleEventRoomInfo& table) {
  return {.JudgeId = Invite(&Needed(table.judge_bot())),
          .EntryId = Invite(&Needed(table.entry_bot())),
          .JudgeSignUrl = flatbuffers::GetString(table.indicator_judge_url()),
          .EntrySignUrl = flatbuffers::GetString(table.indicator_entry_url()),
          .BaseTickets = table.current_base_tickets(),
          .Combo = table.combo_streak()};
}

EventRoom ReadEventRoom(const fbs::events::EventRoomInfo& table) {
  EventRoom room;
  // At most one of these is not null. If none is, the room stays at its first alternative, which
  // EventManager::Act takes as no room.
  if (auto* prank = table.content_as_prank_PrankEventRoomInfo()) room = Read(*prank);
  else if (auto* donate = table.content_as_donate_DonateEventRoomInfo()) room = Read(*donate);
  else if (auto* style = table.content_as_style_StyleEventRoomInfo()) room = Read(*style);
  for (auto* bot : Entries(table.bots())) MeetBot(bot);
  return room;
}

// Rounded up, but 3 x 1.5 x 1.6 x 3.75 is 27, and not a little more.
int64_t TicketSum::Result() const {
  constexpr double rounding = 0.001;
  // A product of 27.0000006 still gives 27, while 27.2 gives 28. No boost counts as 1.
  return Saturate<int64_t>(std::ceil(double(Boost.value_or(1)) * double(Lifted()) - rounding));
}

}  // namespace Vaziza::Events
