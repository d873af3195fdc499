/*
 * Shows the splash pictures and the progress of loading. Signals from the network and the loading
 * manager change the step text, the download text and the connection state, and set m_textChanged;
 * Update then joins them into one label in the next frame and also drives the fade of the
 * pictures. The pictures and labels hang on m_gui, so it is created first. A sequence of taps in
 * the corners shows or hides a list of loading messages.
 */
#include "map_layers/splash/SplashLayer.h"

#include "common/network/Http.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"
#include "dialogs/vorlaith/system/SplashGuiLayer.h"
#include "dialogs/vorlaith/widgets/UserNotifications.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/text/Label.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/loading/LoadingManager.h"
#include "utils/Localization.h"

#include <algorithm>
#include <array>
#include <cstdio>

using engine::Size;
using engine::Sprite;
using engine::Vec2;

namespace
{
constexpr const char* c_showMessages = "debug.enableLoggerLoading"; // kept on the device
// At 2 per second the pictures are fully opaque after half a second.
constexpr float c_fadesPerSecond = 2;
constexpr int64_t c_downloadTextPeriod = 1000; // milliseconds
constexpr double c_megabyte = 1 << 20;

const char* StepKey(size_t step)
{
    constexpr std::array<const char*, 7> keys = {"T_LS_INITIAL", "T_LS_DOWNLOADS", "T_LS_SETTINGS", "T_LS_SYNC",
                                                 "T_LS_SYNC",    "T_LS_TRANSIT",   "T_LS_TRANSIT2"};
    // Steps beyond the table share the text of the synchronisation steps.
    return step < keys.size() ? keys[step] : "T_LS_SYNC";
}

/// The first of these files that can be shown; null without any.
Sprite* FirstPicture(std::initializer_list<std::string> files)
{
    // The order is the preference. An empty name stands for a source that isn't set, and a file
    // that exists but gives no sprite falls through to the next.
    for (const std::string& file : files)
        if (Sprite* picture = !file.empty() && engine::files::exists(file) ? Sprite::create(file) : nullptr)
            return picture;
    return nullptr;
}

/// Top left, bottom left, top left, top right, bottom right.
bool IsSecretGesture(const std::deque<Vec2>& taps, const Size& screen)
{
    // On a screen of 1600 by 800 each corner is 200 by 200, the right ones start at x = 1400 and
    // the top ones at y = 600.
    const Size corner{screen.width / 8, screen.height / 4};
    const float right = screen.width - corner.width;
    const float top = screen.height - corner.height;
    const std::array<Vec2, 5> corners = {Vec2{0, top}, {0, 0}, {0, top}, {right, top}, {right, 0}};
    // With both ends given, std::equal also compares the lengths, so fewer than five taps never
    // match.
    return std::equal(taps.begin(), taps.end(), corners.begin(), corners.end(), [&](const Vec2& tap, const Vec2& at) {
        return engine::Rect(at.x, at.y, corner.width, corner.height).contains(tap);
    });
}
} // namespace

SplashLayer* SplashLayer::create(bool fadeIn)
{
    return engine::make<SplashLayer>(fadeIn);
}

SplashLayer::SplashLayer() = default;

bool SplashLayer::init(bool fadeIn)
{
    LoggerDoLog(ILogger::Info, "General", "SplashLayer::init");
    m_gui = SplashGuiLayer::create();
    addChild(m_gui);
    AddPictures(fadeIn);
    AddStatus();
    schedule([this](float elapsed) { Update(elapsed); }, "UP");

    // Comes after AddStatus, because one of the slots writes to m_messages.
    ListenToLoading();

    m_touches = engine::OneByOneListener::create();
    m_touches->began = [this](engine::Touch* touch, engine::Event*) {
        // The start of a touch is all that counts here, so the touch isn't claimed.
        HandleTouch(touch->location());
        return false;
    };
    engine::TouchDispatcher::instance().addWithNode(m_touches.get(), this);

    // Gives the label its first text, "1/6" and the initial step, before any signal arrives. It
    // also fixes m_stepCount at 6 for the life of the layer. Update(0) writes the text without
    // waiting for a frame.
    OnLoadingStateChanged(6, 6);
    Update(0);
    return true;
}

