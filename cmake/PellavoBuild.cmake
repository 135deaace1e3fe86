# What every target of the game shares: warnings, precompiled headers, and libraries whose
# self-registering types survive linking.

# cmake/compile sets up ccache for gcc's precompiled headers, so it is only for gcc.
find_program(CCACHE ccache)
if(CCACHE AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    set(CMAKE_C_COMPILER_LAUNCHER "${CMAKE_SOURCE_DIR}/cmake/compile")
    set(CMAKE_CXX_COMPILER_LAUNCHER "${CMAKE_SOURCE_DIR}/cmake/compile")
endif()

# For players, unused functions are left out and relocations are packed, which saves 3 MB of memory. For developers,
# mold links in a fifth of the time, but it can't pack relocations.
option(PELLAVO_SMALL_PROGRAM "Links for players, not for developers" OFF)
find_program(MOLD mold)
if(PELLAVO_SMALL_PROGRAM)
    add_link_options(-Wl,--gc-sections,-z,pack-relative-relocs)
elseif(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# Let libraries refer to their object files instead of holding copies. This saves a second of each link.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qT <TARGET> <LINK_FLAGS> <OBJECTS>")

# Make gcc collect garbage less often: that takes a tenth of its time and saves next to no memory.
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND NOT CMAKE_CXX_CLANG_TIDY)
    add_compile_options($<$<COMPILE_LANGUAGE:CXX>:--param=ggc-min-heapsize=600000>)
endif()

# Single-precision results must not depend on whether a compiler uses fused multiply-add.
add_compile_options(-ffp-contract=off)

# Use paths relative to the project in messages. Checkouts share compiled objects, so a full path could belong to
# another checkout.
add_compile_options("-ffile-prefix-map=${CMAKE_SOURCE_DIR}/=")

# Lets ccache cache sources that use a precompiled header.
add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fpch-preprocess>)

add_library(pellavo_options INTERFACE)
target_include_directories(pellavo_options INTERFACE "${CMAKE_SOURCE_DIR}")
# SDL requires this definition. All targets need it, because a precompiled header works only for targets with the same
# definitions.
target_compile_definitions(pellavo_options INTERFACE _REENTRANT)
target_compile_options(pellavo_options INTERFACE -Wall -Wextra -Werror -Wnon-virtual-dtor -Wno-missing-field-initializers)
# gcc 13 and 14 warn of a dangling reference when a function takes a name and returns a reference to what it has found.
# They also warn of services and features with an Init of their own, beside the one that only their registry calls.
if(CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 13)
    target_compile_options(pellavo_options INTERFACE -Wno-dangling-reference -Wno-overloaded-virtual)
endif()
# Clang doesn't know all warnings that are switched off for gcc. It also warns of a capture that only some uses of a
# template need, and of typeid(*pointer).
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    target_compile_options(pellavo_options INTERFACE
        -Wno-unknown-warning-option -Wno-unused-lambda-capture -Wno-potentially-evaluated-expression)
endif()

# How many neighbouring sources are compiled together. With more of them, a clean build is faster, and a changed source
# takes longer. Use 2 or 4 if you change sources all day.
set(PELLAVO_BATCH 16 CACHE STRING "Sources that compile together")

