#!/usr/bin/env python3
"""Writes the descriptions of the slot machines: slots/machines/HANDLE/xml/slots/HANDLE_model.xml, and a picture of the lines. Run it after a change:

    tools/slot_machines.py

Client and server read them. Only the server reads `pay` behind its first number (free rounds, their multiplier) and `info`, the
prizes of a game; localserver/SlotGames.cpp says what stands where in it.
"""
import pathlib
import sys
from dataclasses import dataclass, field

REELS, ROWS = 5, 3
# The lines: the row on each reel, counted from the top.
LINES = ["11111", "00000", "22222", "01210", "21012", "10001", "12221", "00122", "22100", "12101",
         "10121", "01110", "21112", "01010", "21212", "11011", "11211", "00200", "22022", "02220"]
COLOURS = ["FF5A4A", "FFC23D", "4FD08A", "4FA8F0", "C07AF0", "FF8FC0", "F0F060", "50E0E0", "FF9040", "A0E050"]
GROUPS = [1, 5, 10, 15, 20]
COINS = [1, 2, 5, 10, 25, 50, 100]
# By symbol: how many there are on each reel, and what three, four and five of them pay.
PAYING = {1: (6, (10, 25, 75)), 2: (5, (10, 25, 75)), 3: (5, (10, 50, 150)), 4: (5, (20, 60, 150)), 5: (5, (20, 75, 250)),
          6: (3, (30, 125, 500)), 7: (2, (60, 300, 1500))}
MYSTERY = {1: (6, (10, 25, 75)), 2: (6, (10, 25, 75)), 3: (4, (10, 40, 100)), 4: (4, (10, 50, 150)), 5: (4, (15, 60, 200)),
           6: (3, (20, 100, 400)), 7: (3, (40, 200, 1000))}
QUEEN = {1: (6, (10, 20, 50)), 2: (5, (10, 20, 50)), 3: (5, (10, 30, 100)), 4: (4, (10, 40, 150)), 5: (4, (15, 60, 200)),
         6: (4, (20, 75, 250)), 7: (3, (40, 125, 500))}
PARADISE = {2: (5, (5, 20, 75)), 3: (5, (5, 20, 75)), 4: (4, (10, 30, 100)), 5: (4, (10, 30, 100)), 6: (4, (10, 50, 200)), 7: (4, (10, 50, 200)),
            8: (3, (20, 100, 400)), 9: (3, (30, 125, 500)), 10: (2, (60, 300, 1500))}
# The prizes of the games. "prize:how often" makes a prize more frequent than the others.
GUESTS = "5:12,10:5,15:2,20:1;0:4,10:4,20:2,30:1"
POINTS = "0:5,1:5,2:5,5:4,0:5,2:5,5:4,10:4,0:5,5:4,10:4,50:1;1:3,2:2,4:1,1:3,2:2,4:1"
EVEN = "wheels;15,10,5,20,15,10,5,20,15,10,2,20;4,2,2,2,4,2"
UNEVEN = "wheels;5,10,5,5,20,5,5,5,5,5,5,5;4,2,2,2,3,2"


@dataclass
class Game:
    """A game that is won by three of its symbol, wherever they are."""
    id: int
    symbol: int
    info: str
    on: str = "12111"  # how many of the symbol on each reel
    by_lines: bool = False  # its symbols have to lie on a line


@dataclass
class Machine:
    games: list
    double: int  # the game in which a player can bet a win
    paying: dict = field(default_factory=lambda: PAYING)
    wild: int = 8
    wilds: str = "00122"  # on each reel
    scatter: int = 9
    rounds: tuple = (10, 15, 20)  # free ones, for three, four and five scatters
    ways: bool = False
    large: int = 0  # a symbol that covers two rows
    board: str = ""  # of a double-up that is played as match-3: width, height, colours
    # for match-3: by combination, the number of the booster that it brings
    boosters: dict = field(default_factory=dict)


