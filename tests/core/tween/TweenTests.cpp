/*
 * Plays tweens on plain objects, scene nodes, materials and UI styles, and compares the values
 * after a known number of seconds. The fixture's frames move time on, and unless a test says
 * otherwise a tween lasts one second. Callbacks made by Note append to log, which shows the order
 * of starts and stops. Tween is a handle: IsValid turns false once its tween has ended, also when
 * the tween failed or was never played.
 */
#include "core/tween/TweenScene.h"
#include "core/tween/TweenSpeed.h"
#include "core/tween/TweenStyle.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/window/Window.h"
#include "support/Frames.h"

namespace Vaziza {

namespace {

// A target reached through a getter and setter or directly through a field. SetPower throws for
// negative values before it stores anything, and written keeps each value that was set.
struct Lamp {
  float power = 0;
  int level = 0;
  Color color{0.1f, 0.2f, 0.3f, 0.4f};
  std::vector<float> written;

  float Power() const { return power; }
  void SetPower(float value) {
    if (value < 0) throw Error("no power below 0");
    written.push_back(power = value);
  }
};

struct Light : Engine::Component {
  float power = 0;
};

class Tweening : public testing::Test {
 protected:
  Tweening() { frames.Run(); }  // time counts from the first frame on
  static Tween Dim(const Ref<Lamp>& lamp, float from, float to) {
    return TweenOf<&Lamp::Power, &Lamp::SetPower>(lamp, from, to);
  }
  // The callback points back to the fixture, so it must not run after the test has gone.
  Tween::Callback Note(std::string text) {
    return [this, text] { log += text; };
  }

