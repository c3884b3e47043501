/*
 * Steps the audio manager through simulated frames and checks source volumes, mixer gains, music
 * times and calls to the radio. The fixture loads the manager beside a fake module that answers
 * for performance and voice activity, so a test can say whether somebody is heard. Run(n, t) on
 * the frames passes n frames of t seconds, and the checks on fades depend on that sum. Later tests
 * go without the fixture: two hold the sound files against the program's sources and data, the
 * last lends out particle effects.
 */
#include "device/audio/AVManager.h"

#include <filesystem>
#include <fstream>
#include <numbers>

#include "core/ModuleLoader.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "device/IPerformanceManager.h"
#include "device/audio/AudioStreamProvider.h"
#include "device/audio/GrabSounds.h"
#include "device/audio/IVoiceActivity.h"
#include "device/audio/ItemRevealSFX.h"
#include "device/audio/Settings.h"
#include "device/audio/Sounds.h"
#include "engine/MissingArgument.h"
#include "engine/TestMovie.h"
#include "engine/net/Http.h"
#include "engine/net/Server.h"
#include "engine/scene/Scene.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"
#include "world/VFXManager.h"

namespace Vaziza {

namespace {

using Engine::AudioClip;
using Engine::AudioGroup;
using Engine::AudioSource;
using Engine::DataAsset;
using Engine::Handle;

constexpr int Rate = 8000;

// Gives a 500 Hz sine followed by silence: Tone(1, 10) holds 8000 samples of sine and 80000 zeros,
// 11 seconds in all. The peak of 16000 is a little under half of full scale, which the count of
// playing loops further down relies on.
Ref<AudioShader> Tone(double seconds, double silence = 0) {
  std::vector<int16_t> samples;
  for (int i = 0; i < seconds * Rate; ++i) {
    samples.push_back(static_cast<int16_t>(16000 * std::sin(2 * std::numbers::pi * 500 * i / Rate)));
  }
  samples.resize(samples.size() + static_cast<size_t>(silence * Rate));
  return AudioShader::Create(std::make_shared<AudioClip>(std::move(samples), 1, Rate));
}

struct Surroundings final : ModuleOf<Surroundings, IPerformanceManager, IVoiceActivity> {
  int animations = 0;
  bool isAnyoneHeard = false;
  void SetRequirement(PerformanceLevel level) override { animations += level == PerformanceLevel::Animation; }
  bool IsAnyoneHeard() const override { return isAnyoneHeard; }
};

// Keeps the callbacks instead of calling them, so the test decides when a station has started or
// stopped. Both are empty until Play or Stop has been called, and calling an empty std::function
// throws.
struct TestRadio final : RadioProvider {
  float fade = 1, volume = 0;
  std::string url;
  std::function<void()> started, stopped;
  float FadeVolume() const override { return fade; }
  void SetFadeVolume(float value) override { fade = value; }
  void SetMusicVolume(float value) override { volume = value; }
  void Play(const std::string& address, AudioSource&, std::function<void()> call) override {
    url = address;
    started = std::move(call);
  }
  void Stop(AudioSource&, std::function<void()> call) override {
    url.clear();
    stopped = std::move(call);
  }
};

class Sound : public testing::Test {
 protected:
  Sound() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Surroundings>());
    all.push_back(std::make_unique<AVManager>());
    modules = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Run([this](Ref<AsyncContext> context) { return modules->LoadModulesAsync(context); });
  }
  // This body runs before the members go, so frames can still be stepped while the modules unload.
  ~Sound() override {
    Run([this](Ref<AsyncContext>) { return modules->UnloadModulesAsync(); });
    Settings::MuteVideos(false);
  }
  void Run(std::function<Task<>(Ref<AsyncContext>)> work) {
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  AVManager& Manager() { return *AVManager::Instance(); }

  // The order matters: store takes the path of folder, and modules comes last so that it is
  // destroyed before the store, frames and mixer.
  TemporaryFolder folder;
  SettingsStore store{folder.path};
  AsyncFrames frames;
  Engine::AudioMixer mixer{Engine::AudioMixer::Output::Silent};
  std::unique_ptr<ModuleLoader> modules;
};

}  // namespace

