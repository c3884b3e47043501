#pragma once
#include "engine/video/MediaInput.h"
#include "engine/video/MediaProcessor.h"

// Heavy: for source files only.
namespace Vaziza::Engine {

// Writes a file with pictures, sound or both, in the format that its name ends with.
class MediaOutput {
 public:
  explicit MediaOutput(std::string file);
  ~MediaOutput();  // without Finish there is no file
  MediaOutput(const MediaOutput&) = delete;

  // What there will be, first.
  void AddPictures(int width, int height);
  void AddSound(int channels, int sampleRate);

  void Write(const Picture& picture, RectInt crop, double time);  // seconds
  void Write(const AVFrame& sound, double time);  // the time counts for the first; the others follow it
  void Finish();

 private:
  struct Track {
    AVStream* stream = nullptr;
    Media<AVCodecContext> codec;
  };
  const AVCodec& FindEncoder(AVCodecID id) const;
  void Open(Track& track, const AVCodec& codec);
  void Begin();
  void Encode(Track& track, const AVFrame* frame);
  void EncodeSound(bool all);

  const std::string _file;
  Media<AVFormatContext> _format;
  Track _pictures, _sound;
  Media<SwsContext> _pictureConverter;
  Media<SwrContext> _soundConverter;
  int64_t _pictureTime = 0, _pictureLength = 40;  // milliseconds, of the last one
  int64_t _soundTime = 0;                         // samples
  bool _hasBegun = false, _isFinished = false;
};

}  // namespace Vaziza::Engine
