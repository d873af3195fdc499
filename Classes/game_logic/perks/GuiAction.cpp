#include "game_logic/perks/GuiAction.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"

#include <algorithm>

std::shared_ptr<GuiAction> GuiAction::LoadFromJson(const JsonValue& value, std::string_view name,
                                                   ActionFabricBase* actionFabric)
{
    if (!QX_ASSERT(actionFabric, "GuiAction::LoadFromJson - NEED ACTION FABRIC (delivered nullptr)"))
        return nullptr;
    const JsonValue& description = JsonHelper::GetValue(value, name);
    std::string kind;
    if (!JsonHelper::ReadString(description, "type", kind))
        return nullptr;
    const std::shared_ptr<GuiActionBase> action = actionFabric->CreateAction(kind, description);
    if (action)
        action->ReadCommonParams(description);
    return action;
}

void GuiActionBase::ReadCommonParams(const JsonValue& value)
{
    JsonHelper::EnumerateArr(value, "commonParams", [this](uint64_t, const JsonValue& param) {
        if (std::string text = JsonHelper::ReadString(param); !text.empty())
            m_commonParams.push_back(std::move(text));
    });
}

bool GuiActionBase::HasCommonParam(std::string_view param) const
{
    return std::find(m_commonParams.begin(), m_commonParams.end(), param) != m_commonParams.end();
}

std::shared_ptr<GuiActionBase> ActionFabricBase::CreateAction(const std::string& kind, const JsonValue& value)
{
    if (m_kinds.empty())
        Init();
    const auto found = m_kinds.find(kind);
    return found != m_kinds.end() ? found->second(value) : nullptr;
}
