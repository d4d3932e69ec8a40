import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import type { PublicationInput } from "./publication";
import { buildCatalogPublishPayload } from "./publishPayload";
import { getIndexDoc } from "./storedIndexDocuments";

/**
 * Two tills may publish a store at once, and one may sleep for a night with half of its photos marked. Whoever finds a
 * publication that wasn't there when it read the store's records has older prices than buyers see, and begins anew:
 *
 *   what is published ──> the records ──> the photos ──> still the same? ──> the files ──> still the same? ──> open
 */
export interface HeardPublications {
  /** Each publication leaves its version under both: the second stays when a store is renamed. */
  names: readonly string[];
  versions: readonly string[];
}

const getVersion = (indexDoc: Fields | undefined) => toText(indexDoc?.snapshotVersion);

/** Asked before the records are read. Rejects when the cloud can't be asked. */
export async function readHeardPublications(
  input: Pick<PublicationInput, "uid" | "store">,
): Promise<HeardPublications> {
  const { id, legacyId } = buildCatalogPublishPayload(input);
  const names = [id, legacyId];
  const indexDocs = await Promise.all(names.map(getIndexDoc));
  return { names, versions: indexDocs.map(getVersion) };
}

/** Known again by its words: of a failure within its files, a publication tells no more. */
const OVERTAKEN = "Otro dispositivo está publicando al mismo tiempo. Intenta nuevamente en un momento.";

/** `own` is the version that is being published: an attempt whose answer was lost may have left it there. */
export async function refuseOvertaken(
  { names, versions }: HeardPublications,
  read: typeof getIndexDoc,
  own?: string,
): Promise<void> {
  const present = (await Promise.all(names.map(read))).map(getVersion);
  const isUnheard = (version: string) => version !== "" && version !== own && !versions.includes(version);
  if (present.some(isUnheard)) throw new Error(OVERTAKEN);
}

/** Marked photos are found again, so that the next attempt is quicker than what came in between. */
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

/** Buyers' devices know the newer catalog by its version, and not every till's clock is right. */
export function placeAfterHeard(
  snapshot: PublicCatalogSnapshot,
  { versions }: HeardPublications,
): PublicCatalogSnapshot {
  const latest = Math.max(...versions.map((version) => Date.parse(version) || 0));
  if (Date.parse(snapshot.snapshotVersion) > latest) return snapshot;
  return { ...snapshot, snapshotVersion: new Date(latest + 1).toISOString() };
}
