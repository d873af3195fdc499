#include "server/Pages.h"

#include "server/Json.h"

namespace server
{

namespace
{

int PageOf(const std::string& query)
{
    const size_t page = query.find("&page=");
    return page == std::string::npos ? 1 : std::atoi(query.c_str() + page + 6);
}

constexpr struct
{
    const char* title;
    int rewards;
    const char* description;
} c_offers[] = {
    {"Tell us what you like", 15, "Answer five short questions and get {rewardsCount} rubies."},
    {"Try Puzzle Harbour", 120, "Install the game and finish its tenth level to get {rewardsCount} rubies."},
    {"Watch a trailer", 5, "Watch it to the end and get {rewardsCount} rubies."},
};

} // namespace

HttpReply OffersPage(const std::string& query, int port)
{
    const std::string host = "https://localhost:" + std::to_string(port);
    Json offers = Array();
    const int page = PageOf(query);
    const int total = static_cast<int>(std::size(c_offers));
    for (int i = 1; i <= total && page == 1; ++i)
    {
        const auto& offer = c_offers[i - 1];
        const std::string number = std::to_string(i);
        Json icon = Object({{"Icon", Object({{"url", host + "/res/offers/offer" + number + ".png"}})}});
        Append(offers, Object({{"offerId", i},
                               {"title", offer.title},
                               {"rewards", offer.rewards},
                               {"description", offer.description},
                               {"creatives",
                                Object({{"clickurl", host + "/offers/" + number}, {"Assets", std::move(icon)}})}}));
    }
    Json information = Object({{"statusPageUrl", host + "/offers/status"}, {"virtual_currency", "rubies"}});
    Json response = Object({{"page", page},
                            {"total", total},
                            {"generalInformation", std::move(information)},
                            {"offers", std::move(offers)}});
    HttpReply reply;
    reply.body = ToText(Object({{"errorCode", 0}, {"errorMessage", ""}, {"response", std::move(response)}}));
    return reply;
}

} // namespace server
