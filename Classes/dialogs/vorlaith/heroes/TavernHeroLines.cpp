/*
 * Fills the figure lines of a hero's page, either at once or after a delay with a flash. Both line
 * classes turn their arguments into a pair of texts and hand these, with their own labels, to the
 * shared base. There Show writes them straight away, while ShowLater starts an animation and lets
 * its labelled frames write them.
 */
#include "dialogs/vorlaith/heroes/TavernHeroLines.h"

#include "common/utils/scene/ImageUtils.h"

#include "utils/NumberFormat.h"

using engine::HAlign;
using engine::Label;
using std::to_string;

// The name also picks the model: Create loads "Dialogs/TavernDialog/HeroStatInfoLine.rsa", so it
// has to match that file rather than the class.
static const CCBClass<TavernHeroParameterLine> s_classTavernHeroParameterLine("HeroStatInfoLine");
static const CCBClass<TavernHeroSkillInfoLine> s_classTavernHeroSkillInfoLine("HeroAbilityStatLine");

namespace
{
constexpr const char* c_flashTimer = "LvlUpAnimated";

std::string Signed(int bonus)
{
    // A bonus of 0 leaves its label empty, 5 becomes "+5", and a negative one gets no plus.
    return bonus == 0 ? std::string() : (bonus > 0 ? "+" : "") + FormatGrouped(bonus);
}
} // namespace

void TavernHeroLine::Show(Label* value, Label* bonus, LinearLayoutNode* row, const Change& texts)
{
    // Without these two steps a flash that is still due or running could overwrite the new texts
    // with its older ones.
    m_flashConnection.Disconnect();
    unschedule(c_flashTimer);
    value->setString(texts.value);
    bonus->setString(texts.bonus);
    row->UpdateLayout(HAlign::Left);
}

void TavernHeroLine::ShowLater(Label* value, Label* bonus, LinearLayoutNode* row, RSX::StateNode* flash, float delay,
                               const Change& texts)
{
    flash->SetState(0);
    // Runs under the name that Show unschedules.
    scheduleOnce([flash](float) { tavern::Play(*flash); }, delay, c_flashTimer);
    // The texts are captured by copy, since the frames come long after this call has returned.
    m_flashConnection = flash->GetLabledFrameConnection().Connect([=](const std::string& moment) {
        if (moment == "bonus")
            bonus->setString(texts.bonus);
        if (moment != "value")
            return;
        value->setString(texts.value);
        // The row is laid out anew only when the tint has ended.
        tavern::Flash(*value, [row] { row->UpdateLayout(HAlign::Left); });
    });
}

void TavernHeroParameterLine::SetInfo(const std::string& icon, const std::string& title, int value, int bonus)
{
    m_nodeHeroParameterIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeHeroParameterIcon.GetNode(), icon);
    m_labelHeroParameterType->setString(title);
    Show(m_labelHeroParameterValue.GetNode(), m_labelHeroParameterBonus.GetNode(), m_layoutParent.GetNode(),
         {FormatGrouped(value), Signed(bonus)});
}

void TavernHeroParameterLine::LvlUpAnimated(float delay, int value, int bonus)
{
    ShowLater(m_labelHeroParameterValue.GetNode(), m_labelHeroParameterBonus.GetNode(), m_layoutParent.GetNode(),
              m_stateNodeBonusAnim.GetNode(), delay, {FormatGrouped(value), Signed(bonus)});
}

void TavernHeroSkillInfoLine::SetInfo(const std::string& title, const std::string& value, const std::string& bonus)
{
    m_labelTitle->setString(title);
    Show(m_labelValue.GetNode(), m_labelBonus.GetNode(), m_layout.GetNode(), {value, bonus});
}

void TavernHeroSkillInfoLine::LvlUpAnimated(float delay, const std::string& value, const std::string& bonus)
{
    ShowLater(m_labelValue.GetNode(), m_labelBonus.GetNode(), m_layout.GetNode(), m_stateNodeBonusAnim.GetNode(), delay,
              {value, bonus});
}
