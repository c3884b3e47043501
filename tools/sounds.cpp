/*
 * Computes short clips and a loop of music from lists of notes, and writes each as an .ogg file
 * into the given folder. Add mixes one note after another into a row of samples, WriteWave brings
 * them to a common peak and stores them as 16-bit mono, and Engine::TrimAudio makes the final file
 * of that. The strength of a note therefore counts only in relation to others in its clip. The
 * music takes one more step: what sounds past its end is mixed into its beginning, so that it can
 * be repeated without a gap.
 */
#include <filesystem>
#include <fstream>
#include <numbers>
#include <random>

#include "engine/video/MediaProcessor.h"

// make-sounds FOLDER
//
// Makes the sounds of the interface: the clips that the files in assets/sounds name. Run it after a change here, and
// commit what it wrote.
namespace Vaziza {

namespace {

// Samples per second, for the computation as well as for the header of the file.
constexpr int Rate = 48000;

// Chooses the source of the sound and its course of loudness in Add. Soft and Pad have the same
// partials and differ only in loudness.
enum Timbre {
  Soft,  // nearly a pure tone
  Bell,
  Air,  // noise around the pitch
  Pad,  // comes and goes slowly
};

struct Note {
  double at, length;  // seconds
  // In hertz, gliding from one to the other. Both have to be above 0, as Add divides by the first
  // and takes powers of their ratio.
  double from, to;    // pitch
  double strength = 1;
  Timbre timbre = Soft;
};

struct Clip {
  std::string_view name;
  std::vector<Note> notes;
};

// Pitches of a major scale: friendly together, in whatever order.
constexpr double C5 = 523.25, E5 = 659.26, G5 = 783.99, A5 = 880, C6 = 1046.5, E6 = 1318.51,
                 G6 = 1567.98, C7 = 2093;

// Copies a note, each time a little stronger, up to 1. The gap is multiplied after each step: Spin
// begins at 0, 0.05 and 0.104 seconds and slows down, while the factor of Roll is below 1, so it
// gets faster.
std::vector<Note> Repeat(int count, double every, double speedUp, Note note) {
  std::vector<Note> notes;
  double at = note.at;
  for (int i = 0; i < count; ++i, at += every, every *= speedUp) {
    note.at = at;
    notes.push_back(note);
    note.strength = std::min(1.0, note.strength * 1.03);
  }
  return notes;
}

// Times count from the start of the clip, and notes may overlap. {0, 0.05, 3000, 2000, 0.3, Air}
// is a faint noise of 50 ms that falls from 3000 to 2000 hertz.
const Clip Clips[] = {
    {"Tick", {{0, 0.03, C7, C7, 0.5}}},
    {"Click", {{0, 0.05, C6, A5}, {0, 0.02, 3000, 2000, 0.3, Air}}},
    {"Pop", {{0, 0.09, C5, C6}}},
    {"Thud", {{0, 0.14, 180, 90}, {0, 0.05, 500, 300, 0.4, Air}}},
    {"Step", {{0, 0.06, 150, 90, 0.5}, {0, 0.05, 1100, 500, 1, Air}}},
    {"Up", {{0, 0.08, G5, G5}, {0.06, 0.14, C6, C6}}},
    {"Down", {{0, 0.08, C6, C6}, {0.06, 0.14, G5, G5}}},
    {"Done", {{0, 0.1, C5, C5}, {0.08, 0.1, E5, E5}, {0.16, 0.3, G5, G5, 1, Bell}}},
    {"Chime", {{0, 0.5, E6, E6, 0.8, Bell}, {0.1, 0.7, C6, C6, 1, Bell}}},
    {"Alert", {{0, 0.25, A5, A5, 1, Bell}, {0.18, 0.5, A5, A5, 1, Bell}}},
    {"Like", {{0, 0.07, E5, G5}, {0.06, 0.07, A5, C6}, {0.12, 0.35, E6, E6, 0.9, Bell}}},
    {"Lock", {{0, 0.04, 1500, 900, 1, Air}, {0.09, 0.07, 900, 500, 1, Air}, {0.09, 0.12, 240, 160}}},
    {"Whoosh", {{0, 0.35, 500, 2600, 1, Air}}},
    {"Welcome",
     {{0, 0.6, C5, C5, 1, Bell}, {0.1, 0.6, E5, E5, 1, Bell}, {0.2, 0.6, G5, G5, 1, Bell}, {0.3, 1, C6, C6, 1, Bell}}},
    {"Shutter", {{0, 0.05, 3500, 2500, 1, Air}, {0.08, 0.08, 2200, 1500, 0.8, Air}}},
    {"Spin", Repeat(16, 0.05, 1.08, {0, 0.04, 1900, 1400, 0.6, Air})},
    {"Roll", Repeat(60, 0.045, 0.985, {0, 0.07, 220, 170, 0.2, Air})},
    {"Flip", {{0, 0.12, 1200, 3200, 1, Air}, {0.09, 0.03, 2500, 1500, 0.8, Air}}},
    {"Coins", {{0, 0.2, E6, E6, 0.8, Bell}, {0.07, 0.2, G6, G6, 0.8, Bell}, {0.13, 0.4, C7, C7, 0.8, Bell}}},
    {"Reveal",
     {{0, 0.3, 400, 3000, 0.4, Air}, {0.1, 0.9, C5, C5, 1, Bell}, {0.1, 0.9, G5, G5, 1, Bell},
      {0.2, 1, E6, E6, 0.7, Bell}}},
    {"Fanfare",
     {{0, 0.2, G5, G5, 1, Bell}, {0.14, 0.2, C6, C6, 1, Bell}, {0.28, 0.2, E6, E6, 1, Bell},
      {0.42, 1.4, G6, G6, 1, Bell}, {0.42, 1.4, C6, C6, 1, Bell}, {0.42, 1.4, E6, E6, 0.7, Bell}}},
    {"Crack", {{0, 0.03, 4000, 2500, 1, Air}, {0.05, 0.05, 3000, 1500, 0.9, Air}, {0.12, 0.12, 1800, 700, 1, Air}}},
    {"Rattle", Repeat(9, 0.055, 1, {0, 0.05, 900, 600, 0.8, Air})},
    {"Shimmer", Repeat(12, 0.125, 1, {0, 0.12, C6, G6, 0.4})},  // ends where it begins
};

// What is heard in rooms without music of their own: four chords, three times, under a tune that never hurries.
struct Music {
  static constexpr double Beat = 60 / 72.0;
  // Keys as in Pitch. The first of each chord is its bass, which Notes plays apart from the
  // others.
  static constexpr int Chords[][4] = {{41, 57, 60, 64}, {40, 55, 59, 62}, {38, 57, 60, 65}, {36, 55, 59, 64}};
  struct Tone {
    double beat;
    int key;
  };
  // Beats count from the start of the whole piece, which has 48.
  static constexpr Tone Tune[] = {
      {0, 76}, {1.5, 72}, {2.5, 69}, {4, 71}, {5.5, 74}, {8, 69}, {9, 72}, {10, 76}, {11, 74}, {12, 67}, {14.5, 71},
      {16, 72}, {17, 76}, {18.5, 81}, {20, 79}, {22.5, 74}, {24, 77}, {25.5, 76}, {26.5, 72}, {28, 74}, {30, 67},
      {33, 69}, {34.5, 72}, {37, 67}, {38.5, 71}, {41, 72}, {42.5, 69}, {44, 67}, {46, 64}};

