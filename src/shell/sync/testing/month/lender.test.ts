/*
 * Plays a random but repeatable series of money deeds on two devices and compares the application
 * with the book that the lender keeps beside it. After each step only the device in use is
 * checked, since the other may not have heard of the deed yet. At the end both devices meet and
 * both have to match.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { summarizeSuppliers } from "../../../../suppliers/supplierSummary";
import { buildApplication, type StartApplication } from "../buildApplication";
import { openForSeed } from "../converge/openForSeed";
import type { Device } from "../device";
import { monthGoods } from "./goods";
import { ACCOUNTS, Lender } from "./lender";

/** `SEEDS=5,6,7 npx vitest run lender.test.ts` plays other seeds. */
const { SEEDS = "4" } = process.env;
const STEPS = 45;
const LIMIT_MS = 240_000;
const HOUR_MS = 3_600_000;
const LONGEST_PAUSE_HOURS = 20;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEEDS.split(",").map(Number))(
  "loans, transfers, withdrawals and what suppliers get leave every account right on both devices: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, monthGoods);
    // The lender's book begins with nothing in these accounts, so they have to be opened at 0
    // before the first deed.
    for (const account of ACCOUNTS) await lab.a.application.setUpAccount(account, 0);
    const lender = new Lender(lab, choose, (text) => diary.push(text));
    await lender.meet();

    const check = async ({ name, application }: Device) => {
      const { supplier_payables: payables } = application.getLists();
      // Only the figures that the lender keeps are compared here; the application may report
      // others. Debts have to match exactly, so a loan too many or too few fails as well.
      expect(application.readMoney(), name).toMatchObject(lender.money);
      expect(await application.readDebts(), name).toEqual(lender.countDebts());
      expect(summarizeSuppliers({ payables }).totalDebt, name).toBe(lender.countPayables());
    };
    for (let step = 0; step < STEPS; step++) {
      await lab.clock.jump((1 + choose.number(LONGEST_PAUSE_HOURS)) * HOUR_MS);
      if (lender.device.isOnline) await lender.device.application.renewSession();
      await lender.doSomething();
      await check(lender.device);
    }
    await lender.meet();
    for (const device of lab.devices) await check(device);
  },
  LIMIT_MS,
);
