import {
  documentId,
  getDocsFromServer,
  orderBy,
  type QueryFieldFilterConstraint,
  query,
  where,
} from "firebase/firestore";
import { accountCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { formatMoney } from "../../core/rules/money";
import { isStoreMember } from "../../core/rules/storeMembership";
import type { StoreRow } from "../../core/rules/storeRow";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { getTurnCash, TURN_COLLECTIONS } from "../../finance/drawer/turnCash";
import { continueAfterCursor, readFirestorePages, readStoreCollectionIncremental } from "../../local-first/pagedReads";

/** A turn that somebody has open in one of the account's stores. */
export interface OpenDrawer {
  storeId: string;
  /** The cash that the drawer should hold. */
  cash: number;
}

const READ_LIMIT_MS = 8_000;

/**
 * Asks the cloud for somebody's open turns: this device may not know the store in which they are. Finds none without a
 * network, since nobody is kept from what they want to do.
 */
export function findOpenDrawers(profileId: string): Promise<OpenDrawer[]> {
  const find = () => awaitCloudWrite(() => readOpenDrawers(profileId), READ_LIMIT_MS);
  return runWithBusyIndicator("Buscando cajas abiertas...", find).catch((error) => {
    console.warn("Open drawers not found:", error);
    return [];
  });
}

/**
 * Says what people of a store have open in the account's others, as `describeLostDrawers` does. Their profiles go with
 * their store.
 */
export async function describeDrawersElsewhere(storeId: string, stores: readonly StoreRecord[]): Promise<string> {
  const find = async () => {
    const ofStore = query(accountCollection("profiles"), where("storeId", "==", storeId));
    const members = (await getDocsFromServer(ofStore)).docs.filter((profile) => isStoreMember(profile.data()));
    const drawers = await Promise.all(members.map(({ id }) => readOpenDrawers(id)));
    return members.map((profile, place) => {
      const elsewhere = (drawers[place] ?? []).filter((drawer) => drawer.storeId !== storeId);
      return describeLostDrawers(String(profile.get("name")), elsewhere, stores);
    });
  };
  const found = await runWithBusyIndicator("Buscando cajas abiertas...", () =>
    awaitCloudWrite(find, READ_LIMIT_MS),
  ).catch((error) => {
    console.warn("Open drawers not found:", error);
    return [];
  });
  return found.filter(Boolean).join(" ");
}

async function readOpenDrawers(profileId: string): Promise<OpenDrawer[]> {
  const own = where("profileId", "==", profileId);
  const open = await readTurns(own, where("status", "==", "open"));
  if (open.length === 0) return [];
  // Money that an earlier turn took may have been given back since.
  const shifts = await readTurns(own);
  return Promise.all(open.map((turn) => countDrawer(turn, shifts)));
}

async function readTurns(...wanted: QueryFieldFilterConstraint[]): Promise<StoreRow[]> {
  const turns = query(accountCollection("shifts"), ...wanted, orderBy(documentId()));
  return (await readFirestorePages({ buildQuery: continueAfterCursor(turns) })).rows as StoreRow[];
}

/** Whatever a turn has taken or given back was written since it began. */
async function countDrawer(turn: StoreRow, shifts: readonly StoreRow[]): Promise<OpenDrawer> {
  const storeId = String(turn.storeId);
  const updatedSince = String(turn.startTime);
  const [sales = [], orders = [], layaways = [], storeFinances = []] = await Promise.all(
    TURN_COLLECTIONS.map(async (name) => {
      const reading = { collectionRef: accountCollection(name), storeId, updatedSince };
      return (await readStoreCollectionIncremental(reading)).rows as StoreRow[];
    }),
  );
  const records = { storeSales: sales, allSales: sales, orders, layaways, storeFinances, shifts };
  const { expectedCash: cash } = getTurnCash(turn, records);
  return { storeId, cash };
}

/** What is said before somebody can't get to these drawers any more; empty without any. */
export function describeLostDrawers(
  name: string,
  drawers: readonly OpenDrawer[],
  stores: readonly StoreRecord[],
): string {
  if (drawers.length === 0) return "";
  const places = drawers.map(({ storeId, cash }) => {
    const store = stores.find(({ id }) => id === storeId)?.name || "otra tienda";
    return `${name} tiene una caja abierta en ${store} con ${formatMoney(cash)}.`;
  });
  return `${places.join(" ")} Después no podrá ${drawers.length > 1 ? "cerrarlas" : "cerrarla"}.`;
}
