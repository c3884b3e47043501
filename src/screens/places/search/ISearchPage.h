#pragma once

namespace Vaziza::UI {

// A page of the search, which looks for one kind of thing.
class ISearchPage {
 public:
  virtual ~ISearchPage() = default;
  virtual void UpdateQuery(const std::string& query) = 0;  // while somebody types; empty: what there was before
};

}  // namespace Vaziza::UI
