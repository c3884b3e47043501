/*
 * Derives the next step of one trader from the states of both, and the state that a step leads to.
 */
#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// What somebody can do next in a trade.
enum class TradeStep { Lock, Unlock, Confirm, Collect, WaitingToConfirm, WaitingToCollect, Done };
ENUM_NAMES(TradeStep, Lock, Unlock, Confirm, Collect, WaitingToConfirm, WaitingToCollect, Done)

inline TradeStep StepOf(fbs::inbox::TraderState mine, fbs::inbox::TraderState theirs) {
  using enum fbs::inbox::TraderState;
  switch (mine) {
    case NONE: return TradeStep::Lock;
    // With both locked one can confirm. If the other side is still at NONE, all that is left is to
    // unlock.
    case Locked: return theirs == Locked || theirs == Accepted ? TradeStep::Confirm : TradeStep::Unlock;
    // Relies on the numeric order of the states.
    case Accepted: return theirs >= Accepted ? TradeStep::Collect : TradeStep::WaitingToConfirm;
    case Collected: return theirs == Collected ? TradeStep::Done : TradeStep::WaitingToCollect;
  }
  // Reached when the number received matches none of the states above.
  throw Error(fmt::format("There is no such state of a trade: {}", static_cast<int>(mine)));
}

// Which state it leads to.
inline fbs::inbox::TraderState StateAfter(TradeStep step) {
  using enum fbs::inbox::TraderState;
  switch (step) {
    case TradeStep::Lock: return Locked;
    case TradeStep::Confirm: return Accepted;
    case TradeStep::Collect: return Collected;
    // Unlock goes back to NONE; the waiting steps and Done lead nowhere and share that value.
    default: return NONE;
  }
}

}  // namespace Vaziza
