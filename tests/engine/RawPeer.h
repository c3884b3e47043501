#pragma once
#include <thread>

#include "support/Frames.h"

struct x509_st;
struct evp_pkey_st;

namespace Vaziza::Engine {

// A certificate for "localhost" that nobody trusts unless told to.
struct TestCertificate {
  TestCertificate();
  ~TestCertificate();
  std::string file;  // what to trust
  x509_st* certificate;
  evp_pkey_st* key;
};

// A peer that sends exactly what it is told to, byte by byte, right or wrong.
class RawPeer {
 public:
  enum class Then { Closes, Stays };  // after its answer

  // Asked once per connection, with what came up to the first empty line.
  using Answer = std::function<std::string(const std::string& request)>;
  explicit RawPeer(Answer answer, Then then = Then::Closes, const TestCertificate* certificate = nullptr);
  ~RawPeer();

  std::string Address(std::string_view scheme, std::string_view path = "/") const;

 private:
  void Run();

  const Answer _answer;
  const Then _then;
  const TestCertificate* const _certificate;
  int _listening;
  std::mutex _lock;
  std::vector<int> _open;
  std::jthread _thread;
};

// The result of a task, while frames go by.
template <class T>
T Await(Frames& frames, Task<T> task, double secondsEach = 0) {
  frames.RunUntil([&] {
    frames.clock.Advance(secondsEach);
    return task.IsDone();
  });
  if (!task.IsDone()) throw std::runtime_error("the task has not ended");
  return task.Take();
}

}  // namespace Vaziza::Engine
