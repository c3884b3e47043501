#pragma once
#include "social/ReportReason.h"

// Reports of what others do, and what moderators and owners of rooms do about it.
namespace Vaziza {

struct BannedUsersResult;

struct ReportConfig {
  std::string OffenderID{}, Offense{}, Notes{};
  std::vector<std::string> Chats{};  // what was said
  IReportSubject::ReportedContentType ContentType{};
  std::string ContentID{};

  static ReportConfig Config(const IReportSubject& subject, const ReportReason& reason, std::string notes);
};
Task<> Report(ReportConfig report);

struct Moderation {
  std::string UserId{}, Offense{};
  fbs::networking::socket::user::ResolutionType Resolution{};
  std::optional<std::string> PostId{}, CommentId{}, Explanation{}, Notes{};  // the explanation is for the user
};
Task<> ModerateAsync(Moderation moderation);

// From a world, or from somebody's room in it.
Task<> BanUserAsync(bool ban, std::string worldId, std::optional<std::string> ownedRoomId, std::string userId);
Task<BannedUsersResult> GetOwnedRoomBannedUsersAsync(std::string worldId, std::optional<std::string> ownedRoomId,
                                                     std::optional<std::string> pageId = {});

}  // namespace Vaziza
