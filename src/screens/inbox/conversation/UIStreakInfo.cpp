/*
 * Shows a conversation's streak as a line with its length and first day, hidden without an active
 * streak, and offers the streak popup once it is lost.
 */
#include "screens/inbox/conversation/UIStreakInfo.h"

#include "l10n/strings/screens/inbox/conversation.h"
#include "screens/inbox/conversation/UIStreakPopup.h"
#include "social/inbox/Conversation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Streaks::StreakStatus;

VIEW_CLASS(UIStreakInfo, UIView)

void UIStreakInfo::Bind() {
  BindPress(*_restoreIt, [this] { UIStreakPopup::Open(_conversation); });
}

void UIStreakInfo::Setup(const Ref<Inbox::Conversation>& conversation) {
  _conversation = conversation;
  const auto& streak = conversation->StreakInfo;
  // isActive is tested first, which also keeps Status from being read on a missing streak.
  const bool isActive = streak && streak->IsActive(), isLost = isActive && streak->Status == StreakStatus::Lost;
  SetDisplay(isActive);
  // Set before the early return, so the mark goes away when the next conversation has no streak.
  EnableInClassList("streak-lost", isLost);
  if (!isActive) return;
  _duration->SetText(isLost ? Strings::num_day_streak_lost : Strings::num_day_streak, streak->StreakCount);
  _startDate->SetText(Strings::started_your_streak_on, LocalizedValue::DayAndMonthAndFullYear(streak->StartedAt));
  _riskIcon->SetDisplay(streak->Status == StreakStatus::AtRisk);
  _restoreIt->SetDisplay(isLost);
}

}  // namespace Vaziza::UI
