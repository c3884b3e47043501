/*
 * Checks the animator on a small controller built in code: a door whose first layer switches
 * between Closed and Open, and whose second layer turns a child node. The fixture's listeners
 * collect entered states and animation events while time passes, either in frames of 0.02 seconds
 * or through direct calls of Update. The tests then compare heights, angles and state hashes with
 * what the linear curves give at that time. One test replaces the layers to check root motion, and
 * another edits curves without any animator.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/CurveEditing.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

// A door that is closed, opens, and turns a sign round and round meanwhile.
class Doors : public testing::Test {
 protected:
  // Makes a clip of one straight curve from 0 to the given seconds. An empty path means the
  // animator's own node, "sign" the child of that name.
  static Ref<AnimationClip> Clip(std::string path, std::string property, float from, float to, float seconds,
                                 bool loops = false) {
    auto clip = DataAsset::Create<AnimationClip>();
    clip->curves.push_back({std::move(path), std::move(property), LinearCurve(0, from, seconds, to)});
    clip->isLooping = loops;
    return clip;
  }
  Doors() {
    auto controller = DataAsset::Create<AnimatorController>();
    controller->parameters = {{"open", 0}, {"ring", 0}};
    auto opening = Clip("", "localPosition.y", 0, 2, 1);
    // At 0.5 seconds the door is half way up, at a height of 1.
    opening->events.push_back(std::make_shared<AnimationEvent>(AnimationEvent{.time = 0.5f, .functionName = "creak"}));
    AnimatorState closed{.name = "Closed"}, open{.name = "Open", .tag = "moving", .clip = opening};
    // Closed has no clip and leaves at once when the trigger is set, as the transition has no
    // duration. Open has no condition: it leaves by itself after two lengths of its one-second
    // clip and blends back for half a second.
    closed.transitions = {{.to = "Open", .conditions = {{"open"}}, .duration = 0}};
    open.transitions = {{.to = "Closed", .exitTime = 2, .duration = 0.5f}};
    // The first layer has no name here; a test addresses it as "Base Layer".
    controller->layers = {
        {.states = {closed, open}},
        {.name = "Sign", .states = {{.name = "Turn", .clip = Clip("sign", "localEulerAngles.y", 0, 360, 2, true)}}}};
    node.AddChild("sign");
    animator.controller = controller;
    animator.Rebind();
    // Notices of the sign's layer are left out, or its Turn state would appear among the door's.
    animator.stateChanged
        .Add([this](auto& notice) {
          if (notice.event == Animator::StateEvent::Enter && notice.layer == 0)
            entered.push_back(notice.state.shortNameHash);
        })
        .Keep();
    animator.told.Add([this](auto& event) { told += event.functionName; }).Keep();
  }
  // Adding a half rounds to the nearest number of frames, where a cast alone could drop one: 0.4
  // seconds are 20 frames.
  void Pass(float seconds) { frames.Run(int(seconds * 50 + 0.5f), 0.02); }

  Frames frames;
  Scene scene{"Doors"};
  Node& node = scene.AddNode("door");
  Animator& animator = node.Add<Animator>();
  std::vector<int32_t> entered;
  std::string told;
  const int32_t open = Animator::StringToHash("open"), opened = Animator::StringToHash("Open"),
                closed = Animator::StringToHash("Closed");
};

}  // namespace

TEST_F(Doors, FollowTheirParameters) {
  Pass(0.5f);
  EXPECT_EQ(animator.CurrentState(0).shortNameHash, closed);
  EXPECT_EQ(node.LocalPosition().y, 0);
  animator.SetTrigger(open);
  // The door rises 2 in a second, so it is at 0.8 now, and the event at 0.5 is still ahead. The
  // next 0.2 seconds pass it.
  Pass(0.4f);
  EXPECT_EQ(animator.CurrentState(0).shortNameHash, opened);
  EXPECT_EQ(animator.CurrentState(0).tagHash, Animator::StringToHash("moving"));
  EXPECT_FALSE(animator.GetBool(open)) << "it has been followed";
  EXPECT_NEAR(node.LocalPosition().y, 0.8f, 0.1f);
  EXPECT_EQ(told, "");
  Pass(0.2f);
  EXPECT_EQ(told, "creak");
  // 1.6 seconds after the trigger the clip is over; it doesn't loop, so the door stays at 2.
  Pass(1);
  EXPECT_NEAR(node.LocalPosition().y, 2, 1e-4f);
  // About 2.25 seconds in, the transition that starts at 2 is half done, so the door is still well
  // above the ground.
  Pass(0.65f);
  EXPECT_TRUE(animator.IsInTransition(0));
  EXPECT_GT(node.LocalPosition().y, 0.2f);
  Pass(1);
  EXPECT_EQ(entered, (std::vector{opened, closed}));
  // Staying in Open for two lengths of the clip must not tell the event twice.
  EXPECT_EQ(told, "creak");
}

TEST_F(Doors, PlayWhatSomebodyAsksFor) {
  Pass(0.5f);
  // The sign turns 180 degrees a second. The tolerance of 8 covers about two frames of 3.6
  // degrees.
  EXPECT_NEAR(node.Find("sign")->LocalRotation().EulerAngles().y, 90, 8);
  // Half the weight halves the 90 degrees to the 45 expected below.
  animator.SetLayerWeight(1, 0.5f);
  animator.Play(Animator::StringToHash("Base Layer.Open"), -1, 0.5f);
  // Shows the new pose without letting time pass: half of the clip is a height of 1.
  animator.Update(0);
  EXPECT_NEAR(node.LocalPosition().y, 1, 1e-3f);
  EXPECT_NEAR(node.Find("sign")->LocalRotation().EulerAngles().y, 45, 4);
  animator.CrossFade(closed, 1);
  animator.Update(0.5f);
  EXPECT_EQ(animator.NextState(0).shortNameHash, closed);
  // A state that doesn't exist must be ignored quietly, and so must a layer that doesn't exist,
  // which answers with an empty state.
  animator.Play(Animator::StringToHash("Nothing"));
  EXPECT_FALSE(animator.HasState(0, Animator::StringToHash("Nothing")));
  EXPECT_EQ(animator.CurrentState(7).length, 0);
}

// A boat that goes two metres forward in each round, and turns right meanwhile.
TEST_F(Doors, GoOnFromWhereTheyAreIfTheirClipsCarryThem) {
  auto round = Clip("", "localPosition.z", 0, 2, 1, true);
  animator.controller->layers = {{.states = {{.name = "Go", .clip = round}}}};
  animator.Rebind();
  animator.applyRootMotion = true;
  node.SetLocalPosition({5, 0, 0});
  // Forward is now the world's x axis, so a quarter of a round moves the boat from 5 to 5.5 there.
  node.SetLocalRotation(Quaternion::Euler({0, 90, 0}));
  animator.Update(0.25f);
  EXPECT_NEAR(node.LocalPosition().x, 5.5f, 1e-3f);
  EXPECT_NEAR(animator.Delta().position.x, 0.5f, 1e-3f);
  // Three whole rounds add 6. Each time the clip jumps back from 2 to 0, and that jump must not
  // count as movement.
  animator.Update(3);
  EXPECT_NEAR(node.LocalPosition().x, 11.5f, 1e-3f) << "past the end of the clip, three times";
  // Takes back all the time that has passed, 0.25 + 3, and with it all the way.
  animator.Update(-3.25f);
  EXPECT_NEAR(node.LocalPosition().x, 5, 1e-3f);

  animator.applyRootMotion = false;
  animator.Update(0.5f);
  EXPECT_NEAR(node.LocalPosition().z, 1, 1e-3f) << "the clip says where it is";
  animator.Update(0.5f);
  animator.applyRootMotion = true;

  // Each round now turns by 90 degrees as well, so four rounds of 2 metres go along a square and
  // close it.
  round->curves.push_back({"", "localEulerAngles.y", LinearCurve(0, 0, 1, 90)});
  node.SetLocalPosition({});
  node.SetLocalRotation({});
  for (int i = 0; i < 4; ++i) animator.Update(1);
  EXPECT_NEAR(Length(node.LocalPosition()), 0, 1e-3f) << "once around";
  // 400 seconds in small steps: the rotation must keep its length, and the boat must stay on its
  // square, whose far corner is 2.83 away.
  for (int i = 0; i < 20'000; ++i) animator.Update(0.02f);
  EXPECT_NEAR(Length(node.LocalRotation() * Vector3{0, 0, 1}), 1, 1e-3f) << "after hours, too";
  EXPECT_LT(Length(node.LocalPosition()), 3);
  animator.Rebind();
  node.SetLocalPosition({});
  node.SetLocalRotation({});
  // This listener moves the node itself, so the animator must not add the same motion: one round
  // gives 2, not 4.
  const auto byHand = animator.stateChanged.Add([this](auto& notice) {
    if (notice.event == Animator::StateEvent::Move) animator.ApplyRootMotion();
  });
  animator.Update(1);
  EXPECT_NEAR(Length(node.LocalPosition()), 2, 1e-3f) << "not twice";
  // The listener still applies the motion. After the first round the boat faces along x, so this
  // one adds 2 there.
  animator.applyRootMotion = false;
  animator.Update(1);
  EXPECT_NEAR(node.LocalPosition().x, 2, 1e-3f);
}

TEST_F(Doors, ShowAgainWhatTheyHaveRecorded) {
  // There is nothing recorded yet to play.
  EXPECT_THROW(animator.StartPlayback(), Error);
  // Zero keeps everything, here about 50 updates; the 5 given further down keeps the last five,
  // which span four steps of 0.02, or 0.08 seconds.
  animator.StartRecording(0);
  animator.SetTrigger(open);
  Pass(1);
  animator.StopRecording();
  EXPECT_NEAR(animator.recorderStopTime, 1, 0.03f);
  const float end = node.LocalPosition().y;
  animator.StartPlayback();
  // Half a second into the recording the door was at 1, and it stays there however many frames
  // pass.
  animator.playbackTime = 0.5f;
  Pass(0.1f);
  EXPECT_NEAR(node.LocalPosition().y, 1, 0.1f);
  Pass(0.1f);
  EXPECT_NEAR(node.LocalPosition().y, 1, 0.1f) << "time stands still";
  animator.StopPlayback();
  // From 0.5 the door needs another half second to get to where the recording ended.
  Pass(0.5f);
  EXPECT_NEAR(node.LocalPosition().y, end, 0.1f) << "and goes on from there";
  animator.StartRecording(5);
  Pass(1);
  EXPECT_NEAR(animator.recorderStopTime - animator.recorderStartTime, 0.08f, 0.01f) << "the last five updates";
}

TEST(CurveEditing, KeepsKeysInOrder) {
  auto curve = LinearCurve(0, 0, 2, 2);
  EXPECT_NEAR(curve.Evaluate(0.5f), 0.5f, 1e-4f);
  // The result is the index of the new key, or -1 if there is already a key at that time, which
  // then keeps its value.
  EXPECT_EQ(AddKey(curve, 1, 5), 1);
  EXPECT_EQ(AddKey(curve, 1, 7), -1);
  EXPECT_NEAR(curve.Evaluate(1), 5, 1e-4f);
  RemoveKey(curve, 1);
  EXPECT_NEAR(curve.Evaluate(1), 1, 1e-4f);
  // Two keys are left, so 2 is no longer an index.
  EXPECT_THROW(RemoveKey(curve, 2), Error);
  EXPECT_EQ(LinearCurve(3, 1, 3, 1).keys.size(), 1u);
  // The curve eases like 3t² - 2t³, which is 0.156 at a quarter.
  EXPECT_NEAR(EaseInOutCurve(0, 0, 1, 1).Evaluate(0.25f), 0.156f, 0.01f);
}

TEST_F(Doors, LeaveWhatTheyEnter) {
  // Counts an entry as 1 and an exit as -1. Closed starts with 1 because the door was in it before
  // anybody listened, so a state that is left correctly ends at 0 and the current one at 1.
  std::map<int32_t, int> in{{closed, 1}};
  const auto listening = animator.stateChanged.Add([&](auto& notice) {
    if (notice.layer == 0) in[notice.state.shortNameHash] += (notice.event == Animator::StateEvent::Enter) -
                                                            (notice.event == Animator::StateEvent::Exit);
  });
  animator.CrossFade(opened, 1);
  Pass(0.2f);
  // Open has been entered by the fade but never became the current state; it still has to be left.
  animator.Play(closed, -1, 0);  // before it has got there
  EXPECT_EQ(in[opened], 0);
  EXPECT_EQ(in[closed], 1);
  animator.CrossFade(opened, 1);
  Pass(0.2f);
  animator.CrossFade(closed, 1);
  Pass(2);
  EXPECT_EQ(in[opened], 0);
  EXPECT_EQ(in[closed], 1);
}

}  // namespace Vaziza::Engine
