/*
 * Encodes pictures and sound with FFmpeg and muxes them into one file. AddPictures and AddSound
 * each set up an encoder with its stream, which has to come before the first Write: the first
 * frame makes Encode call Begin, and the header then fixes the streams. Both kinds of Write
 * convert their input to the encoder's format and end in Encode, which passes finished packets to
 * the muxer. Finish drains the encoders and writes the trailer; a file that was begun but not
 * finished is removed by the destructor.
 */
#include "engine/video/MediaOutput.h"

#include <filesystem>

extern "C" {
#include <libavutil/opt.h>
}

namespace Vaziza::Engine {

MediaOutput::MediaOutput(std::string file) : _file(std::move(file)) {
  AVFormatContext* format = nullptr;
  CheckMedia(avformat_alloc_output_context2(&format, nullptr, nullptr, _file.c_str()), "Cannot write such a file");
  _format.reset(format);
}

MediaOutput::~MediaOutput() {
  if (!_hasBegun) return;
  if (!(_format->oformat->flags & AVFMT_NOFILE)) avio_closep(&_format->pb);
  std::error_code ignored;
  if (!_isFinished) std::filesystem::remove(_file, ignored);
}

const AVCodec& MediaOutput::FindEncoder(AVCodecID id) const {
  // The default for WebP writes animations, even of one picture.
  auto* codec = id == AV_CODEC_ID_WEBP ? avcodec_find_encoder_by_name("libwebp") : avcodec_find_encoder(id);
  if (!codec) throw MediaError("Cannot write such a file");
  return *codec;
}

void MediaOutput::Open(Track& track, const AVCodec& codec) {
  // Such containers, MP4 for one, want the codec's headers once in the file's own header. The flag
  // counts only if it is set before avcodec_open2.
  if (_format->oformat->flags & AVFMT_GLOBALHEADER) track.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
  CheckMedia(avcodec_open2(track.codec.get(), &codec, nullptr), "Cannot encode");
  track.stream = avformat_new_stream(_format.get(), nullptr);
  track.stream->time_base = track.codec->time_base;
  CheckMedia(avcodec_parameters_from_context(track.stream->codecpar, track.codec.get()), "Cannot encode");
}

void MediaOutput::AddPictures(int width, int height) {
  auto id = av_guess_codec(_format->oformat, nullptr, _file.c_str(), nullptr, AVMEDIA_TYPE_VIDEO);
  auto& codec = FindEncoder(id);
  _pictures.codec.reset(avcodec_alloc_context3(&codec));
  auto& context = *_pictures.codec;
  context.width = width;
  context.height = height;
  // Milliseconds, in which Write gives pts and _pictureLength is counted.
  context.time_base = {1, 1000};
  context.pix_fmt = avcodec_find_best_pix_fmt_of_list(codec.pix_fmts, AV_PIX_FMT_RGBA, true, nullptr);
  if (id == AV_CODEC_ID_MJPEG) context.color_range = AVCOL_RANGE_JPEG;
  if (id == AV_CODEC_ID_H264) {  // what every player can show
    context.pix_fmt = AV_PIX_FMT_YUV420P;
    context.colorspace = AVCOL_SPC_BT709;
    context.thread_count = 0;  // as many as the machine has: somebody waits for it
    av_opt_set(context.priv_data, "preset", "veryfast", 0);
  }
  Open(_pictures, codec);
}

void MediaOutput::AddSound(int channels, int sampleRate) {
  auto& codec = FindEncoder(_format->oformat->audio_codec);
  _sound.codec.reset(avcodec_alloc_context3(&codec));
  auto& context = *_sound.codec;
  av_channel_layout_default(&context.ch_layout, channels);
  context.sample_fmt = codec.sample_fmts[0];
  context.sample_rate = sampleRate;
  // A 0 ends the list. With 48000, 24000, 0 and 44100 asked for, the loop stops at the 0 and 48000
  // is taken; the converter in Write resamples to it.
  if (auto* rates = codec.supported_samplerates) {
    while (*rates && *rates != sampleRate) ++rates;
    if (!*rates) context.sample_rate = 48000;
  }
  context.time_base = {1, context.sample_rate};
  Open(_sound, codec);
}

void MediaOutput::Begin() {
  // Set before anything can fail, so that the destructor also removes what a failed start has
  // left.
  if (std::exchange(_hasBegun, true)) return;
  if (!(_format->oformat->flags & AVFMT_NOFILE)) {
    // The prefix keeps a name with a colon in it, such as a:b.mp4, from being taken for a
    // protocol.
    CheckMedia(avio_open(&_format->pb, ("file:" + _file).c_str(), AVIO_FLAG_WRITE), "Cannot write the file");
  }
  AVDictionary* options = nullptr;
  av_dict_set(&options, "update", "1", 0);  // a single picture's name is no pattern
  av_dict_set(&options, "movflags", "+faststart", 0);  // a film can be played before all of it has come
  int result = avformat_write_header(_format.get(), &options);
  // Options that the muxer did not take are still in it; freed before CheckMedia may throw.
  av_dict_free(&options);
  CheckMedia(result, "Cannot write the file");
}

// A null frame starts the draining. One frame may give no packet or several, hence the loop.
void MediaOutput::Encode(Track& track, const AVFrame* frame) {
  Begin();
  CheckMedia(avcodec_send_frame(track.codec.get(), frame), "Cannot encode");
  Media<AVPacket> packet(av_packet_alloc());
  while (avcodec_receive_packet(track.codec.get(), packet.get()) >= 0) {
    // Without a length players leave the last picture out.
    if (&track == &_pictures) packet->duration = _pictureLength;
    // The muxer may have changed the stream's time base in the header: at 1/90000 a pts of 40 ms
    // becomes 3600. The duration is set before this, so it is converted too.
    av_packet_rescale_ts(packet.get(), track.codec->time_base, track.stream->time_base);
    packet->stream_index = track.stream->index;
    CheckMedia(av_interleaved_write_frame(_format.get(), packet.get()), "Cannot write the file");
  }
}

void MediaOutput::Write(const Picture& picture, RectInt crop, double time) {
  auto& codec = *_pictures.codec;
  // sws_getCachedContext reuses or frees the context it is given, hence release.
  _pictureConverter.reset(sws_getCachedContext(_pictureConverter.release(), crop.width, crop.height, AV_PIX_FMT_RGBA,
                                               codec.width, codec.height, codec.pix_fmt, SWS_BICUBIC, nullptr, nullptr,
                                               nullptr));
  if (!_pictureConverter) throw MediaError("Cannot convert the picture");
  auto* coefficients = sws_getCoefficients(codec.colorspace);
  sws_setColorspaceDetails(_pictureConverter.get(), coefficients, 1, coefficients,
                           codec.color_range == AVCOL_RANGE_JPEG, 0, 1 << 16, 1 << 16);

  Media<AVFrame> frame(av_frame_alloc());
  frame->width = codec.width;
  frame->height = codec.height;
  frame->format = codec.pix_fmt;
  frame->pts = SaturateRounded<int64_t>(time * 1000);
  // Takes the distance to the picture before: pts 0 leaves the 40, pts 33 then gives 33. An equal
  // or earlier time changes nothing.
  if (frame->pts > _pictureTime) _pictureLength = frame->pts - std::exchange(_pictureTime, frame->pts);
  CheckMedia(av_frame_get_buffer(frame.get(), 0), "Cannot encode");
  // Rows are stored from the bottom up, while crop.y counts from the top. In 50 x 100 pixels a
  // crop at 5, 10 starts at 89 * 50 + 5 = 4455, and the negative stride leads down the picture
  // from there.
  auto* top = reinterpret_cast<const uint8_t*>(
      &picture.pixels[static_cast<size_t>(picture.height - 1 - crop.y) * picture.width + crop.x]);
  int stride = -4 * picture.width;
  sws_scale(_pictureConverter.get(), &top, &stride, 0, crop.height, frame->data, frame->linesize);
  Encode(_pictures, frame.get());
}

void MediaOutput::Write(const AVFrame& sound, double time) {
  auto& codec = *_sound.codec;
  if (!_soundConverter) {
    AVChannelLayout from = sound.ch_layout;
    SwrContext* converter = nullptr;
    int result = swr_alloc_set_opts2(&converter, &codec.ch_layout, codec.sample_fmt, codec.sample_rate, &from,
                                     static_cast<AVSampleFormat>(sound.format), sound.sample_rate, 0, nullptr);
    _soundConverter.reset(converter);
    CheckMedia(result < 0 ? result : swr_init(converter), "Cannot convert the sound");
    _soundTime = SaturateRounded<int64_t>(std::max(0.0, time) * codec.sample_rate);
  }
  // Without room for a result the converter keeps it.
  auto** samples = const_cast<const uint8_t**>(sound.extended_data);
  CheckMedia(swr_convert(_soundConverter.get(), nullptr, 0, samples, sound.nb_samples), "Cannot convert the sound");
  EncodeSound(false);
}

// Encoders want frames of their own size; only the last may be shorter.
void MediaOutput::EncodeSound(bool all) {
  auto& codec = *_sound.codec;
  int size = codec.frame_size ? codec.frame_size : 1024;
  while (true) {
    // An upper bound, so nb_samples is first the room and after swr_convert the real number. With
    // 2500 waiting and a size of 1024 two frames go out and 452 stay, unless all are wanted.
    int waiting = swr_get_out_samples(_soundConverter.get(), 0);
    if (waiting <= 0 || (waiting < size && !all)) return;
    Media<AVFrame> frame(av_frame_alloc());
    frame->nb_samples = size;
    frame->format = codec.sample_fmt;
    frame->sample_rate = codec.sample_rate;
    CheckMedia(av_channel_layout_copy(&frame->ch_layout, &codec.ch_layout), "Cannot encode");
    CheckMedia(av_frame_get_buffer(frame.get(), 0), "Cannot encode");
    frame->nb_samples = swr_convert(_soundConverter.get(), frame->extended_data, size, nullptr, 0);
    if (frame->nb_samples <= 0) return;
    frame->pts = _soundTime;
    _soundTime += frame->nb_samples;
    Encode(_sound, frame.get());
  }
}

// The converter's rest goes to the encoder first, then the encoders are drained, then comes the
// trailer. _isFinished is set last, so a failure on the way still lets the destructor remove the
// file.
void MediaOutput::Finish() {
  if (_soundConverter) EncodeSound(true);
  for (auto* track : {&_pictures, &_sound}) {
    if (track->codec) Encode(*track, nullptr);
  }
  CheckMedia(av_write_trailer(_format.get()), "Cannot write the file");
  _isFinished = true;
}

}  // namespace Vaziza::Engine
