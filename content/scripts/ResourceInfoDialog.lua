-- What a resource is good for, and how much of it the player has. The HUD names it and calls SetResource.
local icons = {[0] = 0, [1] = 1, [2] = 2, [26] = 3}
local resourcesTab = 1

function dialog.func.SetResource(id)
    local resource = GetContextInt(id, "resourceId")
    local amount = ToStringGrouped(GetResource(resource))
    local room = GetResourceCapacity(resource)
    SetLabelLocale(id, "m_labelTitle", "T_RESOURCE_" .. resource)
    SetLabelLocale(id, "m_labelText", "T_RESOURCE_DESCRIPTION_" .. resource, 0)
    SetLabel(id, "m_labelAmount", room > 0 and amount .. " / " .. ToStringGrouped(room) or amount, 0)
    SetNodeState(id, "m_stateNodeIcons", icons[resource] or 0)
end

function dialog.func.Open(id)
    OpenWindow(id)
    SetButtonCallback(id, "m_buttonShop", "OnShop")
end

function dialog.func.OnShop(id)
    PlayClickSound()
    CloseDialog(id)
    ShopAction(resourcesTab)
end
