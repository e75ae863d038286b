# The platform layer stands on Debian's libraries; nothing above it links them.
pkg_check_modules(SDL2 REQUIRED IMPORTED_TARGET sdl2)

add_house_library(platform platform)
target_include_directories(platform PUBLIC "${CMAKE_SOURCE_DIR}")
target_link_libraries(platform PUBLIC Threads::Threads PRIVATE PkgConfig::SDL2)

# What comes with the program lies beside it: shader sources and default settings.
file(MAKE_DIRECTORY "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}")
file(CREATE_LINK "${CMAKE_SOURCE_DIR}/LIBPC_Common" "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/LIBPC_Common" SYMBOLIC)
