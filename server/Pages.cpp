#include "server/Pages.h"

#include <algorithm>
#include <span>

#include "server/Json.h"

namespace server
{

namespace
{

/// Empty when the address doesn't have it.
std::string Parameter(const std::string& query, const std::string& name)
{
    const size_t found = query.find("&" + name + "=");
    const size_t value = found + name.size() + 2;
    return found == std::string::npos ? "" : query.substr(value, query.find('&', value) - value);
}

struct AdOffer
{
    const char* title;
    int rewards;
    const char* description;
};

constexpr AdOffer c_offers[] = {
    {"Tell us what you like", 15, "An example: answer five short questions and get {rewardsCount} rubies."},
    {"Try Puzzle Harbour", 120,
     "An example: install the game and finish its tenth level to get {rewardsCount} rubies."},
    {"Watch a trailer", 5, "An example: watch it to the end and get {rewardsCount} rubies."},
};

constexpr AdOffer c_germanOffers[] = {
    {"Sag uns, was du magst", 15, "Ein Beispiel: Beantworte fünf kurze Fragen und erhalte {rewardsCount} Rubine."},
    {"Probiere Puzzle Harbour aus", 120,
     "Ein Beispiel: Installiere das Spiel und schaffe sein zehntes Level für {rewardsCount} Rubine."},
    {"Sieh dir einen Trailer an", 5, "Ein Beispiel: Sieh ihn dir bis zum Ende an und erhalte {rewardsCount} Rubine."},
};
static_assert(std::ranges::equal(c_offers, c_germanOffers, {}, &AdOffer::rewards, &AdOffer::rewards));

struct NamedPage
{
    std::string_view path; // or how it begins, with a slash at its end
    std::string_view title;
    std::string_view body;
};

constexpr NamedPage c_english[] = {
    {"/policy", "What the game keeps about you",
     "<p>Your village, its name, your letters and what you say in the chats stand in one file of this development "
     "server. Your device keeps your settings and the key to your village.</p>"
     "<p>Nothing of it leaves the computer that the server runs on. The videos, offers and purchases are played by "
     "stand-ins: no advertiser and no bank hears of you.</p>"
     "<p>Whoever deletes the folder <b>build/world</b> makes the server forget everybody.</p>"},
    {"/terms", "The rules",
     "<p>Play fair, and be kind in the chats. Whoever insults others or plays with a changed game is shut out for "
     "a while.</p>"},
    {"/iframe_social/mobile/feedback/form.php", "Help",
     "<p><b>My stores are full.</b> Upgrade them, or build with what lies in them.</p>"
     "<p><b>My builders are all at work.</b> Another hut brings another builder; rubies finish a job at once.</p>"
     "<p><b>My attacks fail.</b> Zoom out first and look for the side with the fewest towers. Soldiers that are set "
     "down together last longer than one after the other.</p>"
     "<p><b>I was robbed.</b> The mail shows the battle, and offers revenge.</p>"
     "<p><b>Something is broken.</b> Tell those who gave you the game, best with the file <b>build/game.log</b>.</p>"},
    {"/store", "Rate us",
     "<p>It is good to hear that you like the game! No store offers it yet: please tell those who gave it to you.</p>"},
    {"/offers/", "An offer",
     "<p>An advertiser's own page would open here, and he would pay the rubies. This server has no advertisers, so "
     "nobody pays them.</p>"},
    {"/chances/relicChest", "What a relic chest holds",
     "<p>Always the shards that it names. Nothing is left to chance.</p>"
     "<p>Once a relic needs no more shards, runes come for them, one for one.</p>"},
    {"/chances/giftBuilding", "What a present holds", "<p>Every present holds 10 rubies and 50 runes.</p>"},
    {"/chances/pearlShop", "What the pearl shop's chests hold",
     "<p>Stones of one hero, or tomes of one kind. All heroes of the rank that the chest names are equally likely who "
     "still need stones, and so are all kinds of tomes that it can hold. The builder's chest always holds an "
     "hourglass.</p>"},
    {"/chances/clanQuest", "What a clan quest's chest holds",
     "<p>Always the shards that it names. Nothing is left to chance.</p>"
     "<p>Once a relic needs no more shards, runes come for them, one for one.</p>"},
    {"/chances/pvpDaily", "What the quest of the day brings",
     "<p>The chest always holds what it names. With the third one you also get an item that finishes a job: all of "
     "these are equally likely.</p>"},
    {"/chances/battlePass", "What the season's chests hold",
     "<p>One thing of the kind that the chest names, such as an artefact or the stones of a hero. All things of that "
     "kind that you can still use are equally likely.</p>"
     "<p>Once you can use none of them, something else comes: 1 400 runes for an artefact, scrolls for stones, tomes "
     "for pieces of a puzzle.</p>"},
    {"/chances/heroPortal", "What the tavern's portals bring",
     "<p>The stones that the portal names. For each kind one hero or skill is drawn: all of that rank that still need "
     "stones are equally likely. Once none does, each ten of a kind that come in one opening become a scroll, at the "
     "black portal each five. Fewer stay stones.</p>"},
    {"/chances/crusadeIsland", "What an island's chest holds",
     "<p>Always what it names. Where that is a hero's stones, all heroes of that rank who still need some are equally "
     "likely. Once none does, the stones become scrolls.</p>"},
    {"/chances/citadelGates", "What lies behind the citadel's gates",
     "<p>Behind each gate lies one of nine gifts, all equally likely. Pieces of a puzzle come only until you have them "
     "all.</p>"
     "<p>The tenth gate of an event also brings an artefact: all that you lack are equally likely. Once you have every "
     "artefact, it brings 1 400 runes.</p>"},
    {"/chances/topEventDaily", "What the festival's gifts hold",
     "<p>One of the gifts that your tent has reached and you don't have yet, all equally likely. While you have "
     "ribbons, one chest in ten brings the best of them.</p>"},
    {"/chances/topEventTournament", "What the festival's tournament brings",
     "<p>Always the prizes of your place. Which decoration it is, is left to chance: all that you can still place so "
     "often are equally likely. For each one too many 50 pearls come.</p>"},
    {"/chances/roulette", "What the wheel of fortune brings",
     "<p>Of 100 spins 18 bring some rubies, 18 gold, 18 food, 12 soldiers, 10 catalyst, 9 spells, 8 a scroll, 5 many "
     "rubies, and 2 an artefact. One spin in 500 wins the jackpot.</p>"},
};

constexpr NamedPage c_german[] = {
    {"/policy", "Was das Spiel über dich weiß",
     "<p>Dein Dorf, sein Name, deine Briefe und was du in den Chats sagst, stehen in einer Datei dieses "
     "Entwicklungsservers. Dein Gerät behält deine Einstellungen und den Schlüssel zu deinem Dorf.</p>"
     "<p>Nichts davon verlässt den Computer, auf dem der Server läuft. Videos, Angebote und Käufe werden nur gespielt: "
     "Keine Werbefirma und keine Bank erfährt von dir.</p>"
     "<p>Wer den Ordner <b>build/world</b> löscht, lässt den Server alle vergessen.</p>"},
    {"/terms", "Die Regeln",
     "<p>Spiele fair, und sei freundlich in den Chats. Wer andere beleidigt oder mit einem veränderten Spiel spielt, "
     "wird eine Weile ausgeschlossen.</p>"},
    {"/iframe_social/mobile/feedback/form.php", "Hilfe",
     "<p><b>Meine Speicher sind voll.</b> Verbessere sie, oder baue mit dem, was darin liegt.</p>"
     "<p><b>Meine Baumeister sind alle beschäftigt.</b> Mit jeder Hütte kommt ein weiterer; Rubine beenden eine "
     "Arbeit "
     "sofort.</p>"
     "<p><b>Meine Angriffe misslingen.</b> Sieh dir das Dorf erst von weitem an, und suche die Seite mit den wenigsten "
     "Türmen. Soldaten, die gemeinsam landen, halten länger durch als einer nach dem anderen.</p>"
     "<p><b>Ich wurde beraubt.</b> Die Post zeigt den Kampf und bietet Rache an.</p>"
     "<p><b>Etwas ist kaputt.</b> Sag es denen, von denen du das Spiel hast, am besten mit der Datei "
     "<b>build/game.log</b>.</p>"},
    {"/store", "Bewerte uns",
     "<p>Schön, dass dir das Spiel gefällt! Noch bietet es kein Store an: Sag es bitte denen, von denen du es "
     "hast.</p>"},
    {"/offers/", "Ein Angebot",
     "<p>Hier ginge die Seite einer Werbefirma auf, und sie würde die Rubine zahlen. Dieser Server kennt keine "
     "Werbefirmen, also zahlt sie niemand.</p>"},
    {"/chances/relicChest", "Was eine Relikttruhe enthält",
     "<p>Immer die Splitter, die darauf stehen. Nichts bleibt dem Zufall überlassen.</p>"
     "<p>Braucht ein Relikt keine Splitter mehr, kommt für jeden eine Rune.</p>"},
    {"/chances/giftBuilding", "Was ein Geschenk enthält", "<p>Jedes Geschenk enthält 10 Rubine und 50 Runen.</p>"},
    {"/chances/pearlShop", "Was die Truhen des Perlenladens enthalten",
     "<p>Steine eines Helden oder Bücher einer Art. Alle Helden des genannten Rangs, die noch Steine brauchen, sind "
     "gleich wahrscheinlich, und ebenso alle Arten von Büchern, die darin sein können. Die Truhe des Baumeisters "
     "enthält immer eine Sanduhr.</p>"},
    {"/chances/clanQuest", "Was die Truhe einer Clanaufgabe enthält",
     "<p>Immer die Splitter, die darauf stehen. Nichts bleibt dem Zufall überlassen.</p>"
     "<p>Braucht ein Relikt keine Splitter mehr, kommt für jeden eine Rune.</p>"},
    {"/chances/pvpDaily", "Was die Aufgabe des Tages bringt",
     "<p>Die Truhe enthält immer, was darauf steht. Mit der dritten bekommst du auch einen Gegenstand, der eine Arbeit "
     "beendet: Alle davon sind gleich wahrscheinlich.</p>"},
    {"/chances/battlePass", "Was die Truhen der Saison enthalten",
     "<p>Etwas von der Art, die darauf steht, zum Beispiel ein Artefakt oder die Steine eines Helden. Alles von dieser "
     "Art, was du noch brauchen kannst, ist gleich wahrscheinlich.</p>"
     "<p>Wenn du nichts davon mehr brauchen kannst, kommt etwas anderes: 1 400 Runen für ein Artefakt, Schriftrollen "
     "für Steine, Bücher für Teile eines Puzzles.</p>"},
    {"/chances/heroPortal", "Was die Portale der Taverne bringen",
     "<p>Die Steine, die auf dem Portal stehen. Für jede Art wird ein Held oder eine Fertigkeit gezogen: Alle dieses "
     "Rangs, die noch Steine brauchen, sind gleich wahrscheinlich. Braucht keiner mehr welche, werden je zehn einer "
     "Art, die beim selben Öffnen kommen, zu einer Schriftrolle, beim schwarzen Portal je fünf. Weniger bleiben "
     "Steine.</p>"},
    {"/chances/crusadeIsland", "Was die Truhe einer Insel enthält",
     "<p>Immer, was darauf steht. Sind es Steine eines Helden, dann sind alle Helden dieses Rangs, die noch welche "
     "brauchen, gleich wahrscheinlich. Braucht keiner mehr welche, werden sie zu Schriftrollen.</p>"},
    {"/chances/citadelGates", "Was hinter den Toren der Zitadelle liegt",
     "<p>Hinter jedem Tor liegt eines von neun Geschenken, alle gleich wahrscheinlich. Puzzleteile kommen nur, bis du "
     "alle hast.</p>"
     "<p>Das zehnte Tor eines Ereignisses bringt auch ein Artefakt: Alle, die dir fehlen, sind gleich wahrscheinlich. "
     "Hast du jedes Artefakt, bringt es 1 400 Runen.</p>"},
    {"/chances/topEventDaily", "Was die Geschenke des Festes enthalten",
     "<p>Eines der Geschenke, die dein Zelt erreicht hat und die du noch nicht hast, alle gleich wahrscheinlich. "
     "Solange du Bänder hast, bringt eine von zehn Truhen das beste davon.</p>"},
    {"/chances/topEventTournament", "Was das Turnier des Festes bringt",
     "<p>Immer die Preise deines Platzes. Welcher Schmuck es ist, entscheidet der Zufall: Alles, was du noch so oft "
     "aufstellen kannst, ist gleich wahrscheinlich. Für jedes Stück zu viel kommen 50 Perlen.</p>"},
    {"/chances/roulette", "Was das Glücksrad bringt",
     "<p>Von 100 Drehungen bringen 18 ein paar Rubine, 18 Gold, 18 Nahrung, 12 Soldaten, 10 Katalysator, 9 "
     "Zaubersprüche, 8 eine Schriftrolle, 5 viele Rubine und 2 ein Artefakt. Eine von 500 Drehungen gewinnt den "
     "Jackpot.</p>"},
};
static_assert(std::ranges::equal(c_english, c_german, {}, &NamedPage::path, &NamedPage::path));

} // namespace

std::optional<HttpReply> TextPage(const std::string& path, const std::string& language)
{
    for (const NamedPage& text : language == "de" ? std::span<const NamedPage>(c_german) : c_english)
    {
        if (path != text.path && !(text.path.ends_with('/') && path.starts_with(text.path)))
            continue;
        const std::string title(text.title);
        HttpReply reply;
        reply.type = "text/html; charset=utf-8";
        reply.body = "<!DOCTYPE html><html><head><title>" + title + "</title></head><body><h1>" + title + "</h1>" +
                     std::string(text.body) + "</body></html>";
        return reply;
    }
    return std::nullopt;
}

HttpReply OffersPage(const std::string& query, World& world, int port)
{
    const Player* player = world.Find(Parameter(query, "applicationUserId"));
    const bool german = player && player->language == "de";
    const std::string host = "https://localhost:" + std::to_string(port);
    Json offers = Array();
    const int page = std::max(std::atoi(Parameter(query, "page").c_str()), 1);
    const int total = static_cast<int>(std::size(c_offers));
    for (int i = 1; i <= total && page == 1; ++i)
    {
        const AdOffer& offer = (german ? c_germanOffers : c_offers)[i - 1];
        const std::string number = std::to_string(i);
        Json icon = Object({{"Icon", Object({{"url", host + "/res/offers/offer" + number + ".png"}})}});
        Append(offers, Object({{"offerId", i},
                               {"title", offer.title},
                               {"rewards", offer.rewards},
                               {"description", offer.description},
                               {"creatives",
                                Object({{"clickurl", host + "/offers/" + number}, {"Assets", std::move(icon)}})}}));
    }
    Json information =
        Object({{"statusPageUrl", host + "/offers/status"}, {"virtual_currency", german ? "Rubine" : "rubies"}});
    Json response = Object({{"page", page},
                            {"total", total},
                            {"generalInformation", std::move(information)},
                            {"offers", std::move(offers)}});
    HttpReply reply;
    reply.body = ToText(Object({{"errorCode", 0}, {"errorMessage", ""}, {"response", std::move(response)}}));
    return reply;
}

} // namespace server
