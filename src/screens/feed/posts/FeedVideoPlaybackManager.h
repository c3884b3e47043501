#pragma once

namespace Vaziza::UI {

class UICollection;
class UIPostMediaContent;

// In a list of posts one film plays at a time: the one of which most can be seen. Cells say when theirs come and go.
class FeedVideoPlaybackManager {
 public:
  explicit FeedVideoPlaybackManager(UICollection& collection);
  ~FeedVideoPlaybackManager();

  void OnDisplay(UIPostMediaContent& media);
  void OnDisplayEnd(UIPostMediaContent& media);
  void Choose(UIPostMediaContent& media);  // until the list is scrolled: the user wants this one

 private:
  void ElectSoon();  // once everything has its place
  void Elect();
  void Play(UIPostMediaContent* media);

  UICollection& _collection;
  std::vector<UIPostMediaContent*> _visible;
  UIPostMediaContent* _playing = nullptr;
  Connection _election;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
