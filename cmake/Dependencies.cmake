find_package(Threads REQUIRED)
find_package(PkgConfig REQUIRED)

# Each line defines the target PkgConfig::<name>.
pkg_check_modules(cjson REQUIRED IMPORTED_TARGET libcjson)
pkg_check_modules(curl REQUIRED IMPORTED_TARGET libcurl)
pkg_check_modules(jpeg REQUIRED IMPORTED_TARGET libjpeg)
pkg_check_modules(openssl REQUIRED IMPORTED_TARGET libssl>=3 libcrypto>=3)
pkg_check_modules(png REQUIRED IMPORTED_TARGET libpng)
pkg_check_modules(pugixml REQUIRED IMPORTED_TARGET pugixml)
pkg_check_modules(tiff REQUIRED IMPORTED_TARGET libtiff-4)
pkg_check_modules(utf8proc REQUIRED IMPORTED_TARGET libutf8proc)
pkg_check_modules(zlib REQUIRED IMPORTED_TARGET zlib)
