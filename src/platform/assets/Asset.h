#pragma once
#include "runtime/Fields.h"
#include "runtime/MainQueue.h"
#include <memory>
#include <string>

namespace Platform
{
// A counted reference to an asset: a picture, a template, a table of the game's own. The asset lives while anyone holds
// one and is freed on the main thread. Any thread may hold and read one.
template<class T> class Asset
{
public:
    Asset() = default;
    Asset(std::nullptr_t) {}
    explicit Asset(std::unique_ptr<T> made) : _data(made.release(), &Free) {}
    explicit Asset(std::shared_ptr<T> data) : _data(std::move(data)) {}
    template<class... A> static Asset Make(A&&... args) { return Asset(std::make_unique<T>(std::forward<A>(args)...)); }

    explicit operator bool() const { return _data != nullptr; }
    T* Get() const { return _data.get(); }
    T* operator->() const { return _data.get(); }
    T& operator*() const { return *_data; }
    const std::shared_ptr<T>& Share() const { return _data; }
    // The same asset, not an equal one.
    friend bool operator==(const Asset& a, const Asset& b) { return a._data == b._data; }

private:
    static void Free(T* data)
    {
        std::unique_ptr<T> owned(data);
        if (!MainQueue::OnMainThread()) MainQueue::Post([owned = std::move(owned)] {});
    }
    std::shared_ptr<T> _data;
};

struct AssetFile
{
    std::string address;
    std::string bytes;
};

// How a file becomes an asset of type T. Specialise it beside T in one of these ways:
//
//     template<> struct AssetReader<Race>
//     {
//         static constexpr std::string_view Kind = "race";                // as the manifest calls it, "" = any
//         static std::unique_ptr<Race> Read(AssetFile file);              // any thread
//
//         static std::unique_ptr<Half> Read(AssetFile file);              // any thread, and then
//         static std::unique_ptr<Race> Make(Half& read);                  // on the main thread what can't be done
//         elsewhere
//
//         static std::unique_ptr<Race> Make(const std::string& address);  // main thread: from other assets, not from
//         bytes
//     };
//
// They throw std::runtime_error with the reason; Assets logs it with the address.
template<class T> struct AssetReader;

// The bytes of any file.
template<> struct AssetReader<std::string>
{
    static constexpr std::string_view Kind = "";
    static std::unique_ptr<std::string> Read(AssetFile file)
    {
        return std::make_unique<std::string>(std::move(file.bytes));
    }
};

// A reader without its static type. One constant per type: `AssetTypeOf<Race>`.
struct AssetType
{
    std::string_view kind;
    const std::string& (*name)();
    // These are the three ways above; null if T isn't read in this way.
    std::shared_ptr<void> (*read)(AssetFile file) = nullptr;
    std::shared_ptr<void> (*makeFromRead)(const std::shared_ptr<void>& read) = nullptr;
    std::shared_ptr<void> (*makeFromOthers)(const std::string& address) = nullptr;
};

namespace Detail
{
template<class T> std::shared_ptr<void> Shared(std::unique_ptr<T> made) { return Asset<T>(std::move(made)).Share(); }
template<class T> constexpr AssetType MakeAssetType()
{
    using Reader = AssetReader<T>;
    AssetType type{Reader::Kind, &TypeName<T>};
    if constexpr (requires { &Reader::Read; })
    {
        type.read = [](AssetFile file) { return Shared(Reader::Read(std::move(file))); };
        using Half = typename decltype(Reader::Read(AssetFile()))::element_type;
        if constexpr (!std::same_as<Half, T>)
            type.makeFromRead = [](const std::shared_ptr<void>& read) {
                return Shared(Reader::Make(*static_cast<Half*>(read.get())));
            };
    }
    else
        type.makeFromOthers = [](const std::string& address) { return Shared(Reader::Make(address)); };
    return type;
}
std::shared_ptr<void> LoadNow(std::string_view address, const AssetType& type);
// True for a known font, picture, model or sound, even if it is damaged.
bool CanBeDoneWithout(std::string_view address);
}
template<class T> inline constexpr AssetType AssetTypeOf = Detail::MakeAssetType<T>();

// In templates an asset is written as its address.
template<class T> struct Detail::FieldTypeOf<Asset<T>>
{
    static bool Read(std::string_view address, void* field)
    {
        auto& asset = *static_cast<Asset<T>*>(field);
        asset = Asset<T>(std::static_pointer_cast<T>(LoadNow(address, AssetTypeOf<T>)));
        return asset || address.empty() || CanBeDoneWithout(address);
    }
    static void Copy(void* to, const void* from, const Copies&)
    {
        *static_cast<Asset<T>*>(to) = *static_cast<const Asset<T>*>(from);
    }
    static constexpr FieldType Make() { return {.name = &TypeName<T>, .copy = &Copy, .read = &Read}; }
};
}
