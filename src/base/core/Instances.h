#pragma once

namespace VuriZaz
{
struct DynamicModuleLambdaCompiler
{
    // What makes a new T by its type alone; plain values are zero.
    template<class T> static constexpr auto GenerateFactory()
    {
        return +[] { return T(); };
    }
};

struct FastActivator
{
    template<class T> static T CreateInstance() { return DynamicModuleLambdaCompiler::GenerateFactory<T>()(); }
};
}
