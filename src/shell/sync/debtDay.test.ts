/*
 * Checks that a debt's payment and the money it takes out of the finances stay together on all
 * devices. Each test starts from a debt of 500 000 that every device has been told of, then pays,
 * corrects or takes back a payment around lost networks, power cuts and pages that end early. An
 * exchange carries the result to the others, after which the debt and the amounts in the finances
 * are read again.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import { Shop } from "./testing/shop";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

async function openShop() {
  const shop = await Shop.open(startApplication);
  onTestFinished(() => shop.close());
  const [till, otherTill] = shop.devices;
  // Debts have a pass of their own, which runs on each device after the general exchange.
  const exchange = async () => {
    await shop.exchange();
    for (const { application } of shop.devices) await application.synchroniseDebts();
  };
  // One list of amounts for each device, in the order of the shop's devices, so the first is the
  // till's. An empty list means that no money has left the finances.
  const listMoney = () =>
    shop.devices.map((device) => Object.values(device.describeLists().finances).map(({ amount }) => amount));
  await till.application.borrow(500_000);
  await exchange();
  return { shop, till, otherTill, exchange, listMoney };
}

test("what a debt's payment takes out of the finances is the same on all devices, also once it is corrected or taken back", async () => {
  const { shop, till, otherTill, exchange, listMoney } = await openShop();
  till.setOnline(false);
  expect(await till.application.payDebt(100_000)).toBe(true);
  till.setOnline(true);
  await exchange();
  expect(listMoney()).toEqual([[100_000], [100_000], [100_000]]);
  // A correction replaces the amount and doesn't add to it: 500 000 less 120 000 leaves 380 000.
  expect(await otherTill.application.correctPayment(120_000)).toBe(true);
  await exchange();
  expect(listMoney()).toEqual([[120_000], [120_000], [120_000]]);
  expect(await till.application.readDebt()).toEqual({ owed: 380_000, paid: 120_000 });

  expect(await till.application.takeBackPayment()).toBe(true);
  // Polled, because the money can leave the cloud somewhat later than the call returns. An
  // exchange before that could still bring it back to the lists.
  await expect.poll(async () => Object.keys((await shop.readCloud()).finances)).toEqual([]);
  await exchange();
  expect(listMoney()).toEqual([[], [], []]);
  expect(await otherTill.application.readDebt()).toEqual({ owed: 500_000, paid: undefined });
});

test("a payment that is taken back stays so, though a device without a network has corrected it meanwhile", async () => {
  const { shop, till, otherTill, exchange, listMoney } = await openShop();
  await till.application.payDebt(100_000);
  await exchange();
  till.setOnline(false);
  expect(await till.application.correctPayment(120_000)).toBe(true);
  expect(await otherTill.application.takeBackPayment()).toBe(true);
  // The cloud must have lost the money before the till is online again, or the correction could
  // arrive first and the test would show nothing.
  await expect.poll(async () => Object.keys((await shop.readCloud()).finances)).toEqual([]);
  till.setOnline(true);
  await exchange();
  expect(listMoney()).toEqual([[], [], []]);
  expect(await till.application.readDebt()).toEqual({ owed: 500_000, paid: undefined });
});

test("a power cut takes neither a debt's payment nor its money without the other", async () => {
  const { till, otherTill, exchange, listMoney } = await openShop();
  till.setOnline(false);
  // Both changes are made before the power goes, so the start has to bring back the corrected
  // amount and not the first one: 500 000 less 90 000 is 410 000.
  await till.cutPowerAfter(async () => {
    await till.application.payDebt(100_000);
    await till.application.correctPayment(90_000);
  });
  await till.application.openStore("store");
  expect(listMoney()[0]).toEqual([90_000]);
  expect(await till.application.readDebt()).toEqual({ owed: 410_000, paid: 90_000 });

  // What happens afterwards isn't undone by the next start.
  await till.application.payDebt(10_000);
  till.restart();
  await till.application.openStore("store");
  // The second payment counts on top of the first, 410 000 less 10 000, while paid names the
  // latest one only.
  expect(await till.application.readDebt()).toEqual({ owed: 400_000, paid: 10_000 });
  till.setOnline(true);
  await exchange();
  expect(await otherTill.application.readDebt()).toEqual({ owed: 400_000, paid: 10_000 });
});

test("a debt's payment and its money both count once, though the page ends between the two", async () => {
  const { shop, till, exchange, listMoney } = await openShop();
  till.setOnline(false);
  // The money can't be kept here, so the payment must fail as a whole. Had the 70 000 counted, the
  // debt read further down would be 330 000 and not 400 000.
  const refuse = () => Promise.reject(new Error("No room"));
  expect(await till.application.payDebt(70_000, { keepMoney: refuse })).toBe(false);
  // Goes on as soon as the payment gets to its money. The promise handed back there never settles,
  // which leaves the payment halfway, as when the page is closed.
  await new Promise<void>((resolve) => {
    const endPage = () => {
      resolve();
      return new Promise<never>(() => {});
    };
    // Not awaited, since it never ends.
    void till.application.payDebt(100_000, { keepMoney: endPage });
  });
  // The second start finds nothing left to do.
  for (const _ of ["first", "second"]) {
    till.restart();
    await till.application.openStore("store");
    expect(await till.application.readDebt()).toEqual({ owed: 400_000, paid: 100_000 });
    expect(listMoney()[0]).toEqual([100_000]);
  }
  till.setOnline(true);
  await exchange();
  expect(listMoney()).toEqual([[100_000], [100_000], [100_000]]);

  expect(await till.application.takeBackPayment()).toBe(true);
  await expect.poll(async () => Object.keys((await shop.readCloud()).finances)).toEqual([]);
  // This start comes after the payment was taken back, and must not complete it once more from
  // what was kept for the earlier ones.
  till.restart();
  await till.application.openStore("store");
  expect(await till.application.readDebt()).toEqual({ owed: 500_000, paid: undefined });
  expect(listMoney()[0]).toEqual([]);
});
