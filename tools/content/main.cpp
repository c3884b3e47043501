#include <condition_variable>
#include <fstream>
#include <iostream>
#include <thread>

#include "base/Arguments.h"
#include "content/Content.h"

namespace Vaziza::Content {

std::vector<Path> FilesBelow(const Path& folder, std::string_view extension) {
  std::vector<Path> files;
  for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (entry.is_regular_file() && (extension.empty() || entry.path().extension() == extension)) {
      files.push_back(entry.path());
    }
  }
  std::ranges::sort(files);
  return files;
}

std::string ReadText(const Path& file) {
  std::ifstream input(file, std::ios::binary);
  std::string text(std::istreambuf_iterator<char>(input), {});
  if (!input) throw Error(fmt::format("{} can't be read", file.string()));
  return text;
}

void WriteFile(const Path& file, std::string_view contents) {
  std::filesystem::create_directories(file.parent_path());
  const auto unfinished = Path(file) += ".new";
  std::ofstream output(unfinished, std::ios::binary);
  output << contents;
  output.close();
  if (!output) throw Error(fmt::format("{} can't be written", file.string()));
  std::filesystem::rename(unfinished, file);
}

namespace {

using Time = std::filesystem::file_time_type;

bool IsOutdated(const Job& job, Time program) {
  auto newest = job.IsForeign ? Time::min() : program;
  for (auto& source : job.Sources) newest = std::max(newest, last_write_time(source));
  return std::ranges::any_of(job.Results, [&](auto& result) {
    return !exists(result) || last_write_time(result) < newest;
  });
}

// Runs what is outdated. A job whose source some other job makes waits for that one.
class Builder {
 public:
  Builder(std::vector<Job> jobs, Time program) : _program(program) {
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
        if (IsOutdated(job, _program)) job.Make();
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

  void Fail(const std::string& trouble) {
    std::cerr << trouble << '\n';
    _hasFailed = true;
    _changed.notify_all();
  }

  const Time _program;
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
    if (!results.contains(file)) remove(file);
  }
}

// compile-content ART RESULTS SHIPPED: from the sources below the first folder to what the client loads, below the
// second, and what comes with it, below the third.
int Run(int count, char** arguments) {
  if (count != 4) throw Error("usage: compile-content ART RESULTS SHIPPED");
  const Folders folders{.Art = arguments[1], .Results = arguments[2], .Shipped = arguments[3]};
  std::vector<Job> jobs;
  AddPeople(folders, jobs);
  AddFurniture(folders, jobs);
  AddPictures(folders, jobs);
  RemoveOthers(folders.Results, jobs);
  return Builder(std::move(jobs), last_write_time(Path(arguments[0]))).Run() ? 0 : 1;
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
