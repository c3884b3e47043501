#include "loopback/server/Server.h"

// Profiles, and what belongs to an account.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

namespace {

flatbuffers::Offset<fbs::user::Profile> WriteProfile(Call& call, const Account& account) {
  auto status = call.Status(account);
  auto bio = call.Text(account.bio);
  fbs::user::ProfileBuilder profile(call.out);
  profile.add_user_status(status);
  profile.add_bio(bio);
  profile.add_hide_subscription_status(account.hidesBadge);
  return profile.Finish();
}

void AddProfiles(Server& server) {
  server.Answer([](Call& call, const user::GetUserProfileRequest& request) {
    auto& found = request.username() ? call.Find(request.username(), &Account::username) : call.Find(request.user_id());
    return user::CreateGetUserProfileResponse(call.out, WriteProfile(call, found));
  });
  server.Answer([](Call& call, const user::GetMiniProfileRequest& request) {
    auto& found = call.Find(request.user_id());
    auto bio = call.Text(found.bio);
    return user::CreateGetMiniProfileResponse(call.out, bio, 0, call.Status(found));
  });
  server.Answer([](Call& call, const user::UpdateProfileRequest& request) {
    call.account->bio = GetString(request.bio());
    call.account->displayName = GetString(request.display_name());
    return user::CreateUpdateProfileResponse(call.out, WriteProfile(call, *call.account));
  });
  server.Answer([](Call& call, const user::SetDEZuroBadgeRequest& request) {
    call.account->hidesBadge = !request.show();
    return user::CreateSetDEZuroBadgeResponse(call.out);
  });
  server.Answer([](Call& call, const user::BlockUserRequest& request) {
    auto& other = call.Find(request.user_id());
    if (request.block()) {
      call.account->blocks.insert(other.id);
      for (auto* set : {&call.account->follows, &call.account->requests}) set->erase(other.id);
    } else {
      call.account->blocks.erase(other.id);
    }
    return user::CreateBlockUserResponse(call.out, WriteProfile(call, other));
  });
}

}  // namespace

void AddUserAnswers(Server& server) {
  AddProfiles(server);
  server.Answer([](Call& call, const user::GetBatchUsersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* id : *request.user_ids()) {
      if (auto* found = call.server.FindAccount(&Account::id, id->str())) users.push_back(call.User(*found));
    }
    return user::CreateGetBatchUsersResponse(call.out, call.out.CreateVector(users));
  });
  server.Answer([](Call& call, const user::GetUserAccountStatusRequest&) {
    const bool isAgeVerified = call.account->isOfAge.has_value() || !call.account->isNew;
    return user::CreateGetUserAccountStatusResponse(call.out,
                                                    fbs::user::CreateUserAccountStatus(call.out, false, isAgeVerified));
  });
}

}  // namespace Vaziza::Loopback
