/*
 * Goods come in and go out at random, and a memory of the units beside the application says what
 * each of them has cost. In every round one device does a few deeds, with or without a network,
 * and its inventory is compared with that memory after each one. Then the devices meet, and the
 * cloud and both devices have to show the same.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { UNDO_MS } from "../../../../local-first/deleteWithUndo";
import { buildApplication, type StartApplication } from "../buildApplication";
import { type CostScene, costDeeds } from "./costDeeds";
import { openForSeed } from "./openForSeed";
import { costedGoods, costedProducts, describeRecords, rememberUnits } from "./unitCosts";

/** `SEEDS=4,5,6 npx vitest run randomCosts` plays other seeds. */
const { SEEDS = "1,2,3" } = process.env;
const GOODS = 3;
const ROUNDS = 6;
const MOST_DEEDS = 5;
const LIMIT_MS = 240_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "each unit is sold at what it has cost, however it came in: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, costedProducts);
    // A deed stands in this list as often as its weight says, so heavier ones are drawn more
    // often.
    const deeds = costDeeds.flatMap((deed) => Array.from({ length: deed.weight }, () => deed));
    // This memory is what the records are compared with, so each deed gets the entry of its good
    // as `known` and has to keep it up to date.
    const places = rememberUnits();
    // A few goods are enough: much happens to each of them.
    const shelf = Array.from({ length: GOODS }, () => choose.of(costedGoods));
    // The deeds of all rounds share this one list, so a later deed can find an earlier sale, even
    // one made on the other device.
    const sales: CostScene["sales"] = [];
    // It is a function because the units change: each comparison needs a description of that
    // moment.
    const describeKnown = () => Object.fromEntries([...places].map(([place, known]) => [place, known.describe()]));
    await lab.a.application.changeTurn("alma", "50000");
    await lab.meet();

    for (let round = 1; round <= ROUNDS; round++) {
      const device = choose.of(lab.devices);
      device.setOnline(choose.number(3) > 0);
      // The steps count down, so in round 2 the id r2s3 comes before r2s2. The round and the step
      // together make each id unique.
      for (let step = 1 + choose.number(MOST_DEEDS); step > 0; step--) {
        const good = choose.of(shelf);
        const known = places.get(good.place);
        if (!known) throw new Error(`Nobody remembers ${good.place}.`);
        // A deed without `canBe` suits any good; the others are drawn only for goods that they
        // accept.
        const { act } = choose.of(deeds.filter(({ canBe = () => true }) => canBe(good)));
        const { application } = device;
        const id = `r${round}s${step}`;
        const done = await act({ application, choose, good, known, sales, id });
        diary.push(`${device.name}${device.isOnline ? "" : ", without a network"}, ${good.place}: ${done}`);
        // This holds even without a network, because one device acts per round and both met at the
        // end of the last one.
        expect(describeRecords(application.getLists().inventory), "at once").toEqual(describeKnown());
        await lab.clock.jump(UNDO_MS);
      }
      // The next round may belong to the other device, which has to know these units by then.
      await lab.meet();
      diary.push("They meet");
      const cloud = (await lab.readCloud("inventory")) as unknown as InventoryProduct[];
      expect(describeRecords(cloud), "in the cloud").toEqual(describeKnown());
      for (const { name, application } of lab.devices) {
        expect(describeRecords(application.getLists().inventory), name).toEqual(describeKnown());
        expect(await application.listWaiting(), name).toEqual([]);
      }
    }
  },
  LIMIT_MS,
);
