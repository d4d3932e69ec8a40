/*
 * Plays short stories in which sales, deliveries, voids and corrections cross a shelf count, and
 * checks that the stock ends as what really lies there. Each story is a list of steps that share
 * one shop, whose notebook holds the truth while the devices may know less. One device acts as the
 * till and another does the counting, and the order in which they send and read is what sets the
 * stories apart. When the steps are done the shop settles, and then the cloud is compared with the
 * notebook and each device with the cloud.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import type { Device } from "./testing/device";
import { countStock, type Good, goods } from "./testing/shelf";
import { Shop } from "./testing/shop";

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

interface Places {
  shop: Shop;
  till: Device;
  counting: Device;
}

type Step = (places: Places) => unknown;

/**
 * With a single good on the shelf, shirt is coffee too, and the stories that turn one into the
 * other would change nothing.
 */
const [coffee, shirt = coffee] = goods;
const tillSells: Step = ({ shop, till }) => shop.sell(till, [coffee], "paid");
const tillSellsShirt: Step = ({ shop, till }) => shop.sell(till, [shirt], "paid");
const tillSellsAll: Step = ({ shop, till }) => shop.sell(till, Array(9).fill(coffee), "paid");
const tillSellsMost: Step = ({ shop, till }) => shop.sell(till, Array(6).fill(coffee), "paid");
const countingSells: Step = ({ shop, counting }) => shop.sell(counting, [coffee], "paid");
/**
 * In its story the till sells 6, receives 5, this device sells 5 and the till receives 5 again, so
 * coffee ends 1 below where it began. The first delivery is still untold when these five are sold.
 */
const countingSellsFive: Step = ({ shop, counting }) => shop.sell(counting, Array(5).fill(coffee), "paid");
const tillReceives: Step = ({ shop, till }) => shop.receiveGoods(till, coffee, 5, 15_000);
const tillSends: Step = ({ till }) => till.application.synchronise();
const tillLosesNetwork: Step = ({ till }) => till.setOnline(false);
const tillFindsNetwork: Step = ({ till }) => till.setOnline(true);
const countingSends: Step = ({ counting }) => counting.application.synchronise();
const countingReads: Step = ({ counting }) => counting.application.readCloud();
/** What lies there, whatever the device knows. */
const count: Step = ({ shop, counting }) =>
  counting.application.countShelf("coffee", shop.notebook.describe().stock.coffee ?? 0);
/**
 * Unlike count, this doesn't take its figure from the notebook. It follows a shirt sale and its
 * void, neither of which touches the coffee.
 */
const findOneMore: Step = ({ shop, counting }) => shop.countShelf(counting, "coffee", 1);
const close: Step = ({ counting }) => counting.application.closeCount();
/**
 * Comes on top of the minute that passes before each step.
 */
const holidaysPass: Step = ({ shop }) => shop.clock.jump(20 * DAY_MS);
/**
 * Without a sale in the notebook the expression is undefined, so the expectation fails instead of
 * passing over the step. The same holds for the steps below that take the first sale.
 */
const voidFirstSale: Step = async ({ shop, till }) => {
  const [sale] = shop.notebook.sales;
  expect(sale && (await shop.voidSale(till, sale))).toBe("void");
};
/**
 * One coffee becomes three, so two more have to leave the stock after the count was closed.
 */
const editFirstSale: Step = async ({ shop, till }) => {
  const [sale] = shop.notebook.sales;
  expect(sale && (await shop.editSale(till, sale, [coffee, coffee, coffee]))).toBe("changed");
};
/**
 * The sale was made at the till, so the stories let the counting device read the cloud before it
 * changes it.
 */
const countingMakesIt =
  (good: Good): Step =>
  async ({ shop, counting }) => {
    const [sale] = shop.notebook.sales;
    expect(sale && (await shop.editSale(counting, sale, [good]))).toBe("changed");
  };
const countingMakesItCoffee = countingMakesIt(coffee);
const countingMakesItShirt = countingMakesIt(shirt);