# pellavo_batches(list): replaces the sources in the list with batches, which include several neighbours each. Small
# folders share a batch. A folder that doesn't fit begins the next one, so that a new source changes few batches. Their
# text is the same in every checkout, so that ccache finds them.
function(pellavo_batches list)
    if(PELLAVO_BATCH LESS 2)
        return()
    endif()
    set(folders)
    foreach(source ${${list}})
        file(RELATIVE_PATH source "${CMAKE_SOURCE_DIR}" "${source}")
        get_filename_component(folder "${source}" DIRECTORY)
        list(APPEND folders "${folder}")
        list(APPEND "in_${folder}" "${source}")
    endforeach()
    list(REMOVE_DUPLICATES folders)

    set(batches)
    set(held ${PELLAVO_BATCH})
    foreach(folder ${folders})
        list(LENGTH "in_${folder}" count)
        math(EXPR together "${held} + ${count}")
        set(part 0)
        if(together GREATER PELLAVO_BATCH)
            set(held ${PELLAVO_BATCH})
        endif()
        foreach(source ${in_${folder}})
            if(held EQUAL PELLAVO_BATCH)
                set(batch "${folder}/${part}")
                list(APPEND batches "${batch}")
                math(EXPR part "${part} + 1")
                set(held 0)
            endif()
            math(EXPR held "${held} + 1")
            string(APPEND "text_${batch}" "#include \"${source}\"\n")
        endforeach()
    endforeach()

    set(sources)
    foreach(batch ${batches})
        set(source "${CMAKE_BINARY_DIR}/batches/${batch}.cpp")
        file(CONFIGURE OUTPUT "${source}" CONTENT "${text_${batch}}" @ONLY)
        list(APPEND sources "${source}")
    endforeach()
    set(${list} ${sources} PARENT_SCOPE)
endfunction()

# pellavo_precompile(target text [library…]): makes the target's sources begin with cmake/<text>.h. That is compiled
# once for all targets that use it, with the definitions of these libraries.
function(pellavo_precompile target text)
    if(NOT TARGET ${text})
        file(CONFIGURE OUTPUT "${CMAKE_BINARY_DIR}/${text}.cpp" CONTENT "" @ONLY)
        add_library(${text} OBJECT "${CMAKE_BINARY_DIR}/${text}.cpp")
        target_link_libraries(${text} PRIVATE pellavo_options ${ARGN})
        target_precompile_headers(${text} PRIVATE "${CMAKE_SOURCE_DIR}/cmake/${text}.h")
    endif()
    target_precompile_headers(${target} REUSE_FROM ${text})
endfunction()

# pellavo_library(name [SOURCES …] [EXCLUDE regex …] [LINKS …] [INTERNAL …] [BEGINS text] [BATCHES]): a static library
# of all sources below the current folder. EXCLUDE leaves out sources by their path from there. LINKS are libraries that
# its headers use, INTERNAL those that only its sources use. BEGINS is the precompiled header in cmake/ for its sources.
# BATCHES compiles neighbouring sources together. Link to `name`: it includes every object file, so that types which
# register themselves are there.
function(pellavo_library name)
    cmake_parse_arguments(ARG "BATCHES" "BEGINS" "SOURCES;EXCLUDE;LINKS;INTERNAL" ${ARGN})
    if(NOT ARG_SOURCES)
        file(GLOB_RECURSE ARG_SOURCES CONFIGURE_DEPENDS RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}" *.cpp)
        foreach(pattern ${ARG_EXCLUDE})
            list(FILTER ARG_SOURCES EXCLUDE REGEX "${pattern}")
        endforeach()
        list(TRANSFORM ARG_SOURCES PREPEND "${CMAKE_CURRENT_SOURCE_DIR}/")
    endif()
    if(ARG_BATCHES)
        pellavo_batches(ARG_SOURCES)
    endif()
    add_library(${name}_code STATIC ${ARG_SOURCES})
    if(ARG_BATCHES)
        # gcc takes the sources in a batch for headers, and would warn of their anonymous namespaces.
        target_compile_options(${name}_code PRIVATE -Wno-subobject-linkage)
    endif()
    target_link_libraries(${name}_code PUBLIC pellavo_options ${ARG_LINKS} PRIVATE ${ARG_INTERNAL})
    if(NOT ARG_BEGINS)
        set(ARG_BEGINS precompiled)
    endif()
    pellavo_precompile(${name}_code ${ARG_BEGINS})
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE "$<LINK_LIBRARY:WHOLE_ARCHIVE,${name}_code>")
endfunction()
