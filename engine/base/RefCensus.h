#pragma once

#include <map>
#include <string>

namespace engine
{

/// For finding leaks: while it lives it notes every object that comes through the release pool, as all do that `make`
/// or a `create` makes. One at a time.
class RefCensus
{
public:
    RefCensus();
    ~RefCensus();
    RefCensus(const RefCensus&) = delete;
    RefCensus& operator=(const RefCensus&) = delete;

    /// How many of the noted objects still live, by the compiler's name of their class.
    std::map<std::string, int> alive() const;
};

} // namespace engine
