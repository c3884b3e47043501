/*
 * Has the server translate a text: text and language go out as one request through the session,
 * and the coroutine resumes with the answer.
 */
#include "l10n/TranslationManager.h"

#include "net/ISession.h"

namespace Vaziza {

MODULE_CLASS(TranslationManager)

namespace feed = fbs::networking::socket::feed;

Task<std::string> TranslationManager::Translate(std::string text, std::string sourceLanguage) {
  WireBuilder builder;
  auto content = builder.Text(text), language = builder.Text(sourceLanguage);
  auto request = feed::CreateTranslateContentRequest(builder, content, language);
  auto& session = Module::Get<ISession>();
  auto answer = co_await session.Send<feed::TranslateContentResponse>(std::move(builder), request);
  // An answer may come without content, and the next line would then follow a null pointer.
  if (!answer->content()) throw Error("the server has no translation");
  co_return std::string(Trim(answer->content()->string_view()));
}

}  // namespace Vaziza
