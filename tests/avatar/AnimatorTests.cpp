/*
 * Plays movements on a CharacterAnimator and checks how poses blend, what is reported and what
 * survives a change of side. The fixture loads one outfit for both sides. Play loads a clip and
 * starts it, then Pass moves time on frame by frame and writes events into heard, where the tests'
 * completion callbacks write too. The tests compare heard as text, or bone places taken with
 * PlaceOf.
 */
#include <random>

#include "avatar/AvatarFixture.h"
#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAnimator.h"
#include "avatar/CharacterAsset.h"
#include "avatar/CharacterSkeleton.h"
#include "core/HashBuilder.h"

namespace Vaziza {

namespace {

class Animators : public AvatarFixture {
 protected:
  Animators() {
    const CharacterOutfit outfit{Outfit::FromIds(std::vector<std::string>{"hat-crown"}, false)};
    auto load = [&](CharacterSide side) {
      return Await([&] { return CharacterAsset::LoadAsync(outfit, side, ImageQuality::Minimal); });
    };
    animator.SetAssets(load(CharacterSide::Front), load(CharacterSide::Back), CharacterSide::Front);
  }

  // False when the animator does not take the clip, as for one that the side in view lacks.
  bool Play(const std::string& name, PlayOptions options = {}) {
    const auto skeleton = animator.Asset().Skeletons()[0];
    return animator.Play(Await([&] { return CharacterAnimation::LoadAsync(skeleton, name); }), std::move(options));
  }
  // Writes down what is heard, in order.
  void Pass(float seconds, float step = 1 / 60.0f) {
    // Rounded, so that 1 / 60 gives one frame and 0.1 gives six despite the error of floats.
    for (long frames = std::lround(seconds / step); frames > 0; --frames) {
      auto notices = animator.Advance(step);
      for (auto& event : notices.Events) heard += event + " ";
      // Completions are called after the events of the same frame are written, which fixes their
      // order in heard.
      for (auto& completed : notices.Completed) completed();
      animator.UpdatePose(step, skin);
    }
  }
  Vector2 PlaceOf(std::string_view bone) const {
    const auto& asset = animator.Asset();
    return animator.BoneMatrix(asset.FindBone(asset.Skeletons()[0]->ToRuntimeId(HashBuilder::Hash32(bone)))).origin;
  }

  CharacterAnimator animator;
  std::array<Transform2D, CharacterSkeleton::MaxBoneCount> skin;
  std::string heard;
};

}  // namespace

TEST_F(Animators, MovementsPassIntoOneAnother) {
  const std::string names[] = {"idle", "walk", "dance-wild", "run", "reaction-wave", "sit", "jump", "laugh"};
  const std::string_view bones[] = {"hand_near", "hand_far", "foot_near", "foot_far", "head"};
  // The default seed makes each run play the same sequence.
  std::minstd_rand random;
  Play("idle", {.loop = true});
  Pass(0.1f);
  float farthest = 0;
  for (int i = 0; i < 60; ++i) {
    Play(names[random() % std::size(names)], {.loop = random() % 2 == 0});
    for (unsigned frames = random() % 30; frames > 0; --frames) {  // some are left before they are wholly there
      std::array<Vector2, std::size(bones)> before;
      for (size_t j = 0; j < std::size(bones); ++j) before[j] = PlaceOf(bones[j]);
      Pass(1 / 60.0f);
      for (size_t j = 0; j < std::size(bones); ++j) {
        farthest = std::max(farthest, Length(PlaceOf(bones[j]) - before[j]));
      }
    }
  }
  EXPECT_LT(farthest, 0.35f);  // units in a frame: a sixth of a person's height
  // Keeps the test from passing because nothing moved.
  EXPECT_GT(farthest, 0.05f);
}

TEST_F(Animators, TellWhatHappens) {
  auto note = [this](std::string text) { return [this, text] { heard += text + " "; }; };
  Play("jump-OUT", {.onCompleted = note("down")});
  Pass(2);
  EXPECT_EQ(heard, "landing down ");  // it stays as it ended

  heard.clear();
  Play("walk", {.loop = true, .onCompleted = note("never")});
  // Two rounds of 28 frames at 30 per second, with two footsteps in each; the extra 0.05 keeps the
  // last one from being lost to rounding.
  Pass(28 / 30.0f * 2 + 0.05f);
  EXPECT_EQ(heard, "footstep footstep footstep footstep ");

  heard.clear();
  Play("walk-vertical", {.loop = true, .normalizedTime = 0.5f});  // what lies before that does not happen
  Pass(0.4f);
  EXPECT_EQ(heard, "footstep ");

  heard.clear();
  Play("bow", {.onCompleted = note("stopped")});
  animator.Stop(0, CharacterLayer::Default);
  Pass(0.1f);
  EXPECT_EQ(heard, "stopped ");

  heard.clear();
  Play("walk", {.loop = true});
  Pass(28 / 30.0f, 28 / 30.0f);  // a frame that takes as long as the movement leaves nothing out
  EXPECT_EQ(heard, "footstep footstep ");
}

TEST_F(Animators, KeepTheMomentWhenTheyTurnRound) {
  Play("walk", {.loop = true});
  Pass(0.3f);
  const auto clip = animator.Current()->Clip;
  const float part = animator.Current()->Time / clip->Duration(CharacterSide::Front);
  animator.SetSide(CharacterSide::Back);
  // The two sides may differ in length, so the moment is kept as a part of the whole, not in
  // seconds.
  EXPECT_NEAR(animator.Current()->Time / clip->Duration(CharacterSide::Back), part, 1e-3f);
  EXPECT_FALSE(Play("bow"));  // only seen from the front
  EXPECT_EQ(animator.Current()->Clip, clip);
}

TEST_F(Animators, TalkWhileTheyWalk) {
  Play("walk", {.loop = true});
  Pass(0.5f);
  const auto foot = PlaceOf("foot_near"), head = PlaceOf("head");
  Play("talking", {.loop = true, .layer = CharacterLayer::Talking});
  // One full round brings the walk back to the same pose, so a shift of the foot would come from
  // talking.
  Pass(28 / 30.0f);  // the same step
  EXPECT_LT(Length(PlaceOf("foot_near") - foot), 0.02f);
  animator.Stop(0, CharacterLayer::Talking);
  // After another round the walk alone puts the head where it was; a difference would be left over
  // from talking.
  Pass(28 / 30.0f);
  EXPECT_LT(Length(PlaceOf("head") - head), 0.02f);
  EXPECT_EQ(animator.Current(CharacterLayer::Talking), nullptr);
}

}  // namespace Vaziza