// The music has been fading in for just 0.3 seconds when it is stopped. That must end the fade as
// well: if it ran on, it would write to the source that PlaySound has taken over, and next would
// not stay at 1.
TEST_F(Sound, FadesEndWithTheMusic) {
  Manager().PlayMusic(Tone(5), 1, true);
  frames.Run(3, 0.1);
  Manager().StopMusic(false);
  frames.Run(1, 0.1);
  auto* next = Manager().PlaySound(Tone(5));  // on the same source
  frames.Run(2, 0.1);
  EXPECT_EQ(next->Volume(), 1);
}

TEST_F(Sound, PlaysWithFactorsAndComesBack) {
  auto tone = Tone(0.3);
  tone->volume = tone->pitch = 0.5f;
  Handle<AudioSource> source = Manager().PlaySound(tone, 0.5f, 3, true);
  EXPECT_EQ(source->Volume(), 0.25f);
  frames.Run(1, 0.01);
  // Pitch 0.5 * 3 = 1.5 is multiplied by 3 once more, so 0.01 seconds cover 80 * 4.5 = 360
  // samples. Without the second factor it would be 120.
  EXPECT_NEAR(source->PositionInSamples(), 0.01 * Rate * 1.5 * 3, 5);  // the argument counts twice
  frames.Run(5, 0.3);
  EXPECT_TRUE(source->IsPlaying());
  Manager().StopAudioSource(source);
  Manager().StopAudioSource(source);
  EXPECT_FALSE(source->IsPlaying());

  // The stopped source is lent again, and the next sound needs another because this one is busy.
  // At pitch 0.5 * 2 * 2 = 2 the clip lasts 0.15 seconds, so after 0.6 the source is done and
  // disabled.
  EXPECT_EQ(Manager().PlaySound(tone, 1, 2), source.Get());
  EXPECT_NE(Manager().PlaySound(tone), source.Get());
  frames.Run(3, 0.2);
  EXPECT_FALSE(source->IsEnabled());
}

TEST_F(Sound, MovesWithItsTarget) {
  Engine::Scene scene("room");
  auto& node = scene.AddNode("box");
  std::vector<HapticFeedbackType> felt;
  Taptic::Vibrator = [&](HapticFeedbackType type) { felt.push_back(type); };
  Connection restore([] { Taptic::Vibrator = nullptr; });
  // A shader without a clip gives no source but still vibrates, while a missing shader and an
  // inactive node do neither. That is why felt holds a single impact after three calls.
  auto silent = AudioShader::Create(nullptr);
  silent->hapticFeedback = HapticFeedbackType::ImpactLight;
  EXPECT_EQ(Manager().PlaySound(silent), nullptr);
  EXPECT_EQ(Manager().PlaySound(nullptr), nullptr);
  node.SetActive(false);
  EXPECT_EQ(Manager().PlaySound(silent, &node), nullptr);
  EXPECT_EQ(felt, std::vector{HapticFeedbackType::ImpactLight});

  node.SetActive(true);
  node.SetPosition({1, 2, 3});
  Handle<AudioSource> source = Manager().PlaySound(Tone(1), &node, 1, 1, true, true);
  EXPECT_EQ(source->Owner().Position(), (Vector3{1, 2, 3}));
  node.DestroyNow();
  EXPECT_FALSE(source);
  frames.Run();
}

TEST_F(Sound, VolumesFollowTheSettings) {
  EXPECT_EQ(mixer.Gain(AudioGroup::Sound), 1);
  Settings::SoundVolume.Set(0.5f);
  EXPECT_NEAR(mixer.Gain(AudioGroup::Sound), 0.5f, 1e-5f);
  Settings::SoundVolume.Set(0);
  EXPECT_EQ(mixer.Gain(AudioGroup::Sound), 0);
  Settings::MuteVideos(true);
  EXPECT_EQ(mixer.Gain(AudioGroup::Video), 0);
  // Unmuting at volume 0 would leave the film silent, so it brings the volume up to 1.
  Settings::VideoVolume.Set(0);
  Settings::MuteVideos(false);  // a film's own button
  EXPECT_EQ(mixer.Gain(AudioGroup::Video), 1);
  Settings::MusicVolume.Set(0.5f);
  Manager().SetMusicVolume(0.5f);
  EXPECT_NEAR(mixer.Gain(AudioGroup::Music), 0.25f, 1e-5f);
}

