#pragma once
#include <stop_token>

#include "base/RectInt.h"
#include "engine/video/MediaError.h"

// Photos, videos and recordings on their way to others. All of it takes a while and belongs on a worker; what is
// written is a whole file or none, in the format that its name ends with. Failures are MediaError, a stop
// OperationCancelled.
namespace Vaziza::Engine {

struct MediaFacts {
  int width = 0, height = 0;  // as it is seen: upright
  int rotation = 0;           // degrees by which the stored picture is turned clockwise; turned back, it is upright
  std::optional<double> duration;  // seconds; none for a photo
};
MediaFacts ReadMediaFacts(const std::string& file);

// What is kept of a picture: pixels from the top left, upright. Of a video the first picture makes the thumbnail.
void WriteThumbnail(const std::string& from, const std::string& to, std::optional<RectInt> crop = {});
void ProcessPhoto(const std::string& from, const std::string& to, RectInt crop);  // an animation stays as it is
void ProcessVideo(const std::string& from, const std::string& to, RectInt crop, std::stop_token stop = {},
                  int largest = std::numeric_limits<int>::max());  // pixels on its longer side
void TrimAudio(const std::string& from, const std::string& to, double mostSeconds, std::stop_token stop = {});

}  // namespace Vaziza::Engine
