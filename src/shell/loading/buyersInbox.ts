import { onSnapshot, type QueryDocumentSnapshot, type QuerySnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { publicCatalogOrdersCollection, publicCustomerFormsCollection } from "../../core/backend/accountPaths";
import { countFirestoreListener, trackFirestoreRead } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { isOpenBuyerOrder } from "../../core/rules/orderState";
import { mayAsStaff, type PermissionId } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { refreshesOrdersByHand } from "../../core/rules/restaurantMode";
import { toText } from "../../core/rules/text";
import {
  buildPublicInboxRecentQuery,
  isCustomerUpdateRequest,
  PUBLIC_INBOX_LIVE_ROWS,
  readPendingCustomerUpdateRequests,
  readPendingPublicCatalogOrders,
} from "../../local-first/publicInboxReads";
import { dropPendingMarks } from "../../local-first/recordStamps";
import type { CatalogInboxEntry } from "../../sales/inbox/catalogInbox";
import type { TabId } from "../settings/tabIds";
import {
  countOpenOrders,
  forgetInboxRows,
  type InboxList,
  type InboxPlace,
  isOf,
  takeLiveRows,
  takeReadRows,
  useBuyersRecords,
} from "../state/buyersInbox";
import { canReachCloud, isCloudSessionReady } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { type InviteSession, useInvite } from "../state/invite";
import { useNavigation } from "../state/navigation";
import { getAccountEpoch } from "../state/resetAccount";
import { type Session, useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";
import { readUntilDone } from "./readUntilDone";
import { waitForRestingPage } from "./restingPage";

const INBOXES = {
  orders: {
    tabs: ["pos", "orders", "admin", "catalog"] as TabId[],
    /** On other pages the known entries stay, so that they show at once when somebody comes back. */
    isKept: true,
    /** A device that the store let in with a profile needs one of them. */
    permissions: ["orders", "catalog_manage", "settings_manage"] as PermissionId[],
    getCollection: publicCatalogOrdersCollection,
    readOpen: readPendingPublicCatalogOrders,
    isOpen: isOpenBuyerOrder,
    key: "public-orders",
    module: "public-catalog-orders",
    readFailure: "No se pudo paginar el inbox publico:",
    listenerFailure: "No se pudo mantener el inbox publico en tiempo real:",
  },
  forms: {
    tabs: ["admin", "catalog", "crm"] as TabId[],
    isKept: false,
    permissions: ["customers_edit", "catalog_manage", "settings_manage"] as PermissionId[],
    getCollection: publicCustomerFormsCollection,
    readOpen: readPendingCustomerUpdateRequests,
    isOpen: isCustomerUpdateRequest,
    key: "public-forms",
    module: "public-customer-forms",
    readFailure: "No se pudieron paginar formularios pendientes:",
    listenerFailure: "No se pudo mantener formularios publicos en tiempo real:",
  },
};

/** Brings what buyers send to the open store, on the pages that deal with it. */
export function useBuyersInbox(list: InboxList): void {
  const { tabs, isKept } = INBOXES[list];
  const storeId = useSession(getActiveStoreId);
  const isOnline = useSession((session) => session.isOnline);
  const invited = useInvite(({ session }) => session);
  const mayRead = useSession((session) => mayReadInbox(list, session, invited));
  const isPageOpen = useNavigation(({ activeTab }) => tabs.includes(activeTab));
  const asksByHand = useCollections((collections) =>
    refreshesOrdersByHand(getActiveStore(useSession.getState(), collections)),
  );
  const isNeeded = mayRead && isPageOpen && !asksByHand;
  const isForgotten = isKept ? !mayRead : !isNeeded;
  useEffect(() => {
    if (isForgotten) forgetInboxRows(list);
  }, [list, isForgotten]);
  useEffect(() => {
    if (isNeeded && isOnline) return followInbox(list, { ownerUid: getAccountDataOwner(), storeId });
  }, [list, isNeeded, isOnline, storeId]);
}

/** Reads all open entries of the store, for somebody who asks for them. Returns how many there are. */
export async function refreshCatalogOrders(): Promise<number> {
  const place = { ownerUid: getAccountDataOwner(), storeId: getActiveStoreId(useSession.getState()) };
  if (!mayReadInbox("orders")) return 0;
  await readInbox("orders", place, { purpose: "manual" });
  return countOpenOrders(useBuyersRecords.getState(), place);
}

/** Reads once what waits in the account's other stores: only the open one's inbox is followed. */
export async function readOtherInboxes(storeIds: readonly string[]): Promise<void> {
  if (!canReachCloud() || !mayReadInbox("orders")) return;
  const read = (storeId: string) =>
    readInbox("orders", { ownerUid: getAccountDataOwner(), storeId }, { purpose: "other-store" });
  // Somebody of the staff may work in one of them, and not in the next.
  await Promise.allSettled(storeIds.map(read));
}

function mayReadInbox(
  list: InboxList,
  session: Session = useSession.getState(),
  invited: InviteSession | null = useInvite.getState().session,
): boolean {
  const { authLoading, needsBusinessSetup, selectedProfile } = session;
  if (authLoading || needsBusinessSetup || !getActiveStoreId(session)) return false;
  return isEntitledTo(list, selectedProfile, invited) && isCloudSessionReady(session, invited);
}

/** Whether the store lets the profile read the list on this device, once there is a connection. */
export function isEntitledTo(list: InboxList, profile: TeamProfile | null, invited: InviteSession | null): boolean {
  return !invited?.ownerUid || mayAsStaff(profile, ...INBOXES[list].permissions);
}

/**
 * Until the returned function is called:
 *
 *   the newest, live ──┬──> the device's list ──> the pages
 *   all that is open ──┘
 *
 * Changes that a broken listener missed are read when it is back.
 */
function followInbox(list: InboxList, place: InboxPlace): () => void {
  const { key, module, getCollection, readFailure, listenerFailure } = INBOXES[list];
  const listener = countFirestoreListener({
    key: `${key}:${place.ownerUid}:${place.storeId}:${useNavigation.getState().activeTab}`,
    module,
    collectionPath: `${getCollection().path}:store:${place.storeId}:recent:${PUBLIC_INBOX_LIVE_ROWS}`,
  });
  let isOpen = true;
  let stop = () => {};

  const listen = () =>
    new Promise<boolean>((resolve) => {
      let isAlive = true;
      stop = onSnapshot(
        buildPublicInboxRecentQuery({ collectionRef: getCollection(), ...place }),
        (snapshot) => {
          if (!isOpen) return;
          listener.countSnapshot(snapshot.docChanges().length);
          takeLiveRows(list, readChanges(snapshot));
        },
        (error) => {
          if (isOpen) console.warn(listenerFailure, describeFailure(error, "listener-error"));
          isAlive = false;
          resolve(false);
        },
      );
      const readOpenRows = () =>
        readInbox(list, place, { isWanted: () => isOpen }).then(
          () => true,
          (error) => {
            console.warn(readFailure, describeFailure(error, "paged-read-error"));
            return false;
          },
        );
      void readUntilDone(readOpenRows, () => isOpen && isAlive);
    });
  void waitForRestingPage().then(() => readUntilDone(listen, () => isOpen));
  return () => {
    isOpen = false;
    listener.close();
    void waitForRestingPage().then(() => stop());
  };
}

const toRow = (row: QueryDocumentSnapshot) => dropPendingMarks({ ...row.data(), id: row.id });

/**
 * The changes in a snapshot. An entry that left the newest was deleted, unless newer ones have pushed it out: then it
 * stays as it was.
 */
function readChanges(snapshot: QuerySnapshot) {
  const changes = snapshot.docChanges();
  const oldest = snapshot.size < PUBLIC_INBOX_LIVE_ROWS ? "" : toText(snapshot.docs.at(-1)?.get("updatedAt"));
  const gone = changes.filter(({ type, doc }) => type === "removed" && toText(doc.get("updatedAt")) > oldest);
  const changed = changes.filter(({ type }) => type !== "removed");
  return { changed: changed.map(({ doc }) => toRow(doc)), goneIds: gone.map(({ doc }) => doc.id) };
}

/** Reads all that is open. An answer that comes after the account's end is nobody's. */
async function readInbox(
  list: InboxList,
  place: InboxPlace,
  { purpose = "open", isWanted }: { purpose?: string; isWanted?: () => boolean } = {},
): Promise<void> {
  const { key, module, getCollection, readOpen, isOpen } = INBOXES[list];
  const asked = useBuyersRecords.getState()[list];
  const epoch = getAccountEpoch();
  const collectionRef = getCollection();
  const reading = {
    key: `${purpose}-${key}:${place.ownerUid}:${place.storeId}`,
    module: `${module}-${purpose}`,
    collectionPath: `${collectionRef.path}:store:${place.storeId}`,
  };
  const ask = () => readOpen({ collectionRef, ...place }) as Promise<CatalogInboxEntry[]>;
  const read = await trackFirestoreRead(reading, ask, (rows) => rows.length);
  if (isWanted?.() === false || epoch !== getAccountEpoch()) return;
  takeReadRows(list, { asked, read, covers: (row) => isOf(place)(row) && isOpen(row) });
}

const describeFailure = ({ code, message }: { code?: string; message?: string }, unknown: string) =>
  code || message || unknown;
