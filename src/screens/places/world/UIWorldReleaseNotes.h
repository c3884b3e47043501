#pragma once
#include "rooms/directory/WorldProfile.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UIExpandableText;
class UILabel;

// What is new in a version of a world.
class UIWorldReleaseNotes : public UIRecyclableCell, public IResizeableCell {
  VIEW(UIWorldReleaseNotes)

 public:
  // With a way to older versions if the world is given.
  void BindNotes(const WorldReleaseNotes& notes, bool isExpanded, std::string worldId = {});
  std::function<void()> OnExpanded;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void UpdateResizeableCell() override {}

 private:
  BIND(Engine::VisualElement, _topContainer);
  BIND(UIButton, _versionHistoryButton);
  BIND(UILabel, _versionLabel);
  BIND(UILabel, _releaseDateLabel);
  BIND(UIExpandableText, _content);
  std::string _worldId;
};

// All versions, the newest first.
class UIWorldVersionHistory : public UINavigationView {
  VIEW(UIWorldVersionHistory)

 public:
  static Ref<UIWorldVersionHistory> Instantiate(std::string worldId);

 protected:
  void Bind() override;

 private:
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
