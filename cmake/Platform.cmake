# The platform layer stands on Debian's libraries; nothing above it links them.
pkg_check_modules(SDL2 REQUIRED IMPORTED_TARGET sdl2)

add_house_library(platform platform)
target_include_directories(platform PUBLIC "${CMAKE_SOURCE_DIR}")
target_link_libraries(platform PUBLIC Threads::Threads PRIVATE PkgConfig::SDL2)
