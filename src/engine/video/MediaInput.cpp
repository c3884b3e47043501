/*
 * Opens media from a file, a stream or a web address with FFmpeg and turns their packets into
 * samples and pictures. MediaInput gives FFmpeg its own reading callbacks, and every stream is
 * discarded until Find selects it. Find must have succeeded before Seek, which counts in the time
 * base of the first stream found. Packets from Read go to a MediaDecoder, whose frames
 * SampleConverter turns into 16-bit samples and PictureConverter into upright RGBA pictures with
 * the bottom row first.
 */
#include "engine/video/MediaInput.h"

#include <fstream>

extern "C" {
#include <libavutil/display.h>
#include <libavutil/imgutils.h>
}

#include "engine/video/HttpInput.h"

namespace Vaziza::Engine {

namespace {

constexpr size_t LargestPart = 256 << 20;  // in memory: a small file may claim any size

int ReadStream(void* context, uint8_t* buffer, int size) {
  auto& stream = *static_cast<std::istream*>(context);
  stream.read(reinterpret_cast<char*>(buffer), size);
  // A read that meets the end still returns the bytes it got; the next one gets none and reports
  // the end.
  return stream.gcount() ? static_cast<int>(stream.gcount()) : AVERROR_EOF;
}

int64_t SeekStream(void* context, int64_t offset, int whence) {
  auto& stream = *static_cast<std::istream*>(context);
  // Reading up to the end leaves the stream in a failed state, in which tellg would give -1 and
  // seeking could fail.
  stream.clear();
  // FFmpeg only asks for the size here, so the reading place is put back afterwards.
  if (whence == AVSEEK_SIZE) {
    auto place = stream.tellg();
    int64_t size = stream.seekg(0, std::ios::end).tellg();
    stream.seekg(place);
    return size;
  }
  whence &= ~AVSEEK_FORCE;
  stream.seekg(offset, whence == SEEK_SET ? std::ios::beg : whence == SEEK_CUR ? std::ios::cur : std::ios::end);
  return stream.tellg();
}

bool IsAddress(std::string_view place) {
  auto begin = ToLowerAscii(place.substr(0, 8));
  return begin.starts_with("http://") || begin.starts_with("https://");
}

Ref<HttpInput> OpenAddress(const char* address, std::function<bool()> isInterrupted) {
  try {
    return std::make_shared<HttpInput>(address, std::move(isInterrupted));
  } catch (const Error& error) {
    throw MediaError(fmt::format("Cannot open the media: {}", error.what()));
  }
}

// The segments of a playlist, and other playlists
int OpenPart(AVFormatContext* format, AVIOContext** io, const char* address, int, AVDictionary**) {
  // A playlist can name anything, local files included; only web addresses are opened.
  if (!IsAddress(address)) return AVERROR(EACCES);
  try {
    auto input = std::make_unique<HttpInput>(
        address, [interrupt = format->interrupt_callback] { return interrupt.callback(interrupt.opaque) != 0; });
    *io = input->MakeContext();
    input.release();  // ClosePart deletes it
    return 0;
  } catch (const std::exception&) {
    return AVERROR(EIO);
  }
}

int ClosePart(AVFormatContext*, AVIOContext* io) {
  // Locals go in reverse order: the context is released first, then the input that it reads from.
  const std::unique_ptr<HttpInput> input(static_cast<HttpInput*>(io->opaque));
  const Media<AVIOContext> context(io);
  return 0;
}

}  // namespace

// Results that are not negative pass through, so calls that return a count can be wrapped as well.
int CheckMedia(int result, std::string_view what) {
  if (result >= 0) return result;
  char reason[AV_ERROR_MAX_STRING_SIZE] = {};
  av_strerror(result, reason, sizeof(reason));
  throw MediaError(fmt::format("{}: {}", what, reason));
}

MediaInput::MediaInput(const std::string& place, std::stop_token stop, double stallTimeout)
    : _stop(std::move(stop)), _stallTimeout(stallTimeout) {
  if (IsAddress(place)) {
    Open(nullptr, place.c_str());
  } else {
    auto file = std::make_unique<std::ifstream>(place, std::ios::binary);
    if (!*file) throw MediaError("Cannot open " + place);
    Open(std::move(file), nullptr);
  }
}

MediaInput::MediaInput(std::unique_ptr<std::istream> stream) { Open(std::move(stream), nullptr); }

void MediaInput::Open(std::unique_ptr<std::istream> stream, const char* address) {
  av_log_set_level(AV_LOG_QUIET);  // errors reach the caller; its own texts would carry addresses
  // Like the log level, this limit holds for the whole process, not just for this input.
  av_max_alloc(LargestPart);
  // The clock must start before the address is opened, since HttpInput asks at once whether it is
  // interrupted.
  _since = Steady::now();
  if (address) _http = OpenAddress(address, [this] { return IsInterrupted(this) != 0; });
  auto* format = avformat_alloc_context();
  format->io_open = OpenPart;
  format->io_close2 = ClosePart;
  format->interrupt_callback = {IsInterrupted, this};
  if (_http) {
    _io.reset(_http->MakeContext());
    format->pb = _io.get();
  }
  if (stream) {
    _stream = std::move(stream);
    constexpr int BufferSize = 32768;
    auto* buffer = static_cast<uint8_t*>(av_malloc(BufferSize));
    _io.reset(avio_alloc_context(buffer, BufferSize, 0, _stream.get(), ReadStream, nullptr, SeekStream));
    format->pb = _io.get();
  }
  AVDictionary* options = nullptr;
  av_dict_set(&options, "protocol_whitelist", "http,https,tls,tcp,hls", 0);
  av_dict_set(&options, "http_persistent", "0", 0);  // FFmpeg would take our parts for its own connections
  // It frees the format if it fails.
  int result = avformat_open_input(&format, _http ? _http->Address().c_str() : nullptr, nullptr, &options);
  av_dict_free(&options);
  CheckMedia(result, "Cannot open the media");
  // Ownership begins only here: after a failure the format is already freed, and CheckMedia has
  // thrown.
  _format.reset(format);
  CheckMedia(avformat_find_stream_info(format, nullptr), "Cannot read the media");
  for (auto* each : std::span(format->streams, format->nb_streams)) each->discard = AVDISCARD_ALL;
}

// FFmpeg polls this while it waits, and so does HttpInput. Open, Read and Seek each restart the
// clock, so the timeout limits a single call and not the whole playback.
int MediaInput::IsInterrupted(void* context) {
  auto* self = static_cast<MediaInput*>(context);
  return self->_stop.stop_requested() || Steady::now() - self->_since > self->_stallTimeout;
}

AVStream* MediaInput::Find(AVMediaType type) {
  int index = av_find_best_stream(_format.get(), type, -1, -1, nullptr, 0);
  // An attached picture is a cover inside a sound file, not a video, and counts as no stream.
  if (index < 0 || _format->streams[index]->disposition & AV_DISPOSITION_ATTACHED_PIC) return nullptr;
  auto* stream = _format->streams[index];
  stream->discard = AVDISCARD_DEFAULT;
  if (!_first) _first = stream;
  return stream;
}

double MediaInput::Duration() const {
  // FFmpeg counts in microseconds here: 2500000 gives 2.5 seconds. An unknown duration, as of a
  // live station, gives 0.
  return _format->duration == AV_NOPTS_VALUE ? 0 : static_cast<double>(_format->duration) / AV_TIME_BASE;
}

// FFmpeg's readers for single images have names such as "png_pipe".
bool MediaInput::IsPhoto() const { return std::string_view(_format->iformat->name).ends_with("_pipe"); }

// Times count from the start of the media. A timestamp of 180000 in units of 1/90000 is 2 seconds;
// if the media starts at 500000 microseconds, the result is 1.5.
double MediaInput::TimeOf(const AVStream& stream, const AVFrame& frame) const {
  if (frame.best_effort_timestamp == AV_NOPTS_VALUE) return 0;
  auto begin = _format->start_time == AV_NOPTS_VALUE ? 0 : static_cast<double>(_format->start_time) / AV_TIME_BASE;
  return static_cast<double>(frame.best_effort_timestamp) * av_q2d(stream.time_base) - begin;
}

// False means the regular end, while other failures throw. The caller has to unreference a packet
// that was filled.
bool MediaInput::Read(AVPacket& packet) {
  _since = Steady::now();
  int result = av_read_frame(_format.get(), &packet);
  if (result == AVERROR_EOF) return false;
  CheckMedia(result, "Cannot read the media");
  return true;
}

bool MediaInput::Seek(double seconds) {
  _since = Steady::now();
  auto time = static_cast<int64_t>(seconds * AV_TIME_BASE);
  // TimeOf subtracts the start, so it is added again here.
  if (_format->start_time != AV_NOPTS_VALUE) time += _format->start_time;
  // Rounded to the nearest, the time might lie after the frame that is meant.
  time = av_rescale_q_rnd(time, AV_TIME_BASE_Q, _first->time_base, AV_ROUND_DOWN);
  // Backward leads to a key frame at or before the time, so the first frames decoded afterwards
  // may be earlier than the one asked for.
  return av_seek_frame(_format.get(), _first->index, time, AVSEEK_FLAG_BACKWARD) >= 0;
}

MediaDecoder::MediaDecoder(const AVStream& stream, int64_t mostPixels) {
  auto* codec = avcodec_find_decoder(stream.codecpar->codec_id);
  if (!codec) throw MediaError(fmt::format("No decoder for {}", avcodec_get_name(stream.codecpar->codec_id)));
  _codec.reset(avcodec_alloc_context3(codec));
  CheckMedia(avcodec_parameters_to_context(_codec.get(), stream.codecpar), "Cannot decode");
  _codec->pkt_timebase = stream.time_base;
  // The pixel limit and the thread count have to be set before the codec is opened. Larger
  // pictures are then refused by the decoder.
  _codec->max_pixels = mostPixels;
  _codec->thread_count = 2;
  CheckMedia(avcodec_open2(_codec.get(), codec, nullptr), "Cannot decode");
}

// One packet may yield no frame or several, and all are fetched so that the decoder can take the
// next packet. A null packet drains the frames still held back. A packet that the decoder refuses
// is skipped without an error. The handler's frame is emptied after each call, so it must copy or
// reference what it wants to keep.
void MediaDecoder::Decode(const AVPacket* packet, const std::function<void(AVFrame&)>& handler) {
  if (avcodec_send_packet(_codec.get(), packet) < 0) return;
  while (avcodec_receive_frame(_codec.get(), _frame.get()) >= 0) {
    handler(*_frame);
    av_frame_unref(_frame.get());
  }
}

SampleConverter::SampleConverter(const AVStream& stream)
    : channels(stream.codecpar->ch_layout.nb_channels == 1 ? 1 : 2), sampleRate(stream.codecpar->sample_rate) {
  if (sampleRate <= 0) throw MediaError("Sound without a sample rate");
}

void SampleConverter::Convert(const AVFrame& frame, std::vector<int16_t>& samples) {
  // The format of the sound may change in midstream, so the converter is rebuilt whenever a frame
  // differs from the one before. The output keeps its rate and channels.
  if (frame.format != _format || frame.sample_rate != _inputRate || frame.ch_layout.nb_channels != _inputChannels) {
    AVChannelLayout from = frame.ch_layout, to;
    av_channel_layout_default(&to, channels);
    SwrContext* converter = nullptr;
    int result = swr_alloc_set_opts2(&converter, &to, AV_SAMPLE_FMT_S16, sampleRate, &from,
                                     static_cast<AVSampleFormat>(frame.format), frame.sample_rate, 0, nullptr);
    // Stored before the check, so that it is freed if its initialization fails.
    _converter.reset(converter);
    CheckMedia(result < 0 ? result : swr_init(converter), "Cannot convert the sound");
    _format = frame.format;
    _inputRate = frame.sample_rate;
    _inputChannels = frame.ch_layout.nb_channels;
  }
  // This is an upper bound per channel, including samples that the converter still holds. With
  // room for 1030 and two channels the vector grows by 2060; if 1024 come out, it is cut back to
  // 2048 more than before. A failed conversion adds nothing.
  int room = CheckMedia(swr_get_out_samples(_converter.get(), frame.nb_samples), "Cannot convert the sound");
  auto before = samples.size();
  samples.resize(before + static_cast<size_t>(room) * channels);
  auto* out = reinterpret_cast<uint8_t*>(samples.data() + before);
  auto** in = const_cast<const uint8_t**>(frame.extended_data);
  int count = swr_convert(_converter.get(), &out, room, in, frame.nb_samples);
  samples.resize(before + static_cast<size_t>(std::max(count, 0)) * channels);
}

// Gives the clockwise quarter turns that set the picture upright, from 0 to 3. A matrix on the
// frame takes precedence over that of the stream. FFmpeg's angle is counterclockwise: -90 gives 1,
// and 90 gives -1, which the mask makes 3.
int QuarterTurns(const AVStream& stream, const AVFrame* frame) {
  const uint8_t* matrix = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
  if (auto* data = frame ? av_frame_get_side_data(frame, AV_FRAME_DATA_DISPLAYMATRIX) : nullptr) matrix = data->data;
  if (!matrix) return 0;
  double counterclockwise = av_display_rotation_get(reinterpret_cast<const int32_t*>(matrix));
  return SaturateRounded<int>(-counterclockwise / 90) & 3;
}

Picture PictureConverter::Convert(const AVFrame& frame) {
  const int width = Scaled(frame.width, _scale), height = Scaled(frame.height, _scale);
  auto format = static_cast<AVPixelFormat>(frame.format);
  // The call either returns the old context or frees it and makes another, so ownership is handed
  // over first; otherwise it would be freed twice.
  _converter.reset(sws_getCachedContext(_converter.release(), frame.width, frame.height, format, width, height,
                                        AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
  if (!_converter) throw MediaError("Cannot convert the picture");
  // The same coefficients serve both sides; only the range changes, from that of the frame to the
  // full one. 1 << 16 is 1.0 in fixed point, which leaves contrast and saturation as they are.
  auto* coefficients = sws_getCoefficients(frame.colorspace);
  sws_setColorspaceDetails(_converter.get(), coefficients, frame.color_range == AVCOL_RANGE_JPEG, coefficients, 1, 0,
                           1 << 16, 1 << 16);

  // The converter writes whole groups of pixels, so its rows need room at their ends. Ours go from the bottom up.
  constexpr int group = 32;
  // Rounds up to whole groups: a width of 100 gives rows of 128 pixels, of which the copy below
  // takes the first 100.
  const int rowLength = (width + group - 1) / group * group;
  _rows.resize(static_cast<size_t>(rowLength) * height);
  auto* top = reinterpret_cast<uint8_t*>(_rows.data());
  int stride = 4 * rowLength;
  sws_scale(_converter.get(), frame.data, frame.linesize, 0, frame.height, &top, &stride);
  Picture picture{width, height, {}};
  picture.pixels.reserve(static_cast<size_t>(width) * height);
  for (int y = height; y-- > 0;) {
    auto row = _rows.begin() + static_cast<ptrdiff_t>(rowLength) * y;
    picture.pixels.insert(picture.pixels.end(), row, row + width);
  }
  int turns = QuarterTurns(_stream, &frame);
  if (turns == 0) return picture;

  // An odd number of quarter turns swaps the sides.
  Picture turned{turns % 2 ? height : width, turns % 2 ? width : height, {}};
  turned.pixels.reserve(picture.pixels.size());
  // Rows count from the bottom in both pictures. With one clockwise turn, a picture 4 wide and 2
  // high becomes 2 wide and 4 high, and its first pixel, at the bottom left, comes from At(3, 0),
  // the bottom right corner before.
  for (int y = 0; y < turned.height; ++y) {
    for (int x = 0; x < turned.width; ++x) {
      turned.pixels.push_back(turns == 1   ? picture.At(width - 1 - y, x)
                              : turns == 2 ? picture.At(width - 1 - x, height - 1 - y)
                                           : picture.At(y, height - 1 - x));
    }
  }
  return turned;
}

}  // namespace Vaziza::Engine
