import { liveCollections, type SyncedCollection, syncedCollections } from "../../core/backend/collectionSettings";
import { getModuleCollections } from "../../core/rules/storeCollections";
import type { TabId } from "../settings/tabIds";

/** For pages that take payments, each of which notes the open turn, and whose cards lead to chats with customers. */
const tillAndChats = ["shifts", "support_chats", "internal_chats"] as const;

/**
 * Store credit is listed among the orders, and their steps move stock and money: without a network nothing else tells what
 * goes with a cancelled one. Their cards show products, and lead to customers.
 */
const ordersPage: readonly SyncedCollection[] = [
  ...(["orders", "sales", "layaways", "inventory", "finances", "customers"] as const),
  ...tillAndChats,
];

/** A cancelled order voids its credit, and each leads to what else its customer bought. */
const creditsPage: readonly SyncedCollection[] = ["layaways", "orders", "customers", ...tillAndChats];

/** Finished work becomes a sale, unless it is one by now. */
const customOrdersPage: readonly SyncedCollection[] = ["orders", "customers", "sales", ...tillAndChats];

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

/** What changes under people's eyes. A restaurant can choose to look at its orders only when it wants to. */
export function isFollowedLive(name: SyncedCollection, followsOrders: boolean): boolean {
  return liveCollections.includes(name) && (name !== "orders" || followsOrders);
}
