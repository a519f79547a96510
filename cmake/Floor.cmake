# floor(NAME USES LIBRARY... [DESKTOP] [THREADS])
#
# One folder of Velmora_Desk/ as a library, and the folder of the same name in tests/ as its test program NAMETests.
# DESKTOP: its tests need a display, a session bus and sound; they get private ones.
# THREADS: its tests also run under the thread sanitizer (./test tsan).
function(floor name)
    cmake_parse_arguments(arg "DESKTOP;THREADS" "" "USES" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS Velmora_Desk/${name}/*.cpp Velmora_Desk/${name}/*.h)
    list(FILTER sources EXCLUDE REGEX /speech-bridge/) # a library of its own
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/Velmora_Desk)
    target_link_libraries(${name} PUBLIC ${arg_USES})
    program_code(${name})
    tests_of(${name} ${ARGN} USES ${name})
endfunction()

# tests_of(FOLDER USES LIBRARY... [DESKTOP] [THREADS])
#
# A folder of tests/ as a test program: "Views/Home" becomes HomeTests.
function(tests_of folder)
    cmake_parse_arguments(arg "DESKTOP;THREADS" "" "USES" ${ARGN})
    get_filename_component(name ${folder} NAME)
    file(GLOB tests CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${folder}/*.cpp ${PROJECT_SOURCE_DIR}/tests/${folder}/*.h)
    if(NOT tests)
        return()
    endif()
    add_executable(${name}Tests ${tests})
    target_link_libraries(${name}Tests PRIVATE ${arg_USES} TestSupport)
    test_code(${name}Tests)
    if(arg_DESKTOP)
        run_on_own_desktop(${name}Tests)
    endif()
    add_test(NAME ${name} COMMAND ${name}Tests)
    if(arg_THREADS)
        set_tests_properties(${name} PROPERTIES LABELS threads)
    endif()
endfunction()

# However the test program is started, it first starts a desktop for itself.
function(run_on_own_desktop tests)
    target_link_options(${tests} PRIVATE LINKER:--undefined=enterOwnDesktop) # which main() looks for
endfunction()

add_subdirectory(tests/support)
