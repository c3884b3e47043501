/*
 * Lets the user put together a crew's flag from rows of cells: a background, a pattern and its
 * colour, an emblem and its colour. The page works on its own copy in _flag; a tap on a cell
 * changes one part of it, moves the mark within that row and draws the flag on the stage again.
 * AddCell does this for all rows, and AddColors, AddPatterns and AddEmblems only supply the
 * contents and what to change. The result reaches the opener through _onSave, and only when the
 * save button is pressed.
 */
#include "screens/crews/UICreateCrewFlag.h"

#include "base/Color.h"
#include "base/Text.h"
#include "engine/ui/Panel.h"
#include "l10n/strings/screens/crews.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "social/Crew.h"
#include "social/crews/CrewManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreateCrewFlag, UINavigationView)

static void LoadFlag(UIImage& image, const CrewFlag& flag) {
  // The loader takes a crew and not a flag, so the flag is wrapped in one that has neither id nor
  // name.
  LoadCrewFlag(image, std::make_shared<const Crew>(Crew{.Id = "", .Name = "", .Flag = flag}));
}

void ShowFlagOnStage(Engine::VisualElement& stage, UIImage& image, const CrewFlag& flag) {
  LoadFlag(image, flag);
  stage.Style().SetBackgroundColor(flag.BaseColor.WithAlpha(0.35f));
}

Ref<UICreateCrewFlag> UICreateCrewFlag::Instantiate(const CrewFlag& flag, std::function<void(const CrewFlag&)> onSave) {
  auto page = UIView::Instantiate<UICreateCrewFlag>();
  // This has to come before the rows are added, since they compare their cells with _flag to find
  // the one to mark.
  page->_flag = flag;
  page->_onSave = std::move(onSave);
  page->AddColors(*page->_backgroundSection, &CrewFlag::BaseColor);
  page->AddPatterns();
  page->AddColors(*page->_patternColorSection, &CrewFlag::PatternColor);
  page->AddEmblems();
  page->AddColors(*page->_emblemColorSection, &CrewFlag::EmblemColor);
  ShowFlagOnStage(*page->_stage, *page->_logo, flag);
  return page;
}

void UICreateCrewFlag::Bind() {
  DirectoryHelper::ArrangeByWidth(*this);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_back, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_saveButton, [this] {
    if (_onSave) _onSave(_flag);
    ClosePopupOrNavigateBack(*this);
  });
}

// What is chosen may be far along its row, and has its place after the first layout.
void UICreateCrewFlag::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] {
    // Positions are read right below, so the layout is brought up to date first.
    GetPanel()->ValidateLayout();
    for (auto* row : {&*_backgroundSection, &*_patternSection, &*_patternColorSection, &*_emblemSection, &*_emblemColorSection}) {
      // Each of these rows must lie inside a UIScrollView, as the ancestor is dereferenced
      // unchecked.
      auto& list = *row->GetFirstAncestor<UIScrollView>();
      for (auto& cell : row->Children()) {
        if (!cell->HasPseudoState(Engine::PseudoState::Checked)) continue;
        // Brings the middle of the cell to the middle of the list. With the list at 0 and its
        // middle at 180, a cell whose middle is at 500 needs the offset 320.
        list.ScrollToOffset(list.Value() + cell->WorldBound().Center().x - list.WorldBound().Center().x);
      }
    }
  }));
}

void UICreateCrewFlag::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  _onSave = nullptr;
}

static Ref<Engine::VisualElement> MakeIcon(std::string_view name) {
  auto icon = Engine::Make<Engine::VisualElement>();
  icon->AddToClassList("icon");
  icon->AddToClassList(name);
  return icon;
}

// At the end of the row, or before its last cell
void UICreateCrewFlag::AddCell(VisualElement& row, Ref<VisualElement> content, std::function<void()> choose, bool isChosen,
                               int fromEnd) {
  auto cell = Engine::Make<VisualElement>();
  cell->AddToClassList("flag-cell");
  cell->Add(std::move(content));
  cell->SetCheckedPseudoState(isChosen);
  // The cell is kept as a bare pointer and used only for comparison; a counted reference in its
  // own handler would keep the cell alive. The pointer must be taken before the cell is moved into
  // the row.
  BindPress(*cell, [this, &row, chosen = cell.get(), choose = std::move(choose)] {
    // The choice is written to _flag first, so that the stage below shows the new state.
    choose();
    for (int i = 0; i < row.ChildCount(); ++i) row.ElementAt(i)->SetCheckedPseudoState(row.ElementAt(i).get() == chosen);
    ShowFlagOnStage(*_stage, *_logo, _flag);
  });
  // With fromEnd 0 the cell goes to the end. In a row of 9 cells, fromEnd 1 inserts at index 8,
  // just before the last one.
  row.Insert(row.ChildCount() - fromEnd, std::move(cell));
}

