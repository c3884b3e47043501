#pragma once

namespace Vaziza::UI {

class Game;

// Whatever happens that the user should see, wherever it comes from: each notice becomes a toast, a popup or a way to
// somewhere, in its turn.
class GameNotices {
 public:
  explicit GameNotices(Game& game);

 private:
  template <class S>
  void On(std::function<void(const S&)> action) {
    _listening.push_back(Signal::AddListener<S>(std::move(action)));
  }
  void ListenToModerators();
  void ListenToItems();
  void ListenToPurchases();
  void ListenToEvents();
  void ListenToPeople();

  Game& _game;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
