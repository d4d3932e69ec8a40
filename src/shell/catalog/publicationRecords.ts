import { readStoreProducts } from "../../admin/stores/importStore";
import type { PublishProgressEvent } from "../../catalog/publish/publication";
import { readHeardPublications } from "../../catalog/publish/publicationOrder";
import type { PublicationRun } from "../../catalog/publish/publicationRun";
import { CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS, type PublicationSteps } from "../../catalog/publish/publicationSteps";
import { uploadStoreCatalogMedia } from "../../catalog/publish/storeCatalogMedia";
import type { Ranking } from "../../catalog/salesRanking";
import { ownerDoc } from "../../core/backend/accountPaths";
import { readPresentDoc } from "../../core/backend/cloudTransaction";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { hasInlineProductImage } from "../../core/rules/inlineImages";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { deleteOutboxOperation, LOCAL_FIRST_UPDATED_EVENT } from "../../local-first/outbox";
import { readOutboxOperations } from "../../local-first/outboxQueue";
import { isMissingInCloud } from "../../local-first/recordStamps";
import { queueInventoryMediaSync } from "../actions/inventory";
import { saveStoreSettings } from "../actions/saveStoreSettings";
import { readInTurn, refreshCollections } from "../loading/refreshCollections";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { settleOutbox } from "../sync/outboxSync";
import { readCatalogToPause } from "./publishedCatalog";
import { getRankingSales, readRanking } from "./rankingSales";

/** Why there is nothing to publish. */
export class PublicationSkipped extends Error {
  constructor(readonly reason: "catalog_disabled" | "catalog_blocked" | "inventory_loading") {
    super(reason);
  }
}

export interface PublicationSource {
  uid: string;
  storeId: string;
  /** A change of the store's record that isn't saved yet. */
  patch: Partial<StoreRecord>;
  /** True if somebody asked for the publication. Only then is a catalog published for the first time. */
  isAsked: boolean;
  /** Buyers keep the goods that they see, and find the catalog paused or open as the store's record says. */
  isPauseAlone?: boolean;
  onProgress: (event: PublishProgressEvent) => void;
}

type PublicationRecords = Pick<PublicationRun, "input" | "heard" | "kept" | "mayLackPhotos"> & {
  before: Partial<StoreRecord>;
};

/**
 * Reads what a catalog is made of from the cloud, and not from this device's memory: a till that was off for days would
 * restore old prices, or open a catalog that was closed meanwhile. So changes waiting here are sent first, and then the
 * cloud is asked.
 */
export async function readPublicationRecords(
  source: PublicationSource,
  steps: PublicationSteps,
): Promise<PublicationRecords> {
  const { uid, storeId, patch, onProgress } = source;
  onProgress({ phase: "index", percent: 1, message: "Preparando productos para publicar..." });
  await sendWaitingChanges("pending-changes", storeId, steps);
  const { store, published, heard, isClosing } = await readOpenStore(source, steps);
  const isOpen = storeId === getActiveStoreId(useSession.getState());
  if (isOpen) await refreshInventory(storeId);

  const ranking = await steps.run("catalog-ranking-sales", () => readWholeRanking(store));
  // A shop opens again with today's prices, and doesn't stay closed for a photo.
  const mayLackPhotos = patch.catalogPaused === false;
  const media = await steps
    .run("store-media", () => uploadStoreCatalogMedia(published), CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS)
    .catch((error) => {
      if (mayLackPhotos) return { store: published, patch: {}, changed: false };
      throw error;
    });
  if (media.changed) await saveStoreSettings(media.patch, { storeId, before: pickHeld(store, media.patch) });
  if (isOpen) await sendProductPhotos(storeId, steps);
  const inventoryItems = isOpen ? listProducts(storeId) : await readOtherInventory(storeId, steps);
  const input = {
    uid,
    store: { ...media.store, ...(isClosing && { catalogPaused: true }) },
    inventoryItems,
    ...ranking,
  };
  return { input, heard, mayLackPhotos, before: pickHeld(store, { publicSlug: "", ...patch }) };
}

/**
 * Reads the records to pause a catalog, or to repeat a pause that failed. The published catalog is used again with its
 * photos, so nothing else changes, and no problem of the store keeps its catalog open. Undefined for any other change,
 * and if the published catalog can't be loaded. A catalog that was paused for weeks opens with the store's present
 * records.
 */
export async function readPauseRecords(
  source: PublicationSource,
  steps: PublicationSteps,
): Promise<PublicationRecords | undefined> {
  const { uid, patch, isPauseAlone = Object.keys(patch).join() === "catalogPaused" } = source;
  if (!isPauseAlone) return undefined;
  const { store, published, heard } = await readOpenStore(source, steps);
  const isPaused = published.catalogPaused === true;
  if (store.catalogPaused === true && !isPaused) return undefined;
  const kept = await steps.run("published-catalog", () => readCatalogToPause(store, isPaused));
  const input = { uid, store: published, inventoryItems: [], sales: [] };
  return kept && { input, heard, kept, before: pickHeld(store, { publicSlug: "", ...patch }) };
}

