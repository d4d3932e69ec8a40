import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/** Stores what the device remembers about a store's publications, also after a restart. */
const getPublishedKey = (storeId: string) => `quorvi-catalog-published-signature-v1:${storeId.trim()}`;
const getSuppressionKey = (storeId: string) => `quorvi-catalog-publish-suppression-v1:${storeId.trim()}`;
const getUnfinishedKey = (storeId: string) => `quorvi-catalog-unfinished-publication-v1:${storeId.trim()}`;

export const readLocalPublishedSignature = (storeId: string) => readStored(getPublishedKey(storeId))?.trim() ?? "";

/** Remembers a signature. An empty one changes nothing. */
export function writeCachedPublishedSignature(storeId: string, signature: string): void {
  if (signature) writeStored(getPublishedKey(storeId), signature);
}

export const readCatalogPublishSuppression = (storeId: string) => readStored(getSuppressionKey(storeId))?.trim() ?? "";

/** Notes a state that was saved without showing it to buyers yet, so that it isn't published automatically. */
export function writeCatalogPublishSuppression(storeId: string, signature: string): void {
  if (signature) writeStored(getSuppressionKey(storeId), signature);
  else removeStored(getSuppressionKey(storeId));
}

/**
 * Returns true from the first new file on, until the publication is noted on the store's record. If the page is closed
 * or the connection is lost in between, buyers may see a state that was never saved, such as a pause.
 */
export const isPublicationUnfinished = (storeId: string) => readStored(getUnfinishedKey(storeId)) !== null;

export function noteUnfinishedPublication(storeId: string): void {
  writeStored(getUnfinishedKey(storeId), new Date().toISOString());
}

export const forgetUnfinishedPublication = (storeId: string) => removeStored(getUnfinishedKey(storeId));
