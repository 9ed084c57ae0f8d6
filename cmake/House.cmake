# How every library, program and test of the house is built.

add_library(house INTERFACE)
target_include_directories(house INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_options(house INTERFACE -Wall -Wextra)
target_compile_definitions(house INTERFACE QT_NO_KEYWORDS)
target_link_libraries(house INTERFACE Qt6::Core)

# The common standard and Qt Core headers, compiled once and shared by all libraries of the house.
add_library(house_pch OBJECT ${CMAKE_SOURCE_DIR}/cmake/pch.cpp)
target_link_libraries(house_pch PUBLIC house)
target_precompile_headers(house_pch PRIVATE
    <algorithm> <cmath> <cstdint> <functional> <map> <memory> <optional> <string> <unordered_map> <utility> <vector>
    <QByteArray> <QDateTime> <QHash> <QIODevice> <QList> <QString> <QStringList> <QVariant> <platform/base/Literals.h>)

# nv_library(NAME [FOLDERS folder...] [LINK library...]): the library of the current folder, from all its sources but
# main.cpp, and from all sources in and below the named subfolders.
function(nv_library name)
    cmake_parse_arguments(arg "" "" "FOLDERS;LINK" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    foreach(folder IN LISTS arg_FOLDERS)
        file(GLOB_RECURSE more CONFIGURE_DEPENDS ${folder}/*.cpp)
        list(APPEND sources ${more})
    endforeach()
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    if(NOT sources) # a room still empty or of headers alone
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE house ${arg_LINK})
        return()
    endif()
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC house ${arg_LINK})
    target_precompile_headers(${name} REUSE_FROM house_pch)
endfunction()

# nv_program(NAME [LINK library...]): the program whose main function is the current folder's main.cpp. All
# programs stand in one folder, where they find their translations; the target "programs" makes them all.
set(NV_PROGRAMS ${CMAKE_BINARY_DIR}/programs)
add_custom_target(programs)
function(nv_program name)
    cmake_parse_arguments(arg "" "" "LINK" ${ARGN})
    add_executable(${name} main.cpp)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${NV_PROGRAMS})
    add_dependencies(programs ${name})
    target_link_libraries(${name} PRIVATE ${arg_LINK})
    target_precompile_headers(${name} REUSE_FROM house_pch)
endfunction()

# nv_test(NAME [LINK library...] [TIMEOUT seconds]): the test program of the current folder, from all its sources.
function(nv_test name)
    cmake_parse_arguments(arg "" "TIMEOUT" "LINK" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    if(NOT sources)
        return()
    endif()
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${arg_LINK} tests_support GTest::gmock)
    target_precompile_headers(${name} REUSE_FROM house_pch)
    # Optimising the tests' own code takes longer than it ever saves.
    target_compile_options(${name} PRIVATE -include tests/support/Printing.h $<$<CONFIG:Release>:-Og>)
    add_test(NAME ${name} COMMAND ${name})
    if(NOT arg_TIMEOUT)
        set(arg_TIMEOUT 300)
    endif()
    set_tests_properties(${name} PROPERTIES TIMEOUT ${arg_TIMEOUT} ENVIRONMENT "QT_QPA_PLATFORM=offscreen;LC_ALL=C.UTF-8;TZ=Europe/Bucharest")
endfunction()

# nv_pages(LIBRARY PREFIX [file...]): the files of the current folder's "pages", and those named, become part of the library
# under ":/PREFIX/", so that a program serves them from itself.
function(nv_pages library prefix)
    file(GLOB files CONFIGURE_DEPENDS pages/*)
    foreach(file IN LISTS files ARGN)
        get_filename_component(name ${file} NAME)
        set_source_files_properties(${file} PROPERTIES QT_RESOURCE_ALIAS ${name})
    endforeach()
    qt_add_resources(${library} ${prefix} PREFIX /${prefix} FILES ${files} ${ARGN})
endfunction()
