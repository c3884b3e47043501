/*
 * Declares the page that presents one world before the user enters it, built from a WorldInfo and
 * a password. The page serves as the data source of its own picture carousel, and inherits that
 * interface privately, so outside code can't use it as one. It starts from the WorldInfo it was
 * given and holds a WorldProfile beside it, null until one has arrived, so its methods have to
 * cope with both states. Profile, post, reviews and notes are loaded by separate methods.
 */
#pragma once
#include "core/Newest.h"
#include "rooms/directory/WorldProfile.h"
#include "ui/pages/UICarousel.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

// These types are merely declared, which is enough to name them in the bindings below. A source
// file that calls into them has to include their headers.
class UIActiveFriendsIndicator;
class UIBottomDrawer;
class UICollection;
class UICollectionCells;
class UICollectionSection;
class UIExpandableText;
class UILabel;
class UIWorldRatingsBar;
class UIWorldReleaseNotes;

// A world before one enters it: what it looks like, who is there, what others say of it.
class UIWorldProfile : public UINavigationView, public IPanelConfigurator, private ICarouselDataSource {
  VIEW(UIWorldProfile)

 public:
  static Ref<UIWorldProfile> Instantiate(Ref<WorldInfo> world, std::string password);

  // The view points at a string literal, which lives as long as the program, so the result stays
  // valid after the call.
  std::string_view PanelClass() const override { return "panel-controller-place"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  int ImageCount() override;
  void LoadImage(int index, UIImage& image) override;
  // The span doesn't own its elements. To hold an image beyond the call, copy its Ref and not the
  // span.
  void OnCarouselPageChanged(int page, std::span<const Ref<UIImage>> pages) override;

  void Load();
  void LoadIfMissing();
  void LoadPost();
  void LoadReviews();
  void LoadNotes();
  void ShowProfile();
  void ShowFollowed();

  void Enter();
  void EnterAt(RoomAddress address);
  void Follow(bool follow);
  void ToggleFavorite();
  void Report();
  // There is no body here, so a use compiles and links just where the definition is visible or an
  // instantiation is provided elsewhere.
  template <class Page>
  void OpenPage();

  BIND(UICarousel, _carousel);
  BIND(UIPageIndicator, _pageIndicator);
  BIND(UIBottomDrawer, _drawer);
  BIND(UICollection, _collection);
  BIND(Engine::VisualElement, _about);
  BIND(UIActiveFriendsIndicator, _activeFriends);
  BIND(UILabel, _name);
  BIND(UILabel, _shortDescription);
  BIND(UILabel, _creatorName);
  BIND(Engine::VisualElement, _failed);
  BIND(UIButton, _retry);
  BIND(Engine::VisualElement, _details);  // that come with the profile
  BIND(UILabel, _activeUsers);
  BIND(Engine::VisualElement, _followersContainer);
  BIND(UILabel, _followers);
  BIND(UILabel, _totalVisits);
  BIND(Engine::VisualElement, _updatedAtContainer);
  BIND(UILabel, _updatedAt);
  BIND(UIWorldRatingsBar, _ratingsBar);
  BIND(Engine::VisualElement, _reviewsContainer);
  BIND(UIButton, _seeAllReviews);
  BIND(Engine::VisualElement, _postsContainer);
  BIND(UIButton, _seeAllPosts);
  BIND(UIButton, _createPost);
  BIND(UILabel, _emptyPosts);
  BIND(Engine::VisualElement, _latestPostContainer);
  BIND(UIExpandableText, _description);
  BIND(UILabel, _privateBadgeLabel);
  BIND(UILabel, _createdAt);
  BIND(Engine::VisualElement, _tagsContainer);
  BIND(UIWorldReleaseNotes, _releaseNotes);
  BIND(UIButton, _ownedRooms);
  BIND(UICollectionSection, _activeRoomsSection);
  BIND(UICollectionCells, _activeRooms);
  BIND(UICollectionSection, _moreWorldsSection);
  BIND(UICollectionCells, _moreWorlds);
  BIND(Engine::VisualElement, _enterContainer);
  BIND(UIButton, _enterWorld);
  BIND(UILabel, _enterWorldLabel);
  BIND(UIButton, _enterDevWorld);
  BIND(UIButton, _follow);
  BIND(UIButton, _unfollow);
  BIND(Engine::VisualElement, _collapse);
  BIND(Engine::VisualElement, _favorite);
  BIND(Engine::VisualElement, _share);
  BIND(Engine::VisualElement, _report);

  Ref<WorldInfo> _world;      // as it was given: it may name an instance
  Ref<WorldProfile> _profile;  // none before it came
  std::vector<std::string> _pictures;  // first the one that lists show
  std::string _password;
  // One for each kind of load, so that starting one kind anew doesn't make a running load of
  // another kind count as outdated.
  Newest _loading, _loadingPost, _loadingReviews, _loadingNotes;
  bool _shouldUpdateDirectory = false;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
