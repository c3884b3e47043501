/*
 * Checks the small helpers around the session, mostly with tables of input and expected result.
 * They turn server errors into exceptions, limit how long a loss can be recovered from, build
 * addresses, choose an environment, take phone numbers apart and look up login types. The tests
 * share no state except the current clock, which one of them replaces and puts back.
 */
#include "net/LoginTypes.h"
#include "net/NetworkExceptions.h"
#include "net/PhoneNumbersManager.h"
#include "net/RemoteEnvironment.h"
#include "net/Url.h"
#include "net/WebPages.h"

#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace networking = fbs::networking;

TEST(NetworkExceptions, TheFirstReasonDecides) {
  constexpr const char* room = networking::socket::room::ConnectRoomRequest::GetFullyQualifiedName();
  // Age, Adult and Password each contain the bit of Denied (24 = 16 + 8, 40 = 32 + 8, 72 = 64 +
  // 8), so that choosing one of them also adds the access error that carries it.
  enum Part { Update = 1, Suspension = 2, Logout = 4, Denied = 8, Age = 24, Adult = 40, Password = 72, Rich = 128 };
  struct Case {
    int parts;
    const char *request, *error;
  };
  // Where two reasons are set, the expected one is that which has to win. A missing password
  // counts as such only for the room request; with another request it is a plain server error.
  for (auto [parts, request, expected] : std::vector<Case>{{Update | Logout, "", "ForcedUpdateException"},
                                                           {Suspension | Logout, "", "UserSuspendedException"},
                                                           {Age | Adult, "", "VerifyAgeException"},
                                                           {Adult, "", "Requires18PlusException"},
                                                           {Password, room, "RequiresPasswordException"},
                                                           {Password | Rich, "", "RichErrorException"},
                                                           {Password, "", "ServerErrorException"},
                                                           {0, room, "ServerErrorException"}}) {
    // All bits of the part must be there. With Adult alone, 40 & 24 is 8: Denied holds, Age does
    // not.
    auto has = [parts](int part) { return (parts & part) == part; };
    flatbuffers::FlatBufferBuilder out;
    // These tables are finished before the ErrorResponseBuilder starts, because flatbuffers cannot
    // build one table inside another. Those that are not added below stay in the buffer
    // unreferenced.
    auto suspension = networking::CreateSuspensionError(out, networking::SuspensionType::PERMANENT);
    auto denied = networking::CreateAccessDeniedError(out, has(Age), false, has(Adult), has(Password));
    auto rich = networking::CreateRichClientError(out);
    networking::ErrorResponseBuilder error(out);
    error.add_forced_update(has(Update));
    error.add_logout(has(Logout));
    if (has(Suspension)) error.add_suspension_error(suspension);
    if (has(Denied)) error.add_access_denied_error(denied);
    if (has(Rich)) error.add_rich_error(rich);
    out.Finish(error.Finish());
    auto* response = flatbuffers::GetRoot<networking::ErrorResponse>(out.GetBufferPointer());
    auto text = Describe(ErrorResponseToException(request, *response));
    // Only the name before the colon is compared. Without a colon, find gives npos and the whole
    // text is taken.
    EXPECT_EQ(text.substr(0, text.find(':')), expected);
  }
}

TEST(NetworkExceptions, ALossCanRecoverForFiveSeconds) {
  ManualClock clock;
  // Has to be set before the loss is created, so that its five seconds are counted on this clock.
  Clock::SetCurrent(&clock);
  LostConnection lost;
  clock.Advance(4.9);
  EXPECT_TRUE(lost.CanRecover());
  clock.Advance(0.1);
  // At exactly 4.9 + 0.1 = 5 s it is already too late.
  EXPECT_FALSE(lost.CanRecover());
  // The clock lives on the stack and must not stay current after the test.
  Clock::SetCurrent(nullptr);
}

TEST(Url, QueriesGrowInTheirPlace) {
  // An address without a query gets "?", an empty query nothing and a filled one "&". The fragment
  // stays at the end, and a "?" inside it does not count as a query.
  for (auto [address, expected] : {std::pair("https://a.b/c", "https://a.b/c?a=1"),
                                   {"https://a.b/c?", "https://a.b/c?a=1"},
                                   {"https://a.b/c?b=2", "https://a.b/c?b=2&a=1"},
                                   {"https://a.b/c#d?e", "https://a.b/c?a=1#d?e"}}) {
    EXPECT_EQ(AddQuery(address, "a=1"), expected);
  }
}

