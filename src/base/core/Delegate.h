#pragma once
#include "core/Names.h"
#include "runtime/Signal.h"

namespace VuriZaz
{
// The events of models and buses: `Delegate<int, bool> EventTargetChanged;` and, with an answer, `DelegateR<bool, int>`.
template<class... Args> using Delegate = Signal<void(Args...)>;
template<class R, class... Args> using DelegateR = Signal<R(Args...)>;
}
