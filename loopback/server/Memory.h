#pragma once
#include <filesystem>

namespace Vaziza::Loopback {

// What the server remembers from one start to the next: a file with the requests that changed something, in the order in
// which they were answered, and what happened without one. The server goes through them again when it starts. Whoever
// adds an answer has nothing to do for it, as docs/session.md says.
class Memory {
 public:
  enum class Kind { Http = -1, File = -2, Secrets = -3, Deed = -4 };  // all others are the numbers of services
  struct Entry {
    int64_t at = 0;         // microseconds since 1970
    uint64_t chance = 0;    // from which its ids and dice followed
    int service = 0;        // or a Kind
    std::string who{};      // the account's id; empty: nobody had signed in
    std::string name{};     // of the request, or of the deed; where a file lies
    std::string content{};
  };

  // Leaves out what later entries make meaningless, and what is damaged: then the file stays as it was, beside a new one.
  explicit Memory(const std::filesystem::path& file);
  ~Memory();
  Memory(const Memory&) = delete;

  Clock::Utc Began() const { return _began; }  // when the file was new
  std::vector<Entry> TakeEntries() { return std::move(_entries); }
  void Add(const Entry& entry);  // is in the file when this returns, unless the disk is full: then it waits
  bool Save();  // what has waited; false: it still does

  static bool Lasts(std::string_view request);  // as far as its name says
  static bool HasSecrets(std::string_view request);

 private:
  std::vector<Entry> _entries;
  Clock::Utc _began{};
  const std::filesystem::path _path;
  std::string _waiting;  // from the middle of an entry, maybe
  bool _hasWarned = false;
  int _file = -1;
};

// While one of these lives, new ids and all chance on this thread follow from a number and a time: the same again for the
// same ones.
class Chance {
 public:
  Chance(uint64_t seed, Clock::Utc time);
  ~Chance();
  Chance(const Chance&) = delete;
};

// Time as it was, until it is destroyed.
class PastClock final : public Clock {
 public:
  PastClock() { SetCurrent(this); }
  ~PastClock() override { SetCurrent(&_present); }
  double Seconds() const override { return 0; }
  Utc UtcNow() const override { return now; }
  Connection After(double, std::function<void()>) override { return {}; }  // what came of it is remembered, too

  Utc now{};

 private:
  Clock& _present = Current();
};

}  // namespace Vaziza::Loopback
