#pragma once

namespace Vaziza::Engine {

// One run of sound that is made while it plays: one thread writes it, an AudioSource lets it be heard. After a jump
// comes another stream.
class AudioStream {
 public:
  struct Piece {
    std::vector<int16_t> samples;  // interleaved
    double time = 0;               // of the first one, in seconds
  };

  AudioStream(int channels, int sampleRate) : channels(channels), sampleRate(sampleRate) {}
  const int channels, sampleRate;

  void Write(Piece piece) {
    std::lock_guard guard(_lock);
    _waiting += SecondsOf(piece.samples.size());
    _end = piece.time + SecondsOf(piece.samples.size());
    _pieces.push_back(std::move(piece));
  }
  std::optional<Piece> Take() {
    std::lock_guard guard(_lock);
    if (_pieces.empty()) return std::nullopt;
    auto piece = std::move(_pieces.front());
    _pieces.pop_front();
    _waiting -= SecondsOf(piece.samples.size());
    return piece;
  }
  void Skip(double time) {  // what is over by then
    std::lock_guard guard(_lock);
    while (!_pieces.empty() && _pieces.front().time + SecondsOf(_pieces.front().samples.size()) <= time) {
      _waiting -= SecondsOf(_pieces.front().samples.size());
      _pieces.pop_front();
    }
  }
  double SecondsWaiting() const {
    std::lock_guard guard(_lock);
    return _waiting;
  }
  double End() const {  // the time up to which it is written
    std::lock_guard guard(_lock);
    return _end;
  }
  double SecondsOf(size_t samples) const { return static_cast<double>(samples) / channels / sampleRate; }

  std::atomic<double> heard = -1;  // the time of what is being heard; negative before the first sound
  std::atomic<bool> isPaused = false;
  std::atomic<float> volume = 1;

 private:
  mutable std::mutex _lock;
  std::deque<Piece> _pieces;
  double _waiting = 0, _end = 0;
};

}  // namespace Vaziza::Engine
