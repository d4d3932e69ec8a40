import { toText } from "../core/rules/text";
import { markCollectionStale } from "./collectionSyncState";
import type { LocalStoreName } from "./localDatabaseSchema";
import { listCachedKeys, markStoreScopedRecordsStale } from "./recordCache";
import { markStoreSnapshotStale } from "./storeSnapshots";

/** What a person gets anew who asks for all of a store's data. */
export const MANUAL_REFRESH_MODULES = Object.freeze([
  "storeSnapshot",
  "inventory",
  "categories",
  "customers",
  "orders",
  "sales",
  "finances",
  "layaways",
  "saved_carts",
  "suppliers",
  "imports",
] as const);

/** Those that are lists of their own in the cloud. A supplier's papers are read where somebody names them. */
const MANUAL_REFRESH_COLLECTIONS = Object.freeze([
  "inventory",
  "customers",
  "orders",
  "sales",
  "finances",
  "layaways",
  "saved_carts",
  "suppliers",
  "supplier_purchases",
  "supplier_payables",
  "supplier_payments",
  "imports",
] as const);

/** Every other module has the same name on the device. */
const manualRefreshLocalStoreAliases = Object.freeze({ saved_carts: "carts" } as const);

type RefreshCollection = (typeof MANUAL_REFRESH_COLLECTIONS)[number];
type RefreshModule = (typeof MANUAL_REFRESH_MODULES)[number] | ChatModule;
type ChatModule = "internal_chats" | "support_chats";

const heavyModules: readonly string[] = ["sales", "orders"];
const chatModules: readonly string[] = ["internal_chats", "support_chats"] satisfies ChatModule[];

const isRefreshCollection = (module: string): module is RefreshCollection =>
  MANUAL_REFRESH_COLLECTIONS.some((name) => name === module);

interface RefreshOptions {
  storeId: string;
  includeHeavyModules?: boolean;
  includeChats?: boolean;
  includeSupport?: boolean;
  reason?: string;
}

interface ManualRefreshPlan {
  storeId: string;
  reason: string;
  modules: RefreshModule[];
  collections: RefreshCollection[];
  /** Nothing that waits for the cloud is given up. */
  preserveOutbox: true;
  preserveLocalDirty: true;
}

export const normalizeRefreshPlanText = (value: unknown = ""): string => toText(value).trim();

export function buildManualRefreshPlan({
  storeId,
  includeHeavyModules = true,
  includeChats = false,
  includeSupport = false,
  reason = "manual",
}: RefreshOptions): ManualRefreshPlan {
  const modules: RefreshModule[] = MANUAL_REFRESH_MODULES.filter(
    (module) => includeHeavyModules || !heavyModules.includes(module),
  );
  if (includeChats) modules.push("internal_chats");
  if (includeSupport) modules.push("support_chats");
  return {
    storeId: normalizeRefreshPlanText(storeId),
    reason: normalizeRefreshPlanText(reason) || "manual",
    modules,
    collections: modules.flatMap((module) => (isRefreshCollection(module) ? module : [])),
    preserveOutbox: true,
    preserveLocalDirty: true,
  };
}

interface StaleMark {
  storeName: LocalStoreName;
  storeId: string;
  count: number;
}

/** The device's copy of these modules is asked for again by the next page that shows it; nothing of it goes. */
export async function markManualRefreshStale({
  storeId: givenStoreId,
  modules = [],
  reason,
}: {
  storeId: string;
  modules?: readonly string[];
  reason?: string;
}): Promise<StaleMark[]> {
  const storeId = normalizeRefreshPlanText(givenStoreId);
  const marks: StaleMark[] = [];
  if (!storeId) return marks;
  for (const module of modules) {
    if (module === "storeSnapshot") marks.push(await markStoreSnapshotStale(storeId, reason || "manual"));
    else if (module === "categories" || isRefreshCollection(module) || chatModules.includes(module)) {
      marks.push(await markModuleStale(module, storeId, reason || "manual"));
    }
  }
  return marks;
}

/** A list that was read from the cloud has one age for all: ten thousands of sales needn't be written again for it. */
async function markModuleStale(module: string, storeId: string, reason: string): Promise<StaleMark> {
  const storeName = (Reflect.get(manualRefreshLocalStoreAliases, module) ?? module) as LocalStoreName;
  if (!(await markCollectionStale(storeId, module))) return markStoreScopedRecordsStale(storeName, storeId, reason);
  return { storeName, storeId, count: (await listCachedKeys(storeName, storeId)).length };
}
