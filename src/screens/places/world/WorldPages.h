#pragma once
#include "rooms/directory/WorldProfile.h"
#include "ui/pages/UINavigationView.h"

// What the page of a world leads to.
namespace Vaziza::UI {

class PostsDataProvider;
class UIButton;
class UICollection;
class UICollectionCells;
class UICurrency;
class UIDirectory;
class UILabel;
class UIPullToRefresh;

// What its creator has to say.
class UIWorldPosts : public UINavigationView {
  VIEW(UIWorldPosts)

 public:
  static Ref<UIWorldPosts> Instantiate(Ref<const WorldProfile> world);

 protected:
  void Bind() override;

 private:
  void Follow();

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  BIND(UIButton, _createPost);
  BIND(UIButton, _follow);
  Ref<const WorldProfile> _world;
  Ref<PostsDataProvider> _provider;
  Connection _listening;
};

class UIWorldFollowers : public UINavigationView {
  VIEW(UIWorldFollowers)

 public:
  static Ref<UIWorldFollowers> Instantiate(const WorldProfile& world);

 private:
  BIND(UILabel, _summary);
  BIND(UICollectionCells, _cells);
};

// All worlds of a list that showed only the first.
class UIWorldsSection : public UINavigationView {
  VIEW(UIWorldsSection)

 public:
  static Ref<UIWorldsSection> Instantiate(const WorldSection& section);

 private:
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollectionCells, _worlds);
};

// The rooms that people have in it, and the way to one's own.
class UIWorldDirectory : public UINavigationView {
  VIEW(UIWorldDirectory)

 public:
  static Ref<UIWorldDirectory> Instantiate(Ref<WorldProfile> world);

 protected:
  void Bind() override;

 private:
  void Create();

  BIND(UIDirectory, _directory);
  BIND(Engine::VisualElement, _creationContainer);
  BIND(UIButton, _createButton);
  BIND(UICurrency, _createPrice);
  Ref<WorldProfile> _world;
};

}  // namespace Vaziza::UI
