#include "social/ReportReason.h"

#include "l10n/strings/social.h"


namespace Vaziza {

using R = ReportReason;

#define REASON(Name, offense, title, ...) constexpr R R::Name{offense, title, title##_description, __VA_ARGS__};
#define COMMENTED(Name, offense, title) REASON(Name, offense, title, Strings::do_you_have_any_comments)
#define NOT_HERE(Name, offense, title) REASON(Name, offense, title, Strings::do_you_have_any_comments, false)
REASON(Impostor, "impostor", Strings::pretending_to_be_someone, Strings::who_are_they_pretending_to_be)
COMMENTED(InappropriateProfileBio, "inappropriate_profile_bio", Strings::inappropriate_profile_bio)
COMMENTED(InappropriateUsername, "inappropriate_username", Strings::inappropriate_username)
COMMENTED(InappropriateName, "inappropriate_name", Strings::inappropriate_name)
COMMENTED(InappropriateNewsfeed, "inappropriate_newsfeed", Strings::inappropriate_newsfeed)
COMMENTED(InappropriateSocialLinks, "inappropriate_social_links", Strings::inappropriate_social_links)
NOT_HERE(InappropriateInboxMessages, "inappropriate_inbox_messages", Strings::inappropriate_inbox_messages)
NOT_HERE(InappropriateVwChat, "inappropriate_vw_chat", Strings::inappropriate_vw_chat)
COMMENTED(Underage, "underage_user", Strings::underage)
COMMENTED(GraphicViolence, "violence", Strings::graphic_violence)
COMMENTED(SelfInjury, "self_injury", Strings::self_injury)
COMMENTED(Bullying, "bullying", Strings::bullying_and_harassment)
COMMENTED(HateSpeech, "hate_speech", Strings::hate_speech)
COMMENTED(IllegalActivities, "illegal_activities", Strings::illegal_activities)
COMMENTED(Nudity, "nudity", Strings::nudity_or_pornography)
COMMENTED(Scamming, "scamming", Strings::frauds_and_scams)
COMMENTED(MinorSafety, "minor_safety", Strings::minor_safety)
REASON(Other, "other", Strings::other_reason, Strings::why_do_you_want_to_report_this)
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
