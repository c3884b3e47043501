// For the types that scripts know: the common headers and the kit that binds them.
#pragma once
#include "precompiled.h"

#include "scripting/Binding.h"
