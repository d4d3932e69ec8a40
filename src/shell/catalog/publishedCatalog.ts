import { isPublishedIndexDoc } from "../../catalog/publish/indexDocument";
import type { KeptCatalog } from "../../catalog/publish/publicationRun";
import { readPublicCatalogIndexDoc } from "../../catalog/publish/storedIndexDocuments";
import type { SalesRanks } from "../../catalog/salesRanking";
import { fetchPublicCatalogSnapshot, getSnapshotSourceType } from "../../catalog/snapshot/loadSnapshot";
import {
  computeSnapshotSignature,
  isCurrentCatalogSignature,
  signPause,
} from "../../catalog/snapshot/snapshotSignature";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { buildPublicCatalogId } from "../../core/rules/codes";
import { toText } from "../../core/rules/text";
import { createStoreMemory } from "../state/storeMemory";

/** Nobody looks at an empty page meanwhile, as a buyer would, so this may take a while. */
const SILENCE_LIMIT_MS = 12_000;

/** The catalog that buyers see right now. Undefined if it can't be loaded. */
async function readPublishedCatalog(store: StoreRecord): Promise<KeptCatalog | undefined> {
  const catalogId = buildPublicCatalogId(getAccountDataOwner(), store.id, store.name);
  const indexDoc = await readPublicCatalogIndexDoc(catalogId);
  if (!isPublishedIndexDoc(indexDoc)) return undefined;
  const preferredSource = getSnapshotSourceType(indexDoc);
  const reading = { cacheMode: "no-store", preferredSource, silenceLimitMs: SILENCE_LIMIT_MS };
  const load = await fetchPublicCatalogSnapshot(catalogId, reading);
  const version = toText(indexDoc?.snapshotVersion);
  // An older version may come from a cache on the way. A newer one exists if a publication was interrupted.
  if (!load.ok || load.snapshot.snapshotVersion < version) return undefined;
  const { snapshot } = load;
  const signature = toText(indexDoc?.catalogPublishedSignature).trim();
  const isSigned = snapshot.snapshotVersion === version && isCurrentCatalogSignature(signature);
  return { snapshot, signature: isSigned ? signature : computeSnapshotSignature(snapshot) };
}

/** The same catalog, closed or reopened, as a new publication. */
export async function readCatalogToPause(store: StoreRecord, isPaused: boolean): Promise<KeptCatalog | undefined> {
  const published = await readPublishedCatalog(store);
  if (!published) return undefined;
  const { snapshot, signature } = published;
  const now = new Date().toISOString();
  const settings = { ...snapshot.settings, catalogPaused: isPaused };
  return {
    snapshot: { ...snapshot, snapshotVersion: now, generatedAt: now, settings },
    signature: signPause(signature, isPaused),
  };
}

const getMemory = createStoreMemory(() => ({ publication: "", ranks: undefined as SalesRanks | undefined }));

/** The places of the best-selling products, as buyers see them. Read once for each publication that the store tells of. */
export async function readPublishedRanks(store: StoreRecord): Promise<SalesRanks | undefined> {
  const memory = getMemory(store.id);
  const publication = [store.name, store.catalogPublishedSignature, store.catalogPublishedAt].join();
  if (memory.ranks && memory.publication === publication) return memory.ranks;
  const { products = [] } = (await readPublishedCatalog(store))?.snapshot ?? {};
  const ranks = products.flatMap(({ id, metaCatalogRank }) =>
    metaCatalogRank ? [[id, metaCatalogRank] as const] : [],
  );
  if (ranks.length === 0) return undefined;
  return Object.assign(memory, { publication, ranks: new Map(ranks) }).ranks;
}
