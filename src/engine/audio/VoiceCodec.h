#pragma once

struct OpusDecoder;
struct OpusEncoder;

// Speech in small packets (Opus): one channel, 48,000 samples a second, 20 milliseconds each.
namespace Vaziza::Engine {

constexpr size_t VoicePacketSamples = 960;
using VoiceSamples = std::array<int16_t, VoicePacketSamples>;

class VoiceEncoder {
 public:
  VoiceEncoder();
  std::string Encode(const VoiceSamples& samples);

 private:
  std::unique_ptr<OpusEncoder, void (*)(OpusEncoder*)> _encoder;
};

// One for each speaker: packets build upon those before.
class VoiceDecoder {
 public:
  VoiceDecoder();
  std::optional<VoiceSamples> Decode(std::string_view packet);  // none for what is no such packet

 private:
  std::unique_ptr<OpusDecoder, void (*)(OpusDecoder*)> _decoder;
};

}  // namespace Vaziza::Engine