TEST_F(Sound, VideosSilenceTheMusic) {
  auto file = folder.path / "movie.avi";
  std::ofstream(file, std::ios::binary) << Engine::MakeMovie(20, true);
  auto& performance = *Surroundings::Instance();
  int started = 0;
  Handle<Engine::VideoPlayer> player = &Manager().PlayVideo(
      file, false, true, [&](Engine::VideoEvent event) { started += event == Engine::VideoEvent::Started; });
  ASSERT_TRUE(frames.RunUntil([&] { return started == 1; }));
  frames.Run();
  EXPECT_GT(performance.animations, 0);
  EXPECT_EQ(mixer.Gain(AudioGroup::Music), 0);
  // A muted film lets the music be heard. It is unmuted again before the stop, so that the gain of
  // 1 at the end comes from StopVideo and not from the muting.
  Settings::MuteVideos(true);
  EXPECT_EQ(mixer.Gain(AudioGroup::Music), 1);
  Settings::MuteVideos(false);
  Manager().StopVideo(player);
  Manager().StopVideo(player);
  frames.Run();
  EXPECT_EQ(mixer.Gain(AudioGroup::Music), 1);
  EXPECT_FALSE(player->IsEnabled());
  EXPECT_EQ(&Manager().PlayVideo(file, true, false), player.Get());
}

TEST_F(Sound, OnePieceOfMusicAtATime) {
  auto first = Tone(10), second = Tone(0.5);
  int stopped = 0;
  auto count = [&] { ++stopped; };
  Manager().StopMusic(true, count);
  EXPECT_THROW(Manager().PlayMusic(Ref<AudioShader>()), Engine::MissingArgument);
  EXPECT_THROW(Manager().PlayMusic(""), Engine::MissingArgument);
  EXPECT_FALSE(Manager().IsPlayingOrStarting());

  Manager().PlayMusic(second, 1, false);
  // Replaces the request above before a frame has run. The last argument is the start position,
  // and the clip begins in the coming frame: the time then reads 4 and not 4.5, although that
  // frame lasts 0.5 seconds.
  Manager().PlayMusic(first, 1, false, true, 4);
  EXPECT_TRUE(Manager().IsPlayingOrStarting());
  frames.Run(1, 0.5);
  EXPECT_EQ(Manager().MusicLength(), 10);
  EXPECT_NEAR(Manager().MusicTime(), 4, 0.01);
  Manager().PlayMusic(first, 1, true);  // goes on
  frames.Run(1, 0.25);
  EXPECT_NEAR(Manager().MusicTime(), 4.25, 0.01);

  // MusicVolume still tells the old piece's 1 after one second of fading; by 1.5 seconds the new
  // piece has taken over with 0.5. Another 0.75 seconds outlast its length of 0.5, and it does not
  // loop.
  Manager().PlayMusic(second, 0.5f, true, false);  // after the first has faded out
  frames.Run(4, 0.25);
  EXPECT_EQ(Manager().MusicVolume(), 1);
  frames.Run(2, 0.25);
  EXPECT_EQ(Manager().MusicVolume(), 0.5f);
  EXPECT_EQ(Manager().MusicLength(), 0.5f);
  frames.Run(3, 0.25);
  EXPECT_FALSE(Manager().IsPlaying());  // it has ended by itself
  Manager().PlayMusic(second, 1, false, false);
  frames.Run();
  EXPECT_TRUE(Manager().IsPlaying());

  // Has to be taken while the music plays, as there is no request to be had once it has stopped.
  auto resume = Manager().GetResumeMusicRequest(true);
  Manager().StopMusic(false, count);
  EXPECT_EQ(stopped, 1);
  EXPECT_FALSE(Manager().GetResumeMusicRequest(true));
  Manager().PlayMusic(*resume);
  frames.Run();
  EXPECT_EQ(Manager().MusicLength(), 0.5f);
  Manager().StopMusic(true, count);
  frames.Run(6, 0.25);
  EXPECT_EQ(stopped, 2);
}

