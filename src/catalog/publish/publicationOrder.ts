import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import type { PublicationInput } from "./publication";
import { buildCatalogPublishPayload } from "./publishPayload";
import { getIndexDoc } from "./storedIndexDocuments";

/**
 * Keeps an older state of the store from replacing a newer one. Two tills may publish a store at once, and one may sleep for a
 * night with half of its photos marked. If there is a publication that wasn't there when the store's records were read, those
 * records are older than what buyers see, and the publication starts again:
 *
 *   what is published ──> the records ──> the photos ──> still the same? ──> the files ──> still the same? ──> open
 */
export interface HeardPublications {
  /**
   * The ids of the documents to check. Each publication writes its version into both, and the second id stays the same
   * when a store is renamed.
   */
  names: readonly string[];
  versions: readonly string[];
}

const getVersion = (indexDoc: Fields | undefined) => toText(indexDoc?.snapshotVersion);

/** Reads what is published. Call it before reading the records. Rejects when the cloud can't be reached. */
export async function readHeardPublications(
  input: Pick<PublicationInput, "uid" | "store">,
): Promise<HeardPublications> {
  const { id, legacyId } = buildCatalogPublishPayload(input);
  const names = [id, legacyId];
  const indexDocs = await Promise.all(names.map(getIndexDoc));
  return { names, versions: indexDocs.map(getVersion) };
}

/** This error is recognized by its message, because a failure while the files are uploaded only returns its text. */
const OVERTAKEN = "Otro dispositivo está publicando al mismo tiempo. Intenta nuevamente en un momento.";

/**
 * Throws if another publication came in between. `own` is the version that is being published: an attempt whose answer
 * was lost may already have written it.
 */
export async function refuseOvertaken(
  { names, versions }: HeardPublications,
  read: typeof getIndexDoc,
  own?: string,
): Promise<void> {
  const present = (await Promise.all(names.map(read))).map(getVersion);
  const isUnheard = (version: string) => version !== "" && version !== own && !versions.includes(version);
  if (present.some(isUnheard)) throw new Error(OVERTAKEN);
}

/** The number of attempts. A further one is faster than the first, because the photos are already marked. */
const MOST_ATTEMPTS = 3;

export async function publishUntilNewest<Result>(publish: () => Promise<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await publish();
    } catch (error) {
      if (toFields(error).message !== OVERTAKEN || attempt === MOST_ATTEMPTS) throw error;
    }
  }
}

/**
 * Makes sure that the version is later than all known ones, even if the till's clock is wrong. Buyers' devices
 * recognize the newer catalog by its version.
 */
export function placeAfterHeard(
  snapshot: PublicCatalogSnapshot,
  { versions }: HeardPublications,
): PublicCatalogSnapshot {
  const latest = Math.max(...versions.map((version) => Date.parse(version) || 0));
  if (Date.parse(snapshot.snapshotVersion) > latest) return snapshot;
  return { ...snapshot, snapshotVersion: new Date(latest + 1).toISOString() };
}
