import { type Fields, toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toText } from "../../core/rules/text";
import type { OrderListEntry } from "../records/orderListEntry";
import type { CancellationPlan } from "./voidPlan";

type PartnerKind = "order" | "sale" | "layaway";
const KINDS: readonly PartnerKind[] = ["order", "sale", "layaway"];

/** How records refer to what they belong to. An order and its money say it in the same fields. */
const REFERENCES: Record<PartnerKind, readonly string[]> = {
  order: ["orderId", "sourceOrderId", "originalOrderId", "deliveredFromOrderId"],
  sale: ["saleId", "originalSaleId", "sourceSaleId", "relatedSaleId"],
  layaway: ["layawayId", "originalLayawayId", "sourceLayawayId", "relatedLayawayId"],
};

interface FinanceSources {
  /** The store's money as the device has it. */
  finances: readonly StoreRow[];
  /** Finds money of the store in the cloud by the value of one field. */
  findInCloud(query: { field: string; value: string }): Promise<readonly object[]>;
}

/**
 * The money that goes with a voided order. The device may not have all of it, so the cloud is asked too, all at once; what
 * it can't answer stops the cancellation.
 */
export async function findLinkedFinanceIds(
  entry: OrderListEntry,
  partners: OrderPartners,
  { finances, findInCloud }: FinanceSources,
): Promise<string[]> {
  const order = linkPartners(entry, partners);
  const found = await Promise.all(listOrderFinanceQueries(order).map(findInCloud));
  return collectOrderFinanceIds({ order, financeRows: [...finances, ...found.flat()] });
}

/** The same as far as the device has it. */
export const findKnownFinanceIds = (
  entry: OrderListEntry,
  partners: OrderPartners,
  financeRows: readonly StoreRow[],
): string[] => collectOrderFinanceIds({ order: linkPartners(entry, partners), financeRows });

type OrderPartners = Pick<CancellationPlan, "relatedSale" | "relatedLayaway">;

const linkPartners = (entry: OrderListEntry, { relatedSale, relatedLayaway }: OrderPartners) => ({
  ...entry,
  saleId: relatedSale ? firstText(entry.saleId, relatedSale.id) : "",
  layawayId: relatedLayaway ? firstText(entry.layawayId, relatedLayaway.id) : "",
  relatedSaleId: relatedSale?.id,
  relatedLayawayId: relatedLayaway?.id,
});

/**
 * The money that goes when the order does: what names the order, its sale or its store credit. What an order names itself
 * doesn't count. Whoever sells can add one that names any money, and whoever cancels it would delete that. Two orders can
 * have one number: it counts only for money that names nothing else.
 */
export function collectOrderFinanceIds({
  order,
  financeRows,
}: {
  order: object;
  financeRows: readonly object[];
}): string[] {
  const fields = toFields(order);
  const orderNumber = toText(fields.orderNumber).trim();
  const ownIds = readOwnIds(fields);
  const belongsToOrder = (row: Fields) => {
    const readNamed = (kind: PartnerKind) => readIds(row, REFERENCES[kind]).map((id) => ownIds[kind].includes(id));
    const orders = readNamed("order");
    const named = orders.length > 0 ? orders : KINDS.flatMap(readNamed);
    const isNumbered = orderNumber !== "" && toText(row.orderNumber).trim() === orderNumber;
    return named.length > 0 ? named.includes(true) : isNumbered;
  };
  const ids = financeRows
    .map(toFields)
    .filter(belongsToOrder)
    .map(({ id }) => toText(id).trim());
  return [...new Set(ids)].filter(Boolean);
}

/** Each field and value by which the cloud finds money that can be the order's. */
function listOrderFinanceQueries(order: object): { field: string; value: string }[] {
  const fields = toFields(order);
  const ownIds = readOwnIds(fields);
  const orderNumber = toText(fields.orderNumber).trim();
  const byId = KINDS.flatMap((kind) =>
    ownIds[kind].flatMap((value) => REFERENCES[kind].map((field) => ({ field, value }))),
  );
  return orderNumber ? [...byId, { field: "orderNumber", value: orderNumber }] : byId;
}

function readOwnIds(order: Fields): Record<PartnerKind, string[]> {
  const list = (...ids: string[]) => [...new Set(ids)].filter(Boolean);
  const isOrder = order.sourceType === "order";
  return {
    order: list(toText(order.id).trim(), ...(isOrder ? [] : readIds(order, REFERENCES.order))),
    sale: list(...readSourceId(order, "sale"), ...readIds(order, REFERENCES.sale)),
    layaway: list(...readSourceId(order, "layaway"), ...readIds(order, REFERENCES.layaway)),
  };
}

function readIds(record: Fields, names: readonly string[]): string[] {
  return names.map((name) => toText(record[name]).trim()).filter(Boolean);
}

/** The id of the sale or store credit that the order stands for. It is the order's own id, behind a prefix. */
function readSourceId({ id, sourceType }: Fields, kind: "sale" | "layaway"): string[] {
  const sourceId = toText(id)
    .trim()
    .replace(new RegExp(`^${kind}-`), "");
  return sourceType === kind && sourceId ? [sourceId] : [];
}
