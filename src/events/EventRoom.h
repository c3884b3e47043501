#pragma once
#include "core/signals/Types.h"
#include "engine/Handle.h"
#include "events/DonateOrder.h"

// What goes on in the room of an event while the user is there, and how far they have come in it.
namespace Vaziza::Events {

struct PrankRoom {
  static constexpr int RegularStages = 10, BonusStages = 3;  // and one more, the final

  std::vector<uint16_t> StageTickets{};
  int StageIndex = 0, NextPrankChance = 0;  // percent
  std::string ActionImageUrl{}, RegularSignUrl{}, BonusSignUrl{}, FinalSignUrl{};

  uint32_t BaseTickets() const;  // of the present stage; those after the last one pay as much as that
  const std::string& SignUrl() const;
};

struct DonateRoom {
  struct Stand {
    std::string BotId{};             // a user's; nobody stands on the bonus track at most times
    Ref<const DonateOrder> Order{};  // may be none
    friend bool operator==(const Stand&, const Stand&) = default;
  };
  std::array<Stand, 3> Stands{};  // by track
  std::string ScavengeSignUrl{};

  Stand& At(DonateTrack track) { return Stands.at(size_t(track)); }
};

struct StyleRoom {
  std::string JudgeId{}, EntryId{};  // two users
  std::string JudgeSignUrl{}, EntrySignUrl{};
  uint32_t BaseTickets = 0;
  int Combo = 0;
};

using EventRoom = std::variant<std::monostate, PrankRoom, DonateRoom, StyleRoom>;

// Whoever is missing in the current room comes in. Throws without those who have to be there.
EventRoom ReadEventRoom(const fbs::events::EventRoomInfo& table);
Engine::Handle<VirtualWorld::Avatar2D> MeetBot(const fbs::avatar::Avatar* record);  // none of none

// What the next thing that one does brings: tickets, times what lifts them.
struct TicketSum {
  uint32_t Base = 0;
  float SuperBoost = 1, Combo = 1;
  std::optional<float> Boost{};  // none: there is nothing of the user's that counts
  int Streak = 0;

  float Lifted() const { return float(Base) * SuperBoost * Combo; }
  int64_t Result() const;
};

}  // namespace Vaziza::Events
