# The library has three layers: qmx (the foundation), quor (the runtime) and bindings. A layer is an OBJECT library, as
# an archive would drop files that only register themselves.

# kestrimor_layer(<layer> <folder>... [LIBRARIES <target>...]): a layer of all sources in the folders.
function(kestrimor_layer layer)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" LIBRARIES)
    list(TRANSFORM arg_UNPARSED_ARGUMENTS APPEND "/*.cpp" OUTPUT_VARIABLE patterns)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${patterns})
    add_library(${layer}_objects OBJECT ${sources})
    target_include_directories(${layer}_objects PUBLIC ${PROJECT_SOURCE_DIR}/src)
    # Unique symbols would be one for all copies of the library in a process.
    target_compile_options(${layer}_objects PRIVATE -fno-semantic-interposition
        $<$<CXX_COMPILER_ID:GNU>:-fno-gnu-unique>)
    # With link-time optimisation, [[gnu::flatten]] would inline across all files, for which no memory is enough.
    target_compile_options(${layer}_objects PRIVATE -fno-lto)
    target_link_libraries(${layer}_objects PUBLIC Threads::Threads ${arg_LIBRARIES})
endfunction()

# kestrimor_link_layers(<target> <layer>...): a shared library that holds the given layers.
function(kestrimor_link_layers target)
    add_library(${target} SHARED ${PROJECT_SOURCE_DIR}/src/kestrimor_version.cpp)
    list(TRANSFORM ARGN APPEND _objects OUTPUT_VARIABLE layers)
    target_link_libraries(${target} PRIVATE ${layers})
    target_include_directories(${target} PUBLIC $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/src>)
    target_compile_definitions(${target} PRIVATE KESTRIMOR_VERSION="${PROJECT_VERSION}")
    target_compile_features(${target} PUBLIC cxx_std_20)

    # Functions bind locally. Variables do not: hosts assign the hook variables.
    set(exports ${PROJECT_SOURCE_DIR}/cmake/exports.map)
    target_link_options(${target} PRIVATE
        LINKER:-z,nodelete,-z,now LINKER:-Bsymbolic-functions LINKER:--version-script=${exports})
    set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${exports})

    # Clang leaves a sanitizer's runtime for the executable to supply.
    if(NOT (CMAKE_CXX_COMPILER_ID MATCHES Clang AND CMAKE_CXX_FLAGS MATCHES -fsanitize))
        target_link_options(${target} PRIVATE LINKER:-z,defs)
    endif()
endfunction()
