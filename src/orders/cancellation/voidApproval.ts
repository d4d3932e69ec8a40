import { toValidDate } from "../../core/rules/text";
import { buildTodayTransactions } from "../../pos/history/todayTransactions";
import { findNewestCorrectable, findTransactionRights } from "../../pos/history/transactionRights";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { isCompletedSale, OWN_CORRECTION_MS } from "../../sales/records/saleCorrections";
import type { OrderPermissions } from "../screen/orderPermissions";
import type { CancellationShell } from "./cancellationShell";

type Rights = Pick<OrderPermissions, "canVoidSales">;

/**
 * Whether the button says "ask" instead of "void". A recent sale isn't judged here: whether it is the last one is
 * looked up when somebody presses the button.
 */
export function isDeletionAsked(entry: OrderListEntry, { canVoidSales }: Rights): boolean {
  return !canVoidSales && isCompletedSale(entry) && isEarlierSale(entry);
}

/** Whether the entry shows a sale that is nobody's own to correct any more. */
export const isEarlierSale = ({ saleId, date, createdAt }: OrderListEntry): boolean =>
  Boolean(saleId) && Date.now() - toValidDate(date ?? createdAt).getTime() > OWN_CORRECTION_MS;

/**
 * Whether only others can void the order. Its payments count by themselves, so there is no sale that somebody could ask
 * to have deleted.
 */
export function isLeftToAdministrators(entry: OrderListEntry, { canVoidSales }: Rights): boolean {
  return !canVoidSales && isCompletedSale(entry) && !entry.saleId;
}

/** Whether somebody has to ask before this is void, as they have to in the till's list of the day. */
export function needsApprovalToVoid(
  entry: OrderListEntry,
  { data, settings }: Pick<CancellationShell, "data" | "settings">,
  { canVoidSales }: Rights,
): boolean {
  if (canVoidSales || !isCompletedSale(entry)) return false;
  const { allSales, orders, layaways } = data;
  const shop = { allSales, orders, layaways, authorizationLogs: [], restaurantMode: false };
  const transactions = buildTodayTransactions({ ...settings, ...shop });
  const sale = transactions.find(({ id }) => id === entry.saleId);
  const newestId = findNewestCorrectable(transactions);
  const nobody = { isApprover: false, mayOpenOrders: false, mayEditOrdersInCart: false, hasCart: false };
  const onlooker = { ...nobody, openedAt: Date.now(), newestId };
  return !sale || !findTransactionRights(sale, onlooker).mayVoid;
}