SplashLayer::~SplashLayer()
{
    // The listener's callback captures this, so the dispatcher must let go of it before the layer
    // is gone.
    engine::TouchDispatcher::instance().remove(m_touches.get());
}

void SplashLayer::AddPictures(bool fadeIn)
{
    const Size screen = engine::Director::instance().winSize();
    const float scale = utils::GetResolutionScale();
    const std::string writable = engine::files::writablePath();
    const std::string downloads = writable + "_dl/";
    const std::string customFolder = downloads + "assets/images/custom_splash/";
    const std::string custom = engine::store::get("customSplash", "");

    // Accepts null, so a missing picture is skipped. Those added are also kept in m_pictures,
    // through which Update sets their opacity.
    const auto add = [&](Sprite* picture, const Vec2& anchor, const Vec2& position) {
        if (!picture)
            return;
        picture->setAnchor(anchor);
        picture->setPosition(position);
        picture->setOpacity(fadeIn ? 0 : 255);
        m_gui->addChild(picture);
        m_pictures.push_back(picture);
    };

    if (Sprite* splash = FirstPicture(
            {custom.empty() ? "" : writable + custom + "splash.jpg", customFolder + "splash.jpg", "splash.jpg"}))
    {
        // The width always fits and the height is stretched if it falls short. A picture of 1600
        // by 800 on a screen of 1600 by 900 gets the scales 1 and 1.125; on one of 1600 by 700
        // both are 1 and the top and bottom are cut off.
        const float wide = screen.width / splash->contentSize().width;
        splash->setScale(wide, std::max(wide, screen.height / splash->contentSize().height));
        add(splash, {0.5f, 0.5f}, {screen.width / 2, screen.height / 2});
        m_isFading = fadeIn;
    }
    if (Sprite* logo = FirstPicture({custom.empty() ? "" : downloads + custom + "logo_vorlaith.png",
                                     customFolder + "logo_vorlaith.png", "logo_vorlaith.png"}))
    {
        logo->setScale(scale);
        add(logo, {1, 1}, {screen.width - 30 * scale, screen.height - 30 * scale});
    }
    if (Sprite* company = FirstPicture({"logo_company.png"}))
    {
        company->setScale(scale);
        add(company, {0, 0}, {40 * scale, 30 * scale});
    }
}

void SplashLayer::AddStatus()
{
    const Size screen = engine::Director::instance().winSize();
    m_status = engine::Label::createWithTTF("", c_titleFont, 32 * utils::GetResolutionScale());
    m_status->setPosition(screen.width / 2, utils::screen::GetOffset().bottomInset);
    // The negative anchor lifts the label above the inset by a fifth of its height, 8 units for a
    // height of 40.
    m_status->setAnchor({0.5f, -0.2f});
    m_status->setAlignment(engine::HAlign::Center, engine::VAlign::Center);
    m_gui->addChild(m_status);

    m_messages = UserNotifications::create(0, 20);
    // Hidden messages are still collected, so those that are still listed appear when HandleTouch
    // turns the list on.
    m_messages->setVisible(engine::store::get(c_showMessages, false));
    m_messages->setPosition(m_status->positionX(), m_status->positionY() + m_status->boundingBox().height);
    m_messages->SetSoundEnabled(false);
    m_gui->addChild(m_messages, 10);
}

void SplashLayer::Update(float elapsed)
{
    // However many signals arrive between two frames, the label is laid out once.
    if (m_textChanged)
    {
        const bool isSilent = !m_isConnected && !m_connectionSign; // the sign's pictures have yet to come
        UpdateLabel(m_status, m_stepText + " " + (isSilent ? tr("T_CONNECTION_BAD") : m_downloadText));
        m_textChanged = false;
    }
    if (!m_isFading)
        return;

    m_fadeTime += elapsed;
    // After 0.25 seconds this is int(127.5) = 127. It reaches 255 after 0.5 seconds, which ends
    // the fade below.
    const int opacity = std::min(int(m_fadeTime * 255 * c_fadesPerSecond), 255);
    for (Sprite* picture : m_pictures)
        picture->setOpacity(uint8_t(opacity));
    m_isFading = opacity < 255;
}

