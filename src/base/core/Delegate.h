#pragma once
#include "core/Namespaces.h"
#include "runtime/Signal.h"

namespace VuriZaz
{
// Events of models and buses: `Delegate<int, bool> EventTargetChanged;` or, with a return value, `DelegateR<bool,
// int>`.
template<class... Args> using Delegate = Signal<void(Args...)>;
template<class R, class... Args> using DelegateR = Signal<R(Args...)>;
}
