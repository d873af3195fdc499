#pragma once

#include "common/utils/Json.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class ActionFabricBase;

/// Takes the player to a place in the game. News, offers and the design data describe them; the kinds are in
/// GuiActionKinds.h. Running one doesn't change it.
class GuiAction
{
public:
    static constexpr const char* c_defaultSource = "GuiAction";

    virtual ~GuiAction() = default;
    virtual void DoAction() = 0;

    /// The action that a member describes; empty when there is none, or of no kind that the fabric knows.
    static std::shared_ptr<GuiAction> LoadFromJson(const JsonValue& value, std::string_view name,
                                                   const ActionFabricBase* actionFabric);

    /// What the windows that it opens tell analytics about where the player came from.
    const std::string& GetSource() const { return m_source; }
    /// Whether the description has this flag. Only some kinds ask for flags.
    bool HasCommonParam(std::string_view param) const;

private:
    friend class ActionFabricBase;

    std::string m_source = c_defaultSource;
    std::vector<std::string> m_commonParams;
};

/// Makes actions by the name of their kind.
class ActionFabricBase
{
public:
    virtual ~ActionFabricBase() = default;

    /// Empty for unknown kinds and descriptions that lack something.
    std::shared_ptr<GuiAction> CreateAction(std::string_view kind, const JsonValue& value) const;

protected:
    virtual bool Knows(std::string_view) const { return true; }
    virtual const char* GetSource() const { return GuiAction::c_defaultSource; }
};

namespace Lib
{
/// Makes the actions with which the player follows a perk task. They never lead out of the game.
class ActionFabricPerks final : public ActionFabricBase
{
    bool Knows(std::string_view kind) const override { return kind != "url"; }
    const char* GetSource() const override { return "Perks"; }
};
} // namespace Lib
