import { createStore } from "zustand";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { findProductById } from "../../src/goods/stock/findProduct";
import { applyInventoryPlan } from "../../src/goods/stock/inventoryPlan";
import { readLocalDb } from "../../src/local-first/localTransaction";
import { cacheStoreScopedRecords } from "../../src/local-first/recordCache";
import { processSale } from "../../src/pos/commit/processSale";
import { createPosSaleStore } from "../../src/pos/sale/posSaleState";
import { createTestShell } from "../../src/pos/testing/posShell";
import type { CartLine } from "../../src/sales/records/cartLine";

declare global {
  interface Window {
    saleCommit: typeof saleCommit;
  }
}

const STORE = "store";
const LINES = 20;
const WRITTEN_STORES = ["outbox", "sales", "salesPending", "inventory"] as const;

let products: InventoryProduct[] = [];
let written: object[] = [];

/** Fills a store of any size and makes one sale after another in it. */
const saleCommit = {
  async fill(productCount: number, saleCount: number): Promise<void> {
    const goods = Array.from({ length: productCount }, (_, number) => ({
      id: `product-${number}`,
      storeId: STORE,
      name: `Café de origen ${number}`,
      price: 18_500,
      cost: 12_000,
      stock: 10_000,
      barcode: String(7_700_000_000_000 + number),
    }));
    products = await cacheStoreScopedRecords("inventory", STORE, goods);
    const sales = Array.from({ length: saleCount }, (_, number) => ({ id: `old-sale-${number}`, total: 37_000 }));
    await cacheStoreScopedRecords("sales", STORE, sales);
  },

  /** Returns the time from the press to the message that the sale was saved. */
  async timeOurs(): Promise<number> {
    const cart = products.slice(0, LINES).map(
      ({ id, name, price = 0, cost = 0 }): CartLine => ({
        id,
        productId: id,
        cartKey: id,
        name,
        price,
        cost,
        quantity: 1,
      }),
    );
    let message = "";
    let showStock = () => {};
    const stockShown = new Promise<void>((resolve) => {
      showStock = resolve;
    });
    const shell = createTestShell({
      data: { activeInventory: products },
      settings: { activeStoreId: STORE },
      actions: {
        showNotification: (text) => (message = text),
        onLocalInventoryPlanApplied(inventoryPlan) {
          products = applyInventoryPlan(products, inventoryPlan);
          showStock();
        },
      },
    });
    const sale = createPosSaleStore({ cart });
    const start = performance.now();
    await processSale({ sale, shell: createStore(() => shell) });
    const duration = performance.now() - start;
    if (!message.startsWith("Venta")) throw new Error(message);
    await stockShown;
    // Updates the index of products, as the screen does after it was drawn again. This isn't measured.
    findProductById(products, "");
    written = await readLastSale();
    return duration;
  },

  /** Writes the same records into a database that has nothing else to do. */
  async timeBare(): Promise<number> {
    const database = await openBare();
    const start = performance.now();
    const transaction = database.transaction("records", "readwrite", { durability: "strict" });
    for (const record of written) transaction.objectStore("records").add(record);
    await new Promise((resolve, reject) => {
      transaction.oncomplete = resolve;
      transaction.onabort = () => reject(transaction.error);
    });
    return performance.now() - start;
  },
};

function readLastSale(): Promise<object[]> {
  return readLocalDb([...WRITTEN_STORES], async (transaction) => {
    const operations = await transaction.list<{ createdAtLocal: string; entityId: string }>("outbox");
    const last = operations.toSorted((a, b) => a.createdAtLocal.localeCompare(b.createdAtLocal)).at(-1);
    const records = await Promise.all([
      transaction.get("sales", last?.entityId ?? ""),
      transaction.get("salesPending", last?.entityId ?? ""),
      ...products.slice(0, LINES).map(({ id }) => transaction.get("inventory", id)),
    ]);
    return [last, ...records].filter((record) => record !== undefined);
  });
}

let bare: Promise<IDBDatabase> | undefined;

function openBare(): Promise<IDBDatabase> {
  bare ??= new Promise((resolve, reject) => {
    const opening = indexedDB.open("bare");
    opening.onupgradeneeded = () => opening.result.createObjectStore("records", { autoIncrement: true });
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });
  return bare;
}

window.saleCommit = saleCommit;
