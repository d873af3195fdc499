/*
 * Downloads the ad network's offers page by page, merges them into one list and tells listeners
 * when the list is ready. The game-ready signal starts RequestOffers(1); the answer passes through
 * OnResponse, OnPage and ReadOffers, and OnPage then either asks for the next page or sorts the
 * list and fires the received signal. m_request is both the handle for cancelling and the loading
 * flag, so it has to be cleared before the next page is requested. A successful purchase hides the
 * offers without touching the list.
 */
#include "ads/NativeOffers.h"

#include "ads/AdController.h"
#include "common/network/Http.h"
#include "common/network/Url.h"
#include "common/utils/Assert.h"
#include "common/utils/Config.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Md5.h"
#include "common/utils/StringUtils.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "network/CredentialsManager.h"
#include "network/GameApi.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"
#include "utils/TimeFormat.h"

#include <algorithm>
#include <rapidjson/document.h>

using namespace JsonHelper;

namespace
{
constexpr const char* c_category = "NativeOffers";
// Upper end of the automatic paging: an answer for page 9999 may still lead to page 10000, but
// page 10000 has no successor.
constexpr int64_t c_lastPage = 10'000;

/// The development server has the offers too.
std::string GetBaseUrl()
{
    const std::string api = GetEndpoint();
    const std::string apiHost = api.substr(0, api.find('/', api.find("//") + 2));
    // The query has begun here already, which is why GetRequestUrl can put "&" before each
    // parameter it adds.
    return config::Text("ads.offersHost", apiHost) + "/delivery/mobilePanel.php?nativeAd=1&format=json";
}

std::string GetRequestUrl(int64_t page)
{
    DeviceInfoManager& device = DeviceInfoManager::Instance();
    const auto& info = device.GetSystemInfo();
    const std::string userId = CredentialsManager::Instance()->GetUserId();
    const std::string moment = utils::timeFormat::formatDateYMDHMS(gc()->GetGameInfo().GetRegistrationTime());
    // Keeps the part before the space, the day without the time. The same text goes into the date
    // parameter and into its signature, so the two must not be formatted separately.
    const std::string date = moment.substr(0, moment.find(' '));
    const std::pair<const char*, std::string> parameters[] = {
        {"applicationKey", ads::GetAppKey()},
        {"applicationUserCreationDate", date},
        {"applicationUserCreationDateSignature", utils::md5::GetMd5(userId + date + ads::GetApiKey())},
        {"applicationUserId", userId},
        {"deviceIds[AID]", utils::FindOrDefault(info, "androidAdvertisingId")},
        {"deviceModel", utils::FindOrDefault(info, "device")},
        {"deviceOSVersion", utils::FindOrDefault(info, "os.version")},
        {"deviceOs", "android"},
        {"isLimitAdTrackingEnabled", device.IsAdTrackingLimited() ? "true" : "false"},
        {"page", std::to_string(page)},
        {"pageSize", "100"},
    };
    std::string url = GetBaseUrl();
    for (const auto& [key, value] : parameters)
    {
        // A parameter without a value is left out altogether, for instance when the device info
        // has no advertising id. Values are encoded, while keys go out as written, brackets
        // included.
        if (!value.empty())
            url += std::string("&") + key + "=" + UrlEncode(value);
    }
    return url;
}

/// For the log.
std::string WithoutKeys(std::string url)
{
    for (const char* secret : {"&applicationKey=", "&applicationUserCreationDateSignature="})
    {
        // The search for the end starts one past the parameter's own "&".
        // "x?a=1&applicationKey=K&page=2" becomes "x?a=1&page=2". If the parameter is the last
        // one, find gives npos and erase removes everything up to the end.
        if (const size_t start = url.find(secret); start != std::string::npos)
            url.erase(start, url.find('&', start + 1) - start);
    }
    return url;
}

void ReadOffer(Offer& offer, const JsonValue& value)
{
    ReadString(value, "title", offer.title);
    ReadInt(value, "rewards", offer.rewards);
    ReadString(value, "description", offer.description);
    // Needs the rewards read above: with 50 of them, "Get {rewardsCount} coins" becomes "Get 50
    // coins".
    offer.description = utils::string::replace(offer.description, "{rewardsCount}", std::to_string(offer.rewards));
    const JsonValue& creatives = GetValue(value, "creatives");
    ReadString(creatives, "clickurl", offer.clickUrl);
    ReadString(GetValue(GetValue(creatives, "Assets"), "Icon"), "url", offer.iconUrl);
}
} // namespace

