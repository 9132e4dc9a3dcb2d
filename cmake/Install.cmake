include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

set(header_dir ${CMAKE_INSTALL_INCLUDEDIR}/kestrimor)
set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/kestrimor)

install(TARGETS kestrimor EXPORT kestrimor INCLUDES DESTINATION ${header_dir})
install(DIRECTORY src/ DESTINATION ${header_dir} FILES_MATCHING PATTERN "*.h")
if(KESTRIMOR_BUILD_HOSTS)
    install(TARGETS kestrimor_engine kestrimor_script_host kestrimor_javascript_host kestrimor_python_host
        EXPORT kestrimor)
    foreach(host engine javascript python)
        install(FILES hosts/${host}/kestrimor_${host}.h DESTINATION ${header_dir}/hosts/${host})
    endforeach()
    # It and the programs find the libraries from their own place, so an installed copy can be moved.
    set_target_properties(kestrimor_engine PROPERTIES INSTALL_RPATH $ORIGIN)
endif()
# A project that adds this one need not build them.
if(KESTRIMOR_BUILD_HOSTS AND PROJECT_IS_TOP_LEVEL)
    install(TARGETS kestrimor_javascript kestrimor_python)
    file(RELATIVE_PATH programs_to_libraries ${CMAKE_INSTALL_FULL_BINDIR} ${CMAKE_INSTALL_FULL_LIBDIR})
    set_target_properties(kestrimor_javascript kestrimor_python PROPERTIES
        INSTALL_RPATH $ORIGIN/${programs_to_libraries})
endif()
install(EXPORT kestrimor NAMESPACE kestrimor:: FILE kestrimorConfig.cmake DESTINATION ${package_dir})

write_basic_package_version_file(kestrimorConfigVersion.cmake COMPATIBILITY SameMinorVersion)
install(FILES ${PROJECT_BINARY_DIR}/kestrimorConfigVersion.cmake DESTINATION ${package_dir})

# The pkg-config file finds the prefix from its own place, so an installed copy can be moved.
file(RELATIVE_PATH pkgconfig_to_prefix ${CMAKE_INSTALL_FULL_LIBDIR}/pkgconfig ${CMAKE_INSTALL_PREFIX})
configure_file(cmake/kestrimor.pc.in kestrimor.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/kestrimor.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
