# Generates message classes from the schemas in a folder. Schemas and generated headers are named by their path from the
# source folder: import "protocol/sharedAsset.proto", #include "protocol/sharedAsset.pb.h".

# pellavo_messages(name [LINKS …]): a library of all *.proto files in the current folder.
function(pellavo_messages name)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    set(generated "${CMAKE_BINARY_DIR}/generated")
    file(GLOB schemas CONFIGURE_DEPENDS RELATIVE "${CMAKE_SOURCE_DIR}" *.proto)
    # Compile some twenty schemas together, which takes as long as five on their own. The batch of a schema depends on
    # its name, so that a new schema doesn't move the others.
    list(LENGTH schemas count)
    math(EXPR last "${count} / 20")
    set(sources)
    foreach(schema ${schemas})
        string(REGEX REPLACE "\\.proto$" "" stem "${schema}")
        add_custom_command(
            OUTPUT "${generated}/${stem}.pb.cc" "${generated}/${stem}.pb.h"
            COMMAND protobuf::protoc "--proto_path=${CMAKE_SOURCE_DIR}" "--cpp_out=${generated}"
                "--dependency_out=${generated}/${stem}.d" "${CMAKE_SOURCE_DIR}/${schema}"
            # protoc doesn't escape spaces in paths. Without this, a path would end at its first space, and every build
            # would compile everything again.
            COMMAND sed -i [[s/ /\\ /g; s/^\\ / /; s/:\\ /: /; s/\\ \\$/ \\/]] "${generated}/${stem}.d"
            DEPENDS "${CMAKE_SOURCE_DIR}/${schema}"
            DEPFILE "${generated}/${stem}.d"
            COMMENT "Schema ${schema}"
            VERBATIM)
        list(APPEND sources "${generated}/${stem}.pb.h")

        string(MD5 hash "${stem}")
        string(SUBSTRING "${hash}" 0 6 number)
        math(EXPR batch "0x${number} % (${last} + 1)")
        # Rename two tables that have the same names in all generated sources.
        string(APPEND batch_${batch}
            "#define schemas schemas_${hash}\n"
            "#define file_default_instances instances_${hash}\n"
            "#include \"${stem}.pb.cc\"\n"
            "#undef schemas\n"
            "#undef file_default_instances\n")
    endforeach()
    foreach(batch RANGE ${last})
        set(source "${generated}/${name}/${batch}.cc")
        file(CONFIGURE OUTPUT "${source}" CONTENT "${batch_${batch}}" @ONLY)
        list(APPEND sources "${source}")
    endforeach()

    add_library(${name} STATIC ${sources})
    target_include_directories(${name} SYSTEM PUBLIC "${generated}")
    target_link_libraries(${name} PUBLIC protobuf::libprotobuf ${ARG_LINKS})
    # Leave out debug information and sanitizers: nobody looks for faults in generated code, and it compiles much faster
    # without them.
    target_compile_options(${name} PRIVATE -w -g0 -fno-sanitize=all)
    set_target_properties(${name} PROPERTIES CXX_CLANG_TIDY "")
    # Some fields that are marked as deprecated are still read. The mark is meant for code that sets them.
    target_compile_options(${name} INTERFACE -Wno-deprecated-declarations)
    target_precompile_headers(${name} PRIVATE
        <google/protobuf/map.h>
        <google/protobuf/map_entry.h>
        <google/protobuf/map_field_inl.h>
        <google/protobuf/generated_message_reflection.h>
        <google/protobuf/reflection_ops.h>
        <google/protobuf/unknown_field_set.h>
        <google/protobuf/wire_format.h>)
endfunction()
