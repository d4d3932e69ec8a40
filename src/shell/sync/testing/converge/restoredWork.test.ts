import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { type Application, buildApplication, type StartApplication } from "../buildApplication";
import { ana, eva } from "../customers";
import { monthGoods } from "../month/goods";
import { cake, coffee, lamp, onCredit, sent } from "../month/stories/wishes";
import { Lab } from "./lab";

/** What only a backup knows any more goes on as if it had never been gone, and on all devices. */

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** A busy machine takes its time. */
const LIMIT_MS = 240_000;

interface Work {
  /** Begins the work, and returns the id of its record. */
  begin(application: Application): Promise<string | undefined>;
  goOn(application: Application, id: string): Promise<unknown>;
  /** What the work has brought to the accounts in the end. */
  money: Record<string, number>;
  /** What the work has taken from the shelf. */
  goods?: Record<string, number>;
}

const atDoor = { ...sent("7000"), paymentMethod: "Contra entrega" };

async function buy(application: Application, quantity: number) {
  await application.saveSupplier({ id: "supplier", name: "Dulces del Sur" });
  const items = [{ ...coffee, quantity, unitCost: 4_000 }];
  return application.createSupplierPurchase({ supplierId: "supplier", items, paymentStatus: "credit" });
}

const works: Record<string, Work> = {
  "a cake for 80,000 is baked, and paid off": {
    begin: async (application) => (await application.sellAs([cake], { downPaymentOrderDraft: "30000" })).ordered?.id,
    async goOn(application, id) {
      await application.changeWork(id, { statusId: "production" });
      await application.synchronise();
      return application.payForWork(id, 1);
    },
    money: { cash: 80_000, profit: 45_000, capital: 35_000 },
  },
  "a lamp for 90,000 is handed over and paid, with 7,000 for the courier": {
    async begin(application) {
      const id = (await application.sellAs([lamp], atDoor)).ordered?.id ?? "";
      await application.synchronise();
      await application.takeStep(id, "send");
      return id;
    },
    goOn: (application, id) => application.takeStep(id, "hand over"),
    money: { collected: 97_000, forCouriers: 7_000, profit: 40_000, capital: 50_000 },
    goods: { lamp: 1 },
  },
  "somebody wants two lamps in place of one, and they are sent": {
    begin: async (application) => (await application.sellAs([lamp], atDoor)).ordered?.id,
    async goOn(application, id) {
      await application.takeStep(id, "change");
      return application.takeStep(id, "send");
    },
    money: {},
    goods: { lamp: 2 },
  },
  "a lamp that was paid is called off": {
    begin: async (application) => (await application.sellAs([lamp], sent("6000"))).ordered?.id,
    goOn: (application, id) => application.takeStep(id, "cancel"),
    money: {},
  },
  "two coffees become one": {
    begin: async (application) => (await application.sellAs([coffee, coffee], {})).sold?.id,
    goOn: (application, id) => application.editSale(id, [coffee]),
    money: { cash: 12_000, profit: 4_000, capital: 8_000 },
    goods: { coffee: 1 },
  },
  "a coffee is void": {
    begin: async (application) => (await application.sellAs([coffee], {})).sold?.id,
    goOn: (application, id) => application.voidSale(id),
    money: {},
  },
  "of a lamp on credit 20,000 are paid, and 10,000 later": {
    begin: async (application) => (await application.sellAs([lamp], onCredit("20000"))).sold?.id,
    goOn: (application, id) => application.registerPayment(id, { type: "installment", note: "", amount: 10_000 }),
    money: { cash: 30_000, capital: 30_000 },
    goods: { lamp: 1 },
  },
  "of a debt to a supplier 5,000 are paid, and 15,000 later": {
    async begin(application) {
      const { payable } = await buy(application, 10);
      await application.paySupplierPayable(payable?.id ?? "", { amount: 5_000 });
      return payable?.id;
    },
    goOn: (application, id) => application.paySupplierPayable(id, { amount: 15_000 }),
    money: { cash: -20_000, capital: -20_000 },
    goods: { coffee: -10 },
  },
  "of a debt to the bank 10,000 are paid, and 5,000 later": {
    async begin(application) {
      await application.borrow(100_000);
      await application.payDebt(10_000);
      return "bank";
    },
    goOn: (application) => application.payDebt(5_000),
    money: { cash: -15_000, profit: -15_000 },
  },
  "a purchase is taken back": {
    begin: async (application) => (await buy(application, 3)).purchase.id,
    async goOn(application, id) {
      const purchase = application.getLists().supplier_purchases.find((known) => known.id === id);
      if (purchase) await application.cancelSupplierPurchase(purchase);
    },
    money: {},
  },
  "Ana buys a coffee on credit": {
    begin: async () => "",
    goOn: (application) => application.sell([coffee], "on credit"),
    money: {},
    goods: { coffee: 1 },
  },
};

const add = (sums: Record<string, number>, others: Record<string, number> = {}) => {
  for (const [name, amount] of Object.entries(others)) sums[name] = (sums[name] ?? 0) + amount;
  return sums;
};

async function loseAll(lab: Lab): Promise<string> {
  await lab.meet();
  const backup = await lab.a.application.makeBackup();
  expect(await lab.b.application.formatStore()).toContain("Tienda formateada");
  await lab.meet();
  await lab.readAll();
  expect(lab.a.application.getLists().orders).toEqual([]);
  return backup;
}

