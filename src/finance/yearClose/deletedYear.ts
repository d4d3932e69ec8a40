import { wasEnteredBy } from "../../core/rules/closedBooks";
import type { Fields } from "../../core/rules/cloudValues";
import { isWalletConfiguration } from "../wallets/configuredWallets";

const DELETED_LISTS = ["sales", "salesPending", "finances"];

/** Whether the record was deleted when the books were closed. Older backups still contain it. */
export function isOfDeletedYear(listName: string, record: Fields, financesClosedAt: unknown): boolean {
  return DELETED_LISTS.includes(listName) && !isWalletConfiguration(record) && wasEnteredBy(record, financesClosedAt);
}
