"""Two clients without a screen go the whole way: road.py FOLDER, that of the programs."""
import collections, json, os, queue, subprocess, sys, tempfile, threading, time

PROGRAMS = sys.argv[1]
PATIENCE = 60
HOUSEWARMING, KITCHEN = "63b0cd00517afce28daeb635", "63b0cd00fb1901ed2f19e7e9"  # where events take place
BATH = "63b0cd00a71b5b2f4460f7dc"  # which asks for a password


class Client:
    """One running vaziza-session: client("join", room) returns what the order gave, or raises."""

    def __init__(self, folder, environments):
        self.log, self.told = f"{folder}.log", collections.deque(maxlen=40)
        with open(self.log, "w") as log:
            self.process = subprocess.Popen(
                [f"{PROGRAMS}/vaziza-session", "--data", folder, "--environments", environments],
                stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=log, text=True)
        self.results, self.count = queue.Queue(), 0
        threading.Thread(target=self.listen, daemon=True).start()

    def listen(self):
        for line in self.process.stdout:
            self.told.append(line[:300].rstrip("\n"))
            if line.startswith("result "):
                self.results.put(line.rstrip("\n"))
        self.results.put("the program has ended")

    def begin(self, *words):
        self.count += 1
        self.process.stdin.write(" ".join([str(self.count), *map(str, words)]) + "\n")
        self.process.stdin.flush()

    def __call__(self, *words):
        self.begin(*words)
        number, value = self.next_result()
        assert number == self.count, f"{words}: {number} of {self.count}"
        return value

    def next_result(self):
        answer = self.results.get(timeout=PATIENCE)
        _, number, outcome, *value = answer.split(" ", 3)
        assert outcome == "ok", answer
        return int(number), json.loads(value[0]) if value and value[0].startswith(("[", "{")) else None

    def at_once(self, orders):
        """They may end in any order, but each has to be done. Gives what came of each."""
        first = self.count + 1
        for words in orders:
            self.begin(*words)
        values = dict(self.next_result() for _ in orders)
        return [values[first + i] for i in range(len(orders))]

    def until(self, what, *words):
        """Asks again and again until it is so."""
        end = time.monotonic() + PATIENCE
        while not what(known := self(*words)):
            assert time.monotonic() < end, f"{words} stayed {known}"
            time.sleep(0.2)
        return known

    def insists(self, *words):
        """Tries again: people of the town may have been quicker."""
        end = time.monotonic() + PATIENCE
        while True:
            try:
                return self(*words)
            except AssertionError:
                if time.monotonic() > end:
                    raise
                time.sleep(0.2)

    def refuses(self, *words):
        try:
            self(*words)
        except AssertionError:
            return
        raise AssertionError(f"{words} was done")

    def explain(self):
        """What it told last, and what it complained about."""
        with open(self.log) as log:
            print(self.log, *self.told, *collections.deque(log, maxlen=40), sep="\n", flush=True)

    def end(self):
        self.process.stdin.close()
        assert self.process.wait(PATIENCE) == 0, "it did not end well"


def trade_and_sell(ada, ben, me, other):
    def count_in(items, item):
        return sum(each["count"] for each in items if each["item"] == item)

    def count(client, item):
        return count_in(client("know", "items"), item)

    gold, lamps, others = ada("know", "me")["tokens"]["Gold"], count(ada, "lamp"), count(ben, "lamp")
    known = ada.at_once([("buy", "item", "lamp"), ("know", "items")] * 3)[1::2]
    assert [count_in(items, "lamp") for items in known] == [lamps + 1, lamps + 2, lamps + 3]
    assert count(ada, "lamp") == lamps + 3 and ada("know", "me")["tokens"]["Gold"] < gold
    ada.refuses("buy", "item", "lamp", 100000)
    ada("sell", "lamp", 30)
    listing = next(each["id"] for each in ada("know", "listings") if each["price"] == 30)
    ben.at_once([("know", "market", "lamp"), ("buy", "listing", listing)])
    ben.refuses("buy", "listing", listing)
    ada("claim", "listing", listing)

    ada("trade", other, "start")
    ada("offer", other, "lamp", 2)
    ben.until(lambda trade: trade["theirs"] == [{"item": "lamp", "count": 2}], "know", "trade", me)
    for step in ("lock", "accept", "collect"):
        ada("trade", other, step)
        ben("trade", me, step)
    assert ada("know", "trade", other) is None
    assert (count(ada, "lamp"), count(ben, "lamp")) == (lamps, others + 3)


