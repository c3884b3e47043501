#pragma once
#include "core/Timers.h"
#include "screens/places/search/ISearchPage.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;

// What users sell, by its name; without one, what was offered last.
class UIItemsSearch : public UIView, public ISearchPage {
  VIEW(UIItemsSearch)

 public:
  void UpdateQuery(const std::string& text) override;

 protected:
  void Bind() override;

 private:
  void Search(std::string query);

  BIND(UICollectionCells, _results);
  std::optional<std::string> _query;  // whose results are there
  CallsDebouncer _debouncer;
};

}  // namespace Vaziza::UI
