# The libraries' headers that nearly every file needs are compiled once: one set for the program, one for its tests.
set(everywhere algorithm atomic chrono condition_variable deque functional future map memory mutex optional ranges span
    stop_token thread QCoreApplication QDateTime QDir QHash QObject QPointer QProperty QRegularExpression QSet QUrl QUuid
    QVariant)
set(in_tests ${everywhere} QProcess QTemporaryDir gmock/gmock.h gtest/gtest.h support/PrintTo.h)

add_compile_options(-pthread) # as some libraries ask for it: precompiled headers need the same options everywhere
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:SHELL:-Xclang -fno-pch-timestamp>") # or the compiler's cache can't keep them
else()
    add_compile_options(-fpch-preprocess) # the same
endif()

function(precompile name)
    file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
    add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/${name}.cpp)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF)
    target_link_libraries(${name} PRIVATE Qt6::Core)
    list(TRANSFORM ARGN REPLACE ".+" "<\\0>")
    target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()

precompile(ProgramHeaders ${everywhere})
precompile(TestHeaders ${in_tests})
target_include_directories(TestHeaders PRIVATE ${PROJECT_SOURCE_DIR}/tests)
target_link_libraries(TestHeaders PRIVATE GTest::gtest GTest::gmock)
target_compile_options(TestHeaders PRIVATE -O0 -g0)

function(program_code target)
    target_precompile_headers(${target} REUSE_FROM ProgramHeaders)
    run_moc_again(${target})
endfunction()

# A test's own code runs once: it shall build fast.
function(test_code target)
    target_precompile_headers(${target} REUSE_FROM TestHeaders)
    target_compile_options(${target} PRIVATE -O0 -g0)
    run_moc_again(${target})
endfunction()

# CMake 3.25 runs moc when a file has changed that it knew before, but not when a file is new.
function(run_moc_again target)
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
endfunction()