TEST_F(Sound, StationsFadeInOnceTheyAreHeard) {
  auto radio = DataAsset::Create<TestRadio>();
  Manager().SetRadio(radio);
  Manager().PlayMusic("http://station", 0.5f, true);
  frames.Run();
  EXPECT_EQ(radio->url, "http://station");
  EXPECT_EQ(radio->volume, 0.5f);
  // From this call on the station counts as heard: the fade drops from its initial 1 to nearly 0
  // and is back within 1.25 seconds. The music volume of 0.5 is passed on separately.
  radio->started();
  frames.Run();
  EXPECT_LT(radio->fade, 0.1f);
  frames.Run(5, 0.25);
  EXPECT_EQ(radio->fade, 1);

  // The clip waits for two things, the fade-out and the radio's word that it has stopped. The test
  // holds the second back to show that 1.75 seconds of fading alone do not start the clip.
  Manager().PlayMusic(Tone(1), 1, true);
  frames.Run(7, 0.25);
  EXPECT_EQ(radio->fade, 0);
  EXPECT_EQ(radio->url, "");
  frames.Run();
  EXPECT_EQ(Manager().MusicLength(), 0);  // not before the station has stopped
  radio->stopped();
  frames.Run();
  EXPECT_EQ(Manager().MusicLength(), 1);
}

TEST_F(Sound, StationsPlayLikeVideos) {
  Engine::HttpClient http;
  Engine::Server server;
  server.Route("/station", [](auto&) { return Engine::MakeAnswer(200, Engine::MakeMovie(20, true)); });
  Manager().SetRadio(DataAsset::Create<AudioStreamProvider>());
  auto isHeard = [this] { return std::ranges::any_of(mixer.LastFrame(), [](float sample) { return sample != 0; }); };
  for (int i = 0; i < 2; ++i) {
    Manager().PlayMusic(server.Address("/station"), 1, true);
    EXPECT_TRUE(frames.RunUntil(isHeard));
    Manager().StopMusic(i == 0);
    EXPECT_TRUE(frames.RunUntil([&] { return !isHeard(); }));
  }
  bool isTold = false;
  const auto listening = Signal::AddListener<Signals::RadioError>([&](auto&) { isTold = true; });
  Manager().PlayMusic(server.Address("/no-station"), 1, true);
  EXPECT_TRUE(frames.RunUntil([&] { return isTold; }));
}

TEST_F(Sound, MusicMakesRoomForVoices) {
  // The flag is set before the signal, so a listener that asks IsAnyoneHeard during the dispatch
  // gets the new answer.
  auto speak = [](bool isHeard) {
    Surroundings::Instance()->isAnyoneHeard = isHeard;
    Signal::Dispatch(Signals::UserSpeakingChanged{});
  };
  Manager().PlayMusic(Tone(1), 1, false);
  frames.Run();
  speak(true);
  frames.Run(3, 0.1);
  EXPECT_NEAR(Manager().MusicDuckVolume(), 0.1f, 1e-5f);
  // Music goes down fast and returns slowly: 0.3 seconds are enough to reach 0.1, but after 2
  // seconds of quiet it is still below 0.5, and 1 is checked after 5.5.
  speak(false);
  frames.Run(20, 0.1);
  EXPECT_LT(Manager().MusicDuckVolume(), 0.5f);
  frames.Run(35, 0.1);
  EXPECT_EQ(Manager().MusicDuckVolume(), 1);

  speak(true);
  frames.Run(3, 0.1);
  // No signal is sent this time. The music still has to come back, so the manager cannot rely on
  // the signal alone.
  Surroundings::Instance()->isAnyoneHeard = false;  // they have left
  frames.Run(55, 0.1);
  EXPECT_EQ(Manager().MusicDuckVolume(), 1);

  speak(true);
  Manager().StopMusic(false);
  speak(false);
  Manager().PlayMusic(Tone(1), 1, false);
  frames.Run(1, 0.1);
  EXPECT_EQ(Manager().MusicDuckVolume(), 1);

  // In steps of 0.25 seconds, volumes[1] is read after 0.5 seconds, at the bottom, and volumes[5]
  // after 1.5, when the music is back at 1.
  Manager().DuckMusic(1, 0.5f, 0.5f);
  std::vector<float> volumes;
  for (int i = 0; i < 6; ++i) {
    frames.Run(1, 0.25);
    volumes.push_back(Manager().MusicDuckVolume());
  }
  EXPECT_EQ(volumes[1], 0);
  EXPECT_EQ(volumes[5], 1);
}

