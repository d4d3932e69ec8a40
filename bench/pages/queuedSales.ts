/*
 * Times how long the application takes to send sales from its outbox to the backend, against
 * writing the same with the plain SDK. `fill` must run first: it signs in, puts a large store into
 * memory, writes the products to the backend and queues the sales. After that, each call of
 * `timeOurs` or `timeBusiestMoment` uses up twenty queued sales, and each call of `timeBare`
 * twenty of its own list. The number given to `fill` therefore has to cover all the passes that
 * follow.
 */
import { signInAnonymously } from "firebase/auth";
import { increment, writeBatch } from "firebase/firestore";
import { setAccountDataOwner } from "../../src/core/backend/accountDataOwner";
import { ownerDoc } from "../../src/core/backend/accountPaths";
import { backendAuth } from "../../src/core/backend/backendAuth";
import { backendDb } from "../../src/core/backend/backendDb";
import { enqueueOutboxOperation } from "../../src/local-first/outbox";
import { runOutboxSync } from "../../src/local-first/outboxRunner";
import { joinOutboxHandlers } from "../../src/local-first/sync/outboxHandlerTable";
import { outboxHandlers } from "../../src/shell/outboxHandlers";
import { useCollections } from "../../src/shell/state/collections";
import { useSession } from "../../src/shell/state/session";
import { createSyncSession } from "../../src/shell/sync/createSyncSession";
import { timeBusiestMoment } from "./busiestMoment";

declare global {
  interface Window {
    queuedSales: typeof queuedSales;
  }
}

const STORE = "store";
const LINES = 3;
/**
 * `timeOurs` throws unless a pass has sent exactly this many, and `timeBare` takes as many from
 * its list, so both times stand for the same amount of work.
 */
const SALES_IN_A_PASS = 20;

const products = Array.from({ length: 200 }, (_, number) => ({
  id: `product-${number}`,
  storeId: STORE,
  name: `Café de origen ${number}`,
  price: 18_500,
  cost: 12_000,
  stock: 100_000,
  barcode: String(7_700_000_000_000 + number),
}));

let ownerUid = "";
/**
 * The same sales that `fill` queues. `timeBare` takes them from the front, independently of the
 * outbox.
 */
let bareSales: ReturnType<typeof createSale>[] = [];

/** The sales of a day without a network, which wait on the device. */
const queuedSales = {
  async fill(saleCount: number): Promise<void> {
    // The paths of all later writes contain this id, so signing in comes before everything else.
    ownerUid = (await signInAnonymously(backendAuth)).user.uid;
    setAccountDataOwner(ownerUid);
    useSession.setState({ activeStoreId: STORE });
    useCollections.setState(createLargeStore());
    // Each product is written twice, as `product-0` and `bare-product-0`, so the two ways never
    // change the stock of the same document. The second copy has to exist, because an update of a
    // missing document fails.
    for (const prefix of ["", "bare-"]) {
      const batch = writeBatch(backendDb);
      for (const product of products) batch.set(ownerDoc(ownerUid, "inventory", prefix + product.id), product);
      await batch.commit();
    }
    bareSales = Array.from({ length: saleCount }, (_, number) => createSale(number));
    await Promise.all(bareSales.map(queueSale));
  },

  /** Times one pass, including the notices to other devices. */
  async timeOurs(): Promise<number> {
    // Each pass gets its own session, created before the clock starts.
    const { session, announceChanges } = createSyncSession();
    const handlers = joinOutboxHandlers(outboxHandlers, session);
    const start = performance.now();
    const { synced } = await runOutboxSync({ storeId: STORE, handlers });
    await announceChanges();
    const duration = performance.now() - start;
    // A pass that sent fewer sales, for instance because the outbox ran empty, would look faster
    // than it is.
    if (synced !== SALES_IN_A_PASS) throw new Error(`Only ${synced} sales were sent.`);
    return duration;
  },

  // Runs a whole pass but returns its longest pause, not its duration. `timeOurs` can be handed
  // over like this because it doesn't use `this`.
  timeBusiestMoment(): Promise<number> {
    return timeBusiestMoment(queuedSales.timeOurs);
  },

  /** Writes the same records and changes of stock, with one batch of the plain SDK for each sale. */
  async timeBare(): Promise<number> {
    // The sales are removed from the list, so the next call writes others.
    const sales = bareSales.splice(0, SALES_IN_A_PASS);
    const start = performance.now();
    for (const sale of sales) {
      // One batch saves the sale and its three changes of stock together or not at all. Each is
      // awaited before the next begins.
      const batch = writeBatch(backendDb);
      batch.set(ownerDoc(ownerUid, "sales", `bare-${sale.id}`), sale);
      for (const { productId, quantity } of sale.items) {
        // The backend subtracts from whatever the stock is then, so no product has to be read
        // first.
        batch.update(ownerDoc(ownerUid, "inventory", `bare-${productId}`), { stock: increment(-quantity) });
      }
      await batch.commit();
    }
    return performance.now() - start;
  },
};

/** Creates what the page has in memory after many years. Only the first products are in the cloud. */
function createLargeStore() {
  // With the 200 products from above, this makes 20,200 in memory. The ids start with `other-` and
  // `old-`, so they don't collide with those of queued sales and their products.
  const others = Array.from({ length: 20_000 }, (_, number) => ({ id: `other-${number}`, storeId: STORE, name: "Té" }));
  const sales = Array.from({ length: 50_000 }, (_, number) => ({ id: `old-${number}`, storeId: STORE, total: 37_000 }));
  return { inventory: [...products, ...others], sales };
}

function createSale(number: number) {
  // The zeros make the order of the text that of the numbers: `sale-000002` comes before
  // `sale-000010`.
  const id = `sale-${String(number).padStart(6, "0")}`;
  const soldAt = new Date(1_760_000_000_000 + number * 60_000).toISOString();
  const items = Array.from({ length: LINES }, (_, line) => {
    // Sale 30 starts at 30 * 7 = 210, which wraps around to the products 10, 11 and 12. The three
    // products of a sale always differ, and at 18,500 each they make its total of 55,500. The
    // remainder stays below 200, so the fallback only serves the types.
    const { id: productId, name, price, cost } = products[(number * 7 + line) % products.length] ?? { id: "" };
    return { productId, name, price, cost, quantity: 1 };
  });
  return {
    id,
    storeId: STORE,
    orderNumber: `Q-${number}`,
    createdAt: soldAt,
    updatedAt: soldAt,
    items,
    customerId: "anonymous",
    customerName: "General",
    paymentMethod: "Efectivo",
    subtotal: 55_500,
    total: 55_500,
    profileId: "ana",
    sellerId: "ana",
    sellerName: "Ana",
    clientMutationId: id,
    localFirst: { pendingSync: true, status: "pending", createdAtLocal: soldAt, clientMutationId: id },
  };
}

/**
 * Queues the sale under its own id, which is also the id of the mutation. The same record goes
 * along for two stores of the device, `sales` and `salesPending`.
 */
function queueSale(sale: ReturnType<typeof createSale>) {
  const details = { storeId: STORE, entityType: "sale", operationType: "create", entityId: sale.id } as const;
  const payload = { transactionType: "sale", sale, itemsToSell: sale.items, inventoryPlan: [] };
  return enqueueOutboxOperation({ ...details, clientMutationId: sale.id, payload }, [
    { storeName: "sales", record: sale },
    { storeName: "salesPending", record: sale },
  ]);
}

window.queuedSales = queuedSales;
