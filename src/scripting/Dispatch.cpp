/*
 * Runs C++ functions for scripts and decides what a script sees when one can't run or throws.
 * Dispatch picks an overload by the type codes of the values on the stack, calls it, and raises a
 * script error or logs a line according to the exception; CallRaw has no choice to make and only
 * logs. Both keep CallingState set while the call lasts. A failed call still hands back nil,
 * unless the chosen overload has no result.
 */
#include "scripting/Dispatch.h"

#include "core/Log.h"
#include "engine/MissingArgument.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Calls can nest, so the earlier state is put back, not cleared. Both users declare it outside
// their try block, so it is still set while the handlers report.
struct Calling {
  explicit Calling(State* state) : before(std::exchange(CallingState, state)) {}
  ~Calling() { CallingState = before; }
  State* before;
};

// A code without a kind, listed as "null" in messages, fits objects, text, functions, types and
// lists, but no struct, enumeration, number or boolean.
bool Fits(uint64_t code, const Kind& parameter) {
  auto* kind = FindKind(code);
  if (!kind) return !parameter.IsValue();
  if (&parameter == &TypeKind && kind == &NumberKind) return true;  // members give types as numbers
  if (parameter.form == Kind::Form::Enumeration) return kind == &NumberKind || kind->Is(parameter);
  return kind->Is(parameter);
}

const Overload* Choose(State* state, std::span<const Overload> overloads, int count) {
  std::array<uint64_t, 16> buffer;
  std::span codes(buffer.data(), size_t(std::min(count, int(buffer.size()))));
  lm_Lua_GetCallParameters(state, codes.data(), int(codes.size()));
  auto choose = [&](auto fits) -> const Overload* {
    for (auto& overload : overloads) {
      // This also keeps the index below within parameters. With count 0 nothing is compared, and
      // the first overload whose least is 0 wins.
      if (count < overload.least || count > overload.most) continue;
      bool all = true;
      for (size_t i = 0; i < codes.size() && all; ++i) all = fits(codes[i], overload.parameters[i]());
      if (all) return &overload;
    }
    return nullptr;
  };
  // Exact codes go first, or an overload for a base listed earlier would take a call that names
  // the derived class exactly.
  if (auto* exact = choose([](uint64_t code, const Kind& parameter) { return code == parameter.Code(); })) return exact;
  return choose(Fits);
}

// A loop can get the same thing wrong ten thousand times in a frame.
void Report(State* state, const std::string& mistake) {
  struct Reported {
    double second = -1;
    std::set<std::string> mistakes;
  };
  auto* world = ScriptWorld::Find(state);
  if (!world) return Log::Warning("Scripts: {}", mistake);
  auto& reported = world->Part<Reported>();
  const double second = std::floor(Clock::Current().Seconds());
  // Each world has its own tally, emptied when the whole second changes: reports at 7.2 and 7.9
  // share one, 8.0 starts afresh.
  if (std::exchange(reported.second, second) != second) reported.mistakes.clear();
  // Size is tested before inserting, so the set stops growing at the limit.
  if (std::ssize(reported.mistakes) < Limits::PrintedLines && reported.mistakes.insert(mistake).second) {
    Log::Warning("Scripts: {}", mistake);
  }
}

std::string Listed(std::span<const std::string> names, bool isStatic) {
  return names.empty() ? "" : fmt::format("{}{}", isStatic ? "" : "this ", fmt::join(names, ", "));
}

std::string WrongSignature(State* state, std::string_view name, bool isStatic, std::span<const Overload> overloads,
                           int count) {
  std::vector<uint64_t> codes(size_t(count), 0);
  lm_Lua_GetCallParameters(state, codes.data(), count);
  std::vector<std::string> names;
  for (auto code : codes) {
    auto* kind = FindKind(code);
    names.push_back(kind ? kind->Name() : "null");
  }
  auto text = fmt::format("Method invoked with invalid signature: {}({})\nExpected one of the following:\n", name,
                          Listed(names, isStatic));
  for (auto& overload : overloads) {
    names.clear();
    for (int i = 0; i < overload.most; ++i) names.push_back(overload.parameters[i]().Name());
    for (int i = overload.least; i <= overload.most; ++i) {  // once for each number of arguments that it takes
      text += fmt::format("\t{}({})\n", name, Listed(names, isStatic && !overload.isMember));
    }
  }
  return text;
}

}  // namespace

int CallRaw(State* state, int (*function)(State*)) {
  Calling calling(state);
  try {
    return function(state);
  } catch (const std::exception& error) {
    Report(state, error.what());
  } catch (...) {  // a wrong value
  }
  lm_Lua_PushNil(state);
  return 1;
}

int Dispatch(State* state, const char* name, MethodDelegate member, std::span<const Overload> overloads) {
  Calling calling(state);
  int count = lm_Lua_GetTop(state);
  auto* chosen = &overloads.front();
  auto fail = [&](const std::string& text) { lm_Lua_Error(state, text.c_str()); };
  try {
    // A lone overload is called without comparing types. If none of several fits, chosen becomes
    // null, and the end of the function then pushes nil.
    if (overloads.size() > 1 && !(chosen = Choose(state, overloads, count))) {
      auto [entry, isStatic] = TypeEntry::FindMember(member);
      fail(WrongSignature(state, entry && entry->managedName.name ? entry->managedName.name : name, isStatic, overloads,
                          count));
    } else {
      return chosen->call(state, count);
    }
  } catch (WrongValue) {
  } catch (MissingSelf) {
    fail(fmt::format(
        "ArgumentNullException: 'self' cannot be null (at method {}). Did you mean to use ':' instead of '.'?", name));
  } catch (NullUse use) {
    fail(fmt::format("NullReferenceException in C#: {} At {}.", use.message, name));
  } catch (const Engine::MissingArgument& error) {
    fail(fmt::format("ArgumentNullException: Value cannot be null. Parameter name: '{}' at method {}.",
                     error.Parameter(), name));
  } catch (const std::exception& error) {
    Report(state, fmt::format("{}: {}", name, error.what()));
  }
  if (chosen && !chosen->hasResult) return 0;
  lm_Lua_PushNil(state);
  return 1;
}

}  // namespace Vaziza::Lua
