#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Object;
}

/// Objects made from the XML files below resources/templates, each named after its file; read when first asked for. They
/// stand outside the scene and are copied into it with Object::clone.
namespace engine::templates {

/// Finds what lies below the resources' "templates" folder: its sub-folders are the kinds (scenes, modals, parts).
void scan();
/// Without regard to case; null when there is none or its file cannot be used.
Object* find(std::string_view name);
/// The names of one kind, sorted.
std::vector<std::string> names(std::string_view kind);

/// Makes a template from a text, for what does not come from the resources: bundles and tests. Replaces one of the same
/// name that was read before.
Object* read(std::string_view xml, std::string_view name);

/// What was wrong with the templates read so far, a line each; also logged.
const std::vector<std::string>& problems();

}  // namespace engine::templates
