/*
 * Fills a gallery page with sample toasts and banners. Each is made with fixed data and turned
 * into a view by Show, which adds it to one list directly. Nothing passes through
 * INotificationManager, so they stand there together instead of taking turns.
 */
#include "items/GameItem.h"
#include "notify/Banner.h"
#include "notify/UINotification.h"
#include "social/User.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

// All kinds of notices, one below the other: <GalleryNotices/>
class GalleryNotices : public UIView {
  VIEW(GalleryNotices)

 protected:
  void Bind() override;

 private:
  void Show(const Ref<Notifications::Notification>& notification) {
    // The view is made here, so whatever a notice is to show must be set before this call.
    auto view = notification->MakeView();
    view->SetUp(0.35f, 100, {});
    _notifications->Add(view);
  }

  BIND(Engine::VisualElement, _notifications);
};
VIEW_CLASS(GalleryNotices, UIView)

namespace {

// Only the id and the rarity vary: the sample things are all clothing.
Ref<GameItem> Thing(std::string id, fbs::item::ItemRarity rarity) {
  auto item = std::make_shared<GameItem>();
  item->Id = std::move(id);
  item->Type = fbs::item::GameItemType::Clothing;
  item->Rarity = rarity;
  return item;
}

Ref<Banner> MakeBanner(std::string title, std::string message, Banner::Part left) {
  auto banner = std::make_shared<Banner>();
  banner->Title = std::move(title);
  banner->Message = std::move(message);
  // The left place is always taken, even by an empty part. Callers add other places to the banner
  // they get back.
  banner->Parts[Banner::Position::Left] = std::move(left);
  return banner;
}

}  // namespace

void GalleryNotices::Bind() {
  const auto ann = MakeUser("ann", "Ann");
  Show(Toast::Confirmation("Photo saved to your gallery"));
  Show(Toast::Alert("Vaziza can’t use your microphone. Allow it in your device’s settings."));
  Show(Toast::WithIcon("<b>Bob</b> muted their microphone", "room-info-player-cell-mute-icon-muted"));
  Show(Toast::OfItem("Moon hoodie is yours", Thing("top-hoodie", fbs::item::ItemRarity::Epic)));
  Show(Toast::Error("That didn’t work. Try again."));
  // This one item serves the tip here and is the pattern for the change of quantity further down.
  auto gold = std::make_shared<GameItem>();
  gold->Type = fbs::item::GameItemType::Gold;
  gold->Amount = 1250000;
  Show(Toast::HighTip(gold, "Noor"));
  Show(Toast::OfUser("Juno is at home", MakeUser("juno", "Juno")));
  Show(Toast::Button("Something has changed here. Look again", [] {}));
  Show(MakeBanner("Ann", "surprise for Bob at nine, bring the cat and the long ladder", {.Users = {ann}}));
  auto liked = MakeBanner("Samir", "liked your photo", {.Users = {MakeUser("theo", "Samir")}});
  // Still in time, since the view is made only by the Show that follows.
  liked->Parts[Banner::Position::Right] = {.ImageUrl = "addressables://HomeScreenBackgroundDay"};
  Show(liked);
  auto invited = MakeBanner("", "<b>Noor</b> invites you to speak", {.Users = {MakeUser("juno", "Noor")}});
  invited->ShowsTimeLeft = true;
  Show(invited);
  Show(MakeBanner("Moon hoodie sold", "Your 1,200 gold is waiting",
                  {.Item = Thing("top-hoodie", fbs::item::ItemRarity::Epic)}));
  // A copy, because the toast above was given the shared item: setting 12 on that one would change
  // its 1,250,000 as well.
  auto more = *gold;
  more.Amount = 12;
  more.Text = "Gold";
  Show(Banner::ItemQuantityChange(more));
  Show(Banner::Wallet());
  auto call = MakeBanner("Lin", "is calling you", {});
  // Takes away the empty left part that MakeBanner has put in, so that the call has no parts at
  // all and shows its caller through `Caller`.
  call->Parts.clear();
  call->Kind = "VoiceCallBanner";
  call->Caller = MakeUser("freya", "Lin");
  Show(call);
}

}  // namespace Vaziza::UI
