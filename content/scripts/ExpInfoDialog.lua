function dialog.func.Open(id)
    OpenWindow(id)
    SetLabel(id, "m_labelAmount", ToStringGrouped(GetExperience()), 0)
end
