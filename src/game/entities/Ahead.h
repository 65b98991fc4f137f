#pragma once
// What others are writing at this moment: it is called as soon as it is there.
#define AHEAD(thing, Call, Otherwise)                                                                                                                          \
    [&](auto& a) {                                                                                                                                             \
        if constexpr (requires { a.Call; }) return a.Call;                                                                                                     \
        else return Otherwise;                                                                                                                                 \
    }(*(thing))
