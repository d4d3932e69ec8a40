/*
 * Two devices make random changes to cash, coffee and lamps while the network comes and goes, and
 * a plain tally beside them says what must come out. Each change reports what it adds, and the
 * tally takes that in at once, whether or not the device is online. After some last meetings, the
 * money and the stock on both devices have to match the tally, nothing may wait any more, and the
 * lists must equal those in the cloud. The seed settles the choices, and the diary notes what
 * happened in which order.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { UNDO_MS } from "../../../../local-first/deleteWithUndo";
import { buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { type Balance, type Change, changes } from "./changes";
import { changeNetwork } from "./network";
import { openForSeed } from "./openForSeed";

/** `SEEDS=4,5,6 npx vitest run randomBusiness` plays other seeds. */
const { SEEDS = "1,2,6" } = process.env;
/**
 * A step that changes the network counts, too, so fewer than 14 changes may be made.
 */
const STEPS = 14;
const LIMIT_MS = 240_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/**
 * Only changes that say what they add can be tallied, so the others are left out of the draw.
 */
const known = Object.entries<Change>(changes).filter(([, { adds }]) => adds);
/** What a sale adds whose void is refused, since the cloud doesn't have the sale yet. */
const REFUSED_VOID = { cash: 24_000, coffee: -2 };

test.each(SEEDS.split(",").map(Number))(
  "money and goods are what people did, whatever the network does: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, monthGoods);
    // It starts with the opening stock, and every change is added to it: a refused void takes
    // coffee from 200 to 198 and cash from 0 to 24,000.
    const expected: Balance = { cash: 0, coffee: 200, lamp: 50 };
    /** The footer that each device has set last. */
    const footers = new Map([["", ""]]);
    await lab.a.application.changeTurn("alma", "50000");
    await lab.meet();

    for (let step = 1; step <= STEPS; step++) {
      const device = choose.of(lab.devices);
      const where = `${device.name}${device.isOnline ? "" : ", without a network"}`;
      if (choose.number(2) === 0) {
        diary.push(`${where}: ${await changeNetwork(lab, device, choose)}`);
        continue;
      }
      const [what, { adds = {}, prepare, make }] = choose.of(known);
      const id = (await prepare?.(device.application)) ?? "";
      const answer = await make(device.application, id);
      // A refused void leaves the sale standing, so the goods stay sold and the cash stays in,
      // instead of what the change adds otherwise.
      const added: Partial<Balance> = answer === "refused" ? REFUSED_VOID : adds;
      for (const name of ["cash", "coffee", "lamp"] as const) expected[name] += added[name] ?? 0;
      diary.push(`${where}: ${what} ${JSON.stringify(added)}`);
      await device.application.saveStoreSettings({ receiptFooter: `Paso ${step}` });
      footers.set(device.name, `Paso ${step}`);
      // The time for undoing runs out before the next step, so no change can still be taken back
      // later.
      await lab.clock.jump(UNDO_MS);
    }
    for (let time = 1; time <= 3; time++) await lab.meet();
    await lab.readAll();

    const [store] = await lab.readCloud("stores");
    // Both devices write the same field, and either may come last. If one ended with "Paso 9" and
    // the other with "Paso 12", both are right, but "Paso 7" isn't.
    expect([...footers.values()]).toContain(store?.receiptFooter ?? "");
    const inventory = await lab.readCloud("inventory");
    const count = (id: string) => inventory.find((row) => row.id === id)?.stock;
    for (const { name, application } of lab.devices) {
      await application.readStore();
      const { cash, difference } = application.readMoney();
      expect({ cash, coffee: count("coffee"), lamp: count("lamp"), difference }, name).toEqual({
        ...expected,
        difference: 0,
      });
      expect(await application.listWaiting(), name).toEqual([]);
    }
    const cloud = await lab.describeCloud();
    for (const device of lab.devices) expect(device.describeLists(), device.name).toEqual(cloud);
  },
  LIMIT_MS,
);
