# Compiler and linker settings that hold for every target.

set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# The launcher looks for the core library and the fonts beside itself.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

include_directories(${PROJECT_SOURCE_DIR})
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -fno-semantic-interposition)
add_compile_definitions(QT_DEPRECATED_WARNINGS)
if(WRENFEL_WERROR)
    add_compile_options(-Werror)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${PROJECT_SOURCE_DIR}/tools/ccache)
    add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fpch-preprocess>) # or it stores nothing
endif()

# Quick, but some of its versions make programs that don't start, when what is protected after relocation ends behind
# the last page, and others never end when two segments share a page. So it isn't for what users get.
find_program(MOLD mold)
if(MOLD AND NOT WRENFEL_FUZZ AND CMAKE_BUILD_TYPE STREQUAL "Debug")
    add_link_options(-fuse-ld=mold LINKER:-z,norelro LINKER:-z,separate-loadable-segments)
endif()
