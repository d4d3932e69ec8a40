import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import { compareTexts } from "../../../core/rules/text";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { readStoreMemory, removeStoreMemory, writeStoreMemory } from "../storeMemory";
import type { CheckoutCart } from "./checkoutRecords";

/**
 * Remembers orders that were sent, because an answer may be lost. If the buyer sends the same cart again, it gets the
 * same marks, by which the cloud recognizes the order and places it only once. The marks survive when the page is
 * closed, as when a chat has opened, and end with the first order that is known to have arrived.
 */
interface OrderTry<Marks> {
  cart: string;
  startedAt: number;
  marks: Marks;
}

/** After this time the same cart is a new order, such as the same dish for lunch and for dinner. */
const KEPT_MS = 2 * 60 * 60_000;
/** How many carts are remembered. A buyer may change the cart and change it back. */
const KEPT_CARTS = 8;

const getKey = (road: string) => `quorvi:order-tries:v1:${road}`;

/**
 * Returns the marks for this cart, and creates them for its first try. `road` names the catalog and the way to order,
 * `cart` contains everything that distinguishes two orders.
 */
export function openOrderTry<Marks extends object>(road: string, cart: TriedCart, createMarks: () => Marks): Marks {
  const known = findOrderTry<Marks>(road, cart);
  if (known) return known;
  const started = { cart: describeCart(pickContent(cart)), startedAt: Date.now(), marks: createMarks() };
  writeStoreMemory(getKey(road), [started, ...readTries(road)].slice(0, KEPT_CARTS));
  return started.marks;
}

/** Finds the marks of an order for this cart that was sent and may have been placed. */
export function findOrderTry<Marks extends object>(road: string, cart: TriedCart): Marks | undefined {
  // Earlier versions counted the catalog's id, too.
  const fingerprints = [pickContent(cart), cart].map(describeCart);
  return readTries<Marks>(road).find((earlier) => fingerprints.includes(earlier.cart))?.marks;
}

const QUESTION_LIMIT_MS = 12_000;

/** Asks the cloud about an earlier order. Undefined without an answer in time, because the buyer is waiting. */
export const askOfEarlierOrder = <Answer>(question: Promise<Answer>): Promise<Answer | undefined> =>
  withTimeout(question, QUESTION_LIMIT_MS).catch(() => undefined);

/** Lists the marks of all orders that were sent this way and may have been placed. */
export const listOrderTries = <Marks extends object>(road: string): Marks[] =>
  readTries<Marks>(road).map(({ marks }) => marks);

/** Returns the `road` of orders that are paid in the catalog. */
export const getCheckoutRoad = (catalogId: string) => `checkout:${catalogId}`;

type TriedCart = Pick<CheckoutCart, "items"> & Fields;

/** Leaves out the catalog's id, which changes with the store's name. The road names the store already. */
const pickContent = ({ catalogId, ...content }: TriedCart): TriedCart => content;

/**
 * Identifies the cart's content. The order of its lines doesn't count, because a buyer may fill it again in another
 * one.
 */
const describeCart = ({ items, ...terms }: TriedCart) =>
  fingerprintPayload({ ...terms, items: items.map((line) => JSON.stringify(line)).sort(compareTexts) }, "cart");

/** Forgets all tries after an order has arrived. The next one is a new order, even with the same cart. */
export function endOrderTries(road: string): void {
  removeStoreMemory(getKey(road));
}

function readTries<Marks>(road: string): OrderTry<Marks>[] {
  const tries = readStoreMemory(getKey(road)).flatMap((kept) =>
    Array.isArray(kept) ? (kept as OrderTry<Marks>[]) : [],
  );
  return tries.filter((earlier) => isRecord(earlier) && Date.now() - earlier.startedAt < KEPT_MS);
}
