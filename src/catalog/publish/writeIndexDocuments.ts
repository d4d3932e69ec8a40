import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { writePublicCatalogAliasDoc } from "./aliasDocument";
import {
  assertPublicCatalogIndexDoc,
  buildPublicCatalogAliasDoc,
  buildPublicCatalogIndexDoc,
  type IndexDocSource,
  isPublishedIndexDoc,
  type PublicCatalogIndexDoc,
  pickPublishedIndexDoc,
} from "./indexDocument";
import type { PublicationInput } from "./publication";
import { type HeardPublications, refuseOvertaken } from "./publicationOrder";
import { publishInTurn } from "./publicationQueue";
import type { PublicationSteps } from "./publicationSteps";
import { buildCatalogPublishPayload, type CatalogPublishPayload } from "./publishPayload";
import { getIndexDoc, writeIndexDoc } from "./storedIndexDocuments";

/** The documents under a catalog's names before it is published again. */
interface KnownIndexDocs {
  /** Undefined if the cloud didn't answer. Then the document must not be overwritten. */
  canonical?: { indexDoc: Fields | undefined };
  others?: { legacy: Fields | undefined; alias: Fields | undefined };
  isSlugTaken: boolean;
}

/** Reads the present documents. Rejects when the catalog belongs to another account. */
export async function readKnownIndexDocs(
  { store, uid }: Pick<PublicationInput, "uid" | "store">,
  payload: CatalogPublishPayload,
  steps: PublicationSteps,
): Promise<KnownIndexDocs> {
  const canonical = await steps.runConfirmed("ownership-read", async () => ({
    indexDoc: await getIndexDoc(payload.id),
  }));
  if (canonical?.indexDoc && canonical.indexDoc.ownerUid !== uid) {
    throw new Error(
      isRestaurantModeEnabled(store)
        ? "No se pudo confirmar la propiedad del menú digital."
        : "No se pudo confirmar el ownership del catalogo.",
    );
  }
  const others = await steps.runSoft("alias-read", async () => {
    const [legacy, alias] = await Promise.all([payload.legacyId, getPublicSlug(payload)].map(getIndexDoc));
    return { legacy, alias };
  });
  const isSlugTaken = others ? isOfAnotherStore(others.alias, payload) : store.catalogSlugTaken === true;
  return { canonical, others, isSlugTaken };
}

/** Returns the catalog's short name, which is also the id of one of its documents. */
export const getPublicSlug = ({ storeName }: CatalogPublishPayload) => normalizeStoreSlug(storeName);

const isOfAnotherStore = (indexDoc: Fields | undefined, { ownerUid, storeId }: CatalogPublishPayload) =>
  indexDoc !== undefined && (indexDoc.ownerUid !== ownerUid || indexDoc.storeId !== storeId);

/**
 * Prepares the documents while buyers continue to read what is published. A name that still leads to the catalog under
 * its earlier id isn't changed until there is a new one to show.
 */
export async function prepareIndexDocuments(
  payload: CatalogPublishPayload,
  { canonical, others, isSlugTaken }: KnownIndexDocs,
  steps: PublicationSteps,
  heard: HeardPublications,
): Promise<void> {
  if (!canonical) return;
  const source: IndexDocSource = { payload, status: "preparing", isSlugTaken, previousIndexDoc: canonical.indexDoc };
  const indexDoc = assertPublicCatalogIndexDoc(buildPublicCatalogIndexDoc(source));
  await steps.runConfirmed("canonical-preflight", ({ signal }) => writeInOrder(indexDoc, heard, signal));
  if (!others) return;
  const isInUse = (known: Fields | undefined) => isPublishedIndexDoc(known) && known?.canonicalCatalogId !== payload.id;
  if (!isInUse(others.legacy)) await writeLegacyCopy(indexDoc, steps);
  const previousIndexDoc = pickPublishedIndexDoc(others.alias, indexDoc);
  if (!isSlugTaken && !isInUse(others.alias)) await writeAlias({ ...source, previousIndexDoc }, steps);
}

/**
 * Opens a new publication to buyers, under all names of the catalog. Returns undefined if one of the names may still
 * lead to the previous publication, whose files then have to stay.
 */
export async function publishCatalogIndexDocument(
  source: IndexDocSource,
  steps: PublicationSteps,
  heard: HeardPublications,
): Promise<PublicCatalogIndexDoc | undefined> {
  const indexDoc = assertPublicCatalogIndexDoc(buildPublicCatalogIndexDoc(source));
  const isConfirmed = await steps.runConfirmed("canonical-published", async ({ signal }) => {
    await writeInOrder(indexDoc, heard, signal);
    return true;
  });
  const isCopied = await writeLegacyCopy(indexDoc, steps);
  const isNamed = source.isSlugTaken || (await writeAlias(source, steps));
  return isConfirmed && isCopied && isNamed ? indexDoc : undefined;
}

