"""Declares the texts that sources show, so that a new one compiles nobody else: shown.py KEYS OUTPUT SOURCE-FOLDER...

OUTPUT/screens/feed.h has what the sources in src/screens/feed and tests/screens/feed name: "Strings::settings". Several
of these headers may be included together."""
import os, re, sys

lines = (line.split() for line in open(sys.argv[1], encoding="utf-8"))
numbers = {line[0]: number for number, line in enumerate(line for line in lines if line and not line[0].startswith("#"))}
shown = {}
for root in sys.argv[3:]:
    for folder, _, files in os.walk(root):
        names = shown.setdefault(os.path.relpath(folder, root), set())
        for file in files:
            if not file.endswith((".h", ".cpp")): continue
            with open(os.path.join(folder, file), encoding="utf-8") as source: text = source.read()
            named = re.findall(r"\bStrings::(\w+)", text)
            names.update(named, *([name + end for name in named] for end in re.findall(r"##(_\w+)", text)))  # by macros

for folder, names in shown.items():
    header = '#pragma once\n#include "l10n/LocalizedString.h"\n\nnamespace Vaziza::Strings {\n\n'
    for name in sorted(names):
        number = numbers.get(name, numbers.get(name.removesuffix("_")))  # delete_, since delete is a word of C++
        if number is None: continue  # the compiler says so, and where
        header += f"#ifndef TEXT_{name}\n#define TEXT_{name}\ninline constexpr LocalizedString {name}{{{number}}};\n#endif\n"
    header += "\n}  // namespace Vaziza::Strings\n"
    path = os.path.join(sys.argv[2], folder + ".h")
    os.makedirs(os.path.dirname(path), exist_ok=True)
    if os.path.exists(path) and open(path, encoding="utf-8").read() == header: continue
    with open(path, "w", encoding="utf-8") as file: file.write(header)
