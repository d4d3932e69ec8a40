import { isCurrentCatalogSignature, isSignedAsPaused } from "../snapshot/snapshotSignature";

/** What a device needs to know to decide whether buyers see the present state of the store. */
export interface CatalogKnowledge {
  /** The signature of what a publication would show now. Empty while that isn't known. */
  current: string;
  /** The signature of the last publication that this device knows of. */
  heard: string;
  /** The signature on the store's record. An earlier version may have written it in another form. */
  stored: string;
  /** True when the store hasn't changed since that earlier version published it. */
  isAsStored: boolean;
  /**
   * The number of changes that this device has made to the inventory since it started. The next field says how many of
   * them were considered.
   */
  changes: number;
  handledChanges: number;
  /** True when the inventory was changed by a function, or by a device that may not publish. */
  hasOthersChange: boolean;
  /** True when this device began a publication whose result is unknown. */
  isUnfinished: boolean;
  /** The signature of a state that was saved without showing it to buyers yet. */
  suppressed: string;
  /** The last step that was published automatically, or failed. */
  attempted: string;
}

interface CatalogFreshness {
  isCurrent: boolean;
  /** True when buyers don't see everything. Also after a publication was interrupted, whatever its result. */
  isOutdated: boolean;
  /**
   * Identifies the change from what buyers see to what they would see. Another publication in between makes it a
   * different step.
   */
  step: string;
  /** True when the step is published without asking anybody. */
  isPublishedByItself: boolean;
  /** True when each of the store's devices could publish it, and one is enough. */
  isSharedTask: boolean;
  /** True when buyers see a paused catalog as open, or an open one as paused. */
  isPauseMissed: boolean;
}

/**
 * Decides whether a catalog has to be published again. One that an earlier version has published counts as current
 * until something in it changes. If it is unknown what was published, only a change on this device shows that buyers
 * miss something.
 *
 * Changes on this device are published automatically, and interrupted publications are completed. Changes on other
 * devices are published by those. What functions change, and devices that may not publish, is published by any of the
 * others. A step that failed isn't tried again until something else changes. Only a missed pause is corrected by every
 * device, because a till that publishes a price while another one pauses the catalog opens it again.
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
  const isOwnTask = isUnfinished || (isComparable && hasNewChange);
  const isWanted = (isOwnTask || (isComparable && known.hasOthersChange)) && current !== known.suppressed;
  const isPublishedByItself = isOutdated && (isWanted || isPauseMissed) && step !== known.attempted;
  const isSharedTask = !isOwnTask && !isPauseMissed;
  return { isCurrent, isOutdated, step, isPublishedByItself, isSharedTask, isPauseMissed };
}
