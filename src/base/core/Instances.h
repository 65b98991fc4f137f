#pragma once

namespace VuriZaz
{
// A new T by its type alone; plain values are zero.
template<class T> T CreateInstance() { return T(); }
}
