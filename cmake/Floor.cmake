# floor(NAME USES LIBRARY... [DESKTOP] [THREADS])
#
# One folder of Velmora_Desk/ as a library, and the folder of the same name in tests/ as its test program NAMETests.
# DESKTOP: its tests need a display, a session bus and sound; they get private ones.
# THREADS: its tests also run under the thread sanitizer (./test tsan).
function(floor name)
    cmake_parse_arguments(arg "DESKTOP;THREADS" "" "USES" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS Velmora_Desk/${name}/*.cpp Velmora_Desk/${name}/*.h)
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/Velmora_Desk)
    target_link_libraries(${name} PUBLIC ${arg_USES})
    run_moc_again(${name})
    tests_of(${name} ${ARGN})
endfunction()

# The test program of a folder whose library is declared elsewhere.
function(tests_of name)
    cmake_parse_arguments(arg "DESKTOP;THREADS" "" "USES" ${ARGN})
    file(GLOB tests CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${name}/*.cpp ${PROJECT_SOURCE_DIR}/tests/${name}/*.h)
    if(NOT tests)
        return()
    endif()
    add_executable(${name}Tests ${tests})
    target_link_libraries(${name}Tests PRIVATE ${name} TestSupport)
    target_compile_options(${name}Tests PRIVATE -O0) # their own code runs once: it shall build fast
    run_moc_again(${name}Tests)
    set(command $<TARGET_FILE:${name}Tests>)
    if(arg_DESKTOP)
        list(PREPEND command ${PROJECT_SOURCE_DIR}/tests/support/with-desktop)
    endif()
    add_test(NAME ${name} COMMAND ${command})
    if(arg_DESKTOP)
        set_tests_properties(${name} PROPERTIES RESOURCE_LOCK desktop) # one after another, so that none has to hurry
    endif()
    if(arg_THREADS)
        set_tests_properties(${name} PROPERTIES LABELS threads)
    endif()
endfunction()

# CMake 3.25 runs moc when a file has changed that it knew before, but not when a file is new.
function(run_moc_again target)
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
endfunction()

add_subdirectory(tests/support)
