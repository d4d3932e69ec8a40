import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { coffee, lamp, sent } from "../month/stories/wishes";
import { countStock, goods, products } from "../shelf";
import { Lab, LIMIT_MS } from "./lab";

/** What the stories mean for money, for an afternoon's work, and for a parcel. */

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

async function open(inventory?: readonly InventoryProduct[]) {
  const lab = await Lab.open(startApplication, inventory);
  onTestFinished(() => lab.close());
  return { lab, a: lab.a.application, b: lab.b.application };
}

test(
  "an account's opening balance stays when a device without a network has renamed the account",
  async () => {
    const { lab, a, b } = await open();
    await a.saveAccount("nequi", { name: "Nequi", openingBalance: "" });
    await lab.meet();
    lab.a.setOnline(false);
    await a.saveAccount("nequi", { name: "Nequi de Alma" });
    await b.saveAccount("nequi", { openingBalance: "200000" });
    await lab.send(lab.b);
    expect(b.readMoney()).toMatchObject({ nequi: 200_000 });
    await lab.meet();
    for (const application of [a, b]) expect(application.readMoney()).toMatchObject({ nequi: 200_000 });
  },
  LIMIT_MS,
);

test(
  "an import's products stay when another device has changed its notes meanwhile",
  async () => {
    const { lab, a, b } = await open();
    await a.saveImport({ id: "lamps", name: "Lámparas de Yiwu" });
    await lab.meet();
    lab.a.setOnline(false);
    const items = ["uno", "dos", "tres"].map((id) => ({ id, name: `Lámpara ${id}`, quantity: 10 }));
    await a.correctImport("lamps", { items });
    await lab.clock.jump(60_000);
    await b.correctImport("lamps", { notes: "Llega el viernes" });
    await lab.send(lab.b);
    await lab.meet();
    for (const application of [a, b]) {
      const [lamps] = await application.readImports();
      expect(lamps).toMatchObject({ notes: "Llega el viernes", items });
    }
  },
  LIMIT_MS,
);

test(
  "goods that two people link to the same supplier all stay",
  async () => {
    const { lab, a, b } = await open();
    await a.saveSupplier({ id: "mill", name: "Café del Sur", productIds: ["coffee", "tea"] });
    await lab.meet();
    lab.a.setOnline(false);
    await a.correctSupplier("mill", { productIds: ["coffee", "tea", "milk"] });
    await b.correctSupplier("mill", { productIds: ["coffee", "sugar"] });
    await lab.send(lab.b);
    await a.correctSupplier("mill", { productIds: ["coffee", "tea", "milk", "bread"] });
    await lab.meet();
    for (const { application } of lab.devices) {
      const [mill] = application.getLists().suppliers as object[] as { productIds: string[] }[];
      expect(mill?.productIds.toSorted()).toEqual(["bread", "coffee", "milk", "sugar"]);
    }
  },
  LIMIT_MS,
);

test(
  "a customer's new address is shown where it was read while an edit waited",
  async () => {
    const { lab, a, b } = await open();
    await a.saveCustomerLocalFirst({ id: "rosa", name: "Rosa Prieto", document: "1020", address: "Calle 1" });
    await lab.meet();
    lab.a.setOnline(false);
    await a.correctCustomer("rosa", { email: "rosa@quorvi.test" });
    await b.correctCustomer("rosa", { address: "Carrera 9 # 3-21" });
    await lab.send(lab.b);
    lab.a.setOnline(true);
    // The store's record tells of the address before the edit is sent.
    await lab.hear(lab.a);
    await lab.send(lab.a);
    await lab.hear(lab.a);
    expect(a.getLists().customers).toMatchObject([{ address: "Carrera 9 # 3-21", email: "rosa@quorvi.test" }]);
  },
  LIMIT_MS,
);

test(
  "goods that the till has sold out of a parcel aren't sold again when its order is called off, and return with their sale",
  async () => {
    const { lab, a, b } = await open([{ id: "coffee", storeId: "store", name: "Café", price: 12_000, stock: 5 }]);
    const expectStock = async (stock: number) => {
      await lab.meet();
      for (const { application } of lab.devices) expect(application.getLists().inventory).toMatchObject([{ stock }]);
      expect(await lab.readCloud("inventory")).toMatchObject([{ stock }]);
    };
    lab.b.setOnline(false);
    const { ordered } = await a.sellAs([coffee, coffee], sent("7000"));
    await lab.send(lab.a);
    const { sold } = await b.sellAs([coffee, coffee, coffee, coffee, coffee], {});
    await lab.meet();
    for (const operation of await b.listWaiting()) await b.letShortSalePass(operation);
    await expectStock(0);
    expect(b.getLists().sales).toContainEqual(
      expect.objectContaining({ id: sold?.id, items: [expect.objectContaining({ untakenStock: expect.anything() })] }),
    );

    expect(await a.takeStep(ordered?.id ?? "", "cancel")).toBe("Pedido anulado y auditado");
    await expectStock(0);
    expect(await b.voidSale(sold?.id ?? "")).toBe("void");
    await expectStock(5);
  },
  LIMIT_MS,
);

