/*
 * Checks what scripts notice of animation, keys, places, the wheel, sound and tweens. Most tests
 * run small scripts in one world, act on that world from outside, for example by pushing keys, run
 * some frames and compare what was printed. The order matters: input counts only once a frame has
 * run, and reading the output also empties it. The last test builds its own world beside sound and
 * tweens that belong to the app, so that it can end the world and see what remains.
 */
#include <fstream>

#include "device/SettingsStore.h"
#include "device/audio/AVManager.h"
#include "engine/AssetFiles.h"
#include "engine/animation/Animator.h"
#include "engine/animation/CurveEditing.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/EditOverlay.h"
#include "engine/ui/Panel.h"
#include "engine/window/InputQueue.h"
#include "support/LoadedModules.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"
#include "world3d/InputActions.h"
#include "world3d/InputService.h"

namespace Vaziza {

namespace {

// One script, and what it printed.
class MotionScripts : public testing::Test {
 protected:
  // Each call writes a new file under the next number and adds it to the same world, so scripts
  // from earlier calls keep running.
  void Run(std::string_view code, int frames = 1) {
    const auto file = folder.path / fmt::format("Script{}.lua", ++_count);
    std::ofstream(file) << code;
    EXPECT_TRUE(runner->Add(file));
    runner->RunFrames(frames);
  }
  // Empties the text as it hands it over, so each comparison sees only what came since the last
  // one.
  std::string Printed() { return std::exchange(_printed, {}); }

  TemporaryFolder folder;
  std::unique_ptr<ScriptRunner> runner = std::make_unique<ScriptRunner>([this](auto& line) {
    // Any line that isn't a plain print, such as an error, fails the test at once.
    if (line.type == Lua::LogType::Info) _printed += line.text + " ";
    else ADD_FAILURE() << line.message;
  });

