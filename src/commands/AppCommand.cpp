/*
 * Names commands for the log and passes them to whichever scheduler or executor is registered.
 */
#include "commands/AppCommand.h"

#include <cxxabi.h>

namespace Vaziza {

std::string AppCommand::Name() const {
  // __cxa_demangle allocates with malloc, hence std::free; on failure it returns null and the
  // mangled name serves.
  std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(Type().name(), nullptr, nullptr, nullptr), std::free);
  std::string_view text = name ? name.get() : Type().name();
  // Without a colon, npos + 1 is 0 and the whole text stays.
  return std::string(text.substr(text.rfind(':') + 1));
}

void ScheduleCommand(AppCommand command) {
  if (auto* scheduler = Module::TryGet<IAppCommandScheduler>()) scheduler->Schedule(std::move(command));
}

Ref<UI::UIView> ExecuteCommand(const AppCommand& command) {
  auto* executor = Module::TryGet<IAppCommandExecutor>();
  return executor ? executor->Execute(command) : nullptr;
}

}  // namespace Vaziza
