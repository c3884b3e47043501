#pragma once
#include "screens/places/search/ISearchPage.h"
#include "social/feed/FeedRecords.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UIImage;
class UILabel;

// Finds people. Before anything is written it shows those whom the user has looked up, and some to follow.
class UIUserSearch : public UIView, public ISearchPage {
  VIEW(UIUserSearch)

 public:
  void UpdateQuery(const std::string& query) override;
  std::function<void(const Ref<User>& user)> OnUserClicked;  // instead of the profile
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  class Provider;

  BIND(UICollection, _collection);
  BIND(UILabel, _recentLabel);
  BIND(UICollectionCells, _results);
  BIND(UICollectionCells, _suggested);
  BIND(Engine::VisualElement, _suggestedSection);
  Ref<Provider> _provider;
};

// Finds hashtags; before anything is written, and where nothing is found, those that many use.
class UIHashtagSearch : public UIView, public ISearchPage {
  VIEW(UIHashtagSearch)

 public:
  void UpdateQuery(const std::string& query) override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  class Provider;

  BIND(UICollection, _collection);
  BIND(UILabel, _suggestedLabel);
  BIND(UICollectionCells, _results);
  Ref<Provider> _provider;
};

class UIHashtagSearchCell : public UIView {
  VIEW(UIHashtagSearchCell)

 public:
  static Ref<UIHashtagSearchCell> Instantiate(const HashtagInfo& hashtag);

 private:
  BIND(UIImage, _thumbnail);
  BIND(Engine::VisualElement, _sign);
  BIND(UILabel, _hashtag);
  BIND(UILabel, _count);
};

}  // namespace Vaziza::UI
