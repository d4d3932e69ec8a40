import { isVoid } from "../src/core/rules/orderState";
import { toText } from "../src/core/rules/text";
import { isBeingClosed, takeOutClosedSale } from "../src/finance/yearClose/turnSales";
import type { PlainDocuments } from "./plainDocuments";
import type { RecordChange } from "./stock/untoldMoves";
import { inMoneyOf } from "./storeMoney";

/**
 * Takes voided sales out of what a year's close has noted in the open turns. The close was interrupted, or is still at work:
 * later it deletes them, and nothing else would tell that their cash went back.
 */
export function takeOutVoidedSales(account: PlainDocuments, changes: readonly RecordChange[]): void {
  for (const { collectionName, before, after } of changes) {
    if (collectionName !== "sales" || !before || !after || isVoid(before) || !isVoid(after)) continue;
    const storeId = toText(before.storeId);
    const open = account.find("shifts", { storeId, status: "open" }).filter(([, turn]) => isBeingClosed(turn, before));
    if (open.length === 0) continue;
    const shifts = account.find("shifts", { storeId }).map(([id, turn]) => ({ ...turn, id }));
    for (const [id, turn] of open) {
      const takeOut = () => takeOutClosedSale({ turn: { ...turn, id }, shifts }, before);
      const closedYearSales = inMoneyOf(account.get("stores", storeId), takeOut);
      account.update("shifts", id, { closedYearSales, updatedAt: account.now });
    }
  }
}
