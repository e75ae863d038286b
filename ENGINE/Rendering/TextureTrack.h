#pragma once

#include "Rendering/Bitmap_K.h"
#include "Resources/KeyTracks.h"

/// Stored with the link first, unlike every other key.
struct TextureKey {
    float                   GetTime() const { return Time; }
    LinkTo<Bitmap_K>        GetValue() const { return Texture; }
    static LinkTo<Bitmap_K> Between(const TextureKey& from, const TextureKey&, float) { return from.Texture; }

    float            Time = 0;
    LinkTo<Bitmap_K> Texture;
};

/// Textures in steps.
class HandleStepArray : public KeyArray<TextureKey> {
public:
    using KeyArray::KeyArray;

    void Load(ReadCursor_K& cursor)
    {
        LoadCount(cursor, sizeof(Name_K) + sizeof(float));
        for (TextureKey& key : *this) {
            key.Texture.Load(cursor);
            key.Time = cursor.Read<float>();
        }
    }
    /// In the owner's first post-load pass. A texture that isn't there is the null handle, and is stepped to as such.
    void Resolve(const BaseObject_K& owner)
    {
        for (TextureKey& key : *this)
            key.Texture.Resolve(owner);
    }
    void MarkHandles() const
    {
        for (const TextureKey& key : *this)
            key.Texture.MarkUsed();
    }
};
