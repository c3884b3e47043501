/*
 * Declares a view whose cells get their commands in Bind and their changing contents in
 * OnDisplayBegin. The command and indicator types are just declared here, as they are taken by
 * reference, so whoever includes this doesn't pull in their headers.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class AppCommand;
namespace Indicators {
struct UnseenIndicators;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIScrollView;
class UIWallet;

// All that belongs to the user, below themselves. Each line leads somewhere, and closes the menu.
class UIHamburgerMenu : public UIView {
  VIEW(UIHamburgerMenu)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Lead(Engine::VisualElement& element, const AppCommand& command);
  // Safe to repeat is not assumed: it binds the cell to the crew of the moment.
  void ShowCrew();
  void ShowUnseen(const Indicators::UnseenIndicators& indicators);

  // Two levels deep: its children are groups, and theirs are the cells. OnDisplayBegin counts on
  // this when it hides empty groups.
  BIND(UIScrollView, _groups);
  BIND(Engine::VisualElement, _searchButton);
  BIND(Engine::VisualElement, _profileButton);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _username);
  BIND(UIWallet, _wallet);
  BIND(Engine::VisualElement, _editAvatarCell);
  BIND(Engine::VisualElement, _crewCell);
  BIND(UIImage, _crewFlag);
  BIND(UILabel, _crewName);
  BIND(Engine::VisualElement, _dailyQuestsCell);
  BIND(Engine::VisualElement, _dailyRewardsCell);
  BIND(Engine::VisualElement, _savedCell);
  BIND(Engine::VisualElement, _myItemsCell);
  BIND(Engine::VisualElement, _marketplaceCell);
  BIND(Engine::VisualElement, _salesCell);
  BIND(Engine::VisualElement, _deZuroCell);
  BIND(Engine::VisualElement, _creatorCenterCell);
  BIND(Engine::VisualElement, _supportCenterCell);
  BIND(Engine::VisualElement, _settingsCell);
  BIND(Engine::VisualElement, _inviteFriendsCell);
  BIND(Engine::VisualElement, _myRoomsCell);
};

}  // namespace Vaziza::UI
