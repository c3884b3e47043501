/*
 * Fills a sectioned list with emojis that match a search and hands the pressed one to a callback.
 * Open puts a new picker in a sheet; the first display runs Show with an empty search, and each
 * change of the search text runs it again. Show rebuilds the cells of the sections, while MarkTab
 * follows the scroll position and checks one tab. Sections, tabs and EmojiCategory values are
 * paired by position alone, so their order has to agree.
 */
#include "screens/inbox/pickers/UIEmojiPicker.h"

#include "l10n/EmojiTable.h"
#include "l10n/EmojiUtils.h"
#include "screens/inbox/pickers/PickerSheet.h"
#include "social/IUniversalReactionManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEmojiPicker, UIView)

namespace {

using Localization::EmojiTable;

// The returned pointers lead into what AllEmojis gives, and the cells use them long after this
// returns, so those elements have to outlive the picker.
std::vector<const EmojiData*> EmojisOf(EmojiCategory category) {
  const auto all = EmojiTable::AllEmojis();
  std::vector<const EmojiData*> emojis;
  if (category == EmojiCategory::FrequentlyUsed) {
    constexpr int offered = 5;
    for (auto& id : Module::Get<IUniversalReactionManager>().GetTopUsedEmojis(offered)) {
      // An id that the table lacks is skipped, so fewer than five may come back. The order of the
      // manager is kept.
      const auto found = std::ranges::find(all, id, &EmojiData::Unified);
      if (found != all.end()) emojis.push_back(&*found);
    }
    return emojis;
  }
  for (auto& emoji : all) {
    if (emoji.Category == category) emojis.push_back(&emoji);
  }
  return emojis;
}

// Only the emoji's side is lowered here, so the search has to arrive in lower case, as Show passes
// it. An empty search matches everything.
bool Matches(const EmojiData& emoji, std::string_view search) {
  return ToLowerAscii(emoji.Name).contains(search) || ToLowerAscii(emoji.ShortNames).contains(search);
}

}  // namespace

class UIEmojiCell : public UIRecyclableCell {
  VIEW(UIEmojiCell)

 public:
  void Show(const EmojiData& emoji, std::function<void()> onPress) {
    _emojiLabel->SetEmojiPrelocalizedText(EmojiUtils::UnicodeEmojiNameToSprite(emoji.Unified));
    SetTooltip(std::string(emoji.Name));
    BindPress(*this, std::move(onPress));
  }

 private:
  BIND(UILabel, _emojiLabel);
};
VIEW_CLASS(UIEmojiCell, UIRecyclableCell)

void UIEmojiPicker::Open(OnSelected onSelected) {
  OpenPickerSheet(Instantiate(std::move(onSelected)));
}

Ref<UIEmojiPicker> UIEmojiPicker::Instantiate(OnSelected onSelected) {
  auto picker = UIView::Instantiate<UIEmojiPicker>();
  picker->_onSelected = std::move(onSelected);
  return picker;
}

void UIEmojiPicker::Bind() {
  for (size_t i = 0; i < _collection->Sections().size(); ++i) {
    BindPress(Tab(i), [this, i] { _collection->ScrollTo(*_collection->Sections()[i]->Cells(), 0, 40); });
  }
  _search->BlurOnReturn();
  _search->ShowPlaceholderOnEmptyFocus = true;  // it has the keyboard from the start
  _search->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& change) {
    Show(change.newValue);
    _collection->ScrollToBeginning(0);
  }).Keep();
  _collection->ScrollView()->RegisterValueChangedCallback([this](auto&) { MarkTab(); }).Keep();
}

void UIEmojiPicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _collection->ScrollView()}));
  // The first section has a provider once Show has run, so a picker that is displayed again keeps
  // its search and its results.
  if (!_collection->Sections().front()->Cells()->Provider()) Show("");
  if (IsKeyboardAtHand()) _search->Focus();
}

void UIEmojiPicker::Show(std::string_view search) {
  const auto wanted = ToLowerAscii(Trim(search));
  bool isAny = false;
  // Counts up with the sections: the first gets FrequentlyUsed, the second the next value of the
  // enum, and so on.
  for (int kind = int(EmojiCategory::FrequentlyUsed); auto& section : _collection->Sections()) {
    auto emojis = EmojisOf(EmojiCategory(kind++));
    std::erase_if(emojis, [&](auto* emoji) { return !Matches(*emoji, wanted); });
    const int count = int(emojis.size());
    isAny |= count > 0;
    auto provider = std::make_shared<UICollectionDelegateProvider>(
        [](int) { return UIView::Instantiate<UIEmojiCell>(); },
        [this, emojis = std::move(emojis)](UIView& cell, int index) {
          const auto* emoji = emojis[size_t(index)];
          static_cast<UIEmojiCell&>(cell).Show(*emoji, [this, emoji] {
            // ForgetCallbacks empties _onSelected, so a copy is taken before closing; the choice
            // is then reported even if closing leads there.
            const auto onSelected = _onSelected;
            ClosePopupOrNavigateBack(*this);
            if (onSelected) onSelected(*emoji);
          });
        });
    section->ElementAt(0)->SetDisplay(count > 0);  // its title
    section->Cells()->SetProvider(provider);
    provider->AddCells(count);
  }
  _nothing->SetDisplay(!isAny);
  // Tabs are there only without a search. Text of nothing but blanks counts as none, since it has
  // been trimmed.
  _tabContainer->SetDisplay(wanted.empty());
  MarkTab();
}

void UIEmojiPicker::MarkTab() {
  // The extra unit absorbs rounding: a section that begins at 300 is already current at 299.5. The
  // last section that begins at or before the offset wins.
  const float offset = _collection->ScrollView()->Value() + 1;
  const auto sections = _collection->Sections();
  size_t current = 0;
  for (size_t i = 0; i < sections.size(); ++i) {
    if (_collection->PositionOf(*sections[i]) <= offset) current = i;
  }
  for (size_t i = 0; i < sections.size(); ++i) Tab(i).SetCheckedPseudoState(i == current);
}

void UIEmojiPicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onSelected = nullptr;
}

}  // namespace Vaziza::UI
