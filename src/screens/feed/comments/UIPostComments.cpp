/*
 * Runs the list of comments under a post and the field for writing one. CommentsProvider loads the
 * pages through FeedManager and then keeps them in step with signals about comments, blocked users
 * and the post. The view stores what is typed as a draft of that post and sends it in Create,
 * which inserts nothing itself: the provider adds a comment when CommentCreated arrives.
 * Corrections of the count travel as PostUpdated, which the title follows while the view is
 * displayed.
 */
#include "screens/feed/comments/UIPostComments.h"

#include "app/UIApplication.h"
#include "core/RichText.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/feed/comments.h"
#include "screens/chat/UITextCommands.h"
#include "screens/chat/UIUserSuggestions.h"
#include "screens/feed/comments/UICommentCell.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/people/BlockPrompt.h"
#include "social/Settings.h"
#include "social/feed/FeedManager.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostComments, UIView)
VIEW_CLASS(UICommentSkeletonCell, UIView)

namespace {

// The newest first, after the one that the author has pinned.
class CommentsProvider final : public UICollectionSkeletonAsyncProvider<Ref<Comment>> {
 public:
  explicit CommentsProvider(Ref<Post> post) : _post(std::move(post)) {
    Listen<Signals::CommentCreated>([this](auto& comment) {
      if (IndexOf(comment->Id) < 0) InsertItem(0, comment);
      else if (IsDone()) CorrectCount(int(Items().size()));  // it was loaded before its answer came
    });
    Listen<Signals::CommentUpdated>([this](auto& comment) { Show(comment); });
    Listen<Signals::CommentPinned>([this](auto& comment) { MoveIfPinned(comment); });
    Listen<Signals::CommentDeleted>([this](auto& comment) { RemoveItem(comment->Id); });
    _listening.push_back(WhenUserBlocks([this](auto& blocked) {
      // Goes by AuthorId, as a comment's Author may be null.
      RemoveItems([&](auto& comment) { return comment->AuthorId == blocked->Id; });
    }));
    _listening.push_back(Signal::AddListener<Signals::PostUpdated>([this](auto& signal) {
      const auto post = signal.Post->Id == _post->Id ? As<UserPost>(signal.Post) : nullptr;
      // With 12 on the post and 10 in a list loaded to its end, the list is fetched anew. While
      // pages are still to come a larger count is normal and is ignored.
      if (post && post->CommentCount > int(Items().size()) && IsKnown() && IsDone()) Refresh();  // others wrote something
    }));
    _listening.push_back(Signal::AddListener<Signals::FeedNotification>([this](auto& news) {
      using enum fbs::networking::socket::feed::FeedNotificationType;
      if (news.Type != Comment && news.Type != CommentMention) return;
      const auto& comment = news.Comment;
      // An empty list is left alone, and the search by id keeps out a comment that is already
      // there.
      const bool isNew = comment && comment->PostId() == _post->Id && !Items().empty() && IndexOf(comment->Id) < 0;
      if (!isNew) return;
      // Has to be taken before the insertion, since a new first item shifts all the others.
      const auto goBack = KeepPlace();
      InsertItem(0, comment);
      goBack();
    }));
  }

 private:
  template <class S, class F>
  void Listen(F listener) {
    _listening.push_back(Signal::AddListener<S>([this, listener](auto& signal) {
      // The signals come for comments of other posts as well.
      if (signal.Comment->PostId() == _post->Id) listener(signal.Comment);
    }));
  }
  void Show(const Ref<Comment>& comment) {
    // A comment on a page that isn't loaded yet has no index and is skipped. One that is there is
    // replaced by the object from the signal.
    const int index = IndexOf(comment->Id);
    if (index >= 0) UpdateItem(index, [&](auto) { return comment; });
  }
  void MoveIfPinned(const Ref<Comment>& comment) {
    if (comment->IsPinned) {
      for (auto& other : Items()) {
        if (other == comment || !other->IsPinned) continue;
        other->IsPinned = false;  // there is only one
        Show(other);
        // Show updates the very list that is being walked through, so the loop must end right
        // after it.
        break;
      }
    }
    const int index = IndexOf(comment->Id);
    if (index < 0) return;
    // A comment that has lost its pin is redrawn where it stands; only a pinned one moves to the
    // front.
    if (!comment->IsPinned) return Show(comment);
    MoveItem(index, 0);
  }

  // The post tells how many there were when it was loaded.
  void CorrectCount(int count) {
    const auto post = As<UserPost>(_post);
    if (!post || post->CommentCount == count) return;
    // CountComments takes a difference: a post that says 12 while the full list has 10 gets -2. If
    // the count is right already, nothing is dispatched.
    post->CountComments(count - post->CommentCount);
    Signal::Dispatch(Signals::PostUpdated{_post});
  }

  Task<Result> FetchPageAsync(PageRequest page) override {
    // The first page has no cursor to go on from.
    auto last = page.Index > 0 ? std::optional(page.Cursor) : std::nullopt;
    auto comments = co_await Module::Get<FeedManager>().GetCommentsAsync(_post, std::move(last));
    // A first page with nothing after it is the whole list, so its size is the true count. With
    // more to come the size would say nothing about the total.
    if (page.Index == 0 && !comments.HasMore) CorrectCount(int(comments.Comments.size()));
    co_return PrefetchResult(std::move(comments.Comments), comments.HasMore, comments.LastId);
  }
  std::string IdOf(const Ref<Comment>& comment) const override { return comment->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UICommentCell>(); }
  void Bind(UIView& cell, int index) override {
    static_cast<UICommentCell&>(cell).BindComment(Items()[size_t(index)]);
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UICommentSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 6; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::start_the_conversation); }