test(
  "what one device has from a backup is worked on there, and its money and goods count the same on the other",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    await a.changeTurn("alma", "50000");
    for (const customer of [ana, eva]) await a.saveCustomerLocalFirst({ ...customer });
    const ids = new Map<Work, string>();
    for (const work of Object.values(works)) ids.set(work, (await work.begin(a)) ?? "");
    await a.mergeBackup(await loseAll(lab));
    const answers: unknown[] = [];
    for (const [work, id] of ids) answers.push(await work.goOn(a, id));
    await lab.meet();
    await lab.readAll();

    const money: Record<string, number> = {};
    const goods: Record<string, number> = {};
    for (const work of ids.keys()) {
      add(money, work.money);
      add(goods, work.goods);
    }
    for (const application of [a, b]) {
      expect(application.readMoney(), answers.join("\n")).toMatchObject({ ...money, difference: 0 });
      expect(await application.listWaiting()).toEqual([]);
      const { inventory, suppliers, customers } = application.getLists();
      const stock = Object.fromEntries(inventory.map((product) => [product.id, product.stock]));
      expect(stock).toMatchObject({ coffee: 200 - (goods.coffee ?? 0), lamp: 50 - (goods.lamp ?? 0) });
      expect(suppliers).toMatchObject([{ name: "Dulces del Sur" }]);
      expect(customers.map(({ name }) => name).toSorted()).toEqual([ana.name, eva.name]);
    }
  },
  LIMIT_MS,
);

test(
  "where both devices have it back, and one has no network, what each of them does to it counts",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    const work = (await a.sellAs([cake], {})).ordered?.id ?? "";
    const credit = (await a.sell([lamp], "on credit"))?.id ?? "";
    const debt = (await buy(a, 10)).payable?.id ?? "";
    await b.mergeBackup(await loseAll(lab));
    for (const id of [work, credit, debt]) expect(await a.recoverRecord(id)).toBe(true);
    lab.a.setOnline(false);
    for (const [application, amount] of [[a, 15_000] as const, [b, 10_000] as const]) {
      await application.paySupplierPayable(debt, { amount });
      await application.registerPayment(credit, { type: "installment", note: "", amount });
    }
    await a.changeWork(work, { statusId: "production" });
    await b.synchronise();
    await b.takeStep(work, "cancel");
    await lab.meet();
    await lab.readAll();
    for (const application of [a, b]) {
      expect(await application.listWaiting()).toEqual([]);
      const { orders, layaways, supplier_payables } = application.getLists();
      expect(orders.find(({ id }) => id === work)).toMatchObject({ status: "canceled" });
      expect(layaways).toMatchObject([{ paidAmount: 25_000 }]);
      expect(supplier_payables).toMatchObject([{ balance: 15_000 }]);
      expect(application.readMoney()).toMatchObject({ cash: 0, difference: 0 });
    }
  },
  LIMIT_MS,
);

test(
  "the goods of a sale that an administrator has deleted come back once, also where it is voided from a backup",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    await a.changeTurn("alma", "50000");
    const sale = (await a.sellAs([coffee], {})).sold?.id ?? "";
    await lab.meet();
    const backup = await a.makeBackup();
    expect(await a.askToDelete(sale, "deletion")).toBe(true);
    await lab.meet();
    expect(await b.answerRequest("deletion", "approved", "Alma")).toBe("Autorizacion aprobada");
    await lab.meet();
    await lab.readAll();
    await a.mergeBackup(backup);
    await a.voidSale(sale);
    await lab.meet();
    await lab.readAll();
    for (const { getLists, listWaiting } of [a, b]) {
      expect(await listWaiting()).toEqual([]);
      expect(getLists().sales).toMatchObject([{ id: sale, status: "canceled" }]);
      expect(getLists().inventory.find(({ id }) => id === coffee.productId)).toMatchObject({ stock: 200 });
    }
  },
  LIMIT_MS,
);

test(
  "a closed year's sales are gone from the books of a device that had them from a backup or its history, and stay gone",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    await a.changeTurn("alma", "50000");
    const sales = [await a.sellAs([coffee], {}), await a.sellAs([lamp], {})].map(({ sold }) => sold?.id ?? "");
    await a.mergeBackup(await loseAll(lab));
    expect(a.readMoney()).toMatchObject({ cash: 102_000 });
    await b.changeTurn("alma", "50000");
    expect(await b.closeYear()).toBe("Año cerrado y datos reseteados.");
    await lab.meet();
    await a.readStore();
    await lab.readAll();
    expect(a.readMoney()).toMatchObject({ cash: 0 });
    for (const id of sales) expect(await a.recoverRecord(id)).toBe(false);
  },
  LIMIT_MS,
);

test(
  "what was paid ahead for a cake before the year's close comes back with its order, and counts once when it is paid off",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const [a, b] = [lab.a.application, lab.b.application];
    await a.changeTurn("alma", "50000");
    const work = (await a.sellAs([cake], { downPaymentOrderDraft: "30000" })).ordered?.id ?? "";
    await lab.meet();
    expect(await b.closeYear()).toBe("Año cerrado y datos reseteados.");
    await lab.readAll();
    await a.readStore();
    const backup = await loseAll(lab);
    // The second merge finds all of it there.
    for (let merge = 0; merge < 2; merge++) {
      await a.mergeBackup(backup);
      await lab.readAll();
      expect(a.readMoney()).toMatchObject({ cash: 30_000, capital: 30_000, difference: 0 });
    }
    await a.changeWork(work, { statusId: "production" });
    await lab.meet();
    await lab.readAll();
    expect(b.readMoney()).toMatchObject({ cash: 30_000, capital: 30_000, difference: 0 });
    await a.payForWork(work, 1);
    await lab.meet();
    await lab.readAll();
    for (const { readMoney } of [a, b]) expect(readMoney()).toMatchObject({ cash: 80_000, difference: 0 });
    // What the store still has keeps its money.
    await b.mergeBackup(backup);
    await lab.readAll();
    expect(b.readMoney()).toMatchObject({ cash: 80_000, difference: 0 });
  },
  LIMIT_MS,
);
