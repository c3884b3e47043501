#include <condition_variable>
#include <fstream>
#include <iostream>
#include <thread>

#include "base/Arguments.h"
#include "content/Content.h"

namespace Vaziza::Content {

namespace {

using Time = std::filesystem::file_time_type;

std::string Describe(const Job& job) {
  std::string line;
  for (auto* files : {&job.Results, &job.Sources}) {
    for (auto& file : *files) line += file.string() + '\t';
  }
  return line;
}

// The jobs of the last time, by what they were made of: a source that is gone changes a result, too.
class Memory {
 public:
  explicit Memory(Path file) : _file(std::move(file)) {
    std::ifstream input(_file);
    for (std::string line; std::getline(input, line);) _lines.insert(line);
  }
  bool Has(const Job& job) const { return _lines.contains(Describe(job)); }
  void Keep(const std::vector<Job>& jobs) {
    std::string text;
    for (auto& job : jobs) text += Describe(job) + '\n';
    WriteFile(_file, text);
  }

 private:
  const Path _file;
  std::set<std::string> _lines;
};

bool IsOutdated(const Job& job, Time program, const Memory& memory) {
  if (!memory.Has(job)) return true;
  auto newest = job.IsForeign ? Time::min() : program;
  for (auto& source : job.Sources) newest = std::max(newest, last_write_time(source));
  return std::ranges::any_of(job.Results, [&](auto& result) {
    return !exists(result) || last_write_time(result) < newest;
  });
}

// Runs what is outdated. A job whose source some other job makes waits for that one.
class Builder {
 public:
  Builder(std::vector<Job> jobs, Time program, Time start, const Memory& memory)
      : _program(program), _start(start), _memory(memory) {
    for (auto& job : jobs) {
      for (auto& result : job.Results) _unfinished.insert(result);
    }
    _waiting = std::move(jobs);
  }

  bool Run() {
    std::vector<std::jthread> workers;
    const unsigned count = std::max(std::thread::hardware_concurrency(), 1u);
    for (unsigned i = 0; i < count; ++i) workers.emplace_back([&] { Work(); });
    workers.clear();
    return !_hasFailed;
  }

 private:
  void Work() {
    std::unique_lock lock(_lock);
    while (!_waiting.empty() && !_hasFailed) {
      auto next = std::ranges::find_if(_waiting, [&](const Job& job) {
        return std::ranges::none_of(job.Sources, [&](auto& source) { return _unfinished.contains(source); });
      });
      if (next == _waiting.end()) {
        if (_running == 0) return Fail("jobs wait for each other: " + _waiting.front().Results.front().string());
        _changed.wait(lock);
        continue;
      }
      const Job job = std::move(*next);
      _waiting.erase(next);
      ++_running;
      lock.unlock();
      std::string trouble;
      try {
        if (IsOutdated(job, _program, _memory)) Make(job);
      } catch (const Error& error) {
        trouble = error.Message();
      } catch (const std::exception& error) {
        trouble = fmt::format("{}: {}", job.Results.front().string(), error.what());
      }
      lock.lock();
      --_running;
      if (!trouble.empty()) Fail(trouble);
      for (auto& result : job.Results) _unfinished.erase(result);
      _changed.notify_all();
    }
  }

  // Its results are as old as the beginning: a source that has been edited since then is newer.
  void Make(const Job& job) const {
    job.Make();
    for (auto& result : job.Results) last_write_time(result, _start);
  }

  void Fail(const std::string& trouble) {
    std::cerr << trouble << '\n';
    _hasFailed = true;
    _changed.notify_all();
  }

  const Time _program, _start;
  const Memory& _memory;
  std::mutex _lock;
  std::condition_variable _changed;
  std::vector<Job> _waiting;
  std::set<Path> _unfinished;
  int _running = 0;
  bool _hasFailed = false;
};

// What an earlier run has made of sources that are gone.
void RemoveOthers(const Path& folder, const std::vector<Job>& jobs) {
  if (!exists(folder)) return;
  std::set<Path> results;
  for (auto& job : jobs) results.insert(job.Results.begin(), job.Results.end());
  for (auto& file : FilesBelow(folder)) {
    auto place = file;
    while (place != folder && !results.contains(place)) place = place.parent_path();
    if (place == folder) remove(file);
  }
}

// compile-content ART RESULTS SHIPPED: from the sources below the first folder to what the client loads, below the
// second, and what comes with it, below the third.
int Run(int count, char** arguments) {
  if (count != 4) throw Error("usage: compile-content ART RESULTS SHIPPED");
  const auto start = Time::clock::now();  // some sources are read before the first job
  const Folders folders{.Art = arguments[1], .Results = arguments[2], .Shipped = arguments[3]};
  std::vector<Job> jobs;
  AddPeople(folders, jobs);
  AddFurniture(folders, jobs);
  AddModels(folders, jobs);
  AddPictures(folders, jobs);
  AddWorlds(folders, jobs);
  RemoveOthers(folders.Results, jobs);
  Memory memory(folders.Results.parent_path() / "generated/content.jobs");
  if (!Builder(jobs, last_write_time(Path(arguments[0])), start, memory).Run()) return 1;
  memory.Keep(jobs);
  return 0;
}

}  // namespace

}  // namespace Vaziza::Content

int main(int count, char** arguments) {
  try {
    return Vaziza::Content::Run(count, arguments);
  } catch (const Vaziza::Error& error) {
    std::cerr << error.Message() << '\n';
    return 2;
  }
}
