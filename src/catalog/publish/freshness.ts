import { isCurrentCatalogSignature } from "../snapshot/snapshotSignature";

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
}

export interface CatalogFreshness {
  published: string;
  /** Only then the two signatures tell by themselves whether there is something new. */
  isComparable: boolean;
  hasNewChange: boolean;
  isOutdated: boolean;
}

/**
 * A catalog that an earlier version published counts as current until something in it changes. Where nobody knows what was
 * published, only a change that is made here shows that buyers miss something.
 */
export function judgeCatalogFreshness(known: CatalogKnowledge): CatalogFreshness {
  const { current, isUnfinished } = known;
  const published = known.isAsStored ? current : known.heard || known.stored;
  const isComparable = known.isAsStored || isCurrentCatalogSignature(published);
  const hasNewChange = known.changes > known.handledChanges;
  const isBehind = current !== published && (isComparable || hasNewChange);
  const isOutdated = current !== "" && (isBehind || isUnfinished);
  return { published, isComparable, hasNewChange, isOutdated };
}
