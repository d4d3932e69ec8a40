import type { StoreRecord } from "../../core/rules/accountRecords";
import { isPremiumStoreLive } from "../../store-design/storeLinks";

/** Whether the store has a page for buyers, which whoever sells can show them. */
export const hasBuyersPage = (store: StoreRecord | null): store is StoreRecord =>
  store !== null && (store.catalogEnabled === true || isPremiumStoreLive(store));
