# The library Resources: everything that Source/Application/Resources/Manifest names, as one table. The compiler looks
# only at shaders whose text has changed.
enable_language(ASM)
file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/Tools/ResourceCompiler/*.cpp)
add_executable(ResourceCompiler ${sources})
target_link_libraries(ResourceCompiler PRIVATE Core)

set(folder ${PROJECT_SOURCE_DIR}/Source/Application/Resources)
set(output ${PROJECT_BINARY_DIR}/Resources)
add_custom_command(OUTPUT ${output}/Resources.S ${output}/Resources.pack
  COMMAND ResourceCompiler ${folder} ${output}
  DEPFILE ${output}/Resources.d
  DEPENDS ${folder}/Manifest
  COMMENT "Compiling shaders and packing resources" VERBATIM)
add_library(Resources STATIC ${output}/Resources.S)
set_source_files_properties(${output}/Resources.S PROPERTIES OBJECT_DEPENDS ${output}/Resources.pack)
set_target_properties(Resources PROPERTIES LINKER_LANGUAGE CXX)
target_include_directories(Resources PUBLIC ${PROJECT_SOURCE_DIR}/Source)
