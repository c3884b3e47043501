/*
 * Lets several clients meet in one world and checks what they see of one another: ways, seats,
 * clothes, arrivals, lost connections and the data of scripts. Tests often compare the character a
 * user moves with the copy that another client shows of it, so both sides have to be waited for.
 * Time passes through Frame, and Until repeats Frame until a condition holds or its patience ends.
 * Accounts and packed worlds are prepared before the visit that needs them, unless the change
 * itself is what is tested.
 */
#include <random>
#include <thread>

#include "world3d/ChatService.h"
#include "world3d/SmallWorld.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/Character.h"

// Being weak, this symbol has a null address when no sanitizer runtime is linked in, so its
// address has to be tested before it is called.
extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

namespace Vaziza {

namespace {

// Several people in one world, each with a client of their own.
class Together : public SmallWorld {
 protected:
  // 60 frames a second, with a moment for what is on its way.
  void Frame() {
    constexpr int often = 300;  // here time flies, and clients leave servers that are silent
    // The temporary thread is joined at the end of this statement, so Frame waits until ShowLife
    // has returned. The world is thus called from another thread, but not while this one runs its
    // frames.
    if (++_frames % often == 0) std::jthread([this] { worlds->Find("small")->ShowLife(); });
    frames.Run();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  // Gives up only when both 30 seconds and 3000 further frames have passed, so a slow machine
  // still gets its frames and a fast one its time. The condition is asked once more after the
  // loop: it must stay true once it was, and bear being called repeatedly.
  void Until(std::string_view what, const std::function<bool()>& isSo) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    const int last = _frames + 3'000;  // where the machine has no time for us
    while (!isSo() && (std::chrono::steady_clock::now() < end || _frames < last)) Frame();
    if (!isSo()) throw Error(fmt::format("This never came: {}", what));
  }
  // Looks the chair up in the visitor's own scene, so the same chair is a different Anchor for
  // each client. The active scene must be there already, as nothing here checks for null.
  static Anchor* ChairOf(Visit& visit) { return visit.client.World().Active()->Root().Find("Chair")->Get<Anchor>(); }

