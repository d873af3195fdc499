#pragma once

#include <filesystem>
#include <utility>

#include "server/state/World.h"

namespace server
{

/// Keeps the world in one file that only its owner may read. Every write makes a new file that replaces the old.
class Store
{
public:
    /// An empty path keeps nothing.
    explicit Store(std::filesystem::path file) : m_file(std::move(file)) {}

    /// Throws when there is a file that can't be understood: a damaged state must not be replaced by an empty one.
    World Load() const;

    void Save(const World& world) const;

private:
    std::filesystem::path m_file;
};

} // namespace server
