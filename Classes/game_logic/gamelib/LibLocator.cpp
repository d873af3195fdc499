#include "game_logic/gamelib/LibLocator.h"

#include "common/utils/Assert.h"
#include "common/utils/ServiceLocator.h"
#include "common/utils/Singleton.h"

namespace Lib::Loc
{
namespace
{
/// Turns the list of tables into a list of types: its head is only there to take the first comma.
template <class Head, class... Types>
struct Registry
{
    using Locator = ServiceLocator::Locator<Types...>;
};

#define QX_TYPE(T) , T
using Tables = Singleton<Registry<void QX_LIBS(QX_TYPE)>::Locator>;
#undef QX_TYPE
} // namespace

template <class T>
T* Get()
{
    T* service = Tables::instance()->template Resolve<T>();
    QX_ASSERT(service != nullptr, "Loc::Get : service not found");
    return service;
}

template <class T>
void Register(const std::shared_ptr<T>& table)
{
    Tables::instance()->template Register<T>(table, true); // each game has tables of its own
}

#define QX_INSTANTIATE(T)                                                                                              \
    template T* Get<T>();                                                                                              \
    template void Register<T>(const std::shared_ptr<T>&);
QX_LIBS(QX_INSTANTIATE)
#undef QX_INSTANTIATE
} // namespace Lib::Loc
