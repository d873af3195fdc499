local shieldsTab = 6

function dialog.func.ShowTime(id)
    local seconds = ProtectionTimeLeft()
    if seconds > 0 then
        SetLabel(id, "m_labelAmount", FormatTime(seconds), 0)
    else
        SetLabelLocale(id, "m_labelAmount", "T_INFO_NO_SHIELD", 0)
    end
end

function dialog.func.Open(id)
    OpenWindow(id)
    SetButtonCallback(id, "m_buttonShop", "OnShop")
    Connect(id, "ProtectionUpdate", "ShowTime")
    dialog.func.ShowTime(id)
end

function dialog.func.OnShop(id)
    PlayClickSound()
    CloseDialog(id)
    ShopAction(shieldsTab)
end