TEST(RemoteEnvironment, IsReadFromAnyFileAndChosenByName) {
  TemporaryFolder folder;
  auto file = folder.path / "mine.json";
  WriteFile(file, R"({"environments": [
    {"name": "Test", "httpUrl": "https://test.example/api"},
    {"name": "Production", "hostMatch": "\\.example$", "features": ["ArtTool"]}]})");
  // The raw string keeps both backslashes; JSON turns them into one, which leaves a pattern with a
  // literal dot.
  auto all = RemoteEnvironment::Load(file);
  EXPECT_EQ(RemoteEnvironment::Choose(all, "production")->HostPrefix(), "production");
  // A name that is not found leads to the first environment of the file.
  EXPECT_EQ(RemoteEnvironment::Choose(all, "gone")->HttpUrl(), "https://test.example/api");
  EXPECT_TRUE(all[1]->HasFeature("ArtTool"));
  EXPECT_FALSE(all[1]->HasFeature("arttool"));
  EXPECT_TRUE(all[1]->CheckHostMatch("WWW.EXAMPLE"));
  // Without a hostMatch this host does not match. Where there is one, case is ignored, unlike in
  // the names of features.
  EXPECT_FALSE(all[0]->CheckHostMatch("www.example"));
  EXPECT_FALSE(RemoteEnvironment::Load().empty());  // the one that comes with the program
}

TEST(WebPages, HaveAddresses) {
  using namespace WebPageUrlBuilder;
  EXPECT_EQ(BuildUrl("host", "a b/c"), "https://host/a%20b/c");
  EXPECT_EQ(BuildUrl("host", "/a"), BuildUrl("host", "a"));
  EXPECT_EQ(BuildUrl("host", "?support=true"), "https://host/?support=true");
  EXPECT_EQ(BuildTokenUrl("production", "t"), "https://www.vaziza.example/account/token?token=t");
  // The slash and "=" stay as they are, while "+", "&" and "#" are escaped: they could be read as
  // a space, as the next parameter and as the start of a fragment.
  EXPECT_TRUE(BuildTokenUrl("production", "a/b+c==&x#").ends_with("?token=a/b%2Bc==%26x%23"));
  EXPECT_EQ(BuildTokenUrl("test", "t"), "https://test.www.vaziza.example/account/token?token=t");
}

TEST(PhoneNumbers, AreTakenApart) {
  auto number = PhoneNumbersManager::TryGetPhoneNumber("Tel. +1 650-253-0000");
  ASSERT_TRUE(number);
  EXPECT_EQ(number->PhoneNumber, "6502530000");
  EXPECT_EQ(number->Country, (PhoneNumberCountry{1, "US"}));
  // This zero belongs to the number.
  EXPECT_EQ(PhoneNumbersManager::TryGetPhoneNumber("+39 06 6982 1234")->PhoneNumber, "0669821234");
  // Without a country code nothing tells which country is meant, so there is no result.
  // IsPhoneNumberValid is given the country and accepts the national form with its leading zero.
  EXPECT_FALSE(PhoneNumbersManager::TryGetPhoneNumber("650-253-0000"));
  EXPECT_TRUE(PhoneNumbersManager::IsPhoneNumberValid("0171 1234567", {49, "DE"}));
  EXPECT_FALSE(PhoneNumbersManager::IsPhoneNumberValid("12", {49, "DE"}));
  EXPECT_FALSE(PhoneNumbersManager::IsPhoneNumberValid("hello", {49, "DE"}));
  EXPECT_EQ(PhoneNumbersManager::Format("+16502530000"), "+1 650-253-0000");
  EXPECT_EQ(PhoneNumbersManager::GetCountry("de").Code, 49);
  EXPECT_EQ(PhoneNumbersManager::GetCountryName("DE", "fr"), "Allemagne");
  // A language without names of its own falls back to English, but an unknown country has no name
  // at all.
  EXPECT_EQ(PhoneNumbersManager::GetCountryName("DE", "tlh"), "Germany");
  EXPECT_EQ(PhoneNumbersManager::GetCountryName("QX", "en"), std::nullopt);
}

TEST(LoginTypes, ThereAreEight) {
  using networking::http::AnyLoginType;
  EXPECT_EQ(GetInfo(AnyLoginType::LoginDeviceId).AnalyticsLoginMethod, LoginMethod::DeviceId);
  EXPECT_EQ(GetInfo(AnyLoginType::LoginGoogle).AnyRegistrationType, fbs::user::AnyRegistrationType::RegistrationGoogle);
  // A value beyond the known types is refused with an Error.
  EXPECT_THROW(GetInfo(AnyLoginType(8)), Error);
}

}  // namespace Vaziza
