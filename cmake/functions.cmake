# Sources are found by looking: a new file needs no entry anywhere.

# Adds those of the given folders that have a CMakeLists.txt; without arguments, all such sub-folders that are left.
function(wrenfel_add_folders)
    get_property(added DIRECTORY PROPERTY SUBDIRECTORIES)
    set(folders ${ARGN})
    if(NOT folders)
        set(folders *)
    endif()
    foreach(folder IN LISTS folders)
        file(GLOB lists CONFIGURE_DEPENDS ${folder}/CMakeLists.txt)
        foreach(list IN LISTS lists)
            cmake_path(GET list PARENT_PATH path)
            if(NOT path IN_LIST added)
                add_subdirectory(${path})
            endif()
        endforeach()
    endforeach()
endfunction()

# Sets `out` to the C++ files below the current folder, fuzz and demo programs aside.
function(wrenfel_sources out)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.h)
    list(FILTER files EXCLUDE REGEX "(^|/)(fuzz|demo)/")
    set(${out} ${files} PARENT_SCOPE)
endfunction()

# Headers of libraries take half of each build, unless they are read once for a whole target. These are those that most
# files include; whole modules would cost more than they save.
set(headers_of_all <QDir> <QFileInfo> <QHash> <QRegularExpression> <QSet> <QStringList>
    <algorithm> <deque> <functional> <map> <memory> <numeric> <optional> <unordered_map> <unordered_set> <vector>)
set(headers_of_widgets <QApplication> <QCheckBox> <QComboBox> <QGridLayout> <QHeaderView> <QKeyEvent> <QLabel> <QLineEdit>
    <QPainter> <QPointer> <QPushButton> <QTabWidget> <QTimer> <QVariant>)
set(headers_of_tests <gmock/gmock.h> <gtest/gtest.h> <random>)

# Has these headers read once for `target`. Files go on including what they use: the preset `asan` reads them one by one.
function(wrenfel_precompile target)
    if(WRENFEL_PRECOMPILE)
        target_precompile_headers(${target} ${ARGN})
    endif()
endfunction()

# Has the files of each folder compiled eight at a time, as headers of our own cost more than the files themselves. So a
# name in an unnamed namespace must be the only one in its folder; further arguments are files that stay alone.
function(wrenfel_unite target)
    if(NOT WRENFEL_UNITE)
        return()
    endif()
    get_target_property(sources ${target} SOURCES)
    list(FILTER sources INCLUDE REGEX "^[a-z].*\\.cpp$")
    list(REMOVE_ITEM sources ${ARGN})
    foreach(source IN LISTS sources)
        cmake_path(GET source PARENT_PATH folder)
        string(MAKE_C_IDENTIFIER "in_${folder}" folder)
        math(EXPR ${folder} "${${folder}} + 1")
        math(EXPR part "(${${folder}} - 1) / 8")
        set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder}_${part})
    endforeach()
    set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
    target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>) # takes them for headers
endfunction()

# A GoogleTest program of all files in the current folder. `support` is the library with its fixtures, and says which
# headers are read once; further arguments are libraries to link.
function(wrenfel_add_tests name support)
    wrenfel_sources(sources)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${support} ${ARGN})
    wrenfel_precompile(${name} REUSE_FROM ${support})
    wrenfel_unite(${name})
    gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
        PROPERTIES TIMEOUT 900)
endfunction()
