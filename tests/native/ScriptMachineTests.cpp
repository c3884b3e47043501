/*
 * Checks the script machine, and the game client built on it, through their C functions. Scripts
 * go in as text and are mostly judged by what they print. Callbacks are plain function pointers
 * and cannot capture, so they leave their results in static vectors, which must be cleared before
 * each use. The last test pushes serialized messages into a game and pops them in batches.
 */
#include "net/Schema.h"
#include "native/scripts/Scripts.h"

namespace Vaziza::Lua {

namespace {

// Use one at a time: printed is shared by all machines, and each constructor empties it.
struct Machine {
  Machine() {
    VMOptions options{};
    options.print = [](State*, LogType, const char* text, const char*) { printed.push_back(text); };
    options.require = [](State* state, const char*) { lm_Lua_PushNil(state); };
    printed.clear();
    state = lm_Lua_CreateVM(&options);
  }
  ~Machine() { lm_Lua_FreeVM(state); }
  void Run(const std::string& text) {
    ByteCode script{text.data(), int32_t(text.size()), "Test"};
    lm_Lua_Run(state, &script, 0);
  }
  State* state = nullptr;
  static inline std::vector<std::string> printed;
};

}  // namespace

TEST(ScriptMachine, GivesTypesAndCallsTheNumbersThatFilesAndServersKnow) {
  // Written out as numbers, because two calls would still agree with each other after the
  // computation had changed.
  EXPECT_EQ(lm_Lua_GetTypeCode("Object"), 0x730182AD28374CDA);
  EXPECT_EQ(lm_Lua_GetTypeCode("List<Object>"), 0x9F395FF16509BF2E);
  EXPECT_EQ(lm_Lua_GetTypeCode("LuaScript"), 0x6F84B31741C2EE6E);

  Machine machine;
  static std::vector<uint64_t> signatures;
  signatures.clear();
  // An empty entry ends a list of methods or types, so none alone serves as an empty list.
  const Method none{}, probe[] = {{"Probe", [](State* state) {
    signatures.push_back(lm_Lua_GetCallSignature(state));
    return 0;
  }}, {}};
  const TypeInfo types[] = {
      {"Type", lm_Lua_GetTypeCode("Type1"), 0, IsManaged, 0, probe, &none, &none, &none, &none, &none, &none}, {}};
  lm_Lua_RegisterTypes(machine.state, types);
  machine.Run("Type.Probe() Type.Probe(Type) Type.Probe(Type, true)");
  // No arguments, then a type, then a type and a boolean: the number depends on what is passed.
  EXPECT_EQ(signatures, (std::vector<uint64_t>{14695981039346656037u, 1451882457617597437u, 18374114809648831891u}));
}

// A script's own mistakes, and what each of them prints.
TEST(ScriptMachine, PrintsWhatGoesWrong) {
  Machine machine;
  // One machine runs all the scripts, so an error must leave it able to run the next. The
  // __tostring in the fourth never returns, yet Run has to. In the last, %d cuts 3.5 to 3, 10 / 2
  // prints without a fraction, and ä counts as its two bytes in UTF-8.
  for (auto [text, message] : std::initializer_list<std::pair<const char*, const char*>>{
           {"local = 5", "[string \"Test.lua\"]:1: '<name>' expected near '='"},
           {"\nerror('so')", "[string \"Test.lua\"]:2: so"},
           {"error({})", "an error that is a table"},
           {"error(setmetatable({}, {__tostring = function() while true do end end}))", "an error that is a table"},
           {"print(('%d'):format(3.5), 10 / 2, #'ä')", "3\t5\t2"}}) {
    machine.printed.clear();
    machine.Run(text);
    ASSERT_EQ(machine.printed.size(), 1u) << text;
    EXPECT_EQ(machine.printed[0], message);
  }
}

TEST(ScriptMachine, MatchesPatternsAsLuaDoes) {
  Machine machine;
  // Each call of same prints one line, its values joined by bars, and the calls must keep the
  // order of expected. select("#") also counts trailing nils, which #parts might miss.
  machine.Run(R"lua(
    local function same(...)
      local parts = {...}
      for i = 1, select("#", ...) do parts[i] = tostring(parts[i]) end
      print(table.concat(parts, "|"))
    end
    same(("hello world"):find("o", 6)) same(("hello"):find("l+")) same(("a.b"):find(".", 1, true)) same(("x"):find("", 9))
    same(("key = value"):match("^(%w+)%s*=%s*(%w+)$")) same(("  trim "):match("^%s*(.-)%s*$")) same(("abc"):match("()b()"))
    same(("f(a(b)c)d"):match("%b()")) same(("THE (quick) fox"):find("%f[%a]%a+%f[%A]")) same(("aa bb"):match("(%a)%1"))
    same(("abc"):gsub("%w", "%0%0")) same(("abc"):gsub("", "-")) same(("hi you"):gsub("%w+", {hi = "ho", you = false}))
    same(("abc"):gsub("b", function(c) return c:upper() end)) same(("a,b,,c"):gsub(",", ";", 2)) same(("[x]"):gsub("[]x]", "y"))
    local all = {} for k, v in ("a=1, b=2"):gmatch("(%w+)=(%w+)") do all[#all + 1] = k .. v end same(unpack(all))
    same(pcall(string.find, "a", "[a")) same(pcall(string.rep)) same(("a-b"):gsub("%-", "+")) same(("x^2"):find("^", 1, true))
    same(("0x1F"):match("^0x(%x+)$")) same(("a\0b"):find("%z")) same((("x"):rep(3, ",")))
  )lua");
  // A start past the end is moved back to just behind the last character, so finding "" in "x"
  // from 9 gives 2 and 1, an empty match. The false for "you" keeps the word, though it counts as
  // a replacement. A ] right after [ belongs to the set.
  const std::vector<std::string> expected = {
      "8|8", "3|4", "2|2", "2|1", "key|value", "trim", "2|3", "(a(b)c)", "1|3", "a", "aabbcc|3", "-a-b-c-|4", "ho you|2",
      "aBc|1", "a;b;,c|2", "[yy|2", "a1|b2", "false|malformed pattern (missing ']')",
      "false|bad argument #1 to '?' (string expected, got no value)", "a+b|1", "2|2", "1F", "2|2", "x,x,x"};
  ASSERT_EQ(machine.printed.size(), expected.size());
  for (size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(machine.printed[i], expected[i]);
}

// What the world's server says goes to the client in order, but for what only its own scripts need.
TEST(ScriptMachine, HandsBackTheMessagesThatTheClientActsOn) {
  VMOptions options{};
  options.print = [](State*, LogType, const char*, const char*) {};
  options.require = [](State* state, const char*) { lm_Lua_PushNil(state); };
  static std::vector<int> handled;
  handled.clear();
  GameClientOptions client{.handleMessage = [](State*, const Message* message) { handled.push_back(message->size); },
                           .objectDestructor = [](Game*, int64_t) {}};
  auto* game = lm_Game_CreateClient(lm_Lua_CreateVM(&options), &client);
  auto push = [&](std::string_view bytes) {
    const Message message{int32_t(bytes.size()), reinterpret_cast<const uint8_t*>(bytes.data())};
    lm_Game_PushMessage(game, &message);
  };
  auto send = [&](auto kind, auto create) {
    flatbuffers::FlatBufferBuilder builder;
    // The inner table is finished while the arguments are evaluated, before the outer one is
    // begun; flatbuffers does not allow one table to be built inside another.
    builder.Finish(fbs::game::CreateGameMessage(builder, kind, create(builder).Union()));
    push({reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()});
    return int(builder.GetSize());
  };
  using Kind = fbs::game::AnyGameMessage;
  // Neither of these is a valid message, and neither may show up in handled.
  push("");
  push("this is no message at all");
  std::vector<int> expected;
  for (int i = 0; i < 20; ++i) {
    // Two of the three messages in each round are for the client, so 20 * 2 = 40 come out, as 32
    // and 8.
    expected.push_back(send(Kind::PreloadScene, [](auto& builder) { return fbs::game::CreatePreloadScene(builder); }));
    send(Kind::SyncTimeResponse, [](auto& builder) { return fbs::game::CreateSyncTimeResponse(builder); });
    expected.push_back(send(Kind::ChatStateChanged, [](auto& builder) { return fbs::game::CreateChatStateChanged(builder); }));
  }
  std::array<Message, 32> messages;
  EXPECT_EQ(lm_Game_PopMessages(game, messages.data(), 32), 32);  // the rest waits for the next frame
  EXPECT_EQ(lm_Game_PopMessages(game, messages.data(), 32), 8);
  EXPECT_EQ(handled, expected);
  lm_Game_Destroy(game);
}

}  // namespace Vaziza::Lua
