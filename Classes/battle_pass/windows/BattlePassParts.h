#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

class BattlePassPopup;

// What the windows of the battle pass share.
namespace battle_pass
{
/// A member of each class with pictures of the pass in its layout: loads them, and those of other windows' rewards.
struct Pictures
{
    Pictures() { DialogAtlasLoader::LoadLists("BattlePass,PearlRewards,GiftsCarousel"); }
};

inline constexpr const char* c_wall = "BattlePassImg/BattlePassStoneWall.png";
/// States and frames a second.
inline constexpr float c_frameRate = 30;

/// "Dialogs/BattlePass/NAME.rsa"
std::string Model(const std::string& name);
/// A window of the player's village; see DialogManager::CreateFromModelAtHome.
template <class T>
T* CreateAtHome(const std::string& model)
{
    return Dialogs().CreateFromModelAtHome<T>(Model(model));
}

/// Whether the finger has hardly moved, and so may tap.
bool IsTap(const engine::Touch& touch);

/// Makes a text whose size is in layout units. Its anchor is the middle of its left side.
engine::Label* MakeText(const std::string& text, float size, const LabelConfig& look = defaultLabelConfig);
/// As wide as it is shown.
float WidthOf(const engine::Label& text);
/// Takes the colour out of a picture or text.
void MakeGrey(engine::Node& node);

/// So many points rise from a place and fade. `onStart` runs when they appear.
void FlyPoints(engine::Node& place, int points, float delay, std::function<void()> onStart = {});
} // namespace battle_pass

/// A card that the popup describes. It is marked as long as that is shown.
class IBPPopupHighlight : public CCBNode
{
public:
    void SetHighlighted(bool highlighted) { m_spriteHighlight->setVisible(highlighted); }
    virtual void FillPopup(BattlePassPopup& popup) = 0;
    virtual bool IsTouchInside(const engine::Touch* touch) const = 0;

protected:
    void OnLoaded() override { SetHighlighted(false); }

private:
    CCB_MEMBER(engine::NineSlice, m_spriteHighlight);
};
