-- The crusade's task of the day: so many stars bring pearls, once.
local states = {open = 0, done = 1, collected = 2}

function dialog.func.Update(id)
    local stars, wanted = CrusadeDailyState(), CrusadeDailyMaxState()
    local state = stars < 0 and states.collected or stars >= wanted and states.done or states.open
    local counted = state == states.open and stars or wanted
    SetLabel(id, "m_labelStars", counted .. "/" .. wanted, 0)
    SetNodeState(id, "m_stateNodeQuest", state)
end

function dialog.func.Open(id)
    OpenWindow(id)
    SetButtonCallback(id, "m_buttonFarm", "OnFarm")
    SetLabel(id, "m_labelReward", "" .. CrusadeDailyReward(), 0)
    Connect(id, "CrusadeDailyQuest", "Update")
    dialog.func.Update(id)
end

function dialog.func.OnFarm(id)
    PlayClickSound()
    CrusadeFarmDailyQuest()
end
