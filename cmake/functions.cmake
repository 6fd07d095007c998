# Sources are found by looking: a new file needs no entry anywhere.

# Adds those of the given folders that have a CMakeLists.txt; without arguments, all such sub-folders.
function(wrenfel_add_folders)
    set(folders ${ARGN})
    if(NOT folders)
        set(folders *)
    endif()
    foreach(folder IN LISTS folders)
        file(GLOB lists CONFIGURE_DEPENDS ${folder}/CMakeLists.txt)
        foreach(list IN LISTS lists)
            cmake_path(GET list PARENT_PATH path)
            add_subdirectory(${path})
        endforeach()
    endforeach()
endfunction()

# Sets `out` to the C++ files below the current folder, fuzz and demo programs aside.
function(wrenfel_sources out)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.h)
    list(FILTER files EXCLUDE REGEX "(^|/)(fuzz|demo)/")
    set(${out} ${files} PARENT_SCOPE)
endfunction()

# A GoogleTest program of all files in the current folder; further arguments are libraries to link.
function(wrenfel_add_tests name)
    wrenfel_sources(sources)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARGN} test_support)
    gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
        PROPERTIES TIMEOUT 900)
endfunction()
