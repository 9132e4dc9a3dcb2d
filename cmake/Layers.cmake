# The library has three layers: qmx (the foundation), quor (the runtime) and bindings. A layer is a
# set of OBJECT libraries, one for each folder; an archive would drop files that only register
# themselves.

# kestrimor_folder_name(<variable>): the current folder's path in the project, as a target name.
function(kestrimor_folder_name variable)
    file(RELATIVE_PATH path ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    string(REPLACE "/" "." path ${path})
    set(${variable} ${path} PARENT_SCOPE)
endfunction()

# kestrimor_sources(<layer> <file>... [LIBRARIES <target>...]): adds the current folder to a layer.
function(kestrimor_sources layer)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" LIBRARIES)
    kestrimor_folder_name(name)
    add_library(${name} OBJECT ${arg_UNPARSED_ARGUMENTS})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
    # Unique symbols would be one for all copies of the library in a process.
    target_compile_options(${name} PRIVATE -fno-semantic-interposition $<$<CXX_COMPILER_ID:GNU>:-fno-gnu-unique>)
    # With link-time optimisation, [[gnu::flatten]] would inline across all files, for which no memory is enough.
    target_compile_options(${name} PRIVATE -fno-lto)
    target_link_libraries(${name} PUBLIC Threads::Threads ${arg_LIBRARIES})
    set_property(GLOBAL APPEND PROPERTY kestrimor_${layer}_folders ${name})
endfunction()

# kestrimor_link_layers(<target> <layer>...): a shared library that holds the given layers.
function(kestrimor_link_layers target)
    add_library(${target} SHARED ${PROJECT_SOURCE_DIR}/src/kestrimor_version.cpp)
    foreach(layer IN LISTS ARGN)
        get_property(folders GLOBAL PROPERTY kestrimor_${layer}_folders)
        target_link_libraries(${target} PRIVATE ${folders})
    endforeach()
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