test(
  "what a colleague has put into a saved cart can still be charged after a till without a network has charged the rest",
  async () => {
    const { lab, a, b } = await open(monthGoods);
    await a.putAside([coffee]);
    lab.a.setOnline(false);
    expect(await b.addToSavedCart([lamp])).toBe(true);
    expect(await a.chargeSavedCart()).toContain("guardado localmente");
    await lab.meet();
    expect(await a.listWaiting()).toEqual([]);
    expect(await lab.readCloud("saved_carts")).toMatchObject([{ cartItems: [{ id: "coffee" }, { id: "lamp" }] }]);
  },
  LIMIT_MS,
);

test(
  "bought units that two devices delete, one without a network, have left once in the report of movements of both",
  async () => {
    const { lab, a, b } = await open(monthGoods);
    const { id: supplierId } = await a.saveSupplier({ name: "Café del Sur" });
    const items = [{ ...coffee, quantity: 10, unitCost: 4_000 }];
    await a.createSupplierPurchase({ supplierId, items, paymentStatus: "credit" });
    await lab.meet();
    lab.a.setOnline(false);
    for (const application of [a, b]) expect(await application.changeLastLot(coffee, "delete")).toBe(true);
    await lab.send(lab.b);
    await lab.meet();
    for (const application of [a, b]) expect(await application.countOpeningStock()).toMatchObject({ coffee: 200 });
  },
  LIMIT_MS,
);

test.each([1, 3])(
  "all goods of an order come back that a device without a network calls off, after two units became %i elsewhere",
  async (units) => {
    const { lab, a, b } = await open(monthGoods);
    const { sold, ordered } = await a.sellAs([coffee, coffee], sent("6000"));
    await lab.meet();
    lab.b.setOnline(false);
    expect(await a.editSale(sold?.id ?? "", Array(units).fill(coffee))).toBe("changed");
    await b.takeStep(ordered?.id ?? "", "cancel");
    await lab.meet();
    expect((await lab.readCloud("inventory")).find(({ id }) => id === coffee.productId)?.stock).toBe(200);
    expect(await lab.readCloud("orders")).toMatchObject([{ status: "canceled" }]);
  },
  LIMIT_MS,
);

test.each(["juice", "shirt"])(
  "once no parcel waits, the shelf has what is there, whatever was sold, called off and returned: %s",
  async (productId) => {
    const good = goods.find(({ unit }) => unit.productId === productId);
    if (!good) throw new Error(`Nobody sells ${productId}.`);
    const { lab, a, b } = await open(products);
    const choose = new SeededChoice(1);
    const countUnits = (inventory: readonly InventoryProduct[]) =>
      Math.floor(Number(countStock(inventory)[good.place]) / good.takes);
    let there = countUnits(products);
    const list = (units: number) => Array.from({ length: units }, () => good.unit);
    const meet = async () => {
      await lab.meet();
      for (const { application } of lab.devices) {
        for (const operation of await application.listWaiting()) await application.letShortSalePass(operation);
      }
      await lab.meet();
    };
    const deals: { isParcel: boolean; undo: () => Promise<unknown> }[] = [];
    const undoOne = async () => {
      const [deal] = deals.splice(choose.number(deals.length), 1);
      await deal?.undo();
      await meet();
      if (deals.some(({ isParcel }) => isParcel)) return;
      expect(countUnits((await lab.readCloud("inventory")) as object[] as InventoryProduct[])).toBe(there);
    };
    for (let day = 1; day <= 3; day++) {
      lab.b.setOnline(false);
      const { ordered } = await a.sellAs(list(1 + choose.number(3)), sent("7000"));
      if (ordered) deals.push({ isParcel: true, undo: () => a.takeStep(ordered.id, "cancel") });
      const units = Math.max(1, there - choose.number(3));
      const { sold } = units <= there ? await b.sellAs(list(units), {}) : {};
      if (sold) {
        there -= units;
        const undo = async () => {
          expect(await a.voidSale(sold.id)).toBe("void");
          there += units;
        };
        deals.push({ isParcel: false, undo });
      }
      await meet();
      for (let times = choose.number(3); times > 0 && deals.length > 0; times--) await undoOne();
    }
    while (deals.length > 0) await undoOne();
    expect(there).toBe(countUnits(products));
  },
  LIMIT_MS,
);
