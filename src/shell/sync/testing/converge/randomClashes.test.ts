/*
 * Two people sell, void, edit, pay and cancel the same few deals at random, on devices that lose
 * their network or even their site data. Nobody tallies what should come out, since clashing deeds
 * can be refused; the test checks instead that the records agree with one another. It notes the
 * opening stock before the first deed, plays the steps, settles what was refused, and then expects
 * the same opening stock, no difference in the money, and lists on both devices that equal the
 * cloud's. The weights in the table of deeds decide how often each deed is drawn.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, test } from "vitest";
import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import { UNDO_MS } from "../../../../local-first/deleteWithUndo";
import { type Application, buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { byTransfer, cake, coffee, lamp, onCredit, sent } from "../month/stories/wishes";
import type { Lab } from "./lab";
import { changeNetwork } from "./network";
import { openForSeed } from "./openForSeed";

/** `SEEDS=4,5,6 npx vitest run randomClashes` plays other seeds. */
const { SEEDS = "1,2" } = process.env;
/**
 * Steps in which the network changes or a device begins anew are among the 40.
 */
const STEPS = 40;
const LIMIT_MS = 240_000;
/** The time after which a person can give up what the cloud has refused. */
const HALF_HOUR_MS = 31 * 60_000;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const carts = [[lamp], [coffee, coffee], [coffee, lamp]] as const;
const wishes = [
  {},
  byTransfer("nequi"),
  onCredit("10000"),
  sent("6000"),
  { ...sent("7000"), paymentMethod: "Contra entrega" },
];

/** Picks one of the newest rows, which the other device has before it, too. */
function pick<Row>(choose: SeededChoice, rows: readonly Row[]): Row | undefined {
  // Of six rows, this picks one of the last four. Few candidates make it likely that both people
  // touch the same deal. With no rows the answer is undefined, and the deed that asked does
  // nothing.
  return rows.length > 0 ? choose.of(rows.slice(-4)) : undefined;
}

/** Waits for what somebody does, and returns whether it is done, or why it was refused. */
const tell = (work: Promise<unknown>): Promise<string> =>
  work.then(
    () => "done",
    (error: Error) => `refused, ${error.message}`,
  );

/**
 * A string that it returns goes into the diary; another result is left out there.
 */
type Deed = (application: Application, choose: SeededChoice) => Promise<unknown>;

/** What people do to the same few deals, and how often in comparison. */
const deeds: Record<string, [weight: number, deed: Deed]> = {
  sells: [6, (application, choose) => application.sellAs(choose.of(carts), choose.of(wishes))],
  "takes an order for a cake": [2, (application) => application.sellAs([cake], { downPaymentOrderDraft: "30000" })],
  "takes a step": [
    9,
    async (application, choose) => {
      // The order and the step are picked apart from each other, so a step may not suit the state
      // of the order. What `takeStep` answers goes into the diary.
      const order = pick(choose, application.getLists().orders);
      const step = choose.of(["send", "hand over", "change", "cancel"] as const);
      return order && `${order.id} ${step}: ${await application.takeStep(order.id, step)}`;
    },
  ],
  voids: [
    3,
    async (application, choose) => {
      const sale = pick(choose, application.getLists().sales);
      return sale && `${sale.id}: ${await application.voidSale(sale.id)}`;
    },
  ],
  edits: [
    4,
    async (application, choose) => {
      const sale = pick(choose, application.getLists().sales);
      // The new cart may be the same as the old one, as it is drawn from the same three.
      return sale && `${sale.id}: ${await application.editSale(sale.id, choose.of(carts))}`;
    },
  ],
  "is paid for credit": [
    3,
    async (application, choose) => {
      const credit = pick(choose, application.getLists().layaways);
      const payment = { type: "installment", note: "", amount: 5_000 } as const;
      return credit && (await application.registerPayment(credit.id, payment)).notice;
    },
  ],
  "is paid for work": [
    2,
    async (application, choose) => {
      // Orders without a `customOrder` are filtered out first, so the four newest are counted
      // among custom orders.
      const order = pick(
        choose,
        application.getLists().orders.filter(({ customOrder }) => customOrder),
      );
      return order && application.payForWork(order.id, choose.of([0.5, 1]));
    },
  ],
  "deletes a credit's payment": [
    2,
    async (application, choose) => {
      const credit = pick(choose, application.getLists().layaways);
      // The 0 stands for the first place in the list of payments, whether or not the credit has
      // any.
      return credit && (await application.deletePayment(credit.id, 0)).notice;
    },
  ],
  "puts a cart aside": [2, (application) => application.putAside([coffee])],
  "charges a cart": [3, (application) => application.chargeSavedCart()],
  "buys on credit": [
    3,
    async (application) => {
      // The supplier has the same id each time, so repeated purchases, on either device, go to one
      // supplier instead of adding new ones.
      const { id: supplierId } = await application.saveSupplier({ id: "supplier", name: "Dulces del Sur" });
      const items = [{ ...coffee, quantity: 10, unitCost: 4_000 }];
      return (await application.createSupplierPurchase({ supplierId, items, paymentStatus: "credit" })).purchase.id;
    },
  ],
  "pays a supplier": [
    3,
    async (application, choose) => {
      const debt = pick(choose, application.getLists().supplier_payables);
      // A purchase comes to 10 × 4,000 = 40,000, so payments can go beyond the debt: after one of
      // 15,000, another of 40,000 is too much. `tell` turns a rejection into text for the diary,
      // and the run goes on.
      return debt && tell(application.paySupplierPayable(debt.id, { amount: choose.of([15_000, 40_000]) }));
    },
  ],
  "takes a purchase back": [
    3,
    async (application, choose) => {
      const purchase = pick(choose, application.getLists().supplier_purchases);
      // The other person may have paid or cancelled this purchase meanwhile, so a rejection is an
      // ordinary outcome here as well.
      return purchase && tell(application.cancelSupplierPurchase(purchase));
    },
  ],
  "takes goods in": [2, (application) => application.receiveGoods(coffee, 3, 13_000)],
  "takes them back": [1, (application) => application.takeBackGoods()],
  "counts a shelf": [
    1,
    async (application, choose) => {
      // The count starts from 190 whatever the shelf holds by then, so closing it can correct the
      // stock up or down.
      application.countShelf(coffee.productId, 190 + choose.number(10));
      await application.closeCount();
    },
  ],
};
/**
 * Each name stands here as often as its weight says. The weights add up to 49, so a draw is "takes
 * a step" 9 times in 49, and "counts a shelf" once.
 */