 private:
  int _frames = 0;
};

}  // namespace

TEST_F(Together, PeopleSeeEachOtherMove) {
  service.AddAccount("ada", "ada").outfit = {{"trousers-skinny"}};
  Visit ada(*this, "ada"), ben(*this, "ben");
  // Takes null as well, so it can be asked while the character has yet to appear. Until a skeleton
  // is there, the outfit isn't shown.
  auto isDressed = [](const Character* character) { return character && character->Rig().Skeleton(); };
  Until("both", [&] { return isDressed(ada.Me()) && isDressed(ben.FindCharacter(ada.client.SessionId())); });
  auto* mine = ada.Me();
  auto* seen = ben.FindCharacter(ada.client.SessionId());

  bool hasArrived = false, hasWalked = false;
  float longest = 0;
  auto last = seen->Position();
  mine->SetIdle();
  ASSERT_TRUE(mine->MoveTo({-5, 0, 2}, Character::AllAreas, [&](Character*, bool) { hasArrived = true; }));
  Until("the end of the way", [&] {
    // The exchange stores the present place and gives back the one of the last poll, so this
    // measures one step. The longest is kept: a copy that jumps to its goal instead of walking
    // would show up here.
    longest = std::max(longest, Length(seen->Position() - std::exchange(last, seen->Position())));
    hasWalked = hasWalked || seen->IsMoving();
    // Ada's own arrival isn't enough, because her copy follows later: it must have come to rest as
    // well, within 2 centimetres of her.
    return hasArrived && seen->IsIdle() && Length(seen->Position() - mine->Position()) < 0.02f;
  });
  EXPECT_TRUE(hasWalked);
  EXPECT_LT(longest, 0.2f) << "metres in a frame";

  ASSERT_TRUE(mine->MoveToAnchor(ChairOf(ada)));
  Until("a seat", [&] { return ChairOf(ben)->Occupant() == seen && seen->IsIdle(); });
  // Cleo comes when the sitting down is over, so she can know of it only from what newcomers are
  // told about the present state.
  Visit cleo(*this, "cleo");
  Until("somebody in the chair for who comes later", [&] {
    const auto* sitting = cleo.FindCharacter(ada.client.SessionId());
    return isDressed(sitting) && ChairOf(cleo)->Occupant() == sitting;
  });

  ASSERT_TRUE(mine->MoveTo({0, 0, 0}));
  Until("a free chair", [&] { return !ChairOf(ben)->IsOccupied() && !ChairOf(cleo)->IsOccupied(); });
  ASSERT_TRUE(mine->Teleport({30, 0, 30}));
  Until("another place", [&] { return Length(seen->Position() - Vector3{30, 0, 30}) < 0.02f; });
  mine->PlayAnimation("sit-idle", 1, true);
  Until("an emote", [&] { return seen->State() == CharacterState::Emote; });

  // It is still true from the first walk, and would end the wait below at once.
  hasArrived = false;  // whoever wears nothing isn't seen, and walks all the same
  EXPECT_FALSE(isDressed(ben.Me()));
  ASSERT_TRUE(ben.Me()->MoveTo({-2, 0, 0}, Character::AllAreas, [&](Character*, bool) { hasArrived = true; }));
  Until("the other's way", [&] { return hasArrived; });
}

TEST_F(Together, WhoChangesClothesIsSeenInThem) {
  auto& account = service.AddAccount("ada", "ada");
  Visit ada(*this, "ada"), ben(*this, "ben");
  Until("both", [&] { return ada.Me() && ben.FindCharacter(ada.client.SessionId()); });
  // The outfit is changed before ShowLook passes the account on, and both happen within one
  // exclusive call. The visits are already running, so the new clothes must reach clients that
  // have shown the old look.
  service.Exclusively([&] {
    account.outfit = {{"trousers-skinny"}};
    worlds->Find("small")->ShowLook(account);
  });
  const auto* seen = ben.FindCharacter(ada.client.SessionId());
  // Neither had a skeleton without an outfit, so its coming proves the change, for the wearer and
  // for the onlooker alike.
  Until("new trousers", [&] { return ada.Me()->Rig().Skeleton() && seen->Rig().Skeleton(); });
}

TEST_F(Together, PeopleComeInAtTheDoorSideBySide) {
  Visit ada(*this, "ada"), ben(*this, "ben");
  Until("both", [&] { return ada.Me() && ben.Me(); });
  const Vector3 door{1, 0, -2}, a = ada.Me()->Position(), b = ben.Me()->Position();
  // Either of them may have got the door itself, so the nearer one counts. The other must stand
  // between half a metre and a metre away.
  EXPECT_LT(std::min(Length(a - door), Length(b - door)), 0.01f);
  EXPECT_GT(Length(a - b), 0.5f);
  EXPECT_LT(Length(a - b), 1);
}

// A hand is where it is seen: whoever turns round has their right one on the other side of the picture.
TEST_F(Together, ScriptsKnowThePartsOfABody) {
  service.AddAccount("ada", "ada").outfit = {{"trousers-skinny"}};
  Visit ada(*this, "ada");
  Until("a body", [&] { return ada.Me() && ada.Me()->IsOutfitLoaded(); });
  auto& me = *ada.Me();
  constexpr std::pair<const char*, float> parts[] = {  // and how high they are
      {"Head", 1.4f},  {"Glasses", 1.4f}, {"Mouth", 1.3f},  {"CoreBody", 1.1f}, {"L_Elbow", 1},
      {"R_Elbow", 1}, {"L_Hip", 0.8f},   {"R_Knee", 0.4f}, {"L_Ankle", 0.1f}};
  for (auto& [part, height] : parts) {
    // Each part gets an object of its own, whose height above the character's position is
    // compared. For the head, anything from 1.15 to 1.65 metres will do.
    auto& thing = ada.client.World().Active()->Root().AddChild("Thing");
    me.AttachToBone(&thing, part);
    EXPECT_NEAR(thing.Position().y - me.Position().y, height, 0.25f) << part;
  }
  auto& light = ada.client.World().Active()->Root().AddChild("Light");
  me.AttachToBone(&light, "R_Wrist");
  // The right wrist is on the smaller x when she looks towards (1, 0, -1), and on the larger one
  // when she looks the opposite way. A few frames pass after each turn, so that the attached light
  // can follow.
  for (auto [ahead, isLeft] : {std::pair(Vector3{1, 0, -1}, true), std::pair(Vector3{-1, 0, 1}, false)}) {
    me.Rig().Look(ahead);
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(light.Position().x < me.Position().x, isLeft);
  }
}

// Whatever a slow line has kept back comes at once: nobody runs behind for long.
TEST_F(Together, NobodyIsLostAfterAGap) {
  Visit ada(*this, "ada"), ben(*this, "ben");
  Until("both", [&] { return ada.Me() && ben.FindCharacter(ada.client.SessionId()); });
  auto* seen = ben.FindCharacter(ada.client.SessionId());
  // A hundred reports a tenth of a second and a metre apart, from time 1000.1 to 1010, come
  // without a frame in between. That is a run of 10 metres a second, received in one moment.
  for (int i = 1; i <= 100; ++i) {
    seen->Imitate({.time = 1000 + i * 0.1, .place = {float(i), 0, 0}, .state = CharacterState::Running});
  }
  seen->Imitate({.time = 1010.1, .place = {100, 0, 0}, .state = CharacterState::Idle});
  // No frame has run yet, so the copy must have skipped most of the way while taking the reports
  // in. The frames below then bring it to exactly the last place.
  EXPECT_GT(seen->Position().x, 75);
  for (int i = 0; i < 120; ++i) Frame();
  EXPECT_EQ(seen->Position(), (Vector3{100, 0, 0}));
}

// Scripts hear of everybody who is there, also in a place where the user has been before.
TEST_F(Together, WhoComesBackMeetsTheOthersAgain) {
  Visit ada(*this, "ada"), ben(*this, "ben");
  Until("both", [&] { return ada.Me() && ada.FindCharacter(ben.client.SessionId()); });
  std::set<uint32_t> met;
  // Added when both are already there, so only meetings from now on count. The set takes an id
  // once, however often it is told.
  const auto meeting = ada.client.PlayerJoinedScene.Add([&](auto&, Player& player) { met.insert(player.Id()); });
  // The command is given again in each frame until the chat accepts it, and once more by the last
  // check in Until. Repeating it does no harm to what is counted below.
  Until("a channel", [&] { return ada.client.World().Part<ChatService>().HandleSendChat("!scene yard", nullptr); });
  Until("both again", [&] { return met.size() == 2 && ada.client.PlayersIn(*ada.client.World().Active()).size() == 2; });
}

TEST_F(Together, WhoHasLostTheConnectionIsGoneForTheOthers) {
  Visit ada(*this, "ada");
  Until("somebody", [&] { return ada.Me(); });
  // Ada's visit still exists and she has not called Leave, so the cut line alone must take her out
  // of the world. Ben then finds just himself among the players.
  relay->HangUp();
  Visit ben(*this, "ben");
  Until("nobody else", [&] { return ben.Me() && ben.client.Players().size() == 1; });
}

// Data that several scripts have is one thing in all scenes, and ready for whoever comes first: a script that is asked
// for before its turn, or other data. What leads back to itself ends somewhere.
TEST_F(Together, ScriptsShareTheirData) {
  const auto source = folder.path / "small";
  create_directories(source / "scripts");
  // Lamp and Shade point to each other. Lamp's sum is its own 5 and Shade's worth of 2, which
  // makes 7. First is listed before Last, so its Buyer requires Shop before Shop's turn has come.
  WriteFile(source / "scripts.json", R"({
    "scripts": {
      "Price": {"type": "ScriptableObject", "properties": {"gold": ["number", 1], "next": ["ScriptableObject"]}},
      "Shop": {"type": "Module", "properties": {"lamp": ["ScriptableObject"]}},
      "Buyer": {}},
    "assets": {
      "Lamp": {"script": "Price", "values": {"gold": 5, "next": "Shade"}},
      "Shade": {"script": "Price", "values": {"gold": 2, "next": "Lamp"}}},
    "global": {"First": [{"script": "Buyer"}], "Last": [{"script": "Shop", "values": {"lamp": "Lamp"}}]},
    "yard": {"Litter": [{"script": "Shop", "values": {"lamp": "Lamp"}}, {"script": "Buyer"}]}})");
  // The fallback to 0 lets a script finish when the other one, in the middle of the circle, has no
  // worth yet.
  WriteFile(source / "scripts/Price.lua", "local gold, next = ...\nworth, sum = gold, gold + (next and next.worth or 0)");
  WriteFile(source / "scripts/Shop.lua", "local lamp = ...\nthing = lamp");
  WriteFile(source / "scripts/Buyer.lua", R"(
    local lamp = require("Shop").thing
    print(lamp.sum, lamp.sold or 0)
    lamp.sold = (lamp.sold or 0) + 1
    function Destroy() print(require("Shop").thing.sold) end)");
  Content::PackWorld(source, folder.path / "served/packed-worlds/small");
  // Declared before the visit, because the print callback writes to it for as long as the visit
  // lives.
  std::string said;
  auto ada = std::make_unique<Visit>(*this, "ada");
  ada->client.World().VM()->OnPrint = [&](auto& line) {
    if (line.type == Lua::LogType::Info) said += line.text + "\n";
    return true;
  };
  Until("somebody", [&] { return ada->Me(); });
  ada = nullptr;
  // The global Buyer prints 7 and 0 and sets sold to 1. The one in the yard then prints 7 and 1,
  // which it can do only if both have the same Lamp. A third line would come from Destroy.
  EXPECT_EQ(said, "7\t0\n7\t1\n") << "and nobody hears of the world's end";
}

