#pragma once

#include "common/utils/Signals.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine
{
class SpriteFrame;
}
struct HttpRequest;
struct HttpResponse;

/// Pictures from web servers, as sprite frames named by their address. A window keeps one while it is open.
class RemoteImagesManager
{
public:
    RemoteImagesManager() = default;
    ~RemoteImagesManager();
    RemoteImagesManager(const RemoteImagesManager&) = delete;

    /// The picture if it is there, else null, and the download begins. The signal tells either way.
    engine::SpriteFrame* GetOrRequestSprite(const std::string& url);
    engine::SpriteFrame* GetSpriteFrameByName(const std::string& name) const;
    /// An address and its picture, or null when there is none. Known pictures come during the request.
    Connectable<const std::string&, engine::SpriteFrame*>& GetImageLoadedConnection() { return m_imageLoaded; }

    /// Cancels all downloads; the signal tells nothing of them.
    void StopAllRequests();
    /// Drops the pictures that this manager brought.
    void ClearAllDataInCache();

private:
    void OnResponse(const std::string& url, bool success, const HttpResponse& response);
    engine::SpriteFrame* AddPicture(const std::string& url, const HttpResponse& response);

    std::map<std::string, std::shared_ptr<HttpRequest>> m_requests; // by address
    std::vector<std::string> m_loaded;
    SafeSignal<const std::string&, engine::SpriteFrame*> m_imageLoaded;
};