TEST_F(Sound, MusicStaysLowWhileOneJoinsVoices) {
  auto radio = DataAsset::Create<TestRadio>();
  Manager().SetRadio(radio);
  Manager().PlayMusic("http://station", 1, false);
  frames.Run();
  Surroundings::Instance()->isAnyoneHeard = true;
  Signal::Dispatch(Signals::UserSpeakingChanged{});
  frames.Run(4, 0.1);
  Manager().SetIsInVoice(true);
  frames.Run(4, 0.1);
  // Being in voice gives a factor of 0.7 and the duck one of 0.1, together 0.07. Once it is quiet
  // 0.7 remains, and leaving voice restores 1 without waiting for a frame.
  EXPECT_NEAR(radio->volume, 0.07f, 1e-5f);
  Surroundings::Instance()->isAnyoneHeard = false;
  Signal::Dispatch(Signals::UserSpeakingChanged{});
  frames.Run(60, 0.1);
  EXPECT_NEAR(radio->volume, 0.7f, 1e-5f);
  Manager().SetIsInVoice(false);
  EXPECT_EQ(radio->volume, 1);
}

TEST_F(Sound, MusicHasAnIntensity) {
  EXPECT_EQ(Manager().MusicIntensity(), 0);
  // The last reading comes after about 8.2 seconds, still within the 11 of the clip, so it is low
  // because of the silence and not because the music has ended.
  Manager().PlayMusic(Tone(1, 10), 1, false);
  frames.Run(2, 0.1);
  EXPECT_GT(Manager().MusicIntensity(), 0.1f);
  // The tone's 500 Hz lies between the first two numbers and outside the second two.
  EXPECT_GT(Manager().GetMusicIntensity(600, 400, false), 5 * Manager().GetMusicIntensity(2000, 3000, false));
  const float before = Manager().MusicIntensity();
  frames.Run(20, 0.1);
  EXPECT_GT(Manager().MusicIntensity(), before / 2);  // it falls slowly
  frames.Run(60, 0.1);
  EXPECT_LT(Manager().MusicIntensity(), before / 10);  // nobody has asked for long: it is measured anew
}

TEST_F(Sound, BoxesStopTheirLoops) {
  auto sounds = std::make_shared<GrabSoundSet>();
  sounds->legendaryLoop = sounds->legendaryCrackedLoop = Tone(1);
  Engine::Scene scene("box");
  auto& box = scene.AddNode("box").Add<GrabSounds>(sounds);
  // Counts loops by loudness. The mean of |sin| is 2 / pi, so one tone averages 16000 / 32768 *
  // 0.637, about 0.31, and dividing by that gives 1 for a single loop. Changing the amplitude in
  // Tone means changing this number.
  auto countPlaying = [this] {
    frames.Run(2, 0.1);
    double sum = 0;
    for (float sample : mixer.LastFrame()) sum += std::abs(sample);
    return SaturateRounded<int>(sum / static_cast<double>(mixer.LastFrame().size()) / 0.31);
  };
  box.Legendary_Loop();
  EXPECT_EQ(countPlaying(), 1);
  box.Legendary_Crack();
  EXPECT_EQ(countPlaying(), 1);
  box.SetEnabled(false);
  EXPECT_EQ(countPlaying(), 0);
}

