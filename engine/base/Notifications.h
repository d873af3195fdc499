#pragma once

#include <functional>
#include <string>
#include <string_view>

/// Messages between parts that don't know each other. From any thread.
namespace engine::notifications
{

/// The object is whatever the poster passes along, often null.
using Observer = std::function<void(void* object)>;

int observe(std::string name, Observer observer);
/// Ends an observer's calls: on this thread none starts afterwards. An unknown id does no harm.
void remove(int id);
/// Calls the observers of that name, in the order of their coming, on this thread, before it returns.
void post(std::string_view name, void* object = nullptr);

inline constexpr const char* ComeToBackground = "event_come_to_background";
inline constexpr const char* ComeToForeground = "event_come_to_foreground";
inline constexpr const char* RendererRecreated = "event_renderer_recreated";

} // namespace engine::notifications
