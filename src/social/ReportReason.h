#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza {

// Why somebody reports a user or what users make and say.
struct ReportReason {
  std::string_view Offense;  // the word for it that the servers know
  LocalizedString Title, Description;
  LocalizedString CommentTitle;  // over the field for a comment
  bool AllowSubmission = true;   // otherwise the form only says where to report it

  static const ReportReason Impostor, InappropriateProfileBio, InappropriateUsername, InappropriateName,
      InappropriateNewsfeed, InappropriateSocialLinks, InappropriateInboxMessages, InappropriateVwChat, Underage,
      GraphicViolence, SelfInjury, Bullying, HateSpeech, IllegalActivities, Nudity, Scamming, MinorSafety, Other;

  // In the order in which they are offered
  using List = std::span<const ReportReason* const>;
  static List UserReportReasons();
  static List DefaultContentReportReasons();
  static List ConversationContentReportReasons();
};

// What a report is about.
class IReportSubject {
 public:
  using ReportedContentType = fbs::networking::socket::user::ReportedContentType;

  virtual ~IReportSubject() = default;
  virtual ReportedContentType ContentType() const = 0;
  virtual const std::string& ContentID() const = 0;
  virtual const std::optional<std::string>& UserID() const = 0;  // whose conduct it is, if that is known
  virtual const std::vector<std::string>& Chats() const = 0;     // what was said, as evidence
  virtual LocalizedString Title() const = 0;                     // of the form
  virtual ReportReason::List PossibleReasons() const = 0;
  virtual bool ShowsInstructions() const = 0;
};

}  // namespace Vaziza
