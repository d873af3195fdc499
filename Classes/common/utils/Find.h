#pragma once

namespace utils
{
/// What a map holds under a key; null when there is nothing.
template <class Map, class Key>
const typename Map::mapped_type* Find(const Map& map, const Key& key)
{
    const auto found = map.find(key);
    return found != map.end() ? &found->second : nullptr;
}

/// What a map holds under a key, or a shared default value when there is nothing.
template <class Map, class Key>
const typename Map::mapped_type& FindOrDefault(const Map& map, const Key& key)
{
    static const typename Map::mapped_type c_none{};
    const auto* found = Find(map, key);
    return found ? *found : c_none;
}
} // namespace utils
