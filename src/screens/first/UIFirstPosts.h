/*
 * Declares the feed page, whose three ways to load the posts all end in the same Load and whose
 * list is filled from the session's answers.
 */
#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class ISession;
}

namespace Vaziza::UI {

class UIButton;
class UIEmptyState;
class UILoadingCell;
class UIPullToRefresh;
class UITextField;

// The newest posts, and a field to write one.
class UIFirstPosts : public UINavigationView {
  VIEW(UIFirstPosts)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  // Replaces the whole list, whereas Post adds just one row.
  void Load();
  void Show(const fbs::networking::socket::feed::GetTimelineResponse& timeline);
  void Post();

  INJECT(ISession, _session);
  BIND(UIPullToRefresh, _refresh);
  BIND(Engine::VisualElement, _posts);
  BIND(UIEmptyState, _nothing);
  BIND(UILoadingCell, _loading);
  BIND(UITextField, _caption);
  BIND(UIButton, _post);
};

}  // namespace Vaziza::UI
