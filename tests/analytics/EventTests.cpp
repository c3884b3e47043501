/*
 * Checks that an event built from a plain struct carries the right attribution name and writes its
 * properties as JSON in a fixed order.
 */
#include "analytics/AccountEvents.h"
#include "analytics/CrewEvents.h"
#include "analytics/RegistrationEvents.h"
#include "analytics/ShopEvents.h"

namespace Vaziza::Analytics {
namespace {

TEST(AnalyticsEvents, TellWhatIsKnownInTheirOrder) {
  // A zero or an empty crew_id is written all the same, while last_step, given as {}, leaves no
  // key at all. The list in surroundings comes out as a single crew_id.
  const std::tuple<AnalyticsEvent, std::string, std::string> cases[] = {
      {RegistrationLoggedIn{.success = true, .method = LoginMethod::PhoneNumber}, "Registration_LoggedIn",
       R"({"success":true,"method":"PhoneNumber"})"},
      {RequestedJoin{.crew_id = "", .member_count = 0}, "JoinedCrew", R"({"crew_id":"","member_count":0})"},
      {VerifiedPhoneNumber{.source = "a", .last_step = {}, .is_completed = false}, "Social_VerifiedPhoneNumber",
       R"({"source":"a","is_completed":false})"},
      {SoldGoldBar{.goldbar_ids = {"a", "b"}, .amounts = {100, 250}, .receivedGold = 350, .surroundings = {"c"}},
       "Shop_SoldGoldBar", R"({"goldbar_ids":["a","b"],"amounts":[100,250],"receivedGold":350,"crew_id":"c"})"},
  };
  for (auto& [event, attributionName, properties] : cases) {
    EXPECT_EQ(event.AttributionName, attributionName);
    EXPECT_EQ(WriteJson(event.Properties), properties);
  }
}

}  // namespace
}  // namespace Vaziza::Analytics
