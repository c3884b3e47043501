/*
 * Declares the page on which a crew flag is edited, and a helper that shows a flag on a stage. The
 * page keeps a CrewFlag by value, next to a callback that takes a flag, so an edit doesn't need to
 * touch the caller's object.
 */
#pragma once
#include "social/CrewFlag.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;

// The flag on a ground of its first colour.
void ShowFlagOnStage(Engine::VisualElement& stage, UIImage& image, const CrewFlag& flag);

// Where one draws a flag. Whoever goes back without saving has the old one.
class UICreateCrewFlag : public UINavigationView {
  VIEW(UICreateCrewFlag)

 public:
  static Ref<UICreateCrewFlag> Instantiate(const CrewFlag& flag, std::function<void(const CrewFlag&)> onSave);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  // The pointer to a member says which Color of the flag a row is about, so one method can serve
  // several colour rows.
  void AddColors(VisualElement& row, Color CrewFlag::* part);
  void AddPatterns();
  void AddEmblems();
  void AddColor(VisualElement& row, Color CrewFlag::* part, Color color, int fromEnd);
  void AddCell(VisualElement& row, Ref<VisualElement> content, std::function<void()> choose, bool isChosen, int fromEnd = 0);
  // The result is optional, so a caller has to cope with no colour at all.
  static Task<std::optional<Color>> AskForColor();

  BIND(VisualElement, _stage);
  BIND(UIImage, _logo);
  BIND(VisualElement, _back);
  BIND(UIButton, _saveButton);
  BIND(VisualElement, _backgroundSection);
  BIND(VisualElement, _patternSection);
  BIND(VisualElement, _patternColorSection);
  BIND(VisualElement, _emblemSection);
  BIND(VisualElement, _emblemColorSection);
  CrewFlag _flag;
  std::function<void(const CrewFlag&)> _onSave;
};

}  // namespace Vaziza::UI
