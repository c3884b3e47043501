#include "social/inbox/InboxMediaManager.h"

#include "content/IFileManager.h"
#include "core/Async.h"
#include "items/AskServer.h"
#include "net/HttpManager.h"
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

Task<> UploadAsync(Ref<PendingMediaUploadTask> task) {
  if (task->ShouldUploadThumbnail()) {
    co_await HttpManager::SendFileAsync(task->ThumbnailUploadUrl, task->Request.ThumbnailPath);
    task->ThumbnailUploaded = true;
  }
  if (task->MediaUploaded) co_return;
  co_await HttpManager::SendFileAsync(task->UploadUrl, task->Request.MediaPath,
                                      [task](float progress) { task->Progress = progress * 100; });
  task->MediaUploaded = true;
}

// What has arrived already is not sent again.
Task<MessageParts> UploadAllAsync(Ref<PendingMediaUpload> upload) {
  MessageParts parts{.Type = MessageType::Media};
  std::vector<Task<>> uploads;  // all at once
  for (auto& task : upload->Tasks) {
    uploads.push_back(UploadAsync(task));
    parts.MediaIds.push_back(task->Media.Id);
  }
  for (auto& each : uploads) co_await std::move(each);
  co_return parts;
}

}  // namespace

InboxMediaAvailability InboxMediaManager::CurrentAvailability() const {
  using enum InboxMediaAvailability;
  const auto* account = Module::TryGet<ILocalUser>();
  if (!account || !account->IsAdult()) return UnavailableIsMinor;
  const auto* premium = Module::TryGet<IPremiumManager>();
  const bool isPremium =
      premium ? premium->IsSubscriptionActiveOrPending() : User::Local() && User::Local()->IsSubscriber;
  return isPremium ? Available : UnavailableIsNotPremium;
}

Task<InboxMediaManager::Tasks> InboxMediaManager::RegisterAsync(Requests requests) {
  WireBuilder builder;
  std::vector<flatbuffers::Offset<fbs::inbox::MessageMediaRequest>> records;
  for (auto& request : requests) records.push_back(request.Serialize(builder));
  auto message = inbox::CreateCreateMessageMediaRequest(builder, builder->CreateVector(records));
  const auto answer = co_await AskServer<inbox::CreateMessageMediaResponse>(std::move(builder), message);
  const auto* places = answer->responses();
  if (!places || places->size() != requests.size()) throw Error("Failed to create images media");
  Tasks tasks;
  for (size_t i = 0; i < requests.size(); ++i) {
    tasks.push_back(std::make_shared<PendingMediaUploadTask>(std::move(requests[i]), *places->Get(unsigned(i))));
  }
  co_return tasks;
}

Task<Ref<Message>> InboxMediaManager::SendGifAsync(std::string conversationId, Gif gif) {
  const auto places = co_await RegisterAsync({MessageMediaRequest(gif)});
  co_return co_await _inbox->SendMessageAsync(conversationId, "",
                                              {.Type = MessageType::Media, .MediaIds = {places.front()->Media.Id}});
}

Task<> InboxMediaManager::SendAsync(Ref<Conversation> conversation, std::vector<SelectedMedia> media) {
  if (media.empty()) co_return;
  Requests requests;
  for (auto& each : media) requests.emplace_back(each, Module::Get<IFileManager>().GetFileSize(each.Path));
  auto upload = std::make_shared<PendingMediaUpload>(conversation->Id);
  upload->Tasks = co_await RegisterAsync(std::move(requests));
  auto message = std::make_shared<Message>(*upload);
  Outbox::Instance()->Send(conversation, message, [upload] { return UploadAllAsync(upload); });
}

}  // namespace Vaziza::Inbox
