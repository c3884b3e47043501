#pragma once
#include "social/ReportReason.h"

namespace Vaziza {

// The form in which users tell the moderators of a person, or of what somebody made or said.
Ref<UI::UIView> MakeReport(const Ref<IReportSubject>& subject);
Ref<UI::UIView> MakeReportDetails(const Ref<IReportSubject>& subject, const ReportReason& reason);  // its last page
void OpenReport(const Ref<IReportSubject>& subject);

}  // namespace Vaziza
