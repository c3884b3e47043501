/*
 * Keeps one machine up to date for the pages derived from it. Load fetches it when the page is
 * displayed, when the inventory is loaded or on a retry, and UserGrabUpdated signals bring newer
 * versions in between. Both ways end in Take, which stores the snapshot, updates the shared parts
 * and calls the derived Show. SetUp must have given the ids before Load can do anything.
 */
#include "screens/gacha/grab/UserGrabPage.h"

#include "commands/PopupCommands.h"
#include "device/Screen.h"
#include "items/WhenInventoryIsLoaded.h"
#include "net/NetworkExceptions.h"
#include "screens/gacha/grab/UIUserGrabHistory.h"
#include "screens/gacha/grab/UIUserGrabStage.h"
#include "screens/gacha/grab/UserGrabClaim.h"
#include "screens/profile/UIItemGrid.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

UserGrabPage::UserGrabPage() = default;
UserGrabPage::~UserGrabPage() = default;

void UserGrabPage::SetUp(const std::string& grabId, const std::string& entityId, bool canClaim) {
  LogInstantiation(*this, {grabId, entityId});
  _grabId = grabId;
  _entityId = entityId;
  _canClaim = canClaim;
}

void UserGrabPage::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _itemsSection->SetCellLayout(UIItemGrid::MakeLayout());
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
  // Signals for this machine count only once one has been loaded, and only if strictly newer, so a
  // repeated one does not rebuild the page.
  _listening.push_back(Signal::AddListener<UserGrabUpdated>([this](auto& update) {
    if (_grab && update.UserGrab->Id == _grab->Id && update.UserGrab->Version > _grab->Version) Take(update.UserGrab);
  }));
  _listening.push_back(WhenInventoryIsLoaded([this] { Load(); }));
}

void UserGrabPage::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _itemsSection->Collection()->ScrollView()}));
  // Decided at each display, as the screen may have been turned: a landscape screen that is not
  // large puts the stage at the side, all others at the top.
  const bool isTall = Screen::IsLargeScreen(Screen::DisplayWidth(), Screen::DisplayHeight());
  (Screen::IsLandscape() && !isTall ? *_side : *_top).Add(_stage.Get());
  Load();
}

void UserGrabPage::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
}

void UserGrabPage::Load() {
  // Several events call this, often close together. A load under way is enough, and one that is
  // still asking about a claim counts as running.
  if (_grabId.empty() || IsRunningAsync()) return;
  _failed->SetDisplay(false);
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // A reload leaves the present machine in view without a loading sign.
    Connection waiting = _grab ? Connection() : ShowLoading(*_stage);
    Ref<const UserGrab> grab;
    try {
      grab = co_await Module::Get<IUserGrabManager>().GetUserGrabAsync(_grabId);
    } catch (const ServerErrorException&) {  // the machine has gone
      // With a machine in view the error goes on to RunAsync. Without one, grab stays null and the
      // page closes below.
      if (_grab) throw;
      ReportError(std::current_exception());
    }
    waiting.Close();
    if (IsDisposed()) co_return;
    if (!grab) co_return (void)ClosePopupOrNavigateBack(*this);
    Take(grab);
    // Cleared before the question is asked, so later loads do not repeat it, whatever the answer
    // was.
    if (std::exchange(_canClaim, false)) co_await OfferToClaim(grab);
  }, {.modal = false, .disable = false, .callback = [this] { _failed->SetDisplay(!_grab); }});
}

void UserGrabPage::Take(Ref<const UserGrab> grab) {
  // An equal version passes, unlike in the listener: a reload after the inventory has come draws
  // the same machine again.
  if (_grab && grab->Version < _grab->Version) return;
  _grab = std::move(grab);
  _failed->SetDisplay(false);
  _stage->Show(*_grab, _entityId);
  _grabNameLabel->SetEmojiPrelocalizedText(_grab->Title);
  Show();
}

void UserGrabPage::ShowHistory() const {
  ScheduleCommand(OpenFullscreen{.View = UIUserGrabHistory::Instantiate(_grab->Id)});
}

}  // namespace Vaziza::UI
