import "fake-indexeddb/auto";
import { beforeAll, onTestFailed, onTestFinished, test } from "vitest";
import { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import { buildApplication, type StartApplication } from "../buildApplication";
import { Shop } from "../shop";
import { monthGoods, STOCK_VALUE } from "./goods";
import { Month } from "./month";
import { overYears } from "./stories/overYears";

const LIMIT_MS = 240_000;
const CLOSES = 5;
const MONTHS_BETWEEN_MS = 300 * 86_400_000;

/** `SEED=7 npx vitest run years.test.ts` plays other seeds. */
const { SEED = "1" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEED.split(",").map(Number))(
  "what is owed for years goes on after each close, and counts once on both devices: seed %i",
  async (seed) => {
    const shop = await Shop.open(startApplication, { onShelf: monthGoods, opensAt: new Date(2027, 11, 10) });
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEED=${seed}\n${shop.diary.join("\n")}`));
    const month = await Month.begin(shop, new SeededChoice(seed), STOCK_VALUE);
    await month.live(overYears);
    for (let close = 0; close < CLOSES; close++) {
      await month.closeYear();
      await shop.clock.jump(MONTHS_BETWEEN_MS);
      for (const device of shop.devices) {
        device.setOnline(true);
        await device.application.renewSession();
      }
      await month.live([]);
    }
    await month.meet();
    await month.closeDrawer();
  },
  LIMIT_MS,
);