void UICreateCrewFlag::AddColor(VisualElement& row, Color CrewFlag::* part, Color color, int fromEnd) {
  auto plate = Engine::Make<VisualElement>();
  plate->AddToClassList("flag-cell__plate");
  plate->Style().SetBackgroundColor(color);
  // A colour added later, with fromEnd 1, starts unmarked, because _flag does not change until its
  // cell is tapped.
  AddCell(row, std::move(plate), [this, part, color] { _flag.*part = color; }, fromEnd == 0 && color == _flag.*part, fromEnd);
}

// A colour that nobody else has stands behind the others, and then the way to still another one.
void UICreateCrewFlag::AddColors(VisualElement& row, Color CrewFlag::* part) {
  // This is a copy, so the extra colour below does not end up in the manager's list.
  auto colors = Module::Get<CrewManager>().FlagColors;
  if (std::ranges::find(colors, _flag.*part) == colors.end()) colors.push_back(_flag.*part);
  for (auto& color : colors) AddColor(row, part, color, 0);
  // This cell is built without AddCell, since a tap on it asks for a colour and chooses nothing.
  // It has to stay the last of its row, because new colours are inserted one place from the end.
  auto cell = Engine::Make<VisualElement>();
  cell->AddToClassList("flag-cell");
  cell->Add(MakeIcon("icon-add"));
  BindPress(*cell, [this, &row, part] {
    RunAsync([this, &row, part](Ref<AsyncContext>) -> Task<> {
      const auto color = co_await AskForColor();
      // There is no colour if the question was cancelled, and the page may have been disposed
      // while it was open.
      if (color && !IsDisposed()) AddColor(row, part, *color, 1);
    });
  });
  row.Add(std::move(cell));
}

Task<std::optional<Color>> UICreateCrewFlag::AskForColor() {
  const auto field = Engine::Make<UITextField>();
  field->SetPlaceholderText(Strings::custom_color_placeholder);
  // The check on the button and the final answer use the same reading, so both accept the same
  // input. The lambda shares ownership of the field, which keeps its text readable after the menu
  // has closed.
  const auto read = [field] { return ParseHexColor(Trim(field->Value())); };
  UIGenericMenu::Configuration question{
      .Title = Strings::custom_color,
      .ClassName = "generic-menu--edit",
      .Icon = UIGenericMenu::IconType::Alert,
      .Sign = "icon-edit",
      .Content = field,
      .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::apply, .Validate = [read] { return read().has_value(); }},
                  UIGenericMenu::Button::Cancel()}};
  if (!co_await UIGenericMenu::Confirm(std::move(question))) co_return std::nullopt;
  co_return read();
}

static Ref<UIImage> MakePicture(const CrewFlag& flag) {
  auto image = Engine::Make<UIImage>();
  LoadFlag(*image, flag);
  return image;
}

static constexpr Color Grey{0.56f, 0.56f, 0.6f, 1}, DarkGrey{0.36f, 0.36f, 0.4f, 1};

void UICreateCrewFlag::AddPatterns() {
  for (int i = 0; i < CrewFlag::PatternCount; ++i) {
    // Pattern 0 stands for none and gets an icon. The others are drawn in fixed greys, so their
    // cells show the shape and need no redrawing when a colour is chosen.
    auto content = i == 0 ? MakeIcon("icon-block") : MakePicture({.PatternIndex = i, .PatternColor = DarkGrey, .BaseColor = Grey});
    AddCell(*_patternSection, std::move(content), [this, i] { _flag.PatternIndex = i; }, i == _flag.PatternIndex);
  }
}

void UICreateCrewFlag::AddEmblems() {
  // The first cell removes the emblem, and is marked when the flag has none. An empty optional
  // equals no name, so then none of the cells below is marked.
  AddCell(*_emblemSection, MakeIcon("icon-block"), [this] { _flag.Emblem.reset(); }, !_flag.Emblem);
  for (auto name : CrewFlag::Emblems) {
    // Made into a string of its own, which the handler then copies and keeps.
    const std::string emblem(name);
    AddCell(*_emblemSection, MakePicture({.Emblem = emblem, .EmblemColor = Grey}), [this, emblem] { _flag.Emblem = emblem; },
            _flag.Emblem == emblem);
  }
}

}  // namespace Vaziza::UI
