/*
 * Fills a section's header and gathers what the user chooses there, a filter id and languages.
 * Either control ends in TellChoice, which passes both values on together, so a listener needs to
 * remember neither. See-all carries the same pair to a page of its own, whose provider is built
 * from them. BindSection has to run before any of this, since Languages reads _section.
 */
#include "screens/places/directory/UIDirectorySectionHeaderCell.h"

#include "commands/PopupCommands.h"
#include "l10n/Settings.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/directory/UIDirectoryFilters.h"
#include "screens/places/directory/UILanguagesPicker.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDirectorySectionHeaderCell, UIRecyclableCell)
VIEW_CLASS(UIDirectorySection, UINavigationView)

void UIDirectorySectionHeaderCell::Bind() {
  BindPress(*_seeAll, [this] { SeeAll(); });
  _filters->OnFilterChanged = [this](auto& filter) {
    constexpr std::string_view All = "all_default";  // as servers call the filter that is none
    // No filter and the servers' all filter both become an empty id, so listeners see one value
    // for unfiltered.
    _filterId = filter && filter->Id != All ? filter->Id : "";
    TellChoice();
  };
  _languagesPicker->OnLanguageSelected = [this](auto) { TellChoice(); };
}

void UIDirectorySectionHeaderCell::BindSection(Ref<const DirectorySection> section,
                                               const std::vector<std::string>& languages) {
  _section = std::move(section);
  // The cell is recycled: a filter left from the previous section must not go out with this one.
  // SetUpFilters below gets no id and so clears the pills to match.
  _filterId.clear();
  _titleLabel->SetEmojiPrelocalizedText(_section->Title);
  _subtitleLabel->SetDisplay(!_section->Subtitle.empty());
  _subtitleLabel->SetEmojiPrelocalizedText(_section->Subtitle);
  // A missing page id and an empty one both mean that nothing follows.
  const bool hasMore = !_section->NextPageId.value_or("").empty();
  _seeAll->SetDisplay(hasMore && !_section->HasLanguageFilter);
  _languagesPicker->SetDisplay(_section->HasLanguageFilter);
  _languagesPicker->SelectLanguages(languages);
  _filters->SetDisplay(!_section->Filters.empty());
  _filters->SetUpFilters(_section->Filters);
}

// A section without its own language filter follows the user's settings.
std::vector<std::string> UIDirectorySectionHeaderCell::Languages() const {
  return _section->HasLanguageFilter ? _languagesPicker->SelectedLanguages()
                                     : Settings::SelectedContentLanguages;
}

void UIDirectorySectionHeaderCell::TellChoice() {
  if (OnChoice) OnChoice(_filterId, Languages());
}

void UIDirectorySectionHeaderCell::SeeAll() {
  const auto list = UIDirectorySection::Instantiate(_section, _filterId, Languages());
  if (auto* pages = UINavigationController::Get(this)) pages->Push(list);
  else ScheduleCommand(OpenFullscreen{.View = list});  // a world's page stands alone
}

void UIDirectorySectionHeaderCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnChoice = nullptr;
}

Ref<UIDirectorySection> UIDirectorySection::Instantiate(const Ref<const DirectorySection>& section,
                                                        std::string filterId, std::vector<std::string> languages) {
  auto page = UIView::Instantiate<UIDirectorySection>();
  page->_sectionId = section->Id;
  page->NavigationItem().SetTitle(section->Title);
  page->_cells->SetProvider(std::make_shared<DirectorySectionProvider>(
      section, DirectorySectionProvider::Choice{std::move(filterId), std::move(languages)}));
  return page;
}

// The filter and languages don't count: two pages of one section are duplicates even if they were
// opened with different choices.
bool UIDirectorySection::DuplicatesView(const UINavigationView& other) const {
  const auto* section = dynamic_cast<const UIDirectorySection*>(&other);
  return section && section->_sectionId == _sectionId;
}

}  // namespace Vaziza::UI
