/*
 * Shows one of the safety screens with sample users, chosen by the text in _show. Bind loads the
 * sample modules if there are any, makes one user to report and another to be the local one, and
 * then lets Show add the screen. OnDispose takes the local user away again and unloads the
 * modules.
 */
#include "commands/AppCommandScheduler.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "screens/safety/AgePrompts.h"
#include "screens/safety/Moderate.h"
#include "screens/safety/Report.h"
#include "screens/safety/UIReasons.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/ReportSubject.h"
#include "ui/VisualElementExtensions.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

// Reports, and notices about the account: preview GallerySafety show=report (details, moderate, age, or the
// number of a notice)
class GallerySafety : public UIView {
  VIEW(GallerySafety)

 public:
  void SetShow(std::string show) { _show = std::move(show); }

 protected:
  void Bind() override {
    RunAsync(
        [this](Ref<AsyncContext> context) -> Task<> {
          if (_modules) co_await _modules->LoadModulesAsync(context);
          _ann = MakeUser("ann", "Ann");
          User::SetLocal(MakeUser("noor", "Noor"));
          // The view may have been disposed of while the modules were loading.
          if (!IsDisposed()) Show();
        },
        {.modal = false});
  }
  void OnDispose() override {
    User::SetLocal(nullptr);
    // The lambda shares ownership of the loader, so the unloading can outlast this view.
    if (_modules) Async::Run([modules = _modules] { return modules->UnloadModulesAsync(); });
  }

 private:
  // Four words are known here. Other text goes through std::stoi to become a PopupType, so it has
  // to begin with a number.
  void Show() {
    using Config = UITrustAndSafetyPopup::Config;
    const auto subject = ReportSubject::FromUser(*_ann);
    if (_show == "moderate") return Add(UINavigationController::InstantiateView(MakeModeration({.User = _ann})));
    if (_show == "report") return Add(UINavigationController::InstantiateView(MakeReport(subject)));
    if (_show == "details")
      return Add(UINavigationController::InstantiateView(MakeReportDetails(subject, ReportReason::Impostor)));
    // Without a program around it the popup has no place of its own.
    Add(_show == "age" ? UIPopup::Open(UIView::Instantiate<UIUserAgePrompt>())
                       : UITrustAndSafetyPopup::Open({Config::PopupType(std::stoi(_show)), "Spam", 3000}));
  }

  static Ref<ModuleLoader> LoadSamples() {
    // Null tells Bind and OnDispose that there is nothing to load or unload.
    if (AppCommandScheduler::IsLoaded()) return nullptr;  // there is a program around it
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<AppCommandScheduler>());
    return std::make_shared<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
  }
  Ref<ModuleLoader> _modules = LoadSamples();
  Ref<User> _ann;
  std::string _show = "report";
};
VIEW_CLASS(GallerySafety, UIView, {"show", &GallerySafety::SetShow})

}  // namespace Vaziza::UI
