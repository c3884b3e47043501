#pragma once
#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <thread>

// Heavy: for the sources of this folder only.
namespace Vaziza::Engine {

// A thread that runs Asio's work. Coroutines move there with SwitchTo, and await the work:
//
//   auto [error, size] = co_await Io([&](auto done) { socket.async_read_some(buffer, done); });
class IoThread final : public Scheduler {
 public:
  class Connection {  // what would keep the thread from ending
   public:
    virtual ~Connection() = default;
    virtual void Abort() = 0;  // lets everything that waits end soon
  };

  IoThread() {
    _thread = std::jthread([this] {
      SetCurrent(this);
      context.run();
    });
  }
  ~IoThread() override {
    Post([this] {
      _ends = true;
      for (auto& connection : std::vector(_connections.begin(), _connections.end())) connection->Abort();
    });
    _work.reset();
    _thread.join();
  }
  void Post(std::function<void()> action) override { boost::asio::post(context, std::move(action)); }

  // On the thread only.
  void Add(Ref<Connection> connection) {
    _connections.insert(connection);
    if (_ends) connection->Abort();
  }
  void Remove(const Ref<Connection>& connection) { _connections.erase(connection); }

  boost::asio::io_context context{1};

 private:
  std::set<Ref<Connection>> _connections;
  bool _ends = false;
  boost::asio::executor_work_guard<boost::asio::io_context::executor_type> _work{context.get_executor()};
  std::jthread _thread;
};

struct IoResult {
  boost::system::error_code error;
  size_t size = 0;
};

template <class Work>
class Io {
 public:
  explicit Io(Work work) : _work(std::move(work)) {}
  bool IsDone() const { return false; }
  bool Start(Waiter& waiter) {
    _work(Handler{&_result, &waiter});
    return true;
  }
  IoResult Take() { return _result; }

 private:
  struct Handler {
    IoResult* result;
    Waiter* waiter;
    void operator()(boost::system::error_code error, size_t size = 0) const {
      *result = {error, size};
      waiter->Resume();
    }
  };

  Work _work;
  IoResult _result;
};

}  // namespace Vaziza::Engine
