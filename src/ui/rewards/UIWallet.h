#pragma once
#include "items/CurrencyCost.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace UI {

class UICurrency;
class UIImage;

// What a wallet shows, in this order.
struct WalletConfig {
  std::vector<CurrencyCost> Currencies;
  bool ShowAdd = true;

  static WalletConfig Default() { return {{CurrencyCost::OneGold, {CurrencyCost::CurrencyType::Bubbles, 1}}}; }
  static WalletConfig Gold() { return {{CurrencyCost::OneGold}}; }
  static WalletConfig RoomBoostTokens() { return {{{CurrencyCost::CurrencyType::RoomBoostTokens, 1}}}; }
};

// The user wants more of a currency.
struct WalletTap {
  CurrencyCost::CurrencyType CurrencyType;
  std::string CustomCurrencyId{};
};

// How much the user has of some currencies, and a button to get more.
class UIWallet : public UIView {
  VIEW(UIWallet)

 public:
  static Ref<UIWallet> Instantiate(const WalletConfig& config);
  // Until that closes no wallet tells what was won and is about to be shown: amounts fall, but don't rise.
  [[nodiscard]] static Connection KeepSurprise();
  void Configure(const WalletConfig& config);
  void SetCurrencies(std::span<const CurrencyCost> currencies);  // a custom one hides the add button
  void AddDefaultCurrencies();
  void AddCurrency(CurrencyCost::CurrencyType type, const std::string& customCurrencyId = {});
  void ClearAllCurrencies();
  bool ShouldShowAdd() const { return _add->IsDisplayed(); }
  void SetShouldShowAdd(bool show) { _add->SetDisplay(show); }

  // In markup. Without "custom" it shows gold and bubbles.
  void SetCustom(bool custom) { _custom = custom; }
  void SetShowUnseenIndicator(bool show) { _showUnseenIndicator = show; }  // on the add button: there are gifts

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  Ref<UICurrency> FirstCurrency() const;
  void OnCurrencyTap(CurrencyCost::CurrencyType type, const std::string& customCurrencyId);
  void SetUpUnseenIndicator();
  void UpdateAmounts();

  Ref<VisualElement> _add, _unseenIndicator;
  bool _custom = false, _showUnseenIndicator = false;
  Connection _indicators;
};

}  // namespace UI

}  // namespace Vaziza