TEST(SoundFiles, CanAllBePlayed) {
  auto read = [](Module& module, std::string_view name) {
    Engine::DataReader::ReadFile(fmt::format("assets/modules/{}.json", name),
                                 [&](auto& fields) { module.ReadFields(fields); });
  };
  Sounds sounds;
  AVManager manager;
  read(sounds, "Sounds");
  read(manager, "AVManager");
  EXPECT_TRUE(manager.Radio());
  auto grab = DataAsset::Load<GrabSoundSet>("sounds/Grab");
  auto reveal = DataAsset::Load<ItemRevealSoundSet>("sounds/ItemReveal");

  const std::set<std::string> others{"sounds/Grab", "sounds/ItemReveal", "sounds/Radio", "sounds/HapticsLight"};
  const auto assets = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets";
  for (auto& file : std::filesystem::recursive_directory_iterator(assets / "sounds")) {
    auto name = file.path().lexically_relative(assets).replace_extension().string();
    if (file.path().extension() != ".json" || others.contains(name)) continue;
    EXPECT_TRUE(DataAsset::Load<AudioShader>(name)->GetRandomClip()) << name;
  }
}

// Pages name them in code, modules, scenes and worlds in files.
TEST(SoundFiles, AreAllPlayedBySomething) {
  // canonical resolves a linked assets folder to its real place, whose parent has to hold src and
  // art as well.
  const auto assets = canonical(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets");
  std::string all;
  for (auto* folder : {"src", "assets", "art/worlds"}) {
    for (auto& file : std::filesystem::recursive_directory_iterator(assets.parent_path() / folder)) {
      // Headers are not read, so a sound named nowhere but in a .h file fails the test.
      if (file.path().extension() == ".cpp" || file.path().extension() == ".json") all += ReadFile(file.path());
    }
  }
  const std::set<std::string> others{"Grab", "ItemReveal", "Radio"};  // what plays sounds
  for (auto& file : std::filesystem::recursive_directory_iterator(assets / "sounds")) {
    const auto name = file.path().lexically_relative(assets / "sounds").replace_extension().string();
    if (file.path().extension() != ".json" || others.contains(name)) continue;
    // A name with a folder may be quoted without the sounds/ prefix. A bare one must carry it,
    // since a short word could be quoted for other reasons. The quotes keep a name from matching
    // inside a longer one.
    const bool isOfPage = name.contains('/') && all.contains('"' + name + '"');
    EXPECT_TRUE(isOfPage || all.contains("\"sounds/" + name + '"')) << name;
  }
}

namespace {

struct TestParticles final : Engine::ParticleSystem {
  bool isPlaying = false;
  int stopped = 0;
  void Play() override { isPlaying = true; }
  bool IsPlaying() const override { return isPlaying; }
  void Stop() override {
    isPlaying = false;
    ++stopped;
  }
};
struct TestParticlesTemplate final : Engine::NodeTemplate {
  void Build(Engine::Node& node) const override { node.Add<TestParticles>(); }
};
DATA_CLASS(TestParticlesTemplate)

}  // namespace

TEST(VFXManager, LendsEffectsInTurn) {
  AsyncFrames frames;
  VFXManager effects;
  Engine::DataReader::ReadFile("assets/../tests/device/assets/VFXManager.json",
                               [&](auto& fields) { effects.ReadFields(fields); });
  effects.LoadAsync(nullptr).Take();
  // Plays what it gets, because an effect counts as busy while it is playing. The cast holds as
  // long as the test's assets build TestParticles.
  auto get = [&](const char* id) {
    auto* found = effects.GetParticleSystem(fmt::format("../tests/device/assets/{}", id));
    if (found) found->Play();
    return static_cast<TestParticles*>(found);
  };
  EXPECT_EQ(get("Smoke"), nullptr);
  auto* sparks = get("Sparks");
  EXPECT_TRUE(sparks->Owner().IsActive());
  EXPECT_EQ(get("Sparks"), sparks);  // there is only one: it begins again
  EXPECT_EQ(sparks->stopped, 1);

  auto *first = get("Confetti"), *second = get("Confetti"), *third = get("Confetti");
  EXPECT_EQ((std::set{first, second, third}.size()), 3u);
  // Lets one of three busy effects end without Stop. The free one must be lent next, before one
  // that is still playing is cut short.
  second->isPlaying = false;
  EXPECT_EQ(get("Confetti"), second);
  effects.Unload();
  EXPECT_EQ(get("Sparks"), nullptr);
}

}  // namespace Vaziza
