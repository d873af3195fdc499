#include "dialogs/vorlaith/widgets/UserNotifications.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/layout/Reader.h"
#include "engine/render/NineSlice.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/text/Label.h"
#include "game_logic/controller/GameController.h"

#include <algorithm>

namespace
{
constexpr size_t c_maxMessages = 5;
constexpr float c_time = 2; // seconds; the last one fades
constexpr engine::Color3B c_color{254, 239, 200};
constexpr engine::Size c_lineSize{800, 150}; // layout units
constexpr engine::Size c_plateMargin{26, 8}; // layout units
constexpr float c_plateOpacity = 235;
constexpr int c_plateTag = 1;

/// The plate keeps a message readable over a window's paper and prices. While the game starts it has no picture yet.
void FitPlate(engine::Label& line, float opacity)
{
    engine::Node* plate = line.childByTag(c_plateTag);
    if (!plate)
    {
        plate = engine::NineSlice::createWithFrame(engine::SpriteFrameCache::instance().get("hint.png"));
        if (!plate)
            return;
        plate->setAnchor({0.5f, 0.5f});
        line.addChild(plate, -1, c_plateTag);
    }
    const float scale = engine::Reader::resolutionScale;
    plate->setContentSize(engine::Size(engine::Vec2(line.textSize()) / scale + engine::Vec2(c_plateMargin) * 2));
    plate->setScale(scale);
    plate->setPosition(engine::Vec2(line.contentSize()) / 2);
    plate->setOpacity(uint8_t(opacity * c_plateOpacity));
}
} // namespace

UserNotifications* UserNotifications::create(int lineSpacing, float fontSize)
{
    auto* result = engine::make<UserNotifications>();
    result->AddLines(lineSpacing, fontSize);
    result->scheduleUpdate();
    if (GameController* game = gc())
        result->m_connection =
            game->GetNotificationSignal().Connect([result](const std::string& text) { result->AddNotification(text); });
    return result;
}

void UserNotifications::AddLines(int lineSpacing, float fontSize)
{
    const float scale = engine::Reader::resolutionScale;
    for (size_t i = 0; i < c_maxMessages; ++i)
    {
        auto* line = engine::Label::createWithTTF(" ", c_labelFont, scale * fontSize);
        if (!line)
            continue;
        const float height = line->contentSize().height;
        line->setColor(c_color);
        line->setPosition(0, height / 2 + scale * (height + float(lineSpacing)) * float(i));
        line->setDimensions(c_lineSize * scale);
        line->setAlignment(engine::HAlign::Center, engine::VAlign::Center);
        line->setVisible(false);
        m_lines.push_back(line);
        addChild(line);
    }
}

void UserNotifications::AddNotification(const std::string& text)
{
    std::erase_if(m_messages, [&](const Message& message) { return message.text == text; }); // it stands anew
    m_messages.push_back({text, c_time});
    if (m_isSoundEnabled)
        SoundHelper::GetDension()->PlaySound("sound/PopTextNegative.mp3");
    while (m_messages.size() > c_maxMessages)
        m_messages.pop_front();
    update(0);
}

void UserNotifications::update(float elapsed)
{
    for (engine::Label* line : m_lines)
        line->setVisible(false);
    const size_t shown = std::min(m_messages.size(), m_lines.size());
    for (size_t i = 0; i < shown; ++i)
    {
        const Message& message = m_messages[m_messages.size() - 1 - i];
        engine::Label* line = m_lines[i];
        line->setVisible(true);
        UpdateLabel(line, message.text);
        const float opacity = std::clamp(message.timeLeft, 0.0f, 1.0f);
        line->setOpacity(uint8_t(opacity * 255));
        FitPlate(*line, opacity);
    }
    for (Message& message : m_messages)
        message.timeLeft -= elapsed;
    std::erase_if(m_messages, [](const Message& message) { return message.timeLeft <= 0; });
}
