#include "dialogs/vorlaith/traps/ChargeQueueItem.h"

#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/traps/ChargeItem.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/traps/TrapManager.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using std::to_string;

CCB_CLASS(ChargeQueueItem);

namespace
{
constexpr float c_pressedScale = 1.1f;
} // namespace

ChargeQueueItem* ChargeQueueItem::CreateItem(int chargeId)
{
    auto* item = Dialogs().CreatePart<ChargeQueueItem>("Dialogs/Trap/ChargeQueueItem.rsa", "ChargeQueueItem");
    if (!item)
        return nullptr;
    item->m_chargeId = chargeId;
    utils::image::StretchImageIntoNode(item->m_nodeForImage.GetNode(), "Trap/ipad_icon_charge_" + to_string(chargeId));
    item->Update();
    return item;
}

void ChargeQueueItem::OnLoaded()
{
    m_fullBar = m_spriteProgressFiller->contentSize();
    m_tooltip->setVisible(false);
    m_tap.drop = TapArea::Drop::OnDrag;
    m_tap.onPress = [this](bool pressed) { OnPress(pressed); };
    m_tap.onTap = [this] {
        CancelOne();
        Traps().SendDiff();
    };
    m_tap.Listen(this); // the strip follows the finger, too
}

void ChargeQueueItem::Update()
{
    const std::string amount = to_string(Traps().GetInQueueAmount(m_chargeId));
    m_labelAmount->setString(amount);
    m_tooltip->SetString(amount);

    const bool isFirst = !Traps().IsQueueEmpty() && Traps().GetQueue().front() == m_chargeId;
    const Lib::TrapLib::Data* charge = Lib::Loc::Get<Lib::TrapLib>()->GetChargeType(m_chargeId);
    m_nodeProgress->setVisible(isFirst && charge);
    if (!isFirst || !charge)
        return;
    const int64_t left = std::max<int64_t>(gc()->GetTimeLeft(Traps().GetIterationEndTimestamp()), 0);
    const float done = 1 - float(left) / float(std::max(charge->createTime, 1));
    m_labelProgressValue->setString(utils::timeFormat::formatTimeHMS(left, true));
    ShowShare(*m_spriteProgressFiller, m_fullBar, done);
}

/// Takes a charge out of the queue. The last of its kind takes this item with it.
void ChargeQueueItem::CancelOne()
{
    if (Traps().CancelCharge(m_chargeId))
        Update();
    else
        engine::TouchDispatcher::instance().breakQuickTaps(); // the next kind moves up
}

void ChargeQueueItem::OnPress(bool pressed)
{
    m_spriteButton->setScale(pressed ? c_pressedScale : 1);
    m_tooltip->setVisible(pressed);
    if (pressed)
        return RepeatWhileHeld(*this, [this](float) { CancelOne(); });
    StopRepeating(*this);
    Traps().SendDiff();
}
