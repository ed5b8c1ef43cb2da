# How everything here is built: one function for a folder of sources, and the settings they share.
set(CMAKE_CXX_STANDARD 23)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)  # programs too: they share the libraries' precompiled headers
set(CMAKE_AUTOMOC ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set_property(GLOBAL PROPERTY USE_FOLDERS ON)
option(SANITIZE "Address and undefined-behaviour sanitizers" OFF)

find_package(Qt6 REQUIRED COMPONENTS Core Gui Widgets Network SerialPort PrintSupport Test)
find_package(SQLite3 REQUIRED)
find_package(GTest REQUIRED)
enable_testing()

add_compile_options(-Wall -Wextra -Wpedantic -Wno-missing-field-initializers
  -Wno-deprecated-declarations)  # clang finds them in std::stable_sort of g++ 12
add_compile_definitions(QT_NO_CAST_TO_ASCII QT_NO_FOREACH)
if(SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# ccache serves several worktrees: paths are taken relative to the tree, and precompiled headers are cached. Without the
# first two settings it reads the precompiled header, 300 MB, anew for every source, and preprocesses what it compiles.
find_program(CCACHE ccache)
if(CCACHE)
  # A precompiled header holds the full paths of its sources, and CMake's own options name them too. Seen from
  # /proc/self/cwd they are the same in every tree. The source that CMake makes for it keeps its full path: without
  # its text in the header, nothing compiles any more once the tree is gone in which that was made.
  add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
  set(CMAKE_CXX_COMPILE_OPTIONS_CREATE_PCH -Xclang -emit-pch -Xclang -working-directory=/proc/self/cwd
      -Xclang -fmodules-embed-file=CMakeFiles/pch_core.dir/cmake_pch.hxx.cxx
      -Xclang -fmodules-embed-file=CMakeFiles/pch_widgets.dir/cmake_pch.hxx.cxx
      -Xclang -include -Xclang Precompiled.h -x c++-header)
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)
  set(CMAKE_CXX_COMPILER_LAUNCHER
      env CCACHE_INODECACHE=1 CCACHE_DEPEND=1 CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

# Two precompiled headers serve all modules: one for what computes, one for windows.
configure_file(cmake/Precompiled.h Precompiled.h COPYONLY)
foreach(kind core widgets)
  file(CONFIGURE OUTPUT pch_${kind}.cpp CONTENT "")
  add_library(pch_${kind} OBJECT ${CMAKE_BINARY_DIR}/pch_${kind}.cpp)
  set_target_properties(pch_${kind} PROPERTIES AUTOMOC OFF)
  target_include_directories(pch_${kind} PRIVATE ${CMAKE_SOURCE_DIR})
  target_precompile_headers(pch_${kind} PRIVATE <cmake/Precompiled.h>)
endforeach()
target_link_libraries(pch_core PRIVATE Qt6::Core)
target_link_libraries(pch_widgets PRIVATE Qt6::Widgets)

# Adds every subfolder that has a CMakeLists.txt.
macro(add_folders)
  file(GLOB folders CONFIGURE_DEPENDS LIST_DIRECTORIES true ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
  foreach(folder ${folders})
    get_filename_component(folder ${folder} DIRECTORY)
    add_subdirectory(${folder})
  endforeach()
endmacro()

# module(NAME [PLAIN|WIDGETS] [WINDOWS_OF program] [LINKS ...] [TEST_LINKS ...])
#
# A library of all sources of this folder, and the program test_NAME of those in tests/.
#   PLAIN          uses no Qt at all
#   WIDGETS        may open windows; without it Qt6::Widgets is not linked, so a stray message box does not build
#   WINDOWS_OF     its windows make themselves known from their own files: all objects are linked into that program
function(module name)
  cmake_parse_arguments(M "PLAIN;WIDGETS" "WINDOWS_OF" "LINKS;TEST_LINKS" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  if(M_WINDOWS_OF)
    set(M_WIDGETS TRUE)
    add_library(${name} OBJECT ${sources})
    set_property(GLOBAL APPEND PROPERTY WINDOWS_OF_${M_WINDOWS_OF} ${name})
  else()
    add_library(${name} STATIC ${sources})
  endif()
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${M_LINKS})
  moc_follows(${name} "${sources}")
  if(M_PLAIN)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF)
  elseif(M_WIDGETS)
    target_link_libraries(${name} PUBLIC Qt6::Widgets)
    target_precompile_headers(${name} REUSE_FROM pch_widgets)
  else()
    target_link_libraries(${name} PUBLIC Qt6::Core)
    target_precompile_headers(${name} REUSE_FROM pch_core)
  endif()

  file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp tests/*.h)
  if(tests)
    test_program(${name} ${M_WIDGETS} "${tests}" ${name} ${M_TEST_LINKS})
  endif()
endfunction()

# Headers that are new in a folder are looked through for Q_OBJECT too, not only after a clean build.
function(moc_follows target sources)
  get_property(before CACHE ${target}_SOURCES PROPERTY VALUE)
  if(NOT "${before}" STREQUAL "${sources}")
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
    set(${target}_SOURCES "${sources}" CACHE INTERNAL "")
  endif()
endfunction()

# The tests of one folder: four processes share them, so that a long folder does not hold up the others.
function(test_program name widgets sources)
  add_executable(test_${name} ${sources})
  moc_follows(test_${name} "${sources}")
  target_compile_definitions(test_${name} PRIVATE TEST_DATA="${CMAKE_CURRENT_SOURCE_DIR}/tests")
  if(widgets)
    target_link_libraries(test_${name} PRIVATE ${ARGN} testing_widgets)
    target_precompile_headers(test_${name} REUSE_FROM pch_widgets)
  else()
    target_link_libraries(test_${name} PRIVATE ${ARGN} testing_core)
    target_precompile_headers(test_${name} REUSE_FROM pch_core)
  endif()
  foreach(shard 0 1 2 3)
    add_test(NAME ${name}.${shard} COMMAND test_${name} --gtest_brief=1)
    set_tests_properties(${name}.${shard} PROPERTIES TIMEOUT 900 ENVIRONMENT
      "GTEST_TOTAL_SHARDS=4;GTEST_SHARD_INDEX=${shard};QT_QPA_PLATFORM=offscreen")
  endforeach()
endfunction()

# A program or library of Windows, in bin/ of the build: made by mingw, without Qt. All sources are compiled as one, since
# the headers of Windows take longest.
function(windows_program name)
  set(made ${CMAKE_BINARY_DIR}/bin/${name})
  set(kind -municode)
  if(name MATCHES "dll$")
    set(kind -shared)
  endif()
  list(TRANSFORM ARGN PREPEND "-include;" OUTPUT_VARIABLE sources)
  file(GLOB headers CONFIGURE_DEPENDS *.h ${CMAKE_SOURCE_DIR}/PLATFORM/automation/windows/*.h)
  add_custom_command(OUTPUT ${made} DEPENDS ${ARGN} ${headers} WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR} VERBATIM
    COMMAND x86_64-w64-mingw32-g++-posix -std=c++23 -O2 -Wall -Wextra -static -s ${kind} -I${CMAKE_SOURCE_DIR} ${sources}
            -x c++ /dev/null -o ${made} -lole32 -loleaut32 -luuid -luser32)
  add_custom_target(${name} DEPENDS ${made})
endfunction()

# program(NAME [LINKS ...] [TEST_LINKS ...])
#
# The program of this folder, with every module that has WINDOWS_OF NAME, wherever it stands. It goes to bin/ of the
# build, and the files of the folder program/ beside it. Its tests work it as a whole.
function(program name)
  cmake_parse_arguments(P "" "" "LINKS;TEST_LINKS" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${P_LINKS} Qt6::Widgets)
  target_precompile_headers(${name} REUSE_FROM pch_widgets)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

  file(GLOB_RECURSE shipped CONFIGURE_DEPENDS program/*)
  foreach(file ${shipped})
    file(RELATIVE_PATH file_name ${CMAKE_CURRENT_SOURCE_DIR}/program ${file})
    set(beside ${CMAKE_BINARY_DIR}/bin/${file_name})
    add_custom_command(OUTPUT ${beside} DEPENDS ${file} COMMAND ${CMAKE_COMMAND} -E copy ${file} ${beside} VERBATIM)
    list(APPEND copies ${beside})
  endforeach()
  add_custom_target(${name}_files DEPENDS ${copies})
  add_dependencies(${name} ${name}_files)

  file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp tests/*.h)
  test_program(${name} ON "${tests}" ${P_LINKS} ${P_TEST_LINKS})
  # Folders that come later have windows too.
  cmake_language(EVAL CODE "cmake_language(DEFER DIRECTORY [[${CMAKE_SOURCE_DIR}]] CALL link_windows ${name})")
endfunction()

function(link_windows program)
  get_property(windows GLOBAL PROPERTY WINDOWS_OF_${program})
  foreach(target ${program} test_${program})
    target_link_libraries(${target} PRIVATE ${windows})
  endforeach()
  check_names(${program} test_${program})
endfunction()

# The libraries of ours that a target links, also through others, and the target itself.
function(modules_of target result)
  set(open ${target})
  while(open)
    list(POP_FRONT open next)
    if(NOT TARGET ${next} OR next MATCHES "::" OR next IN_LIST seen)
      continue()
    endif()
    list(APPEND seen ${next})
    get_property(own TARGET ${next} PROPERTY LINK_LIBRARIES)
    get_property(passed_on TARGET ${next} PROPERTY INTERFACE_LINK_LIBRARIES)
    string(REGEX MATCHALL "[A-Za-z0-9_]+(::[A-Za-z0-9_]+)?" links "${own};${passed_on}")  # also inside $<...>
    list(APPEND open ${links})
  endwhile()
  set(${result} ${seen} PARENT_SCOPE)
endfunction()

# Two folders may give one name to two things, and the linker then takes either in silence. So the tests of a program
# compile all headers of all its modules in one source, and one of them looks through what the sources define. To be
# called when all folders are known.
function(check_names program tests)
  modules_of(${program} modules)
  foreach(module ${modules})
    get_property(sources TARGET ${module} PROPERTY SOURCES)
    list(APPEND files ${sources})
    if(sources)
      list(APPEND objects $<TARGET_OBJECTS:${module}>)
    endif()
  endforeach()
  list(FILTER files INCLUDE REGEX "^/.*\\.(cpp|h)$")
  list(FILTER files EXCLUDE REGEX "^${CMAKE_BINARY_DIR}/")  # generated
  set(headers ${files})
  list(FILTER headers INCLUDE REGEX "\\.h$")
  list(SORT headers)
  list(TRANSFORM headers REPLACE "^${CMAKE_SOURCE_DIR}/(.*)" "#include \"\\1\"\n")
  list(JOIN headers "" text)
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/headers_of_${program}.cpp CONTENT "${text}")
  target_sources(${tests} PRIVATE ${CMAKE_BINARY_DIR}/headers_of_${program}.cpp)

  string(TOLOWER ${program}.names name)
  add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/cmake/defined-twice ${files} ${objects} COMMAND_EXPAND_LISTS)
  add_dependencies(${tests} ${program})
endfunction()
