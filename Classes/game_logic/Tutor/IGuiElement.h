#pragma once

/// What the tutorial can switch off although it is no button: a card, a tile. An anchor stands for it.
class IGuiElement
{
public:
    virtual void SetEnabled(bool enabled) = 0;

protected:
    ~IGuiElement() = default;
};