def press_no_missing_button(ada, me, other):
    """Each order does what a button does, and fails where there is none."""
    def count():
        return {each["item"]: each["count"] for each in ada("know", "items")}
    before = count()  # with boxes
    ada("open", "box-lunch")
    ada("give", other, "gift-ribbon")
    after = count()
    assert [before[box] - after[box] for box in ("box-lunch", "gift-ribbon")] == [1, 1]
    ada("recycle", "hat-crown", after["hat-crown"])
    offer = "buy", "offer", "lemonade-beach", 0, 0
    for order in (
            (*offer, 2),  # one at a time, as long as there are some
            ("open", "gift-ribbon"), ("open", "lamp"), ("give", other, "box-lunch"), ("give", me, "gift-ribbon"),
            ("sell", "box-lunch", 0), ("take-back", "nothing"), ("claim", "listing", "nothing"),
            ("found-crew", "ab"), ("found-crew", "a" * 23), ("spin", "lost-trunk", 7),
            ("post", "a" * 2201), ("say", "a" * 257), ("wear", "hat-crown"),
            ("follow", me), ("block", me)):
        ada.refuses(*order)
    ada(*offer)
    ada("buy", "offer", "lemonade-beach", 0, 2)  # beside those that run out
    for claim in "xp", "tiers", "listings":
        ada("claim", claim)
        ada.refuses("claim", claim)


def play(ada, tell):
    """What one does in the rooms of events. The server begins them."""
    def count(item):
        return sum(each["count"] for each in ada("know", "items") if each["item"] == item)
    def somebody(known):
        return next((each["id"] for each in known["people"] if each["id"] != ada("know", "me")["id"]), None)

    tell("event prank")
    ada.until(lambda event: event and event["id"] == "hide-the-lamp", "know", "event")
    ada("join", HOUSEWARMING)
    person = somebody(ada.until(somebody, "know", "room"))
    cakes = count("stage_tickets_helper")
    ada("prank", person, "stage_tickets_helper")
    assert count("stage_tickets_helper") == cakes - 1
    for wrong in ("prank", "nobody"), ("prank", person, "lamp"), ("scavenge", person), ("donate", 0):
        ada.refuses(*wrong)

    tell("event donate")
    ada.until(lambda event: event and event["id"] == "soup-or-sauce", "know", "event")
    ada("join", KITCHEN)
    ada("scavenge", somebody(ada.until(somebody, "know", "room")))
    ada("donate", 0)
    ada.refuses("donate", 3)
    ada("leave")


def go_together(ada, ben, phone):
    """Two devices of one user are in one place, whichever of them goes elsewhere."""
    def is_at(place):
        return lambda known: known is not None and known["id"] == place

    phone("sign-in", "ada", "ada")
    phone.refuses("join", BATH)
    assert any(person["name"] == "ada" for person in ben("know", "room")["people"]), "she is still there"
    phone("join", KITCHEN)
    ada.until(is_at(KITCHEN), "know", "room")
    ada("enter-world", "harbour")
    phone.until(is_at("harbour"), "know", "world")
    phone("join", HOUSEWARMING)
    ada.until(is_at(HOUSEWARMING), "know", "room")
    phone("enter-world", "harbour")
    ada.until(is_at("harbour"), "know", "world")
    talk = next(each["id"] for each in ada("know", "inbox") if ben("know", "me")["id"] in each["people"])
    call = ada("send", "inbox", "CreateVoiceCallRequest", json.dumps({"conversation_id": talk}))["call"]["id"]
    def hears_of_it(client):
        client.until(lambda _: any("VoiceCallUpdatedEvent" in line and call in line for line in client.told), "know", "me")
    hears_of_it(phone)
    phone("send", "inbox", "LeaveVoiceCallRequest", json.dumps({"call_id": call}))
    hears_of_it(ada)
    phone("trade", ben("know", "me")["id"], "start")
    ada.until(lambda _: any("TradeUpdateEvent" in line for line in ada.told), "know", "me")
    phone("trade", ben("know", "me")["id"], "cancel")
    phone("logout")
    ada("leave")
    phone("sign-in", "ada", "ada")
    phone("join", ben("know", "room")["id"])
    assert any(person["name"] == "ada" for person in ben("know", "room")["people"])
    phone.process.kill()  # the other device is in no room
    ben.until(lambda room: all(person["name"] != "ada" for person in room["people"]), "know", "room")
    ada("join", HOUSEWARMING)


