#pragma once
#include "social/CrewRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class CrewGuestsProvider;
class UIButton;
class UICollectionCells;
class UICurrency;
class UITextField;

// Who is chosen: still so when one goes back to change the name of the crew.
struct CrewGuests {
  std::set<std::string> Selected;    // ids
  std::vector<Ref<User>> Searched;  // those that a text had found, the last one first
};

// Whom one takes along: into a crew that is there, or that is founded with this.
class UIInviteToCrew : public UINavigationView {
  VIEW(UIInviteToCrew)

 public:
  static Ref<UIInviteToCrew> Instantiate(CrewConfiguration configuration, Ref<CrewGuests> guests);
  static Ref<UIInviteToCrew> Instantiate(Ref<const Crew> crew);

 protected:
  void Bind() override;

 private:
  friend class CrewGuestsProvider;
  bool IsMember(const User& user) const;
  void Toggle(const Ref<User>& user, bool wasSearched);
  void Finish();
  Task<> InviteSelected();

  BIND(UITextField, _searchInput);
  BIND(UICollectionCells, _recentCells);
  BIND(UICollectionCells, _friendsCells);
  BIND(UICollectionCells, _searchCells);
  BIND(UIButton, _inviteButton);
  BIND(VisualElement, _callToAction);
  BIND(UIButton, _createButton);
  BIND(UICurrency, _createCost);
  Ref<const Crew> _crew;
  std::optional<CrewConfiguration> _configuration;  // of one that is to be founded
  Ref<CrewGuests> _guests = std::make_shared<CrewGuests>();
  std::vector<Ref<CrewGuestsProvider>> _providers;
};

}  // namespace Vaziza::UI
