import { afterEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import { createTestShell } from "../testing/posShell";
import type { ShiftRecord } from "./cashTurns";
import { buildTurn, planTurnOpening } from "./turnOpening";

afterEach(() => vi.useRealTimers());

const HOUR_MS = 60 * 60_000;

interface Drawer {
  cash: number;
}

interface Surroundings {
  drawerCount: number;
  /** Cash has gone by the morning, now and then. */
  isCashTaken?: boolean;
  /** A third of the turns are opened by an older version, which knows only what people have left themselves. */
  hasOldTills?: boolean;
}

/** People at the drawers of a shop, and a notebook of who has counted which of them. */
class Shop {
  private readonly turns: ShiftRecord[] = [];
  private readonly drawers: Drawer[];
  /** What each of them has counted last. */
  private readonly own: Record<string, number> = {};
  private timeMs = Date.UTC(2026, 0, 1);

  constructor(
    private readonly choose: SeededChoice,
    private readonly surroundings: Surroundings,
  ) {
    this.drawers = Array.from({ length: surroundings.drawerCount }, () => this.count({ cash: 0 }));
  }

  /** Each of them opens a drawer, and counts it hours later. */
  work(present: readonly string[]) {
    const openings = present.map((person, place) => this.open(person, this.findDrawer(place)));
    for (const [place, person] of present.entries()) this.close(person, this.findDrawer(place));
    return openings;
  }

  private open(person: string, drawer: Drawer) {
    this.passTime();
    if (this.surroundings.isCashTaken && this.choose.number(20) === 0) drawer.cash = Math.ceil(drawer.cash / 2);
    const selectedProfile: TeamProfile = { id: person, name: person, role: "sales", storeId: "store", permissions: [] };
    const shell = createTestShell({ data: { shifts: this.turns.map(toRow) }, settings: { selectedProfile } });
    const opening = planTurnOpening(shell, String(drawer.cash));
    const own = this.own[person];
    const isOldTill = this.surroundings.hasOldTills && this.choose.number(3) === 0;
    const turn = buildTurn(shell, opening);
    this.turns.push(isOldTill ? noteAsBefore(turn, own ?? 0) : turn);
    return { isAsked: opening.needsApproval, wasAskedBefore: own !== undefined && own !== drawer.cash };
  }

  private close(person: string, drawer: Drawer): void {
    this.passTime();
    this.count(drawer);
    this.own[person] = drawer.cash;
    const turn = this.turns.findLast(({ profileId }) => profileId === person);
    const endTime = new Date(this.timeMs).toISOString();
    Object.assign(turn ?? {}, { status: "closed", endTime, actualCash: drawer.cash });
  }

  private count(drawer: Drawer): Drawer {
    drawer.cash = 50 * (1 + this.choose.number(40_000));
    return drawer;
  }

  private findDrawer = (place: number): Drawer => this.drawers[place] ?? expect.unreachable();

  private passTime(): void {
    this.timeMs += HOUR_MS;
    vi.setSystemTime(this.timeMs);
  }
}

const toRow = (turn: ShiftRecord) => ({ ...turn });

function noteAsBefore({ previousTurnId: _, ...turn }: ShiftRecord, expectedOpeningBase: number): ShiftRecord {
  return { ...turn, expectedOpeningBase, baseDifference: turn.baseAmount - expectedOpeningBase };
}

/** People take turns at the drawers for a month, in any order. On the first day somebody stands at each. */
function playMonth(seed: number, surroundings: Surroundings) {
  const { drawerCount } = surroundings;
  const choose = new SeededChoice(seed);
  const shop = new Shop(choose, surroundings);
  const team = ["ana", "bea", "ciro", "dora", "eva"].slice(0, Math.max(2, drawerCount) + choose.number(3));
  return Array.from({ length: 60 }, (_, shift) => {
    const free = [...team];
    const present = Array.from({ length: shift === 0 ? drawerCount : 1 + choose.number(drawerCount) }, () =>
      free.splice(choose.number(free.length), 1).join(),
    );
    return shop.work(present);
  }).flat();
}

const seeds = Array.from({ length: 20 }, (_, place) => place + 1);

test.each([1, 2, 3])("at %i drawers, whoever finds what anybody has counted there isn't asked", (drawerCount) => {
  const openings = seeds.flatMap((seed) => playMonth(seed, { drawerCount }));
  expect(openings.filter(({ isAsked }) => isAsked)).toEqual([]);
});

test("where cash has gone, beside older tills, not one in ten is asked who was before", () => {
  const surroundings = { drawerCount: 3, isCashTaken: true, hasOldTills: true };
  const openings = seeds.flatMap((seed) => playMonth(seed, surroundings));
  const asked = openings.filter(({ isAsked }) => isAsked).length;
  expect(asked).toBeGreaterThan(0);
  expect(asked * 10).toBeLessThan(openings.filter(({ wasAskedBefore }) => wasAskedBefore).length);
});
