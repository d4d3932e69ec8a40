import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { roundStock } from "../../goods/stock/availableStock";
import type { MissingUnits } from "../../goods/stock/missingUnits";
import type { LocalTransaction } from "../../local-first/localWork";
import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";

const SOLD: string[] = ["sale", "order", "layaway"];

/** The cloud refused it because other tills had sold the same units. */
export function isShortSale({ status, lastError, entityType }: OutboxOperation): boolean {
  return status === "conflict" && lastError === "stock-insufficient" && SOLD.includes(entityType);
}

/**
 * Lets a sale pass after a person has looked at the shelf. Its money was taken, so it counts, with the stock that there
 * is.
 */
export async function letShortSalePass({ clientMutationId }: OutboxOperation): Promise<void> {
  await setOutboxOperationStatus(clientMutationId, "pending", { acceptsShortage: true, lastError: "" });
}

/**
 * A sale that is void before the cloud has heard of it takes what there is, and its void gives that back: nobody has to look
 * at the shelf.
 */
export async function letVoidedSalePass(
  { get, put }: Pick<LocalTransaction, "get" | "put">,
  voided: object,
): Promise<void> {
  const { clientMutationId } = toFields(toFields(voided).localFirst);
  const sale = await get<OutboxOperation>("outbox", toText(clientMutationId));
  if (sale?.operationType !== "create" || ["synced", "discarded"].includes(sale.status)) return;
  const sentAgain = isShortSale(sale) && ({ status: "pending", lastError: "" } as const);
  await put("outbox", { ...sale, ...sentAgain, acceptsShortage: true });
}

/**
 * Whether the person who let the sale pass has read of all that is missing. Until they did, others went on buying the
 * same goods.
 */
export function isShortageRead(
  { acceptsShortage, providerResult }: OutboxOperation,
  untakenStock: readonly MissingUnits[] = [],
): boolean {
  if (!acceptsShortage) return false;
  const read = asArray(toFields(providerResult).untakenStock) as MissingUnits[];
  return untakenStock.every((units) => countSame(untakenStock, units) <= countSame(read, units));
}

/** Several lines can lack the same goods. */
function countSame(list: readonly MissingUnits[], { productId, componentId, name }: MissingUnits): number {
  const same = list.filter(
    (units) => units.productId === productId && units.componentId === componentId && units.name === name,
  );
  return roundStock(same.reduce((sum, { quantity }) => sum + quantity, 0));
}
