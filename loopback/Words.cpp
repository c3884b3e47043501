/*
 * Translates the server's own captions through a table built into the program. Call::Word looks
 * for the English text among the rows and for the account's language among the columns, and writes
 * the result into the response. Whatever is missing from either stays English, so a new caption
 * can be used before anybody has translated it.
 */
#include "loopback/Server.h"

// What the server calls things, in the languages of the client.
namespace Vaziza::Loopback {

namespace {

using namespace std::string_view_literals;

// The position here is the column in each row of Words: "de" is 1 and "pt-br" is 9, so "Games"
// becomes "Spiele" or "Jogos". Whoever adds or moves a language must do the same in every row.
// English has no column, as it is the key itself.
constexpr std::array Languages{"ar"sv, "de"sv, "es"sv, "fr"sv, "id"sv, "it"sv, "ja"sv,
                               "ko"sv, "pl"sv, "pt-br"sv, "ru"sv, "tr"sv, "zh"sv};

// A row with too many words does not compile, but one with too few does, and its last languages
// then get empty texts. Keys have to match what callers pass to the letter, capitals included. If
// a key stood here twice, the first row would count. The views point at literals, which last as
// long as the program.
const std::map<std::string_view, std::array<std::string_view, Languages.size()>> Words{
    {"All", {"الكل", "Alle", "Todas", "Tous", "Semua", "Tutte", "すべて", "전체", "Wszystkie", "Todas", "Все", "Tümü", "全部"}},
    {"All rooms", {"كل الغرف", "Alle Räume", "Todas las salas", "Tous les salons", "Semua ruangan", "Tutte le stanze",
                   "すべてのルーム", "모든 방", "Wszystkie pokoje", "Todas as salas", "Все комнаты", "Tüm odalar", "全部房间"}},
    {"Board games", {"ألعاب الطاولة", "Brettspiele", "Juegos de mesa", "Jeux de société", "Permainan papan",
                     "Giochi da tavolo", "ボードゲーム", "보드게임", "Planszówki", "Jogos de tabuleiro",
                     "Настольные игры", "Kutu oyunları", "桌游"}},
    {"Busy", {"مزدحمة", "Belebt", "Animadas", "Animés", "Ramai", "Animate", "にぎやか", "북적북적", "Gwarne", "Animadas",
              "Людные", "Kalabalık", "热闹"}},
    {"Flea market", {"سوق المستعمل", "Flohmarkt", "Mercadillo", "Brocante", "Pasar loak", "Mercatino", "フリーマーケット",
                     "벼룩시장", "Pchli targ", "Brechó", "Барахолка", "Bit pazarı", "跳蚤市场"}},
    {"Games", {"ألعاب", "Spiele", "Juegos", "Jeux", "Game", "Giochi", "ゲーム", "게임", "Gry", "Jogos", "Игры", "Oyunlar",
               "游戏"}},
    {"Gifts", {"الهدايا", "Geschenke", "Regalos", "Cadeaux", "Kado", "Regali", "ギフト", "선물", "Prezenty", "Presentes",
               "Подарки", "Hediyeler", "礼物"}},
    {"Hangout", {"لقاءات", "Treffpunkt", "Para charlar", "Entre amis", "Nongkrong", "Ritrovo", "たまり場", "모임",
                 "Spotkania", "Ponto de encontro", "Посиделки", "Buluşma", "闲聊"}},
    {"Hide and seek", {"الغميضة", "Verstecken", "Escondite", "Cache-cache", "Petak umpet", "Nascondino", "かくれんぼ",
                       "숨바꼭질", "Chowany", "Esconde-esconde", "Прятки", "Saklambaç", "捉迷藏"}},
    {"More places", {"أماكن أخرى", "Mehr Orte", "Más lugares", "Plus de lieux", "Tempat lain", "Altri posti", "ほかの場所",
                     "다른 장소", "Więcej miejsc", "Mais lugares", "Другие места", "Başka yerler", "更多地方"}},
    {"Music", {"موسيقى", "Musik", "Música", "Musique", "Musik", "Musica", "音楽", "음악", "Muzyka", "Música", "Музыка",
               "Müzik", "音乐"}},
    {"Quiet", {"هادئة", "Ruhig", "Tranquilas", "Calmes", "Sepi", "Tranquille", "静か", "조용한 곳", "Spokojne", "Tranquilas",
               "Тихие", "Sakin", "安静"}},
    {"Quiz night", {"ليلة الأسئلة", "Quizabend", "Noche de preguntas", "Soirée quiz", "Malam kuis", "Serata quiz",
                    "クイズナイト", "퀴즈의 밤", "Wieczór quizów", "Noite de quiz", "Вечер викторин", "Bilgi yarışması",
                    "问答之夜"}},
    {"Shows", {"عروض", "Shows", "Espectáculos", "Spectacles", "Pertunjukan", "Spettacoli", "ショー", "공연", "Pokazy", "Shows",
               "Шоу", "Gösteriler", "演出"}},
    {"Stories", {"حكايات", "Geschichten", "Historias", "Histoires", "Cerita", "Storie", "物語", "이야기", "Opowieści",
                 "Histórias", "Истории", "Hikâyeler", "故事"}},
    {"Study together", {"ندرس معًا", "Zusammen lernen", "Estudiar en compañía", "Étudier ensemble", "Belajar bareng",
                        "Studiare insieme", "いっしょに勉強", "함께 공부", "Wspólna nauka", "Estudar juntos",
                        "Учимся вместе", "Birlikte ders", "一起学习"}},
    {"Where you have been", {"أماكن زرتها", "Wo du schon warst", "Donde has estado", "Déjà visités", "Pernah dikunjungi",
                             "Già visitate", "行ったことのある場所", "다녀온 곳", "Odwiedzone miejsca", "Por onde você passou",
                             "Знакомые места", "Gittiğin yerler", "去过的地方"}},
    {"Worth a journey", {"تستحق الزيارة", "Eine Reise wert", "Merecen el viaje", "Ça vaut le voyage", "Layak dikunjungi",
                         "Vale il viaggio", "行ってみる価値あり", "가 볼 만한 곳", "Warto zajrzeć", "Vale a viagem",
                         "Стоит заглянуть", "Görmeye değer", "值得一去"}},
};

}  // namespace

flatbuffers::Offset<flatbuffers::String> Call::Word(std::string_view english) {
  const auto word = Words.find(english);
  // Without an account the search is for an empty name, which is not in the list. The code has to
  // match exactly: "pt" does not find "pt-br", and its captions stay English.
  const auto language = std::ranges::find(Languages, account ? std::string_view(account->language) : "");
  // Both searches must have succeeded before the next line uses them: the end of the map has no
  // row to read, and the end of the list would give column 13, one past the last.
  const bool isKnown = word != Words.end() && language != Languages.end();
  return Text(isKnown ? word->second[language - Languages.begin()] : english);
}

}  // namespace Vaziza::Loopback
