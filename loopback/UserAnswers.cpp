/*
 * Answers what clients ask about profiles, blocking, registration, privacy and the state of an
 * account. AddUserAnswers hands the server one function for each kind of request, partly through
 * AddProfiles and AddRegistrations. They read and change the accounts directly and write the
 * response into call.out, so a response written after a change already shows it.
 */
#include "loopback/Server.h"

// Profiles, and what belongs to an account.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

namespace {

constexpr std::string_view VerificationCode = "123456";  // of every telephone

flatbuffers::Offset<fbs::user::Profile> WriteProfile(Call& call, const Account& account) {
  // The status and the bio are written before the builder begins, because FlatBuffers allows no
  // string or table to be written while another table is open.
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
    // The name goes before the id when a request has both.
    auto& found = request.username() ? call.Find(request.username(), &Account::username) : call.Find(request.user_id());
    return user::CreateGetUserProfileResponse(call.out, WriteProfile(call, found));
  });
  server.Answer([](Call& call, const user::GetMiniProfileRequest& request) {
    auto& found = call.Find(request.user_id());
    auto bio = call.Text(found.bio);
    return user::CreateGetMiniProfileResponse(call.out, bio, 0, call.Status(found));
  });
  server.Answer([](Call& call, const user::UpdateProfileRequest& request) {
    // Both fields are replaced as a whole: one that the request leaves out comes as an empty
    // string and clears what was there.
    call.account->bio = GetString(request.bio());
    call.account->displayName = GetString(request.display_name());
    return user::CreateUpdateProfileResponse(call.out, WriteProfile(call, *call.account));
  });
  server.Answer([](Call& call, const user::SetDEZuroBadgeRequest& request) {
    // The request says whether to show the badge, the account whether to hide it, so the value is
    // turned round.
    call.account->hidesBadge = !request.show();
    return user::CreateSetDEZuroBadgeResponse(call.out);
  });
  server.Answer([](Call& call, const user::BlockUserRequest& request) {
    // Only the list of the one who asks changes, while the response carries the profile of the
    // other.
    auto& other = call.Find(request.user_id());
    if (request.block()) {
      call.account->blocks.insert(other.id);
    } else {
      call.account->blocks.erase(other.id);
    }
    return user::CreateBlockUserResponse(call.out, WriteProfile(call, other));
  });
}

// A telephone may belong to one account.
user::AddRegistrationError Register(Call& call, const user::AddRegistrationRequest& request) {
  // The content is a union, so at most one of these accessors gives something and one request sets
  // only what its form holds. Content of any other sort changes nothing and still returns NONE.
  auto& account = *call.account;
  if (auto* method = request.content_as_RegistrationEmailAndPassword()) {
    account.email = GetString(method->email());
    account.password = GetString(method->password());
  } else if (auto* method = request.content_as_RegistrationEmail()) {
    account.email = GetString(method->email());
  } else if (auto* method = request.content_as_RegistrationPassword()) {
    account.password = GetString(method->password());
  } else if (auto* method = request.content_as_RegistrationPhoneNumber()) {
    const auto number = GetString(method->phone_number());
    // The number is looked up before it is stored; the other way round the search could find this
    // very account.
    if (call.server.FindAccount(&Account::phoneNumber, number)) {
      return user::AddRegistrationError::CANNOT_UNLINK_OTHER_ACCOUNT;
    }
    account.phoneNumber = number;
  }
  return user::AddRegistrationError::NONE;
}

void AddRegistrations(Server& server) {
  server.Answer([](Call& call, const user::AddRegistrationRequest& request) {
    // Register has to finish before the response is put together: as arguments of one call the two
    // could be evaluated in either order, and call.Registration() might then miss the change.
    const auto error = Register(call, request);
    return user::CreateAddRegistrationResponse(call.out, call.Registration(), error);
  });
  server.Answer([](Call& call, const user::VerifyPhoneNumberRequest& request) {
    // The refusal leaves by an exception, so no response is written for a wrong code.
    if (GetString(request.verification_code()) != VerificationCode) throw Refusal{"Wrong code"};
    return user::CreateVerifyPhoneNumberResponse(call.out, call.Text("access-token"));
  });
}

}  // namespace

void AddUserAnswers(Server& server) {
  AddProfiles(server);
  AddRegistrations(server);
  server.Answer([](Call& call, const user::CreateWebLoginTokenRequest&) {
    return user::CreateCreateWebLoginTokenResponse(call.out, call.Text("web-token-of-" + call.account->username));
  });
  server.Answer([](Call& call, const user::GetPrivacySettingsRequest&) {
    // Without further arguments the fields keep the defaults of the schema; the inner table comes
    // first because the outer one needs its offset.
    auto contacts = fbs::user::CreateContactSyncState(call.out);
    return user::CreateGetPrivacySettingsResponse(call.out, fbs::user::CreatePrivacySettings(call.out, contacts));
  });
  server.Answer([](Call& call, const user::GetUserAccountStatusRequest&) {
    return user::CreateGetUserAccountStatusResponse(call.out, fbs::user::CreateUserAccountStatus(call.out));
  });
}

}  // namespace Vaziza::Loopback
