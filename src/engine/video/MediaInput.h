#pragma once
#include <istream>
#include <stop_token>

#include "engine/graphics/Picture.h"
#include "engine/video/MediaError.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

// Reading sound and pictures with FFmpeg. Heavy: for source files only.
namespace Vaziza::Engine {

struct FreeMedia {
  void operator()(AVFormatContext* format) const { avformat_close_input(&format); }
  void operator()(AVIOContext* io) const {
    av_freep(&io->buffer);
    avio_context_free(&io);
  }
  void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
  void operator()(AVPacket* packet) const { av_packet_free(&packet); }
  void operator()(AVFrame* frame) const { av_frame_free(&frame); }
  void operator()(SwrContext* converter) const { swr_free(&converter); }
  void operator()(SwsContext* converter) const { sws_freeContext(converter); }
};
template <class T>
using Media = std::unique_ptr<T, FreeMedia>;

int CheckMedia(int result, std::string_view what);  // throws if it is negative

// A file, or an address that begins with http:// or https://. What either refers to, a playlist say, may lead to other
// addresses only, never to files.
class MediaInput {
 public:
  // The time-out is for each wait, in seconds.
  explicit MediaInput(const std::string& place, std::stop_token stop = {}, double stallTimeout = 40);
  explicit MediaInput(std::unique_ptr<std::istream> stream);
  MediaInput(const MediaInput&) = delete;

  // The best one, or none. Packets come from those that were asked for; jumps go by the first.
  AVStream* Find(AVMediaType type);
  double Duration() const;           // seconds; 0 if it is not known
  bool IsPhoto() const;
  bool Read(AVPacket& packet);       // false at the end
  bool Seek(double seconds);         // to where decoding can begin, not after that time; false if it cannot
  double TimeOf(const AVStream& stream, const AVFrame& frame) const;  // seconds

 private:
  using Steady = std::chrono::steady_clock;  // on a thread that may outlive a clock set for a test
  void Open(std::unique_ptr<std::istream> stream, const char* address);
  static int IsInterrupted(void* self);

  std::stop_token _stop;
  std::chrono::duration<double> _stallTimeout{40};
  Steady::time_point _since;  // when the present call began
  std::unique_ptr<std::istream> _stream;
  Ref<class HttpInput> _http;
  Media<AVIOContext> _io;
  Media<AVFormatContext> _format;
  AVStream* _first = nullptr;
};

class MediaDecoder {
 public:
  explicit MediaDecoder(const AVStream& stream, int64_t mostPixels = 1 << 24);

  // Hands over the frames that the packet completes; no packet at all: those that are left at the end. Broken packets
  // are left out.
  void Decode(const AVPacket* packet, const std::function<void(AVFrame&)>& handler);
  void Forget() { avcodec_flush_buffers(_codec.get()); }  // after a jump

 private:
  Media<AVCodecContext> _codec;
  Media<AVFrame> _frame{av_frame_alloc()};
};

// Any sound to interleaved samples, one or two channels.
class SampleConverter {
 public:
  explicit SampleConverter(const AVStream& stream);
  void Convert(const AVFrame& frame, std::vector<int16_t>& samples);  // adds to them

  const int channels, sampleRate;

 private:
  Media<SwrContext> _converter;
  int _format = -1, _inputRate = 0, _inputChannels = 0;
};

// Any picture to ours, upright, and smaller if that is wanted.
class PictureConverter {
 public:
  explicit PictureConverter(const AVStream& stream, double scale = 1) : _stream(stream), _scale(scale) {}
  Picture Convert(const AVFrame& frame);
  static int Scaled(int length, double scale) { return std::max(1, SaturateRounded<int>(length * scale)); }

 private:
  const AVStream& _stream;
  const double _scale;
  std::vector<Color32> _rows;
  Media<SwsContext> _converter;
};
int QuarterTurns(const AVStream& stream, const AVFrame* frame);  // clockwise, that its pictures need

}  // namespace Vaziza::Engine
