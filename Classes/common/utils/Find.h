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
} // namespace utils