// Both callbacks hold a bare this. The connections are the last members of the class and so are
// destroyed first, before the list and the signals that the callbacks use.
NativeOffers::NativeOffers()
    : m_gameReadyConnection(EventBus::Instance()->m_gameReady.Connect([this] { RequestOffers(1); })),
      m_lotBoughtConnection(Store().GetLotBoughtSignal().Connect(
          [this](const std::string&, bool success, const auto&) { OnLotBought(success); }))
{
}

NativeOffers::~NativeOffers()
{
    // The response callback holds a bare this as well, so a request still on its way must not
    // outlive the object.
    CancelRequest();
}

void NativeOffers::RequestOffers(int64_t page)
{
    // The first request, whoever makes it, uses up the game-ready subscription, so a later signal
    // doesn't start the download again.
    m_gameReadyConnection.Disconnect();
    if (!QX_ASSERT(!IsOffersLoading(), "requesting already"))
        CancelRequest();
    // The page is marked before its outcome is known. One whose request failed counts as requested
    // too, and asking for it again ends here.
    if (!m_requestedPages.insert(page).second)
        return LoggerDoLog(ILogger::Debug, c_category, "This page (%d) is already requested.", int(page));

    // Stored before it is sent, so that IsOffersLoading is true and CancelRequest has something to
    // cancel from the start.
    m_request = std::make_shared<HttpRequest>(GetRequestUrl(page).c_str());
    m_request->m_isForeign = true;
    // Goes to the log in place of the real address, which carries the key and the signature.
    m_request->m_loggedUrl = WithoutKeys(m_request->m_url);
    LoggerDoLog(ILogger::Info, c_category, "requesting offers page %d, url \"%s\"", int(page),
                m_request->m_loggedUrl.c_str());
    Http::sharedInstance()->MakeRequest(
        m_request, [this](bool ok, HttpResponse& response, auto request) { OnResponse(ok, response, *request); });
}

void NativeOffers::CancelRequest()
{
    // The exchange empties the member before the cancelling starts, so the loading flag is down by
    // then. With no request this does nothing.
    if (m_request)
        Http::sharedInstance()->CancelRequest(std::exchange(m_request, nullptr));
}

void NativeOffers::OnResponse(bool ok, const HttpResponse& response, const HttpRequest& request)
{
    LoggerDoLog(ILogger::Info, c_category, "got response");
    // Comes before the checks: each early return below has to leave the loading flag down, and
    // OnPage may call RequestOffers, which asserts that nothing is loading. The failures are
    // logged without firing the received signal.
    m_request = nullptr;
    if (!ok)
        return LoggerDoLog(ILogger::Error, c_category, "Http error for \"%s\", retry count is %i",
                           request.GetLoggedUrl().c_str(), request.m_retryCount);
    if (const auto error = response.GetHeaders().find("X-Error"); error != response.GetHeaders().end())
        return LoggerDoLog(ILogger::Error, c_category, "error: %s", error->second.c_str());

    const std::string body(response.GetData().begin(), response.GetData().end());
    if (response.m_code != 200)
        return LoggerDoLog(ILogger::Error, c_category, "error %d, %s", response.m_code, body.c_str());
    if (body.empty())
        return LoggerDoLog(ILogger::Error, c_category, "no data");
    const JsonDocument answer = FromString(body);
    if (!IsObject(answer))
        return LoggerDoLog(ILogger::Error, c_category, "failed to parse json \"%s\"", body.c_str());
    // An error can also come with status 200, as a non-zero code inside the JSON.
    if (const int code = ReadInt<int>(GetValue(answer, "errorCode")))
    {
        std::string message;
        ReadString(answer, "errorMessage", message);
        return LoggerDoLog(ILogger::Error, c_category, "error %d \"%s\"", code, message.c_str());
    }
    OnPage(GetObject(answer, "response"));
}

