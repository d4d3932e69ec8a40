import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../sales/parcel/envios99Shipment";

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

export interface GuidePrint {
  printedAt: string;
  batchId: string;
  /** Of the one PDF of many guides. */
  batchFile?: string;
}

/** What an order says of its parcel once its guide is on paper. */
export function getPrintedShipping(order: Fields, { printedAt, batchId, batchFile }: GuidePrint) {
  const marks = { guidePrintedAt: printedAt, guidePrintBatchId: batchId };
  const shipmentMarks = { ...marks, ...(batchFile && { guidePrintBatchFile: batchFile }) };
  const shipping = toFields(order.shipping);
  // Older orders keep their shipment elsewhere: marks that stood alone in its new place would hide it.
  const shipment = isRecord(shipping.envios99) ? shipping.envios99 : getEnvios99Shipment(order);
  return { ...shipping, ...marks, envios99: { ...shipment, ...shipmentMarks } };
}

/** The changed fields alone, by their dotted paths: the cloud may know newer things of the rest. */
export function buildGuidePrintPatch(order: Fields, print: GuidePrint): Fields {
  const { guidePrintedAt, guidePrintBatchId, envios99 } = getPrintedShipping(order, print);
  const marks = { "shipping.guidePrintedAt": guidePrintedAt, "shipping.guidePrintBatchId": guidePrintBatchId };
  if (!isRecord(toFields(order.shipping).envios99)) return { ...marks, "shipping.envios99": envios99 };
  const shipmentMarks = Object.entries(envios99).filter(([name]) => MARKS.includes(name));
  return { ...marks, ...Object.fromEntries(shipmentMarks.map(([name, mark]) => [`shipping.envios99.${name}`, mark])) };
}

/** Everywhere that an order can say it. */
export const guidePrintMarkPaths = [
  ...["guidePrintedAt", "guidePrintBatchId", "guidePrintBatchFile"],
  ...MARKS.flatMap((name) => [`shipping.${name}`, `shipping.envios99.${name}`]),
];
