#pragma once

#include "dialogs/vorlaith/widgets/CostGuiHelper.h"

#include <memory>
#include <string>

// What the army's window and its items share.
namespace army_gui
{
/// The number of the army on show. The window changes it in place, and its items read it whenever they act.
using CurrentArmy = std::shared_ptr<const int>;

inline constexpr const char* c_window = "ArmyControlDialog";
inline constexpr const char* c_sheet = "TwoArmies";

std::string IconId(int typeId, bool isSpell);
void Report(const std::map<std::string, std::string>& parameters);

/// Whether the tutorial, if it runs, lets an element of the window be seen, or used.
bool MayShow(const std::string& element);
bool MayUse(const std::string& element);

/// A price with one line for each resource, red where the player has too little.
class CostColumn
{
public:
    /// Takes the place of what the holder held, and gives it its size.
    void Show(engine::Node& holder, const ResourceMap& cost, ResourceSpriteSize size, float fontSize,
              engine::Color3B colour);
    void Clear() { m_pairs.clear(); }
    void Recolour() const;

private:
    CostGuiHelper::Pairs m_pairs; // children of the holder
    engine::Color3B m_colour;
};
} // namespace army_gui
