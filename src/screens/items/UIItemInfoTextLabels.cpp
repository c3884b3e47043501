/*
 * Shows short labels about an item and, on a tap, opens their explanations. SetUp waits for the
 * pet descriptor, has the labels enumerated and passes them to Show, which rebuilds the row only
 * if they differ from those in _textLabels. UIItemProperties builds the explaining rows from such
 * labels, and both views use ShowIcon for the signs.
 */
#include "screens/items/UIItemInfoTextLabels.h"

#include "commands/Items.h"
#include "device/Palettes.h"
#include "screens/items/ItemInfoTexts.h"
#include "social/StringExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoTextLabels, UIView)
VIEW_CLASS(UIItemInfoTextLabel, UIView)
VIEW_CLASS(UIItemProperties, UIView)

static void ShowIcon(UIImage& icon, const ItemInfoTextLabel& label) {
  // A picture by URL takes precedence over a style class; with neither the icon hides.
  const auto sign = IconClass(label);
  icon.SetDisplay(!label.IconUrl.empty() || !sign.empty());
  if (!label.IconUrl.empty()) icon.Load(label.IconUrl);
  else if (!sign.empty()) icon.AddToClassList(sign);
}

void UIItemInfoTextLabels::Bind() { SetDisplay(false); }

void UIItemInfoTextLabels::SetUp(ItemInfoConfiguration about) {
  if (!about.Item) return;
  RunAsync(
      [this, about](Ref<AsyncContext>) -> Task<> {
        // The configuration is captured by value, because the wait can outlast the SetUp call.
        const auto pet = co_await GetPetDescriptor(about.Item);
        if (!IsDisposed()) Show(EnumerateItemLabels(about, pet.get()));
      },
      {.modal = false, .disable = false});
}

void UIItemInfoTextLabels::Show(std::vector<ItemInfoTextLabel> labels) {
  SetDisplay(!labels.empty());
  if (labels == _textLabels) return;
  _textLabels = std::move(labels);
  ClearAndDisposeChildren(*this);
  // The last label is recognised by its address, so the loop has to go by reference. Two labels A
  // and B read "A," and "B".
  for (auto& label : _textLabels) Add(UIItemInfoTextLabel::Instantiate(label, &label == &_textLabels.back()));
  // Without a single description there is nothing to explain, so the press handler is removed.
  // That holds for an empty list too.
  if (std::ranges::all_of(_textLabels, &std::string::empty, DescriptionString)) return BindPress(*this, nullptr);
  BindPress(
      *this,
      [this] {
        RouteToItemProperties command;
        // The command gets copies, so it does not depend on this view or on later changes to its
        // labels.
        for (auto& label : _textLabels) command.TextLabels.push_back(std::make_shared<ItemInfoTextLabel>(label));
        ScheduleCommand(std::move(command));
      },
      {.effect = PressEffect::NONE});
}

Ref<UIItemInfoTextLabel> UIItemInfoTextLabel::Instantiate(const ItemInfoTextLabel& label, bool isLast) {
  auto view = UIView::Instantiate<UIItemInfoTextLabel>();
  SetEnumClass(*view, "ItemInfoTextLabel", label.Type);
  ShowIcon(*view->_icon, label);
  view->_label->SetSocialText(TitleString(label, true) + (isLast ? "" : ","), {.isTrusted = true});
  return view;
}

Ref<UIItemProperties> UIItemProperties::Instantiate(std::span<const Ref<const ItemInfoTextLabel>> labels) {
  auto view = UIView::Instantiate<UIItemProperties>();
  for (auto& label : labels) {
    const auto description = DescriptionString(*label);
    // Labels without a description get no row, though the tap passes on all of them.
    if (description.empty()) continue;
    auto row = Engine::Make<VisualElement>();
    row->AddToClassList("item-properties__row");
    row->EnableInClassList("item-properties__nft-row", label->Type == ItemInfoTextLabel::Kind::Nft);
    auto icon = Engine::Make<UIImage>();
    ShowIcon(*icon, *label);
    row->Add(icon);
    const auto title = TitleString(*label, false);
    const bool isNumber = label->Type == ItemInfoTextLabel::Kind::Nfi;  // which is bold already
    // A row reads as the coloured title, a colon and the description.
    row->Add(UILabel::PreLocalized(
        Colored(isNumber ? title : Boldened(title), Granite::Bonito()) + ": " + description, {.isTrusted = true}));
    view->_contentContainer->Add(row);
  }
  return view;
}

}  // namespace Vaziza::UI