  const Ref<Post> _post;
  // The listeners above capture this, so the connections must not outlive the provider.
  std::vector<Connection> _listening;
};

}  // namespace

void UIPostComments::SetUp(Ref<Post> post, ScreenContext context) {
  _post = std::move(post);
  _context = context;
  _cells->SetProvider(std::make_shared<CommentsProvider>(_post));
  ShowCount();
  const auto draft = Settings::Draft(DraftKey());
  // Without notification, so that restoring the draft doesn't run the change handler and store it
  // again. The button therefore has to be set by hand.
  _commentText->SetValueWithoutNotify(draft);
  _create->SetEnabled(!draft.empty());
}

void UIPostComments::Bind() {
  _create->SetEnabled(false);
  _commentText->ShowPlaceholderOnEmptyFocus = true;
  _commentText->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    _create->SetEnabled(!Trim(change.newValue).empty());
    // Before SetUp there is no post to make the key from. An emptied field stores an empty draft.
    if (_post) Settings::SetDraft(DraftKey(), Text());
  }).Keep();
  _commentText->SendOnReturn([this] { Create(); });
  _commentText->RegisterCallback<Engine::FocusInEvent>([this](auto&) {
    if (Platform::Current().SupportsSoftwareKeyboards) AddToClassList(RaisedSheet);  // above the one that comes
  }).Keep();
  BindPress(*_create, [this] { Create(); });
  _userSuggestions = Instantiate<UIUserSuggestions>();
  _userSuggestions->Attach(*_commentText);
  _textCommands = Instantiate<UITextCommands>();
  _textCommands->Attach(*_commentText);
}

void UIPostComments::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _collection->ScrollView()}));
  WhileDisplayed(RaiseOnceScrolled(*this, _collection->ScrollView()));
  if (User::Local()) _self->Load(User::Local());
  if (IsKeyboardAtHand()) _commentText->Focus();
  ListenWhileDisplayed<Signals::MentionUserInComment>([this](auto& signal) { Mention(*signal.User); });
  ListenWhileDisplayed<Signals::PostUpdated>([this](auto& signal) {
    if (_post && signal.Post->Id == _post->Id) ShowCount();
  });
  ListenWhileDisplayed<Signals::PostDeleted>([this](auto& signal) {
    if (_post && signal.Post->Id == _post->Id) ClosePopupOrNavigateBack(*this);
  });
}

void UIPostComments::OnDispose() {
  // Both were made in Bind and are held by this view, so it disposes of them as well.
  _userSuggestions->Dispose();
  _textCommands->Dispose();
}

void UIPostComments::ShowCount() {
  // Posts of another kind have no count here; they are treated as 0, which hides the title.
  const auto post = As<UserPost>(_post);
  const int count = post ? post->CommentCount : 0;
  _title->SetPluralText(Strings::number_of_comments, count);
  _title->SetDisplay(count > 0);
}

// Dereferences _post, so it may be called only after SetUp.
std::string UIPostComments::DraftKey() const { return FeedManager::CommentDraft(*_post); }
std::string UIPostComments::Text() const {
  return std::string(Trim(RichTextUtils::UnpackLinks(_commentText->Value())));
}

// The user may write on at once. What couldn't be sent is there again, before that.
void UIPostComments::Create() {
  // Read before the field is cleared, which would leave nothing to send.
  const auto text = Text();
  if (!_post) return;
  // This one notifies, so the change handler empties the stored draft and disables the button.
  _commentText->SetValue("");  // of line breaks as well
  if (IsKeyboardAtHand()) _commentText->Focus();  // also after a press on the button
  if (text.empty()) return;
  // The captured self keeps the view in memory until the answer comes. It may have been disposed
  // of by then all the same, hence the checks after the wait.
  Async::Run([this, self = Share(), text]() -> Task<> {
    const auto waiting = ShowLoadingSoon(*_create);
    try {
      co_await Module::Get<FeedManager>().CreateCommentAsync(_post, text, _context);
    } catch (...) {
      // If "Nice" failed while "really" was being typed, the field becomes "Nice really". With
      // nothing typed since, the trim takes the joining space away.
      if (!IsDisposed()) _commentText->SetValue(std::string(Trim(text + " " + Text())));
      // Thrown on, so that the failure isn't swallowed by restoring the text.
      throw;
    }
    if (!IsDisposed()) _collection->ScrollToBeginning();
  });
}

void UIPostComments::Mention(const User& user) {
  std::string text = _commentText->Value();
  // "Hi" gets a space before the handle; an empty field, or one that ends with a space, gets none.
  if (!text.empty() && !text.ends_with(' ')) text += ' ';
  _commentText->SetValue(text + user.Handle() + ' ');
  _commentText->Focus();
  _commentText->SelectTextEnd();
}

}  // namespace Vaziza::UI
