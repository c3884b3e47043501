/*
 * Checks whether the local user may send media, and turns picked files and GIFs into the media ids
 * that a message carries. Send makes one task per file and hands the outbox a function that
 * registers tasks without an id, sends the files and returns the ids. Message and function share
 * the tasks, so progress shows in the message and finished transfers are remembered when the
 * function runs again.
 */
#include "social/inbox/InboxMediaManager.h"

#include "content/IFileManager.h"
#include "core/Async.h"
#include "items/AskServer.h"
#include "net/AskAgain.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "shop/IPremiumManager.h"
#include "social/ILocalUser.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Gif.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"

namespace Vaziza::Inbox {

namespace inbox = fbs::networking::socket::inbox;

MODULE_CLASS(InboxMediaManager)

namespace {

// Before that, the servers have no place for them.
Task<> RegisterAsync(std::vector<Ref<PendingMediaUploadTask>> tasks) {
  WireBuilder builder;
  std::vector<flatbuffers::Offset<fbs::inbox::MessageMediaRequest>> records;
  for (auto& task : tasks) records.push_back(task->Request.Serialize(builder));
  auto message = inbox::CreateCreateMessageMediaRequest(builder, builder->CreateVector(records));
  const auto answer = co_await AskServer<inbox::CreateMessageMediaResponse>(std::move(builder), message);
  const auto* places = answer->responses();
  // Answers are matched to tasks by position alone, so a differing count would give files the
  // wrong places.
  if (!places || places->size() != tasks.size()) throw Error("Failed to create images media");
  for (size_t i = 0; i < tasks.size(); ++i) tasks[i]->SetPlace(*places->Get(unsigned(i)));
}

Task<> SendFilesAsync(Ref<PendingMediaUploadTask> task) {
  if (task->ShouldUploadThumbnail()) {
    co_await HttpManager::SendFileAsync(task->ThumbnailUploadUrl, task->Request.ThumbnailPath);
    task->ThumbnailUploaded = true;
  }
  // The film's file goes last, so once this mark is set nothing of the task is left to send.
  if (task->MediaUploaded) co_return;
  co_await HttpManager::SendFileAsync(task->UploadUrl, task->Request.MediaPath,
                                      [task](float progress) { task->Progress = progress * 100; });
  task->MediaUploaded = true;
}

Task<> UploadAsync(Ref<PendingMediaUploadTask> task) {
  try {
    co_await SendFilesAsync(task);
  } catch (const HttpException&) {
    // An empty id makes UploadAllAsync register this task again. Other exceptions leave the id,
    // and the same place is used next time.
    task->MediaId.clear();  // the place may not be there for ever: the next time it gets another
    throw;
  }
}

// What has arrived already is not sent again.
Task<MessageParts> UploadAllAsync(Ref<PendingMediaUpload> upload) {
  std::vector<Ref<PendingMediaUploadTask>> unplaced;
  std::ranges::copy_if(upload->Tasks, std::back_inserter(unplaced), [](auto& task) { return task->MediaId.empty(); });
  if (!unplaced.empty()) co_await AskAgain([unplaced] { return RegisterAsync(unplaced); }, INFINITY);
  MessageParts parts{.Type = MessageType::Media};
  std::vector<Task<>> uploads;  // all at once
  for (auto& task : upload->Tasks) {
    uploads.push_back(UploadAsync(task));
    parts.MediaIds.push_back(task->MediaId);
  }
  // Every upload is awaited even after a failure, and the last error is the one thrown. If the
  // second of three files fails with an HttpException, the next run registers and sends just that
  // one.
  std::exception_ptr error;  // the others go on: the next time fewer are left
  for (auto& each : uploads) {
    try {
      co_await std::move(each);
    } catch (...) {
      error = std::current_exception();
    }
  }
  if (error) std::rethrow_exception(error);
  co_return parts;
}

}  // namespace

InboxMediaAvailability InboxMediaManager::CurrentAvailability() const {
  using enum InboxMediaAvailability;
  const auto* account = Module::TryGet<ILocalUser>();
  if (!account || !account->IsAdult()) return UnavailableIsMinor;
  const auto* premium = Module::TryGet<IPremiumManager>();
  // The premium manager counts only once its state is known. Until then the user's own record
  // decides, and with no local user the answer is no.
  const bool isPremium =
      premium && premium->IsKnown() ? premium->IsSubscriptionActiveOrPending() : User::Local() && User::Local()->IsSubscriber;
  return isPremium ? Available : UnavailableIsNotPremium;
}

Task<MessageParts> InboxMediaManager::RegisterGifAsync(Gif gif) {
  // The task is shared with the function, so the id that SetPlace writes can be read here
  // afterwards. No file follows, because the request already carries the GIF's address.
  const auto place = std::make_shared<PendingMediaUploadTask>(MessageMediaRequest(gif));
  co_await AskAgain([place] { return RegisterAsync({place}); });
  co_return MessageParts{.Type = MessageType::Media, .MediaIds = {place->MediaId}};
}

void InboxMediaManager::Send(const Ref<Conversation>& conversation, std::vector<SelectedMedia> media) {
  if (media.empty()) return;
  auto upload = std::make_shared<PendingMediaUpload>(conversation->Id);
  for (auto& each : media) {
    MessageMediaRequest request(each, Module::Get<IFileManager>().GetFileSize(each.Path));
    upload->Tasks.push_back(std::make_shared<PendingMediaUploadTask>(std::move(request)));
  }
  auto message = std::make_shared<Message>(*upload);
  Module::Get<Outbox>().Send(conversation, message, [upload] { return UploadAllAsync(upload); });
}

}  // namespace Vaziza::Inbox
