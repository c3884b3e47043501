/*
 * Builds the small web site that the client opens in a browser. Admit hands out a token that
 * stands for a user and a page for ten minutes, and Write turns an address and its query into
 * HTML. A live token decides both who is visiting and which page they get; without one the address
 * does. Fixed pages come from a table, while the history, the question of age and purchases need a
 * visitor. Opening a purchase page is what buys, through Pay.
 */
#include "loopback/server/WebPages.h"

#include <random>

#include "base/Json.h"
#include "core/Dates.h"
#include "core/ObjectId.h"

namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;

namespace {

constexpr auto AgePage = "/verify-age";
constexpr std::string_view Till = "/buy/";

struct Page {
  std::string title;
  std::vector<std::string> lines;
  std::vector<std::pair<std::string, std::string>> answers{};  // what is sent, and what stands there
};

const Page Download{"Vaziza", {"New versions come from whoever started this town."}};

// Keyed by what follows the host's slash; "?support=true" is a key that Write makes up itself. The
// transparent std::less<> allows a search by string_view.
const std::map<std::string, Page, std::less<>> Pages{
    {"", Download},
    {"download", Download},
    {"create",
     {"Vaziza", {"You can make rooms of your own in the app: on your profile, under Creations."}}},
    {"help/gold-bars",
     {"Vaziza",
      {"Gold bars are gold that you can trade like any other item.",
       "Keep them in your items, and turn them into gold when you need it."}}},
    {"community-guidelines",
     {"Community guidelines",
      {"Be kind: behind everybody you meet there is somebody.",
       "No insults, no threats, and nothing that isn’t for children.",
       "Tell nobody your password, and ask nobody for theirs.",
       "You can report and block anybody who doesn’t keep to this."}}},
    {"support",
     {"FAQ",
      {"Gold comes with daily rewards and quests, and for things that you sell.",
       "Your name, email and password can be changed in the settings.",
       "Nobody whom you have blocked can write to you."}}},
    {"?support=true",
     {"Support center", {"This town runs on your own device: whoever started it is its support."}}},
    {"premium-faq", {"Vaziza+", {"Members get gold every month.", "Whatever a price says: nobody is charged here."}}},
    {"terms", {"Terms", {"This town runs on your own device. There is nobody here to make terms with."}}},
    {"privacy", {"Privacy policy", {"What you do in this town stays on your device."}}}};

int64_t GoldIn(const std::vector<Goods>& goods) {
  int64_t gold = 0;
  for (auto& each : goods) gold += each.type == Goods::Type::Gold ? each.amount : 0;
  return gold;
}

// How their gold came and went, the newest first
Page WriteHistory(Server& server, const Account& visitor, const Account& reader) {
  Page page{"Transaction history", {}};
  for (auto& entry : std::views::reverse(visitor.entries)) {
    // An entry counts by its net gold: 100 got and 30 paid is one line of +70. Entries that leave
    // the gold as it was are skipped.
    const auto gold = GoldIn(entry.deal.gets) - GoldIn(entry.deal.pays);
    if (gold == 0) continue;
    const auto date = ToDateString(LocalDate(std::chrono::sys_seconds(std::chrono::seconds(entry.at))));
    // The amount goes without its sign to be put into the reader's language; the line below adds
    // the sign.
    const auto amount = server.InLanguageOf(reader, fmt::format("{} gold", std::abs(gold)));
    page.lines.push_back(fmt::format("{} · {}{}", date, gold > 0 ? "+" : "−", amount));
  }
  if (page.lines.empty()) page.lines = {"Nothing here yet"};
  return page;
}

Page AskAge(Server& server, const Account& visitor, const std::string& answer) {
  // No answer yet means that the page asks. After that, anything but "adult" is settled as not
  // being of age.
  if (answer.empty()) return {"How old are you?", {}, {{"adult", "I’m 18 or older"}, {"minor", "I’m under 18"}}};
  SettleAge(server, visitor, answer == "adult");
  return {"How old are you?", {"Thank you! You can close this page."}};
}

}  // namespace

WebPages::WebPages(Server& server) : _server(server) {
  server.Answer([this](Call& call, const user::CreateWebLoginTokenRequest& request) {
    const auto token = Admit(*call.account, flatbuffers::GetString(request.redirect_url()));
    return user::CreateCreateWebLoginTokenResponse(call.out, call.Text(token));
  });
  server.Answer([this](Call& call, const user::GenerateVerifyAgeUrlRequest&) {
    call.lasts = false;
    const auto address = "/web/www.vaziza.example/verify-age?token=" + Admit(*call.account, AgePage);
    return user::CreateGenerateVerifyAgeUrlResponse(call.out, call.Text(_server.Address(address)));
  });
}

