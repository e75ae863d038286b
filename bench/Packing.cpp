// The unpacker against liblz4, each on its own packed form of the records of the sample game.

#include "Bench.h"
#include "Cast/Hero/Hero.h"
#include "Levels/Yard/Yard.h"
#include "Levels/Yard/YardParts.h"
#include "Pieces/Kit.h"
#include "Resources/Pack_K.h"
#include "Resources/UnPack_K.h"

#include <lz4.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <span>
#include <vector>

namespace {

using Bytes = std::vector<std::byte>;

// One record with both of its packed forms, so that each unpacker works on the same content and
// gives back the same number of bytes.
struct Block {
    Bytes Plain, Ours, Theirs;
};

Bytes PackWithLz4(const Bytes& plain)
{
    // The bound is the longest that lz4 can make of this input, so packing can't run out of room;
    // the buffer is then cut to the length really written.
    Bytes packed(LZ4_compressBound(static_cast<int>(plain.size())));
    packed.resize(LZ4_compress_default(reinterpret_cast<const char*>(plain.data()), reinterpret_cast<char*>(packed.data()),
                                       static_cast<int>(plain.size()), static_cast<int>(packed.size())));
    return packed;
}

/// Those of a class, or all for 0. What packing doesn't make smaller lies in a bigfile as it is, and is left out.
std::vector<Block> PackRecords(const writer::BigFile& file, Name_K ofClass)
{
    std::vector<Block> blocks;
    Pack_K             packer(Pack_K::FastToUnpack);
    for (const writer::Record& record : file.Records) {
        const Bytes& plain = record.Data.Bytes;
        if (ofClass != 0 && record.Class != ofClass)
            continue;
        // Only our packed size decides. A record that we can't shrink is left out for lz4 too, and
        // one that lz4 makes larger stays in and counts with that size.
        if (const auto packed = packer.Pack(plain); packed.size() < plain.size())
            blocks.push_back({ plain, Bytes(packed.begin(), packed.end()), PackWithLz4(plain) });
    }
    return blocks;
}

bool UnpackOurs(const Block& block, std::span<std::byte> output)
{
    // The unpacker is made anew for each block, so setting it up is part of the measured time.
    return UnPack_K(block.Ours).Unpack(output);
}

bool UnpackTheirs(const Block& block, std::span<std::byte> output)
{
    // Gives the number of bytes written, or a negative number for malformed input. The output's
    // size is only an upper limit here, as the shared buffer may be longer than the record.
    return LZ4_decompress_safe(reinterpret_cast<const char*>(block.Theirs.data()), reinterpret_cast<char*>(output.data()),
                               static_cast<int>(block.Theirs.size()), static_cast<int>(output.size()))
         > 0;
}

/// Our speed as a share of theirs; 0 when we unpack something else than was packed.
double Compare(const char* title, const std::vector<Block>& blocks)
{
    double size = 0, ourSize = 0, theirSize = 0;
    Bytes  output;
    for (const Block& block : blocks) {
        // Grows to the largest block and never shrinks, so nothing is allocated once the clock
        // runs.
        output.resize(std::max(output.size(), block.Plain.size()));
        // This pass isn't timed: the comparison with the plain bytes would otherwise count as
        // unpacking.
        if (!UnpackOurs(block, output) || !std::equal(block.Plain.begin(), block.Plain.end(), output.begin()))
            return 0;
        size += static_cast<double>(block.Plain.size());
        ourSize += static_cast<double>(block.Ours.size());
        theirSize += static_cast<double>(block.Theirs.size());
    }

    // Times one pass over all blocks rather than single ones, as a small record takes too short a
    // time for the clock.
    const auto keepBest = [&](double& best, auto unpack) {
        const auto start = std::chrono::steady_clock::now();
        for (const Block& block : blocks)
            unpack(block, output);
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    };
    double our = 1e9, their = 1e9;
    for (int run = 0; run < 100; ++run) {  // in turns, so that both meet the same disturbances
        keepBest(our, UnpackOurs);
        keepBest(their, UnpackTheirs);
    }
    // Speeds count plain bytes, not packed ones: 50 MB unpacked in 0.02 s are 2.5 GB/s. The ratio
    // is their time over ours, so above 1 we are the quicker.
    std::fprintf(Results, "%-9s %4.1f MB packed to %2.0f %% (lz4: %2.0f %%); %.2f GB/s, lz4 %.2f GB/s, ratio %.2f\n", title, size / 1e6,
                 100 * ourSize / size, 100 * theirSize / size, size / our / 1e9, size / their / 1e9, their / our);
    return their / our;
}

}  // namespace

int main()
{
    Level yard("YARD");
    AddMaterials(yard);
    BuildYardScenery(yard);
    LightYard(yard);
    yard.AddFigure("HERO", MakeHeroBody({ 1, 0, 0 }));
    const writer::BigFile& file = yard.File;
    // These two lines are printed for information; their ratios are dropped, and only the run over
    // all records decides the exit code.
    for (const char* className : { "Mesh_K", "Bitmap_K" })
        Compare(className, PackRecords(file, K_NameCrc(className)));
    const double ratio = Compare("all", PackRecords(file, 0));
    std::fprintf(Results, "all of them: at least 0.75\n");
    // The 0 that Compare gives for wrong output falls below the limit as well, so it fails the
    // benchmark just as slowness does.
    return ratio >= 0.75 ? 0 : 1;
}
