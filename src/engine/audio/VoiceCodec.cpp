/*
 * Turns speech into Opus packets and back; both constructors throw if libopus cannot set up its
 * state, and later failures show in the results.
 */
#include "engine/audio/VoiceCodec.h"

#include <opus/opus.h>

namespace Vaziza::Engine {

namespace {

constexpr int SampleRate = 48000;

void Check(int error) {
  if (error != OPUS_OK) throw Error(fmt::format("voices cannot be coded: {}", opus_strerror(error)));
}

}  // namespace

VoiceEncoder::VoiceEncoder() : _encoder(nullptr, opus_encoder_destroy) {
  int error = OPUS_OK;
  _encoder.reset(opus_encoder_create(SampleRate, 1, OPUS_APPLICATION_VOIP, &error));
  Check(error);
}

std::string VoiceEncoder::Encode(const VoiceSamples& samples) {
  constexpr size_t longest = 1275;  // of any packet
  std::string packet(longest, '\0');
  const int size = opus_encode(_encoder.get(), samples.data(), int(samples.size()),
                               reinterpret_cast<uint8_t*>(packet.data()), int(packet.size()));
  // The count of bytes written, or a negative error code, which leaves an empty packet.
  packet.resize(size_t(std::max(size, 0)));
  return packet;
}

VoiceDecoder::VoiceDecoder() : _decoder(nullptr, opus_decoder_destroy) {
  int error = OPUS_OK;
  _decoder.reset(opus_decoder_create(SampleRate, 1, &error));
  Check(error);
}

std::optional<VoiceSamples> VoiceDecoder::Decode(std::string_view packet) {
  VoiceSamples samples{};
  const int count = opus_decode(_decoder.get(), reinterpret_cast<const uint8_t*>(packet.data()), int32_t(packet.size()),
                                samples.data(), int(samples.size()), 0);
  // A packet of 10 milliseconds gives 480 samples and is refused; so is a longer one than 960, for
  // which libopus returns a negative error.
  return count == int(samples.size()) ? std::optional(samples) : std::nullopt;
}

}  // namespace Vaziza::Engine
