#include "server/calls/Calls.h"

#include <algorithm>

#include "server/Secrets.h"
#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/players/Prepared.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

Json GetTime(GuestTurn& turn)
{
    return ToJson(turn.now);
}

Json GetIndexer(GuestTurn& turn)
{
    return turn.game.indexer();
}

/// What a game tells of its device is kept; honest ones send 250 bytes.
bool IsTooMuch(const Json& args)
{
    constexpr size_t c_most = 4096;
    return ToText(args).size() > c_most;
}

Json Registration(GuestTurn& turn)
{
    if (IsTooMuch(turn.args))
        return Json(false);
    Player& player = AddPlayer(turn.game, turn.game.newcomers, turn.now);
    player.language = Text(turn.args, "locale");
    FromJson(turn.args, player.device);
    turn.game.keep(); // the game has its credentials from now on
    return Object({{"userId", player.id}, {"authKey", player.authKey}, {"password", player.password}});
}

/// An account of a sign-in service as the stand-in proves it: the token is the id, ":" and a signature of the id.
struct ExternalAccount
{
    std::string service;
    std::string id; // empty when the proof is wrong
};

ExternalAccount ReadAccount(const Game& game, const Json& authentication)
{
    ExternalAccount account;
    std::string token;
    for (const auto& [service, member] : {std::pair("google", "idToken"), std::pair("facebook", "token")})
        if (Has(authentication, service))
        {
            account.service = service;
            token = Text(Get(authentication, service), member);
        }
    const std::string id = Text(authentication, "externalUserId");
    if (!id.empty() && SameSecret(token, id + ":" + Proof(game.proofKey, id)))
        account.id = id;
    return account;
}

Player* FindByAccount(World& world, const ExternalAccount& account)
{
    if (account.id.empty())
        return nullptr;
    for (auto& [id, player] : world.players)
        if (const auto bound = player.externalIds.find(account.service);
            bound != player.externalIds.end() && bound->second == account.id)
            return &player;
    return nullptr;
}

/// The stored credentials travel crosswise: the player's id as "userId", the password as "externalUserId".
Player* FindByPassword(World& world, const Json& authentication)
{
    Player* player = world.Find(Text(Get(authentication, "password"), "userId"));
    return player && SameSecret(player->password, Text(authentication, "externalUserId")) ? player : nullptr;
}

Json CheckExternalAccount(GuestTurn& turn)
{
    const Json& authentication = Get(turn.args, "extAuth");
    const bool stored = Has(authentication, "password");
    const ExternalAccount account = stored ? ExternalAccount() : ReadAccount(turn.game, authentication);
    if (!stored && account.id.empty())
        return Object({{"errorCode", 1}});
    const Player* player =
        stored ? FindByPassword(turn.game.world, authentication) : FindByAccount(turn.game.world, account);
    if (!player)
        return Object({{"notFound", 1}});
    return Object({{"id", player->id},
                   {"villageCaption", player->caption},
                   {"level", LevelOf(turn.game.data, player->experience)},
                   {"townHallLevel", CastleLevel(*player)},
                   {"starmoney", Held(*player, Resource::c_premium)},
                   {"is_payer", static_cast<int>(player->payments > 0)}});
}

Json ExternalAuth(GuestTurn& turn)
{
    const Player* player = FindByAccount(turn.game.world, ReadAccount(turn.game, Get(turn.args, "extAuth")));
    if (!player)
        return Object({{"errorCode", "NOT_FOUND"}});
    return Object({{"id", player->id}, {"token", player->authKey}, {"password", player->password}});
}

/// Binds an external account to the player. It can't serve two.
Json SetAsyncDeviceInfo(Turn& turn)
{
    constexpr int c_cannotBeBound = 12;
    const ExternalAccount account = ReadAccount(turn.game, Get(turn.args, "extAuth"));
    const Player* owner = FindByAccount(turn.game.world, account);
    if (account.id.empty() || (owner && owner != &turn.player))
        return Object({{"errorCode", c_cannotBeBound}});
    turn.player.externalIds[account.service] = account.id;
    return Object();
}

