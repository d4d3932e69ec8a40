import { isPublishedIndexDoc } from "../../catalog/publish/indexDocument";
import {
  forgetUnfinishedPublication,
  readLocalPublishedSignature,
  writeCachedPublishedSignature,
  writeCatalogPublishSuppression,
} from "../../catalog/publish/signatureMemory";
import { readPublicCatalogIndexDoc } from "../../catalog/publish/storedIndexDocuments";
import { fetchPublicCatalogSnapshot } from "../../catalog/snapshot/loadSnapshot";
import { computeSnapshotSignature, isCurrentCatalogSignature } from "../../catalog/snapshot/snapshotSignature";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { buildPublicCatalogId } from "../../core/rules/codes";
import { toText } from "../../core/rules/text";
import { useCatalogState } from "../state/catalog";
import { canReachCloud } from "../state/cloudSession";
import { useSession } from "../state/session";
import { createStoreMemory } from "../state/storeMemory";
import { getActiveStoreId } from "../state/storeViews";

/** For the open store: the last known signature, and the records that were checked. */
const getMemory = createStoreMemory(() => ({ heard: "", stored: "", checked: "" }));

/**
 * The signature of what buyers see; empty when it can't be determined. The store's record brings the publications of
 * other devices. For each of them the catalog itself is asked once, since an interrupted publication may not have
 * reached the record.
 */
export async function findPublishedSignature(store: StoreRecord, signal: AbortSignal): Promise<string> {
  const memory = getMemory(store.id);
  const stored = toText(store.catalogPublishedSignature).trim();
  if (isCurrentCatalogSignature(stored) && stored !== memory.stored) {
    memory.stored = stored;
    hearOf(store.id, stored);
  }
  memory.heard ||= readLocalPublishedSignature(store.id);
  const publication = [store.name, stored, store.catalogPublishedAt].join();
  if (publication !== memory.checked && canReachCloud()) {
    const found = await readPublishedSignature(store);
    if (signal.aborted) return "";
    memory.checked = publication;
    if (found) hearOf(store.id, found);
  }
  return memory.heard;
}

/** Returns true when another device has published, of which the store's record hasn't told this one yet. */
export async function hearAgain(store: StoreRecord): Promise<boolean> {
  const memory = getMemory(store.id);
  const found = await readPublishedSignature(store);
  if (!found || found === memory.heard) return false;
  hearOf(store.id, found);
  return true;
}

/** Call it after each publication, by hand or automatic: this is what buyers see from now on. */
export function noteCatalogPublished(storeId: string, signature: string): void {
  writeCachedPublishedSignature(storeId, signature);
  writeCatalogPublishSuppression(storeId, "");
  forgetUnfinishedPublication(storeId);
  if (storeId !== getActiveStoreId(useSession.getState())) return;
  getMemory(storeId).heard = signature;
  useCatalogState.setState({ isOutdated: false });
}

function hearOf(storeId: string, signature: string): void {
  writeCachedPublishedSignature(storeId, signature);
  getMemory(storeId).heard = signature;
}

async function readPublishedSignature(store: StoreRecord): Promise<string> {
  const catalogId = buildPublicCatalogId(getAccountDataOwner(), store.id, store.name);
  const indexDoc = await readPublicCatalogIndexDoc(catalogId);
  const signature = toText(indexDoc?.catalogPublishedSignature).trim();
  if (isCurrentCatalogSignature(signature) || !isPublishedIndexDoc(indexDoc)) return signature;
  const loaded = await fetchPublicCatalogSnapshot(catalogId, { cacheMode: "no-store" });
  return loaded.ok ? computeSnapshotSignature(loaded.snapshot) : "";
}
