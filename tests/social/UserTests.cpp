/*
 * Checks how User objects are shared by id, brought up to date from server records and announced
 * through signals. Records are written as real buffers with Wire, so they take the way through
 * User::Get and Update that a server's data takes. The fixture gathers the announced changes, and
 * a test takes them out between its steps.
 */
#include "avatar/Outfit.h"
#include "social/UserProfile.h"
#include "support/AsyncFrames.h"
#include "support/Wire.h"

namespace Vaziza {

namespace {

struct Users : testing::Test {
  // Users are found through a static registry, so without this one test would meet the users of
  // another.
  ~Users() override { User::ForgetAll(); }

  struct Record {
    std::string id = "ann", name = "Ann";
    int32_t lastActiveIn = 0;
    bool hidesStatus = false;
  };
  static auto Write(const Record& record) {
    return Wire([&](WireBuilder& out) {
      // FlatBuffers wants strings written before the table that refers to them is opened.
      auto id = out.Text(record.id), name = out.Text(record.name);
      fbs::user::UserBuilder table(out);
      table.add_id(id);
      table.add_username(name);
      table.add_last_active_in(record.lastActiveIn);
      table.add_hide_online_status(record.hidesStatus);
      return table.Finish();
    });
  }
  // Empties the set as it is read, so a check sees just the changes since the last one.
  UserProperty TakeChanges() { return std::exchange(changes, UserProperty()); }

  AsyncFrames frames;
  UserProperty changes{};
  int speakingChanges = 0;
  // Declared after the values that the listeners write to, so the connections go first.
  Connection updates = Signal::AddListener<Signals::UserUpdated>([this](auto& update) { changes |= update.Properties; });
  Connection speaking = Signal::AddListener<Signals::UserSpeakingChanged>([this](auto&) { ++speakingChanges; });
};

}  // namespace

TEST_F(Users, AreSharedWhileSomebodyHoldsThem) {
  auto ann = User::Get(*Write({}));
  EXPECT_EQ(TakeChanges(), UserProperty());  // nobody has seen them yet
  EXPECT_EQ(User::Get(*Write({.name = "Anna"})), ann);
  EXPECT_EQ(TakeChanges(), UserProperty::Name);
  // A name passed along with an id does not replace the one already known: the next line still
  // finds Anna.
  EXPECT_EQ(User::Get("ann", "another name"), ann);
  EXPECT_EQ(User::FindByName("Anna"), ann);

  auto copy = ann->CopyWithUpdatedOutfit(nullptr, nullptr);
  EXPECT_EQ(copy->Name, "Anna");
  copy = nullptr;  // takes nobody else with it
  EXPECT_EQ(User::Find("ann"), ann);
  ann = nullptr;
  EXPECT_FALSE(User::Find("ann"));
  EXPECT_TRUE(User::All().empty());
}

TEST_F(Users, AreNobodyWithoutAnId) {
  const auto record = Wire([](WireBuilder& out) { return fbs::user::CreateUser(out); });
  EXPECT_FALSE(User::Get(&*record));  // the owner of a room, say
  // As a pointer, a user without an id counts as nobody; as a reference it has to be somebody, so
  // this throws.
  EXPECT_THROW(User::Get(*record), WireError);
}

TEST_F(Users, KeepWhatARecordLeavesOut) {
  const auto ann = User::Get("ann", "Ann", std::make_shared<const Outfit>(std::vector{ClothingEntity{"hat"}}));
  const auto onlyId = [](auto create) { return Wire([&](WireBuilder& out) { return create(out, out.Text("ann")); }); };
  ann->Update(*onlyId([](auto& out, auto id) { return fbs::user::CreateUser(out, id); }));
  User::Get(*onlyId([](auto& out, auto id) { return fbs::avatar::CreateAvatar(out, id); }));
  EXPECT_EQ(ann->Name, "Ann");
  EXPECT_EQ(ann->Outfit->Clothing().size(), 1u);
}

TEST_F(Users, LastOneToLetGoMayBeAWorker) {
  auto ann = User::Get(*Write({}));
  // The worker's copy and the one out here are let go in no fixed order, so either thread may drop
  // the last.
  auto work = Async::RunInThread([ann]() mutable -> Task<> {
    ann = nullptr;
    co_return;
  });
  ann = nullptr;
  EXPECT_TRUE(frames.RunUntil([&] { return work->IsCompleted(); }));
  work = nullptr;
  frames.Run(2);
  EXPECT_TRUE(User::All().empty());
}

TEST_F(Users, MayHideThatTheyAreThere) {
  auto ann = User::Get(*Write({.hidesStatus = true}));
  EXPECT_TRUE(ann->HideOnlineStatus);
  EXPECT_FALSE(ann->IsActive());
  ann->Update(*Write({.lastActiveIn = -10}));
  EXPECT_EQ(TakeChanges(), UserProperty::HideStatus | UserProperty::LastActive);
  EXPECT_TRUE(ann->IsActive());
  // Further back than the -10 already known, so no change is announced.
  ann->Update(*Write({.lastActiveIn = -50}));
  ann->Update(*Write({.hidesStatus = true}));
  EXPECT_EQ(TakeChanges(), UserProperty());
  frames.clock.Advance(170);
  EXPECT_FALSE(ann->IsActive());
}

TEST_F(Users, SpeakUntilTheyAreSilentForAWhile) {
  auto ann = User::Get(*Write({}));
  ann->SetSpeaking(true);
  frames.Run(5, 0.1);
  ann->SetSpeaking(true);
  // 1.3 seconds after the first call but 0.8 after the second, which has started the wait anew.
  // Five more frames make it 1.3 since the second, and that is long enough to count as silence.
  frames.Run(8, 0.1);
  EXPECT_TRUE(ann->IsSpeaking());
  EXPECT_EQ(speakingChanges, 1);
  frames.Run(5, 0.1);
  EXPECT_FALSE(ann->IsSpeaking());
  EXPECT_EQ(speakingChanges, 2);
  ann->SetSpeaking(true);
  ann = nullptr;  // nobody is told of them any more
  frames.Run(20, 0.1);
  EXPECT_EQ(speakingChanges, 3);
}

TEST_F(Users, OnlyTheLocalOneIsChangedByHand) {
  auto ann = User::Get(*Write({}));
  EXPECT_THROW(ann->UpdateCrewRank(fbs::crew::CrewRank::Member), Error);
  User::SetLocal(ann);
  ann->UpdateCrewRank(fbs::crew::CrewRank::Member);
  EXPECT_EQ(TakeChanges(), UserProperty::CrewRank);
  User::ForgetAll();
  EXPECT_FALSE(User::Local());
  // Still held here, yet forgotten: the same id now gives a new object.
  EXPECT_NE(User::Get(*Write({})), ann);
}

}  // namespace Vaziza
