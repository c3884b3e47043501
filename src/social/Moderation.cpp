/*
 * Sends reports, moderation decisions and room bans to the server, and fetches the users who are
 * banned. Each call writes its texts into a WireBuilder, creates the request from their offsets
 * and awaits the answer from AskServer. A report starts with ReportConfig::Config, which gathers
 * from the subject and the chosen reason what Report then sends.
 */
#include "social/Moderation.h"

#include "items/AskServer.h"
#include "rooms/directory/OwnedRoom.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;

ReportConfig ReportConfig::Config(const IReportSubject& subject, const ReportReason& reason, std::string notes) {
  // A subject need not have a user id; the report is put together all the same.
  return {.OffenderID = subject.UserID().value_or(""),
          .Offense = std::string(reason.Offense),
          .Notes = std::move(notes),
          .Chats = subject.Chats(),
          .ContentType = subject.ContentType(),
          .ContentID = subject.ContentID()};
}

// Taken by value, so the coroutine owns the report and does not depend on the caller's copy.
Task<> Report(ReportConfig report) {
  WireBuilder builder;
  // FlatBuffers does not allow a string to be written while a table is being built, so all texts
  // and the chats come before the request.
  const auto offender = builder.Text(report.OffenderID), offense = builder.Text(report.Offense);
  const auto notes = builder.Text(report.Notes), content = builder.Text(report.ContentID);
  const auto chats = builder->CreateVectorOfStrings(report.Chats);
  auto request = user::CreateReportUserRequest(builder, offender, offense, notes, chats, report.ContentType, content);
  co_await AskServer<user::ReportUserResponse>(std::move(builder), request);
}

Task<> ModerateAsync(Moderation moderation) {
  WireBuilder builder;
  const auto offender = builder.Text(moderation.UserId), offense = builder.Text(moderation.Offense);
  const auto post = builder.Text(moderation.PostId), comment = builder.Text(moderation.CommentId);
  const auto explanation = builder.Text(moderation.Explanation), notes = builder.Text(moderation.Notes);
  auto request = user::CreateModerateUserRequest(builder, offender, offense, moderation.Resolution, post, comment,
                                                 explanation, notes);
  // The answer carries nothing that is used, but awaiting it means the task ends only once the
  // server has replied.
  co_await AskServer<user::ModerateUserResponse>(std::move(builder), request);
}

Task<> BanUserAsync(bool ban, std::string worldId, std::optional<std::string> ownedRoomId, std::string userId) {
  WireBuilder builder;
  // Both branches use these offsets, which belong to this builder; only one branch runs, so the
  // builder is moved from once.
  const auto inWorld = builder.Text(worldId), room = builder.Text(ownedRoomId), who = builder.Text(userId);
  // Banning and unbanning are separate requests with the same fields, hence the repeated shape.
  if (ban) {
    auto request = world::CreateBanUserRequest(builder, inWorld, room, who);
    co_await AskServer<world::BanUserResponse>(std::move(builder), request);
  } else {
    auto request = world::CreateUnbanUserRequest(builder, inWorld, room, who);
    co_await AskServer<world::UnbanUserResponse>(std::move(builder), request);
  }
}

Task<BannedUsersResult> GetOwnedRoomBannedUsersAsync(std::string worldId, std::optional<std::string> ownedRoomId,
                                                     std::optional<std::string> pageId) {
  WireBuilder builder;
  const auto inWorld = builder.Text(worldId), room = builder.Text(ownedRoomId), page = builder.Text(pageId);
  auto request = world::CreateGetBannedUsersRequest(builder, inWorld, room, page);
  // The answer lives until the end of this expression, long enough for Read to go through it.
  co_return BannedUsersResult::Read(*co_await AskServer<world::GetBannedUsersResponse>(std::move(builder), request));
}

}  // namespace Vaziza