  Frames frames;
  Ref<Lamp> lamp = std::make_shared<Lamp>(), other = std::make_shared<Lamp>();
  std::string log;
};

}  // namespace

TEST(Easing, FollowsItsCurves) {
  using namespace Easing;
  struct {
    // Out-of-range arguments are limited: Back with -3 is the plain cube, 0.125. The Bezier's x
    // values 7 and -7 count as 1 and 0, giving 0.5 halfway. Elastic cuts 2.9 down to 2 and takes
    // -1 as 0.
    float actual, expected;
  } cases[] = {{Quadratic(0.5f), 0.25f},          {Cubic(0.5f), 0.125f},
               {Back(0.5f, 1), -0.375f},          {Back(0.25f, 1), -0.161152f},
               {Back(0.5f, -3), 0.125f},          {Circle(0.5f), 0.133975f},
               {Exponential(0.5f, 2), 0.268941f}, {Exponential(0.5f, 0), 0.5f},
               {Sine(0.5f), 0.292893f},           {CubicBezier(0.5f, 7, 0.1f, -7, 0.9f), 0.5f},
               {Bounce(0.5f, 3, 2), 0.46875f},    {Bounce(0.25f, 3, 2), 0.109375f},
               {Elastic(0.5f, 3, 3), -0.128994f}, {Elastic(0.25f, 3, 3), -0.054071f},
               {Elastic(0.5f, 2.9f, 0), Elastic(0.5f, 2, -1)}};
  for (int i = 0; auto& [actual, expected] : cases) EXPECT_NEAR(actual, expected, 2e-6f) << "case " << i++;
  // The curve has to stay finite and meet both ends, also for a bounciness of exactly 1 and for
  // values outside the usual range.
  for (float bounciness : {-1.0f, 0.0f, 0.5f, 1.0f, 2.0f}) {
    EXPECT_NEAR(Bounce(0, 3, bounciness), 0, 1e-3f) << bounciness;
    EXPECT_NEAR(Bounce(1, 3, bounciness), 1, 1e-3f) << bounciness;
  }
}

TEST(TweenKinds, MixAsTheirValuesNeed) {
  auto mix = [](auto from, auto to, float t, auto options) {
    return TweenKind<decltype(from)>::Mix(from, to, t, options);
  };
  using enum IntOptions;
  EXPECT_EQ(mix(0, 10, 0.55f, None), 5);
  EXPECT_EQ(mix(0, 10, 0.55f, RoundUp), 6);
  // 0.1f is slightly more than a tenth, yet 10 times it must give 1 and not be rounded up to 2.
  EXPECT_EQ(mix(0, 10, 0.1f, RoundUp), 1);
  // Up means towards the larger number: -5.5 becomes -5.
  EXPECT_EQ(mix(0, -10, 0.55f, RoundUp), -5);
  // The way from 10 to 0 is negative and would wrap in unsigned arithmetic. At t = 1.5 the result
  // would be -5, so it is limited to 0.
  EXPECT_EQ(mix(10u, 0u, 0.25f, None), 7u);
  EXPECT_EQ(mix(10u, 0u, 0.25f, RoundUp), 8u);
  EXPECT_EQ(mix(10u, 0u, 1.5f, None), 0u);
  // The distance between the two doesn't fit in 32 bits, and the result beyond the end is held at
  // the largest int.
  EXPECT_EQ(mix(INT32_MIN, INT32_MAX, 1.5f, None), INT32_MAX);
  EXPECT_EQ(mix(int64_t(1) << 40, int64_t(3) << 40, 0.5f, None), int64_t(1) << 41);
}

TEST_F(Tweening, GoesFromWhatIsThereWhenTheDelayIsOver) {
  lamp->power = 5;
  auto tween = TweenOf<&Lamp::Power, &Lamp::SetPower>(lamp, 10).Delay(1).Duration(2).OnPlay(Note("on ")).Play();
  // Comes after Play but within the delay, so the tween must start from 6, not from 5.
  lamp->power = 6;
  frames.Run(2, 0.25);
  EXPECT_EQ(log, "");
  frames.Run(4, 0.25);
  EXPECT_EQ(log, "on ");
  // 1.5 s have passed, 0.5 of them after the delay: 6 + (10 - 6) * 0.25 = 7.
  EXPECT_FLOAT_EQ(lamp->power, 7);
  // Counts the delay as well: 1.5 of 3 s.
  EXPECT_FLOAT_EQ(tween.NormalizedTime(), 0.5f);
  frames.Run(6, 0.25);
  EXPECT_FLOAT_EQ(lamp->power, 10);
  EXPECT_FALSE(tween.IsValid());

  // From swaps the ends: 2 is written at once by Play, and the tween runs back to the 10 found
  // there.
  TweenOf<&Lamp::Power, &Lamp::SetPower>(lamp, 2).From().Play();
  EXPECT_FLOAT_EQ(lamp->power, 2);
  frames.Run(5, 0.25);
  EXPECT_FLOAT_EQ(lamp->power, 10);
}

TEST_F(Tweening, EasesEachHalf) {
  struct {
    Tween tween;
    // For example, easing in gives 0.25 * 0.25 = 0.0625, easing out 1 - 0.75 * 0.75 = 0.4375. The
    // ping-pong is halfway at both points, once going and once returning.
    float quarter, threeQuarters;
  } cases[] = {{Dim(lamp, 0, 1).EaseInQuadratic(), 0.0625f, 0.5625f},
               {Dim(lamp, 0, 1).EaseOutQuadratic(), 0.4375f, 0.9375f},
               {Dim(lamp, 0, 1).EaseInOutQuadratic(), 0.125f, 0.875f},
               {Dim(lamp, 0, 1).PingPong(), 0.5f, 0.5f}};
  for (auto& [tween, quarter, threeQuarters] : cases) {
    tween.UpdateMode(TweenUpdateMode::Manual).Play();
    EXPECT_TRUE(tween.Update(0.25f));
    EXPECT_FLOAT_EQ(lamp->power, quarter);
    // A negative step doesn't turn time back: the next one goes from 0.25 to 0.75.
    EXPECT_TRUE(tween.Update(-1));
    EXPECT_TRUE(tween.Update(0.5f));
    EXPECT_FLOAT_EQ(lamp->power, threeQuarters);
    // Update returns false once the tween has reached its end.
    EXPECT_FALSE(tween.Update(1));
  }
}

TEST_F(Tweening, KeepsComponentsThatItIgnores) {
  TweenOf<&Lamp::color>(lamp, Color{0, 0, 0, 1}, ColorOptions::IgnoreRGB).Duration(0.5f).Play();
  frames.Run(1, 0.25);
  // Written while the tween runs, and it must survive: ignored components are left as they are,
  // not put back to their values at the start.
  lamp->color.r = 0.9f;
  frames.Run(1, 0.25);
  EXPECT_EQ(lamp->color, (Color{0.9f, 0.2f, 0.3f, 1}));
}

TEST_F(Tweening, RunsSequencesAndGroups) {
  auto fade = [&](const Ref<Lamp>& lamp, std::string name, float seconds) {
    return Dim(lamp, 0, 1).Duration(seconds).OnPlay(Note(name + "+ ")).OnStop(Note(name + "- "));
  };
  auto sequence = Tween::Sequence(lamp)
                      .Element(fade(lamp, "a", 0.25f))
                      .Element(Tween::Group({}).Element(fade(lamp, "b", 0.5f)).Element(fade(other, "c", 0.25f)))
                      .Element(Tween::Wait({}, 0.25f).Delay(0.25f))
                      .OnStop(Note("end"))
                      .Play();
  // 0.25 for a, 0.5 for the longer member of the group, and 0.25 of delay plus 0.25 of waiting.
  EXPECT_FLOAT_EQ(sequence.Duration(), 1.25f);
  frames.Run(2, 0.25);
  EXPECT_EQ(log, "a+ a- b+ c+ c- ");
  frames.Run(1, 0.125);
  // At 0.625 s the group has run for 0.375 s, so b stands at 0.375 / 0.5. c is over and keeps its
  // end value.
  EXPECT_FLOAT_EQ(lamp->power, 0.75f);
  EXPECT_FLOAT_EQ(other->power, 1);
  frames.Run(2, 0.25);
  EXPECT_EQ(log, "a+ a- b+ c+ c- b- ");  // each once, though all keep their end values meanwhile
  frames.Run(1, 0.25);
  EXPECT_EQ(log, "a+ a- b+ c+ c- b- end");
}

TEST_F(Tweening, Loops) {
  struct {
    // The count is that of the repeats, so 1 makes two runs.
    int count, runs;
  } cases[] = {{1, 2}, {3, 4}};
  for (auto [count, runs] : cases) {
    int started = 0, stopped = 0;
    auto tween = Dim(lamp, 0, 1).Duration(0.25f).Delay(0.25f).Loop(count);
    tween.OnPlay([&] { ++started; }).OnStop([&] { ++stopped; }).Play();
    // The delay comes only once: with two runs the end is at 0.25 + 2 * 0.25 = 0.75 s, one frame
    // after this.
    frames.Run(runs, 0.25);
    EXPECT_TRUE(tween.IsPlaying());
    frames.Run(1, 0.25);
    EXPECT_FALSE(tween.IsValid());
    // Both callbacks belong to each run, not to the loop as a whole.
    EXPECT_EQ(started, runs);
    EXPECT_EQ(stopped, runs);
  }
  auto forEver = Dim(lamp, 0, 1).Duration(0.25f).Loop().Play();
  frames.Run(1, 0.3125);
  // 0.3125 s is one run of 0.25 and 0.0625 into the next, a quarter of it.
  EXPECT_FLOAT_EQ(lamp->power, 0.25f);  // time beyond the end belongs to the next run
  frames.Run(100, 0.25);
  EXPECT_TRUE(forEver.IsPlaying());
}

TEST_F(Tweening, CatchesUpAfterAStandstill) {
  const auto isStill = std::make_shared<bool>(true);
  const auto tween = Dim(lamp, 0, 1).Play();
  StandStillWhile(tween, isStill);
  frames.Run(2, 0.25);
  EXPECT_EQ(lamp->power, 0);
  *isStill = false;
  frames.Run(1, 0.25);
  // The value jumps to where it would have been without the standstill, 0.75 s after Play.
  EXPECT_FLOAT_EQ(lamp->power, 0.75f);
}

TEST_F(Tweening, EndsLoopsWithoutLength) {
  int runs = 0;
  // Without length, an endless loop would never get through its first frame, so it ends within
  // Play after one run.
  auto empty = Tween::Group(lamp).Loop().OnStop([&] { ++runs; }).Play();
  EXPECT_FALSE(empty.IsValid());
  EXPECT_EQ(runs, 1);
  auto tiny = Dim(lamp, 0, 1).Duration(1e-30f).Loop().OnStop([&] { ++runs; }).Play();
  frames.Run(3);
  EXPECT_TRUE(tiny.IsPlaying());
  // A tween this short fits into a frame far too many times, so the runs per frame must be
  // limited. The endless loop keeps playing all the same.
  EXPECT_LT(runs, 1000);
  auto counted = Dim(lamp, 0, 1).Duration(1e-30f).Loop(1'000'000).Play();
  frames.Run(1);
  // A counted loop, on the other hand, has to finish all its repeats in the one frame that covers
  // them.
  EXPECT_FALSE(counted.IsValid());
}

TEST_F(Tweening, GoesOnAfterOneHasFailed) {
  auto failing = Dim(lamp, 1, -1).Duration(0.5f).OnStop(Note("stopped ")).Play();
  auto group = Tween::Group({}).Element(Dim(other, 0, 1).OnPlay([] { throw Error("not now"); }).Delay(0.25f)).Play();
  auto healthy = Dim(other, 0, 1).Duration(2).OnStop([] { throw Error("at the end"); }).Play();
  // In the first frame, at 0.3 of 0.5 s, the failing tween would write 1 - 2 * 0.6 = -0.2, and the
  // group's element starts after its delay and throws. Each error is reported and ends only its
  // own tween or collection.
  frames.Run(2, 0.3);
  EXPECT_EQ(frames.TakeErrors(), (std::vector<std::string>{"Error: no power below 0", "Error: not now"}));
  EXPECT_EQ(log, "stopped ");
  EXPECT_FALSE(failing.IsValid() || group.IsValid());
  EXPECT_TRUE(healthy.IsPlaying());
  // An exception from OnStop is reported in the same way and doesn't reach the caller of Stop.
  healthy.Stop();
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"Error: at the end"});
}

