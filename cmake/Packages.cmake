# Finds the libraries that scripts/setup installs. Only the platform may include their headers.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(fmt REQUIRED)
find_package(pugixml REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
foreach(module sdl2 libpng libturbojpeg egl glesv2 freetype2 harfbuzz fribidi sqlite3 libpcre2-8 openal sndfile libqrencode libsecret-1 libdw)
  string(MAKE_C_IDENTIFIER ${module} name)
  pkg_check_modules(${name} REQUIRED IMPORTED_TARGET ${module})
endforeach()

set(CORVANE_MACHINE_LIBRARIES
  pugixml::pugixml CURL::libcurl OpenSSL::Crypto OpenSSL::SSL
  PkgConfig::sdl2 PkgConfig::libpng PkgConfig::libturbojpeg PkgConfig::egl PkgConfig::glesv2 PkgConfig::freetype2 PkgConfig::harfbuzz
  PkgConfig::fribidi PkgConfig::sqlite3 PkgConfig::libpcre2_8 PkgConfig::openal PkgConfig::sndfile
  PkgConfig::libqrencode PkgConfig::libsecret_1 PkgConfig::libdw)
