import { isCurrentCatalogSignature, isSignedAsPaused } from "../snapshot/snapshotSignature";

/** What a device knows when it asks whether buyers see the store as it is. */
export interface CatalogKnowledge {
  /** Of what a publication would show now. Empty while that isn't known. */
  current: string;
  /** Of the last publication that this device has heard of. */
  heard: string;
  /** On the store's record. An earlier version may have written it, in a form of its own. */
  stored: string;
  /** The store is still as that earlier version published it. */
  isAsStored: boolean;
  /** How often this device has changed the inventory since it started, and how many of these changes were looked at. */
  changes: number;
  handledChanges: number;
  /** This device began a publication and doesn't know what came of it. */
  isUnfinished: boolean;
  /** A state of the store that somebody saved without showing it to buyers yet. */
  suppressed: string;
  /** The last step that was published by itself, or failed to be. */
  attempted: string;
}

interface CatalogFreshness {
  isCurrent: boolean;
  /** Buyers miss something. Also when a publication broke off, whatever came of it. */
  isOutdated: boolean;
  /** From what buyers see to what they would see: another publication in between makes it another step. */
  step: string;
  /** Nobody has to ask for that step. */
  isPublishedByItself: boolean;
  /** Buyers find a paused catalog open, or an open one closed. */
  isPauseMissed: boolean;
}

/**
 * A catalog that an earlier version published counts as current until something in it changes. Where nobody knows what was
 * published, only a change that is made here shows that buyers miss something.
 *
 * What was changed here reaches buyers by itself, and what broke off here is finished. Changes from the store's other devices
 * are published by those, and what failed once isn't tried again until something else changes. A pause alone is looked after by
 * all: a till that published a price while another one paused the catalog has opened it again.
 */
export function judgeCatalogFreshness(known: CatalogKnowledge): CatalogFreshness {
  const { current, isUnfinished } = known;
  const published = known.isAsStored ? current : known.heard || known.stored;
  const isCurrent = current !== "" && current === published;
  const isComparable = known.isAsStored || isCurrentCatalogSignature(published);
  const hasNewChange = known.changes > known.handledChanges;
  const isBehind = !isCurrent && (isComparable || hasNewChange);
  const isOutdated = current !== "" && (isBehind || isUnfinished);
  const step = `${published} > ${current}`;
  const isPauseMissed = isOutdated && isComparable && isSignedAsPaused(current) !== isSignedAsPaused(published);
  const isWanted = (isUnfinished || (isComparable && hasNewChange)) && current !== known.suppressed;
  const isPublishedByItself = isOutdated && (isWanted || isPauseMissed) && step !== known.attempted;
  return { isCurrent, isOutdated, step, isPublishedByItself, isPauseMissed };
}
