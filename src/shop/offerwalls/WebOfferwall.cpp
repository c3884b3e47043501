#include "l10n/strings/shop/offerwalls.h"
#include "net/Url.h"
#include "content/ShippedPictures.h"
#include "engine/device/Plugins.h"
#include "shop/Offerwalls.h"

namespace Vaziza::Shop::Offerwalls {

// A page of the company's, in the browser.
class WebOfferwall final : public Offerwall {
 public:
  WebOfferwall() { LabelTitle = Strings::complete_offers; }
  Ref<Engine::Texture> Icon() const override { return ShippedPictures::Find(_icon); }
  void SetUserIdentity(std::string userId) override { _userId = std::move(userId); }
  void ShowOfferwallAd() override {
    if (_userId.empty() || _host.empty()) return;
    Engine::Plugins::Current().web->OpenUrl(fmt::format("https://{}{}?uid={}", _host, _path, EscapeUrl(_userId)));
  }

 private:
  void ReadFields(Engine::DataReader& fields) override {
    auto &host = _host, &path = _path, &icon = _icon;
    FIELDS(host, path, icon);
  }
  std::string _host, _path, _icon, _userId;
};
DATA_CLASS(WebOfferwall)

}  // namespace Vaziza::Shop::Offerwalls
