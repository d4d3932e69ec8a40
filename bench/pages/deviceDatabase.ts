/*
 * Fills databases in the browser and times how long it takes to read the two records that the gate
 * needs, through the application's own functions and from a bare database. `fill` has to finish
 * before either timing: it saves the two records the application's way and puts what was saved
 * into the bare database under the keys 0 and 1. `fillStore` and `fillRestaurant` add the mass of
 * other records. The page offers all of this as `window.deviceDatabase`, and the timings are in
 * milliseconds.
 */
import { buildLocalBootState } from "../../src/local-first/bootStateRules";
import { readLocalBootState, saveLocalBootState } from "../../src/local-first/localBootState";
import { cacheStoreScopedRecords } from "../../src/local-first/recordCache";
import { cacheStoreSnapshot, getCachedStoreSnapshot } from "../../src/local-first/storeSnapshots";

declare global {
  interface Window {
    deviceDatabase: typeof deviceDatabase;
  }
}

const PRODUCTS = 20_000;
const SALES = 50_000;
const OWNER = "owner";
/**
 * The long logo gives the record a weight of some 20,000 characters, so that reading it isn't as
 * cheap as reading a few short fields.
 */
const STORE = { id: "centro", name: "La Esquina", address: "Calle 45 # 13-20, Bogotá", customLogo: "x".repeat(20_000) };

const deviceDatabase = {
  /** Fills a store with the records of many years. */
  async fillStore(storeId: string): Promise<void> {
    const products = Array.from({ length: PRODUCTS }, (_, number) => ({
      id: `product-${number}`,
      name: `Café de origen ${number}`,
      price: 18_500,
      stock: 120,
      barcode: String(7_700_000_000_000 + number),
    }));
    await cacheStoreScopedRecords("inventory", storeId, products);
    // The sales go back in steps of ten minutes, so 50,000 of them cover about 347 days. Each has
    // two neighbouring products: sale 250 holds the products 50 and 51, and their two prices of
    // 18,500 make the total of 37,000.
    const sales = Array.from({ length: SALES }, (_, number) => ({
      id: `sale-${number}`,
      date: new Date(Date.UTC(2026, 2, 5) - number * 600_000).toISOString(),
      orderNumber: `QV-${number}`,
      customerName: `Cliente ${number % 1_000}`,
      paymentMethod: "Efectivo",
      total: 37_000,
      items: products.slice(number % 100, (number % 100) + 2),
    }));
    await cacheStoreScopedRecords("sales", storeId, sales);
  },

  /**
   * Fills a restaurant with the closed orders of two and a half years, each with the sale of its payment. They go straight
   * into the database: to note each of them for the sums would take minutes.
   */
  async fillRestaurant(storeId: string): Promise<void> {
    // Opened without a version or an upgrade, so the application must have created the database
    // with its `orders` and `sales` before this runs.
    const database = await settle(indexedDB.open("quorvi-local-first"));
    // 900 days with 150 orders each make 135,000 orders and as many payments. One transaction for
    // each day keeps it to 300 records at a time.
    for (let day = 0; day < 900; day++) {
      const date = new Date(Date.now() - day * 86_400_000).toISOString();
      // With relaxed durability, a transaction completes without waiting until the disk has really
      // stored it, which adds up over 900 of them.
      const transaction = database.transaction(["orders", "sales"], "readwrite", { durability: "relaxed" });
      for (let number = 0; number < 150; number++) {
        transaction.objectStore("orders").put({ storeId, ...describeOrder(`${day}-${number}`, date) });
        transaction.objectStore("sales").put({ storeId, ...describePayment(`${day}-${number}`, date) });
      }
      // The listener comes in time, since the event can't fire before the current task has ended.
      // Waiting for it keeps the days from piling up in memory.
      await new Promise((resolve) => transaction.addEventListener("complete", resolve));
    }
    // A connection left open would hold up a later upgrade or deletion of this database.
    database.close();
  },

  /** Fills such a store, and a bare database with only the records that the gate reads. */
  async fill(): Promise<void> {
    await deviceDatabase.fillStore(STORE.id);
    const profiles = Array.from({ length: 10 }, (_, number) => ({
      id: `profile-${number}`,
      storeId: STORE.id,
      name: "Ana",
      role: "sales" as const,
    }));
    const currentUserData = { id: OWNER, uid: OWNER, role: "master", storeId: STORE.id, name: "Marta" };
    const state = buildLocalBootState({ currentUserData, stores: [STORE], profiles });
    // The results of saving are kept, so that the bare database gets the records as they were
    // saved and not as they were passed in. Without a boot state, the first entry is empty and
    // `timeBare` throws.
    const records = [state && (await saveLocalBootState(state)), await cacheStoreSnapshot(STORE.id, STORE)];
    // Removes the gate's faster copy, with which it wouldn't read the database.
    localStorage.clear();

    const bare = await openBare();
    const transaction = bare.transaction("records", "readwrite");
    // The bare store has no key path, so the position in the list serves as the key: 0 for the
    // boot state, 1 for the store.
    records.forEach((record, key) => {
      transaction.objectStore("records").put(record, key);
    });
    await new Promise((resolve) => {
      transaction.oncomplete = resolve;
    });
  },

  // Asks for both records at once, as `timeBare` does, so that neither way gains from the order of
  // its reads.
  async timeOurs(): Promise<number> {
    const start = performance.now();
    const records = await Promise.all([readLocalBootState(OWNER), getCachedStoreSnapshot(STORE.id)]);
    return endTiming(start, records);
  },

  // The time includes opening the database, which happens anew in each call. Both reads are
  // requested in the same task, while the transaction is still active.
  async timeBare(): Promise<number> {
    const start = performance.now();
    const store = (await openBare()).transaction("records").objectStore("records");
    const records = await Promise.all([0, 1].map((key) => settle(store.get(key))));
    return endTiming(start, records);
  },
};

