#pragma once

#include "common/utils/Json.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class ActionFabricBase;

/// Takes the player to a place in the game. Content that the server sends describes them.
class GuiAction
{
public:
    virtual ~GuiAction() = default;
    virtual void DoAction() = 0;

    /// The action that a member describes; empty when there is none, or of no kind that the fabric knows.
    static std::shared_ptr<GuiAction> LoadFromJson(const JsonValue& value, std::string_view name,
                                                   ActionFabricBase* actionFabric);
};

/// What the kinds of actions share: flags that some of them ask for.
class GuiActionBase : public GuiAction
{
public:
    void ReadCommonParams(const JsonValue& value);
    bool HasCommonParam(std::string_view param) const;

private:
    std::vector<std::string> m_commonParams;
};

/// Makes actions by the name of their kind.
class ActionFabricBase
{
public:
    virtual ~ActionFabricBase() = default;
    /// Empty for unknown kinds and descriptions that lack something.
    std::shared_ptr<GuiActionBase> CreateAction(const std::string& kind, const JsonValue& value);

protected:
    /// Fills the kinds on first use. There are none yet.
    virtual void Init() {}

    std::map<std::string, std::function<std::shared_ptr<GuiActionBase>(const JsonValue&)>> m_kinds;
};
