dialog.func = {}

function dialog.func.Open(id)
    PlayOpenSound()
    FillBackground(id, "m_spriteBgBlack")
    SetButtonCallback(id, "m_buttonClose", "OnClose")
    SetLabel(id, "m_labelAmount", ToStringGrouped(GetExperience()), 0)
end

function dialog.func.OnClose(id)
    CloseDialog(id)
end

function dialog.func.Close(id)
    PlayCloseSound()
end

function dialog.func.Prepare(id) end
