import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import type { CancellationPlan } from "../../sales/records/cancellationPlan";
import { collectOrderFinanceIds, listOrderFinanceQueries } from "../../sales/records/orderFinanceIds";
import type { OrderListEntry } from "../../sales/records/orderListEntry";

interface FinanceSources {
  /** As the device has them. */
  finances: readonly StoreRow[];
  /** The store's money in the cloud that has this value in this field. */
  findInCloud(query: { field: string; value: string }): Promise<readonly object[]>;
}

/**
 * The money that goes with a voided order. The device may not have all of it, so the cloud is asked too, all at once; what
 * it can't answer stops the cancellation.
 */
export async function findLinkedFinanceIds(
  entry: OrderListEntry,
  { relatedSale, relatedLayaway }: Pick<CancellationPlan, "relatedSale" | "relatedLayaway">,
  { finances, findInCloud }: FinanceSources,
): Promise<string[]> {
  const order = {
    ...entry,
    saleId: firstText(entry.saleId, relatedSale?.id),
    layawayId: firstText(entry.layawayId, relatedLayaway?.id),
    relatedSaleId: relatedSale?.id,
    relatedLayawayId: relatedLayaway?.id,
  };
  const found = await Promise.all(listOrderFinanceQueries(order).map(findInCloud));
  return collectOrderFinanceIds({ order, financeRows: [...finances, ...found.flat()] });
}
