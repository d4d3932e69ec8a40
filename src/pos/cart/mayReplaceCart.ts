import { UNANSWERED_SALE_MESSAGE } from "../commit/saleErrorMessages";
import type { PosStores } from "../sale/posSaleState";

/** Whether another cart can take this one's place. Only a cart that was sent can find out what became of its sale: it stays. */
export function mayReplaceCart({ sale, shell }: PosStores): boolean {
  const { isProcessing, identity } = sale.getState();
  if (isProcessing) return false;
  if (identity?.isUnanswered) shell.getState().actions.showNotification(UNANSWERED_SALE_MESSAGE, "error");
  return !identity?.isUnanswered;
}
