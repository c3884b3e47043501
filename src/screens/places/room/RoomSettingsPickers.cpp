/*
 * Builds three inputs for the settings of a room: a list of categories, a number field for
 * visitors and a choice of floor shapes. Each is filled once by its Instantiate and reports
 * through the callback it was given there. The two lists move their check mark themselves when a
 * cell is pressed, before they report. The shapes are drawn from the tiles of each RoomLayout,
 * with one element for each tile and each piece of wall.
 */
#include "screens/places/room/RoomSettingsPickers.h"

#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/strings/screens/places/room.h"
#include "rooms/RoomProfileManager.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/lists/UIScrollView.h"
#include "world2d/furniture/RoomLayout.h"

namespace Vaziza::UI {

using Engine::VisualElement;
using VirtualWorld::RoomLayout;

VIEW_CLASS(UICategoryPicker, UIView)
VIEW_CLASS(UIMaxVisitorsField, UIView)
VIEW_CLASS(UIRoomLayoutPicker, UIView)

namespace {

// The one that was pressed, among all below.
void CheckAlone(VisualElement& below, const VisualElement& chosen) {
  // Goes all the way down because the cells lie in groups: a choice in one group has to clear the
  // mark in another.
  for (auto& child : below.Children()) {
    child->SetCheckedPseudoState(child.get() == &chosen);
    CheckAlone(*child, chosen);
  }
}

}  // namespace

// --- What it is for

Ref<UICategoryPicker> UICategoryPicker::Instantiate(const std::vector<RoomCategoriesMapping>& mappings,
                                                    std::string selectedKey, OnCategoryChanged onChanged) {
  auto picker = UIView::Instantiate<UICategoryPicker>();
  for (auto& mapping : mappings) {
    auto heading = UILabel::PreLocalized(DisplayName(mapping.Category));
    heading->AddToClassList("choices__heading");
    picker->_scrollView->Add(heading);
    auto group = Engine::Make<VisualElement>();
    group->AddToClassList("choices");
    for (auto& subcategory : mapping.RoomSubcategories) {
      auto cell = UIView::Instantiate<UIOptionListCell>();
      cell->SetText(subcategory.DisplayName);
      // The loop variable is a reference into the vector, so its address tells whether it is the
      // last one, which gets no line below it.
      cell->SetSeparatorVisible(&subcategory != &mapping.RoomSubcategories.back());
      cell->SetCheckedPseudoState(subcategory.Key == selectedKey);
      // The cell holds this handler, so it is captured as a bare pointer; a Ref to itself would
      // keep it alive for good. The subcategory is copied, as the mappings may be gone by the time
      // of the press.
      cell->OnSelect = [subcategory, onChanged, scrollView = picker->_scrollView.Get().get(), self = cell.get()] {
        CheckAlone(*scrollView, *self);
        onChanged(subcategory);
      };
      group->Add(cell);
    }
    picker->_scrollView->Add(group);
  }
  return picker;
}

// --- How many may come in

bool UIMaxVisitorsField::IsValid(std::string_view text, int minimum, int maximum) {
  // Text that gives no number is never valid, so the change handler may dereference Parse once
  // this has said yes.
  const auto number = Parse<int>(text);
  return number && *number >= minimum && (maximum == 0 || *number <= maximum);
}

Ref<UIMaxVisitorsField> UIMaxVisitorsField::Instantiate(int value, int minimum, int maximum,
                                                        std::function<void(int)> onChange) {
  auto view = UIView::Instantiate<UIMaxVisitorsField>();
  auto* field = view->_maxVisitorsField.Get().get();
  field->TouchKeyboardType = NativeKeyboardType::Number;
  field->SetValueWithoutNotify(fmt::to_string(value));
  view->_descriptionLabel->SetText(Strings::max_visitors_description, maximum);
  field->RegisterCallback<Engine::ChangeEvent<std::string>>([=](Engine::ChangeEvent<std::string>& change) {
    const auto& text = change.newValue;
    // Anything that isn't a number is undone by putting the previous text back, without notifying,
    // so this handler isn't run again for it. Empty text may stay, or the field couldn't be
    // cleared to type another number.
    if (!text.empty() && !Parse<int>(text)) return field->SetValueWithoutNotify(change.previousValue);
    const bool isValid = IsValid(text, minimum, maximum);
    field->EnableInClassList("max-visitors-field--error", !isValid);
    // What is reported instead is the value the field began with. Beginning with 25 in a range of
    // 10 to 50, typing 4 and then 0 reports 25 and then 40.
    onChange(isValid ? *Parse<int>(text) : value);  // not what was valid on the way: "6", where "60" are too many
  }).Keep();
  return view;
}

void UIMaxVisitorsField::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // With the old number selected, typing replaces it.
  if (IsKeyboardAtHand()) WhileDisplayed(Schedule([this] { _maxVisitorsField->SelectAll(); }));
}