/** The store's record, of which buyers may see a catalog. */
async function readOpenStore({ uid, storeId, patch, isAsked }: PublicationSource, steps: PublicationSteps) {
  const { store, published, heard } = await steps.run("store-read", async () => {
    const store = await readStore(uid, storeId);
    const published: StoreRecord = { ...store, ...patch, id: storeId };
    return { store, published, heard: await readHeardPublications({ uid, store: published }) };
  });
  // Buyers of a catalog that is being switched off have to find it closed.
  const isClosing = patch.catalogEnabled === false;
  const isKnownToBuyers = isAsked || heard.versions.some(Boolean);
  if (!isKnownToBuyers || (published.catalogEnabled !== true && !isClosing)) {
    throw new PublicationSkipped("catalog_disabled");
  }
  if (isCatalogBlocked(toFields(published)) || published.catalogIdentityRequired) {
    throw new PublicationSkipped("catalog_blocked");
  }
  return { store, published, heard, isClosing };
}

/**
 * The ranking, with the sales that other devices made while this one was off. A catalog that nobody has seen has no
 * ranking to keep, so for it all sales are read first, as far as the line allows.
 */
async function readWholeRanking(store: StoreRecord): Promise<Ranking> {
  await withTimeout(refreshCollections(store.id, ["sales"]), SALES_LIMIT_MS).catch(() => false);
  const known = await readRanking(store);
  if (known) return known;
  await withTimeout(readInTurn("sales", store.id), SALES_LIMIT_MS).catch(() => false);
  return { sales: await getRankingSales(store.id) };
}

async function readStore(uid: string, storeId: string): Promise<StoreRecord> {
  const store = await readPresentDoc(ownerDoc(uid, "stores", storeId));
  return { ...store.data(), id: storeId };
}

/**
 * The stored values of the fields that a patch changes. They are sent along, so that changes by others aren't
 * overwritten.
 */
const pickHeld = (store: StoreRecord, patch: Partial<StoreRecord>): Partial<StoreRecord> =>
  Object.fromEntries(Object.keys(patch).map((name) => [name, store[name]]));

/** All products of a store, for changes that concern each of them in the cloud. Changes made here are sent first. */
export async function readAllProducts(storeId: string): Promise<readonly InventoryProduct[]> {
  await settleOutbox(storeId);
  await refreshInventory(storeId).catch(() => {
    throw new Error("Espera a que termine de cargar el inventario antes de publicar todos los productos.");
  });
  return listProducts(storeId);
}

const READ_LIMIT_MS = 25_000;
const SALES_LIMIT_MS = 10_000;

/**
 * Reads the inventory from the cloud. Without an answer the device's copy is used, if it was ever complete: an empty
 * list would close the shop for buyers.
 */
async function refreshInventory(storeId: string): Promise<void> {
  const isFresh = await withTimeout(readInTurn("inventory", storeId), READ_LIMIT_MS).catch(() => false);
  if (isFresh) return;
  const state = await readCollectionSyncState(storeId, "inventory");
  if (!state?.baselineComplete || listProducts(storeId).length === 0) throw new PublicationSkipped("inventory_loading");
}

/**
 * The store's products that buyers can order. One that came back from a backup isn't in the cloud until somebody edits
 * it.
 */
export const listProducts = (storeId: string): readonly InventoryProduct[] =>
  getStoreRecords(useCollections.getState().inventory, storeId).filter((product) => !isMissingInCloud(product));

/** The device may never have opened that store. */
const readOtherInventory = (storeId: string, steps: PublicationSteps) =>
  steps.run("inventory-read", () => readStoreProducts(storeId), CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS);

/** Photos that lie in products as text go up as any change of a product does, and merge with what the cloud has of it. */
async function sendProductPhotos(storeId: string, steps: PublicationSteps): Promise<void> {
  const unsent = listProducts(storeId).filter(hasInlineProductImage);
  if (unsent.length === 0) return;
  const changeIds = await queueInventoryMediaSync(unsent);
  await sendWaitingChanges("inventory-media", storeId, steps);
  const refused = (await readOutboxOperations(changeIds)).filter(({ status }) => status === "conflict");
  // The cloud has no such product any more: it goes from this device too, and nobody has to decide about its photos.
  for (const { clientMutationId } of refused) await deleteOutboxOperation(clientMutationId);
  // While many photos were uploaded, others may have changed prices.
  const read = () => readInTurn("inventory", storeId, { isWhole: refused.length > 0 });
  await steps.run("inventory-read", read, CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS);
}

/** Sends the waiting changes. As long as each one that arrives shows that the line works, the waiting goes on. */
function sendWaitingChanges(name: string, storeId: string, steps: PublicationSteps): Promise<void> {
  return steps.run(
    name,
    async ({ onProgress }) => {
      const tellMove = () => onProgress({ phase: "index", percent: 1, message: "" });
      window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, tellMove);
      await settleOutbox(storeId).finally(() => window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, tellMove));
    },
    CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS,
  );
}
