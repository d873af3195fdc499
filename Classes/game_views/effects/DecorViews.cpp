/*
 * Builds map pictures by hanging a looping clip player under a ViewNode; a decor's type may move
 * it to a lower drawing order, and otherwise the default, Objects, stays.
 */
#include "game_views/effects/DecorViews.h"

#include "flat/RSXFlatPlayer.h"
#include "utils/ResourceSprites.h"

MapDecorView* MapDecorView::create(const MapEnviromentManager::EnviromentInfo& decor)
{
    auto* view = MakeView<MapDecorView>();
    RSX::FlatPlayer* player = RSX::FlatPlayer::Create(decor.animation);
    if (!player)
        return view;
    view->addChild(player);
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    if (decor.type == "background")
        view->SetOrder(MapLayerOrder::Background);
    else if (decor.type == "foundation")
        view->SetOrder(MapLayerOrder::Foundation);
    return view;
}

ClanFlagView* ClanFlagView::create(const std::string& icon)
{
    RSX::FlatPlayer* player = RSX::FlatPlayer::Create("rsx/buildings/ClanFlag.rsaf", "Stand");
    if (!player)
        return nullptr;
    auto* view = MakeView<ClanFlagView>();
    view->addChild(player);
    // Connected before the clip starts, so that no marker of its first frame is missed. The icon
    // is captured by value because the handler outlives this call.
    view->m_markerConnection = player->GetMarkerSignal().Connect([icon](const std::string& name, Node* marker) {
        if (!icon.empty() && name == "marker_icon" && marker)
            AddClanIcon(marker, icon, false);
    });
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return view;
}
