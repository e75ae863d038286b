# The platform layer stands on Debian's libraries; nothing above it links them.
pkg_check_modules(SDL2 REQUIRED IMPORTED_TARGET sdl2)
pkg_check_modules(X11 REQUIRED IMPORTED_TARGET x11)
pkg_check_modules(EPOXY REQUIRED IMPORTED_TARGET epoxy)
pkg_check_modules(PNG REQUIRED IMPORTED_TARGET libpng)
pkg_check_modules(MOVIES REQUIRED IMPORTED_TARGET libavformat libavcodec libavutil libswscale libswresample)
pkg_check_modules(SPIRV_CROSS REQUIRED IMPORTED_TARGET spirv-cross-c-shared)

# Archives that name each other in this order; Debian's CMake files of glslang ask for more than is installed.
set(GLSLANG_LIBRARIES glslang MachineIndependent GenericCodeGen OSDependent OGLCompiler HLSL SPIRV
                      glslang-default-resource-limits SPIRV-Tools-opt SPIRV-Tools)

add_house_library(platform platform)
target_include_directories(platform PUBLIC "${CMAKE_SOURCE_DIR}")
target_link_libraries(platform PUBLIC Threads::Threads PRIVATE PkgConfig::SDL2 PkgConfig::X11 PkgConfig::EPOXY PkgConfig::PNG
                      PkgConfig::MOVIES PkgConfig::SPIRV_CROSS ${GLSLANG_LIBRARIES})
if(KUVON_CHECKED)
  target_compile_definitions(platform PRIVATE KUVON_CHECKED)  # the graphics device reports its misuse
  # The library was built without type information, which this check asks for.
  set_source_files_properties(platform/ShaderCompiler.cpp PROPERTIES COMPILE_OPTIONS -fno-sanitize=vptr)
endif()

# What comes with the program lies beside it: shader sources and default settings.
file(MAKE_DIRECTORY "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}")
file(CREATE_LINK "${CMAKE_SOURCE_DIR}/LIBPC_Common" "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/LIBPC_Common" SYMBOLIC)