def walk(ada, ben, phone, tell):
    assert ada("know", "me") is None
    ada.refuses("know", "inbox")
    ada("sign-in", "ada", "ada")
    assert ada("know", "season")["tiers"]
    ben("sign-in", "ben", "ben")
    me, other = ada("know", "me")["id"], ben("know", "me")["id"]

    room = "63b0cd00517afce28daeb635"
    ada("join", room)
    ben("join", room)
    ada.until(lambda known: any(person["id"] == other for person in known["people"]), "know", "room")
    ada("say", "Who is here?")
    ada("whisper", other, "Only you")
    heard = ben.until(lambda known: len([line for line in known["chat"] if line["user"] == me]) == 2, "know", "room")["chat"]
    assert [line["whisper"] for line in heard if line["user"] == me] == [False, True]

    ada("walk", 3.5, 1.5)
    here = next(person for person in ada("know", "room")["people"] if person["id"] == me)
    assert abs(here["x"] - 3.5) < 0.51 and abs(here["y"] - 1.5) < 0.51, here
    sofa, x, y = next((piece["id"], piece["x"], piece["y"]) for piece in ada("know", "room")["furniture"] if piece["item"] == "sofa")
    for order in ("sit", "nowhere"), ("walk", x + 0.5, y - 0.5), ("say",), ("whisper", other), ("whisper",), ("emote", "nothing"):
        ada.refuses(*order)
    ada("emote", "cheer")
    ada.insists("sit", sofa)
    ada("stand")

    ada("place", "ball", 4, 2, 0)
    ada("save-room")
    ball = next(piece for piece in ada("know", "room")["furniture"] if piece["item"] == "ball")
    ada("move-piece", ball["id"], 4, 1, 2)
    ada("save-room")
    ben.until(lambda known: any((piece["item"], piece["x"], piece["y"]) == ("ball", 4, 1) for piece in known["furniture"]),
              "know", "room")
    ada("take-away", ball["id"])
    ada("save-room")
    ben.until(lambda known: all(piece["item"] != "ball" for piece in known["furniture"]), "know", "room")
    assert any(piece["id"] == sofa for piece in ben("know", "room")["furniture"])
    ada("leave")
    assert ada("know", "room") is None

    ada.refuses("message", other)
    ada("message", other, "See you there")
    def unread(inbox):
        return next((each["unread"] for each in inbox if each["last"] == "See you there"), None)
    ben.until(lambda known: unread(known), "know", "inbox")
    assert ben("know", "conversation", me)[-1]["text"] == "See you there"
    ben("read", me)
    assert unread(ben("know", "inbox")) == 0
    ada("post", "Fresh paint")
    post = next(post for post in ada("know", "feed") if post["text"] == "Fresh paint")
    ben("like", post["id"])
    ben("comment", post["id"], "Which colour?")
    post = next(each for each in ada("know", "feed") if each["id"] == post["id"])
    assert post["likes"] and post["comments"], post  # some of the town may have liked it, too

    ben("follow", me)
    assert ada("know", "user", other)["follower"]
    ben("unfollow", me)
    assert not ada("know", "user", other)["follower"]
    ada("block", other)
    assert ada("know", "user", other)["blocked"]
    ben.refuses("follow", me)
    ada("unblock", other)
    assert not ada("know", "user", other)["blocked"]
    assert any(each["item"] == "hat-cap" and each["count"] > 0 for each in ada("know", "items"))
    ada("wear", "hat-cap")
    assert "hat-cap" in ada("know", "me")["outfit"]

    orders = [("say", str(i)) for i in range(100)] + [("follow", other), ("unfollow", other)] * 3
    ada("join", room)
    ada.at_once(orders)
    assert not ada("know", "user", other)["following"]
    said = [line["text"] for line in ada("know", "room")["chat"] if line["user"] == me]
    assert said == [str(i) for i in range(100)], said
    *_, known = ada.at_once([("say", "Now"), ("know", "room")])  # given together, and told in the order of the page
    own = [line["text"] for line in known["chat"] if line["user"] == me]  # others may have spoken since
    assert own[-1] == "Now" and list(known) == ["id", "name", "state", "people", "furniture", "chat"]
    beach = "63b0cd001c79070f818ed654"
    *_, here = ada.at_once([("say", "Here"), ("join", beach), ("say", "There"), ("leave",), ("join", room), ("know", "room")])
    assert here["id"] == room
    heard = ben.until(lambda known: any(line["text"] == "Here" for line in known["chat"]), "know", "room")["chat"]
    assert all(line["text"] != "There" for line in heard)

    ada("enter-world", "roofs")
    ada("say", "Up here")  # who one is there is told a moment later
    assert ada("know", "world")["name"] == "Over the Roofs"
    ada("join", room)
    go_together(ada, ben, phone)

    tell("kick")
    ben.until(lambda known: not known or known["id"] != room, "know", "room")

    ben("leave")
    ada("join", KITCHEN)
    tell("crowd 16")
    ada.until(lambda known: len(known["people"]) > 16, "know", "room")
    ben("join", KITCHEN)
    ben.refuses("say", "May I?")  # there was no place left: ben watches
    ada("join", room)
    ben("join", room)

    trade_and_sell(ada, ben, me, other)
    press_no_missing_button(ada, me, other)
    play(ada, tell)

    ada("message", other, "Not yet read")
    ada("read", other)
    ada("logout")
    assert ada("know", "room") is None and ada("know", "me") is None
    ada.refuses("say", "Hello?")
    ada.refuses("reconnect")
    ben.until(lambda known: all(person["id"] != me for person in known["people"]), "know", "room")
    ben.end()
    ada("sign-in", "ben", "ben")  # the next one finds nothing of the one before
    assert next(each["unread"] for each in ada("know", "inbox") if each["last"] == "Not yet read") > 0
    meet_a_terse_server(ada, tell)


