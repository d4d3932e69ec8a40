import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/** What the device remembers of a store's publications from one start to the next. */
const getPublishedKey = (storeId: string) => `quorvi-catalog-published-signature-v1:${storeId.trim()}`;
const getSuppressionKey = (storeId: string) => `quorvi-catalog-publish-suppression-v1:${storeId.trim()}`;
const getUnfinishedKey = (storeId: string) => `quorvi-catalog-unfinished-publication-v1:${storeId.trim()}`;

export const readLocalPublishedSignature = (storeId: string) => readStored(getPublishedKey(storeId))?.trim() ?? "";

/** Without one, what is remembered stays. */
export function writeCachedPublishedSignature(storeId: string, signature: string): void {
  if (signature) writeStored(getPublishedKey(storeId), signature);
}

export const readCatalogPublishSuppression = (storeId: string) => readStored(getSuppressionKey(storeId))?.trim() ?? "";

/** For a change that somebody saves without showing it to buyers yet: no automatic publication brings it to them. */
export function writeCatalogPublishSuppression(storeId: string, signature: string): void {
  if (signature) writeStored(getSuppressionKey(storeId), signature);
  else removeStored(getSuppressionKey(storeId));
}

/**
 * From the first new file on, until the store's record says so too. Where the page is closed or the line lost in between,
 * buyers may see a state of the store that nobody has saved, such as a pause.
 */
export const isPublicationUnfinished = (storeId: string) => readStored(getUnfinishedKey(storeId)) !== null;

export function noteUnfinishedPublication(storeId: string): void {
  writeStored(getUnfinishedKey(storeId), new Date().toISOString());
}

export const forgetUnfinishedPublication = (storeId: string) => removeStored(getUnfinishedKey(storeId));
