/*
 * Checks texts and small rules: label tags, casing, what a report refers to, moderation reasons,
 * icon names and when the store prompt may appear. Nearly everything is fixed input compared with
 * an exact result. The tests for calls and for the store prompt replace shared state, the local
 * user and the current clock, with objects of their own, and reset it to null before those objects
 * are gone.
 */
#include "device/AppIcon.h"
#include "l10n/ContentLanguage.h"
#include "social/ModerateReason.h"
#include "social/ReportSubject.h"
#include "ui/Settings.h"
#include "ui/StoreReview.h"
#include "engine/device/Plugins.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "social/inbox/VoiceCall.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

TEST(StringExtensions, TagsAreWhatLabelsUnderstand) {
  // Alpha 0.5 is written as hex 80, which is 127.5 of 255 rounded up to 128. Full alpha is set
  // again behind the text, while the line height stays open.
  for (auto& [made, expected] : {std::pair<std::string, std::string>
           {Colored("a", {1, 0, 0}), "<color=#FF0000FF>a</color>"},
           {WithAlpha("a", 0.5f), "<alpha=#80>a<alpha=#FF>"},
           {Link("a"), "<link=a>a</link>"},
           {Link("a", "b"), "<link=b>a</link>"},
           {WithLineHeight("a", 12), "<line-height=12px>a"},
           {WithGradient("a", TextGradient::MythicalGradient), R"(<gradient="MythicalGradient">a</gradient>)"},
           {WithBadge("ada", UserNameBadge::None), "ada"},
           {WithBadge("ada", UserNameBadge::Owner, true),
            R"(ada<space=3px><sprite="UserNameBadge-Owner" name="badge">)"},
           {WithVerboseBadge("ada", UserNameBadge::DEZuro), "ada UserNameBadge-DEZuro"}}) {
    EXPECT_EQ(made, expected);
  }
}

TEST(StringExtensions, TextsAsPeopleWrite) {
  EXPECT_EQ(ToTitleCase("the lord of the rings"), "The Lord Of the Rings");
  EXPECT_EQ(ToTitleCase("andrew orders"), "Andrew orders");
  // A word all in capitals is kept, but the mixed éCOLE has its tail lowered. The apostrophe
  // starts no new word.
  EXPECT_EQ(EachWordCapitalized("USA don't éCOLE"), "USA Don't École");
  EXPECT_EQ(WithCollapsedWhitespace("a \n\u00A0b\tc"), "a b c");
  EXPECT_EQ(OnlyAlphaNumeric("a-é_9 Z!"), "a9Z");
  // The flag consists of two code points but counts as one element, so with the letter there are
  // 2.
  EXPECT_EQ(TextElementsLength("🇩🇪a"), 2);
}

TEST(ContentLanguage, SpeaksForItself) {
  EXPECT_EQ(ContentLanguage("de").DisplayName, "Deutsch");
  EXPECT_EQ(ContentLanguage("en"), ContentLanguage("en"));
}

TEST(ReportSubject, NamesWhatIsReported) {
  using Type = IReportSubject::ReportedContentType;
  using R = ReportReason;
  using S = ReportSubject;
  const auto users = R::UserReportReasons(), contents = R::DefaultContentReportReasons();
  struct Case {
    Ref<ReportSubject> subject;
    Type type;
    std::string id;
    R::List reasons;
  };
  // Content inside something else gets an ID of the form container:item, hence "r:m" although the
  // message is passed before "r". An empty third argument for a world adds no colon.
  for (auto& [subject, type, id, reasons] :
       {Case{S::CreateUserSubject("u1"), Type::Profile, "u1", users},
        Case{S::CreateCommentSubject("u1", "p9", "c3"), Type::Comment, "p9:c3", contents},
        Case{S::CreateWorldSubject("u1", "w1", "", true), Type::World, "w1", contents},
        Case{S::CreateWorldVoiceSubject("u1", "w1", "r2"), Type::WorldVoice, "w1:r2", contents},
        Case{S::CreateTipJarMessageSubject("u1", "m", "r"), Type::TipJarMessage, "r:m", contents},
        Case{S::CreateConversationSubject("u1", "c"), Type::Message, "c", R::ConversationContentReportReasons()}}) {
    EXPECT_EQ(subject->ContentType(), type);
    EXPECT_EQ(subject->ContentID(), id);
    EXPECT_EQ(subject->UserID(), "u1");
    // Compares addresses, not contents: the subject must hand out the same shared list, and a copy
    // with equal reasons would fail.
    EXPECT_EQ(subject->PossibleReasons().data(), reasons.data());
    EXPECT_EQ(subject->PossibleReasons().size(), reasons.size());
    EXPECT_EQ(subject->ShowsInstructions(), type == Type::Profile);
  }
  EXPECT_EQ(S::CreateVWMessageSubject("u", "rude", "r")->Chats(), std::vector<std::string>{"rude"});
  EXPECT_EQ(R::ConversationContentReportReasons().back()->Offense, "minor_safety");
  EXPECT_FALSE(R::InappropriateVwChat.AllowSubmission);
}

