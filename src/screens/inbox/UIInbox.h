/*
 * Declares the inbox page, which is also the provider of its own tab view: each entry of _pages
 * joins a kind, a page and a title, and the overrides answer by position in it.
 */
#pragma once
#include "base/EnumNames.h"
#include "social/UnseenIndicators.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UIConversations;

// The page of the inbox: conversations, what has happened, and presents.
class UIInbox : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIInbox)

 public:
  // The last two both leave out the conversations; the very last also opens the gifts at once.
  enum class InboxMode { Default, ConversationsOnly, NoConversations, NoConversationsGiftsTab };
  enum class InboxTab { Conversations, Activity, Gifts };
  friend ENUM_NAMES(InboxTab, Conversations, Activity, Gifts)

  static Ref<UIInbox> Instantiate(InboxMode mode = InboxMode::Default);
  void OpenTab(InboxTab tab);
  void Reset() override;  // the inbox was chosen again

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;

 private:
  struct Tab {
    InboxTab Kind;
    Ref<UIView> Page;
    Ref<UITabPageTitleView> Title;
  };

  void SetMode(InboxMode mode);
  Ref<UIView> ViewForPage(int pageIndex) override { return _pages[pageIndex].Page; }
  Ref<Engine::VisualElement> TabForPage(int pageIndex) override { return _pages[pageIndex].Title; }
  // The titles are views from TabForPage, so no text is given.
  std::string TabTitleForPage(int) override { return {}; }
  void ShowUnseen(const Indicators::UnseenIndicators& indicators);
  void ShowMore();
  void UpdateButtons();

  BIND(VisualElement, _header);
  BIND(UITabPageView, _tabPageView);
  BIND(VisualElement, _composeButton);
  BIND(VisualElement, _moreButton);
  BIND(VisualElement, _doneButton);
  // In the order of the tabs; SetMode alone fills and clears it, together with _conversations.
  std::vector<Tab> _pages;
  Ref<UIConversations> _conversations;  // none if this inbox has no such tab
};

}  // namespace Vaziza::UI