TEST_F(Tweening, StopsByTargetAndId) {
  auto a = Dim(lamp, 0, 1).Id(1).OnStop(Note("a")).Play(), b = Dim(lamp, 0, 1).Id(2).OnStop(Note("b")).Play();
  Dim(other, 0, 1).Id(2).OnStop(Note("c")).Play();
  b.Pause();
  // No tween of lamp has the id 3, so nothing stops.
  Tween::Stop(lamp, 3);
  // With false the tween ends without its OnStop, which is why "a" is missing from the log.
  Tween::Stop(lamp, 1, false);
  EXPECT_FALSE(a.IsValid());
  EXPECT_TRUE(b.IsPaused());
  // Without an id all tweens of the target stop, a paused one included. StopId then takes the one
  // on other.
  Tween::Stop(lamp);
  Tween::StopId(2);
  EXPECT_EQ(log, "bc");
  EXPECT_FALSE(Tween::IsAnyTweenAnimating());
}

TEST_F(Tweening, LetsCallbacksDoWhatTheyLike) {
  // The start callback stops its own tween, and another one takes its place in memory.
  Tween tween, next;
  tween = Dim(lamp, 3, 4).OnPlay([&] {
    tween.Stop();
    next = Dim(other, 1, 2).Play();
  });
  tween.Play();
  // The old handle must not mistake the new tween for its own.
  EXPECT_FALSE(tween.IsValid());
  // A tween stopped in its start callback must not write its first value any more.
  EXPECT_EQ(lamp->written, std::vector<float>{});
  EXPECT_TRUE(next.IsPlaying());

  // An element's end stops the collection that it is in.
  Tween group = Tween::Group({});
  group.Element(Dim(lamp, 0, 1).Duration(0.1f).OnStop([&] { group.Stop(); })).Element(Dim(other, 0, 9)).Play();
  frames.Run(1, 0.2);
  EXPECT_FALSE(group.IsValid());

  // The last reference to a target goes while its setter runs.
  struct Owner {
    Tween tween;
    int value = 0;
    // Stopping the tween here may drop the last reference to this object, so whoever calls the
    // setter has to hold one until it returns; value is written after that.
    void Set(int next) {
      tween.Stop();
      value = next;
    }
  };
  auto owner = std::make_shared<Owner>();
  // The delay keeps the first write out of Play, so it happens in the frame after owner has been
  // let go.
  owner->tween = TweenOf<&Owner::value, &Owner::Set>(owner, 0, 5).Delay(0.01f).Play();
  Weak<Owner> weak = owner;
  owner.reset();
  frames.Run();
  EXPECT_TRUE(weak.expired());
}