// Whatever ends a visit, and whenever: nothing of it stays.
TEST_F(Together, NothingStaysWhoeverLeavesWhenever) {
  // Without the sanitizer both readings are 0 and the limit at the end holds by itself. The checks
  // within the loop don't depend on it.
  auto tracked = [] { return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0; };
  // A fixed seed gives the same order of events in each run, so a failing round can be repeated.
  std::minstd_rand chance(40);
  constexpr int most = 1000, warm = 100;
  size_t before = 0;
  for (int i = 0; i < most; ++i) {
    // The first hundred rounds fill whatever is kept for good, and would otherwise count as
    // growth.
    if (i == warm) before = tracked();
    auto visit = std::make_unique<Visit>(*this, "ada");
    std::unique_ptr<Visit> second;
    // Between 0 and 23 frames pass, without waiting for anything, so visits end at very different
    // stages of loading. In about one frame of fifty the line is cut, and as rarely a second visit
    // of the same user begins.
    for (unsigned frame = 0, last = chance() % 24; frame < last; ++frame) {
      frames.clock.Advance(0.05);
      frames.Run();
      if (chance() % 50 == 0) relay->HangUp();
      if (chance() % 50 == 0 && !second) second = std::make_unique<Visit>(*this, "ada");
    }
    if (chance() % 2) visit->client.Leave();
    const auto loading = visit->loading;
    // Held apart from the visit, because it is asked for its elements after the visit is gone.
    const auto panel = visit->panel;
    if (second) second = nullptr;
    visit = nullptr;
    frames.Run();
    ASSERT_EQ(GameClient::Count(), 0u) << i;
    ASSERT_TRUE(panel->VisualTree()->Children().empty()) << i;
  }
  // The 900 rounds after the warm-up may add 8 MiB together, about 9 KB a round. Anything larger
  // that stays behind each time goes over it.
  EXPECT_LT(tracked(), before + (8 << 20));
}

// Whoever makes a world sees at the next visit what has changed.
TEST_F(Together, AWorldThatIsPackedAgainIsTheNewOne) {
  const auto before = worlds->ManifestOf("small");
  // Asking twice without packing must give the same manifest, or the difference below would prove
  // nothing.
  EXPECT_EQ(worlds->ManifestOf("small"), before);
  WriteFile(folder.path / "small/yard/Litter.lua", "GameObject.new('New')");
  Content::PackWorld(folder.path / "small", folder.path / "served/packed-worlds/small");
  EXPECT_NE(worlds->ManifestOf("small"), before);
  Visit ada(*this, "ada");
  Until("what is new", [&] {
    auto* yard = ada.client.World().Active();
    return yard && yard->Root().Find("New");
  });
}

}  // namespace Vaziza
