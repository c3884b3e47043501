/*
 * Feeds damaged files to the decoders. Each kind pairs a good file with a function that opens it,
 * reads it and frees the results; the loop decodes the file as it is, then many copies with a few
 * random changes. Nothing is compared: a failure shows as a crash, a hang or a sanitizer report.
 * The random numbers follow from SEED, so a run can be repeated.
 */
#include <random>

#include "native/Fixtures.h"

namespace Vaziza {

using namespace Fixtures;

namespace {

int64_t Number(const char* variable, int64_t otherwise) {
  auto* text = std::getenv(variable);
  return text ? Parse<int64_t>(text).value_or(otherwise) : otherwise;
}

// The elements refer to each other by id, so one changed letter can leave a reference empty or
// turn it on itself, as when the mask uses "#m" instead of "#r".
constexpr std::string_view SvgText = R"svg(<svg viewBox="0 0 40 40"><style>.a{fill:#F00}</style>
<linearGradient id="g" x1="10%" gradientTransform="rotate(20)">
<stop offset="0" stop-color="red"/><stop offset="1"/></linearGradient>
<radialGradient id="h" href="#g" fx=".9" fy=".9"/><clipPath id="c"><circle cx="9" cy="9" r="8"/></clipPath>
<mask id="m"><use href="#r" fill="#fff"/></mask>
<rect id="r" class="a" width="20" height="9" rx="3" stroke="url(#h)" stroke-dasharray="3 1"/>
<g opacity=".5" transform="translate(3 4) scale(2,1) skewX(9)" clip-path="url(#c)">
<path d="M1 2l3-4h5v6c1 2 3 4 5 6s1 2 3 4q1 2 3 4t5 6a9 8 30 1 0 5 5z" fill="url(#g)"/></g>
<polygon mask="url(#m)" points="1,2 30,4 5,36" stroke="#123" stroke-width="3" stroke-linejoin="round"/></svg>)svg";

void DrawSvg(const Bytes& file) {
  std::string text(file.begin(), file.end());
  for (bool legacy : {false, true}) {
    Svg svg(text, legacy);
    if (!svg.document) continue;
    SvgLayer layer{0.5f, 0.5f, svg.document.get(), 0, nullptr};
    Loaded image = RasterizeSVG(&layer, 1, 40, 40, 1, -1);
  }
}

void PlayGif(const Bytes& file) {
  GifReader* gif = GifOpen(file.data(), file.size());
  // The undamaged file has three frames, so the fourth call comes round to the first again.
  for (int i = 0; i < 4 && Loaded(GifNextFrame(gif)); ++i) {
  }
  GifClose(gif);
}

void ReadZip(const Bytes& file) {
  auto* archive = ZipArchiveOpenBinary(file.data(), file.size());
  for (auto entry : {"a/b.txt", "empty"}) ZipArchiveFreeEntry(ZipArchiveLoadEntry(archive, entry));
  ZipArchiveClose(archive);
}

void ReadPicture(const Bytes& file) { Load(file, 5, 5, ImageResizeMode::ScaleToFill, ImageCropArea::Center, true); }

}  // namespace

// Whatever the bytes are, nothing crashes, hangs or reads where it must not; the sanitizers watch.
TEST(Mutations, NoDecoderFails) {
  GifFrame frames[] = {{0, 0, 3, 2, "123123"}, {1, 0, 2, 2, "0102", 3, 5, true}, {0, 1, 2, 1, "21", 2}};
  struct {
    Bytes file;
    void (*decode)(const Bytes&);
  } kinds[] = {{Png, ReadPicture},
               {TurnedJpeg, ReadPicture},
               {MovingWebP, ReadPicture},
               {Gif(3, 2, frames), PlayGif},
               {Zip, ReadZip},
               {Bytes(SvgText.begin(), SvgText.end()), DrawSvg}};
  const auto rounds = Number("MUTATIONS", 300);  // for each kind of file
  std::minstd_rand random(static_cast<uint32_t>(Number("SEED", 1)));
  auto below = [&](size_t limit) { return random() % limit; };
  for (auto& [original, decode] : kinds) {
    decode(original);
    for (int round = 0; round < rounds; ++round) {
      Bytes file = original;
      for (size_t i = 0, count = 1 + below(4); i < count; ++i) {
        size_t at = below(file.size()), from = below(file.size());
        switch (below(4)) {
          case 0: file[at] = uint8_t(below(256)); break;
          case 1: file[at] ^= uint8_t(1 << below(8)); break;
          case 2: file[at] = file[from]; break;
          case 3:
            // The later of the two positions bounds the length, so neither range leaves the file:
            // in 100 bytes, with at = 90 and from = 95, at most 5 are moved. The ranges may
            // overlap, which memcpy would not allow.
            std::memmove(&file[at], &file[from], std::min(file.size() - std::max(at, from), 1 + below(16)));
            break;
        }
      }
      // About one file in eight is cut, but one byte is left at least, since decode expects
      // something to read.
      if (below(8) == 0) file.resize(1 + below(file.size()));
      decode(file);
    }
  }
}

}  // namespace Vaziza