 private:
  std::string _printed;
  int _count = 0;
};

}  // namespace

TEST_F(MotionScripts, HearWhatAnAnimatorDoes) {
  // Each file reads as an empty object, so the clip loads with its name but without content. The
  // curves and events are added by hand below.
  Engine::AssetFiles files([](auto&) { return "{}"; });
  const auto opening = [&] {
    const auto inUse = files.Use();
    return Engine::DataAsset::Load<Engine::AnimationClip>("animators/Door.Open");
  }();
  opening->curves.push_back({"", "localPosition.y", Engine::LinearCurve(0, 0, 0.2f, 2)});
  // Nothing in the script answers to this function name, and playing past it must not raise an
  // error.
  opening->events.push_back(
      std::make_shared<Engine::AnimationEvent>(Engine::AnimationEvent{.time = 0.1f, .functionName = "Creak"}));
  auto controller = Engine::DataAsset::Create<Engine::AnimatorController>();
  controller->parameters = {{"open", 0}};
  // The door opens at once when "open" is set, and goes dark when the clip has played to its end,
  // since an exit time of 1 is the whole clip.
  std::vector<Engine::AnimatorTransition> toOpen{{.to = "Open", .conditions = {{"open"}}, .duration = 0}},
      toDark{{.to = "Dark", .exitTime = 1, .duration = 0}};
  controller->layers = {{.states = {{.name = "Closed", .transitions = toOpen},
                                    {.name = "Open", .clip = opening, .transitions = toDark},
                                    {.name = "Dark", .tells = false}}}};
  auto& world = runner->World();
  auto& door = world.Active()->Root().AddChild("Door");
  auto& animator = door.Add<Engine::Animator>();
  animator.controller = controller;
  animator.Rebind();
  Engine::ComponentClass::Find("AnimationEventHandler")->Add(door);
  world.Active()->Load(door);

  Run(R"(
    local door = GameObject.Find("Door")
    local handler, animator = door:GetComponent(AnimationEventHandler), door:GetComponent(Animator)
    handler.StateEnter:Connect(function(clip) print(clip and ("enters %s %.1f"):format(clip.name, clip.length) or "enters") end)
    handler.StateExit:Connect(function() print("leaves") end)
    animator:SetBool("open", true)
    animator:Play("Closed", -1, 0)
    print(animator:HasState(0, Animator.StringToHash("Open")), animator:GetLayerName(0), animator.layerCount)
    print(animator:GetCurrentAnimatorStateInfo(0):IsName("Base Layer.Closed"), animator:GetCurrentAnimatorClipInfoCount(0))
    handler.StateUpdate:Connect(function() animator:Update(1) end)  -- not while it is being updated
  )", 3);
  // The first three words come before the script's own prints, so states are reported within the
  // calls and not in the next frame. "Closed" has no clip, hence the bare "enters" and the count
  // of 0. If the nested Update(1) had counted, the clip of 0.2 seconds would be over and another
  // "leaves" would follow.
  EXPECT_EQ(Printed(), "enters leaves enters true\tBase Layer\t1 true\t0 leaves enters Door.Open 0.2 ");
  runner->RunFrames(20);
  EXPECT_EQ(Printed(), "leaves ");  // the last state keeps silent
  // The clip raised the door to 2, but the state after it has no clip, so the door is back at its
  // own height.
  EXPECT_NEAR(door.LocalPosition().y, 0, 1e-4);
}

TEST_F(MotionScripts, HearKeysOnlyWhileNobodyTypes) {
  auto& keys = runner->Input();
  Run(R"(
    local map = InputActionMap.FromJson('{"maps": [{"actions": [{"name": "go", "keys": ["w", "s", "a", "d"]}]}]}')[1]
    local go = map:FindAction("go")
    map:Enable()
    function Tick()
      if go:WasPressedThisFrame() then print("down") end
      if go:WasReleasedThisFrame() then print("up") end
      if go:IsPressed() then print(tostring(go:ReadVector2())) end
    end
  )");
  keys.Push(Engine::KeyInput{.key = Engine::Key('d')});
  runner->RunFrames(1);
  // The press and the direction arrive in the same frame. The key "d" is the fourth in the list,
  // which means right, so it reads as (1, 0).
  EXPECT_EQ(Printed(), "down (1.00, 0.00) ");
  keys.Push(Engine::KeyInput{.key = Engine::Key('d'), .down = false});
  runner->RunFrames(1);
  EXPECT_EQ(Printed(), "up ");

  // A key that goes down while the world is hidden isn't heard, and neither is its release after
  // the world is shown again.
  runner->World().IsShown = false;
  keys.Push(Engine::KeyInput{.key = Engine::Key('w')});
  runner->RunFrames(2);
  runner->World().IsShown = true;
  keys.Push(Engine::KeyInput{.key = Engine::Key('w'), .down = false});
  runner->RunFrames(1);
  Engine::EditOverlay::Current().Show(runner->World().Panel, "", {}, {}, {});  // the user writes something
  keys.Push(Engine::KeyInput{.key = Engine::Key('s')});
  runner->RunFrames(2);
  Engine::EditOverlay::Current().Hide();
  EXPECT_EQ(Printed(), "");

  auto& actions = runner->World().Part<Lua::InputActions>();
  keys.Push(Engine::KeyInput{.key = Engine::Key('s'), .down = false});
  // While another thing is in front, the world takes no keys. Without a function it counts as
  // being in front, so the same key is taken again below.
  actions.isInFront = [] { return false; };
  keys.Push(Engine::KeyInput{.key = Engine::Key('a')});
  runner->RunFrames(2);
  EXPECT_FALSE(actions.Takes(Engine::Key('a')));
  actions.isInFront = nullptr;
  EXPECT_TRUE(actions.Takes(Engine::Key('a')));
  EXPECT_EQ(Printed(), "");
}

TEST_F(MotionScripts, HearOfKeysThatWereDownOnlyIfTheyWantTo) {
  auto& keys = runner->Input();
  // The key is down before either map is enabled, and stays down while the script starts.
  keys.Push(Engine::KeyInput{.key = Engine::Key::Space});
  runner->RunFrames(1);
  Run(R"(
    local actions = '{"maps": [{"actions": [{"name": "jump", "keys": ["space"]}]}]}'
    local waits, wants = InputActionMap.FromJson(actions)[1], InputActionMap.FromJson(actions)[1]
    wants:FindAction("jump").wantsInitialStateCheck = true
    wants = InputActionMap.FromJson(wants:ToJson())[1]  -- which is kept
    waits:Enable()
    wants:Enable()
    function Tick()
      if waits:FindAction("jump").triggered then print("waits") end
      if wants:FindAction("jump").triggered then print("wants") end
    end
  )", 3);
  // Only the map that asks for the initial state takes the held key as a press, and only once in
  // three frames. The flag went through ToJson and FromJson, so it must be written too.
  EXPECT_EQ(Printed(), "wants ");
  for (bool down : {false, true}) {
    keys.Push(Engine::KeyInput{.key = Engine::Key::Space, .down = down});
    runner->RunFrames(2);
  }
  EXPECT_EQ(Printed(), "waits wants ");
}

// The world may lie somewhere else in the scene.
TEST_F(MotionScripts, KnowPlacesAsTheWorldDoes) {
  // Scripts should see their own coordinates although the world lies 10 further along x in the
  // scene.
  runner->World().VirtualOffset = {10, 0, 0};
  Run(R"(
    local ball = GameObject.new("Ball", {SphereCollider}).transform
    ball.localPosition = Vector3.new(1, 2, 3)
    print(ball.position, ball.localPosition, (ball:GetLocalPositionAndRotation()))
    print(select(2, Physics.Raycast(Vector3.new(1, 9, 3), Vector3.down)).point)
    print(select(2, Physics.Raycast(Vector3.new(0, 9, 0), Vector3.up)).point)
    GameObject.new("Child").transform.parent = ball
    ball:GetChild(0).localPosition = Vector3.one
    print(ball:GetChild(0).position)
  )");
  // The sphere has a radius of 0.5, so the ray from above meets it at 2 + 0.5 = 2.5. The second
  // ray hits nothing and its point stays at the origin of the scene, which is -10 in the world's
  // coordinates. GetLocalPositionAndRotation is the one that gives the place in the scene, 1 + 10
  // = 11.
  EXPECT_EQ(Printed(), "(1.00, 2.00, 3.00)\t(1.00, 2.00, 3.00)\t(11.00, 2.00, 3.00) (1.00, 2.50, 3.00) "
                       "(-10.00, 0.00, 0.00) (2.00, 3.00, 4.00) ");
}

TEST_F(MotionScripts, HearTheWheel) {
  Run("Input.MouseWheel:Connect(function(event) print(tostring(event.delta), tostring(event.position)) end)");
  runner->World().Part<InputService>().MouseWheel.SendToAll({{0, 1}, {5, 6}});
  EXPECT_EQ(Printed(), "(0.00, 1.00)\t(5.00, 6.00) ");
}

// What a world has begun or changed ends with it, and it never had the app's own.
TEST(MotionScriptsEnd, LeaveNoSoundAndNoTweenBehind) {
  TemporaryFolder folder;
  AsyncFrames frames;
  SettingsStore settings(folder.path / "settings");
  Engine::AudioMixer mixer(Engine::AudioMixer::Output::Silent);
  LoadedModules<AVManager> modules(frames);
  auto& manager = *AVManager::Instance();
  // A single channel at 8000 samples a second, so the app's music of 60 seconds lasts longer than
  // the few frames of this test.
  auto tone = [](int seconds) {
    std::vector<int16_t> samples(size_t(8000 * seconds), 9000);
    return AudioShader::Create(std::make_shared<Engine::AudioClip>(std::move(samples), 1, 8000));
  };
  manager.PlayMusic(tone(60), 0.5f, false);
  // The app's own tween, which the script's StopAll and Reset must not reach.
  const auto own = Tween::Wait(TweenTarget(), 60).Play();
  frames.Run(2);

  Engine::Scene scene("World");
  auto world = std::make_unique<Lua::ScriptWorld>(scene);
  std::string printed;
  // The comma makes the function return true after it has added the text.
  world->VM()->OnPrint = [&](auto& line) { return printed += line.text + " ", true; };
  auto script = std::make_shared<Lua::LuaScript>();
  script->Name = "Loud";
  // The script changes what it can reach: it mutes the music, ducks it for an hour, stops tweens
  // and leaves a looping sound and a tween behind. Reading a stopped source raises an error, so
  // the pcall gives false.
  const std::string code = R"(
    local loud = Audio:PlaySoundGlobal(tone, 1, 1, true)
    print(loud.isPlaying, loud.loop)
    local short = Audio:PlaySound(tone, self.gameObject, 1, 1, true, true)
    Audio:StopAudioSource(short)
    print((pcall(function() return short.isPlaying end)))  -- it is gone
    Audio.musicVolume = 0
    Audio:DuckMusic(3600, 0.01, 0.01)
    Tween.StopAll()
    Tween.Reset()
    Tween.Wait(60):OnStop(function() print("stopped") end):Play()
  )";
  script->Code.assign(code.begin(), code.end());
  auto& place = world->Open("Place");
  auto* state = world->GetState();
  // Name and value are pushed as one pair and become a global. This has to happen before the
  // script is instantiated, because it uses the tone at once.
  lm_Lua_PushString(state, "tone");
  Lua::Convert<Ref<AudioShader>>::Push(state, tone(1));
  lm_Lua_RegisterGlobals(state, 1);
  place.InstantiateLuaBehaviour(place.Root().AddChild("Loud"), script);
  frames.Run(10);
  EXPECT_EQ(printed, "true\ttrue false ");
  EXPECT_EQ(manager.MusicVolume(), 0);
  EXPECT_LT(manager.MusicDuckVolume(), 0.1f);

  // Ending the world brings the music back to 0.5 and the ducking to 1, while the app's music and
  // tween go on. The script's tween ends without calling its function, so "stopped" is not
  // printed.
  world = nullptr;
  frames.Run(3);
  EXPECT_TRUE(own.IsPlaying());
  EXPECT_EQ(manager.MusicVolume(), 0.5f);
  EXPECT_EQ(manager.MusicDuckVolume(), 1);
  EXPECT_TRUE(manager.IsPlaying());
  EXPECT_EQ(printed, "true\ttrue false ");
}

}  // namespace Vaziza
