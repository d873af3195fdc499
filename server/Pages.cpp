#include "server/Pages.h"

#include <zlib.h>

#include "server/Json.h"

namespace server
{

namespace
{

constexpr int c_side = 64;

std::string BigEndian(uint32_t number)
{
    return {static_cast<char>(number >> 24), static_cast<char>(number >> 16), static_cast<char>(number >> 8),
            static_cast<char>(number)};
}

std::string PngPart(const std::string& name, const std::string& content)
{
    const std::string checked = name + content;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(checked.data()), static_cast<uInt>(checked.size()));
    return BigEndian(static_cast<uint32_t>(content.size())) + checked + BigEndian(static_cast<uint32_t>(sum));
}

std::string Deflate(const std::string& bytes)
{
    uLongf size = compressBound(bytes.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             bytes.size());
    packed.resize(size);
    return packed;
}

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
        Json icon = Object({{"Icon", Object({{"url", host + "/pictures/offer" + number + ".png"}})}});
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

HttpReply Picture(const std::string& path)
{
    const auto shade = crc32(0, reinterpret_cast<const Bytef*>(path.data()), static_cast<uInt>(path.size()));
    const std::string pixel{static_cast<char>(shade), static_cast<char>(shade >> 8), static_cast<char>(shade >> 16)};
    std::string row(1, '\0'); // no filter
    for (int x = 0; x < c_side; ++x)
        row += pixel;
    std::string rows;
    for (int y = 0; y < c_side; ++y)
        rows += row;

    HttpReply reply;
    reply.type = "image/png";
    reply.body = "\x89PNG\r\n\x1a\n" +
                 PngPart("IHDR", BigEndian(c_side) + BigEndian(c_side) + std::string("\x08\x02\0\0\0", 5)) +
                 PngPart("IDAT", Deflate(rows)) + PngPart("IEND", {});
    return reply;
}

} // namespace server
