/*
 * Decodes a whole sound from memory into 16-bit samples. Packets of the audio stream go through
 * the decoder, and each frame that comes out is converted and appended to one vector, which the
 * clip then takes over.
 */
#include "engine/audio/AudioClip.h"

#include <spanstream>

#include "engine/video/MediaInput.h"

namespace Vaziza::Engine {

Ref<AudioClip> AudioClip::Decode(std::string_view bytes, std::string name) {
  constexpr size_t MostSamples = 64 << 20;  // six minutes in stereo take half of it
  MediaInput input(std::make_unique<std::ispanstream>(std::span(bytes)));
  auto* stream = input.Find(AVMEDIA_TYPE_AUDIO);
  if (!stream) throw MediaError("There is no sound in it");
  MediaDecoder decoder(*stream);
  SampleConverter converter(*stream);
  std::vector<int16_t> samples;
  auto collect = [&](AVFrame& frame) {
    converter.Convert(frame, samples);
    if (samples.size() > MostSamples) throw MediaError("The sound is too long");
  };
  Media<AVPacket> packet(av_packet_alloc());
  while (input.Read(*packet)) {
    if (packet->stream_index == stream->index) decoder.Decode(packet.get(), collect);
    av_packet_unref(packet.get());
  }
  // A null packet makes the decoder hand out the frames that it still holds back; without it the
  // end of the sound could be missing.
  decoder.Decode(nullptr, collect);
  if (samples.empty()) throw MediaError("There is no sound in it");
  return std::make_shared<AudioClip>(std::move(samples), converter.channels, converter.sampleRate, std::move(name));
}

}  // namespace Vaziza::Engine
