#include "net/SessionFixture.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;
using Lines = std::vector<std::string>;

TEST_F(SessionFixture, SignsInAndIsAnswered) {
  Settings::FirstUserLogin.Set(true);
  AskForToken("early");  // before there is a session
  SignIn();
  ASSERT_TRUE(Until("early answered"));
  EXPECT_EQ(Heard(), (Lines{"first begin", "early answered"}));
  EXPECT_EQ(session->State(), SessionState::Connected);
  EXPECT_FALSE(Settings::FirstUserLogin.Get());
  EXPECT_EQ(Settings::DeviceId.Get(), "loopback-device");
}

}  // namespace Vaziza
