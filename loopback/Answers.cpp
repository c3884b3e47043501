/*
 * Registers handlers on the loopback server for signing in, creating accounts, checking names,
 * reading and writing posts, and looking up profiles. A handler gets the call and a request, whose
 * type tells which requests it serves, and writes its answer into the call's builder. Accounts
 * live in the server, whereas the posts belong to the two handlers that share them. Refusals are
 * mostly ordinary answers with a code; a profile that cannot be found is thrown as a refusal
 * instead.
 */
#include "loopback/Server.h"

// What every client needs to sign in and to look around. Handlers run one at a time.
namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace http = fbs::networking::http;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using http::LoginResponseCodeType;

namespace {

constexpr std::string_view VerificationCode = "1234";  // of every telephone

flatbuffers::Offset<http::LoginResponse> Refuse(Call& call, LoginResponseCodeType reason) {
  return CreateLoginResponse(call.out, reason);
}

// The kind of content in the request decides how the account is looked up. A refusal returns at
// once, so the end of the function is reached with an account, which is then signed in.
flatbuffers::Offset<http::LoginResponse> Login(Call& call, const http::LoginRequest& request) {
  Account* account = nullptr;
  if (auto* login = request.content_as_LoginPassword()) {
    account = call.server.FindAccount(&Account::username, GetString(login->username()));
    // An unknown name and a wrong password get the same answer.
    if (!account || account->password != GetString(login->password())) {
      return Refuse(call, LoginResponseCodeType::PasswordIncorrect);
    }
  } else if (auto* login = request.content_as_LoginDeviceId()) {
    account = call.server.FindAccount(&Account::id, GetString(login->user_id()));
    if (!account) return Refuse(call, LoginResponseCodeType::DeviceNotExist);
  } else if (auto* login = request.content_as_LoginPhoneNumber()) {
    // The code is checked before the number, so a wrong code is reported as such even if nobody
    // has that number.
    if (GetString(login->verification_code()) != VerificationCode) {
      return Refuse(call, LoginResponseCodeType::PhoneNumberInvalidCode);
    }
    account = call.server.FindAccount(&Account::phoneNumber, GetString(login->phone_number()));
    if (!account) return Refuse(call, LoginResponseCodeType::PhoneNumberNotExist);
  } else {
    // Comes here for Facebook and for whatever the branches above do not handle. Apart from
    // Facebook, everything is answered as an unknown Google id, including a request without
    // content.
    return Refuse(call, request.content_type() == http::AnyLoginType::LoginFacebook
                            ? LoginResponseCodeType::FacebookNotExist
                            : LoginResponseCodeType::GoogleIdNotExist);
  }
  // Strings have to be complete before the table of the response is opened. The user is written
  // while the arguments are evaluated, which is early enough as well.
  auto token = call.Text(call.server.SignIn(*account)), device = call.Text("loopback-device");
  return CreateLoginResponse(call.out, LoginResponseCodeType::Success, call.User(*account), token, device);
}

flatbuffers::Offset<http::CreateUserResponse> CreateUser(Call& call, const http::CreateUserRequest& request) {
  auto name = GetString(request.username());
  // Looked up before the account is added, so a refused request leaves no trace.
  if (call.server.FindAccount(&Account::username, name)) {
    return CreateCreateUserResponse(call.out, http::CreateUserResponseCodeType::NameTaken);
  }
  auto& account = call.server.AddAccount(name, "", Clock::Current().UtcNow());
  // Without a display name in the request, the account keeps the one that AddAccount gave it.
  if (request.display_name()) account.displayName = GetString(request.display_name());
  auto token = call.Text(call.server.SignIn(account)), device = call.Text("loopback-device");
  return CreateCreateUserResponse(call.out, http::CreateUserResponseCodeType::Success, call.User(account), token,
                                  device);
}

struct Post {
  std::string author, caption, picture;  // a file among the content, if any
};

flatbuffers::Offset<fbs::feed::Post> Write(Call& call, const Post& post, size_t number) {
  // The author is looked up anew at each writing, so the post shows the account as it is now. If
  // there is no such account, the offset 0 leaves the author out of the table.
  auto* author = call.server.FindAccount(&Account::username, post.author);
  auto status = author ? fbs::user::CreateUserStatus(call.out, call.User(*author)) : 0;
  // The number is the post's place in the list, written as 24 hexadecimal digits: number 2 becomes
  // 18 zeros and f00002. Posts are added at the end and not removed here, so an id keeps its post.
  auto id = call.Text(fmt::format("{:024x}", 0xf00000 + number)), caption = call.Text(post.caption);
  auto url = post.picture.empty() ? 0 : call.Text(call.server.Address("/content/" + post.picture));
  fbs::feed::PostBuilder table(call.out);
  table.add_id(id);
  table.add_type(post.picture.empty() ? fbs::feed::PostType::Text : fbs::feed::PostType::Photo);
  table.add_caption(caption);
  table.add_author(status);
  table.add_media_url(url);
  return table.Finish();
}

void AddPosts(Server& server) {
  // Both handlers hold the list and outlive this function, hence the shared pointer. A post
  // written through one of them appears in the next timeline of the other.
  auto posts = std::make_shared<std::vector<Post>>(std::vector<Post>{  // the oldest first
      {"ben", "Good night, everybody", "night.webp"},
      {"ada", "Who comes along for a walk? I know a path over the hills.", "day.webp"},
      {"ben", "Up before the birds", "sunrise.webp"}});
  server.Answer([posts](Call& call, const feed::GetTimelineRequest&) {
    std::vector<flatbuffers::Offset<fbs::feed::Post>> all;
    // Counts down to show the newest first: three posts are written as 2, 1, 0. The comparison
    // comes before the decrement, so the unsigned index does not wrap inside the loop and an empty
    // list is skipped.
    for (size_t i = posts->size(); i-- > 0;) all.push_back(Write(call, (*posts)[i], i));
    return feed::CreateGetTimelineResponse(call.out, call.out.CreateVector(all));
  });
  server.Answer([posts](Call& call, const feed::CreatePostRequestV2& request) {
    // Kept without a picture, so it is written as a text. As the last of the list its number is
    // the size less one: 3 for the first one added to the three above.
    posts->push_back({call.account->username, GetString(request.caption()), {}});
    return feed::CreateCreatePostResponse(call.out, Write(call, posts->back(), posts->size() - 1));
  });
}

}  // namespace

