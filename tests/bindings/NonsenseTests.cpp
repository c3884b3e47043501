/*
 * Calls the whole script interface at random to see that nothing a script does brings the program
 * down. The registered types are written out as a Lua table, which is put in front of a fixed
 * script together with a seed. In each frame that script picks types, members and arguments, and
 * keeps the objects it gets as arguments for later calls. Errors in the script are expected and
 * ignored, so the test fails only if a script can't be added or the program itself breaks.
 */
#include <fstream>

#include "scripting/Binding.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"

namespace Vaziza {

namespace {

// All that scripts can call: {Vector3 = {new = {...}, methods = {...}, ...}, ...}
std::string ListTypes() {
  std::string list = "{";
  for (auto* type : Lua::TypeEntry::All()) {
    list += fmt::format("{{name='{}',", type->name);
    // The six lists have no names, and the script unpacks them by position as statics, getters,
    // setters, methods, read and write. Both orders have to stay the same.
    for (int table = 0; table < 6; ++table) {
      list += "{";
      for (auto& member : type->Members(Lua::TypeEntry::Table(table))) list += fmt::format("'{}',", member.name);
      list += "},";
    }
    list += "},\n";
  }
  return list + "}";
}

// Needs the locals "traces" and "types" from the line that is written before it. A script keeps to
// 3 to 15 picks of types, so that objects of one type meet often enough to get past the first
// check of arguments. It holds up to 400 objects, and 20 for each type; when a list is full, a new
// one replaces a random old one. Each call goes through pcall, so that an error doesn't end the
// frame's work.
constexpr auto Nonsense = R"(
local random, any = math.random, {}
local function pick(list) return list[random(#list)] end
local simple = {0, 1, -1, 2, 3, 0.5, 100, -2147483648, 2147483647, 1e9, 1e300, 0 / 0, 1 / 0, true, false, "", "a",
                "_content", ("x"):rep(3000), {}, {1, 2, 3}, {"a", "b"}, function() end, function(...) return ... end,
                function() error("no") end}
local few, objects = {}, {}  -- types that this script has to do with; what it has of each
for i = 1, random(3, 15) do few[i] = pick(types) end
local function argument()
  local kind = random(10)
  if kind <= 4 then return pick(simple) end
  if kind <= 8 and #any > 0 then return pick(any) end
  if kind == 9 then return {pick(any), pick(any)} end
  return _G[pick(few).name]
end
local function keep(type, worked, ...)
  for i = 1, worked and select("#", ...) or 0 do
    local value = select(i, ...)
    if _G.type(value) == "userdata" then
      any[#any < 400 and #any + 1 or random(400)] = value
      if type then
        local list = objects[type] or {}
        objects[type] = list
        list[#list < 20 and #list + 1 or random(20)] = value
      end
    end
  end
end
local function call(type, name, f, ...)
  if traces then print(type.name, name, ...) end
  return pcall(f, ...)
end
local function arguments(count)
  if count == 0 then return end
  return argument(), arguments(count - 1)
end
local function act()
  local type = pick(few)
  local class = _G[type.name]
  local statics, getters, setters, methods, read, write = unpack(type)
  local what = random(10)
  if class and what == 1 then
    keep(type, call(type, "AddComponent", function() return GameObject.new("thing"):AddComponent(class) end))
  elseif class and what <= 3 and #statics > 0 then
    local name = random(2) == 1 and "new" or pick(statics)
    keep(name == "new" and type, call(type, name, class[name], arguments(random(0, 4))))
  elseif class and what == 4 and #getters > 0 then
    local name = pick(getters)
    keep(nil, call(type, name, function() return class[name] end))
  elseif class and what == 5 and #setters > 0 then
    local name, value = pick(setters), argument()
    call(type, name, function() class[name] = value end, value)
  else
    local self = objects[type] and random(5) > 1 and pick(objects[type]) or pick(any)
    local way = random(4)
    if way <= 2 and #methods > 0 then
      local name = pick(methods)
      keep(nil, call(type, name, function(...) return self[name](self, ...) end, arguments(random(0, 4))))
    elseif way == 3 and #read > 0 then
      local name = pick(read)
      keep(nil, call(type, name, function() return self[name] end))
    elseif #write > 0 then
      local name, value = pick(write), argument()
      call(type, name, function() self[name] = value end, value)
    end
  end
end
keep(nil, true, UI, UI.hud, Audio, Chat, Input, Payments, InventoryManager, GameObject.new("thing"), VisualElement.new())
function Tick()
  for i = 1, 60 do act() end
  if random(4) == 1 then pcall(function() UI.hud:Add(pick(any)) end) end
end)";

// Reads a number from the environment. Text that doesn't start with a number gives 0, not the
// usual value.
size_t GivenOr(const char* name, size_t usual) {
  const char* value = std::getenv(name);
  return value ? std::strtoull(value, nullptr, 10) : usual;
}

}  // namespace

// Strangers write these scripts. Whatever they call with whatever they have, the program goes on.
TEST(Scripts, MayCallAnythingWithAnything) {
  TemporaryFolder folder;
  const auto types = ListTypes();
  // Being set is enough, whatever the value.
  const bool traces = std::getenv("TRACE");
  if (std::getenv("DUMP")) std::ofstream(std::getenv("DUMP")) << types;
  // SEED=7 with SCRIPTS=1 runs just the script with seed 7 again; without either, seeds 1 to 5
  // run.
  for (size_t seed = GivenOr("SEED", 1), end = seed + GivenOr("SCRIPTS", 5); seed < end; ++seed) {  // some end themselves
    const auto file = folder.path / fmt::format("Nonsense{}.lua", seed);
    // The seed fixes the random picks, so a failing script can be repeated. All of this stays on
    // one line before the fixed script, whose functions then see the locals.
    std::ofstream(file) << "math.randomseed(" << seed << ") local traces, types = " << traces << ", " << types << Nonsense;
    ScriptRunner runner([&](auto& line) {
      if (traces) fmt::print(stderr, "{}\n", (line.text + line.message).substr(0, 300));
    });
    ASSERT_TRUE(runner.Add(file));
    // With 60 actions a frame, a script that lasts to the end tries 40 * 60 = 2400 of them.
    runner.RunFrames(40);
  }
}

}  // namespace Vaziza
