#include "common/utils/scene/RemoteImagesManager.h"

#include "common/network/Http.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/PictureSize.h"
#include "engine/render/Image.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"

using engine::SpriteFrame;
using engine::SpriteFrameCache;

namespace
{
constexpr uint32_t c_longestSide = 2048; // pixels
} // namespace

RemoteImagesManager::~RemoteImagesManager()
{
    StopAllRequests();
}

SpriteFrame* RemoteImagesManager::GetSpriteFrameByName(const std::string& name) const
{
    return SpriteFrameCache::instance().get(name);
}

SpriteFrame* RemoteImagesManager::GetOrRequestSprite(const std::string& url)
{
    SpriteFrame* frame = url.empty() ? nullptr : GetSpriteFrameByName(url);
    if (frame || url.empty())
    {
        m_imageLoaded.Call(url, frame);
        return frame;
    }
    if (m_requests.contains(url))
        return nullptr;
    const auto request = std::make_shared<HttpRequest>(url.c_str());
    request->m_isForeign = true;
    m_requests[url] = request;
    Http::sharedInstance()->MakeRequest(request, [this, url](bool success, HttpResponse& response, const auto&) {
        OnResponse(url, success, response);
    });
    return nullptr;
}

void RemoteImagesManager::OnResponse(const std::string& url, bool success, const HttpResponse& response)
{
    m_requests.erase(url);
    const bool hasPicture = success && response.m_code == 200 && !response.GetData().empty();
    m_imageLoaded.Call(url, hasPicture ? AddPicture(url, response) : nullptr);
}

SpriteFrame* RemoteImagesManager::AddPicture(const std::string& url, const HttpResponse& response)
{
    const auto [width, height] = utils::image::ReadPictureSize(response.GetData());
    if (width == 0 || height == 0 || width > c_longestSide || height > c_longestSide)
    {
        LoggerDoLog(ILogger::Warning, "RemoteImages", "A picture of %ux%u pixels isn't taken", width, height);
        return nullptr;
    }
    const engine::Image* image = engine::Image::fromBytes(response.GetData().data(), response.GetData().size(), url);
    engine::Texture* texture = image ? engine::Texture::fromImage(*image) : nullptr;
    if (!texture)
        return nullptr;
    SpriteFrame* frame = SpriteFrame::create(texture, {0, 0, float(image->width()), float(image->height())});
    SpriteFrameCache::instance().add(url, frame);
    m_loaded.push_back(url);
    return frame;
}

void RemoteImagesManager::StopAllRequests()
{
    LoggerDoLog(ILogger::Info, "RemoteImagesManager", "RemoteImagesManager::StopAllRequests()");
    for (const auto& [url, request] : m_requests)
        Http::sharedInstance()->CancelRequest(request);
    m_requests.clear();
}

void RemoteImagesManager::ClearAllDataInCache()
{
    for (const std::string& name : m_loaded)
        SpriteFrameCache::instance().remove(name);
}
