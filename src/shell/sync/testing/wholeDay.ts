import "fake-indexeddb/auto";
import { expect, onTestFailed, onTestFinished, test } from "vitest";
import { getNextTurnId } from "../../../pos/register/turnOpening";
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

/** Each turn begins after the one before it was counted, and is named after that count. */
function expectOneTurnAtATime({ shifts }: StoreLists, person: string): void {
  const turns = Object.values(shifts)
    .filter(({ profileId }) => profileId === person)
    .sort((a, b) => String(a.startTime).localeCompare(String(b.startTime)));
  for (const [place, next] of turns.slice(1).entries()) {
    const counted = turns[place];
    expect(counted?.status).toBe("closed");
    expect(next.id).toBe(getNextTurnId({ storeId: "store", profileId: person }, counted));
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

  // How much an approval takes out depends on what was noted until then, so only the turns are compared.
  const approved = logs.filter(({ status }) => status === "approved");
  const taken = Object.values(finances).filter(({ type }) => type !== "expense");
  expect(approved.map(({ turnId }) => `cash-base-difference-${turnId}`)).toEqual(
    expect.arrayContaining(taken.map(({ id }) => id)),
  );
}
