# Read by ctest. These need the clipboard and the topmost window, of which tests that run at once have one.
foreach(test IN LISTS view_tests_TESTS)
    if(test MATCHES "^DroppedDrawings")
        set_tests_properties(${test} PROPERTIES RUN_SERIAL TRUE)
    endif()
endforeach()
