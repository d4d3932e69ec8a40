/*
 * Lives a December in a shop with two devices, mixing stories from the counter, deliveries,
 * orders, credit and the owner's money, and closes the year at their end. The month compares the
 * devices with its ledger whenever they meet, so most checks happen inside the calls made here. A
 * failed run prints its seed and diary, with which it can be repeated.
 */
import "fake-indexeddb/auto";
import { beforeAll, onTestFailed, onTestFinished, test } from "vitest";
import { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import { buildApplication, type StartApplication } from "../buildApplication";
import { Shop } from "../shop";
import { monthGoods, STOCK_VALUE } from "./goods";
import { Month } from "./month";
import { atCounter } from "./stories/atCounter";
import { deliveries } from "./stories/deliveries";
import { madeToOrder } from "./stories/madeToOrder";
import { creditStories } from "./stories/onCredit";
import { ownersMoney } from "./stories/ownersMoney";

const LIMIT_MS = 240_000;

/** The month has a New Year's Eve in it. */
const DECEMBER = new Date(2027, 11, 10);

/** `SEED=7 npx vitest run month.test.ts` lives another month. */
const { SEED = "1" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEED.split(",").map(Number))(
  "whatever a shop does in a month, its accounts equal profit and capital on both devices: seed %i",
  async (seed) => {
    const shop = await Shop.open(startApplication, { onShelf: monthGoods, opensAt: DECEMBER });
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEED=${seed}\n${shop.diary.join("\n")}`));
    const month = await Month.begin(shop, new SeededChoice(seed), STOCK_VALUE);
    await month.live([...atCounter, ...creditStories, ...madeToOrder, ...deliveries, ...ownersMoney]);
    await month.closeYear();
    // Stories that the closing interrupted go on here too, mixed with the two new ones, so the new
    // year has old and new business.
    await month.live(atCounter.slice(0, 2));
    await month.meet();
    await month.closeDrawer();
  },
  LIMIT_MS,
);
