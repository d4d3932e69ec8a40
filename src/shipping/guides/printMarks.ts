import { type Fields, isRecord } from "../../core/rules/cloudValues";

const MARKS = ["guidePrintedAt", "guidePrintBatchId", "guidePrintBatchFile", "printedAt"];

const withoutMarks = (record: object): Fields =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !MARKS.includes(name)));

/** The order as if its guide had never been printed. */
export function withoutGuidePrintMarks<Order extends object>(order: Order, now = new Date().toISOString()): Order {
  const { shipping, ...rest } = withoutMarks(order);
  if (!isRecord(shipping)) return { ...rest, updatedAt: now } as Order;
  const { envios99 } = shipping;
  const cleared = { ...withoutMarks(shipping), ...(isRecord(envios99) && { envios99: withoutMarks(envios99) }) };
  return { ...rest, shipping: cleared, updatedAt: now } as Order;
}
