#pragma once

#include "Resources/ResourceObject_K.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Settings that a level designer wrote on an object: lines of a key, most of them with values behind it.
/// Keys are compared without regard to letter case.
class UserDefine_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    /// Entries are separated by ';'. Square brackets are dropped.
    void SetText(std::string_view text);

    const std::vector<std::string>& GetLines() const { return Lines; }
    /// True when a line is the key and nothing else.
    bool HasKey(std::string_view key) const;
    /// The first line that begins with the key, or null.
    const std::string* GetLine(std::string_view key) const;
    const std::string* GetLastLine(std::string_view key) const;
    /// The numbers behind the key, '_' between them, of every line that begins with it: "SPEED12_5" gives 12 and 5.
    /// As many as the target holds; their number.
    int GetKeyValues(std::string_view key, std::span<int> values) const;

private:
    std::vector<std::string> Lines;
};