TEST_F(Tweening, EndsSilentlyWithItsSceneObject) {
  Engine::Scene scene("Test");
  auto& light = scene.AddNode("lamp").Add<Light>();
  auto tween = TweenOf<&Light::power>(light, 1).OnStop(Note("stopped")).Play();
  light.Owner().Destroy();
  frames.Run();
  EXPECT_FALSE(tween.IsValid());
  // A destroyed target ends its tween without OnStop, as the callback might use what is gone.
  EXPECT_EQ(log, "");

  Engine::Handle<Engine::Node> node = &scene.AddNode("other");
  auto& second = node->Add<Light>();
  Tween::Wait(second, 0.1f).DisableOnStop().DeactivateOnStop().Play();
  frames.Run(1, 0.2);
  EXPECT_FALSE(second.IsEnabled() || node->IsActive());
  // Such actions also follow a Stop by hand, not just a natural end. The handle then reads as
  // null.
  Tween::Wait(*node, 0.1f).DestroyOnStop().Play().Stop();
  EXPECT_FALSE(node);
}

TEST_F(Tweening, ChangesNodesAndShaderProperties) {
  Engine::ManualWindow window({8, 8});
  Engine::GraphicsDevice device(window);
  Engine::Scene scene("Test");
  auto& node = scene.AddNode("turned").AddChild("node");
  node.Parent()->SetLocalPosition({5, 5, 5});
  // The target is a world position. The parent puts the node at (5, 5, 5), and with y ignored it
  // ends at (1, 5, 3).
  TweenPosition(node, {1, 2, 3}, VectorOptions::IgnoreY).Play();
  TweenLocalScale(node, 2).Play();
  TweenLocalRotation(node, Vector3{0, 90, 0}).Play();
  auto material = std::make_shared<Engine::Material>("Sprite");
  material->SetMainColor({0.1f, 0.2f, 0.3f, 1});
  TweenAlpha(material, 0.5f).Play();
  EXPECT_THROW(TweenFloat(material, "_Nothing", 1), Error);
  auto& renderer = node.Add<Engine::MeshRenderer>();
  // The renderer must already have a value of its own for the property, as the tween needs one to
  // start from. Setting it to 0 makes the same call work.
  EXPECT_THROW(TweenFloat(renderer, "_Cutoff", 1), Error);
  renderer.Properties().SetFloat("_Cutoff", 0);
  TweenFloat(renderer, "_Cutoff", 1).Play();
  auto& animator = node.Add<Engine::Animator>();
  animator.controller = std::make_shared<Engine::AnimatorController>();
  animator.controller->parameters = {{"speed", 1}, {"mood", 0}};
  // Makes the animator take up the parameters just given to its controller; the tweens below refer
  // to them by name.
  animator.Rebind();
  TweenFloat(animator, "speed", 3).Play();
  TweenInteger(animator, "mood", 5).Play();
  frames.Run(4, 0.3);
  EXPECT_EQ(node.Position(), Vector3(1, 5, 3));
  EXPECT_EQ(node.LocalScale(), Vector3(2, 2, 2));
  // A quarter turn about y brings the forward axis onto x.
  EXPECT_NEAR((node.LocalRotation() * Vector3{0, 0, 1}).x, 1, 1e-5f);
  EXPECT_EQ(material->MainColor(), (Color{0.1f, 0.2f, 0.3f, 0.5f}));
  EXPECT_EQ(renderer.Properties().GetFloat("_Cutoff"), 1);
  EXPECT_EQ(animator.GetFloat(Engine::Animator::StringToHash("speed")), 3);
  EXPECT_EQ(animator.GetFloat(Engine::Animator::StringToHash("mood")), 5);
}

