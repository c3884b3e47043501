/*
 * Checks that names are shown without the tags written in them, and that badges and amounts set
 * the label's text and classes.
 */
#include "support/Views.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

TEST(UserLabels, NamesBringNoTags) {
  Views views;
  auto label = UILabel::PreLocalized("");
  SetNameWithBadgeText(*label, "<size=99>An</size>n", UserNameBadge::Staff);
  // Set on the same label again, so the class of the first badge has to go.
  SetNameWithBadgeText(*label, "<size=99>An</size>n", UserNameBadge::Bot);
  EXPECT_TRUE(label->PrelocalizedText().contains("Ann"));
  EXPECT_FALSE(label->PrelocalizedText().contains("size"));
  EXPECT_TRUE(label->ClassListContains("UserNameBadge-Bot"));
  EXPECT_FALSE(label->ClassListContains("UserNameBadge-Staff"));
  SetAmount(*label, 1234567);
  EXPECT_EQ(label->PrelocalizedText(), "x1,234,567");
  // An amount above zero must not look empty.
  EXPECT_FALSE(label->ClassListContains("amount-label--empty"));
}

}  // namespace Vaziza::UI
