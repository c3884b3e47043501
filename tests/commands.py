"""What a screen or manager may ask for, somebody carries out: commands.py SOURCE-FOLDER"""
import pathlib, re, sys

sources = pathlib.Path(sys.argv[1], "src")
carried_out = {name for source in sources.rglob("*.cpp")
               for name in re.findall(r"\bOn(?:Game)?<(?:\w+::)*(\w+)>\(", source.read_text(encoding="utf-8"))}
dead = []
for header in (sources / "commands").glob("*.h"):
    holds_records = not header.with_suffix(".cpp").exists() and header.name not in (
        "PopupConfig.h", "PopupFields.h", "UICommonNavigation.h")
    records = re.findall(r"^struct (\w+) \{", header.read_text(encoding="utf-8"), re.M) if holds_records else []
    dead += [f"{header.name}: nobody carries out {name}" for name in records if name not in carried_out]
print("\n".join(sorted(dead)))
sys.exit(bool(dead))