void AddAnswers(Server& server) {
  AddPosts(server);
  server.Answer(Login);
  server.Answer(CreateUser);
  server.Answer([](Call& call, const http::LogoutRequest&) { return http::CreateLogoutResponse(call.out); });
  server.Answer(
      [](Call& call, const http::ResetPasswordRequest&) { return http::CreateResetPasswordResponse(call.out); });
  server.Answer([](Call& call, const http::CheckUsernameRequest& request) {
    // The pointer becomes true if an account has the name, the same test by which CreateUser
    // refuses one.
    bool isTaken = call.server.FindAccount(&Account::username, GetString(request.username()));
    return http::CreateCheckUsernameResponse(
        call.out, isTaken ? http::UsernameResponseCodeType::NameTaken : http::UsernameResponseCodeType::Success);
  });
  server.Answer([](Call& call, const http::CheckDisplayNameRequest&) {
    return http::CreateCheckDisplayNameResponse(call.out);
  });
  server.Answer([](Call& call, const http::SuggestAvailableUsernameRequestV2&) {
    return http::CreateSuggestAvailableUsernameResponseV2(call.out, call.Text("sunny_otter"));
  });
  server.Answer([](Call& call, const http::GetLocalUsersRequest&) {
    return http::CreateGetLocalUsersResponse(call.out, 0, true);
  });
  server.Answer([](Call& call, const http::GetFeatureFlagsRequest&) {
    return http::CreateGetFeatureFlagsResponse(call.out);
  });
  server.Answer([](Call& call, const http::GetRegistrationOutfitsRequest&) {
    return http::CreateGetRegistrationOutfitsResponse(call.out);
  });
  // No message is sent from here. Login compares what the user types with the fixed code at the
  // top.
  server.Answer([](Call& call, const http::SendVerificationCodeRequest&) {
    return http::CreateSendVerificationCodeResponse(call.out, http::SendVerificationCodeStatus::Sent, 30);
  });

  server.Answer([](Call& call, const user::CreateWebLoginTokenRequest&) {
    // Reads the account of the call without a check, so this needs a caller who has signed in.
    return user::CreateCreateWebLoginTokenResponse(call.out, call.Text("web-token-of-" + call.account->username));
  });
  server.Answer([](Call& call, const user::GetPrivacySettingsRequest&) {
    auto contacts = fbs::user::CreateContactSyncState(call.out);
    return user::CreateGetPrivacySettingsResponse(call.out, fbs::user::CreatePrivacySettings(call.out, contacts));
  });
  server.Answer([](Call& call, const user::GetUserProfileRequest& request) {
    // A username takes precedence over an id if the request has both.
    auto* found = request.username() ? call.server.FindAccount(&Account::username, GetString(request.username()))
                                     : call.server.FindAccount(&Account::id, GetString(request.user_id()));
    // Leaves the handler before a profile is begun; below this line the account exists.
    if (!found) throw Refusal{"There is no such user"};
    auto status = fbs::user::CreateUserStatus(call.out, call.User(*found));
    return user::CreateGetUserProfileResponse(call.out, fbs::user::CreateProfile(call.out, status));
  });
}

}  // namespace Vaziza::Loopback
