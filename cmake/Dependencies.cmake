# Everything that comes from the system; scripts/install-dependencies installs it.

# The targets are global, since a host in a folder above links them too.
set(CMAKE_FIND_PACKAGE_TARGETS_GLOBAL ON)
find_package(Threads REQUIRED)
find_package(SQLite3 3.24 REQUIRED)
find_package(ZLIB REQUIRED)
find_package(HDF5 REQUIRED COMPONENTS C HL)

find_library(LOG4CPP_LIBRARY log4cpp REQUIRED)
find_library(ARMNN_LIBRARY armnn REQUIRED)
find_library(ARMNN_PARSER_LIBRARY armnnTfLiteParser REQUIRED)
find_library(ODB_LIBRARY odb REQUIRED)
find_library(ODB_SQLITE_LIBRARY odb-sqlite REQUIRED)
find_program(ODB_COMPILER odb REQUIRED)

# Boost, FlatBuffers, RapidJSON, sparsehash and the units library are headers on the default path.
add_compile_definitions(BOOST_ALLOW_DEPRECATED_HEADERS)