  // 12 keys are an octave, which doubles the pitch: 69 is 440 hertz, 81 is 880 and 57 is 220.
  static double Pitch(int key) { return 440 * std::pow(2, (key - 69) / 12.0); }  // those of a piano, from 21 on
  static std::vector<Note> Notes() {
    std::vector<Note> notes;
    // 12 bars of 4 beats are the 48 beats that main cuts the music to; change both together.
    for (int bar = 0; bar < 12; ++bar) {
      const double at = bar * 4 * Beat;
      const auto& chord = Chords[bar % 4];
      // The second bass note ends at beat 5, one beat into the next bar.
      for (const double beat : {0.0, 2.5}) {
        notes.push_back({at + beat * Beat, 2.5 * Beat, Pitch(chord[0]), Pitch(chord[0]), 0.8});
      }
      for (const int key : std::span(chord).subspan(1)) {
        // Longer than the bar of 4 beats, so that one chord fades out while the next fades in.
        notes.push_back({at, 4.6 * Beat, Pitch(key), Pitch(key), 0.14, Pad});
      }
    }
    for (const auto& tone : Tune) {
      notes.push_back({tone.beat * Beat, 2.4, Pitch(tone.key), Pitch(tone.key), 0.3, Bell});
    }
    return notes;
  }
};

// Phase is in radians, and age goes from 0 to 1 over the note. The upper partials of a bell are no
// whole multiples of its pitch, and they die away faster than the lowest one.
double Partials(Timbre timbre, double phase, double age) {
  if (timbre == Soft || timbre == Pad) return std::sin(phase) + 0.15 * std::sin(2 * phase);
  return std::sin(phase) + 0.4 * std::exp(-4 * age) * std::sin(2.76 * phase) +
         0.2 * std::exp(-8 * age) * std::sin(5.4 * phase);
}

void Add(std::vector<double>& samples, const Note& note) {
  // The same seed for each note, so noise doesn't change from run to run.
  std::minstd_rand random(7);
  std::uniform_real_distribution<double> noise(-1, 1);
  const auto first = static_cast<size_t>(note.at * Rate), count = static_cast<size_t>(note.length * Rate);
  // Only ever grows: a short note after a long one must not cut it off.
  samples.resize(std::max(samples.size(), first + count));
  double phase = 0, low = 0, band = 0;
  for (size_t i = 0; i < count; ++i) {
    const double age = static_cast<double>(i) / static_cast<double>(count);
    // Glides by equal ratios in equal times, as pitch is heard: from C5 to C6 it is at about 740
    // hertz halfway, not at 785.
    const double pitch = note.from * std::pow(note.to / note.from, age);
    double value;
    if (note.timbre == Air) {  // a filter that lets the noise around the pitch through
      // The filter keeps its state in low and band from sample to sample. It becomes unstable if
      // the step gets large, so pitches have to stay far below Rate; the highest here, 4000, gives
      // about 0.52.
      const double step = 2 * std::sin(std::numbers::pi * pitch / Rate);
      low += step * band;
      band += step * (noise(random) - low - 0.7 * band);
      value = 1.5 * band;
    } else {
      // Summed up step by step, because the pitch changes on the way; multiplying the current
      // pitch by the time would give wrong frequencies in a glide.
      phase += 2 * std::numbers::pi * pitch / Rate;
      value = Partials(note.timbre, phase, age);
    }
    // Rises within 2 ms, or 96 samples, since a sudden start would click.
    const double attack = std::min(1.0, static_cast<double>(i) / (0.002 * Rate));
    // A pad rises in its first fifth and falls in its last. The others die away, and the factor (1
    // - age) takes them down to nothing, where the exponential alone would break off at about
    // 0.018.
    const double loudness = note.timbre == Pad ? std::min({1.0, 5 * age, 5 * (1 - age)})
                                               : attack * std::exp(-4 * age) * (1 - age);
    samples[first + i] += note.strength * value * loudness;
  }
}

void WriteWave(const std::filesystem::path& file, const std::vector<double>& samples, double peak) {
  // All samples are divided by the loudest, so at least one has to differ from 0.
  double loudest = 0;
  for (double sample : samples) loudest = std::max(loudest, std::abs(sample));
  std::string bytes = "RIFF....WAVEfmt ";
  // Lowest byte first, as the format wants it: 48000 becomes 80 BB 00 00. Negative samples come
  // out in two's complement.
  auto append = [&](uint32_t number, int size) {
    for (; size-- > 0; number >>= 8) bytes += static_cast<char>(number);
  };
  append(16, 4), append(1, 2), append(1, 2), append(Rate, 4), append(Rate * 2, 4), append(2, 2), append(16, 2);
  bytes += "data";
  append(static_cast<uint32_t>(samples.size() * 2), 4);
  for (double sample : samples) append(static_cast<uint32_t>(SaturateRounded<int16_t>(sample / loudest * peak)), 2);
  // The stream is closed at the end of this line, so the file is complete when the caller reads
  // it.
  std::ofstream(file, std::ios::binary) << bytes;
}

}  // namespace

}  // namespace Vaziza

