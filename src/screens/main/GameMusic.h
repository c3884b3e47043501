#pragma once

namespace Vaziza::UI {

// What is heard behind everything: the room's own music, or the usual one; less of it while people speak, and none in a
// call. Worlds see to theirs.
class GameMusic {
 public:
  GameMusic();
  static void Update();
  static std::function<void()> Remember();  // goes on with what is heard now, or with silence

 private:
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
