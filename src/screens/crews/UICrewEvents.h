/*
 * Declares the two pages on a crew's events and the recycled cells in their lists.
 * UICrewEventPerformance lists the results of one crew, and a tap on a cell leads to
 * UICrewEventDetails for that result. Both pages are made through Instantiate, which also gives
 * the lists their providers.
 */
#pragma once
#include "social/CrewRecords.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UIEventBanner;
class UIImage;
class UILabel;
class UIUserThumbnail;

// An event that a crew took part in, and how it did. A tap tells who did what.
class UICrewEventPerformanceCell : public UIRecyclableCell {
  VIEW(UICrewEventPerformanceCell)

 public:
  // Binds everything anew, as a recycled cell may have shown another result; open runs on a tap.
  void Show(const CrewEventResult& result, std::function<void()> open);

 private:
  BIND(UILabel, _eventTitleLabel);
  BIND(UILabel, _endLabel);
  BIND(UILabel, _rankLabel);
  BIND(UILabel, _ticketsLabel);
  BIND(UIImage, _trophyImage);
};

// All results of one crew. The crew is fixed when the page is made.
class UICrewEventPerformance : public UINavigationView {
  VIEW(UICrewEventPerformance)

 public:
  static Ref<UICrewEventPerformance> Instantiate(Ref<const Crew> crew);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _descriptionLabel);
  BIND(UICollectionCells, _results);
};

// Somebody of the crew, and the tickets that they won for it.
class UICrewEventDetailsMemberCell : public UIRecyclableCell {
  VIEW(UICrewEventDetailsMemberCell)

 public:
  void Show(const CrewEventMemberResult& result);

 private:
  BIND(UILabel, _order);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _nameLabel);
  BIND(UILabel, _ticketsLabel);
};

class UICrewEventDetails : public UINavigationView {
  VIEW(UICrewEventDetails)

 public:
  static Ref<UICrewEventDetails> Instantiate(Ref<const Crew> crew, const CrewEventResult& result);

 private:
  // May be called repeatedly; calls after the first change nothing.
  void ShowHeader(const CrewEventDetails& details);

  BIND(UIEventBanner, _eventBanner);
  BIND(UIUserThumbnail, _crewFlagImage);
  BIND(UIImage, _trophyImage);
  BIND(UILabel, _rankLabel);
  BIND(UILabel, _ticketsLabel);
  BIND(UICollectionCells, _members);
  // Set by the first ShowHeader and not reset, so the banner is bound once in the life of the
  // page.
  bool _headerLoaded = false;
};

}  // namespace Vaziza::UI
