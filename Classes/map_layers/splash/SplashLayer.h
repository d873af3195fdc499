#pragma once

#include "common/utils/Signals.h"
#include "engine/scene/Layer.h"
#include "game_logic/loading/LoadingState.h"

#include <cstddef>
#include <deque>
#include <string>
#include <vector>

class GuiConnectionDialog;
class SplashGuiLayer;
class UserNotifications;

namespace engine
{
class Label;
class OneByOneListener;
class Sprite;
} // namespace engine

/// The picture, the loading step and the download progress. Five taps on the corners switch a list of the loader's own
/// messages on and off.
class SplashLayer final : public engine::Layer
{
public:
    static SplashLayer* create(bool fadeIn);
    SplashLayer();
    bool init(bool fadeIn);
    ~SplashLayer() override;

    SplashGuiLayer* GetGui() const { return m_gui; }

    /// A loading step has ended: how many are still to come, and how many there are.
    void OnLoadingStateChanged(size_t remaining, size_t total);

private:
    void OnDLInfo(const Loading::DownloadInfo& info);
    void AddPictures(bool fadeIn);
    void AddStatus();
    void Update(float elapsed);
    void ListenToLoading();
    void OnHttpStatus(bool ok);
    void HandleTouch(const engine::Vec2& position);

    SplashGuiLayer* m_gui = nullptr; // these are all children
    engine::Label* m_status = nullptr;
    UserNotifications* m_messages = nullptr;
    std::vector<engine::Sprite*> m_pictures; // the big one first; fade together
    GuiConnectionDialog* m_connectionSign = nullptr;

    std::string m_stepText;
    std::string m_downloadText;
    Loading::DownloadInfo m_downloadInfo; // as last shown
    bool m_textChanged = false;
    size_t m_stepCount = 0; // the first total reported
    float m_fadeTime = 0;
    bool m_isFading = false;
    bool m_isConnected = true;

    std::deque<engine::Vec2> m_taps; // the last five
    engine::RefPtr<engine::OneByOneListener> m_touches;
    ConnectionContainer m_connections;
};
