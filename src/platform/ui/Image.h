#pragma once
#include "drawing/Picture.h"
#include "ui/Graphic.h"
#include <map>

namespace Platform
{
// Where the filled part grows to when SetFill rises, in the order of Fill::Direction. Whole: SetFill has no effect.
// Radial: clockwise from the top.
ENUMERATION(FillDirection, uint8_t, Whole, Right, Left, Up, Down, Radial)

// A picture, or a texture made at run time, stretched over its rectangle.
class Image : public Graphic
{
public:
    bool KeepAspect = false, Cover = false; // KeepAspect: fits inside the rectangle; Cover: fills it and may exceed it
    FillDirection Direction = FillDirection::Whole;

    bool IsBackground() const override { return Cover; }
    const Asset<Platform::Picture>& Picture() const { return _picture; }
    void SetPicture(Asset<Platform::Picture> picture) { _picture = std::move(picture); }
    void SetTexture(std::shared_ptr<const Texture> texture)
    {
        _picture = Asset<Platform::Picture>::Make(Platform::Picture::Whole(std::move(texture)));
    }
    // Shown instead of the picture; null ends that.
    void SetOverride(Asset<Platform::Picture> picture) { _override = std::move(picture); }
    const Platform::Picture* Shown() const { return _override ? _override.Get() : _picture.Get(); }
    float Fill() const { return _fill; }
    void SetFill(float amount); // 0 to 1
    void SetNativeSize();       // one unit per pixel

    // Named values for effects, separate for each image. Unset values are 0. "_ShineLocation" moves a shine over the
    // picture, from the left (above 0) to the right (1).
    void SetValue(const std::string& name, float value) { SetVector(name, glm::vec4(value, 0, 0, 0)); }
    float Value(const std::string& name) const { return Vector(name).x; }
    void SetVector(const std::string& name, glm::vec4 value) { _values[name] = value; }
    glm::vec4 Vector(const std::string& name) const;

    void FieldsSet() override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Picture", self._picture);
        field("KeepAspect", self.KeepAspect);
        field("Cover", self.Cover);
        field("Way", self.Direction);
        field("Fill", self._fill);
        field("Colour", self._colourName);
    }

protected:
    Rect ShownArea() const;

private:
    Asset<Platform::Picture> _picture, _override;
    float _fill = 1;
    std::string _colourName; // of the theme
    std::map<std::string, glm::vec4> _values;
};

// A picture that is used only as a shape. Its colours come from Tint or, if that is empty, from the frame below it.
class Icon final : public Image
{
public:
    std::string Tint;      // "steel"; empty = from the frame below
    bool Flat = false;     // without the dark copy below it
    bool Directed = false; // an arrow that is mirrored in right-to-left languages
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Image::Fields(self, field);
        field("Tint", self.Tint);
        field("Flat", self.Flat);
        field("Directed", self.Directed);
    }

private:
    Platform::Tint GetTint(const FrameStyle* frameBelow) const;
};
}
