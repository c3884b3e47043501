/*
 * Shows thumbnails of four sample users: alone and in growing groups, with a badge, and once in
 * each of four figures. A longer text and two tabs follow. The users are made once and shared by
 * all the thumbnails.
 */
#include "ui/gallery/images/GalleryUsers.h"

#include "l10n/strings/ui/gallery/images.h"
#include "social/User.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/pages/UIBadgedTab.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryUsers, UIView)

void GalleryUsers::Bind() {
  std::vector<Ref<User>> users;
  for (auto look : {"ann", "theo", "freya", "juno"}) users.push_back(MakeUser(look));
  // Only the first user is active right now.
  users[0]->LastActive = Clock::Current().UtcNow();
  for (size_t count = 1; count <= users.size(); ++count) {
    auto thumbnail = UIUserThumbnail::Instantiate();
    // One user goes in by itself, more go in as a span: the rounds show the first one, two, three
    // and four users.
    if (count == 1) thumbnail->Load(users[0]);
    else thumbnail->Load(std::span(users).first(count));
    _thumbnails->Add(thumbnail);
  }
  auto liked = UIUserThumbnail::Instantiate();
  liked->Load(users[1]);
  liked->SetBadge(fbs::user::ActivityType::LikedPost);
  _thumbnails->Add(liked);
  // Pairs each figure with the next user. There must be no more figures than users, as i is not
  // checked against the end.
  for (size_t i = 0; auto figure : {UserFigure::Standing, UserFigure::Waving, UserFigure::Away, UserFigure::Leaning}) {
    auto thumbnail = UIUserThumbnail::Instantiate();
    thumbnail->SetFigure(figure);
    thumbnail->Load(users[i++]);
    _figures->Add(thumbnail);
  }
  _text->SetSocialEmojiText(
      "We walked along the #beach with @ann until the sun went down, and nobody said a word about the homework. "
      "Tomorrow we'll build the biggest castle that this room has ever seen, with towers, a bridge and a dragon.");
  // One tab with a count and one with zero, side by side.
  _tabs->Add(UIBadgedTab::Instantiate(Strings::settings, 3));
  _tabs->Add(UIBadgedTab::Instantiate(Strings::settings, 0));
}

}  // namespace Vaziza::UI
