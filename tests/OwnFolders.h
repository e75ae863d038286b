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
        for (const char* name : { "XDG_DATA_HOME", "XDG_CONFIG_HOME", "TMPDIR" }) {
            const std::filesystem::path folder = Root / name;
            std::filesystem::create_directory(folder);
            setenv(name, folder.c_str(), 1);
        }
    }
    OwnFolders(const OwnFolders&)            = delete;
    OwnFolders& operator=(const OwnFolders&) = delete;
    ~OwnFolders()
    {
        std::error_code ignored;
        std::filesystem::remove_all(Root, ignored);
    }

private:
    std::filesystem::path Root;
};
