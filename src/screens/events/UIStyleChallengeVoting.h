#pragma once
#include "engine/Handle.h"
#include "events/StyleChallenge.h"
#include "screens/events/EventTickets.h"
#include "ui/popups/UIEventPopup.h"
#include "world/VirtualCamera.h"

namespace Vaziza::VirtualWorld {
class Avatar2D;
class Room2D;
}

namespace Vaziza::UI {

class UIButton;
class UIWorld;

// Two people walk into the room, and the user says whose look is the better one; then they see what others say.
class UIStyleChallengeVoting final : public UIView, public IEventPopup {
  VIEW(UIStyleChallengeVoting)

 public:
  static Ref<UIStyleChallengeVoting> Instantiate(std::string judgeId);
  bool CanDismiss() const override { return !_isJudging; }
  bool ContainsPoint(Vector2 local) const override;  // those who are voted on: a tap beside them closes all

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void OnDispose() override;

 private:
  enum class Stage { Intro, Loading, Voting, Results };
  struct ShownShare {
    Weak<VisualElement> Column, Name;
    Engine::Handle<Engine::Node> Block;
    int Percent = 0;
    bool IsLeft = false;
  };
  struct Contestant {
    Engine::Handle<VirtualWorld::Avatar2D> Avatar;
    Vector3 Start{};
  };

  void SetStage(Stage stage);
  void ShowBanner();
  void LetJudgeSpeak();
  void BeginTurn();
  void LetComeIn(VirtualWorld::Room2D& room, const Events::StylePair& pair);
  void LetLeave();
  void LookAtContestants();
  void LookAgain();
  void Vote(int side, bool useGlasses);
  void ShowResults(const Events::StyleVote& vote);
  static void Fit(const ShownShare& share, float unit);
  void RemoveShares();
  void ShowShare(size_t side, const std::string& username, int percent);
  void UpdateGlasses();

  BIND(VisualElement, _closeButton);
  BIND(UIEventTickets, _tickets);
  BIND(UILabel, _comboStreakLabel);
  BIND(VisualElement, _introContainer);
  BIND(UIImage, _eventBanner);
  BIND(UIButton, _letsGoButton);
  BIND(VisualElement, _votingContainer);
  BIND(VisualElement, _leftButton);
  BIND(VisualElement, _rightButton);
  BIND(VisualElement, _magicGlassesButton);
  BIND(UIImage, _magicGlassesImage);
  BIND(UILabel, _magicGlassesAmount);
  BIND(UIWorld, _shares);
  BIND(VisualElement, _resultsContainer);
  BIND(UIEventTicketAndRankResults, _results);
  std::string _judgeId;
  bool _isJudging = false;
  bool _hasAsked = false;  // the judge, who does so once
  bool _wasInRoom = false;  // that of the event: a link leads here from anywhere
  Events::StylePair _pair{};
  std::array<Contestant, 2> _contestants{};
  std::array<ShownShare, 2> _shown{};
  std::optional<Vector3> _middle;  // between them, once they have come
  std::optional<VirtualCamera::State> _usualView;
};

// In percent, the first one's. Nobody is level: whoever has won has one more.
int ShareOfFirst(const Events::StyleVote& vote);

}  // namespace Vaziza::UI