const chances = Object.entries(deeds).flatMap(([what, [weight]]) => Array<string>(weight).fill(what));

/** People read what was refused, and decide. */
async function settleAll(lab: Lab): Promise<void> {
  // The devices meet first, so that what the cloud refuses is known before anybody decides about
  // it.
  await lab.meet();
  // It is 31 minutes, one more than the half hour, so that the limit has surely passed.
  await lab.clock.jump(HALF_HOUR_MS);
  for (const { application } of lab.devices) {
    for (const operation of await application.listWaiting()) {
      // A waiting "create" is taken for a sale that lacks goods and is let pass, so the sale isn't
      // lost. Any other operation is given up. Both decisions can leave something to send, which
      // is why the test meets again after settling.
      const isShort = operation.operationType === "create";
      await (isShort ? application.letShortSalePass(operation) : application.giveUp(operation));
    }
  }
}

test.each(SEEDS.split(",").map(Number))(
  "accounts and shelves agree with the records, whatever two people do to the same deals: seed %i",
  async (seed) => {
    const { lab, diary, choose } = await openForSeed(startApplication, seed, monthGoods);
    await lab.a.application.changeTurn("alma", "50000");
    await lab.a.application.setUpAccount("nequi", 0);
    await lab.meet();
    // This is the yardstick for the end: however many deals come and go, counting the opening
    // stock again has to give the same two numbers on both devices.
    const { coffee: coffees, lamp: lamps } = await lab.a.application.countOpeningStock();

    for (let step = 1; step <= STEPS; step++) {
      const device = choose.of(lab.devices);
      const where = `${device.name}${device.isOnline ? "" : ", without a network,"}`;
      if (choose.number(30) === 0) {
        diary.push(`${device.name} loses its site data, and somebody signs in again`);
        // What the device hasn't sent is lost with its site data, so no tally of the deeds could
        // hold here.
        await lab.beginAnew(device);
        continue;
      }
      if (choose.number(3) === 0) {
        diary.push(`${where} ${await changeNetwork(lab, device, choose)}`);
        continue;
      }
      const what = choose.of(chances);
      // The name leads to a pair of weight and deed, and the 1 takes the deed.
      const outcome = await deeds[what]?.[1](device.application, choose);
      diary.push(`${where} ${what}: ${typeof outcome === "string" ? outcome : ""}`);
      // Just a second passes after a deed, so deeds of both people can fall within the time for
      // undoing.
      await lab.clock.jump(1_000);
      // A device with a network sends at once, while the other's changes pile up and clash later.
      if (device.isOnline) await lab.send(device);
    }
    // The last deeds may still be open to undoing, so that time runs out before anybody settles.
    await lab.clock.jump(UNDO_MS);
    // What is sent after one round can be refused in the next, so people decide three times. An
    // operation that still waits after that makes the test fail.
    for (let time = 1; time <= 3; time++) await settleAll(lab);
    await lab.meet();
    await lab.readAll();

    const cloud = await lab.describeCloud();
    for (const device of lab.devices) {
      const { application, name } = device;
      await application.readStore();
      expect(await application.listWaiting(), name).toEqual([]);
      expect(application.readMoney(), name).toMatchObject({ difference: 0 });
      // `toMatchObject` looks at coffee and lamp alone, so other goods in the count don't matter.
      expect(await application.countOpeningStock(), name).toMatchObject({ coffee: coffees, lamp: lamps });
      expect(device.describeLists(), name).toEqual(cloud);
    }
  },
  LIMIT_MS,
);
