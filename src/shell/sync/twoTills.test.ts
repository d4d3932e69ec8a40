import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import { readBooks } from "./testing/notebook";
import { goods, products } from "./testing/shelf";
import { Shop } from "./testing/shop";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/** A busy machine takes its time. */
const LIMIT_MS = 240_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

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

test("each order that was put aside is a sale of its own, also where a till without a network charges two", async () => {
  const shop = await Shop.open(startApplication);
  onTestFinished(() => shop.close());
  const [till] = shop.devices;
  const [coffee] = goods;
  till.setOnline(false);
  await shop.sell(till, [coffee], "set aside");
  await shop.sell(till, [coffee], "set aside");
  till.setOnline(true);
  await shop.exchange();
  expect(readBooks(await shop.readCloud())).toEqual(shop.notebook.describe());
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

test("what somebody who may only sell did before long holidays without a network reaches the cloud, and so does their void", async () => {
  const shop = await Shop.open(startApplication);
  const phone = await shop.hireCashier();
  onTestFinished(async () => {
    phone.close();
    await shop.close();
  });
  const [coffee] = goods;
  await shop.receive(coffee, 5);
  await phone.application.readCloud();
  const wrong = await shop.sell(phone, [coffee], "paid");
  await phone.application.synchronise();

  phone.setOnline(false);
  await shop.clock.jump(2 * MINUTE_MS);
  expect(wrong && (await shop.voidSale(phone, wrong))).toBe("void");
  const later = [await shop.sell(phone, [coffee, coffee], "paid"), await shop.sell(phone, [coffee], "on credit")];
  await shop.clock.jump(84 * HOUR_MS);
  phone.setOnline(true);
  await phone.application.renewSession();
  await phone.application.synchronise();
  expect(await phone.application.listWaiting()).toEqual([]);
  const { sales, layaways, inventory } = await shop.readCloud();
  expect(sales[wrong?.id ?? ""]).toMatchObject({ status: "canceled" });
  expect(Object.keys({ ...sales, ...layaways })).toEqual(expect.arrayContaining(later.map((sale) => sale?.id)));
  expect(inventory[coffee.unit.productId]).toMatchObject({ stock: shop.notebook.describe().stock[coffee.place] });
});

test("goods in whose record somebody has left an empty place are sold on, with and without a network", async () => {
  const damaged = { stockLots: [null], barcodes: [null], variants: null, supplierIds: "x" } as object;
  const onShelf = products.map((product) => (product.id === "coffee" ? { ...product, ...damaged } : product));
  const shop = await Shop.open(startApplication, { onShelf });
  onTestFinished(() => shop.close());
  const [till, otherTill] = shop.devices;
  const [coffee] = goods;
  await shop.sell(till, [coffee], "paid");
  otherTill.setOnline(false);
  await shop.sell(otherTill, [coffee], "paid");
  otherTill.setOnline(true);
  await shop.exchange();
  expect((await shop.readCloud()).inventory.coffee).toMatchObject({ stock: 7 });
  expect(await till.application.listWaiting()).toEqual([]);
  expect(otherTill.describeLists()).toEqual(await shop.readCloud());
});
