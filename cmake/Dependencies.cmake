find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
set(JAVA_HOME /usr/lib/jvm/default-java)
find_package(JNI REQUIRED COMPONENTS JVM)
find_package(GTest REQUIRED)
find_program(FLATC flatc REQUIRED)

foreach(entry
        "Sdl;sdl2" "SdlImage;SDL2_image" "SdlMixer;SDL2_mixer" "Gles;glesv2" "FreeType;freetype2" "HarfBuzz;harfbuzz"
        "Curl;libcurl" "OpenSsl;openssl" "WebSockets;libwebsockets" "TinyXml;tinyxml2" "Lua;lua5.3"
        "Zlib;zlib" "MiniZip;minizip" "FlatBuffers;flatbuffers")
    list(GET entry 0 name)
    list(GET entry 1 package)
    pkg_check_modules(${name} REQUIRED IMPORTED_TARGET GLOBAL ${package})
    # Their macros only repeat what the compiler sets, and would not match the precompiled headers.
    set_target_properties(PkgConfig::${name} PROPERTIES INTERFACE_COMPILE_OPTIONS "")
endforeach()
