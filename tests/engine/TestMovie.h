/*
 * Builds the bytes of a RIFF movie in memory, so that tests need no media files. Small lambdas
 * write numbers and nest chunks; each frame goes into the movie data and at once into an index,
 * and the headers are put in front at the end. The picture is the first stream and the sound the
 * second, and the ids 00db and 01wb rely on that order.
 */
#pragma once

namespace Vaziza::Engine {

// An uncompressed movie of ten frames a second: the upper half of frame i has the grey 20 * i, the lower half 250. Its
// sound is a tone of 1000 Hz.
inline std::string MakeMovie(int frames, bool sound, int width = 16, int height = 8) {
  constexpr int SampleRate = 8000;
  auto number = [](uint32_t value, int bytes = 4) {
    std::string text;
    for (; bytes-- > 0; value >>= 8) text += static_cast<char>(value);
    return text;
  };
  auto chunk = [&](std::string id, const std::string& data) { return id + number(data.size()) + data; };
  auto list = [&](std::string id, const std::string& data) { return chunk("LIST", id + data); };
  auto header = [&](std::string type, int scale, int rate, int length, int sampleSize) {
    return chunk("strh", type + std::string(4 + 4 + 4 + 4, '\0') + number(scale) + number(rate) + number(0) +
                             number(length) + number(0) + number(0) + number(sampleSize) + std::string(8, '\0'));
  };

  std::string movie, index;
  auto add = [&](std::string id, const std::string& data) {
    // The index notes where the chunk will start, so it must be written before the movie grows.
    // Offsets count from the word movi: without sound, frames of 384 bytes start at 4, 396 and
    // 788.
    index += id + number(16) + number(movie.size() + 4) + number(data.size());
    movie += chunk(id, data);
  };
  for (int i = 0; i < frames; ++i) {
    // Rows are stored from the bottom up, so the lower half comes first. They get no padding,
    // which asks for a width divisible by four.
    auto half = static_cast<size_t>(width) * 3 * height / 2;
    add("00db", std::string(half, static_cast<char>(250)) + std::string(half, static_cast<char>(20 * i)));
    std::string samples;
    // Eight samples make one wave, 8000 / 8 = 1000 a second. 65536 - 8000 is -8000 in 16 bits.
    for (int s = 0; s < SampleRate / 10; ++s) samples += number(s % 8 < 4 ? 8000 : 65536 - 8000, 2);
    if (sound) add("01wb", samples);
  }

  auto main = number(100000) + number(0) + number(0) + number(16) + number(frames) + number(0) + number(sound ? 2 : 1) +
              number(0) + number(width) + number(height) + std::string(16, '\0');
  auto picture = number(40) + number(width) + number(height) + number(1, 2) + number(24, 2) + std::string(24, '\0');
  auto streams = list("strl", header("vids", 1, 10, frames, 0) + chunk("strf", picture));
  if (sound) {
    auto format =
        number(1, 2) + number(1, 2) + number(SampleRate) + number(SampleRate * 2) + number(2, 2) + number(16, 2);
    streams += list("strl", header("auds", 2, SampleRate * 2, frames * SampleRate / 10, 2) + chunk("strf", format));
  }
  auto headers = list("hdrl", chunk("avih", main) + streams);
  return chunk("RIFF", "AVI " + headers + list("movi", movie) + chunk("idx1", index));
}

}  // namespace Vaziza::Engine
