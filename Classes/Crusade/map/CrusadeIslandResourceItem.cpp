#include "Crusade/map/CrusadeIslandResourceItem.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "utils/NumberFormat.h"

void CrusadeIslandResourceItem::SetResource(int resourceId, int64_t amount)
{
    m_resourceId = resourceId;
    m_nodeRes->removeAllChildren();
    if (engine::Node* icon = utils::image::CreateSpriteWithId("res/iResGlow_" + std::to_string(resourceId)))
        m_nodeRes->addChild(icon);
    m_labelRes->SetText(FormatGrouped(amount));
}

void CrusadeIslandResourceItem::AnimateChange(int64_t from, int64_t to, float delay)
{
    if (from == to)
        return;
    const auto show = [=, this](float progress) { ShowChange(double(from), double(to), progress); };
    m_labelRes->runAction(motion::After(delay, FuncAnimation::create(show, 1)));
}

void CrusadeIslandResourceItem::ShowChange(double from, double to, float progress)
{
    m_labelRes->SetText(FormatGrouped(std::llround(from + (to - from) * double(progress))));
    const float flash = 1 - std::abs(2 * progress - 1); // up, and down again
    const auto grey = uint8_t((1 - flash) * 255);
    const auto added = uint8_t(flash * 255);
    m_labelRes->setScale((1 + flash) / utils::GetResolutionScale());
    m_labelRes->setColors(255, {grey, grey, grey}, {added, added, added, 0});
}