/**
 * The counting device asks for the deletion and approves it itself, with a read of the cloud in
 * between. The request is found by an id made from that of the sale.
 */
const deleteFirstSale: Step = async ({ shop, counting }) => {
  const [sale] = shop.notebook.sales;
  expect(sale && (await shop.askToDelete(counting, sale))).toBe(true);
  await counting.application.readCloud();
  expect(await shop.answer([counting], `deletion-of-${sale?.id}`, "approved")).toContain("Autorizacion aprobada");
};

// Steps run from left to right. The spread arrays only keep long stories readable and don't group
// anything.
test.each<[story: string, ...steps: Step[]]>([
  ["a sale arrives after the count is closed", tillSells, count, close, countingSends, tillSends],
  ["a sale from before the holidays arrives after", tillSells, holidaysPass, count, close, countingSends, tillSends],
  ["a sale arrives while the count is open", tillSells, count, tillSends, countingReads, close, countingSends],
  ["a sale arrives before the count, unheard of", tillSells, tillSends, count, close, countingSends],
  ["the counting device has sold too", countingSells, tillSells, count, countingSells, close, countingSends, tillSends],
  ["goods came in before the count", tillReceives, tillSells, count, tillSells, close, countingSends, tillSends],
  ["all was sold before the count", tillSellsAll, count, close, countingSends, tillSends],
  [
    "what is sold while the count is open had come in at another till, which tells of it after its end",
    ...[tillSellsMost, count, tillReceives, countingSellsFive, close, countingSends, tillReceives, tillSends],
  ],
  ["such a sale is void later", tillSells, count, close, countingSends, tillSends, voidFirstSale],
  ["such a sale is changed later", tillSells, count, close, countingSends, tillSends, editFirstSale],
  [
    "a void from before the count arrives after its sale has become another one",
    ...[tillSellsShirt, tillSends, countingReads, tillLosesNetwork, voidFirstSale, findOneMore, close, countingSends],
    countingMakesItCoffee,
  ],
  [
    "a void from before the count arrives after its sale was corrected",
    ...[tillSells, tillSends, countingReads, tillLosesNetwork, voidFirstSale, count, close, countingSends],
    countingMakesItCoffee,
  ],
  [
    "such a void arrives before the count, and after its sale has become another one",
    ...[tillSells, tillSends, countingReads, tillLosesNetwork, voidFirstSale, count, countingMakesItShirt],
    ...[tillFindsNetwork, tillSends, close, countingSends],
  ],
  [
    "such a sale was deleted by an administrator before its void arrives",
    ...[tillSells, tillSends, countingReads, tillLosesNetwork, voidFirstSale, count, deleteFirstSale],
    ...[close, countingSends, tillFindsNetwork, tillSends],
  ],
])("%s, and the stock is what lies there", async (_story, ...steps) => {
  const shop = await Shop.open(startApplication);
  // Registered before the first step, so that the shop is closed also when a step fails.
  onTestFinished(() => shop.close());
  // The second device takes no step of its own, but has to show the same lists as the others in
  // the end.
  const [till, , counting] = shop.devices;
  for (const step of steps) {
    // Gives each step a time of its own, so that before and after the count is never a tie.
    await shop.clock.jump(MINUTE_MS);
    await step({ shop, till, counting });
  }
  // Some stories end with the till offline or with changes unsent, so nothing can be compared
  // before this.
  await shop.settle();
  // A refusal because of remote-missing is allowed, as in "till was refused abc: remote-missing".
  // One with another reason fails the story, even if the stock happens to be right.
  expect(shop.diary.join()).not.toMatch(/was refused \S+: (?!remote-missing)/);
  const { inventory } = await shop.readCloud();
  expect(countStock(Object.values(inventory)).coffee).toBe(shop.notebook.describe().stock.coffee);
  for (const device of shop.devices) expect(device.describeLists(), device.name).toEqual(await shop.readCloud());
});
