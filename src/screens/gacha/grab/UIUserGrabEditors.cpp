/*
 * Three editor pages, for a machine's name, spin price and rarity odds, check input as it is typed
 * and hand the accepted value to onSave. Open creates a page, stores the starting value, fills the
 * fields without raising change events, and so has to run the first check itself. From then on
 * change events drive the checks, which switch the save button on or off.
 */
#include "screens/gacha/grab/UIUserGrabEditors.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "commands/PopupCommands.h"
#include "items/RarityColors.h"
#include "l10n/strings/screens/gacha/grab.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UITextField.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserGrabSetName, UINavigationView)
VIEW_CLASS(UIUserGrabSetPrice, UINavigationView)
VIEW_CLASS(UIUserGrabSetOdds, UINavigationView)

constexpr int ShortestName = 3, LongestName = 25;
constexpr int LowestPrice = 10, HighestPrice = 99'999;

// Return saves only while the button is enabled, so input that the page refuses can't get through
// by keyboard. The first lambda copies save and must stay ahead of the BindPress that moves it
// away.
static void BindSave(UINavigationView& page, UIButton& button, std::function<void()> save) {
  page.RegisterCallback<ReturnEvent>([&button, save] {
    if (button.EnabledInHierarchy()) save();
  }).Keep();
  BindPress(button, std::move(save));
}

// --- What it is called

Ref<UIView> UIUserGrabSetName::Open(const std::string& name, std::function<void(std::string)> onSave) {
  auto page = UIView::Instantiate<UIUserGrabSetName>();
  page->_originalName = name;
  page->_textField->SetValueWithoutNotify(name);
  // Needs _originalName, since a name that hasn't changed can't be saved.
  page->Check();
  BindSave(*page, *page->_saveButton, [self = page.get(), onSave] { onSave(self->_textField->Value()); });
  ScheduleCommand(OpenFullscreen{.View = page});
  return page;
}

void UIUserGrabSetName::Bind() {
  NavigationItem().SetTitle(Strings::grab_name);
  NavigationItem().SetRight(_saveButton.Get());
  _nameErrorMessage->SetText(Strings::length_between_characters, ShortestName, LongestName);
  _textField->SetPlaceholderText(Strings::pick_grab_name);
  _textField->RegisterCallback<Engine::StringChangeEvent>([this] { Check(); }).Keep();
}

void UIUserGrabSetName::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { _textField->SelectAll(); }));
}

void UIUserGrabSetName::Check() {
  const auto name = _textField->Value();
  const int length = int(Utf16Length(name));
  const bool isAllowed = length >= ShortestName && length <= LongestName;
  _nameErrorContainer->SetDisplay(!isAllowed);
  _saveButton->SetEnabled(isAllowed && name != _originalName);
}

// --- What a spin costs

Ref<UIView> UIUserGrabSetPrice::Open(int price, int taxPercentage, std::function<void(int)> onSave) {
  auto page = UIView::Instantiate<UIUserGrabSetPrice>();
  page->_originalPrice = price;
  page->_taxPercentage = taxPercentage;
  page->_priceTextField->SetValueWithoutNotify(fmt::to_string(price));
  page->Check();
  BindSave(*page, *page->_saveButton, [self = page.get(), onSave] { onSave(self->Price()); });
  ScheduleCommand(OpenFullscreen{.View = page});
  return page;
}

void UIUserGrabSetPrice::Bind() {
  NavigationItem().SetTitle(Strings::spin_price);
  NavigationItem().SetRight(_saveButton.Get());
  _priceTextField->TouchKeyboardType = NativeKeyboardType::Number;
  // Five digits are what HighestPrice, 99,999, takes.
  _priceTextField->SetMaxLength(5);
  BindPress(*_field, [this] { _priceTextField->Focus(); }, {.effect = PressEffect::NONE, .sound = false});
  _priceTextField->RegisterCallback<Engine::StringChangeEvent>([this] { Check(); }).Keep();
}

void UIUserGrabSetPrice::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { _priceTextField->Focus(); }));
}

// Text that doesn't parse counts as 0, which is below LowestPrice and so is refused like any price
// too low.
int UIUserGrabSetPrice::Price() const { return Parse<int>(_priceTextField->Value()).value_or(0); }

