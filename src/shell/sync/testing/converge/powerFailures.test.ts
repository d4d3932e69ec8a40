/*
 * A merged backup, a year's close and a count of shelves are each played in two new labs: in one
 * the power fails on the way and the work is done again, in the other nothing disturbs it. Both
 * runs begin with the same account, turn and preparation, and end with a meeting and a reading of
 * both the lists and the store. The test then compares the money and the stock on the lab's
 * devices, so the undisturbed run supplies the expected numbers.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import { type Application, buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { byTransfer, coffee, lamp, onCredit, sent } from "../month/stories/wishes";
import { countStock } from "../shelf";
import { Lab, LIMIT_MS } from "./lab";

/** `WRITES=7 npx vitest run powerFailures.test.ts` lets the power fail after seven writes. */
const { WRITES = "3" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** Work that writes many things one after the other, and is done again by whoever doesn't know how far it came. */
interface LongWork {
  what: string;
  /**
   * The string goes to `make`, in the broken-off run both times. Works that have nothing to hand
   * over return an empty one.
   */
  prepare(application: Application): Promise<string>;
  make(application: Application, prepared: string): Promise<unknown>;
}

async function sellAndPay(application: Application): Promise<string> {
  await application.sellAs([lamp], onCredit("20000"));
  await application.sellAs([coffee, lamp], { ...sent("7000"), ...byTransfer("nequi") });
  await application.withdraw("profit", 5_000, "cash");
  return "";
}

test.each<LongWork>([
  { what: "the year's close", prepare: sellAndPay, make: (application) => application.closeYear() },
  {
    what: "a merged backup",
    async prepare(application) {
      await sellAndPay(application);
      await application.synchronise();
      const backup = await application.makeBackup();
      await application.formatStore();
      return backup;
    },
    make: (application, backup) => application.mergeBackup(backup),
  },
  {
    what: "a count of three shelves",
    async prepare(application) {
      for (const [place, found] of Object.entries({ coffee: 190, lamp: 45, sugar: 12 })) {
        application.countShelf(place, found);
      }
      return "";
    },
    make: (application) => application.closeCount(),
  },
])(
  "$what that a power failure breaks off is whole once somebody does it again",
  async ({ prepare, make }) => {
    // Each call opens a lab of its own and closes it even when an expectation fails, so the two
    // runs share no records.
    const live = async (isBrokenOff: boolean) => {
      const lab = await Lab.open(startApplication, monthGoods);
      try {
        await lab.a.application.setUpAccount("nequi", 0);
        await lab.a.application.changeTurn("alma", "50000");
        const prepared = await prepare(lab.a.application);
        await lab.meet();
        if (isBrokenOff) {
          const work = () => make(lab.a.application, prepared);
          // Without this check a work that came to its end before the power failed would pass,
          // though nothing had been broken off.
          expect(await lab.a.untilPowerFails(Number(WRITES), work)).toBe(true);
          await lab.restart(lab.a);
          await lab.meet();
        }
        // In the broken-off run this is the second attempt, with the same prepared string; in the
        // other run it is the first.
        await make(lab.a.application, prepared);
        await lab.meet();
        await lab.readAll();
        for (const { application } of lab.devices) await application.readStore();
        return lab.devices.map(({ application }) => ({
          money: application.readMoney(),
          stock: countStock(application.getLists().inventory),
        }));
      } finally {
        await lab.close();
      }
    };
    expect(await live(true)).toEqual(await live(false));
  },
  LIMIT_MS,
);
