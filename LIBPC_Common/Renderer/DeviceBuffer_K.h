#pragma once

#include "Rendering/VertexBuffer_K.h"
#include "platform/GraphicsDevice.h"

#include <memory>

/// A buffer of the graphics device behind the engine's interface.
template <class Interface>
class DeviceBuffer_K final : public Interface {
public:
    explicit DeviceBuffer_K(std::unique_ptr<platform::DeviceBuffer> buffer) : Buffer(std::move(buffer)) {}

    std::byte* Lock(size_t offset, size_t size) override { return Buffer ? Buffer->Lock(offset, size) : nullptr; }
    void       Unlock() override
    {
        if (Buffer)
            Buffer->Unlock();
    }
    void Release() override { Buffer.reset(); }

    /// What the device draws with. The renderer made every buffer, so each is one of these.
    static platform::DeviceBuffer* Of(Interface* buffer) { return buffer ? static_cast<DeviceBuffer_K*>(buffer)->Buffer.get() : nullptr; }

private:
    std::unique_ptr<platform::DeviceBuffer> Buffer;
};
