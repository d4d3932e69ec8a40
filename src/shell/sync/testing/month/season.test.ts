/*
 * Takes a tailor's shop through several months of random deeds and compares shelf, money and
 * monthly sums with the tailor's own count after each one. The seed settles both the deeds and the
 * pauses between them, so a run can be repeated.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { toIsoDateText } from "../../../../ui/controls/calendarDates";
import { buildApplication, type StartApplication } from "../buildApplication";
import { openForSeed } from "../converge/openForSeed";
import { countStock } from "../shelf";
import { Tailor, tailorsGoods } from "./tailor";

/** `SEEDS=4,5,6 npx vitest run season.test.ts` plays other seeds. */
const { SEEDS = "2" } = process.env;
const STEPS = 45;
const LIMIT_MS = 240_000;
const HOUR_MS = 3_600_000;
const LONGEST_PAUSE_HOURS = 100;
/**
 * The 45 pauses of at most 100 hours make 4,500 hours, or less than 190 days, so nine months reach
 * back past the start.
 */
const MONTHS = 9;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "exchanged sizes, orders with an advance and changed credits leave money, drawer and shelf right: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, tailorsGoods);
    const { application } = lab.a;
    await application.openAsOwner();
    await application.setUpAccount("nequi", 0);
    await application.changeTurn("alma", "50000");
    const tailor = new Tailor(lab, choose, (text) => diary.push(`${toIsoDateText(new Date())}: ${text}`));

    for (let step = 0; step < STEPS; step++) {
      await lab.clock.jump((1 + choose.number(LONGEST_PAUSE_HOURS)) * HOUR_MS);
      await application.renewSession();
      await tailor.doSomething();

      expect(countStock(application.getLists().inventory)).toEqual(tailor.countShelf());
      const money = tailor.countMoney();
      // The 50,000 that opened the turn lie in the drawer but aren't part of the tailor's cash, so
      // they are added here.
      expect(application.readMoney()).toMatchObject({ ...money, drawer: 50_000 + money.cash, difference: 0 });
      const now = new Date();
      // Lists the months from the oldest to the current one. In March 2028 the first is July 2027,
      // as a negative month goes back into the year before. Day 1 keeps a 31st from spilling into
      // the next month.
      const months = Array.from({ length: MONTHS }, (_, place) =>
        toIsoDateText(new Date(now.getFullYear(), now.getMonth() + place + 1 - MONTHS, 1)).slice(0, 7),
      );
      expect(application.readMonths(MONTHS)).toEqual(months.map((month) => tailor.sumMonth(month)));
    }
  },
  LIMIT_MS,
);
