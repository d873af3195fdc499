#pragma once

#include "tests/support/driver/Driver.h"

/// By the button on the home screen, which leads to the pearls while they are new.
inline void OpenCategory(Driver& game, const char* button, Driver::Here here = Driver::Here::current())
{
    game.Tap({"m_buttonShop", here});
    game.See({"Shop2Dialog", here});
    if (!game.Sees("Shop2PageMain"))
        game.Tap({"m_buttonMainPage", here});
    game.Tap({"Shop2PageMain", here}, {button, here});
    game.See({"ShopDialogTab", here});
}

inline void TapCard(Driver& game, const char* name, Driver::Here here = Driver::Here::current())
{
    game.ScrollTo({"m_itemsScroll", here}, {name, here});
    game.Tap({"ShopDialogTab", here}, {name, here});
}
