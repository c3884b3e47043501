/*
 * Writes a new text post or edits an old one, with the user's avatar in a chosen pose on a card of
 * a chosen colour. Bind fills the row of colours and selects the first; Edit puts in the words,
 * pose and colour of an existing post. What the user changes afterwards goes through Changed,
 * which sets the share button and, when editing, sees to the question about unsaved changes.
 * Submit hands text, colour and pose to FeedManager and closes the page.
 */
#include "screens/feed/create/UICreateTextPost.h"

#include "base/ColorExtensions.h"
#include "l10n/strings/screens/feed/create.h"
#include "screens/feed/create/PosePicture.h"
#include "screens/feed/create/UIAvatarPose.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/pages/UnsavedChanges.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreateTextPost, UINavigationView)
VIEW_CLASS(UICreateTextPostColor, UIView)

Ref<UICreateTextPost> UICreateTextPost::Instantiate(Ref<TextPost> editedPost) {
  auto view = UIView::Instantiate<UICreateTextPost>();
  // On both ways Update comes after the words are set up, since the share button depends on what
  // the field holds.
  if (editedPost) view->Edit(std::move(editedPost));
  else view->_words.KeepDraft("post"), view->Update();
  return view;
}

void UICreateTextPost::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _words.Attach(_postText.Get(), *_postTextCounter, [this] { Changed(); });
  BindPress(*_close, [this] { Close(); });
  BindPress(*_share, [this] { Submit(); });
  FitSpeaker(*_userImage, *_userImage->Parent());
  BindPress(*_userImage, [this] { ChangePose(); });
  _shareLabel->SetText(Strings::post);
  // Without a FeedManager the row stays empty and no colour is selected, as SelectColor looks its
  // colour up there.
  if (auto* feed = FeedManager::Instance()) {
    for (auto& color : feed->BackgroundColors()) {
      auto cell = UIView::Instantiate<UICreateTextPostColor>();
      cell->Show(color);
      // The count is taken before the cell is added, so the first gets 0. Cell and colour thus
      // share an index, and SelectColor relies on that.
      BindPress(*cell, [this, index = _backgroundCells->ChildCount()] {
        SelectColor(index);
        Changed();
      });
      _backgroundCells->Add(cell);
    }
    // Changed is left out here: a colour set by the page itself is no change by the user.
    SelectColor(0);
  }
  Update();
}

void UICreateTextPost::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ShowSpeaker();
  _postText->Focus();
}

void UICreateTextPost::OnDispose() {
  UINavigationView::OnDispose();
  _words.Dispose();
}

void UICreateTextPost::Edit(Ref<TextPost> post) {
  _editedPost = std::move(post);
  _titleLabel->SetText(Strings::edit_post);
  _shareLabel->SetText(Strings::done);
  _words.Edit(_editedPost->Text);
  if (_editedPost->Pose) _pose = *_editedPost->Pose;
  const auto& colors = Module::Get<FeedManager>().BackgroundColors();
  // Colours are matched by their ToColor32 form, so a difference too small for that form does not
  // matter. If the post has no colour, or one that is not in the list, the selection stays as it
  // was.
  const auto found = std::ranges::find_if(colors, [&](auto& color) {
    return _editedPost->BgColor && ToColor32(color) == ToColor32(*_editedPost->BgColor);
  });
  if (found != colors.end()) SelectColor(int(found - colors.begin()));
  Update();
}

void UICreateTextPost::SelectColor(int index) {
  _color = index;
  const auto color = Module::Get<FeedManager>().BackgroundColors().at(size_t(index));
  _container->Style().SetBackgroundColor(color);
  const auto state = ToTextState(color);
  // One class is switched on and the other off in the same pass, so none is left over from the
  // colour before.
  for (std::string_view each : {"text-light", "text-dark"}) _container->EnableInClassList(each, each == state);
  for (int i = 0; i < _backgroundCells->ChildCount(); ++i) {
    _backgroundCells->ElementAt(i)->SetCheckedPseudoState(i == index);
  }
}

void UICreateTextPost::ShowSpeaker() {
  // Runs whenever the page is displayed and after a new pose. Without a local user or an outfit
  // the picture is left alone.
  if (User::Local() && User::Local()->Outfit) LoadSpeaker(*_userImage, *User::Local()->Outfit, _pose);
}

void UICreateTextPost::Update() { _share->SetEnabled(!_postText->Value().empty() && _words.Fits()); }

void UICreateTextPost::Changed() {
  Update();
  if (_editedPost) AskAboutChanges(*this, true, _share.Get());  // a new one is kept as a draft
}

void UICreateTextPost::Close() {
  if (_editedPost) CloseWithoutAsking(*this);
  else ClosePopupOrNavigateBack(*this);  // with the page for all kinds of posts
}

void UICreateTextPost::ChangePose() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto pose = co_await PickPoseAsync(_pose);
    // The page may have been disposed of while the user was choosing, so this is checked before
    // its views are touched.
    if (!pose || IsDisposed()) co_return;
    _pose = *pose;
    ShowSpeaker();
    Changed();
  }, {.modal = false, .disable = false});
}

void UICreateTextPost::Submit() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto& feed = *FeedManager::Instance();
    const auto color = feed.BackgroundColors().at(size_t(_color));
    const auto loading = ShowLoading(*this);
    if (_editedPost) co_await feed.EditTextPostAsync(_editedPost, _words.Text(), color, _pose);
    else co_await feed.CreateTextPostAsync(_words.Text(), color, _pose);
    // Reached when the post went through; if the call above throws, the draft and the page both
    // stay.
    _words.ForgetDraft();
    if (!IsDisposed()) Close();
  });
}

}  // namespace Vaziza::UI
