# kestrimor_embed(<target> <script>...): lets the target include "<folder>/<script>.h", in which a string holds the
# script's text. For `tools.py` the string is `tools_py`.
function(kestrimor_embed target)
    foreach(script IN LISTS ARGN)
        # A change of the script has CMake run again before the build.
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${script})
        file(READ ${script} text)
        string(MAKE_C_IDENTIFIER ${script} name)
        file(CONFIGURE OUTPUT ${script}.h @ONLY
            CONTENT "#pragma once\n\ninline constexpr char @name@[] = R\"script(@text@)script\";\n")
    endforeach()
    target_include_directories(${target} PRIVATE ${PROJECT_BINARY_DIR})
endfunction()
