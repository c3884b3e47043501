/*
 * Measures how long the client takes from its start to a given text on its standard error. An
 * iteration starts a client with an empty data folder, reads its output until the text turns up
 * and records the time itself. Ending the client and deleting its folder come after that and are
 * not counted.
 */
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

namespace Vaziza {

namespace {

// The client in a process of its own, for a user who has never started it. What it says comes through the pipe.
struct Client {
  Client() {
    std::filesystem::remove_all(data);
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    auto program = (std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vaziza").string();
    std::string option = "--no-window";
    char* arguments[] = {program.data(), option.data(), nullptr};
    int ends[2];
    // Both ends close on exec. The client keeps its standard error, because dup2 does not pass
    // this flag on to the copy.
    if (pipe2(ends, O_CLOEXEC) != 0) throw Error("there is no pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDERR_FILENO);
    int error = posix_spawn(&process, program.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    // If this end stayed open here, reading would not come to an end when the client exits, and
    // WaitFor could hang.
    close(ends[1]);
    output = ends[0];
    if (error) throw Error(fmt::format("{} cannot be started", program));
  }
  ~Client() {
    kill(process, SIGTERM);
    // Empties the pipe until the client has closed it, since a full pipe could block the client on
    // its way out.
    for (char rest[4096]; read(output, rest, sizeof(rest)) > 0;) {
    }
    close(output);
    waitpid(process, nullptr, 0);
    std::filesystem::remove_all(data);
  }
  bool WaitFor(std::string_view text) {
    char buffer[4096];
    // Searches everything gathered so far, as the text may arrive split over two reads.
    for (ssize_t size; !said.contains(text); said.append(buffer, static_cast<size_t>(size))) {
      size = read(output, buffer, sizeof(buffer));
      if (size <= 0) return false;
    }
    return true;
  }

  const std::filesystem::path data = std::filesystem::temp_directory_path() / fmt::format("vaziza-{}", getpid());
  pid_t process = 0;
  int output = -1;
  std::string said;
};

// From the command on: to the first picture, and until all modules are loaded.
void StartClient(benchmark::State& state, std::string_view until) {
  for (auto _ : state) {
    auto begin = std::chrono::steady_clock::now();
    Client client;
    if (!client.WaitFor(until)) return state.SkipWithError("the client has not started");
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
  }
}
BENCHMARK_CAPTURE(StartClient, ToFirstFrame, "The first frame")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StartClient, UntilLoaded, "DPI: ")->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace Vaziza