MACHINES = {
    "slots_gusar": Machine([Game(14, 10, GUESTS), Game(15, 11, POINTS)], 2),
    "slots_piracyattack": Machine([Game(9, 10, EVEN), Game(13, 11, "0:8,30:9,50:6,100:3,300:1")], 2),
    "slots_pirates": Machine([Game(7, 10, "20,5;10,20,10,40,10,30,10,80;200"), Game(3, 11, "12,3;0:3,20:5,50:5,100:3,300:1,-1:3")], 2, ways=True),
    "slots_snowqueen": Machine([Game(12, 9, "3;3,4,5,6,7;9"), Game(9, 10, UNEVEN)], 1, QUEEN, wilds="00133", scatter=0, large=9),
    "slots_paradise": Machine([Game(12, 1, "8;2,3,4,5,6,7,8,9,10"), Game(19, 11, "7,7,4,5", "33300", by_lines=True)], 20, PARADISE, 1, "02330", 1, (),
                              board="7,7,5,10", boosters={3: 1, 15: 5}),
    "slots_treasuryfind": Machine([Game(8, 10, "12,3;2:3,5:4,10:3,20:2,50:1"), Game(9, 11, "boxes;5,8,10,15,20;2,2,3,4")], 2),
    "slots_mystery": Machine([Game(17, 10, "2:7,5:4,10:2,20:1"), Game(12, 11, "4;3,4,5,6")], 1, MYSTERY, wilds="00133", scatter=0),
}


def cell(reel, row):
    return reel + 1 + REELS * (ROWS - 1 - row)


def strip(reel, machine):
    """Symbols of a kind stand as far from each other as there is room, never nearer than four places."""
    counts = {symbol: count for symbol, (count, _) in machine.paying.items()}
    if int(machine.wilds[reel]):
        counts[machine.wild] = int(machine.wilds[reel])
    if machine.scatter and machine.scatter != machine.wild:
        counts[machine.scatter] = 1
    for game in machine.games:
        if game.symbol not in (machine.scatter, machine.large) and int(game.on[reel]):
            counts[game.symbol] = int(game.on[reel])
    placed = sorted(((i + 0.5 + 0.61 * symbol + 0.47 * reel) % count / count, symbol) for symbol, count in counts.items() for i in range(count))
    symbols = [symbol for _, symbol in placed]
    if machine.large and reel == 3:  # both halves, once on a long strip
        symbols = symbols * 6 + [machine.large] * 2
    return ",".join(map(str, symbols))


def node(name, **attributes):
    return "    <" + name + "".join(f' {key}="{value}"' for key, value in attributes.items()) + "/>"