int main(int count, char** arguments) {
  using namespace Vaziza;
  if (count != 2) return fmt::print("make-sounds FOLDER\n"), 1;
  const std::filesystem::path folder = arguments[1];
  // The folder has to exist, as a stream doesn't create it. One temporary file serves all clips in
  // turn.
  auto write = [&](std::string_view name, const std::vector<double>& samples, double peak = 24000) {
    const auto wave = folder / "temporary.wav";
    WriteWave(wave, samples, peak);
    Engine::TrimAudio(wave, folder / fmt::format("{}.ogg", name), 60);
    std::filesystem::remove(wave);
  };
  auto play = [](const std::vector<Note>& notes) {
    std::vector<double> samples;
    for (auto& note : notes) Add(samples, note);
    return samples;
  };
  for (auto& clip : Clips) write(clip.name, play(clip.notes));
  auto music = play(Music::Notes());
  // 40 seconds, or 1,920,000 samples. The last bass note lasts until beat 49, so there is a tail
  // to move.
  const auto length = static_cast<size_t>(48 * Music::Beat * Rate);  // what rings on is heard at the beginning again
  for (size_t i = length; i < music.size(); ++i) music[i - length] += music[i];
  music.resize(length);
  // A third of the peak of the clips.
  write("Music", music, 8000);  // behind all others
}
