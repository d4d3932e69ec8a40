import { fingerprintPayload } from "./fingerprint";

/** Campaigns and the copies of buyers' orders keep no more of an id. */
const LONGEST_ID = 80;

/** Cuts long ids, which then end in a hash, so that they stay unique. Every device builds the same one. */
export function shortenId(id: string): string {
  if (id.length <= LONGEST_ID) return id;
  const ending = fingerprintPayload({ id }, "").replaceAll(":", "-");
  return `${id.slice(0, LONGEST_ID - ending.length)}${ending}`;
}

/**
 * The id for a record that is copied from another store. It is the same at each attempt, so none brings the record
 * twice.
 */
export const getStoreCopyId = (storeId: string, id: string) => shortenId(getWholeStoreCopyId(storeId, id));

/** The id that older versions gave to such a copy, however long it was. */
export const getWholeStoreCopyId = (storeId: string, id: string) => `${storeId}_${id}`;
