/*
 * Declares a navigation page built around one crew, which Instantiate takes and _crew holds. What
 * is known about that crew is kept apart in _data, so the page can have its crew while there is
 * nothing to show of it yet. Showing is split into one step for each part of the page, with
 * Present taking both the new data and the former.
 */
#pragma once
#include "core/Newest.h"
#include "social/CrewRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UIExpandableText;
class UIImage;
class UILabel;
class UIPullToRefresh;

// The page about a crew: its people stand before its flag.
class UICrewProfile : public UINavigationView {
  VIEW(UICrewProfile)

 public:
  static Ref<UICrewProfile> Instantiate(Ref<const Crew> crew);
  // Any page may be passed in, so its type has to be checked before crews can be compared.
  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Close();
  void Load(bool isAwaited = false);
  // The former data is a pointer because the first data to come has nothing before it.
  void Present(const CrewData& now, const CrewData* before);
  void PresentCrew(Ref<const Crew> crew);
  void PresentProfile();
  void PresentMembers();
  void PresentRooms();
  void ShowMemberList(bool pending);
  void ShowMore();
  void Join();
  Task<> AskAndLeave();
  Task<> AskAndDisband();

  BIND(VisualElement, _band);
  BIND(UIImage, _crewImage);
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(VisualElement, _page);
  BIND(UILabel, _crewNameLabel);
  BIND(UILabel, _memberCountLabel);
  BIND(UILabel, _crewDateLabel);
  BIND(UIExpandableText, _crewDescriptionLabel);
  BIND(UIButton, _joinCrewButton);
  BIND(UIButton, _requestToJoinCrewButton);
  BIND(UIButton, _requestedButton);
  BIND(UIButton, _crewChatButton);
  BIND(VisualElement, _pendingApprovalContainer);
  BIND(UILabel, _pendingApprovalLabel);
  BIND(VisualElement, _rooms);
  BIND(VisualElement, _seeAllRooms);
  BIND(UICollectionCells, _roomCollectionCells);
  BIND(UICollectionCells, _memberCollectionCells);
  BIND(VisualElement, _back);
  BIND(VisualElement, _crewEventsButton);
  BIND(VisualElement, _crewSettingsButton);
  BIND(VisualElement, _moreButton);

  Ref<const Crew> _crew;
  // Const, so news replaces the whole record instead of changing it in place.
  Ref<const CrewData> _data;  // none before anything has come
  Ref<UIView> _failed;
  Newest _loading;
  bool _isDisbanding = false;  // nobody has to hear what there is no more
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
