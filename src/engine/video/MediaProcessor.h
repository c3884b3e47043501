#pragma once
#include <stop_token>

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

struct MediaCrop {
  int x = 0, y = 0, width = 0, height = 0;  // pixels from the top left of the upright picture
};
// One small picture, of a video the first.
void WriteThumbnail(const std::string& from, const std::string& to, std::optional<MediaCrop> crop = {});
void ProcessPhoto(const std::string& from, const std::string& to, MediaCrop crop);  // an animation stays as it is
void ProcessVideo(const std::string& from, const std::string& to, MediaCrop crop, std::stop_token stop = {});
void TrimAudio(const std::string& from, const std::string& to, double mostSeconds, std::stop_token stop = {});

}  // namespace Vaziza::Engine