/**
 * The quantities are 1, 2 and 3, so six dishes at 28,000 make the 168,000 that the order and its
 * payment state as their total.
 */
const listDishes = () =>
  ["Ajiaco", "Bandeja paisa", "Limonada"].map((name, position) => ({
    id: `line-${position}`,
    productId: `dish-${position}`,
    name,
    price: 28_000,
    cost: 11_000,
    quantity: 1 + position,
  }));

/**
 * The shared number ties an order to its payment: `3-17` gives `order-3-17` with the `saleId`
 * `payment-3-17`, whose `orderId` points back. The stock changes are negative quantities, such as
 * -3 for the third dish.
 */
const describeOrder = (number: string, date: string) => ({
  id: `order-${number}`,
  orderNumber: `R-${number}`,
  date,
  createdAt: date,
  updatedAt: date,
  restaurantMode: true,
  restaurantStatus: "closed",
  restaurantOpen: false,
  restaurantAccountId: `order-${number}`,
  status: "delivered",
  paymentStatus: "paid",
  saleId: `payment-${number}`,
  tableId: "table-4",
  tableLabel: "Mesa 4",
  total: 168_000,
  items: listDishes().map((dish) => ({
    ...dish,
    stationId: "kitchen",
    status: "served",
    queuedAt: date,
    servedAt: date,
  })),
  inventoryRecipes: listDishes().map(({ productId, quantity }) => ({
    productId: "pantry",
    stockDelta: -quantity,
    componentItemDeltas: [{ componentId: productId, delta: -quantity }],
  })),
});

const describePayment = (number: string, date: string) => ({
  id: `payment-${number}`,
  clientMutationId: `payment-${number}`,
  orderNumber: `R-${number}`,
  orderId: `order-${number}`,
  date,
  createdAt: date,
  restaurantMode: true,
  restaurantCheckId: `check-${number}`,
  status: "completed",
  paymentStatus: "paid",
  paymentMethod: "Efectivo",
  customerName: "Mesa 4",
  total: 168_000,
  items: listDishes(),
});

/**
 * A read that finds nothing would still yield a time, so a missing record has to throw instead of
 * counting as a result.
 */
function endTiming(start: number, records: unknown[]): number {
  if (!records.every(Boolean)) throw new Error("The gate's records are missing.");
  return performance.now() - start;
}

/**
 * The upgrade only runs when the database doesn't exist yet. Later calls open the one that `fill`
 * has filled.
 */
function openBare(): Promise<IDBDatabase> {
  const opening = indexedDB.open("bare");
  opening.onupgradeneeded = () => opening.result.createObjectStore("records");
  return settle(opening);
}

/**
 * The handlers must be set in the same task that made the request, before its event can fire.
 */
function settle<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

window.deviceDatabase = deviceDatabase;
