// Static things that belong to one visit (to a dungeon, a town) are made anew as a whole when the next one begins.

#pragma once

#include <memory>
#include <type_traits>

// As the program began with them.
template <typename... Things>
void Renew(Things&... things) {
    const auto renew = [](auto& thing) {
        if constexpr (std::is_array_v<std::remove_reference_t<decltype(thing)>>) {
            for (auto& each : thing) std::construct_at(&each);
        } else {
            std::construct_at(&thing);
        }
    };
    (renew(things), ...);
}
