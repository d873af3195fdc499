#pragma once

#include "game_logic/gamelib/FlatFile.h"

namespace Lib
{
namespace Consumable
{
// schemas/consumables_generated.h
enum class Effect : int8_t;
struct Consumables;
struct Type;
} // namespace Consumable

/// The kinds of consumable items. Look-ups give null when there is no such thing.
class Consumables
{
public:
    Consumables();

    /// Whether the file can be read.
    bool Init() const { return m_file.Get(); }
    const Consumable::Type* GetType(int typeId) const;
    const flatbuffers::Vector<const Consumable::Type*>* GetAllTypes() const;
    /// Type ids, as lists show them.
    const flatbuffers::Vector<int32_t>* GetSortOrder() const;
    /// Whether the player has come far enough for them.
    bool IsAvailable() const;

private:
    FlatRoot<Consumable::Consumables> m_file;
};
} // namespace Lib
