import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished } from "vitest";
import { toFields } from "../../../core/rules/cloudValues";
import { asArray } from "../../../core/rules/text";
import { UNDO_MS } from "../../../local-first/deleteWithUndo";
import { monthGoods } from "../month/goods";
import { coffee } from "../month/stories/wishes";
import { type Application, buildApplication, type StartApplication } from "../testing/buildApplication";
import { type Change, changes } from "./changes";
import { Lab } from "./lab";
import { tell } from "./openFaults";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

interface Case {
  /** What the first device does, and the cloud takes without its hearing of it. */
  change: Change;
  /** The other device takes it back, or goes on from there. */
  follow(application: Application, id: string): Promise<unknown>;
  /** What to look at in the cloud. */
  read(lab: Lab, id: string): Promise<unknown>;
  /** What the cloud has before the other device follows, and ever after. */
  before: unknown;
  after: unknown;
}

const find = async (lab: Lab, collection: string, id: string) =>
  (await lab.readCloud(collection)).find((row) => row.id === id);
const countCoffee = async (lab: Lab) => (await find(lab, "inventory", "coffee"))?.stock;
const countMoney = async (lab: Lab) =>
  (await lab.readCloud("finances")).filter(({ amount }) => amount === 10_000).length;

async function correctOften(application: Application): Promise<void> {
  for (let time = 1; time <= 11; time++) {
    await application.changeProduct("coffee", () => ({ description: `Suave ${time}` }));
  }
  await application.synchronise();
}

const cases: Record<string, Case> = {
  "a withdrawal is deleted": {
    change: changes["a withdrawal"],
    follow: (application) => application.deleteWithdrawal(10_000),
    read: countMoney,
    before: 1,
    after: 0,
  },
  "a payment of store credit is deleted": {
    change: changes["a payment of store credit"],
    follow: (application, id) => application.deletePayment(id, 0),
    read: async (lab, id) => asArray((await find(lab, "layaways", id))?.payments).length,
    before: 1,
    after: 0,
  },
  "a payment to the bank is taken back": {
    change: changes["a payment to the bank"],
    async follow(application) {
      await application.synchroniseDebts();
      await application.takeBackPayment();
    },
    read: countMoney,
    before: 1,
    after: 0,
  },
  "a purchase is taken back": {
    change: changes["a purchase on credit"],
    async follow(application) {
      for (const purchase of application.getLists().supplier_purchases)
        await application.cancelSupplierPurchase(purchase);
    },
    read: countCoffee,
    before: 210,
    after: 200,
  },
  "a sale is void": {
    change: changes["a sale"],
    follow: (application) => application.voidSale(application.getLists().sales[0]?.id ?? ""),
    read: countCoffee,
    before: 199,
    after: 200,
  },
  "work is finished": {
    change: changes["work on an order"],
    follow: (application, id) => application.changeWork(id, { statusId: "done" }),
    read: async (lab, id) => toFields((await find(lab, "orders", id))?.customOrder).statusId,
    before: "production",
    after: "payment_pending",
  },
  "goods come in, and the product is corrected eleven times": {
    change: changes["goods that come in"],
    follow: correctOften,
    read: countCoffee,
    before: 203,
    after: 203,
  },
  "a shelf is counted, and the product is corrected eleven times and sold": {
    change: changes["a counted shelf"],
    async follow(application) {
      await correctOften(application);
      await application.sellAs([coffee], {});
    },
    read: countCoffee,
    before: 190,
    after: 189,
  },
  "a setting is changed": {
    change: changes["a setting"],
    follow: (application) => application.saveStoreSettings({ catalogPhotoAspectRatio: "4:5" }),
    read: async (lab) => (await find(lab, "stores", "store"))?.catalogPhotoAspectRatio,
    before: "1:1",
    after: "4:5",
  },
};

for (const [what, { change, follow, read, before, after }] of Object.entries(cases)) {
  tell(`${what}, before a lost answer makes the first device send again`, async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    await a.changeTurn("alma", "50000");
    const id = (await change.prepare?.(a)) ?? "";
    await lab.meet();
    for (const application of [a, b]) await application.synchroniseDebts();

    lab.a.setOnline(false);
    await change.make(a, id);
    lab.a.setOnline(true);
    // Debts have a way of their own to the cloud.
    await a.synchroniseDebts();
    await lab.sendUnheard(lab.a);
    expect(await lab.a.application.listWaiting()).toHaveLength(1);
    expect(await read(lab, id)).toEqual(before);

    await lab.readAll([lab.b]);
    await b.readStore();
    await follow(b, id);
    await lab.clock.jump(UNDO_MS);
    await lab.send(lab.b);
    expect(await read(lab, id), "before the first device returns").toEqual(after);
    await lab.meet();
    await lab.meet();
    expect(await read(lab, id), "afterwards").toEqual(after);
  });
}
