import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import type { PlainDocuments } from "../plainDocuments";
import { type StorePlace, toStoreKey } from "../storePlace";

/** A sale on the marketplace that needs somebody's attention in the shop. */
interface SaleIssue extends StorePlace {
  id: string;
  message: string;
  createdAt: string;
  /**
   * The id of the order that needs attention, empty if there is none. The issue ends when the order's status changes.
   */
  orderId: string;
}

export const ISSUE_TABLE = "marketplace-issues";
const KEPT_MS = 30 * 24 * 60 * 60_000;
const MOST_ISSUES = 20;

/** The status of an order whose goods the shop doesn't have. */
export const SOLD_OUT = "stock_unavailable";

export function noteIssue(
  draft: Draft,
  { ownerUid, storeId }: StorePlace,
  issue: Pick<SaleIssue, "id" | "message" | "orderId">,
): void {
  const row: SaleIssue = { ownerUid, storeId, ...issue, createdAt: draft.now };
  draft.set(ISSUE_TABLE, `${toStoreKey(row)}/${issue.id}`, row, { until: addTime(draft.now, KEPT_MS) });
}

export function listSaleIssues(
  reader: RowReader,
  account: PlainDocuments,
  { ownerUid, storeId }: StorePlace,
): Pick<SaleIssue, "id" | "message">[] {
  return reader
    .findPage<SaleIssue>(ISSUE_TABLE, { ownerUid, storeId }, { newestBy: "createdAt", limit: MOST_ISSUES })
    .filter(([, { orderId }]) => !orderId || account.get("orders", orderId)?.status === SOLD_OUT)
    .map(([, { id, message }]) => ({ id, message }));
}
