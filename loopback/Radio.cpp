/*
 * Serves invented radio stations: one route lists them as XML, the other answers with a WAV file
 * composed on request. A Tune turns the name into a seed, mixes eight bars of voices into one
 * sample buffer in its constructor, and Wave writes that buffer out as a file. The addresses in
 * the list come from StationPath and lead back to the first route. No sound is stored, so a
 * station stays the same only because its name yields the same random draws in the same order.
 */
#include "loopback/Radio.h"

#include <numbers>
#include <random>

#include "base/Text.h"
#include "net/Url.h"

namespace Vaziza::Loopback {

using Engine::MakeAnswer;
using Engine::ServerRequest;

namespace {

constexpr std::string_view Folder = "/radio/", Directory = "/xml/stations/byname/";
constexpr int Rate = 22050, Bars = 8, Repetitions = 10;
constexpr std::array Stations = {"Left Shoe First",    "Side B, all of it", "Sea (live)",     "Spoons in cups", "Pages",
                                 "Give Back the Shroom", "Pew, pew, pew",     "Fire, crackling", "Sausages, slowly"};

// Eight bars that go round for ever: soft chords, a bass, and a melody of five notes, which mostly says things twice.
class Tune {
 public:
  explicit Tune(std::string_view name) {
    // FNV-1a hash of the name, with that algorithm's two constants. Adding, dropping or moving a
    // Pick further down shifts the draws after it and so changes the tunes.
    uint32_t seed = 2166136261;
    for (char letter : name) seed = (seed ^ uint8_t(letter)) * 16777619;
    _random.seed(seed);
    const float beat = 60.0f / float(Pick(72, 112));
    const int root = Pick(45, 52);
    using Chords = std::array<int, 4>;
    // Semitones above the root, a chord to a bar. 9 and 4 get a minor third below, the others a
    // major one.
    constexpr std::array progressions{Chords{0, 9, 5, 7}, Chords{0, 5, 9, 7}, Chords{9, 5, 0, 7}, Chords{0, 4, 5, 7}};
    const auto& chords = progressions[size_t(Pick(0, 3))];
    // Has to precede the first Add, which wraps around by this size. At 100 beats a minute a beat
    // lasts 0.6 s, so 0.6 * 4 * 8 * 22050 makes about 423360 samples, or 19.2 s.
    _samples.resize(size_t(beat * 4 * Bars * Rate));
    std::array<int, 32> melody;  // eighths of four bars; -1: a pause
    // A random walk over scale steps, which moves on during pauses too; the clamp keeps it within
    // 0 to 8.
    for (int step = 3; int& note : melody) {
      step = std::clamp(step + Pick(-2, 2), 0, 8);
      note = Pick(0, 9) < 5 ? step : -1;
    }
    for (int bar = 0; bar < Bars; ++bar) {
      const float start = float(bar) * 4 * beat;
      const int chord = chords[size_t(bar % 4)];
      const bool isMinor = chord == 9 || chord == 4;
      for (int interval : {0, isMinor ? 3 : 4, 7}) {
        Add(start, 4 * beat, root + 12 + chord + interval, {.gain = 0.05f, .attack = 0.35f, .decay = 3 * beat});
      }
      for (float at : {0.0f, 2.5f}) {
        Add(start + at * beat, beat * 1.5f, root - 12 + chord, {.gain = 0.16f, .attack = 0.01f, .decay = 0.5f});
      }
      for (int eighth = 0; eighth < 8; ++eighth) {
        const int step = melody[size_t(bar % 4 * 8 + eighth)];
        constexpr std::array scale = {0, 2, 4, 7, 9};
        // The draw happens only for sounding notes from the fifth bar on, where one in five is
        // dropped so that the repeat differs a little.
        const bool isLeftOut = step < 0 || (bar >= 4 && Pick(0, 4) == 0);
        if (isLeftOut) continue;
        // Steps beyond the five notes go up an octave: step 7 is scale[2] = 4 plus 12, so 16
        // semitones above root + 24.
        const int note = root + 24 + scale[size_t(step % 5)] + 12 * (step / 5);
        Add(start + float(eighth) * beat / 2, 1, note, {.gain = 0.08f, .attack = 0.004f, .decay = 0.25f});
        // A quieter echo, three eighths later. In the last bar it can pass the end, and Add
        // carries it over to the start.
        const float echo = start + float(eighth + 3) * beat / 2;
        Add(echo, 1, note, {.gain = 0.025f, .attack = 0.004f, .decay = 0.25f});
      }
    }
  }

