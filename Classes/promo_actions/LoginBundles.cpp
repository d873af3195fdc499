/*
 * Selects bundle tags by the end of the window's name, from a static table that keeps the returned
 * spans valid.
 */
#include "promo_actions/LoginBundles.h"

#include <algorithm>

std::span<const std::string_view> GetLoginBundles(std::string_view window)
{
    static constexpr std::string_view bundles[] = {
        "Hero11", "Hero12", "Hero13", "Hero14", "Hero16", "Hero28", "Hero71", "Catalyst",
    };
    constexpr std::string_view prefix = "BundleWindow";
    if (!window.starts_with(prefix))
        return {};
    window.remove_prefix(prefix.size());
    if (window.empty())
        return bundles;
    const auto* bundle = std::find(std::begin(bundles), std::end(bundles), window);
    // "BundleWindowHero16" leaves "Hero16" and gives a span of one; an unknown "Hero99" gives an
    // empty span.
    return {bundle, bundle == std::end(bundles) ? 0u : 1u};
}