TEST(ReportSubject, OfACallIsSomebodyElse) {
  flatbuffers::FlatBufferBuilder builder;
  auto person = [&](const char* name) {
    // The string has to exist before the UserBuilder opens its table, just as the vector of people
    // is finished before the record is begun.
    const auto id = builder.CreateString(name);
    fbs::user::UserBuilder user(builder);
    user.add_id(id);
    return user.Finish();
  };
  const auto people = builder.CreateVector(std::vector{person("me"), person("you")});
  fbs::inbox::VoiceCallBuilder record(builder);
  record.add_participants(people);
  builder.Finish(record.Finish());
  Inbox::VoiceCall call(*flatbuffers::GetRoot<fbs::inbox::VoiceCall>(builder.GetBufferPointer()));
  // With "me" as the local user, the report must pick the other participant; once that one is
  // removed, nobody is left to report.
  User::SetLocal(call.Participants[0]);
  EXPECT_EQ(ReportSubject::FromVoiceCall(call)->UserID(), "you");
  call.Participants.pop_back();
  EXPECT_FALSE(ReportSubject::FromVoiceCall(call)->UserID());
  User::SetLocal(nullptr);
}

TEST(ModerateReason, ListsAll) {
  auto reasons = ModerateReason::AllModerationReasons();
  // Stops the test when the count differs, so that the indexes 7 and 10 below are within the list.
  ASSERT_EQ(reasons.size(), 11u);
  EXPECT_EQ(reasons[7].Subtitle, reasons[7].Title);
  EXPECT_EQ(reasons[10].Offense, LocalizedString::None);
}

TEST(AppIcon, HasAPictureAndAName) {
  EXPECT_EQ(AppIconExtensions::ToIconAssetName(AppIcon::Stylized7), "app_icon_stylized_07");
  // A value without a name yields the bare prefix instead of failing.
  EXPECT_EQ(AppIconExtensions::ToIconAssetName(AppIcon(99)), "app_icon_");
  EXPECT_EQ(AppIconExtensions::AnalyticsName(AppIcon::InvertedUbe), "InvertedUbe");
  EXPECT_EQ(AppIconExtensions::ToIconAssetName(AppIcon::Old), "app_icon_old");
}

TEST(StoreReview, AsksOnceADayUntilThereIsAnAnswer) {
  struct Store final : Engine::AppRatingPlugin {
    bool HasStore() override { return true; }
  };
  Engine::Plugins plugins;
  ManualClock clock;
  Clock::SetCurrent(&clock);
  {
    // The inner block ends the settings before their folder, and both before the clock is reset.
    TemporaryFolder folder;
    SettingsStore settings(folder.path);
    EXPECT_FALSE(StoreReview::CanShowPrompt()) << "there is no store";
    plugins.appRating = std::make_unique<Store>();
    EXPECT_TRUE(StoreReview::CanShowPrompt());
    Settings::LastStoreReviewPromptTime.Set(clock.UtcNow());
    // Half a second short of a day, 86400 seconds, the prompt is still held back; the next 0.5
    // reaches the limit exactly, which is enough.
    clock.Advance(86399.5);
    EXPECT_FALSE(StoreReview::CanShowPrompt());
    clock.Advance(0.5);
    EXPECT_TRUE(StoreReview::CanShowPrompt());
    // A rating outweighs the elapsed time: the day is over, yet the prompt stays away.
    Settings::RatedTheApp.Set(true);
    EXPECT_FALSE(StoreReview::CanShowPrompt());
  }
  Clock::SetCurrent(nullptr);
}

}  // namespace Vaziza