  std::string Wave() const {
    std::string sound;
    // Voices add up and may exceed 1, which would not fit in 16 bits without the clamp.
    for (float sample : _samples) Write(sound, int16_t(std::clamp(sample, -1.0f, 1.0f) * 32767));
    const auto size = uint32_t(sound.size()) * Repetitions;
    std::string file = "RIFF";
    // RIFF counts what follows this field: the samples of all repetitions and the other 36 bytes
    // of the 44-byte header.
    Write(file, size + 36);
    file += "WAVEfmt ";
    Write(file, uint32_t(16));
    Write(file, uint16_t(1));  // samples as they are
    Write(file, uint16_t(1));
    Write(file, uint32_t(Rate));
    Write(file, uint32_t(Rate * 2));
    Write(file, uint16_t(2));
    Write(file, uint16_t(16));
    file += "data";
    Write(file, size);
    for (int i = 0; i < Repetitions; ++i) file += sound;
    return file;
  }

 private:
  struct Voice {
    float gain, attack, decay;
  };
  // The argument's type decides how many bytes are written, hence the casts in Wave.
  template <class N>
  static void Write(std::string& out, N number) {
    out.append(reinterpret_cast<const char*>(&number), sizeof number);
  }
  int Pick(int from, int to) { return from + int(_random() % uint32_t(to - from + 1)); }
  // What sounds longer than the tune goes on at its beginning.
  void Add(float start, float length, int note, Voice voice) {
    // Phase per sample, with notes numbered as in MIDI: 69 is 440 Hz, and 12 more doubles it.
    const float step = 440 * std::exp2(float(note - 69) / 12) * 2 * std::numbers::pi_v<float> / Rate;
    const auto first = size_t(start * Rate), count = size_t(length * Rate);
    for (size_t i = 0; i < count; ++i) {
      const float time = float(i) / Rate, end = length - time;
      // Ramps up over the attack and down over the last 0.05 s, so that a note neither starts nor
      // stops with a click.
      const float level = std::min({time / voice.attack, 1.0f, end / 0.05f}) * std::exp(-time / voice.decay);
      const float phase = float(i) * step;
      _samples[(first + i) % _samples.size()] += voice.gain * level * (std::sin(phase) + 0.25f * std::sin(2 * phase));
    }
  }

  std::minstd_rand _random;
  std::vector<float> _samples;
};

}  // namespace

std::string StationPath(std::string_view name) { return fmt::format("{}{}.wav", Folder, EscapeUrl(name)); }

void AddRadio(Engine::Server& server) {
  server.Route(std::string(Folder), [](const ServerRequest& request) {
    // All that follows the folder is the seed, the extension included, so names that aren't in
    // Stations play as well.
    const Tune tune(std::string_view(request.path).substr(Folder.size()));
    return MakeAnswer(200, tune.Wave(), {{"Content-Type", "audio/wav"}});
  });
  server.Route(std::string(Directory), [&server](const ServerRequest& request) {
    const std::string text = ToLower(request.path.substr(Directory.size()));
    std::string stations;
    const bool isFirst = request.query.find("offset=0") != std::string::npos;
    for (std::string_view name : Stations) {
      // Everything is told at offset 0 and nothing at later ones, which ends the paging. An empty
      // text matches each name, just as "hits" does.
      if (!isFirst || (text != "hits" && ToLower(name).find(text) == std::string::npos)) continue;
      stations += fmt::format(R"(<station name="{}" url="{}"/>)", name, server.Address(StationPath(name)));
    }
    return MakeAnswer(200, "<result>" + stations + "</result>", {{"Content-Type", "application/xml"}});
  });
}

}  // namespace Vaziza::Loopback
