/*
 * Shows the length of a conversation's streak as a small badge, hidden without an active streak,
 * and opens the streak popup on a press.
 */
#include "screens/inbox/conversation/UIMiniStreakInfo.h"

#include "screens/inbox/conversation/UIStreakPopup.h"
#include "social/inbox/Conversation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Streaks::StreakStatus;

VIEW_CLASS(UIMiniStreakInfo, UIView)

void UIMiniStreakInfo::Bind() {
  BindPress(*this, [this] { UIStreakPopup::Open(_conversation); });
}

void UIMiniStreakInfo::Setup(const Ref<Inbox::Conversation>& conversation) {
  _conversation = conversation;
  const auto& streak = conversation->StreakInfo;
  const bool isActive = streak && streak->IsActive();
  SetDisplay(isActive);
  if (!isActive) return;
  // Inactive streaks have returned above, so a lost one is marked only as long as IsActive() still
  // counts it.
  EnableInClassList("streak-lost", streak->Status == StreakStatus::Lost);
  _label->SetPrelocalizedText(fmt::to_string(streak->StreakCount));
  _riskIcon->SetDisplay(streak->Status == StreakStatus::AtRisk);
}

}  // namespace Vaziza::UI
