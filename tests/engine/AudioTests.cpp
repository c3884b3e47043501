/*
 * Checks mixing, position, streams, lifetime and decoding of sounds with generated tones and a
 * mixer that makes no audible output. A test starts a source, runs frames of known length, and
 * measures the samples of the mixer's last frame for each ear. Changes of volume or place are
 * smoothed, so tests usually let one measured frame pass before they look at the next. The later
 * tests feed a stream by hand, drop a clip on another thread, and decode small files from memory.
 */
#include <numbers>
#include <thread>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"
#include "engine/video/MediaError.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

constexpr int Rate = 48000;

// A strength of 1 is the full range of 16 bits. The channels are interleaved and get the same
// value.
Ref<AudioClip> Tone(double frequency, double seconds, double strength = 0.5, int channels = 1, int rate = Rate) {
  std::vector<int16_t> samples;
  for (int i = 0; i < seconds * rate; ++i) {
    auto value = std::sin(2 * std::numbers::pi * frequency * i / rate) * strength * 32767;
    for (int c = 0; c < channels; ++c) samples.push_back(static_cast<int16_t>(value));
  }
  return std::make_shared<AudioClip>(std::move(samples), channels, rate);
}

struct AudioTest : testing::Test {
  Frames frames;
  Scene scene{"sounds"};
  AudioMixer mixer{AudioMixer::Output::Silent};
  Node& node = scene.AddNode("source");
  AudioSource& source = node.Add<AudioSource>();

  AudioTest() { frames.Run(); }  // the first one takes no time

  // The strength of the sound in a frame of a tenth of a second: a tone of 0.5 has 0.35.
  std::array<double, 2> Hear() {
    frames.Run(1, 0.1);
    std::array<double, 2> sum{};
    auto samples = mixer.LastFrame();
    // Left and right samples alternate, so the remainder picks the ear, and half of all samples
    // belong to each. A sine with a peak of 0.5 gives 0.5 / √2 = 0.354.
    for (size_t i = 0; i < samples.size(); ++i) sum[i % 2] += double(samples[i]) * samples[i];
    for (auto& each : sum) each = std::sqrt(each / static_cast<double>(samples.size() / 2));
    return sum;
  }
};

}  // namespace

TEST_F(AudioTest, MixesGroupsAndSourceVolumes) {
  source.SetClip(Tone(1000, 1, 0.5, 2));
  source.SetLooping(true);
  source.Play();
  Hear();
  EXPECT_NEAR(Hear()[0], 0.354, 0.01);
  source.SetVolume(0.5);
  Hear();  // changes are smooth
  EXPECT_NEAR(Hear()[1], 0.177, 0.01);
  // The source isn't in this group yet, so nothing may change.
  mixer.SetVolume(AudioGroup::Music, -80);
  Hear();
  EXPECT_NEAR(Hear()[0], 0.177, 0.01);
  source.SetGroup(AudioGroup::Music);
  Hear();
  EXPECT_EQ(Hear()[0], 0);
  // Silent isn't stopped: it goes on playing and can be heard again later.
  EXPECT_TRUE(source.IsPlaying());
  // This many decibels halve the strength. With the source's own half, 0.354 becomes 0.088.
  mixer.SetVolume(AudioGroup::Music, -6.0206f);
  Hear();
  EXPECT_NEAR(Hear()[0], 0.088, 0.01);
  node.SetActive(false);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, OneShotsOverlapAndEnd) {
  auto shot = Tone(1000, 0.35, 0.25, 2);
  source.PlayOneShot(shot);
  // Two tones of 0.25 in step add up to one of 0.5.
  source.PlayOneShot(shot);
  Hear();
  EXPECT_NEAR(Hear()[0], 0.354, 0.01);
  EXPECT_TRUE(source.IsPlaying());
  // Half a second has passed by then, more than the 0.35 of the shots.
  for (int i = 0; i < 3; ++i) Hear();
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(Hear()[0], 0);
}

TEST_F(AudioTest, KnowsAndSetsItsPosition) {
  source.SetClip(Tone(100, 1, 0.5, 1, 24000));
  source.SetPosition(0.5);
  source.Play();
  EXPECT_EQ(source.PositionInSamples(), 12000);
  // A tenth of a second at double speed is 24000 × 0.1 × 2 = 4800 samples. The next two frames
  // would lead to 26400, past the end at 24000, so it stops.
  source.SetPitch(2);
  frames.Run(1, 0.1);
  EXPECT_NEAR(source.PositionInSamples(), 12000 + 4800, 50);
  frames.Run(2, 0.1);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, ShowsThePitchOfWhatPlays) {
  std::array<float, AudioSource::SpectrumSize> bands;
  source.ReadSpectrum(bands);
  EXPECT_EQ(std::ranges::max(bands), 0);
  // The frequency is a whole multiple of 24000 / 1024, so the tone falls right into band 100 and
  // hardly spills into others. Its height is the full strength times the volume of 0.5.
  source.SetClip(Tone(100 * 24000.0 / 1024, 1, 1, 2, 24000));
  source.SetVolume(0.5);
  source.Play();
  frames.Run(1, 0.1);
  source.ReadSpectrum(bands);
  EXPECT_EQ(std::ranges::max_element(bands) - bands.begin(), 100);
  EXPECT_NEAR(bands[100], 0.5, 0.02);
  EXPECT_LT(bands[110], 0.001);
}

