#include "social/User.h"
#include "ui/VisualTreeFactory.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

// Any page of the settings, as somebody sees it who is signed in: <GallerySettings page="UISoundSettings"/>
class GallerySettings : public UIView {
  VIEW(GallerySettings)

 public:
  void SetPage(std::string name) { _page = std::move(name); }

 protected:
  void Bind() override;

 private:
  std::string _page = "UISettings";
  Ref<User> _user;
};
VIEW_CLASS(GallerySettings, UIView, {"page", &GallerySettings::SetPage})

void GallerySettings::Bind() {
  _user = MakeUser("juno");
  User::SetLocal(_user);
  const auto* type = Engine::ElementClass::Find(_page);
  auto page = std::dynamic_pointer_cast<UIView>(VisualTreeFactory::Instance().Instantiate(*type));
  BindHierarchy(page.get());
  Add(UINavigationController::InstantiateView(page));
}

}  // namespace Vaziza::UI
