# What every target of the game shares: warnings, precompiled headers, and libraries whose
# self-registering types survive linking.

# Set up for gcc's precompiled headers.
find_program(CCACHE ccache)
if(CCACHE AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    set(CMAKE_C_COMPILER_LAUNCHER "${CMAKE_SOURCE_DIR}/cmake/compile")
    set(CMAKE_CXX_COMPILER_LAUNCHER "${CMAKE_SOURCE_DIR}/cmake/compile")
endif()

# In a program that is given away, nothing is left that nobody calls, and its addresses are packed: 3 MB less in memory.
# mold can't do the latter, and links in a fifth of the time.
option(PELLAVO_SMALL_PROGRAM "Links for players, not for developers" OFF)
find_program(MOLD mold)
if(PELLAVO_SMALL_PROGRAM)
    add_link_options(-Wl,--gc-sections,-z,pack-relative-relocs)
elseif(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# Libraries name their objects instead of holding copies, which saves a second of each link.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qT <TARGET> <LINK_FLAGS> <OBJECTS>")

# The compiler tidies up its memory while it works, which costs a tenth of its time and saves next to nothing.
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND NOT CMAKE_CXX_CLANG_TIDY)
    add_compile_options($<$<COMPILE_LANGUAGE:CXX>:--param=ggc-min-heapsize=600000>)
endif()

# Single-precision results must not depend on the compiler's taste for fused multiply-add.
add_compile_options(-ffp-contract=off)

# Checkouts share compiled objects, so a message names a file as it lies in the project, not in the checkout that compiled it.
add_compile_options("-ffile-prefix-map=${CMAKE_SOURCE_DIR}/=")

# Lets ccache answer for sources that use a precompiled header.
add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fpch-preprocess>)

add_library(pellavo_options INTERFACE)
target_include_directories(pellavo_options INTERFACE "${CMAKE_SOURCE_DIR}")
# SDL wants it, and a precompiled header serves only those that agree.
target_compile_definitions(pellavo_options INTERFACE _REENTRANT)
target_compile_options(pellavo_options INTERFACE -Wall -Wextra -Werror -Wnon-virtual-dtor -Wno-missing-field-initializers)
# gcc 13 and 14 take what a function finds for a part of the name that it was given. And many a service or feature has an
# Init of its own, beside the one that only its registry calls.
if(CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 13)
    target_compile_options(pellavo_options INTERFACE -Wno-dangling-reference -Wno-overloaded-virtual)
endif()
# Clang doesn't know all that is switched off for gcc. It warns of a capture that only some uses of a template need, and of
# typeid(*pointer).
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    target_compile_options(pellavo_options INTERFACE
        -Wno-unknown-warning-option -Wno-unused-lambda-capture -Wno-potentially-evaluated-expression)
endif()

# Neighbours compile together, this many at a time: more make a clean build quicker and a changed source slower.
# 2 or 4 are for whoever changes sources all day.
set(PELLAVO_BATCH 16 CACHE STRING "Sources that compile together")

# pellavo_batches(list): puts sources that include their neighbours in place of those in the list. Small folders share a
# batch; one that doesn't fit any more begins the next, so that a new source disturbs few others. Their text is the same in
# every checkout, so that ccache finds them.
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

# pellavo_precompile(target text [library…]): the target's sources begin with cmake/<text>.h, compiled once for all that
# share it, with what the libraries define.
function(pellavo_precompile target text)
    if(NOT TARGET ${text})
        file(CONFIGURE OUTPUT "${CMAKE_BINARY_DIR}/${text}.cpp" CONTENT "" @ONLY)
        add_library(${text} OBJECT "${CMAKE_BINARY_DIR}/${text}.cpp")
        target_link_libraries(${text} PRIVATE pellavo_options ${ARGN})
        target_precompile_headers(${text} PRIVATE "${CMAKE_SOURCE_DIR}/cmake/${text}.h")
    endif()
    target_precompile_headers(${target} REUSE_FROM ${text})
endfunction()

# pellavo_library(name [SOURCES …] [EXCLUDE regex …] [LINKS …] [INTERNAL …] [BEGINS text] [BATCHES]): a static library of
# all sources below the current folder. EXCLUDE: of their paths from there. LINKS show in its headers, INTERNAL only in its
# sources. BEGINS: what they are compiled with, a header in cmake/. BATCHES: they compile together with their neighbours.
# Link to `name`: it brings every object file along, so that types which register themselves are there.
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
        # In a batch, a source looks like a header to the compiler.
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
