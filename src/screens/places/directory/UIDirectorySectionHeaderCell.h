/*
 * Declares the header cell of a directory section and the page that shows that section alone. The
 * cell keeps the chosen filter, its picker keeps the languages, and both go to OnChoice, or to the
 * page when it is opened from here.
 */
#pragma once
#include "rooms/directory/DirectoryRecords.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UIDirectoryFilters;
class UILabel;
class UILanguagesPicker;

// The title of a section, and what one can choose for it.
class UIDirectorySectionHeaderCell : public UIRecyclableCell {
  VIEW(UIDirectorySectionHeaderCell)

 public:
  // Resets the filter and shows the given languages as chosen, without calling OnChoice.
  void BindSection(Ref<const DirectorySection> section, const std::vector<std::string>& languages = {});
  std::function<void(std::string filterId, std::vector<std::string> languages)> OnChoice;

  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  std::vector<std::string> Languages() const;
  void TellChoice();
  void SeeAll();

  BIND(UILabel, _titleLabel);
  BIND(UILabel, _subtitleLabel);
  BIND(UIButton, _seeAll);
  BIND(UIDirectoryFilters, _filters);
  BIND(UILanguagesPicker, _languagesPicker);
  // Null until BindSection; Languages and SeeAll dereference it.
  Ref<const DirectorySection> _section;
  // Empty means unfiltered.
  std::string _filterId;
};

// All of one section, on a page of its own.
class UIDirectorySection : public UINavigationView {
  VIEW(UIDirectorySection)

 public:
  static Ref<UIDirectorySection> Instantiate(const Ref<const DirectorySection>& section, std::string filterId,
                                             std::vector<std::string> languages);
  bool DuplicatesView(const UINavigationView& other) const override;

 private:
  BIND(UICollectionCells, _cells);
  std::string _sectionId;
};

}  // namespace Vaziza::UI
