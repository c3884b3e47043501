/*
 * Checks that a link's name is escaped into a single path segment, and that links which can't lead
 * to a person give no command.
 */
#include "commands/Account.h"
#include "social/SocialLink.h"

namespace Vaziza {

TEST(SocialLinks, LeadToOnePersonOnly) {
  EXPECT_EQ((SocialLink{"ann", SocialLinkType::TikTok}).RouteCommand()->Path, "@ann");
  EXPECT_EQ((SocialLink{"../login?next=/", SocialLinkType::Instagram}).RouteCommand()->Path, "..%2Flogin%3Fnext%3D%2F");
  // Dots alone need no escaping, so ".." has to be refused outright.
  for (auto& link : std::vector<SocialLink>{
           {"..", SocialLinkType::Instagram}, {"", SocialLinkType::Twitter}, {"ann#1", SocialLinkType::Discord},
           {"ann", SocialLinkType(5)}}) {
    EXPECT_FALSE(link.RouteCommand()) << link.Value;
  }
  EXPECT_EQ((SocialLink{.Type = SocialLinkType(5)}).TinyIconClass(), "");
}

}  // namespace Vaziza
