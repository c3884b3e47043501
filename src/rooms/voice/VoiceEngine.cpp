/*
 * Keeps one WebSocket connection to the voice server, plays what comes from it and sends what the
 * microphone records. A worker only puts messages into the queue of the Link; Update takes them
 * out once a frame and does the decoding, recording and reporting. Tasks that still run share the
 * Link, so it may outlast both the channel and the engine, and isLeft tells the join that it must
 * not touch the engine any more. A lost connection is only announced, and connecting again is up
 * to whoever listens.
 */
#include "rooms/voice/VoiceEngine.h"

#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Microphone.h"
#include "engine/net/WebSocketStream.h"
#include "l10n/strings/rooms/voice.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

using Engine::AudioStream;
using Engine::WebSocketMessage;

namespace {

constexpr double ReportInterval = 0.2;
constexpr double LongestWelcome = 15;
constexpr double Cushion = 0.06;   // seconds that are kept back, for packets that come late
constexpr double MostAhead = 0.4;  // who is that late has to leave something out
constexpr double LongestSilence = 10;  // after which a speaker is a new one
constexpr size_t MostSpeakers = 200;   // nobody would understand a word

}  // namespace

// One connection to the server.
struct VoiceEngine::Link {
  Engine::WebSocketStream socket;
  // Guards received and hasEnded, which the worker writes and Update reads.
  std::mutex lock;
  std::vector<std::string> received;
  bool hasEnded = false;
  bool isLeft = false;  // for the main thread: the engine may be gone

  // Takes the Ref by value: the copy in the coroutine keeps the link alive after Leave has let go
  // of it.
  static Task<> Listen(Ref<Link> link) {  // on a worker: many messages come in a frame
    while (auto message = co_await Next(link)) {
      std::lock_guard guard(link->lock);
      link->received.push_back(std::move(*message));
    }
    // Set only after the last message is queued, so whoever sees it under the lock has the whole
    // rest as well.
    std::lock_guard guard(link->lock);
    link->hasEnded = true;
  }
  static Task<std::optional<std::string>> Next(Ref<Link> link) {  // none: there is no more
    try {
      auto message = co_await link->socket.Receive();
      if (message.type != WebSocketMessage::Type::Close) co_return std::move(message.bytes);
    } catch (const Engine::WebSocketFailure&) {
    }
    co_return std::nullopt;
  }
  static Task<> Send(Ref<Link> link, std::string packet) {
    try {
      co_await link->socket.Send(std::move(packet));
    } catch (const Engine::WebSocketFailure&) {  // whoever listens learns that it has ended
    }
  }
};

VoiceEngine::VoiceEngine(std::function<Recording()> openMicrophone) : _openMicrophone(std::move(openMicrophone)) {}
VoiceEngine::~VoiceEngine() { Leave(); }

VoiceEngine::Recording VoiceEngine::OpenMicrophone() {
  // Shared because a std::function must be copyable; the device is let go with the last copy of
  // the function.
  return [microphone = std::make_shared<Engine::Microphone>()](std::span<int16_t> samples) {
    return microphone->Read(samples);
  };
}

// --- The channel

Task<bool> VoiceEngine::JoinAsync(std::string /*channelId*/, std::string userId, std::string token) {
  Leave();
  const auto environment = RemoteEnvironment::Current;
  if (!environment || environment->VoiceUrl().empty()) co_return false;
  const auto link = _link = std::make_shared<Link>();
  bool isWelcome = false;
  // Closing the socket ends a wait that takes too long. The weak pointer keeps the timer from
  // holding on to a link that nobody needs any more.
  const auto limit = Clock::Current().After(LongestWelcome, [weak = std::weak_ptr(link)] {
    if (const auto late = weak.lock()) late->socket.Close();
  });
  try {
    co_await link->socket.Connect(environment->VoiceUrl(), {{"Authorization", "Bearer " + token}});
    // Any first message is the welcome. It is used up here, so no UserJoined is sent for it.
    isWelcome = (co_await Link::Next(link)).has_value();
  } catch (const Engine::WebSocketFailure&) {
  }
  // Leave may have run during the waits, even from the destructor, so no member may be used before
  // this check.
  if (link->isLeft) co_return false;
  if (!isWelcome) {
    // Let go without Leave, as LeftVoiceProviderChannel would report the end of a stay that never
    // began.
    _link = nullptr;
    co_return false;
  }
  _userId = std::move(userId);
  Async::RunInThread([link] { return Link::Listen(link); });
  _updating = Engine::FrameLoop::Current().Add(Engine::Phase::Update, "Voices", [this] { Update(); });
  co_return true;
}

void VoiceEngine::Leave() {
  _updating.Close();
  _recording = nullptr;
  for (auto& [id, speaker] : std::exchange(_speakers, {})) {
    if (speaker.source) speaker.source->Owner().Destroy();
  }
  _levels.clear();
  // Emptied before the signal, so a listener that calls Leave again finds nothing left to do.
  if (const auto link = std::exchange(_link, nullptr)) {
    link->isLeft = true;
    link->socket.Close();
    Signal::Dispatch(Signals::LeftVoiceProviderChannel{});
  }
}

