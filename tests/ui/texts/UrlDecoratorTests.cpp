/*
 * Tests how links in a text turn into names and which of them can be tapped. Decorating gives a
 * text at once and a task for the text with the names, and the fixture's lookup answers that task
 * as the test has set it. Each lookup is noted, which shows when a remembered answer was used. The
 * decorators are registered for all callers, so the fixture adds them for each test and removes
 * them afterwards.
 */
#include "ui/texts/UrlDecorator.h"

#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

namespace {

using Option = EntityUrlDecorationOption;
using Mode = UrlDecorationMode;

constexpr std::string_view Room = "https://vaziza.example/room?id=plaza",
                           Item = "https://vaziza.example/item?id=hat&type=1",
                           Block = "https://vaziza.example/block-user?user-id=1&message=%3Cb%3Estop%3C/b%3E";

struct UrlDecoratorTest : testing::Test {
  UrlDecoratorTest() {
    // The general decorator comes last, behind those for particular kinds of links.
    std::vector<std::unique_ptr<UrlUnitDecorator>> decorators;
    decorators.push_back(EntityUrlDecorator::Items([this](auto key) { return Find(key); }));
    decorators.push_back(EntityUrlDecorator::Rooms([this](auto key) { return Find(key); }));
    decorators.push_back(std::make_unique<BlockUserUrlDecorator>());
    decorators.push_back(std::make_unique<GenericUrlDecorator>());
    UrlDecorator::AddDecorators(std::move(decorators));
  }
  ~UrlDecoratorTest() override { UrlDecorator::RemoveDecorators(); }

  Task<std::optional<LinkedEntity>> Find(EntityUrlDecorator::Key key) {
    asked += key.Id + key.Other + " ";
    // The name is copied before the yield, so a test that changes it later does not alter a lookup
    // under way. "cancelled" ends as a cancellation, an empty name as an error, and a hat has its
    // own name and colour.
    auto now = name;
    co_await Async::Yield();
    if (now == "cancelled") throw AsyncCancelException();
    if (now.empty()) throw Error("nobody knows");
    co_return key.Id == "hat" ? LinkedEntity{"Hat", Color{1, 0, 0}} : LinkedEntity{now};
  }
  // Runs frames until the task has ended, which also keeps the captured locals alive as long as it
  // needs them. A cancelled task never assigns the text, so the result is "".
  std::string Final(const UrlDecorationResult& result) {
    std::string text;
    auto running = Async::Run([&]() -> Task<> { text = co_await result.AsyncValue(); });
    frames.RunUntil([&] { return running->IsCompleted(); });
    return text;
  }

  AsyncFrames frames;
  std::string name = "Plaza", asked;
};

}  // namespace

TEST_F(UrlDecoratorTest, NamesTakeThePlaceOfLinks) {
  auto text = fmt::format("see {}, {} and www.vaziza.example.", Room, Item);
  auto result = UrlDecorator::Decorate(text, {Option::All});
  // Until the names are known the text stands as it was written.
  EXPECT_EQ(result.SyncValue, text);
  EXPECT_TRUE(result.IsTappable);
  // The room gets the default link colour, while the hat brings its own: red as 1, 0, 0 becomes
  // FF0000FF. The comma and the full stop behind the links are not taken into them.
  EXPECT_EQ(Final(result),
            fmt::format("see <link=\"{}\"><color=#8561FF><b>Plaza</b></color></link>, "
                        "<link=\"{}\"><color=#FF0000FF><b>Hat</b></color></link> and www.vaziza.example.",
                        Room, Item));

  result = UrlDecorator::Decorate(text, {Option::Text});
  EXPECT_FALSE(result.IsTappable);
  EXPECT_EQ(Final(result), "see Plaza, Hat and www.vaziza.example.");
  // The second decoration found both names remembered, so each was looked up once.
  EXPECT_EQ(asked, "plaza hat ");
}

TEST_F(UrlDecoratorTest, FailuresAreRememberedUntilTheSessionEnds) {
  auto result = UrlDecorator::Decorate(Room, {Option::Text});
  name = "cancelled";
  // A cancellation is not remembered, so the next call asks again; that one fails, and the failure
  // is. The third call therefore asks nobody, though the name is there by now. The end of the
  // session clears this, which makes three lookups in all.
  EXPECT_EQ(Final(result), "");
  name = "";
  EXPECT_EQ(Final(result), Room);
  name = "Plaza";
  EXPECT_EQ(Final(result), Room);
  Signal::Dispatch(Signals::SessionEnd());
  EXPECT_EQ(Final(result), "Plaza");
  EXPECT_EQ(asked, "plaza plaza plaza ");
}

TEST_F(UrlDecoratorTest, NobodyBringsTagsOfTheirOwn) {
  name = "a</b><link=\"https://elsewhere.example\">free gold</link>";
  auto link = fmt::format("{}\"><size=99>", Room);
  // The tags within the name are dropped and its words kept. The quote and bracket behind the
  // address are written as %22%3E, since they would otherwise close the link tag early.
  EXPECT_EQ(Final(UrlDecorator::Decorate(link, {Option::All})),
            fmt::format("<link=\"{}%22%3E\"><color=#8561FF><b>afree gold</b></color></link><size=99>", Room));
  // The message in the address decodes to "<b>stop</b>" and is shown without its tags.
  EXPECT_EQ(UrlDecorator::Decorate(Block, {.Origin = UrlDecorationOrigin::Admin}).SyncValue,
            fmt::format("<color=#9374FD><link={}>stop</link></color>", Block));
}

TEST_F(UrlDecoratorTest, OtherLinksAreTappableWhereTheyMayBe) {
  auto isTappable = [](std::string_view url, Mode mode) {
    return UrlDecorator::Decorate(url, {.UrlMode = mode}).IsTappable;
  };
  EXPECT_FALSE(isTappable(Room, Mode::None));
  EXPECT_TRUE(isTappable(Room, Mode::InternalUrls));
  EXPECT_TRUE(isTappable("https://help.vaziza.example/a", Mode::InternalUrls));
  EXPECT_FALSE(isTappable(Block, Mode::InternalUrls));
  // Hosts that only resemble the own one: a longer name with the same ending, the own name as a
  // mere beginning, one behind a backslash, and one before an @, where it is a user name and not
  // the host.
  for (auto* foreign : {"https://notvaziza.example/a", "https://vaziza.example.elsewhere.example",
                        "https://elsewhere.example\\.vaziza.example/", "https://vaziza.example@elsewhere.example/",
                        "www.elsewhere.example"}) {
    EXPECT_FALSE(isTappable(foreign, Mode::InternalUrls)) << foreign;
    EXPECT_TRUE(isTappable(foreign, Mode::ExternalUrls)) << foreign;
  }
}

TEST_F(UrlDecoratorTest, ALinkIsAskedForOnceHoweverOftenItStandsThere) {
  const auto result = UrlDecorator::Decorate(fmt::format("{0} {0} {0}", Room), {Option::Text});
  EXPECT_EQ(Final(result), "Plaza Plaza Plaza");
  // Equal links within one text share a single lookup.
  EXPECT_EQ(asked, "plaza ");
}

}  // namespace Vaziza