void SplashLayer::OnLoadingStateChanged(size_t remaining, size_t total)
{
    // With 4 of 6 remaining, the step is 2 and the label says "3/6". With none remaining it stays
    // at the last step, 5. A total of 0 wraps round to a huge index, for which StepKey has its
    // fallback, and the number is left out.
    const size_t step = total - remaining < total ? total - remaining : total - 1;
    m_stepText = tr(StepKey(step));
    if (total != 0)
    {
        // The first total is kept for display, so the number after the slash doesn't jump when a
        // later signal brings another total.
        m_stepCount = m_stepCount ? m_stepCount : total;
        m_stepText = std::to_string(step + 1) + "/" + std::to_string(m_stepCount) + " " + m_stepText;
    }
    m_textChanged = true;
}

void SplashLayer::ListenToLoading()
{
    m_connections.AddConnection(
        Http::sharedInstance()->OnResponseStatus().Connect([this](bool ok) { OnHttpStatus(ok); }));

    LoadingManager& loading = *gc()->GetLoadingManager();
    m_connections.AddConnection(loading.GetSignalProgressDescriptionUpdated().Connect(
        [this](const std::string& text) { m_messages->AddNotification(text); }));
    m_connections.AddConnection(
        loading.GetSignalDlInfo().Connect([this](const Loading::DownloadInfo& info) { OnDLInfo(info); }));
    m_connections.AddConnection(loading.GetSignalLoadingStateChanged().Connect(
        [this](Loading::ILoadingState*, size_t remaining, size_t total) { OnLoadingStateChanged(remaining, total); }));
}

void SplashLayer::OnDLInfo(const Loading::DownloadInfo& info)
{
    // Also true when there are no files at all; either way the download text disappears.
    if (info.filesTotal == info.filesFinished)
    {
        m_downloadText.clear();
        m_textChanged = true;
        return;
    }
    // Bytes of a file still in progress don't count as news, although they are included in the
    // text.
    const bool isNews =
        info.filesFinished != m_downloadInfo.filesFinished || info.bytesFinished != m_downloadInfo.bytesFinished;
    if (!isNews || info.time - m_downloadInfo.time <= c_downloadTextPeriod)
        return;

    // Stored only for reports that pass the checks above, so both the comparison and the period of
    // one second refer to the last accepted report.
    m_downloadInfo = info;
    const double total = double(info.bytesTotal) / c_megabyte;
    // Downloads of less than about 10 KB leave the text as it was.
    if (total < 0.01)
        return;
    char text[64];
    // 3145728 of 10485760 bytes reads "3.00/10.00 MB".
    std::snprintf(text, sizeof(text), "%.2f/%.2f MB", double(info.bytesFinished + info.bytesInProgress) / c_megabyte,
                  total);
    m_downloadText = text;
    m_textChanged = true;
}

void SplashLayer::OnHttpStatus(bool ok)
{
    // Responses arrive often; only a change of state goes further.
    if (ok == m_isConnected)
        return;

    const LoadingManager& loading = *gc()->GetLoadingManager();
    // The sign needs its textures and texts, so until both are loaded Update reports the bad
    // connection in the status label instead. Once made, the sign is kept and merely shown or
    // hidden.
    if (!ok && !m_connectionSign && loading.GetTexturesLoaded() && loading.GetLocalesLoaded())
    {
        m_connectionSign = Dialogs().Create<GuiConnectionDialog>("gui_connection");
        if (m_connectionSign)
        {
            const Size screen = engine::Director::instance().winSize();
            m_connectionSign->setPosition(screen.width / 2, screen.height - m_connectionSign->boundingBox().height);
            addChild(m_connectionSign);
        }
    }
    if (m_connectionSign)
        m_connectionSign->SetShown(!ok);
    m_isConnected = ok;
    m_textChanged = true;
}

void SplashLayer::HandleTouch(const Vec2& position)
{
    m_taps.push_back(position);
    // Keeps the last five taps, so stray taps before the gesture do no harm. Nothing needs
    // clearing after a match: no ending of the gesture is also its beginning, so it takes five new
    // taps to match again.
    if (m_taps.size() > 5)
        m_taps.pop_front();
    if (!IsSecretGesture(m_taps, engine::Director::instance().winSize()))
        return;

    // The choice is stored and flushed at once, and AddStatus reads it when the next splash is
    // made.
    const bool show = !engine::store::get(c_showMessages, false);
    engine::store::set(c_showMessages, show);
    engine::store::flush();
    m_messages->setVisible(show);
}
