// run-script FILE.lua... [--frames N]
// run-script --types [NAME[.MEMBER]...]
//
// Runs each file as a script of an empty world, without a server and a window: docs/scripts.md. What it prints goes to
// the standard output, everything else to standard error. Ends with 1 if a file can't be loaded, or a script raised an
// error. Or tells what types there are, what the named ones have, and what a member takes.
#include <iostream>

#include "base/Arguments.h"
#include "tools/ScriptRunner.h"
#include "tools/ScriptTypes.h"

using namespace Vaziza;

namespace {

constexpr std::string_view Usage = "usage: run-script FILE.lua... [--frames N]\n       run-script --types [NAME[.MEMBER]...]\n";

void Print(const Lua::LuaVM::Line& line) {
  if (line.type == Lua::LogType::Info) {
    std::cout << line.text << std::endl;
  } else {
    std::cerr << (line.file.empty() ? "" : fmt::format("{}:{}: ", line.file, line.number)) << line.message << std::endl;
  }
}

int Tell(Arguments& names) {
  if (!names.AreLeft()) std::cout << ListTypes();
  while (auto name = names.Next()) {
    const std::string type(name->substr(0, name->find_first_of(".:")));
    std::cout << (type.size() == name->size() ? DescribeType(type)
                                              : DescribeMember(type, std::string(name->substr(type.size() + 1))));
  }
  return 0;
}

int Run(Arguments arguments) {
  std::vector<std::filesystem::path> files;
  int frames = 60;
  while (auto name = arguments.Next()) {
    if (name == "--types") return Tell(arguments);
    if (name == "--frames") frames = Parse<int>(arguments.Value()).value_or(frames);
    else if (name->starts_with("--")) arguments.Refuse();
    else files.emplace_back(*name);
  }
  if (files.empty()) throw Error("which script?");

  bool hasFailed = false;
  ScriptRunner runner([&](auto& line) {
    Print(line);
    hasFailed |= line.type == Lua::LogType::Error;
  });
  for (auto& file : files) {
    if (runner.Add(file)) continue;
    std::cerr << file.string() << " can't be loaded" << std::endl;
    hasFailed = true;
  }
  runner.RunFrames(frames);
  if (runner.TooMuch().empty()) return hasFailed;
  std::cerr << "The client would leave this world: it takes too much " << runner.TooMuch() << std::endl;
  return 3;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    return Run({count, arguments});
  } catch (const std::exception& error) {
    std::cerr << "run-script: " << error.what() << '\n' << Usage;
    return 1;
  }
}