void UIUserGrabSetPrice::Check() {
  const int price = Price();
  const bool isAllowed = price >= LowestPrice && price <= HighestPrice;
  _priceTextField->EnableInClassList("user-grab-set-price-error", !isAllowed);
  if (isAllowed) _descriptionLabel->SetText(Strings::user_grab_price_description, 100 - _taxPercentage);
  else _descriptionLabel->SetText(Strings::price_range_display, LowestPrice, HighestPrice);
  // AfterTax divides whole numbers and so rounds down: a price of 15 at 30 percent tax gives 15 *
  // 70 / 100 = 10. Refused prices are worked out too.
  _afterTaxLabel->SetCurrency({CurrencyCost::CurrencyType::Gold, AfterTax(price, _taxPercentage)});
  _saveButton->SetEnabled(isAllowed && price != _originalPrice);
}

// --- How likely each rarity is

Ref<UIView> UIUserGrabSetOdds::Open(Odds odds, std::function<void(Odds)> onSave) {
  auto page = UIView::Instantiate<UIUserGrabSetOdds>();
  page->_odds = std::move(odds);
  page->AddRows();
  BindSave(*page, *page->_saveButton, [self = page.get(), onSave] { onSave(self->_odds); });
  ScheduleCommand(OpenFullscreen{.View = page});
  return page;
}

void UIUserGrabSetOdds::Bind() {
  NavigationItem().SetTitle(Strings::grab_odds);
  NavigationItem().SetRight(_saveButton.Get());
}

void UIUserGrabSetOdds::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // A single rarity has no field to select, as its row shows only the rest.
  if (!_fields.empty() && IsKeyboardAtHand()) WhileDisplayed(Schedule([this] { _fields.front()->SelectAll(); }));
}

// The odds must not be empty, as back() is written. With 5, 20 and 75, setting index 1 to 30 makes
// the sum 35 and the last 65; setting index 0 to 85 would make it 105, so nothing is written.
// Given the last index, the call ignores probability and just works out the last one again.
bool UIUserGrabSetOdds::Change(Odds& odds, size_t index, uint32_t probability) {
  // 64 bits, because a typed number can fill 32 bits, and a sum that wrapped round could pass the
  // test below.
  uint64_t sum = 0;
  for (size_t i = 0; i + 1 < odds.size(); ++i) sum += i == index ? probability : odds[i].Probability;
  if (sum > 99) return false;
  if (index + 1 < odds.size()) odds[index].Probability = probability;
  odds.back().Probability = uint32_t(100 - sum);
  return true;
}

void UIUserGrabSetOdds::AddRows() {
  for (size_t i = 0; i < _odds.size(); ++i) {
    auto row = Engine::Make<VisualElement>();
    row->AddToClassList("user-grab__odds");
    SetRarityClass(*row, _odds[i].Rarity);
    auto name = Engine::Make<UILabel>(ToLocalizedString(_odds[i].Rarity)), percent = UILabel::PreLocalized("%");
    name->AddToClassList("grow");
    row->Add(name);
    if (i + 1 == _odds.size()) {
      _rest = Engine::Make<UILabel>();
      row->Add(_rest);
    } else {
      auto field = Engine::Make<UITextField>();
      field->TouchKeyboardType = NativeKeyboardType::Number;
      field->RegisterCallback<Engine::StringChangeEvent>([this, i, field = field.get()] {
        // The result can be ignored: after a refusal Update writes _odds back into the fields, so
        // the typed number gives way to the one before.
        Change(_odds, i, Parse<uint32_t>(field->Value()).value_or(0));
        Update();
      }).Keep();
      row->Add(field);
      _fields.push_back(std::move(field));
    }
    row->Add(percent);
    _container->Add(row);
  }
  // Brings the last one in line with the others before the first display: a lone rarity gets 100.
  if (!_odds.empty()) Change(_odds, _odds.size() - 1, 0);
  Update();
}

void UIUserGrabSetOdds::Update() {
  for (size_t i = 0; i < _fields.size(); ++i) {
    // Without notifying, or the change event would lead straight back here.
    _fields[i]->SetValueWithoutNotify(fmt::to_string(_odds[i].Probability));
    _fields[i]->EnableInClassList("user-grab-set-odds-wrong-percent", _odds[i].Probability == 0);
  }
  if (_rest) _rest->SetPrelocalizedText(fmt::to_string(_odds.back().Probability));
  // A 0 may stand while one is typing, but it can't be saved.
  _saveButton->SetEnabled(std::ranges::all_of(_odds, [](auto& pair) { return pair.Probability >= 1; }));
}

}  // namespace Vaziza::UI
