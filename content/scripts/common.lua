-- Stands before the script of every window, which replaces what it needs otherwise.
dialog.func = {}

function dialog.func.Prepare(id) end

-- For a window's Open: the sound, the dimmed screen and the close button.
local function OpenWindow(id)
    PlayOpenSound()
    FillBackground(id, "m_spriteBgBlack")
    SetButtonCallback(id, "m_buttonClose", "OnClose")
end

function dialog.func.OnClose(id)
    CloseDialog(id)
end

function dialog.func.Close(id)
    PlayCloseSound()
end