TEST_F(AudioTest, ComesFromItsPlace) {
  source.SetRange(10);
  source.SetClip(Tone(1000, 1, 0.5, 2));
  source.Play();
  node.SetPosition({2, 0, 0});
  frames.Run();
  Hear();
  auto near = Hear();
  EXPECT_GT(near[1], near[0] * 2);
  // The source was 2 to the right and is now 4 to the left: the louder side changes, and twice the
  // distance leaves half the strength.
  mixer.SetListener({6, 0, 0});
  Hear();
  auto far = Hear();
  EXPECT_GT(far[0], far[1] * 2);
  EXPECT_NEAR(far[0], near[1] / 2, 0.01);
  source.SetSpread(360);
  Hear();
  auto around = Hear();
  EXPECT_NEAR(around[0], around[1], 0.02);
  source.SetSpread(0);
  // Mostly independent of its place now, so the ear turned away hears much more than before.
  source.SetSpatialBlend(0.3f);
  Hear();
  EXPECT_GT(Hear()[1], far[1] * 2);
}

TEST_F(AudioTest, SoundsHigherWhileItComesNearer) {
  source.SetRange(100);
  source.SetClip(Tone(1000, 2));
  source.Play();
  float place = 60;
  auto waves = [&] {  // in a tenth of a second
    int count = 0;
    for (int i = 0; i < 3; ++i) {
      // 3 nearer in each tenth of a second is a speed of 30. With sound at roughly 340 that raises
      // 1000 Hz to about 1100, or 110 waves in a tenth of a second.
      node.SetPosition({0, 0, place -= 3});
      frames.Run(1, 0.1);
    }
    const auto samples = mixer.LastFrame();
    // Counts where the left ear's samples rise through zero, which happens once in a wave.
    for (size_t i = 2; i < samples.size(); i += 2) count += samples[i - 2] < 0 && samples[i] >= 0;
    return count;
  };
  EXPECT_NEAR(waves(), 110, 3);
  source.SetDoppler(0);
  EXPECT_NEAR(waves(), 100, 1);
}

TEST_F(AudioTest, TheImportantOnesAreHeardAmongMany) {
  auto& crowd = scene.AddNode("crowd").Add<AudioSource>();
  // The crowd makes no sound, so whatever is heard comes from the source. It has to find a place
  // among 300 others and keep it when ten more start after it.
  crowd.SetVolume(0);
  crowd.SetPriority(200);
  const auto murmur = Tone(100, 2, 0.1);
  for (int i = 0; i < 300; ++i) crowd.PlayOneShot(murmur);
  source.SetClip(Tone(1000, 2, 0.5, 2));
  source.Play();
  for (int i = 0; i < 10; ++i) crowd.PlayOneShot(murmur);
  Hear();
  EXPECT_NEAR(Hear()[0], 0.354, 0.01);
}

TEST_F(AudioTest, StreamsGoOnWhenTheyHadRunDry) {
  auto stream = std::make_shared<AudioStream>(2, Rate);
  // The time is that of the stream, not of the mixer; heard is measured on the same scale.
  auto write = [&](double time) {
    auto tone = Tone(1000, 0.1, 0.5, 2);
    stream->Write({{tone->Samples().begin(), tone->Samples().end()}, time});
  };
  write(5);
  write(5.1);
  source.SetStream(stream);
  frames.Run();
  EXPECT_NEAR(Hear()[0], 0.354, 0.02);
  EXPECT_NEAR(stream->heard, 5.016, 0.01);
  for (int i = 0; i < 3; ++i) Hear();
  EXPECT_EQ(Hear()[0], 0);
  // With nothing left to play, the time stops at the end of the last piece, 5.1 + 0.1.
  EXPECT_NEAR(stream->heard, 5.2, 0.001);
  write(7);
  stream->volume = 0.5;
  frames.Run();
  EXPECT_GT(Hear()[0], 0.1);
  stream->isPaused = true;
  Hear();
  EXPECT_EQ(Hear()[0], 0);
}

TEST_F(AudioTest, DiesWithItsNodeAndOnAnyThread) {
  auto clip = Tone(1000, 1);
  Handle<AudioSource> handle(&source);
  source.SetClip(clip);
  source.Play();
  node.Destroy();
  EXPECT_FALSE(handle);
  frames.Run(2);
  EXPECT_EQ(Hear()[0], 0);
  constexpr ALuint buffer = 1;  // the first on this device
  // The source has let go of the clip by now, so this drops the last reference, away from the main
  // thread. The buffer has to wait for the next frame there.
  std::jthread([clip = std::move(clip)]() mutable { clip.reset(); }).join();
  EXPECT_TRUE(alIsBuffer(buffer));
  frames.Run();
  EXPECT_FALSE(alIsBuffer(buffer)) << "it dies on the main thread";
}

TEST(AudioClipTest, DecodesAndRefuses) {
  // The lengths are given because the zero bytes would otherwise end the strings early.
  std::string wave("RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\2\0\x40\x1f\0\0\0\x7d\0\0\4\0\x10\0data\x08\0\0\0", 44);
  wave += std::string("\1\0\2\0\3\0\4\0", 8);
  auto clip = AudioClip::Decode(wave);
  EXPECT_EQ(clip->channels, 2);
  EXPECT_EQ(clip->sampleRate, 8000);
  EXPECT_TRUE(std::ranges::equal(clip->Samples(), std::array{1, 2, 3, 4}));
  EXPECT_THROW(AudioClip::Decode("not a sound"), MediaError);
  EXPECT_THROW(AudioClip::Decode(""), MediaError);
  // A playlist merely names other files, so it is refused like any other text.
  EXPECT_THROW(AudioClip::Decode("#EXTM3U\n#EXTINF:1,\n/etc/passwd\n"), MediaError);
}

}  // namespace Vaziza::Engine
