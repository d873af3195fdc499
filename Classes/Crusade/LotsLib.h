#pragma once

namespace Lib
{
/// The offers of the shops. Nothing of it is read yet.
class LotsLib
{
public:
    void Load() {}
};
} // namespace Lib
