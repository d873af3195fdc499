/*
 * Draws two bars for map objects: one for the time left of a job, with a label, and one for
 * health. Both are built once in init and afterwards only updated by their setters, which tolerate
 * a missing fill picture. The health bar takes its size from the object's type, and its colour
 * from the type and the share of health left.
 */
#include "game_views/effects/ObjectBars.h"

#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/render/ProgressNode.h"
#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "utils/TimeFormat.h"

using namespace engine;
using utils::image::CreateSpriteWithId;
using utils::timeFormat::formatTime;

namespace
{
constexpr float c_border = 3;

Size HealthBarSize(GameObject::Type type, int typeId)
{
    if (type == GameObject::Type::Unit)
        return Units().IsHero(typeId) ? Size(65, 10) : Size(55, 7);
    return GameBuildingHelpers::BuildingTypeIsWall(typeId) ? Size(40, 7) : Size(65, 7);
}

Color3B HealthColor(GameObject::Type type, float share)
{
    // Buildings keep one colour at any health. Units change at the limits: a share of 0.5 already
    // has the middle colour and 0.25 the last one.
    if (type == GameObject::Type::Building)
        return {167, 0, 252};
    return share > 0.5f ? Color3B(127, 201, 0) : share > 0.25f ? Color3B(223, 154, 0) : Color3B(201, 27, 0);
}
} // namespace

bool GameObjectProgress::init()
{
    if (Sprite* background = CreateSpriteWithId("upgrade_building_progressbar.png"))
        addChild(background);
    if (Sprite* full = CreateSpriteWithId("upgrade_building_progressbar_full.png"))
    {
        m_fill = ProgressNode::create(full);
        m_fill->setType(ProgressNode::Type::Bar);
        // With the midpoint at the left edge and change along x only, the bar grows from left to
        // right.
        m_fill->setMidpoint(Vec2::Zero);
        m_fill->setBarChangeRate({1, 0});
        addChild(m_fill);
    }
    m_label = Label::createWithTTF(formatTime(1), c_labelFont, 20);
    m_label->setTextColor({255, 238, 186, 255});
    addChild(m_label, 1);
    return true;
}

void GameObjectProgress::SetTimeLeft(int seconds)
{
    // A negative time leaves the bar as it was, hidden or shown.
    if (seconds < 0)
        return;
    setVisible(true);
    UpdateLabel(m_label, seconds > 0 ? formatTime(seconds) : tr("T_WAIT"));
    // With 50 of 200 seconds left the bar stands at 75 percent. A total below 1 counts as full,
    // which avoids a division by zero.
    if (m_fill)
        m_fill->setPercentage(m_totalTime < 1 ? 100 : float(m_totalTime - seconds) * 100 / float(m_totalTime));
}

GameObjectHealthProgress* GameObjectHealthProgress::create(GameObject::Type type, int typeId)
{
    return make<GameObjectHealthProgress>(type, typeId);
}

bool GameObjectHealthProgress::init(GameObject::Type type, int typeId)
{
    m_type = type;
    // AddPart reads the size, so it must be set first. The background is added before the fill,
    // which is then drawn over it.
    m_barSize = HealthBarSize(type, typeId);
    AddPart("iPad_hpbar_element_1.png", {7, 5, 2, 1}, c_border);
    m_fill = AddPart("iPad_hpbar_element_2.png", {3, 3, 1, 1}, 0);
    setCascadeColor(true);
    setCascadeOpacity(true);
    return true;
}

NineSlice* GameObjectHealthProgress::AddPart(const char* frame, const Rect& caps, float border)
{
    NineSlice* part = Scale9SpriteSmallSizeFix::createWithSpriteFrameName(frame, caps);
    if (!part)
        return nullptr;
    // For a hero's 65 by 10 bar the background is 71 by 16 at (-35.5, 0), and the fill, without a
    // border, lies at (-32.5, 3), centred inside it.
    part->setPreferredSize({m_barSize.width + 2 * border, m_barSize.height + 2 * border});
    part->setAnchor(Vec2::Zero);
    part->setPosition(-m_barSize.width / 2 - border, c_border - border);
    addChild(part);
    return part;
}

void GameObjectHealthProgress::SetProgress(float health, float maxHealth)
{
    setVisible(maxHealth > 0 && health > 0 && m_fill);
    if (!isVisible())
        return;
    const float share = health / maxHealth;
    // The new share is stored and compared with the old one in a single step, so an unchanged bar
    // costs no resizing.
    if (std::exchange(m_shownShare, share) == share)
        return; // it is asked in every frame
    m_fill->setPreferredSize({share > 0.001f ? share * m_barSize.width : 0, m_barSize.height});
    m_fill->setColor(HealthColor(m_type, share));
}
