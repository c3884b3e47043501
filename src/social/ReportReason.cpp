#include "social/ReportReason.h"

#include "l10n/Strings.h"

namespace Vaziza {

using R = ReportReason;

#define REASON(Name, offense, title, ...) \
  constexpr R R::Name{offense, Strings::title, Strings::title##_description, __VA_ARGS__};
#define COMMENTED(Name, offense, title) REASON(Name, offense, title, Strings::do_you_have_any_comments)
#define NOT_HERE(Name, offense, title) REASON(Name, offense, title, Strings::do_you_have_any_comments, false)
REASON(Impostor, "impostor", pretending_to_be_someone, Strings::who_are_they_pretending_to_be)
COMMENTED(InappropriateProfileBio, "inappropriate_profile_bio", inappropriate_profile_bio)
COMMENTED(InappropriateUsername, "inappropriate_username", inappropriate_username)
COMMENTED(InappropriateName, "inappropriate_name", inappropriate_name)
COMMENTED(InappropriateNewsfeed, "inappropriate_newsfeed", inappropriate_newsfeed)
COMMENTED(InappropriateSocialLinks, "inappropriate_social_links", inappropriate_social_links)
NOT_HERE(InappropriateInboxMessages, "inappropriate_inbox_messages", inappropriate_inbox_messages)
NOT_HERE(InappropriateVwChat, "inappropriate_vw_chat", inappropriate_vw_chat)
COMMENTED(Underage, "underage_user", underage)
COMMENTED(GraphicViolence, "violence", graphic_violence)
COMMENTED(SelfInjury, "self_injury", self_injury)
COMMENTED(Bullying, "bullying", bullying_and_harassment)
COMMENTED(HateSpeech, "hate_speech", hate_speech)
COMMENTED(IllegalActivities, "illegal_activities", illegal_activities)
COMMENTED(Nudity, "nudity", nudity_or_pornography)
COMMENTED(Scamming, "scamming", frauds_and_scams)
COMMENTED(MinorSafety, "minor_safety", minor_safety)
REASON(Other, "other", other_reason, Strings::why_do_you_want_to_report_this)
#undef NOT_HERE
#undef COMMENTED
#undef REASON

R::List R::UserReportReasons() {
  static constexpr const R* reasons[] = {&Underage, &InappropriateProfileBio, &InappropriateUsername,
                                         &InappropriateName, &InappropriateNewsfeed, &InappropriateInboxMessages,
                                         &InappropriateVwChat, &InappropriateSocialLinks, &Impostor};
  return reasons;
}

R::List R::DefaultContentReportReasons() {
  static constexpr const R* reasons[] = {&GraphicViolence, &SelfInjury, &Bullying, &HateSpeech, &IllegalActivities,
                                         &Nudity, &Scamming, &MinorSafety, &Other};
  return reasons;
}

R::List R::ConversationContentReportReasons() {
  auto reasons = DefaultContentReportReasons();
  return reasons.first(reasons.size() - 1);
}

}  // namespace Vaziza