def meet_a_terse_server(ada, tell):
    """Things are named and not described: the client has to ask what they are."""
    def count(item):
        return sum(each["count"] for each in ada("know", "items") if each["item"] == item)

    tell("without GameItem.descriptor GetInventoryResponse.descriptors UserSessionMetadata.descriptors")
    ada("logout")
    ada("sign-in", "ada", "ada")
    pet = next(iter(ada("know", "pets")))["id"]
    ada("logout")
    *_, pets = ada.at_once([("sign-in", "ada", "ada"), ("name-pet", pet, "Pip"), ("know", "pets")])
    assert any(each["name"] == "Pip" for each in pets), pets
    towels = count("beach-towel")
    ada("buy", "offer", "shoulders-down", 0, 0)
    assert count("beach-towel") == towels + 1 and ada("know", "pets")
    tell("forget")  # another session begins while it is asked
    tell("hang up")
    assert all(ada.at_once([("know", what) for what in ("pets", "items", "feed", "season")]))


def lose_the_server(ada, server):
    """Whatever becomes of the session, each order ends in a result."""
    def failed():
        answer = ada.results.get(timeout=PATIENCE)
        assert " failed " in answer, answer
        return int(answer.split()[1])

    ada.begin("comment", ada("know", "feed")[0]["id"], "silent")
    ada("state")  # it has been asked by now
    server.terminate()
    assert failed() == ada.count - 1
    ada.begin("sign-in", "ada", "ada")
    answer = ada.results.get(timeout=PATIENCE)
    assert answer.endswith("the servers can't be reached"), answer
    ada.begin("send", "user", "GetUserProfileRequest", '{"username": "ben"}')  # for the next session, which nobody begins
    ada.end()
    assert failed() == ada.count


with tempfile.TemporaryDirectory() as folder:
    environments = f"{folder}/environments.json"
    server = subprocess.Popen([f"{PROGRAMS}/vaziza-loopback", "--port", "0", "--content", f"{PROGRAMS}/content",
                               "--environments", environments], stdin=subprocess.PIPE, stdout=subprocess.DEVNULL)
    try:
        while not os.path.exists(environments):
            assert server.poll() is None, "the server has ended"
            time.sleep(0.05)
        clients = [Client(f"{folder}/{name}", environments) for name in ("ada", "ben", "phone")]
        def tell(words):
            server.stdin.write(words.encode() + b"\n")
            server.stdin.flush()
        try:
            walk(*clients, tell)
            lose_the_server(clients[0], server)
        except BaseException:
            for client in clients:
                client.explain()
            raise
    finally:
        server.terminate()
        server.wait()