TEST_F(Tweening, ChangesStyles) {
  using Engine::StyleProperty;
  auto image = Engine::Make<Engine::Image>();
  image->SetTintColor({0.1f, 0.2f, 0.3f, 0.4f});
  auto& style = image->Style();
  auto width = TweenStyle<StyleProperty::Width>(*image, 10, Engine::Length::Percent(50)).Play();
  TweenStyle<StyleProperty::BackgroundColor>(*image, Color{1, 0, 0, 1}).Play();
  TweenOpacity(*image, 0, 1).Play();
  TweenScale(*image, 1, 0.5f).Play();
  TweenTranslate(*image, {0, 0, 0}, {8, 4, 2}).Play();
  TweenRotate(*image, Engine::Rotate{{90}}).Play();
  TweenAlpha(*image, 0, 1).Play();
  frames.Run(2, 0.25);
  // The number 10 is mixed as if it had the unit of the target: halfway between 10 and 50 is 30
  // percent.
  EXPECT_EQ(style.Width(), Engine::StyleLength(Engine::Length::Percent(30)));
  // No color was set, so the tween starts from transparent black, and alpha rises together with
  // red.
  EXPECT_EQ(style.BackgroundColor(), Engine::StyleColor(Color{0.5f, 0, 0, 0.5f}));
  EXPECT_EQ(style.Opacity(), Engine::StyleFloat(0.5f));
  EXPECT_EQ(style.Scale(), Engine::StyleScale(Engine::Scale(Vector2{0.75f, 0.75f})));
  EXPECT_EQ(style.Translate(), Engine::StyleTranslate(Engine::Translate{4, 2, 1}));
  EXPECT_EQ(style.Rotate(), Engine::StyleRotate(Engine::Rotate{{45}}));
  EXPECT_EQ(image->TintColor(), (Color{0.1f, 0.2f, 0.3f, 0.5f}));
  // Style tweens have the style as their target, so only the one for the tint's alpha stops here.
  Tween::Stop(image);  // not its style
  EXPECT_TRUE(width.IsPlaying());
  Tween::Stop(StyleOf(*image));
  EXPECT_FALSE(Tween::IsAnyTweenAnimating());
}

