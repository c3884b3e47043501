/*
 * Leads avatars about a furnished 2D room with messages like those of the server, then checks
 * where they stand, whether they sit and what they play. The fixture opens a room with a sofa and
 * puts one avatar in it; its helpers write flatbuffers and dispatch them as signals, as if they
 * had just arrived. What the local user asks for goes the other way, through the room controller
 * to a session module that agrees, waits or refuses. Messages only set things going, so tests run
 * frames before they look. Helpers take positions in the space of the room, while nodes report
 * world positions, hence the many ToWorld and ToLocal.
 */
#include <random>

#include "avatar/CharacterAnimation.h"
#include "content/IAssetManager.h"
#include "content/NativeZipArchive.h"
#include "core/Async.h"
#include "engine/models/Model.h"
#include "engine/scene/SceneFile.h"
#include "items/IDescriptors.h"
#include "net/ISession.h"
#include "net/NetworkExceptions.h"
#include "support/Wire.h"
#include "world2d/Anchor2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/RoomFixture.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

namespace {

namespace room = fbs::networking::socket::room;

// Lets everybody go where they like, or nobody anywhere.
struct Doorman final : ModuleOf<Doorman, ISession> {
  bool IsConnected() const override { return true; }
  Task<> SendAsync(ClientRequest) override { co_return; }
  Task<Received<void>> RequestAsync(ClientRequest request, ExpectedAnswer answer) override {
    if (delay > 0) co_await Async::Delay(delay);
    // Thrown only after the delay, so an avatar may have set off by the time it hears no. A
    // refused request leaves what was asked before untouched.
    if (refuses) throw ServerErrorException(answer.RequestType, "Not there");
    asked = std::move(request.Payload);
    co_return Wire([](WireBuilder& out) { return room::iso::CreateFloorHitResponse(out); });
  }
  // Serialized payload of the last request that was not refused, for tests to read back what the
  // controller wanted.
  std::string asked;
  bool refuses = false;
  int delay = 0;  // milliseconds
};
MODULE_CLASS(Doorman)

// Somebody in a room with a sofa, whom the server leads about.
class People : public RoomFixture {
 protected:
  // Order matters here. The base class has loaded its modules already, and Furnish returns only
  // when the room has its furniture, so navigation is built around the sofa. The avatar comes
  // last, into a room that is marked as loaded.
  People() {
    Await([this] { return _characters->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
    place = &Furnish({sofa});
    place->BuildNavigation();
    place->StartVisit(std::make_unique<RoomController2D>(*place));
    place->MarkLoaded();
    ann = &Come(Id, {0.5f, 0, 0.5f});
  }
  // The room goes before the modules its avatars were made with; those of the base class are
  // unloaded after this.
  ~People() override {
    place->Dispose();
    Await([this] { return _characters->UnloadModulesAsync(); });
  }

  // Builds the record a server would send and makes the avatar from it. The place is given in the
  // space of the room. Everybody is called ann, so only the id tells them apart.
  Avatar2D& Come(std::string_view who, Vector3 where, bool isLocal = false) {
    const auto record = Wire([&](WireBuilder& out) {
      // Strings and the position have to be finished before the AvatarBuilder starts, since
      // flatbuffers cannot nest one object inside another that is still being written.
      const auto id = out.Text(who), name = out.Text("ann");
      const auto at = place->ClientToServer(where, out);
      fbs::avatar::AvatarBuilder avatar(out);
      avatar.add_user_id(id);
      avatar.add_username(name);
      avatar.add_position_type(fbs::avatar::AnyAvatarPosition::geometry_Vec3);
      avatar.add_position(at.Union());
      return avatar.Finish();
    });
    return Avatar2D::Instantiate(*place, *record, isLocal);
  }

  // The type of the table that the writer returns decides which kind of ServerMessage is
  // dispatched, and so who hears it. This hides the Tell of RoomFixture, which is why tests that
  // change furniture call that one by its full name.
  template <class F>
  void Tell(F write) {
    const auto message = Wire(write);
    using Table = std::remove_const_t<typename decltype(message)::element_type>;
    Signal::Dispatch(ServerMessage<Table>{"", message});
  }
  // Only tells the room where somebody should go; frames have to run before they get there.
  void Walk(Vector3 to, std::string_view who = Id) {
    Tell([&](WireBuilder& out) {
      const auto id = out.Text(who);
      return room::iso::CreateFloorHitEvent(out, id, place->ClientToServer(to, out));
    });
  }
  // The seat is an index into the anchors of the sofa, and it is always the sofa. Other pieces
  // need a message of their own.
  void Sit(int seat, std::string_view who = Id) {
    Tell([&](WireBuilder& out) {
      const auto id = out.Text(who), piece = out.Text(sofa.id.ToString());
      return room::iso::CreateAnchorHitEvent(out, id, piece, uint8_t(seat));
    });
  }
  void Dance(const char* how) {
    Tell([&](WireBuilder& out) {
      const auto id = out.Text(Id);
      return room::CreateIdleAnimationChangedEvent(out, id, out.Text(how));
    });
  }

  static constexpr const char* Id = "0123456789abcdef01234567";
  const Placed sofa{"sofa", Vector3{1, 0, 3}};
  Room2D* place = nullptr;
  Avatar2D* ann = nullptr;

 private:
  const std::unique_ptr<ModuleLoader> _characters =
      ModuleLoader::FromClasses(std::array<std::string, 2>{"CharacterManager", "Doorman"});
};

}  // namespace

TEST_F(People, WhoWalksArrivesBeforeTheyDance) {
  // Waits until an animation plays at all, as the names of animations are compared below.
  ASSERT_TRUE(frames.RunUntil([&] { return !ann->Rig().AnimationName().empty(); }, 10'000));
  Vector3 there{4.5f, 0, 0.5f};
  for (const int pause : {30, 0}) {  // what was missed while a connection was lost comes at once
    for (const char* how : {"dance-disco", "idle", "an emote"}) {
      Walk(there);
      frames.Run(pause);
      // Without a frame in between nobody has taken a step yet, so the dance or emote meets a walk
      // that has not begun.
      EXPECT_EQ(ann->IsMoving(), pause > 0);
      if (how != std::string_view("an emote")) Dance(how);
      else Tell([](WireBuilder& out) {
        const auto id = out.Text(Id), here = out.Text("room"), emote = out.Text("reaction-wave");
        return room::CreateAvatarEmoteEvent(out, id, here, id, emote, emote);
      });
      // Only the emote has to be seen; for the other two this is true from the start.
      bool hasWaved = how != std::string_view("an emote");
      for (int i = 0; i < 600; ++i) {
        // Looks after each frame, because the wave may be long over when the 600 frames are.
        frames.Run(1);
        hasWaved |= ann->Rig().AnimationName() == "reaction-wave";
      }
      EXPECT_TRUE(hasWaved) << "after " << pause;
      EXPECT_LT(Length(ann->Owner().Position() - place->Owner().ToWorld(there)), 0.3f) << how << " after " << pause;
      // Swaps the two ends of the way, 5 - 4.5 = 0.5 and 5 - 0.5 = 4.5, so that each round needs a
      // real walk.
      there.x = 5 - there.x;
    }
  }
}

TEST_F(People, HaveAsManyPixelsAsAreSeenOfThem) {
  place->SetRenderSize(390, 844);
  // The larger zoom shows people smaller, so they need fewer pixels. Asking for 10 again at the
  // end proves that quality also goes down, not only up.
  auto qualityAt = [&](float zoom) {
    place->AvatarCamera->Center(ann->WorldBounds().center, zoom, 0);
    frames.Run(60);
    return ann->Rig().Quality();
  };
  EXPECT_EQ(qualityAt(10), ImageQuality::Minimal);
  EXPECT_EQ(qualityAt(4), ImageQuality::Low);
  EXPECT_EQ(qualityAt(10), ImageQuality::Minimal);
}

// However much is said at once, and however slowly the client runs: all who are there see them in the same place.
TEST_F(People, EndWhereTheyWereSentLast) {
  // A fixed seed, and an engine whose numbers the standard prescribes, so that a round that fails
  // does so again with the same story.
  std::mt19937 random(7);
  auto pick = [&](int count) { return int(random() % unsigned(count)); };
  for (int round = 0; round < 40; ++round) {
    std::string story;
    // Stays empty when a round has nothing but dances; then there is no place to check.
    std::optional<Vector3> end;
    for (int step = 0; step < 6; ++step) {
      // One in four sits, one in four dances and the other two walk.
      const int wish = pick(4);
      if (wish == 0) {
        const int seat = pick(2);
        story += fmt::format("sit {} ", seat);
        Sit(seat);
        end = ann->CalcAnchorPosition(*TryGetAnchor(place->Entities(), sofa.id, seat));
      } else if (wish == 1) {
        story += "dance ";
        Dance(pick(2) ? "dance-disco" : "idle");
      } else {
        // Middles of tiles, x from 0.5 to 4.5 and z 0.5 or 1.5, which keeps clear of the sofa that
        // begins at z = 3.
        end = Vector3{float(pick(5)) + 0.5f, 0, float(pick(2)) + 0.5f};
        story += fmt::format("walk {} {} ", end->x, end->z);
        Walk(*end);
        // The story tells the place in the space of the room, the comparison below needs it in the
        // world.
        end = place->Owner().ToWorld(*end);
      }
      // A third of the messages are followed at once by the next one, the others by up to 59
      // frames.
      const int pause = pick(3) ? pick(60) : 0;
      story += fmt::format("({}) ", pause);
      frames.Run(pause);
    }
    frames.Run(700);
    const auto at = ann->Owner().Position();
    if (end) EXPECT_LT(Length(at - *end), 0.3f) << story << fmt::format("stands at {} {} {}", at.x, at.y, at.z);
  }
}

// The server tells the room where the user goes while they are still getting up.
TEST_F(People, DoWhatTheyGotUpFor) {
  constexpr const char* me = "76543210fedcba9876543210";
  auto& self = Come(me, {3.5f, 0, 0.5f}, true);
  auto& controller = dynamic_cast<RoomController2D&>(*place->Controller());
  Sit(1, me);
  frames.Run(600);
  ASSERT_TRUE(self.Anchor());

  bool hasArrived = false;
  // The callback has to wait for the arrival, not for the answer to the request.
  ASSERT_TRUE(controller.Visit(*ann, [&] { hasArrived = true; }));
  frames.Run(1);
  ASSERT_FALSE(controller.IsAsking());
  // The request is wrapped twice: the message carries a payload, which is a buffer of its own with
  // the content. Its first location is sent back as the server's order to walk.
  const auto message = ReadBuffer<fbs::networking::socket::ClientMessage>(Doorman::Instance()->asked);
  const auto content = ReadBuffer<room::iso::ClientContent>(message->payload());
  const auto* step = content->content_as_FloorHitRequest()->locations()->Get(0);
  Walk(place->ServerToClient(step), me);
  frames.Run(600);
  EXPECT_TRUE(hasArrived);

  Doorman::Instance()->refuses = true;
  ASSERT_TRUE(controller.Visit(*place->Entities().TryGet<Furniture>(sofa.id), [] {}));
  frames.Run(1);
  // Taking the refusal also clears it, so the second call finds none.
  EXPECT_TRUE(controller.TakeRefusal());
  EXPECT_FALSE(controller.TakeRefusal());
}

TEST_F(People, ComeBackFromWhereTheyMayNotGo) {
  constexpr const char* me = "76543210fedcba9876543210";
  auto& self = Come(me, {3.5f, 0, 0.5f}, true);
  auto& controller = dynamic_cast<RoomController2D&>(*place->Controller());
  frames.Run(30);
  const Vector3 before = self.Owner().Position();
  Doorman::Instance()->refuses = true;
  // Has to be longer than the 30 frames below take, so that they are seen walking before the
  // refusal arrives.
  Doorman::Instance()->delay = 800;
  ASSERT_TRUE(controller.Visit(*ann, [] { ADD_FAILURE() << "they were never there"; }));
  frames.Run(30);
  EXPECT_GT(Length(self.Owner().Position() - before), 0.2f);
  frames.Run(600);
  EXPECT_LT(Length(self.Owner().Position() - before), 0.1f);

  // The session still refuses. Whoever asked from a seat has to be on that same seat afterwards,
  // hence the comparison of pointers.
  Sit(1, me);
  frames.Run(600);
  const auto* seat = self.Anchor();
  ASSERT_TRUE(seat);
  ASSERT_TRUE(controller.Visit(*ann, [] {}));
  frames.Run(600);
  EXPECT_EQ(self.Anchor(), seat);
}

TEST_F(People, UseTheSameThingSideBySide) {
  auto& self = Come("76543210fedcba9876543210", {4.5f, 0, 0.5f}, true);
  auto& controller = dynamic_cast<RoomController2D&>(*place->Controller());
  auto& thing = *place->Entities().TryGet<Furniture>(sofa.id);
  // Visits the sofa and returns the spot that was chosen, which is known after one frame, long
  // before anybody gets there.
  const auto goThere = [&] {
    EXPECT_TRUE(controller.Visit(thing, [] {}));
    frames.Run(1);
    return self.Destination();
  };
  frames.Run(30);
  const Vector3 spot = goThere();
  // Sends the other avatar to the spot that was chosen first, so the second visit has to find one
  // next to it: about a tile away or more, but still at the sofa.
  Walk(place->Owner().ToLocal(spot));
  frames.Run(600);
  const float apart = Length(goThere() - spot);
  EXPECT_GT(apart, 0.9f);
  EXPECT_LT(apart, 3);
}

TEST_F(People, AreGreetedOnceWhenTheyComeNear) {
  auto& self = Come("76543210fedcba9876543210", {4.5f, 0, 4.5f}, true);
  auto& somebody = Avatar2D::Instantiate(*place, {Outfit::Default()}, place->Owner().ToWorld(Vector3{0.5f, 0, 0.5f}), ImageQuality::Low);
  auto usual = std::make_unique<Selector>();
  usual->Add(GreetUser()).Add(std::make_unique<Animate>("idle", Animate::Options{.loop = true}));
  somebody.SetUsualBehaviour(std::move(usual));
  ASSERT_TRUE(frames.RunUntil([&] { return somebody.Rig().Skeleton() != nullptr; }));
  std::vector<Ref<const CharacterAnimation>> loaded;  // frames go by faster than emotes come
  for (const char* name : {"reaction-wave", "reaction-wink"}) {
    loaded.push_back(Await([&] { return CharacterAnimation::LoadAsync(somebody.Rig().Skeleton(), name); }));
  }
  int greetings = 0;
  std::string last;
  // Counts the moments when a reaction begins, not the frames it lasts. The last name is kept
  // between calls, so a reaction that goes on into the next call is not counted twice.
  auto watch = [&](int count) {
    for (int i = 0; i < count; ++i) {
      frames.Run(1);
      const auto now = somebody.Rig().AnimationName();
      greetings += now != last && now.starts_with("reaction-");
      last = now;
    }
  };
  watch(200);
  EXPECT_EQ(greetings, 0);
  // One at the end means that some visit was greeted and none was greeted twice. Not each of the
  // twelve needs a greeting.
  int most = 0;
  for (int visit = 0; visit < 12; ++visit) {
    const int before = greetings;
    // One unit away from somebody; the corner they return to is more than five away.
    self.Agent().Warp(place->Owner().ToWorld(Vector3{1.5f, 0, 0.5f}));
    watch(500);
    most = std::max(most, greetings - before);
    self.Agent().Warp(place->Owner().ToWorld(Vector3{4.5f, 0, 4.5f}));
    watch(20);
  }
  EXPECT_EQ(most, 1);
}

TEST_F(People, FindNoSignWhereTheyWereSent) {
  const Engine::SceneFile signs(R"({"nodes": [{"name": "Sign", "position": [3.5, 0, 0.5],
      "components": [{"type": "BoxCollider"}, {"type": "MoveIndicator", "root": "Sign/Arrow"}], "children": [{"name": "Arrow"}]}]})");
  signs.AddTo(place->Owner(), {});
  auto isShown = [&] { return place->Owner().Find("Sign/Arrow")->IsActive(); };
  auto& self = Come("76543210fedcba9876543210", {0.5f, 0, 1.5f}, true);
  frames.Run(30);
  // This sends ann, who is not the local user. The sign stays although she stands on it, and goes
  // only when the user is there.
  Walk({3.5f, 0, 0.5f});
  frames.Run(600);
  EXPECT_TRUE(isShown());
  self.Agent().Warp(place->Owner().ToWorld(Vector3{3.5f, 0, 0.5f}));
  frames.Run(5);
  EXPECT_FALSE(isShown());
}

TEST_F(People, FindThemselvesBesideWhatIsPutWhereTheyAre) {
  constexpr const char *walks = "111111111111111111111111", *comes = "222222222222222222222222";
  const Vector3 spot{2.5f, 0, 1.5f};
  auto &stays = Come("333333333333333333333333", spot), &guest = Come(walks, {4.5f, 0, 4.5f});
  frames.Run(30);
  Walk(spot, walks);
  frames.Run(30);
  ASSERT_TRUE(guest.IsMoving());
  Change(*place, {{"bed", Vector3{1, 0, 0}}});
  const auto whereIs = [&](const Avatar2D& avatar) { return place->Owner().ToLocal(avatar.Owner().Position()); };
  // The bed takes x from 1 to 3 and z up to 3, so the spot at (2.5, 1.5) is in the middle of it.
  const auto isBeside = [&](const Avatar2D& avatar) {
    const auto at = whereIs(avatar);
    return at.x < 1 || at.x > 3 || at.z > 3;
  };
  EXPECT_TRUE(isBeside(stays));
  EXPECT_LT(Length(whereIs(stays) - spot), 1.5f);
  EXPECT_LT(Length(whereIs(*ann) - Vector3{0.5f, 0, 0.5f}), 0.1f) << "there is nothing";
  frames.Run(600);
  // One was walking to the spot when the bed came, the other is put there only now. Both have to
  // end where the one who was pushed aside stands, or people would be seen in different places.
  for (auto* each : {&guest, &Come(comes, spot)}) EXPECT_LT(Length(whereIs(*each) - whereIs(stays)), 0.1f);
}

// No piece of the art has fewer places on some sides, so that one is made here.
TEST_F(People, StandUpWhenTheirPlaceIsNoLongerThere) {
  const Placed bench{"bench", Vector3{1, 0, 0}};
  // A copy, so that the descriptor of the real bench keeps all its places.
  auto descriptor = std::make_shared<FurnitureDescriptor>(*content.ReadFurniture("log-bench"));
  descriptor->Id = "bench";
  for (auto& state : descriptor->RenderStates) {
    if (state.State->Direction == IsoDirection::BackLeft) state.Anchors.pop_back();
  }
  Module::Get<IDescriptors>().Remember(descriptor);
  const auto archive = NativeZipArchive((content.build / "content/legacy/furni/log-bench.zip").string());
  // The art is that of the log bench, but stored under the new name, so the room finds it there
  // when the piece is put up.
  const auto asset = Await([&] {
    return Module::Get<IAssetManager>().LoadAssetAsync<FurnitureAsset>("bench", [&]() -> Task<std::unique_ptr<Asset>> {
      co_return std::make_unique<FurnitureAsset>(descriptor, *archive.ReadAllText("*.plist"));
    });
  });
  Change(*place, {bench});
  auto& other = Come("111111111111111111111111", {0.5f, 0, 0.5f});
  Avatar2D* both[]{ann, &other};
  // Ann gets seat 0 and the other seat 1. From the back left the last place is missing, so after
  // the turn only ann may go on sitting.
  for (int seat : {0, 1}) both[seat]->SetAnchor(TryGetAnchor(place->Entities(), bench.id, seat));
  frames.Run(30);
  auto turned = bench;
  turned.turn = IsoDirection::BackLeft;
  Change(*place, {turned});
  frames.Run(30);
  EXPECT_TRUE(ann->IsSitting());
  EXPECT_FALSE(other.IsAnchored());
  const auto at = place->Owner().ToLocal(other.Owner().Position());
  EXPECT_NEAR(at.y, 0, 0.1f);
  // Not inside the bench, which covers x from 1 to 3 and z from 0 to 1.
  EXPECT_TRUE(at.x < 1 || at.x > 3 || at.z > 1) << at.x << ' ' << at.z;
  Walk({0.5f, 0, 4.5f}, "111111111111111111111111");
  frames.Run(600);
  EXPECT_LT(Length(place->Owner().ToLocal(other.Owner().Position()) - Vector3{0.5f, 0, 4.5f}), 0.1f);
}

TEST_F(People, WalkAwayFromSeatsThatAreBeingTaken) {
  ASSERT_TRUE(frames.RunUntil([&] { return !ann->Rig().AnimationName().empty(); }, 10'000));
  for (int pause = 0; pause < 6; ++pause) {  // servers tell where to go while the seat still goes
    Placed stool{"pouf", Vector3{1, 0, 1}};
    Change(*place, {stool});
    ann->SetAnchor(TryGetAnchor(place->Entities(), stool.id, 0));
    frames.Run(30);
    // A piece without a position is one that is taken out of the room.
    stool.at.reset();
    // Unlike Change this does not wait, so the walk comes while the stool is still going, 0 to 5
    // frames later.
    place->UpdateRoom(RoomFixture::Tell(*place, {stool}));
    frames.Run(pause);
    // Changes between z = 0.5 and 1.5, so that no round begins where it should end.
    const Vector3 there{3.5f, 0, 0.5f + float(pause % 2)};
    Walk(there);
    frames.Run(400);
    EXPECT_LT(Length(place->Owner().ToLocal(ann->Owner().Position()) - there), 0.1f) << pause;
    EXPECT_TRUE(ann->Rig().AnimationName().starts_with("idle")) << ann->Rig().AnimationName();
  }
}

TEST_F(People, SitOnWhatHasJustBeenPutUp) {
  const Placed stool{"pouf", Vector3{3, 0, 1}};
  const auto sit = [&](const char* who) {
    Tell([&](WireBuilder& out) {
      const auto id = out.Text(who), piece = out.Text(stool.id.ToString());
      return room::iso::CreateAnchorHitEvent(out, id, piece, 0);
    });
  };
  constexpr const char* walks = "111111111111111111111111";
  auto& other = Come(walks, {0.5f, 0, 1.5f});
  frames.Run(30);
  place->UpdateRoom(RoomFixture::Tell(*place, {stool}));
  // Shows that both are told to sit on something that is not there yet, which is the case to be
  // tested.
  ASSERT_FALSE(Find(*place, stool));
  sit(walks);
  Walk({4.5f, 0, 0.5f}, walks);  // they have changed their mind
  sit(Id);
  EXPECT_TRUE(frames.RunUntil([&] { return ann->IsSitting(); }, 10'000));
  EXPECT_FALSE(other.IsSitting());
}

TEST_F(People, LeaveTheirSeatsAlsoWhereThereIsNoWay) {
  std::vector<Placed> around;  // the corner
  // Three stools around the tile at the origin, the diagonal one included, where ann stands. No
  // path leads in or out, so neither the sofa nor the way back can be reached on foot.
  for (const Vector3 at : {Vector3{1, 0, 0}, Vector3{1, 0, 1}, Vector3{0, 0, 1}}) around.push_back({"pouf", at});
  Change(*place, around);
  Sit(1);
  frames.Run(30);
  ASSERT_TRUE(ann->IsAnchored());
  const Vector3 corner{0.5f, 0, 0.5f};
  Walk(corner);
  frames.Run(600);
  EXPECT_FALSE(ann->IsAnchored());
  EXPECT_LT(Length(place->Owner().ToLocal(ann->Owner().Position()) - corner), 0.1f);
}

}  // namespace Vaziza::VirtualWorld
