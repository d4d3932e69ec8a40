import "fake-indexeddb/auto";
import { expect, onTestFailed, onTestFinished, test } from "vitest";
import { sum } from "../../../core/rules/rounding";
import { buildApplication } from "./buildApplication";
import { playDay } from "./day";
import { expectMovementsToldOnce } from "./expectMovementsToldOnce";
import { countDrawers, readBooks } from "./notebook";
import { Shop } from "./shop";
import type { StoreLists } from "./storeLists";

/** A busy machine takes its time. */
const LIMIT_MS = 240_000;

/** `SEED=7 STEPS=400 npx vitest run firstDay` plays another day. */
const { SEED, STEPS = "150" } = process.env;

/** One in each file, so that days are played side by side. */
export function testWholeDay(ownSeed: number): void {
  const seed = Number(SEED ?? ownSeed);
  test(
    `whatever happens in a day, the books are right in the evening: seed ${seed}`,
    async () => {
      const shop = await Shop.open(await buildApplication());
      onTestFinished(() => shop.close());
      onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${shop.diary.join("\n")}`));

      const opening = await shop.devices[0].application.countOpeningStock();
      await playDay(shop, { seed, steps: Number(STEPS) });
      await shop.settle();

      expect(await shop.countWaiting()).toBe(0);
      const cloud = await shop.readCloud();
      expect(readBooks(cloud)).toEqual(shop.notebook.describe());
      for (const person of ["alma", "luis"]) expectOneTurnAtATime(cloud, person);
      expectApprovalsToCountOnce(cloud);
      const dates = Object.values(cloud.authorization_logs).filter(({ type }) => type === "sale_date_change");
      expect(shop.notebook.datedSales).toBeLessThanOrEqual(dates.filter(({ consumedAt }) => consumedAt).length);
      await expectMovementsToldOnce(shop, opening);
      for (const device of shop.devices) {
        expect(device.describeLists(), device.name).toEqual(cloud);
        expect(device.application.countDrawers(), device.name).toEqual(countDrawers(cloud));
        const { kept, anew } = await device.application.compareSummaries("store");
        expect(kept, device.name).toEqual(anew);
      }
    },
    LIMIT_MS,
  );
}

/**
 * Each turn begins after the one before it was counted, and with that count before its eyes. Less may lie there when a supplier was
 * paid since.
 */
function expectOneTurnAtATime({ shifts, finances }: StoreLists, person: string): void {
  const turns = Object.values(shifts)
    .filter(({ profileId }) => profileId === person)
    .sort((a, b) => String(a.startTime).localeCompare(String(b.startTime)));
  for (const [place, next] of turns.slice(1).entries()) {
    const counted = turns[place];
    expect(counted?.status).toBe("closed");
    const paid = Object.values(finances)
      .filter(({ type, createdAt }) => type === "expense" && String(createdAt) > String(counted?.endTime))
      .filter(({ createdAt }) => String(createdAt) < String(next.startTime))
      .map(({ amount }) => Number(amount));
    expect([0, ...paid, sum(paid)]).toContain(Number(counted?.actualCash) - Number(next.expectedOpeningBase));
  }
}

/** Each opens the turn that it was given for, and what it lets people take out of the drawer is taken out once. */
function expectApprovalsToCountOnce({ shifts, authorization_logs, finances }: StoreLists): void {
  const logs = Object.values(authorization_logs).filter(({ type }) => type === "cash_base_difference");
  const used = Object.values(shifts).flatMap(({ id, authorizationLogId }) =>
    authorizationLogId ? [[authorizationLogId, id]] : [],
  );
  const consumed = logs.flatMap(({ id, consumedByShiftId }) => (consumedByShiftId ? [[id, consumedByShiftId]] : []));
  expect(used.sort()).toEqual(consumed.sort());

  const approved = logs.filter(({ status }) => status === "approved");
  const allowed = approved.flatMap(({ turnId, deductionAmount }) =>
    deductionAmount ? [[turnId, deductionAmount]] : [],
  );
  const taken = Object.values(finances).flatMap(({ id, amount, type }) =>
    amount && type !== "expense" ? [[id.replace("cash-base-difference-", ""), amount]] : [],
  );
  expect(taken.sort()).toEqual(allowed.sort());
}