def drawn(number, rows):
    """Half of the lines begin with their cap, half end with it; the caps stand one above the other."""
    left = number % 2 == 1
    aside = 3 * (0.5 + (number - 1) // 2) / 10
    points = [(i + 0.5, 2.5 - int(row)) for i, row in enumerate(rows)]
    points = [(0, aside), *points, (5, points[-1][1])] if left else [(0, points[0][1]), *points, (5, aside)]
    return node("line", id=number, cap="left" if left else "right", color="0x" + COLOURS[(number - 1) % 10],
                **{f"t_{i}": f"{x:g},{y:g}" for i, (x, y) in enumerate(points, 1)})


def ways():
    """Each cell of a reel with each of the next. In the smaller groups the last reels count with their middle row only."""
    positions = [[cell(reel, way // ROWS**reel % ROWS) for reel in range(REELS)] for way in range(ROWS**REELS)]
    groups = [([way + 1 for way in range(ROWS**REELS) if all(way // ROWS**reel % ROWS == 1 for reel in range(whole, REELS))], bet)
              for whole, bet in enumerate((1, 3, 9, 17, 25), 1)]
    return positions, groups


def described(machine):
    if machine.ways:
        positions, groups = ways()
    else:
        positions = [[cell(reel, int(row)) for reel, row in enumerate(rows)] for rows in LINES]
        groups = [(list(range(1, count + 1)), 0) for count in GROUPS]
        if machine.large:
            positions += [[cell(reel, row) for row in range(ROWS)] for reel in range(REELS)]
    everywhere = len(positions) + 1
    body = []
    if not machine.ways:
        body += ["  <lines>", "    <view>", '  ' + node("look", type="line", color="0xFFFFFF", glow="0xFFE08A", thickness=5, alpha=90),
                 '  ' + node("look", type="lineWinActiv", color="0xFFFFFF", glow="0xFFD24A", thickness=7, alpha=100),
                 '  ' + node("look", type="lineWinPassiv", color="0xFFFFFF", glow="0xFFB03A", thickness=5, alpha=70), "    </view>",
                 node("cap", left=-26, right=26), "    <coordinates>", *["  " + drawn(i, rows) for i, rows in enumerate(LINES, 1)], "    </coordinates>", "  </lines>"]
    body += ["  <positions>", *[node("position", id=i, coords=",".join(map(str, cells))) for i, cells in enumerate(positions, 1)],
             node("position", id=everywhere, coords=",".join(map(str, range(1, REELS * ROWS + 1))), totalbet="yes"), "  </positions>"]
    body += ["  <groups>", *[node("group", id=i, positions=",".join(map(str, played)), **({"bet": bet} if bet else {}))
                             for i, (played, bet) in enumerate(groups, 1)], "  </groups>"]
    body += ["  <drums>", *[node("drum", id=reel + 1, window=ROWS, symbols=strip(reel, machine)) for reel in range(REELS)], "  </drums>"]
    symbols = {symbol: "" for symbol in machine.paying} | {game.symbol: "" for game in machine.games}
    if machine.scatter:
        symbols[machine.scatter] = ""
    symbols[machine.wild] = ",".join(map(str, machine.paying))
    body += ["  <symbols>", *[node("symbol", id=symbol, **({"replace": replace} if replace else {})) for symbol, replace in sorted(symbols.items())],
             "  </symbols>"]
    body += ["  <coins>", *[node("coin", id=i, price=price, count=1) for i, price in enumerate(COINS, 1)], "  </coins>"]
    combinations = []
    for symbol, (_, pays) in machine.paying.items():
        for count, pay in zip((3, 4, 5), pays):
            if machine.ways:  # a way costs a third of a line
                pay = max(1, round(pay / 3))
            combinations.append(dict(pay=f"{pay}:0", symbols=f"{symbol}:{count}", positions="except:0", type="left,replace"))
    if machine.scatter:
        for count, rounds in zip((3, 4, 5), machine.rounds):
            combinations.append(dict(pay=f"0:{rounds}:2", symbols=f"{machine.scatter}:{count}", positions=everywhere, type=""))
    games = []
    for game in machine.games:
        where = len(LINES) + 4 if game.symbol == machine.large else "except:0" if game.by_lines else everywhere
        combinations.append(dict(pay="0:0", symbols=f"{game.symbol}:{2 if game.symbol == machine.large else 3}", positions=where,
                                 type="" if where == everywhere else "left"))
        games.append(node("game", id=game.id, info=game.info, combinations=len(combinations)))
    games.append(node("game", id=machine.double, info=machine.board, combinations="except:0"))
    for combination, booster in machine.boosters.items():
        combinations[combination - 1]["booster"] = booster
    body += ["  <combinations>", *[node("combination", id=i, **entry) for i, entry in enumerate(combinations, 1)], "  </combinations>"]
    body += ["  <games>", *games, "  </games>"]
    return "<machine>\n" + "\n".join(body) + "\n</machine>\n"


def picture():
    """All lines, small, in the order in which they join."""
    parts = []
    for number, rows in enumerate(LINES):
        x, y = number % 5 * 200 + 14, number // 5 * 160 + 8
        colour = COLOURS[number % 10]
        parts.append(f'<g transform="translate({x} {y})">')
        for reel in range(REELS):
            for row in range(ROWS):
                fill = f'fill="#{colour}"' if row == int(rows[reel]) else 'fill="#fff" fill-opacity=".14"'
                parts.append(f'<rect x="{reel * 34}" y="{row * 44}" width="30" height="40" rx="6" {fill}/>')
        parts.append("</g>")
    return '<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="640">\n' + "".join(parts) + "\n</svg>\n"


def main(house):
    files = {f"slots/machines/{name}/xml/slots/{name}_model.xml": described(machine) for name, machine in MACHINES.items()}
    for name, text in (files | {"slots/sprites/slots/lines.svg": picture()}).items():
        (house / name).parent.mkdir(parents=True, exist_ok=True)
        (house / name).write_text(text, encoding="utf-8")


if __name__ == "__main__":  # a test has them written to another folder
    main(pathlib.Path(sys.argv[1]) if len(sys.argv) > 1 else pathlib.Path(__file__).parent.parent)
