#pragma once
#include "ui/UIView.h"
#include "ui/pages/UINavigationItem.h"

namespace Vaziza::UI {

class UINavigationController;

// The base of every page:
//
//   class UIProfile : public UINavigationView {
//     VIEW(UIProfile)
//     ...
//     void Bind() override { NavigationItem().SetTitle(Strings::profile); }
//   };
//   VIEW_CLASS(UIProfile, UINavigationView)
class UINavigationView : public UIView {
  VIEW(UINavigationView)

 public:
  UINavigationItem& NavigationItem();             // what it shows in the header
  UINavigationController* NavigationController();  // that it lies in, if any

  std::function<void()> CloseOverride;  // answers all requests to close the page, instead of closing it

  virtual bool HasBackground() const { return true; }  // a backdrop is seen behind it while it is swiped away
  // Whether pushing that page on top of this one would only show the same again.
  virtual bool DuplicatesView(const UINavigationView&) const { return false; }

  void ForgetCallbacks() override;

 protected:
  void OnDispose() override;  // call the base's as well

 private:
  std::unique_ptr<UINavigationItem> _navigation;
};

// A page that changes the looks of the panel controller around it, while it is on top.
class IPanelConfigurator {
 public:
  virtual ~IPanelConfigurator() = default;
  virtual std::string_view PanelClass() const = 0;  // "panel-controller-closet"
};

// A page for which the width of a telephone is enough. On top of another one it stays in the panel as that has it.
class INarrowPage {
 public:
  virtual ~INarrowPage() = default;
};

}  // namespace Vaziza::UI
