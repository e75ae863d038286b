#pragma once

#include "Writer/Block.h"

#include <deque>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

/// Writes the files that the game loads. Everything here is made from the formats alone: no loader is asked, so that
/// writer and loader prove each other.
namespace writer {

/// One resource on its way into a file.
struct Record {
    /// The object's own name, where it isn't that of the resource: others may share it.
    void SetObjectName(std::string_view name);

    Name_K Class = 0;
    Name_K Name  = 0;
    Block  Links;
    Block  Data;
};

/// The resources of one bigfile, in the order in which they are loaded.
class BigFile {
public:
    /// A resource with its links; its data block is filled by the caller. The reference stays good.
    Record& Add(std::string_view className, std::string_view name, std::initializer_list<std::string_view> links = {});
    Record& Add(std::string_view className, Name_K name, std::span<const Name_K> links = {});

    std::vector<std::byte> Build() const;
    /// The form in which each resource can be read by itself.
    std::vector<std::byte> BuildIndexed() const;

    /// To a real path, with its missing folders. False when it can't be written.
    bool Save(const std::string& path) const;
    bool SaveIndexed(const std::string& path) const;

    std::string Version   = "v1.06.63.02 Kuvon bigfile";
    bool        Packed    = false;    ///< data blocks that get smaller are packed
    size_t      ChunkSize = 1 << 20;  ///< a chunk ends with the record that reaches it

    std::deque<Record> Records;

    /// In the form for single resources: which others are read together with one.
    std::map<Name_K, std::vector<Name_K>> Companions;
};

bool SaveFile(const std::string& path, std::span<const std::byte> bytes);

}  // namespace writer
