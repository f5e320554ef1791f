# The project's folders are object libraries, so the linker never drops a class that registers itself.

# The heavy headers, precompiled once for all folders.
function(house_heavy header)
    file(WRITE ${CMAKE_BINARY_DIR}/heavy.cpp "")
    add_library(heavy OBJECT ${CMAKE_BINARY_DIR}/heavy.cpp)
    target_precompile_headers(heavy PRIVATE ${header})
endfunction()

# Several files compiled as one take half the time. The sanitized build compiles each file alone, so it finds a missing
# include. A variable called `declaration` gets a name of its own in each file.
# The groups follow from the files' paths alone: a new file joins a group and moves no other. A folder that grows gets
# twice as many groups, each of them half of a former one.
function(house_unity folder)
    list(LENGTH ARGN count)
    set(groups 1)
    while(count GREATER ${HOUSE_UNITY})
        math(EXPR groups "${groups} * 2")
        math(EXPR count "(${count} + 1) / 2")
    endwhile()
    foreach(source IN LISTS ARGN)
        file(RELATIVE_PATH path ${CMAKE_SOURCE_DIR} ${source})
        string(SHA1 hash ${path})
        string(SUBSTRING ${hash} 0 8 hash)
        math(EXPR group "0x${hash} % ${groups}")
        set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
    endforeach()
    set_target_properties(${folder} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP UNITY_BUILD_UNIQUE_ID declaration)
endfunction()

# Makes an object library of every source below a folder, except main.cpp. An empty folder gives none.
function(house_folder folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(REMOVE_ITEM sources ${CMAKE_SOURCE_DIR}/${folder}/main.cpp)
    if(sources)
        add_library(${folder} OBJECT ${sources})
        if(HOUSE_UNITY AND NOT HOUSE_SANITIZE AND NOT HOUSE_FUZZ)
            house_unity(${folder} ${sources})
        endif()
        target_precompile_headers(${folder} REUSE_FROM heavy)
    endif()
endfunction()

function(house_link target)
    foreach(folder IN LISTS ARGN)
        if(TARGET ${folder})
            target_link_libraries(${target} PRIVATE ${folder})
        endif()
    endforeach()
endfunction()

function(house_program name main)
    if(EXISTS ${CMAKE_SOURCE_DIR}/${main})
        add_executable(${name} ${main})
        target_precompile_headers(${name} REUSE_FROM heavy)
        house_link(${name} ${ARGN})
        if(TARGET resources)
            add_dependencies(${name} resources)
        endif()
    endif()
endfunction()

# Makes the bundles that tests download, beside the folder of the programs.
function(house_bundles folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*)
    file(GLOB tools CONFIGURE_DEPENDS tools/*.py)
    file(GLOB bundles LIST_DIRECTORIES ON CONFIGURE_DEPENDS ${folder}/*)
    set(out ${CMAKE_BINARY_DIR}/bundles)
    add_custom_command(OUTPUT ${out}/assets.xml DEPENDS ${sources} ${tools}
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${out}
        COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/tools/bundle.py ${out} 3 ${bundles} VERBATIM)
    add_custom_target(bundles DEPENDS ${out}/assets.xml)
endfunction()

# One program with every test; each case runs in a process of its own.
function(house_tests folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/fuzz/")
    if(NOT sources)
        return()
    endif()
    add_executable(tests ${sources})
    target_precompile_headers(tests PRIVATE [["tests/support/pch.h"]])
    target_link_libraries(tests PRIVATE GTest::gtest GTest::gmock)
    house_link(tests ${ARGN})
    if(TARGET resources)
        add_dependencies(tests resources bundles)
    endif()
    include(GoogleTest)
    # On a Russian system the client would speak Russian, and most tests expect English.
    gtest_discover_tests(tests NO_PRETTY_VALUES DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
        PROPERTIES TIMEOUT 600 ENVIRONMENT LC_ALL=C.UTF-8)
endfunction()

# A program for each file: NAME [-max_total_time=SECONDS] [FOLDER OF EXAMPLES]
function(house_fuzzers folder)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    foreach(source IN LISTS sources)
        get_filename_component(name ${source} NAME_WE)
        add_executable(${name} ${source})
        target_precompile_headers(${name} REUSE_FROM heavy)
        target_link_options(${name} PRIVATE -fsanitize=fuzzer)
        house_link(${name} ${ARGN})
    endforeach()
endfunction()

function(house_benchmarks folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(sources)
        add_executable(benchmarks ${sources})
        target_precompile_headers(benchmarks REUSE_FROM heavy)
        target_link_libraries(benchmarks PRIVATE benchmark::benchmark benchmark::benchmark_main)
        house_link(benchmarks ${ARGN})
        if(TARGET resources)
            add_dependencies(benchmarks resources)
        endif()
    endif()
endfunction()

# Makes what the client ships, in the build folder: from resources/, and from what lies beside the code of the given
# folders. Also draws the images that the game server for development adds, if anything has changed from which they are
# drawn.
function(house_resources)
    set(keepsakes ${CMAKE_BINARY_DIR}/keepsakes)
    file(GLOB sources CONFIGURE_DEPENDS localserver/keepsakes/* resources/sprites/icons/*.svg)
    # Debian's own Python has the packages that these scripts use.
    add_custom_command(OUTPUT ${keepsakes}/drawn
        DEPENDS ${sources} resources/sprites/logo/emblem.svg game/cards/sprites/cards/cards.txt
                tools/keepsakes.py tools/svg.py tools/symbols.py
        COMMAND /usr/bin/python3 tools/keepsakes.py ${keepsakes} localserver/keepsakes
        COMMAND ${CMAKE_COMMAND} -E touch ${keepsakes}/drawn
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Gifts and awards" VERBATIM)
    # Drawn by the code that also draws the faces of the development server's players.
    set(drawn ${CMAKE_BINARY_DIR}/drawn)
    add_executable(faces tools/faces.cpp localserver/Picture.cpp)
    target_precompile_headers(faces REUSE_FROM heavy)
    add_custom_command(OUTPUT ${drawn}/done DEPENDS faces
        COMMAND faces ${drawn}/faces
        COMMAND ${CMAKE_COMMAND} -E touch ${drawn}/done COMMENT "Faces" VERBATIM)
    add_custom_target(resources DEPENDS ${keepsakes}/drawn ${drawn}/done
        COMMAND /usr/bin/python3 tools/resources.py ${CMAKE_BINARY_DIR}/resources resources ${ARGN} ${drawn}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Resources" VERBATIM)
endfunction()
