/*
 * Declares the member pages of a crew: a tabbed page and the two views that it shows as tabs.
 * UICrewMemberList is the provider of its own tabs and creates the views when it is asked for
 * them. It and UICrewMembers each keep a snapshot of the crew's data and a listener that replaces
 * it, whereas UICrewPending keeps the crew and two lists that it fetches itself.
 */
#pragma once
#include "core/Newest.h"
#include "social/CrewRecords.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class PendingProvider;
class UIBadgedTab;
class UICollectionCells;
class UILabel;
class UIPullToRefresh;

// Who is in a crew. Whoever may invite also sees who would like to be.
class UICrewMemberList : public UINavigationView, private UITabPageViewProvider {
  VIEW(UICrewMemberList)

 public:
  // The order matters, as the values are used as page indices.
  enum class Page { Members, Pending };
  static Ref<UICrewMemberList> Instantiate(Ref<const CrewData> data, Page initialPage);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  Ref<Engine::VisualElement> TabForPage(int index) override;
  std::string TabTitleForPage(int) override { return {}; }
  void Present(Ref<const CrewData> data);

  BIND(UITabPageView, _tabPageView);
  BIND(UILabel, _subtitle);
  // Kept so that its badge can follow the number of requests.
  Ref<UIBadgedTab> _pendingTab;
  // Null until the first Present, which tells by this that there are no pages yet.
  Ref<const CrewData> _data;
  Connection _listening;
};

// Those who are in it
class UICrewMembers : public UIView {
  VIEW(UICrewMembers)

 public:
  static Ref<UICrewMembers> Instantiate(Ref<const CrewData> data);

 protected:
  void Bind() override;
  void OnDispose() override { _listening.Close(); }

 private:
  void Present(Ref<const CrewData> data);
  void ShowActions(const CrewMember& member, const Ref<VisualElement>& origin);
  void ChangeRank(const CrewMember& member, CrewRank rank);
  // Takes the member by value, since it waits for an answer.
  Task<> AskAndKickOut(CrewMember member);

  BIND(UICollectionCells, _memberCells);
  Ref<const CrewData> _data;
  Connection _listening;
};

// Those who would like to be, and those whom it has asked
class UICrewPending : public UIView {
  VIEW(UICrewPending)

 public:
  static Ref<UICrewPending> Instantiate(Ref<const Crew> crew);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Refresh();
  void RefreshLists();
  void Answer(const Ref<User>& user, bool accepts);
  void Cancel(const Ref<User>& user);
  void TakeOut(PendingProvider& list, const User& user);  // who was answered

  BIND(UIPullToRefresh, _pendingPullToRefresh);
  BIND(VisualElement, _createInvite);
  BIND(UICollectionCells, _requestCells);
  BIND(UICollectionCells, _sentInviteCells);
  Ref<const Crew> _crew;
  // Shared with the two collections, and kept here to refresh them and to mark answered lines.
  Ref<PendingProvider> _requests, _invites;
  Newest _loading;
  Connection _leaving;  // of the lines that were answered
  // Tells a return to this view from its first display.
  bool _wasShown = false;
};

}  // namespace Vaziza::UI
