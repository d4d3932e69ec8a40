import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import { compareTexts } from "../../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { withTimeout } from "../../../core/runtime/timeLimits";
import type { CheckoutCart } from "./checkoutRecords";

/**
 * An order stands once, though its answer may be lost: whoever sends the same cart again sends the same marks, by which the
 * cloud knows it. They outlive a closed page, such as one that a chat had opened, and end with the first order that arrives.
 */
interface OrderTry<Marks> {
  cart: string;
  startedAt: number;
  marks: Marks;
}

/** After that a buyer wants the same once more, as for dinner what was good for lunch. */
const KEPT_MS = 2 * 60 * 60_000;
/** Somebody changes a cart and changes it back. */
const KEPT_CARTS = 8;

const getKey = (road: string) => `quorvi:order-tries:v1:${road}`;

/** `road` is the way that orders of one catalog take, and `cart` all that makes it another order. */
export function openOrderTry<Marks extends object>(road: string, cart: TriedCart, createMarks: () => Marks): Marks {
  const known = findOrderTry<Marks>(road, cart);
  if (known) return known;
  const started = { cart: describeCart(cart), startedAt: Date.now(), marks: createMarks() };
  writeStored(getKey(road), JSON.stringify([started, ...readTries(road)].slice(0, KEPT_CARTS)));
  return started.marks;
}

/** Of an order for this cart that was sent, and may stand. */
export function findOrderTry<Marks extends object>(road: string, cart: TriedCart): Marks | undefined {
  const fingerprint = describeCart(cart);
  return readTries<Marks>(road).find((earlier) => earlier.cart === fingerprint)?.marks;
}

const QUESTION_LIMIT_MS = 12_000;

/** What the cloud knows of an earlier order. Nothing where it is silent: the buyer waits for it. */
export const askOfEarlierOrder = <Answer>(question: Promise<Answer>): Promise<Answer | undefined> =>
  withTimeout(question, QUESTION_LIMIT_MS).catch(() => undefined);

/** Of all orders that were sent this way and may stand. */
export const listOrderTries = <Marks extends object>(road: string): Marks[] =>
  readTries<Marks>(road).map(({ marks }) => marks);

/** Of what is paid in the catalog. */
export const getCheckoutRoad = (catalogId: string) => `checkout:${catalogId}`;

type TriedCart = Pick<CheckoutCart, "items"> & Fields;

/** Whoever fills a cart again may begin with what was last before. */
const describeCart = ({ items, ...terms }: TriedCart) =>
  fingerprintPayload({ ...terms, items: items.map((line) => JSON.stringify(line)).sort(compareTexts) }, "cart");

/** An order has arrived: the next one is another, whatever is in its cart. */
export function endOrderTries(road: string): void {
  removeStored(getKey(road));
}

function readTries<Marks>(road: string): OrderTry<Marks>[] {
  const stored = readStoredJson(getKey(road));
  const tries = Array.isArray(stored) ? (stored as OrderTry<Marks>[]) : [];
  return tries.filter((earlier) => isRecord(earlier) && Date.now() - earlier.startedAt < KEPT_MS);
}
