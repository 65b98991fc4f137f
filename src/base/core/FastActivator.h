#pragma once

namespace VuriZaz
{
// Creates objects of a type that is a template parameter. Despite its name, it compiles nothing at run time.
struct DynamicModuleLambdaCompiler
{
    // Returns a pointer to a function that creates a T; plain values are zero.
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
