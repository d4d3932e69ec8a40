import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";

const MARKS = ["guidePrintedAt", "guidePrintBatchId", "guidePrintBatchFile", "printedAt"];

const withoutMarks = (record: object): Fields =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !MARKS.includes(name)));

/** Returns the order as if its guide had never been printed. */
export function withoutGuidePrintMarks<Order extends object>(order: Order, now = new Date().toISOString()): Order {
  const { shipping, ...rest } = withoutMarks(order);
  if (!isRecord(shipping)) return { ...rest, updatedAt: now } as Order;
  const { envios99 } = shipping;
  const cleared = { ...withoutMarks(shipping), ...(isRecord(envios99) && { envios99: withoutMarks(envios99) }) };
  return { ...rest, shipping: cleared, updatedAt: now } as Order;
}

export interface GuidePrint {
  printedAt: string;
  batchId: string;
  /** The name of the PDF that contains several guides. */
  batchFile?: string;
}

/** Returns the shipping of an order whose guide was printed. */
export function getPrintedShipping(order: Fields, { printedAt, batchId, batchFile }: GuidePrint) {
  const marks = { guidePrintedAt: printedAt, guidePrintBatchId: batchId };
  const shipmentMarks = { ...marks, ...(batchFile && { guidePrintBatchFile: batchFile }) };
  const shipping = toFields(order.shipping);
  // Older orders have their shipment in another field. The marks alone in this one would hide it, so the shipment is
  // copied along.
  const shipment = isRecord(shipping.envios99) ? shipping.envios99 : getEnvios99Shipment(order);
  return { ...shipping, ...marks, envios99: { ...shipment, ...shipmentMarks } };
}

/** Returns only the changed fields, by their dotted paths, because the cloud may have newer values in the others. */
export function buildGuidePrintPatch(order: Fields, print: GuidePrint): Fields {
  const { guidePrintedAt, guidePrintBatchId, envios99 } = getPrintedShipping(order, print);
  const marks = { "shipping.guidePrintedAt": guidePrintedAt, "shipping.guidePrintBatchId": guidePrintBatchId };
  if (!isRecord(toFields(order.shipping).envios99)) return { ...marks, "shipping.envios99": envios99 };
  const shipmentMarks = Object.entries(envios99).filter(([name]) => MARKS.includes(name));
  return { ...marks, ...Object.fromEntries(shipmentMarks.map(([name, mark]) => [`shipping.envios99.${name}`, mark])) };
}

/** All fields in which an order can say that its guide was printed. */
export const guidePrintMarkPaths = [
  ...["guidePrintedAt", "guidePrintBatchId", "guidePrintBatchFile"],
  ...MARKS.flatMap((name) => [`shipping.${name}`, `shipping.envios99.${name}`]),
];
