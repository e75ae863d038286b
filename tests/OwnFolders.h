#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

/// While it lives, saves, caches, the single-instance lock and all data that are written lie in folders that only this
/// run has.
class OwnFolders {
public:
    OwnFolders()
    {
        std::string pattern = (std::filesystem::temp_directory_path() / "brindlemoor-test-XXXXXX").string();
        Root                = mkdtemp(pattern.data());
        Empty();
        for (const char* name : Names)
            setenv(name, (Root / name).c_str(), 1);
    }
    OwnFolders(const OwnFolders&)            = delete;
    OwnFolders& operator=(const OwnFolders&) = delete;
    ~OwnFolders()
    {
        std::error_code ignored;
        std::filesystem::remove_all(Root, ignored);
    }

    /// Nothing that was written is left.
    void Empty() const
    {
        for (const char* name : Names) {
            std::filesystem::remove_all(Root / name);
            std::filesystem::create_directory(Root / name);
        }
    }

private:
    static constexpr const char* Names[] = { "XDG_DATA_HOME", "XDG_CONFIG_HOME", "TMPDIR" };

    std::filesystem::path Root;
};
