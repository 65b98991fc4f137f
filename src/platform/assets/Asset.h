#pragma once
#include "runtime/Fields.h"
#include "runtime/MainQueue.h"
#include <memory>
#include <string>

namespace Platform
{
// A counted reference to an asset, such as a picture, a template or a table. The asset is freed on the main thread when
// its last reference is gone. Any thread may hold and read one.
template<class T> class Asset
{
public:
    Asset() = default;
    Asset(std::nullptr_t) {}
    explicit Asset(std::unique_ptr<T> data) : _data(data.release(), &Free) {}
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

// Creates an asset of type T from a file. Specialise it beside T:
//
//     template<> struct AssetReader<Race>
//     {
//         static constexpr std::string_view Kind = "race"; // as in the manifest, "" = any
//         // and one of these three:
//
//         // 1. Any thread.
//         static std::unique_ptr<Race> Read(AssetFile file);
//
//         // 2. In two steps. Make does what only the main thread can.
//         static std::unique_ptr<ParsedRace> Read(AssetFile file); // any thread
//         static std::unique_ptr<Race> Make(ParsedRace& parsed);   // main thread
//
//         // 3. From other assets instead of a file. Main thread.
//         static std::unique_ptr<Race> Make(const std::string& address);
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

// The functions of an AssetReader without its static type. One constant per type: `AssetTypeOf<Race>`.
struct AssetType
{
    std::string_view kind;
    const std::string& (*name)(); // of T, for messages
    // Null if the reader has no such function.
    std::shared_ptr<void> (*read)(AssetFile file) = nullptr;                                // 1 and 2
    std::shared_ptr<void> (*makeFromParsed)(const std::shared_ptr<void>& parsed) = nullptr; // 2
    std::shared_ptr<void> (*makeFromOthers)(const std::string& address) = nullptr;          // 3
};

namespace Detail
{
template<class T> std::shared_ptr<void> ToShared(std::unique_ptr<T> data) { return Asset<T>(std::move(data)).Share(); }
template<class T> constexpr AssetType MakeAssetType()
{
    using Reader = AssetReader<T>;
    AssetType type{Reader::Kind, &TypeName<T>};
    if constexpr (requires { &Reader::Read; })
    {
        type.read = [](AssetFile file) { return ToShared(Reader::Read(std::move(file))); };
        using Parsed = typename decltype(Reader::Read(AssetFile()))::element_type;
        if constexpr (!std::same_as<Parsed, T>)
            type.makeFromParsed = [](const std::shared_ptr<void>& parsed) {
                return ToShared(Reader::Make(*static_cast<Parsed*>(parsed.get())));
            };
    }
    else
        type.makeFromOthers = [](const std::string& address) { return ToShared(Reader::Make(address)); };
    return type;
}
std::shared_ptr<void> LoadNow(std::string_view address, const AssetType& type);
// Returns true for a known font, picture, model or sound: a screen can be shown without it if it is damaged.
bool IsOptional(std::string_view address);
}
template<class T> inline constexpr AssetType AssetTypeOf = Detail::MakeAssetType<T>();

// In templates an asset is written as its address.
template<class T> struct Detail::FieldTypeOf<Asset<T>>
{
    static bool Read(std::string_view address, void* field)
    {
        auto& asset = *static_cast<Asset<T>*>(field);
        asset = Asset<T>(std::static_pointer_cast<T>(LoadNow(address, AssetTypeOf<T>)));
        return asset || address.empty() || IsOptional(address);
    }
    static void Copy(void* to, const void* from, const Copies&)
    {
        *static_cast<Asset<T>*>(to) = *static_cast<const Asset<T>*>(from);
    }
    static constexpr FieldType Make() { return {.name = &TypeName<T>, .copy = &Copy, .read = &Read}; }
};
}
