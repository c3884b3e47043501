/*
 * Uploads take two steps: one request gets a pair of addresses for each file and its thumbnail,
 * then the files go out over HTTP in that order. Pictures that exist only in memory are first
 * encoded into temporary files, take the same path and are deleted at the end. Links belong to
 * files by position throughout, so no step may reorder or skip any.
 */
#include "content/IFileManager.h"
#include "content/ImageUtils.h"
#include "content/MediaMetadata.h"
#include "engine/device/FileReplacement.h"
#include "items/AskServer.h"
#include "l10n/strings/social/feed.h"
#include "net/AskAgain.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "social/feed/FeedManager.h"

// Files go straight to where the servers want them; requests only name them.
namespace Vaziza {

namespace feed = fbs::networking::socket::feed;

namespace {

constexpr int MediaSize = 960, ThumbnailSize = 212;  // the longer side, in pixels

// The parameters are values because a coroutine may still read them after its caller's own have
// gone.
Task<std::vector<UploadLink>> RequestLinks(std::vector<MediaContent> media, std::string context) {
  auto& files = Module::Get<IFileManager>();
  WireBuilder builder;
  std::vector<flatbuffers::Offset<feed::UploadLinkRequest>> requests;
  for (auto& each : media) {
    const auto type = builder.Text(each.MediaMimeType), purpose = builder.Text(context);
    requests.push_back(feed::CreateUploadLinkRequest(builder, uint32_t(files.GetFileSize(each.MediaPath)), type,
                                                     uint32_t(files.GetFileSize(each.ThumbnailPath)), purpose));
  }
  auto request = feed::CreateCreateUploadLinksRequest(builder, builder->CreateVector(requests));
  auto answer = co_await AskServer<feed::CreateUploadLinksResponse>(std::move(builder), request);
  auto links = ReadAll(answer->links(), UploadLink::Read);
  // With 3 files and 2 links nobody could tell which file lacks its place, so nothing is sent.
  if (links.size() != media.size()) {
    throw Error(fmt::format("{} files were to be sent, but there is a place for {}", media.size(), links.size()));
  }
  co_return links;
}

std::string WriteTemporaryFile(const std::vector<uint8_t>& bytes) {
  auto path = FFmpegUtils::GetTemporaryFilePath(FFmpegUtils::ImageType);
  auto file = Module::Get<IFileManager>().Create(path);
  file.Write({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  file.Commit();
  return path;
}

Task<MediaContent> Encode(std::vector<uint8_t> image) {
  // The thumbnail comes first because the second call moves the image away.
  const auto thumbnail = co_await ImageUtils::EncodeAsync(image, ImageEncoding::WebP, ThumbnailSize);
  const auto picture = co_await ImageUtils::EncodeAsync(std::move(image), ImageEncoding::WebP, MediaSize);
  co_return MediaContent{WriteTemporaryFile(picture), std::string(FFmpegUtils::ImageType.MimeType),
                         WriteTemporaryFile(thumbnail)};
}

}  // namespace

void MediaContent::Delete() const {
  auto& files = Module::Get<IFileManager>();
  files.Delete(MediaPath);
  files.Delete(ThumbnailPath);
}

// Nobody would tell the user of the errors that downloads have, too.
static Task<> SendFile(std::string address, std::string path, std::function<void(float)> progress = nullptr) {
  try {
    // HTTP and connection errors get a text for the user; other exceptions pass through as they
    // are.
    co_await HttpManager::SendFileAsync(std::move(address), std::move(path), std::move(progress));
  } catch (const HttpException&) {
    throw ServerErrorException("", Strings::unknown_error);
  } catch (const ConnectionErrorException&) {
    throw ServerErrorException("", Strings::no_internet_error);
  }
}

Task<std::vector<UploadLink>> FeedManager::UploadMediaAsync(std::vector<MediaContent> media, Text context,
                                                            std::function<void(float)> progress) {
  if (media.empty()) co_return std::vector<UploadLink>();
  // Whoever has written a post would only try again.
  auto links = co_await AskAgain([=] { return RequestLinks(media, context); }, INFINITY);
  for (size_t i = 0; i < links.size(); ++i) {
    auto tell = [&](float part) {
      // With 2 files, half of the second gives (1 + 0.5) / 2 = 0.75. Thumbnails report nothing, so
      // the last one may still be on its way at 1.
      if (progress) progress((static_cast<float>(i) + part) / static_cast<float>(links.size()));
    };
    co_await SendFile(links[i].Url, media[i].MediaPath, tell);
    co_await SendFile(links[i].ThumbnailUrl, media[i].ThumbnailPath);
  }
  co_return links;
}

Task<std::vector<UploadLink>> FeedManager::UploadImageAsync(std::vector<std::vector<uint8_t>> images, Text context) {
  std::vector<Task<MediaContent>> encoding;
  for (auto& image : images) encoding.push_back(Encode(std::move(image)));
  std::vector<MediaContent> media;
  // Declared after media, so that it goes first and still finds the paths, after a failed upload
  // too.
  Connection atEnd([&] {
    for (auto& each : media) each.Delete();
  });
  // Awaited in the order of the images, whichever is ready first.
  for (auto& task : encoding) media.push_back(co_await std::move(task));
  // A copy of media goes along, since atEnd needs the paths afterwards.
  co_return co_await UploadMediaAsync(media, std::move(context));
}

}  // namespace Vaziza