void VoiceEngine::Update() {
  // Runs only between a successful join and Leave, so there is a link. The copy keeps it alive if
  // a handler below leaves the channel.
  const auto link = _link;
  std::vector<std::string> received;
  bool hasEnded = false;
  {
    std::lock_guard guard(link->lock);
    // Swapping keeps the lock short; the decoding happens after it is released, and the worker
    // does not wait for it.
    received.swap(link->received);
    hasEnded = link->hasEnded;
  }
  for (auto& message : received) Receive(message);
  Record();
  const double now = Engine::FrameLoop::Current().Time().realNow;
  if (now >= _nextReport) {
    _nextReport = now + ReportInterval;
    std::vector<SpeakingUser> speakers;
    // Each report has the loudest level of every speaker since the last one and starts the next
    // from nothing.
    for (auto& [id, level] : std::exchange(_levels, {})) speakers.push_back({id, level});
    ForgetSilent(now);
    SpeakersUpdated.Send(speakers);
  }
  // Comes last, when everything received has been played, and only if no handler has left or
  // changed the connection meanwhile.
  if (hasEnded && link == _link) ConnectionLost.Send();
}

// --- Others

void VoiceEngine::Receive(std::string_view message) {
  if (message.starts_with('J')) return UserJoined.Send(std::string(message.substr(1)));
  if (!message.starts_with('V') || message.size() < 2) return;
  // The cast matters for lengths from 128 on, which would be negative where char is signed. For
  // "V", 2, "ab" the packet starts at the fifth byte, so a message of only four bytes is dropped.
  const auto length = size_t(uint8_t(message[1]));
  if (message.size() > 2 + length) Hear(std::string(message.substr(2, length)), message.substr(2 + length));
}

void VoiceEngine::Hear(const std::string& userId, std::string_view packet) {
  // At the limit, those who are already known go on and only new ones are turned away.
  if (_speakers.size() >= MostSpeakers && !_speakers.contains(userId)) return;
  auto& speaker = _speakers[userId];
  speaker.heardAt = Engine::FrameLoop::Current().Time().realNow;
  if (!speaker.source) {
    speaker.stream = std::make_shared<AudioStream>(1, Engine::Microphone::SampleRate);
    speaker.source = &_scene.AddNode(userId).Add<Engine::AudioSource>();
    speaker.source->SetGroup(Engine::AudioGroup::Voice);
    speaker.source->SetStream(speaker.stream);
    UpdateVolume(userId, speaker);
  }
  // A packet that cannot be decoded is skipped, but its speaker still counts as heard.
  const auto samples = speaker.decoder.Decode(packet);
  if (!samples) return;
  Measure(userId, *samples);
  auto& stream = *speaker.stream;
  // How much sound is still waiting to be played. With the end at 1.5 and 1.0 heard, 0.5 are
  // waiting, more than MostAhead, and the packet is left out. If nothing is waiting, 0.06 seconds
  // of silence go first to make up the cushion again.
  const double ahead = stream.End() - std::max(stream.heard.load(), 0.0);
  if (ahead > MostAhead) return;
  if (ahead <= 0) {
    stream.Write({std::vector<int16_t>(size_t(Cushion * stream.sampleRate)), stream.End()});
  }
  stream.Write({{samples->begin(), samples->end()}, stream.End()});
}

void VoiceEngine::ForgetSilent(double now) {
  std::erase_if(_speakers, [&](auto& entry) {
    auto& speaker = entry.second;
    // Somebody who speaks again later gets a new decoder and stream.
    if (now - speaker.heardAt < LongestSilence) return false;
    if (speaker.source) speaker.source->Owner().Destroy();
    return true;
  });
}

void VoiceEngine::SetVolume(float volume) {
  _volume = volume;
  for (auto& [id, speaker] : _speakers) UpdateVolume(id, speaker);
}

void VoiceEngine::SetUserVolume(const std::string& userId, float volume) {
  // Remembered even for somebody not heard yet; Hear applies it once there is a source.
  _userVolumes[userId] = volume;
  const auto speaker = _speakers.find(userId);
  if (speaker != _speakers.end()) UpdateVolume(userId, speaker->second);
}

void VoiceEngine::UpdateVolume(const std::string& userId, const Speaker& speaker) {
  const auto own = _userVolumes.find(userId);
  if (speaker.source) speaker.source->SetVolume(_volume * (own == _userVolumes.end() ? 1 : own->second));
}

// --- The user

void VoiceEngine::SetMicrophoneOpen(bool isOpen) {
  if (!isOpen) _recording = nullptr;
  else if (!_recording && _link) _recording = _openMicrophone();
}

void VoiceEngine::Record() {
  Engine::VoiceSamples samples;
  while (_recording) {
    const auto read = _recording(samples);
    if (!read) {
      // Closed before the signals, as their listeners may set the microphone anew.
      _recording = nullptr;
      Signal::Dispatch(Signals::AlertNotificationSignal{Strings::voice_no_permission});
      return Signal::Dispatch(Signals::MicrophoneFailed{});
    }
    // A short read means that there is not enough for a packet yet; the rest comes in a later
    // frame.
    if (*read < samples.size()) return;
    Measure(_userId, samples);
    (void)Link::Send(_link, _encoder.Encode(samples));
  }
}

void VoiceEngine::Measure(const std::string& userId, std::span<const int16_t> samples) {
  constexpr float loud = 0.33f;  // of the greatest possible: nobody shouts like that
  double sum = 0;
  for (int16_t sample : samples) sum += double(sample) * sample;
  // The root of the mean square, as a share of what counts as loud. A steady 8192 is 0.25 of the
  // full range, divided by 0.33 about 0.76, which becomes 193 of 255; anything from 0.33 on gives
  // 255.
  const double level = std::sqrt(sum / double(samples.size())) / 32768 / loud;
  auto& most = _levels[userId];
  most = std::max(most, uint8_t(std::min(level, 1.0) * 255));
}

}  // namespace Vaziza