Json Login(Turn& turn)
{
    if (IsTooMuch(turn.args))
        return Refused(turn);
    turn.player.lastLogin = turn.now;
    FromJson(turn.args, turn.player.device);
    turn.player.device.erase("password");
    return Json(true);
}

Json SetToken(Turn& turn)
{
    if (IsTooMuch(turn.args))
        return Refused(turn);
    turn.player.pushToken = Text(turn.args, "token");
    return Json(true);
}

/// Keeps a late detail of the device.
template <const char* const& Name>
Json SetDevice(Turn& turn)
{
    if (IsTooMuch(turn.args))
        return Refused(turn);
    turn.player.device[Name] = Text(turn.args, Name);
    return Json(true);
}

constexpr const char* c_facebookId = "facebookId";
constexpr const char* c_advertisingId = "androidAdvertisingId";

Json GetPushdCredentials(Turn& turn)
{
    turn.player.pushSecret = RandomText(32);
    return Object({{"websocket", Object({{"host", "wss://localhost"},
                                         {"port", turn.game.port},
                                         {"token", turn.player.pushSecret},
                                         {"networkIdent", "android"}})}});
}

Json SetLanguage(Turn& turn)
{
    if (IsTooMuch(turn.args))
        return Refused(turn);
    turn.player.language = Text(turn.args, "language");
    return Json(true);
}

Json PlayerRename(Turn& turn)
{
    const std::string name = Shortened(Text(turn.args, "name"), AsInt(turn.game.data.Rule("nameLimit"), 16));
    const Json& rule = turn.game.data.Rule("playerRename");
    const int item = static_cast<int>(Int(rule, "resourceId"));
    const bool byItem = Bool(turn.args, "free") && item > 0;
    const Amounts price = byItem ? Amounts{{item, 1}} : Amounts{{Resource::c_premium, Int(rule, "starmoneyCost")}};
    const bool allowed = !name.empty() && name.find_first_of("<&") == std::string::npos;
    if (!allowed || !Pay(turn.player, price))
        return Refused(turn);
    turn.player.caption = name;
    return Json(true);
}

Json SetTutor(Turn& turn)
{
    turn.player.tutorProgress = std::max(turn.player.tutorProgress, static_cast<int>(Int(turn.args, "progress")));
    return Json(true);
}

/// Offered once: who closes the window isn't asked at each start.
Json UserReviewIsAvailable(Turn& turn)
{
    constexpr int c_fromCastle = 4;
    const bool mayBeAsked = turn.player.reviews == 0 && CastleLevel(turn.player) >= c_fromCastle;
    return Json(mayBeAsked && turn.player.offers.emplace("review", Offer{turn.now, true}).second);
}

Json UserReviewText(Turn& turn)
{
    ++turn.player.reviews;
    return Json(true);
}

Json SupportFormAccessToken(Turn& turn)
{
    return Object({{"user", turn.player.id}, {"token", RandomText(16)}});
}

Json Nothing(Turn&)
{
    return {};
}

} // namespace

void AddAccountCalls(CallTable& table)
{
    table.guestCalls.insert({
        {"getTime", GetTime},
        {"getIndexer", GetIndexer},
        {"registration", Registration},
        {"checkExternalAccount", CheckExternalAccount},
        {"externalAuth", ExternalAuth},
    });
    table.calls.insert({
        {"login", Login},
        {"setAsyncDeviceInfo", SetAsyncDeviceInfo},
        {"setToken", SetToken},
        {"setFacebookId", SetDevice<c_facebookId>},
        {"setAndroidAdvertisingId", SetDevice<c_advertisingId>},
        {"getPushdCredentials", GetPushdCredentials},
        {"setLanguage", SetLanguage},
        {"playerRename", PlayerRename},
        {"setTutor", SetTutor},
        {"userReviewIsAvailable", UserReviewIsAvailable},
        {"userReviewCount", [](Turn& turn) { return ToJson(turn.player.reviews); }},
        {"userReviewText", UserReviewText},
        {"supportFormAccessToken", SupportFormAccessToken},
        {"ping", Nothing},
        {"clientStat", Nothing}, // every call is recorded as it comes
        {"logPush_logPush", Nothing},
        {"sessionBackgroundTime", Nothing},
    });
}

} // namespace server
