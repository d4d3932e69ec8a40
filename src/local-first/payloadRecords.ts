import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import { hasSameContent } from "../core/rules/fingerprint";
import { hasInlineProductImage } from "../core/rules/inlineImages";
import { asArray, toText } from "../core/rules/text";
import type { OutboxEntityType, OutboxOperation } from "./outboxTypes";

const RECORD_NAMES = [
  "sale",
  "order",
  "finance",
  "layaway",
  "customer",
  "product",
] as const satisfies OutboxEntityType[];

interface PayloadRecord {
  entityType: OutboxEntityType;
  id: string;
}

/** The business records that a change carries, each under the name of what it is. */
export function listPayloadRecords(payload: Record<string, unknown>): PayloadRecord[] {
  return RECORD_NAMES.flatMap((entityType) => {
    const record = payload[entityType];
    const id = isRecord(record) ? toText(record.id).trim() : "";
    return id ? [{ entityType, id }] : [];
  });
}

/**
 * What the outbox keeps of a new sale that the cloud has: the facts by which people know it. Whole copies of a year's
 * sales would fill a cheap phone, and the full record is in the device's list of sales anyway.
 */
export function shortenPayload(payload: Record<string, unknown>): Record<string, unknown> {
  const facts = Object.entries(payload).filter(([, value]) => typeof value !== "object");
  const records = listPayloadRecords(payload).map(({ entityType, id }) => {
    const { orderNumber } = toFields(payload[entityType]);
    return [entityType, orderNumber ? { id, orderNumber } : { id }];
  });
  return { ...Object.fromEntries([...facts, ...records]), isShortened: true };
}

/** Whether a change brings a photo or an invoice, which can take minutes on a weak signal. */
export const carriesFile = ({ product, invoiceAsset }: Record<string, unknown>): boolean =>
  invoiceAsset !== undefined || hasInlineProductImage(toFields(product));

/**
 * The products of which there is more to sell after a change: units, a size or a code came in, or the product itself. A new photo or
 * price brings nothing.
 */
export function listStockedProducts({ entityType, entityId, payload }: StockChange): string[] {
  const { kind, mode, baseline, patch, updates, inventoryPatches } = payload;
  if (entityType !== "product") return asArray(inventoryPatches).map((product) => toText(toFields(product).id));
  const before = toFields(baseline);
  const bringsNothing =
    mode === "edit"
      ? hasSameContent(listShelves({ ...before, ...toFields(patch) }), listShelves(before))
      : kind === "inventory-media-sync";
  if (bringsNothing) return [];
  return [entityId, ...asArray(updates).map((group) => toText(toFields(group).groupId))];
}

type StockChange = Pick<OutboxOperation, "entityType" | "entityId" | "payload">;

/** What the cloud asks of a product before it lets a sale pass. */
const listShelves = (product: Fields) => [
  Boolean(product.madeToOrder) && product.allowSaleWithoutStock !== false,
  ...[product, ...[product.variants, product.componentItems].flatMap(asArray)].map((shelf) => {
    const { id, stock, barcodes } = toFields(shelf);
    return [id, Number(stock) || 0, asArray(barcodes)];
  }),
];

/** The products whose stock a change moves, as sales, voids and purchases do. */
export function listStockProducts({ inventoryPlan, inventoryPatches }: Record<string, unknown>): string[] {
  const ids = [
    ...asArray(inventoryPlan).map((entry) => toFields(entry).productId),
    ...asArray(inventoryPatches).map((product) => toFields(product).id),
  ];
  return ids.map(toText).filter(Boolean);
}

/** The dishes of a table's order that was taken without a network. */
export const listOrderedDishes = ({ callablePayload }: Record<string, unknown>): string[] =>
  asArray(toFields(callablePayload).items).flatMap((dish) => toText(toFields(dish).productId) || []);