// --- Its shape

namespace {

// As one sees it in the room: a row of the plan goes to the lower left, and walls stand behind the floor.
Ref<VisualElement> DrawRoom(const RoomLayout& layout) {
  constexpr float Width = 84, Height = 68, Depth = 0.48f;  // and the walls: of half a tile's width
  auto picture = Engine::Make<VisualElement>();
  picture->AddToClassList("layout__room");
  const auto size = layout.Size();
  const auto sides = static_cast<float>(size.x + size.y);
  // One tile speaks for all: if the middle of the farthest row has no wall, no height is set aside
  // for walls.
  const float wallHeight = layout.IsWallX(size.x / 2, size.y - 1) ? 3.8f : 0;
  // All measures below are in halves of a tile's width. A room of 10 by 10 with walls may have
  // min(84 / 20, 68 / (9.6 + 3.8)) = 4.2, which becomes 4 pixels.
  const float half = std::floor(std::min(Width / sides, Height / (sides * Depth + wallHeight)));  // no gaps in walls
  // A room that isn't square reaches further to one side, so its origin moves the other way. At 12
  // by 8 and a half of 4, the origin is 42 - 8 = 34 and the floor spans 2 to 82 of the 84.
  const float middle = Width / 2 + std::round(static_cast<float>(size.y - size.x) / 2 * half);
  const auto add = [&](const char* kind, float left, float top, float width, float height) {
    auto part = Engine::Make<VisualElement>();
    part->AddToClassList(kind);
    part->Style().SetWidth(width * half);
    part->Style().SetHeight(height * half);
    part->Style().SetLeft(middle + left * half);
    part->Style().SetTop(Height / 2 + top * half);
    picture->Add(part);
  };
  for (int z = size.y; z-- > 0;) {  // the farthest first
    for (int x = size.x; x-- > 0;) {
      const auto tile = layout.GetTile(x, z);
      if (tile == RoomLayout::Empty) continue;
      const auto left = static_cast<float>(x - z - 1);
      // Larger x + z lies further up. At 10 by 10 with walls, the wall of the far corner begins at
      // -6.7 and the nearest tile ends at about 6.7, so the whole is centred on its height.
      const float top = (sides / 2 - static_cast<float>(x + z) - 2) * Depth + wallHeight / 2;
      if (tile & RoomLayout::WallX) add("layout__wall", left, top - wallHeight, 1, wallHeight + Depth);
      if (tile & RoomLayout::WallZ) add("layout__wall--right", left + 1, top - wallHeight, 1, wallHeight + Depth);
      // A tile's place is 2 * Depth = 0.96 high. Drawn 1.2 high from 0.1 further up, it reaches a
      // little beyond that at both ends.
      add((x + z) % 2 ? "layout__tile--odd" : "layout__tile", left, top - 0.1f, 2, 1.2f);
    }
  }
  return picture;
}

}  // namespace

std::string LayoutDisplayName(const std::string& name) {
  LocalizedString text;
  auto* texts = Localization::LocalizationManager::Database();
  if (texts && texts->TryGetString("layout_" + name, text)) return text.Format();
  const auto layout = RoomLayout::Find(name);
  // A name that is known neither to the translations nor to RoomLayout gives an empty text.
  return layout ? layout->DisplayName() : "";
}

Ref<UIRoomLayoutPicker> UIRoomLayoutPicker::Instantiate(const std::string& selected,
                                                        std::function<void(const std::string&)> onSelected) {
  auto picker = UIView::Instantiate<UIRoomLayoutPicker>();
  auto* layouts = picker->_layouts.Get().get();
  for (auto& name : Module::Get<RoomProfileManager>().Layouts()) {
    const auto layout = RoomLayout::Find(name);
    // Without a layout there is nothing to draw, so the name is left out of the choice.
    if (!layout) continue;
    auto cell = Engine::Make<VisualElement>();
    cell->AddToClassList("layout");
    cell->SetCheckedPseudoState(name == selected);
    auto card = Engine::Make<VisualElement>();
    card->AddToClassList("layout__card");
    card->Add(DrawRoom(*layout));
    cell->Add(card);
    auto label = UILabel::PreLocalized(LayoutDisplayName(name));
    label->AddToClassList("one-line");
    label->SetAutoSizingFontSize(14);
    label->SetMinFontSize(11);
    cell->Add(label);
    BindPress(*cell, [layouts, self = cell.get(), name, onSelected] {
      // All cells are direct children here, so one level is enough, unlike in CheckAlone.
      for (auto& each : layouts->Children()) each->SetCheckedPseudoState(each.get() == self);
      onSelected(name);
    });
    layouts->Add(cell);
  }
  return picker;
}

}  // namespace Vaziza::UI
