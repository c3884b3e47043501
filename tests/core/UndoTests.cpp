/*
 * Follows commands through the undo and redo stacks by a log that they write themselves. Each
 * Change adds a sign and its name to s_calls, and Calls() hands the log over and empties it, so
 * every comparison covers only what happened since the last one. The manager tests deal with
 * lifetime: a stack that goes before its manager, and scene nodes that are hidden first and
 * destroyed later.
 */
#include "core/UndoManager.h"
#include "engine/scene/Scene.h"
#include "support/AsyncFrames.h"

namespace Vaziza::Design {

namespace {

std::string s_calls;

struct Change : UndoCommand {
  explicit Change(char name, bool collapses = false) : name(name), collapses(collapses) {}
  void Apply() override {
    // Fails once only, as the flag is reset before the throw, and writes nothing to the log, so a
    // second try looks like the first.
    if (std::exchange(fails, false)) throw Error("failed");
    // + is the first run, - an undo and * a redo.
    s_calls += IsDo() ? '+' : IsUndo() ? '-' : '*';
    s_calls += name;
  }
  bool CollapseInto(UndoCommand&) override { return collapses; }
  void Dispose() override { s_calls += std::string("!") + name; }
  char name;
  bool collapses, fails = false;
};

std::unique_ptr<Change> Make(char name, bool collapses = false) { return std::make_unique<Change>(name, collapses); }
std::string Calls() { return std::exchange(s_calls, {}); }

}  // namespace

TEST(UndoStack, UndoesAndRedoesWholeGroups) {
  UndoStack stack;
  stack.Do(Make('a'));
  stack.Do(Make('b'));
  // The second argument puts the command into the group of the one before, so b and c are undone
  // together.
  stack.Do(Make('c'), true);
  stack.Do(Make('d', true), true);  // merges into c
  // a, b and c: d was applied but then collapsed into c, so no step below names it again.
  EXPECT_EQ(stack.UndoCount(), 3);
  stack.Undo();
  EXPECT_EQ(stack.CurrentGroupIndex(), 2);
  stack.Redo();
  EXPECT_EQ(Calls(), "+a+b+c+d-c-b*b*c");
  stack.UndoAll();
  // Speaks of the undo side alone; three commands can still be redone.
  EXPECT_TRUE(stack.IsEmpty());
  EXPECT_EQ(stack.CurrentGroupIndex(), 0);
  EXPECT_EQ(stack.RedoCount(), 3);
  stack.Do(Make('e'));
  // A new command makes the undone ones unreachable. They are disposed of after e has been
  // applied, in the order in which they were undone.
  EXPECT_EQ(Calls(), "-c-b-a+e!c!b!a");
  stack.Clear();
  stack.Do(Make('f'));
  EXPECT_EQ(stack.CurrentGroupIndex(), 2);
  EXPECT_EQ(Calls(), "!e+f");
}

TEST(UndoStack, KeepsACommandThatFails) {
  // Throws away what an earlier test left in the log.
  Calls();
  UndoStack stack;
  stack.Do(Make('a'));
  int seen = -1;
  auto listening = Signal::AddListener<CommandApplied>([&](auto&) { seen = stack.UndoCount(); });
  static_cast<Change*>(stack.UndoTop())->fails = true;
  EXPECT_THROW(stack.Undo(), Error);
  // The command stays on the undo side when Apply throws, so the user can try again.
  EXPECT_EQ(stack.UndoCount(), 1);
  stack.Undo();
  EXPECT_EQ(seen, 0);  // buttons look at it then
  EXPECT_EQ(stack.RedoCount(), 1);
  // By the time the signal goes out the step is complete, and an exception from a listener must
  // not come out of Redo or Undo.
  auto broken = Signal::AddListener<CommandApplied>([](auto&) { throw OperationCancelled(); });
  stack.Redo();
  stack.Undo();
  EXPECT_EQ(Calls(), "+a-a*a-a");
}

TEST(UndoManager, LetsGoOfAStackThatGoes) {
  UndoManager manager;
  {
    UndoStack stack;
    manager.SetStack(&stack);
    EXPECT_EQ(manager.Stack(), &stack);
  }
  // The manager holds only a pointer to the stack, so it has to notice the stack's end and refuse
  // instead of following it.
  EXPECT_THROW(manager.Undo(), Error);
}

TEST(UndoManager, HidesWhatCommandsRemove) {
  AsyncFrames frames;
  Engine::Scene scene("room", frames.loop);
  UndoManager manager;
  auto& chair = scene.AddNode("chair");
  manager.Save(chair);
  // Saving only hides the node, so that the removal can be undone; Unload is what destroys it.
  EXPECT_FALSE(chair.IsActiveInHierarchy());
  manager.Unload();
  EXPECT_TRUE(scene.Root().Children().empty());
}

}  // namespace Vaziza::Design