// Whoever has the token is that user there: nobody may guess it, or find it in an old history.
std::string WebPages::Admit(const Account& visitor, std::string page) {
  std::random_device random;
  // Four numbers padded to eight digits each, so a token always has 32.
  auto token = fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
  _visits[token] = {visitor.id, std::move(page), Clock::Current().UtcNow() + std::chrono::minutes(10)};
  return token;
}

// Whoever opens the page of something has paid for it, once.
void WebPages::Pay(Visit& visit) {
  auto* buyer = _server.FindAccount(&Account::id, visit.userId);
  // Marks the visit as paid before the purchase is made, so loading the page again doesn't buy
  // again. If the buyer is gone, the mark stays as it was.
  if (!buyer || std::exchange(visit.hasPaid, true)) return;
  // The page must start with Till, which Write has checked: "/buy/plus" gives the product "plus".
  const auto receipt = WriteJson({{"store", "web"}, {"product", visit.page.substr(Till.size())},
                                  {"transaction", ObjectId::GenerateNewId().ToString()}});
  _server.Do(*buyer, [&](Call& call) { return shop::CreateBuyIAPRequest(call.out, call.Text(receipt)); });
}

std::string WebPages::Write(std::string_view address, std::map<std::string, std::string> query) {
  // Visits that have run out go first, so whatever is found below is still valid.
  std::erase_if(_visits, [now = Clock::Current().UtcNow()](auto& each) { return each.second.end <= now; });
  auto visit = _visits.find(query["token"]);
  // The address that one copies says what to pay for, not who does: whoever was sent there last, and hasn't yet.
  if (const auto till = address.find(Till); visit == _visits.end() && till != address.npos) {
    // Tuples compare from the left: the right page counts most, then not having paid, then the
    // latest end. Each visit lasts equally long from Admit, so the latest end is whoever was sent
    // there last.
    const auto rank = [&](const Visit& to) { return std::tuple(to.page == address.substr(till), !to.hasPaid, to.end); };
    visit = std::ranges::max_element(_visits, {}, [&](auto& each) { return rank(each.second); });
    // If even the best has another page, nobody was sent to this one. A match that has paid
    // already stays, and is thanked again without buying.
    if (visit != _visits.end() && visit->second.page != address.substr(till)) visit = _visits.end();
  }
  // The account may be gone although its visit isn't; the address then counts as if there were no
  // token.
  const auto* visitor = visit == _visits.end() ? nullptr : _server.FindAccount(&Account::id, visit->second.userId);
  const auto way = visitor ? std::string_view(visit->second.page) : address;
  // Both forms work: "host/support" gives "support", and a page such as "/verify-age", whose slash
  // comes first, gives "verify-age".
  const auto hostEnd = way.find('/');
  auto path = hostEnd == std::string_view::npos ? "" : way.substr(hostEnd + 1);
  if (address.starts_with("create.")) path = "create";
  else if (path.empty() && query.contains("support")) path = "?support=true";

  // Only carries a language to the functions that translate. A locale in the query wins over the
  // visitor's own language.
  Account reader;
  reader.language = visitor && !query.contains("locale") ? visitor->language : query["locale"];
  // Stays if nothing below matches, also when a page that needs a visitor is opened without one.
  Page page{"Vaziza", {"This town has no such page."}};
  if (const auto found = Pages.find(path); found != Pages.end()) page = found->second;
  else if (visitor && path == "account/transaction-history") page = WriteHistory(_server, *visitor, reader);
  else if (visitor && way == AgePage) page = AskAge(_server, *visitor, query["answer"]);
  else if (visitor && way.starts_with(Till)) {
    Pay(visit->second);
    page.lines = {"Thank you! What you bought will be with you in a moment."};
  }

  std::string text;
  for (auto& line : page.lines) text += fmt::format("<p>{}</p>\n", _server.InLanguageOf(reader, line));
  // Only AskAge fills in answers, and it needs a visitor, so visit points to a real entry here.
  // The links repeat the token, since the next request has to bring it along.
  for (auto& [answer, line] : page.answers) {
    text += fmt::format("<p><a href=\"?token={}&amp;answer={}\">{}</a></p>\n", visit->first, answer,
                        _server.InLanguageOf(reader, line));
  }
  // fmt reads doubled braces as plain ones, so the style's braces have to stay doubled.
  return fmt::format(R"(<!doctype html>
<html dir="{}">
<meta name="viewport" content="width=device-width">
<title>Vaziza</title>
<style>
  :root {{ color-scheme: light dark; font: 16px/1.5 sans-serif }}
  body {{ max-width: 440px; margin: 64px auto; padding: 0 16px }}
</style>
<h1>{}</h1>
{})",
                     reader.language.starts_with("ar") ? "rtl" : "ltr", _server.InLanguageOf(reader, page.title), text);
}

}  // namespace Vaziza::Loopback
