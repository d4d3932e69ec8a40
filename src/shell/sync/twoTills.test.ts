import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFailed, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import { playDay } from "./testing/day";
import { countDrawers, readBooks } from "./testing/notebook";
import { goods } from "./testing/shelf";
import { Shop } from "./testing/shop";
import type { StoreLists } from "./testing/storeLists";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/** A busy machine takes its time. */
const LIMIT_MS = 120_000;

/** `SEED=7 STEPS=400 npx vitest run twoTills` plays another day. */
const { SEED = "1,2,3", STEPS = "150" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test.each(SEED.split(",").map(Number))(
  "whatever happens in a day, the books are right in the evening: seed %i",
  async (seed) => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${shop.diary.join("\n")}`));

    await playDay(shop, { seed, steps: Number(STEPS) });
    await shop.settle();

    expect(await shop.countWaiting()).toBe(0);
    const cloud = await shop.readCloud();
    expect(readBooks(cloud)).toEqual(shop.notebook.describe());
    expectMovementsToBeToldOnce(shop);
    for (const person of ["alma", "luis"]) expectOneTurnAtATime(cloud, person);
    expectApprovalsToCountOnce(cloud);
    const dates = Object.values(cloud.authorization_logs).filter(({ type }) => type === "sale_date_change");
    expect(shop.notebook.datedSales).toBeLessThanOrEqual(dates.filter(({ consumedAt }) => consumedAt).length);
    for (const device of shop.devices) {
      expect(device.describeLists(), device.name).toEqual(cloud);
      expect(device.application.countDrawers(), device.name).toEqual(countDrawers(cloud));
      const { kept, anew } = await device.application.compareSummaries("store");
      expect(kept, device.name).toEqual(anew);
    }
  },
  LIMIT_MS,
);

/** Whatever was voided, changed, taken back, or counted on two devices. */
function expectMovementsToBeToldOnce({ devices, notebook }: Shop): void {
  // Each device names its notes after the moment, and two clocks can show the same one.
  const noted = devices.flatMap(({ name, application }) =>
    application.readMovementLog().map((note) => ({ ...note, id: `${name}: ${Reflect.get(note, "id")}` })),
  );
  const moved = notebook.sumMovements();
  const told = devices[0].application.sumMovements(noted);
  expect(Object.fromEntries(Object.keys(moved).map((productId) => [productId, told[productId] ?? 0]))).toEqual(moved);
}

/** Each turn begins after the one before it was counted, and with that count before its eyes. */
function expectOneTurnAtATime({ shifts }: StoreLists, person: string): void {
  const turns = Object.values(shifts)
    .filter(({ profileId }) => profileId === person)
    .sort((a, b) => String(a.startTime).localeCompare(String(b.startTime)));
  const followers = turns
    .slice(1)
    .map(({ expectedOpeningBase }) => ({ status: "closed", actualCash: expectedOpeningBase }));
  expect(turns.slice(0, -1)).toMatchObject(followers);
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

test(
  "the other till hears of each sale, at whatever moment of sending it the first one ends",
  async () => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    const [till, otherTill] = shop.devices;
    const [coffee] = goods;
    let isCutShort = true;
    for (let answers = 0; isCutShort; answers++) {
      await shop.receive(coffee, 1);
      await shop.sell(till, [coffee], "paid");
      isCutShort = await till.untilAnswerLost(answers, () => till.application.synchronise());
      await shop.restartDevice(till);
      await till.application.synchronise();
      await otherTill.application.readCloud();
      expect(otherTill.describeLists(), `after ${answers} answers`).toEqual(await shop.readCloud());
    }
  },
  LIMIT_MS,
);

test("a payment taken by a till with a slow clock shows everywhere, also behind another till's change", async () => {
  const shop = await Shop.open(startApplication);
  onTestFinished(() => shop.close());
  const [till, slowTill, browser] = shop.devices;
  const [coffee] = goods;
  const sellOnCredit = async () => {
    const sale = await shop.sell(till, [coffee], "on credit");
    await till.application.synchronise();
    return sale?.id ?? "";
  };
  const id = await sellOnCredit();
  await slowTill.application.readCloud();
  await browser.application.readCloud();

  await slowTill.application.payCredit(id, 1_000, "payment");
  await slowTill.application.synchronise();
  await sellOnCredit();
  await browser.application.readCloud();
  expect(browser.describeLists()).toEqual(await shop.readCloud());
});

test("a till whose sale arrived without an answer still hears what others sold of the same product", async () => {
  const shop = await Shop.open(startApplication);
  onTestFinished(() => shop.close());
  const [till, otherTill] = shop.devices;
  await shop.sell(till, goods.slice(0, 1), "paid");
  till.loseNextConfirmation();
  await till.application.synchronise();

  for (const good of goods.slice(0, 2)) {
    await shop.sell(otherTill, [good], "paid");
    await otherTill.application.synchronise();
    await shop.clock.jump(10 * MINUTE_MS);
  }
  await till.application.readCloud();
  await till.application.synchronise();
  expect(till.describeLists()).toEqual(await shop.readCloud());
});

test("a device that couldn't renew its session on a bad line goes on as soon as the line is better", async () => {
  const shop = await Shop.open(startApplication);
  onTestFinished(() => shop.close());
  const [till] = shop.devices;
  await till.application.editProduct({ productId: "coffee" }, 1, 13_000);
  const sendMuchLater = async () => {
    await shop.clock.jump(2 * HOUR_MS);
    return till.application.synchronise();
  };
  expect(await till.onBadLine(Number.POSITIVE_INFINITY, sendMuchLater)).toMatchObject({ failed: 1 });
  expect(await till.application.synchronise()).toMatchObject({ synced: 1 });
});