void NativeOffers::OnPage(const JsonValue& page)
{
    const size_t known = m_offers.size();
    ReadOffers(page);
    // Goes on only if this page brought something new and the total isn't reached. With a total of
    // 250 and pages of 100, the list grows to 100, 200 and 250, and the third page ends it. A page
    // of nothing but known offers ends it too, which prevents endless requests.
    if (m_offers.size() != known && m_offers.size() < uint64_t(ReadInt<int64_t>(GetValue(page, "total"))))
    {
        const auto number = ReadInt<int64_t>(GetValue(page, "page"));
        // The number comes from the server, so it is checked before one is added to it.
        if (number >= 0 && number < c_lastPage)
            return RequestOffers(number + 1);
        LoggerDoLog(ILogger::Error, c_category, "no page can follow page %lld", static_cast<long long>(number));
    }
    // Offers with equal rewards keep the order in which they arrived. Sorting waits for the last
    // page and precedes the signal, so listeners find the final order.
    std::ranges::stable_sort(m_offers, std::greater(), &Offer::rewards);
    m_offerReceivedSignal.Call();
}

void NativeOffers::ReadOffers(const JsonValue& page)
{
    DoForVal(page, "generalInformation", [this](const JsonValue& information) {
        ReadString(information, "statusPageUrl", m_supportUrl);
        LoggerDoLog(ILogger::Info, c_category, "support url \"%s\"", m_supportUrl.c_str());
        ReadString(information, "virtual_currency", m_currency);
    });
    EnumerateArr(page, "offers", [this](uint64_t, const JsonValue& value) {
        int64_t id = 0;
        if (!ReadInt(value, "offerId", id))
            return;
        // An offer that is already held is updated in place. A repeated id therefore doesn't
        // change the list's size, and OnPage relies on that to recognise a page without news.
        const auto held = std::ranges::find(m_offers, id, &Offer::offerId);
        Offer& offer = held != m_offers.end() ? *held : m_offers.emplace_back();
        offer.offerId = id;
        ReadOffer(offer, value);
    });
}

void NativeOffers::OnLotBought(bool success)
{
    if (!success)
        return;
    // One success is enough, as nothing here resets m_hidden. The flag is set before the signal,
    // so a listener that asks IsSpecialOfferVisible gets false.
    m_lotBoughtConnection.Disconnect();
    m_hidden = true;
    m_hideOfferSignal.Call();
}

bool NativeOffers::IsSpecialOfferVisible() const
{
    // Limited ad tracking hides the offers even though they are still downloaded.
    return !m_hidden && !m_offers.empty() && !DeviceInfoManager::Instance().IsAdTrackingLimited() &&
           Lib::Loc::Get<Lib::RulesLib>()->IsOfferCitizenEnabled() && Ad::Controller()->IsEnabled();
}

Offer NativeOffers::GetOffer(size_t index) const
{
    // Returns a copy, which stays valid when the list grows or is sorted later.
    return QX_ASSERT(index < m_offers.size(), "offer index out of range") ? m_offers[index] : Offer();
}

NativeOffers::OfferState NativeOffers::GetOfferState(size_t index) const
{
    // Loading is reported just for places past the end. With 100 offers held and page 2 on its
    // way, index 99 is Present and index 100 is Loading; once nothing is on its way, index 100 is
    // Missing.
    if (index < m_offers.size())
        return OfferState::Present;
    return IsOffersLoading() ? OfferState::Loading : OfferState::Missing;
}

GAME_MANAGER(NativeOffers);
