// The unpacker against liblz4, each on its own packed form of the same mixed data.

#include "Resources/Pack_K.h"
#include "Resources/UnPack_K.h"

#include <lz4.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <random>
#include <string>
#include <vector>

namespace {

using Bytes = std::vector<std::byte>;

template <class T>
void Append(Bytes& bytes, const T* values, size_t count)
{
    const auto* from = reinterpret_cast<const std::byte*>(values);
    bytes.insert(bytes.end(), from, from + count * sizeof(T));
}

void AddScript(Bytes& bytes, std::mt19937& random)
{
    static const char* const Words[]{ "CreateGame ", "AddZone ", "\r\n", "SetPlayer ", "World_", "#IF ", "#ENDIF\r\n",
                                      "0.5 ", "1.0 ", "WaterFall ", "Bridge ", "PlaySound ", "true ", "12 ", "Island " };
    for (int i = 0; i < 2000; ++i) {
        const char* word = Words[random() % std::size(Words)];
        Append(bytes, word, std::strlen(word));
    }
}

/// A piece of landscape: position, normal and texture coordinates of each vertex, then the triangles.
void AddMesh(Bytes& bytes, std::mt19937& random)
{
    constexpr int Side = 24;
    for (int i = 0; i < Side * Side; ++i) {
        const auto x = static_cast<float>(i % Side), z = static_cast<float>(i / Side);
        const float height = static_cast<float>(random() % 64) / 16;
        const float vertex[8]{ x, height, z, 0, 1, 0, x / Side, z / Side };
        Append(bytes, vertex, 8);
    }
    for (int i = 0; i < Side * (Side - 1); ++i) {
        const auto corner = [i](int right, int down) { return static_cast<uint16_t>(i + right + Side * down); };
        const uint16_t quad[6]{ corner(0, 0), corner(1, 0), corner(0, 1), corner(0, 1), corner(1, 0), corner(1, 1) };
        Append(bytes, quad, 6);
    }
}

/// Compressed texture blocks: two colours and sixteen 2-bit pixels; a third of them has detail.
void AddTexture(Bytes& bytes, std::mt19937& random)
{
    for (int i = 0; i < 2048; ++i) {
        const uint32_t colours = 0x7BEF0000u + (i / 32 % 8) * 0x00210021u;
        const uint32_t pixels = random() % 3 == 0 ? static_cast<uint32_t>(random()) : 0x55555555u * (i / 16 % 4);
        Append(bytes, &colours, 1);
        Append(bytes, &pixels, 1);
    }
}

/// Keys of a walking skeleton: time, then a rotation that changes little.
void AddAnimation(Bytes& bytes, std::mt19937& random)
{
    for (int bone = 0; bone < 30; ++bone)
        for (int key = 0; key < 25; ++key) {
            const auto swing = static_cast<int16_t>(16000 * std::sin(key * 0.25 + bone) * (random() % 2));
            const int16_t values[6]{ static_cast<int16_t>(key), 0, swing, 0, 0, 32767 };
            Append(bytes, values, 6);
        }
}

/// Some records of a level, one behind the other: half of the bytes are textures.
Bytes MakeBlock(std::mt19937& random)
{
    constexpr std::array Records{ &AddTexture, &AddTexture,   &AddTexture,   &AddTexture,
                                  &AddMesh,    &AddAnimation, &AddAnimation, &AddScript };
    Bytes block;
    while (block.size() < 200'000)
        Records[random() % Records.size()](block, random);
    return block;
}

template <class Unpack>
void KeepBest(double& best, Unpack unpack)
{
    const auto start = std::chrono::steady_clock::now();
    unpack();
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

} // namespace

int main()
{
    std::mt19937 random(1);
    std::vector<Bytes> blocks, ours, theirs;
    size_t size = 0, ourSize = 0, theirSize = 0;
    Pack_K packer;
    for (int i = 0; i < 40; ++i) {
        blocks.push_back(MakeBlock(random));
        const Bytes& block = blocks.back();
        const auto packed = packer.Pack(block);
        ours.emplace_back(packed.begin(), packed.end());
        Bytes other(LZ4_compressBound(static_cast<int>(block.size())));
        other.resize(LZ4_compress_default(reinterpret_cast<const char*>(block.data()), reinterpret_cast<char*>(other.data()),
                                          static_cast<int>(block.size()), static_cast<int>(other.size())));
        theirs.push_back(other);
        size += block.size();
        ourSize += ours.back().size();
        theirSize += other.size();
    }

    Bytes output(1 << 20);
    bool right = true;
    const auto unpackOurs = [&] {
        for (size_t i = 0; i < blocks.size(); ++i)
            right &= UnPack_K(ours[i]).Unpack(output) && output[blocks[i].size() - 1] == blocks[i].back();
    };
    const auto unpackTheirs = [&] {
        for (size_t i = 0; i < blocks.size(); ++i)
            right &= LZ4_decompress_safe(reinterpret_cast<const char*>(theirs[i].data()), reinterpret_cast<char*>(output.data()),
                                         static_cast<int>(theirs[i].size()), static_cast<int>(output.size())) > 0;
    };
    double our = 1e9, their = 1e9;
    for (int run = 0; run < 60; ++run) {  // in turns, so that both meet the same disturbances
        KeepBest(our, unpackOurs);
        KeepBest(their, unpackTheirs);
    }
    std::printf("packed to %.0f %% (lz4: %.0f %%); %.2f GB/s, lz4 %.2f GB/s, ratio %.2f (at least 0.75)\n",
                100.0 * ourSize / size, 100.0 * theirSize / size, size / our / 1e9, size / their / 1e9, their / our);
    return right && their / our >= 0.75 ? 0 : 1;
}