TEST_F(Tweening, DropsWhatIsNotPlayed) {
  frames.Run();
  auto built = Dim(lamp, 0, 1).OnStop(Note("dropped"));
  EXPECT_TRUE(built.IsValid());
  frames.Run(2);
  // A tween that was built but not played is dropped within the next frames, OnStop included, so
  // Play has to follow soon after building.
  EXPECT_FALSE(built.IsValid());
  EXPECT_EQ(log, "dropped");
  EXPECT_THROW(built.Play(), Error);
}

TEST_F(Tweening, RefusesWhatMakesNoSense) {
  auto played = Dim(lamp, 0, 1).Play();
  auto group = Tween::Group({}), element = Dim(lamp, 0, 1);
  group.Element(element);
  const std::pair<std::function<void()>, std::string_view> cases[] = {
      {[&] { Tween().Delay(1); }, "Invalid Tween"},
      {[&] { played.Delay(1); }, "Tween modifiers must be applied before calling Play"},
      {[&] { group.Duration(std::nanf("")); }, "Tween duration must be greater than zero"},
      {[&] { group.Duration(1); }, "Duration cannot be called on a Group or Sequence"},
      {[&] { group.Element(group); }, "Element modifier must be given an Unstarted tween"},
      {[&] { group.Element(Dim(lamp, 0, 1).Loop()); }, "Loop is not supported on Element tweens"},
      {[&] { element.Play(); },
       "Play cannot be called on tweens that are part of a collection, instead call Play on the collection"},
      {[&] { played.Update(1); }, "Update can only be called on tweens with the Manual update mode."},
  };
  for (auto& [action, message] : cases) {
    try {
      action();
      // Reached only if the action threw nothing.
      ADD_FAILURE() << "accepted: " << message;
    } catch (const Error& error) {
      EXPECT_EQ(error.Message(), message);
    }
  }
}

TEST_F(Tweening, TellsOfTheHighestPriority) {
  std::vector<int> priorities;
  auto listening = Tween::Frame.Add([&](int priority) { priorities.push_back(priority); });
  Dim(lamp, 0, 1).Duration(0.3f).Priority(2).Play();
  Dim(lamp, 0, 1).Duration(0.7f).Priority(1).Play();
  frames.Run(4, 0.2);
  // Four frames bring three reports: 2 while the first tween counts, then 1 when only the longer
  // one is left.
  EXPECT_EQ(priorities, (std::vector{2, 2, 1}));
}

}  // namespace Vaziza
