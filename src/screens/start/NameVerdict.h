#pragma once

namespace Vaziza::UI {

class UITextField;

// What is to be said of a name that somebody would like to have.
struct NameVerdict {
  bool IsGood = false;
  std::string Text{};
  std::vector<std::string> Suggestions{};  // that are free
  bool IsOffline = false;                  // nobody can tell yet
};

Task<NameVerdict> JudgeUsername(std::string name);
Task<NameVerdict> JudgeDisplayName(std::string name);

// A press on one of them puts it into the field. Without names the container goes.
void ShowSuggestedNames(Engine::VisualElement& container, const std::vector<std::string>& names, UITextField& field);

}  // namespace Vaziza::UI
