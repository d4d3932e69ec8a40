import { liveCollections, type SyncedCollection, syncedCollections } from "../../core/backend/collectionSettings";
import { getModuleCollections } from "../../core/rules/storeCollections";
import type { TabId } from "../settings/tabIds";

/**
 * Collections for pages that take payments: each payment notes the open shift, and cards lead to chats with customers.
 */
const tillAndChats = ["shifts", "support_chats", "internal_chats"] as const;

/**
 * Store credit is listed among the orders, and their steps move stock and money: without a network nothing else tells what
 * goes with a cancelled one. Their cards show products, and lead to customers.
 */
const ordersPage: readonly SyncedCollection[] = [
  ...(["orders", "sales", "layaways", "inventory", "finances", "customers"] as const),
  ...tillAndChats,
];

/**
 * A cancelled order voids its credit, and each leads to what else its customer bought. What is paid by transfer goes to one of
 * the accounts among the finances: to which, a new device learns from the last sales.
 */
const creditsPage: readonly SyncedCollection[] = [
  ...(["layaways", "orders", "customers", "finances"] as const),
  ...tillAndChats,
  "sales",
];

/** Finished work becomes a sale, unless it is one by now. It is paid by transfer, too. */
const customOrdersPage: readonly SyncedCollection[] = ["orders", "customers", "sales", ...tillAndChats, "finances"];

/** What a page needs of the store's records, the most urgent first. */
export function getTabCollections(tab: TabId): readonly SyncedCollection[] {
  // The rest of its figures come from summaries.
  if (tab === "finances") return ["finances"];
  if (tab === "orders") return ordersPage;
  if (tab === "fiados") return creditsPage;
  if (tab === "customOrders") return customOrdersPage;
  return getModuleCollections(tab).filter((name) =>
    syncedCollections.some((synced) => synced === name),
  ) as SyncedCollection[];
}

/**
 * Whether a collection is followed live, since it changes while people watch. A restaurant can choose to refresh its
 * orders by hand.
 */
export function isFollowedLive(name: SyncedCollection, followsOrders: boolean): boolean {
  return liveCollections.includes(name) && (name !== "orders" || followsOrders);
}
