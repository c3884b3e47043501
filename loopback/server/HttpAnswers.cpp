#include <nlohmann/json.hpp>

#include <fstream>

#include "core/ObjectId.h"
#include "engine/Random.h"
#include "loopback/server/Deleted.h"
#include "loopback/server/Names.h"
#include "loopback/server/Server.h"

// What is asked without a session: signing in, and creating accounts. Handlers run one at a time.
namespace Vaziza::Loopback {

namespace http = fbs::networking::http;
using flatbuffers::GetString;
using http::LoginResponseCodeType;

namespace {

// Who has signed in on which device, the latest first.
struct Devices {
  std::map<std::string, std::vector<std::string>, std::less<>> users{};
  void Remember(const std::string& device, const std::string& id) {
    auto& ids = users[device];
    std::erase(ids, id);
    ids.insert(ids.begin(), id);
  }
};
constexpr auto SignsInHere = "somebody signs in on a device";  // their id and its

flatbuffers::Offset<http::LoginResponse> Refuse(Call& call, LoginResponseCodeType reason) {
  return CreateLoginResponse(call.out, reason);
}

flatbuffers::Offset<http::LoginResponse> Login(Call& call, const http::LoginRequest& request) {
  call.language = request.metadata()->locale()->str();
  Account* account = nullptr;
  if (auto* login = request.content_as_LoginPassword()) {
    const auto name = GetString(login->username());
    account = call.server.FindAccount(name.contains('@') ? &Account::email : &Account::username, name);
    if (!account || account->password.empty() || account->password != GetString(login->password())) {
      return Refuse(call, LoginResponseCodeType::PasswordIncorrect);
    }
  } else if (auto* login = request.content_as_LoginDeviceId()) {
    account = call.server.FindAccount(&Account::id, GetString(login->user_id()));
    if (!account || account->username == DeletedName) return Refuse(call, LoginResponseCodeType::DeviceNotExist);
  } else if (auto* login = request.content_as_LoginPhoneNumber()) {
    if (GetString(login->verification_code()) != VerificationCode) {
      return Refuse(call, LoginResponseCodeType::PhoneNumberInvalidCode);
    }
    account = call.server.FindAccount(&Account::phoneNumber, GetString(login->phone_number()));
    if (!account) return Refuse(call, LoginResponseCodeType::PhoneNumberNotExist);
  } else {
    return Refuse(call, request.content_type() == http::AnyLoginType::LoginFacebook
                            ? LoginResponseCodeType::FacebookNotExist
                            : LoginResponseCodeType::GoogleIdNotExist);
  }
  if (account->suspension.Holds()) throw Refusal{.suspension = account->suspension};
  call.server.Happen(SignsInHere, fmt::format("{} {}", account->id, request.metadata()->vendor_id()->str()));
  auto token = call.Text(call.server.SignIn(*account)), device = call.Text("loopback-device");
  return CreateLoginResponse(call.out, LoginResponseCodeType::Success, call.User(*account), token, device);
}

std::string SuggestName(Server& server) {  // that is free
  constexpr std::string_view moods[] = {"sunny", "brave", "dizzy", "early", "lucky", "merry", "quiet", "sleepy"};
  constexpr std::string_view animals[] = {"otter", "heron", "badger", "gecko", "walrus", "pigeon", "lynx", "newt"};
  for (int tries = 0;; ++tries) {
    auto name = fmt::format("{}_{}", moods[Engine::RandomIndex(std::size(moods))],
                            animals[Engine::RandomIndex(std::size(animals))]);
    if (tries > 8) name += fmt::to_string(tries);
    if (!server.FindAccount(&Account::username, name)) return name;
  }
}

flatbuffers::Offset<http::CreateUserResponse> CreateUser(Call& call, const http::CreateUserRequest& request,
                                                         Devices& devices) {
  auto name = GetString(request.username());
  if (call.server.FindAccount(&Account::username, name)) {
    const auto device = call.Text("loopback-device");
    return CreateCreateUserResponse(call.out, http::CreateUserResponseCodeType::NameTaken, {}, {}, device);
  }
  auto& account = call.server.AddAccount(name, "");
  account.id = ObjectId::GenerateNewId().ToString();
  account.isNew = true;
  account.recruits = 0;
  if (auto* inviter = call.server.FindAccount(&Account::username, GetString(request.referral_code()))) {
    inviter->follows.insert(account.id);
  }
  account.language = request.metadata()->locale()->str();
  if (request.display_name()) account.displayName = GetString(request.display_name());
  account.gender = request.gender();
  if (request.outfit() && request.outfit()->entities()) {
    for (auto* piece : *request.outfit()->entities()) {
      account.outfit.push_back({GetString(piece->descriptor_id()), piece->active_palette()});
    }
  }
  constexpr std::string_view Rooms[] = {"vinyl-evening", "sunday-in-bed", "marshmallow-night",
                                        "tiger-library", "housewarming",  "lemon-garden"};
  account.starterRoom = Rooms[std::min(size_t(request.room_type()), std::size(Rooms) - 1)];
  call.server.Welcome(account);
  devices.Remember(request.metadata()->vendor_id()->str(), account.id);
  auto token = call.Text(call.server.SignIn(account)), device = call.Text("loopback-device");
  return CreateCreateUserResponse(call.out, http::CreateUserResponseCodeType::Success, call.User(account), token,
                                  device);
}

}  // namespace

void WelcomeOldNewcomers(Server& server, const std::filesystem::path& file) {
  std::ifstream lines(file);
  for (std::string text; std::getline(lines, text);) {
    const auto line = nlohmann::json::parse(text, nullptr, false);
    const bool isWhole = line.is_object() && line.contains("id") && line["id"].is_string() &&
                         line.contains("username") && line["username"].is_string();
    if (!isWhole || server.FindAccount(&Account::username, line["username"].get<std::string>())) continue;
    auto& account = server.AddAccount(line["username"], "");
    account.id = line["id"];
    account.isNew = true;
    account.recruits = 0;
    account.displayName = line.value("name", account.username);
    account.gender = fbs::user::Gender(line.value("gender", 0));
    for (auto& piece : line.value("outfit", nlohmann::json::array())) account.outfit.push_back({piece.at(0), piece.at(1)});
    account.starterRoom = line.value("room", "");
    server.Welcome(account);
  }
}

void AddHttpAnswers(Server& server) {
  const auto devices = std::make_shared<Devices>();
  server.LetHappen(SignsInHere, [devices](auto& whoAndWhere) {
    const auto end = whoAndWhere.find(' ');
    devices->Remember(whoAndWhere.substr(end + 1), whoAndWhere.substr(0, end));
  });
  server.Answer([](Call& call, const http::LoginRequest& request) { return Login(call, request); });
  server.Answer([devices](Call& call, const http::CreateUserRequest& request) {
    return CreateUser(call, request, *devices);
  });
  server.Answer([](Call& call, const http::LogoutRequest&) { return http::CreateLogoutResponse(call.out); });
  server.Answer(
      [](Call& call, const http::ResetPasswordRequest&) { return http::CreateResetPasswordResponse(call.out); });
  server.Answer([](Call& call, const http::CheckUsernameRequest& request) {
    using enum http::UsernameResponseCodeType;
    const auto name = GetString(request.username());
    auto isTaken = [&](const std::string& wanted) { return call.server.FindAccount(&Account::username, wanted); };
    if (!IsGoodUsername(name)) return http::CreateCheckUsernameResponse(call.out, NameUnacceptable);
    if (!isTaken(name)) return http::CreateCheckUsernameResponse(call.out, Success);
    std::vector<std::string> free;
    for (auto* form : {"its_{}", "{}_92", "{}.{}"}) free.push_back(fmt::format(fmt::runtime(form), name, name));
    std::erase_if(free, isTaken);
    return http::CreateCheckUsernameResponse(call.out, NameTaken, call.out.CreateVectorOfStrings(free));
  });
  server.Answer([](Call& call, const http::CheckDisplayNameRequest& request) {
    using enum http::DisplayNameResponseCodeType;
    const bool isRude = GetString(request.display_name()).contains("rude");
    return http::CreateCheckDisplayNameResponse(call.out, isRude ? NameUnacceptable : Success);
  });
  server.Answer([](Call& call, const http::SuggestAvailableUsernameRequestV2&) {
    return http::CreateSuggestAvailableUsernameResponseV2(call.out, call.Text(SuggestName(call.server)));
  });
  server.Answer([devices](Call& call, const http::GetLocalUsersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    if (request.page() == 0) {
      for (auto& id : devices->users[request.vendor_id()->str()]) {
        auto* account = call.server.FindAccount(&Account::id, id);
        if (account && account->username != DeletedName) users.push_back(call.User(*account));
      }
    }
    return http::CreateGetLocalUsersResponse(call.out, call.out.CreateVector(users), true);
  });
  server.Answer([](Call& call, const http::GetFeatureFlagsRequest&) {
    return http::CreateGetFeatureFlagsResponse(call.out);
  });
  server.Answer([](Call& call, const http::GetRegistrationOutfitsRequest&) {
    return http::CreateGetRegistrationOutfitsResponse(call.out);
  });
  const auto codes = std::make_shared<std::map<std::string, Clock::Utc>>();  // when the next one may be sent
  server.Answer([codes](Call& call, const http::SendVerificationCodeRequest& request) {
    using enum http::SendVerificationCodeStatus;
    const auto number = GetString(request.phone_number());
    if (number.ends_with("99")) return http::CreateSendVerificationCodeResponse(call.out, InvalidPhoneNumber);
    const auto now = Clock::Current().UtcNow();
    auto& next = (*codes)[number];
    const auto wait = std::chrono::ceil<std::chrono::seconds>(next - now).count();
    if (wait > 0) return http::CreateSendVerificationCodeResponse(call.out, Throttled, uint32_t(wait));
    next = now + std::chrono::seconds(30);
    return http::CreateSendVerificationCodeResponse(call.out, Sent, 30);
  });
}

}  // namespace Vaziza::Loopback
