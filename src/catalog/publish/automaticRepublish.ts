import type { CatalogFreshness, CatalogKnowledge } from "./freshness";

export interface RepublicationRecord {
  /** A state of the store that somebody saved without showing it to buyers yet. */
  suppressed: string;
  /** The last step that was tried, as `describeRepublication` names it. */
  attempted: string;
}

/** From what buyers see to what they would see: another publication in between makes it another step. */
export function describeRepublication({ published }: CatalogFreshness, { current }: CatalogKnowledge): string {
  return `${published} > ${current}`;
}

/**
 * Whether a change that was made here reaches buyers without anybody asking for it. Changes from the store's other devices
 * are published by those, and what failed once isn't tried again until something else changes. What broke off is finished.
 */
export function mayRepublishByItself(
  freshness: CatalogFreshness,
  known: CatalogKnowledge,
  { suppressed, attempted }: RepublicationRecord,
): boolean {
  return (
    freshness.isOutdated &&
    (known.isUnfinished || (freshness.isComparable && freshness.hasNewChange)) &&
    known.current !== suppressed &&
    describeRepublication(freshness, known) !== attempted
  );
}
