# Read by ctest: asks the test program for its scenarios.
set(program "@CMAKE_RUNTIME_OUTPUT_DIRECTORY@/ScenariosTests")
# For that it needs no desktop.
execute_process(COMMAND "@CMAKE_COMMAND@" -E env INSIDE_DESKTOP=1 QT_QPA_PLATFORM=offscreen ${program} --gtest_list_tests
                OUTPUT_VARIABLE list RESULT_VARIABLE failed)
if(failed)
    add_test(Scenarios ${program})
endif()

string(REGEX REPLACE " *#[^\n]*" "" list "${list}")
string(REGEX MATCHALL "[^ \n]+" words "${list}")
foreach(word ${words})
    if(word MATCHES "\\.$")
        set(suite ${word})
    else()
        add_test(Scenarios.${suite}${word} ${program} --gtest_filter=${suite}${word})
    endif()
endforeach()