const writeInOrder = (indexDoc: PublicCatalogIndexDoc, heard: HeardPublications, signal: AbortSignal) =>
  writeIndexDoc(indexDoc.id, indexDoc, {
    signal,
    check: (read) => refuseOvertaken(heard, read, indexDoc.snapshotVersion),
  });

async function writeLegacyCopy(indexDoc: PublicCatalogIndexDoc, steps: PublicationSteps): Promise<boolean> {
  const { legacyId } = indexDoc;
  const copy = { ...indexDoc, id: legacyId, sitemapEligible: false };
  const isWritten = await steps.runSoft("legacy-index", async ({ signal }) => {
    await writeIndexDoc(legacyId, copy, { signal });
    return true;
  });
  return isWritten === true;
}

/**
 * Writes the document for the short name, or for an earlier one. Returns false if that name still leads to where it did
 * before.
 */
export async function writeAlias(source: IndexDocSource, steps: PublicationSteps, name?: string): Promise<boolean> {
  const { payload } = source;
  const aliasDoc = assertPublicCatalogIndexDoc(buildPublicCatalogAliasDoc(source, name));
  const isWritten = await steps.runSoft("alias-index", async ({ signal }) => {
    const outcome = await writePublicCatalogAliasDoc({ uid: payload.ownerUid, payload, aliasDoc, signal });
    if (!outcome.ok) throw outcome.error;
    return true;
  });
  return isWritten === true;
}

interface FormChange {
  /** The id of the account's owner. */
  uid: string;
  store: PublicationInput["store"];
  formConfig: unknown;
}

/**
 * Shows buyers the store's new form at once, before its catalog is published again. Rejects if the cloud doesn't say
 * what is published: treating that as nothing would close the catalog under its short name.
 */
export async function syncPublicCatalogFormConfig({ uid, store, formConfig }: FormChange): Promise<void> {
  if (!uid || !store.id || store.catalogEnabled !== true) return;
  const publicCustomerFormConfig = serializePublicCustomerFormConfig(formConfig);
  const payload = buildCatalogPublishPayload({ uid, store: { ...store, publicCustomerFormConfig } });
  await publishInTurn(async () => {
    const names = [payload.id, getPublicSlug(payload)];
    const [canonical, alias] = await awaitCloudWrite(() => Promise.all(names.map(getIndexDoc)));
    const isSlugTaken = isOfAnotherStore(alias, payload);
    const source: IndexDocSource = { payload, isSlugTaken, previousIndexDoc: canonical };
    const change = describeFormChange(source);
    await awaitCloudWrite(() => writeIndexDoc(payload.id, change, { merge: true }));
    const copy = { ...change, id: payload.legacyId, sitemapEligible: false };
    await awaitCloudWrite(() => writeIndexDoc(payload.legacyId, copy, { merge: true }));
    if (isSlugTaken) return;
    const previousIndexDoc = pickPublishedIndexDoc(alias, canonical);
    const aliasDoc = assertPublicCatalogIndexDoc(buildPublicCatalogAliasDoc({ ...source, previousIndexDoc }));
    const outcome = await awaitCloudWrite(() => writePublicCatalogAliasDoc({ uid, payload, aliasDoc, merge: true }));
    // The next publication tries again. Until then, the store's full address works.
    if (outcome.ok || isPermissionDeniedError(outcome.error)) return;
    throw outcome.error || new Error("No se pudo sincronizar el alias publico del formulario.");
  });
}

/**
 * Returns only the fields that change with the store at once. For a blocked catalog, the whole document is returned,
 * which closes it.
 */
function describeFormChange(source: IndexDocSource): Fields {
  const { payload } = source;
  const indexDoc = buildPublicCatalogIndexDoc(source);
  const { catalogAccessBlocked, catalogIdentityRequired } = payload;
  if (payload.status === "blocked") return { ...indexDoc, catalogAccessBlocked, catalogIdentityRequired };
  const { id, canonicalCatalogId, legacyId, ownerUid, storeId, storeName, publicSlug, slugCandidates } = indexDoc;
  const { publicCustomerFormConfig, updatedAt } = indexDoc;
  return {
    id,
    canonicalCatalogId,
    legacyId,
    ownerUid,
    storeId,
    storeName,
    publicSlug,
    slugCandidates,
    catalogAccessBlocked,
    catalogIdentityRequired,
    publicCustomerFormConfig,
    updatedAt,
    settings: { publicCustomerFormConfig },
  };
}
