/*
 * Builds an advert, a text post and a market post in memory and adds a cell for each, so no
 * request is needed to see them. All go through Show, which has the cell chosen by the post and
 * then binds the post in a display item, as PostsDataProvider does for the feed.
 */
#include "items/GameItem.h"
#include "screens/feed/posts/UIPostCells.h"
#include "shop/AdMetadata.h"
#include "social/feed/FeedRecords.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

// Posts that the town has none of: what is paid for, and very long names and numbers: preview GalleryFeed
class GalleryFeed : public UIView {
  VIEW(GalleryFeed)

 protected:
  void Bind() override {
    auto advert = std::make_shared<MediaPost>("1", PostType::Photo, "en");
    advert->Caption = "Bring one, take one home.";
    advert->ThumbnailUrl = "addressables://PlazaNight";
    advert->MediaUrls = {advert->ThumbnailUrl};
    advert->LikeCount = 2310;
    // No Author is set on this post; the name and picture of the advertiser are in these details.
    advert->AdMetadata = std::make_shared<AdMetadata>(
        AdMetadata{.Details = AdMetadata::ContentDetails{.CallToAction = "A thousand lamps, one night",
                                                         .AuthorName = "Lantern Festival",
                                                         .AuthorThumbnail = "addressables://PlazaDay"}});
    Show(advert);

    auto words = std::make_shared<TextPost>("2", PostType::Text, "en");
    words->Author = MakeUser("theo", "Theodoros Papadimitrakopoulos-Featherstonehaugh");
    words->Text = "Everybody says a sofa is a sofa until somebody rearranges the whole room at four in the morning and "
                  "puts the lamp where the cat used to be.";
    // Counted back from the present, so the post is 335 days old whenever the preview is opened.
    words->Time = Clock::Current().UtcNow() - std::chrono::days(335);
    words->BgColor = Color(1, 0.83f, 0.44f);
    words->Edited = words->Liked = true;
    words->LikeCount = 1'204'551;
    words->CommentCount = 98'310;
    Show(words);

    // A MarketPost is made from a flatbuffers post, so an empty one is written for it. The builder
    // has to be finished before its buffer is read, and it owns the bytes that the root points to,
    // so it must outlive the constructor call.
    flatbuffers::FlatBufferBuilder none;
    none.Finish(fbs::feed::CreatePost(none));
    auto market = std::make_shared<MarketPost>("3", "en", *flatbuffers::GetRoot<fbs::feed::Post>(none.GetBufferPointer()));
    for (auto name : {"hair-afro", "suit-jumpsuit", "shoes-boots"}) {
      market->AdListings.push_back({.Item = std::make_shared<GameItem>(GameItem{.Id = name, .Type = GameItemType::Clothing})});
    }
    Show(market);
  }

 private:
  // The options are left empty here, where the feed passes those of its list.
  void Show(const Ref<Post>& post) {
    const auto cell = InstantiatePostCell(*post, {});
    Add(cell);
    cell->BindItem(std::make_shared<UIFeedPostDisplayItem>(post));
  }
};
VIEW_CLASS(GalleryFeed, UIView)

}  // namespace Vaziza::UI
