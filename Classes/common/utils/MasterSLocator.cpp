/*
 * Joins the service list to one process-wide locator and holds the bodies of Get, TryGet and
 * Register. Callers thus depend on neither the locator nor its singleton, and the instantiations
 * at the end give each listed type its three functions.
 */
#include "common/utils/MasterSLocator.h"

#include "common/utils/Assert.h"
#include "common/utils/ServiceLocator.h"
#include "common/utils/Singleton.h"

namespace
{
/// Turns the list of services into a list of types: its head is only there to take the first comma.
template <class Head, class... Types>
struct Registry
{
    using Locator = ServiceLocator::Locator<Types...>;
};

// The comma in front lets the list follow void: services A and B give Registry<void , A , B>, and
// Head swallows the void.
#define QX_TYPE(T) , T
using Services = Singleton<Registry<void QX_SERVICES(QX_TYPE)>::Locator>;
#undef QX_TYPE
} // namespace

namespace Sl
{
template <class T>
T* Get()
{
    T* service = Services::instance()->template Resolve<T>();
    QX_ASSERT(service != nullptr, "ServiceLocator::Get : service not found");
    return service;
}

template <class T>
T* TryGet()
{
    // Takes an absent locator as "not found", where Get goes through instance().
    auto* services = Services::existing();
    return services ? services->template Find<T>() : nullptr;
}

template <class T>
void Register(const std::shared_ptr<std::type_identity_t<T>>& service, Tenure tenure)
{
    Services::instance()->template Register<T>(service, tenure == Tenure::Replaceable);
}

#define QX_INSTANTIATE(T)                                                                                              \
    template T* Get<T>();                                                                                              \
    template T* TryGet<T>();                                                                                           \
    template void Register<T>(const std::shared_ptr<std::type_identity_t<T>>&, Tenure);
QX_SERVICES(QX_INSTANTIATE)
#undef QX_INSTANTIATE
} // namespace Sl
