import { expect, test } from "vitest";
import { DrawerHistory } from "./testing/drawerHistory";
import { getTurnCash } from "./turnCash";

test("whatever happens in some days, each open drawer is expected to hold what was put into it", () => {
  for (let seed = 1; seed <= 400; seed++) {
    const history = new DrawerHistory(seed);
    for (let step = 0; step < 60; step++) {
      history.live();
      for (const turn of history.listOpenTurns()) {
        const note = `SEED=${seed}, ${turn.id}\n${history.diary.join("\n")}`;
        for (const isLate of [false, true]) {
          const { expectedCash } = getTurnCash(turn, history.getRecords(isLate));
          expect(expectedCash, note).toBe(history.drawers.get(turn.id));
        }
      }
    }
  }
});
