import { normalizeImportRecord } from "../../../../suppliers/imports/normalizeImport";
import type { Application } from "../buildApplication";
import { coffee, lamp, sent } from "../month/stories/wishes";

export interface Balance {
  cash: number;
  coffee: number;
  lamp: number;
}

/** A change that somebody makes without a network, and what has to happen before it. */
export interface Change {
  /**
   * What the change adds to the cash and to the shelf, with all that has to happen before; undefined where that isn't
   * known.
   */
  adds?: Partial<Balance>;
  /** Does what has to happen before, and returns the id of the record that the change is about. */
  prepare?(application: Application): Promise<string | undefined>;
  make(application: Application, id: string): Promise<unknown>;
}

const installment = { type: "installment", note: "", amount: 20_000 } as const;

async function sellOnCredit(application: Application): Promise<string> {
  return (await application.sell([lamp], "on credit"))?.id ?? "";
}

async function findSupplier(application: Application): Promise<string> {
  return (await application.saveSupplier({ id: "supplier", name: "Dulces del Sur" })).id;
}

async function buyOnCredit(application: Application, supplierId: string): Promise<string | undefined> {
  const items = [{ ...coffee, quantity: 10, unitCost: 4_000 }];
  const { payable } = await application.createSupplierPurchase({ supplierId, items, paymentStatus: "credit" });
  return payable?.id;
}

const may = normalizeImportRecord({
  id: "may",
  storeId: "store",
  name: "Mayo",
  items: [{ id: "roast", name: "Café", quantity: 10, unitPriceUsd: 2, salePriceCop: 20_000 }],
});

export const changes = {
  "a sale": { adds: { cash: 12_000, coffee: -1 }, make: (application) => application.sellAs([coffee], {}) },
  "a sale on credit": { adds: { lamp: -1 }, make: sellOnCredit },
  "a payment of store credit": {
    adds: { lamp: -1, cash: 20_000 },
    prepare: sellOnCredit,
    make: (application, id) => application.registerPayment(id, installment),
  },
  "a payment of store credit taken back": {
    adds: { lamp: -1 },
    async prepare(application) {
      const id = await sellOnCredit(application);
      await application.registerPayment(id, installment);
      return id;
    },
    make: (application, id) => application.deletePayment(id, 0),
  },
  "a purchase on credit": { adds: { coffee: 10 }, prepare: findSupplier, make: buyOnCredit },
  "a payment to a supplier": {
    adds: { coffee: 10, cash: -15_000 },
    prepare: async (application) => buyOnCredit(application, await findSupplier(application)),
    make: (application, id) => application.paySupplierPayable(id, { amount: 15_000 }),
  },
  "goods that come in": { adds: { coffee: 3 }, make: (application) => application.receiveGoods(coffee, 3, 13_000) },
  "a counted shelf": {
    make(application) {
      application.countShelf("coffee", 190);
      return application.closeCount();
    },
  },
  "a product's name": {
    adds: {},
    make: (application) => application.changeProduct("coffee", () => ({ name: "Café Molido" })),
  },
  "work on an order": {
    adds: { cash: 30_000 },
    async prepare(application) {
      const wish = { downPaymentOrderDraft: "30000" };
      return (await application.sellAs([{ productId: "cake" }], wish)).ordered?.id;
    },
    make: (application, id) => application.changeWork(id, { statusId: "production" }),
  },
  "an order handed over": {
    async prepare(application) {
      const wish = { ...sent("7000"), paymentMethod: "Contra entrega" };
      const id = (await application.sellAs([lamp], wish)).ordered?.id ?? "";
      await application.synchronise();
      await application.takeStep(id, "send");
      return id;
    },
    make: (application, id) => application.takeStep(id, "hand over"),
  },
  "a void": {
    adds: {},
    prepare: async (application) => (await application.sellAs([coffee, coffee], {})).sold?.id,
    make: (application, id) => application.voidSale(id),
  },
  "a withdrawal": {
    adds: { lamp: -1, cash: 80_000 },
    prepare: async (application) => (await application.sellAs([lamp], {})).sold?.id,
    make: (application) => application.withdraw("profit", 10_000, "cash"),
  },
  "a withdrawal deleted": {
    adds: { lamp: -1, cash: 90_000 },
    async prepare(application) {
      await application.sellAs([lamp], {});
      return application.withdraw("profit", 10_000, "cash");
    },
    make: (application) => application.deleteWithdrawal(10_000),
  },
  "a payment to the bank": {
    async prepare(application) {
      await application.borrow(100_000);
      return "bank";
    },
    async make(application) {
      await application.payDebt(10_000);
    },
  },
  "an invoice": {
    prepare: findSupplier,
    async make(application, supplierId) {
      const items = [{ ...coffee, quantity: 10, unitCost: 4_000 }];
      const invoice = new File(["%PDF"], "factura.pdf", { type: "application/pdf" });
      await application.createSupplierPurchase({ supplierId, items, paymentStatus: "credit" }, invoice);
    },
  },
  "goods of an import": {
    async prepare(application) {
      await application.saveImport(may);
      return may.id;
    },
    async make(application) {
      const items = [
        { itemId: "roast", action: "link_existing", receivedQuantity: 10, linkedInventoryProductId: "coffee" },
      ];
      await application.enterReceipt(may, { id: "receipt", items }, { transfer: { mode: "receipt" } });
    },
  },
  "an import deleted": {
    async prepare(application) {
      await application.saveImport(may);
      return application.makeBackup();
    },
    make: (application) => application.deleteImport(may.id),
  },
  "a category": { adds: {}, make: (application) => application.createCategory("Dulces") },
  "a setting": { adds: {}, make: (application) => application.saveStoreSettings({ catalogPhotoAspectRatio: "1:1" }) },
} satisfies Record<string, Change>;
