"""Whatever is paid for is booked, also when its answer comes too late: paid.py SOURCE-FOLDER"""
import pathlib, re, sys

sources = pathlib.Path(sys.argv[1], "src")
names = {}  # by table or union: its fields and their types, or its members
for schema in (sources / "net/schema").glob("*.fbs"):
    for name, content in re.findall(r"^(?:table|union) (\w+) \{([^}]*)\}", schema.read_text(encoding="utf-8"), re.M):
        names[name] = set(re.findall(r"\w+", content))
rich = {name for name in names if "wallet" in names[name]}
for _ in range(2):  # an answer may have one in what it says if all went well
    rich |= {name for name in names if names[name] & rich}
answers = {name for name in rich if re.search(r"Response(V\d)?$", name)}
answers -= {part for name in answers for part in names[name]}
heard = re.findall(r"type_identity<[\w:]*?(\w+)>\(\)", (sources / "items/InventoryManager.cpp").read_text(encoding="utf-8"))
for name in sorted(answers - set(heard)): print(f"InventoryManager.cpp doesn't hear {name} when it comes late")
sys.exit(not answers <= set(heard) or not answers)
