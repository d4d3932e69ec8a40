import { hasSameContent, isSameValue } from "../core/rules/fingerprint";
import { toText } from "../core/rules/text";
import type { LocalFirstRecordState } from "./outboxTypes";

/** What the device notes on its copy of a record. */
export interface CachedRecordStamps {
  cachedAtLocal?: string;
  updatedAtLocal?: string;
  lastSyncedAtLocal?: string;
  /** The whole copy of the store counts as old, whatever its age. */
  localForceStale?: boolean;
  localForceStaleReason?: string;
  localForceStaleAt?: string;
  recoveredFromLocalHistoryAt?: string;
  /** The merge of a backup that brought the record back, and when. */
  restoredFromBackupId?: string;
  restoredAtLocal?: string;
}

/** A record as it is written now: fresh again, also when it was marked as old. */
export function stampRecord<Row extends object>(record: Row): Row & CachedRecordStamps {
  const now = new Date().toISOString();
  const { cachedAtLocal } = record as CachedRecordStamps;
  return { ...record, cachedAtLocal: cachedAtLocal || now, updatedAtLocal: now, localForceStale: false };
}

export function markRecordStale<Row extends object>(record: Row, reason: string): Row & CachedRecordStamps {
  const localForceStaleAt = new Date().toISOString();
  return { ...record, localForceStale: true, localForceStaleReason: reason, localForceStaleAt };
}

const STAMPS: readonly string[] = [
  "cachedAtLocal",
  "updatedAtLocal",
  "lastSyncedAtLocal",
  "localForceStale",
  "localForceStaleReason",
  "localForceStaleAt",
  "recoveredFromLocalHistoryAt",
  "restoredFromBackupId",
  "restoredAtLocal",
] satisfies (keyof CachedRecordStamps)[];

/** The record without what only concerns this device. */
export function dropRecordStamps<Row extends object>(record: Row): Row {
  return Object.fromEntries(Object.entries(record).filter(([field]) => !STAMPS.includes(field))) as Row;
}

const listFields = (record: object) => Object.keys(record).filter((field) => !STAMPS.includes(field));

/** Whether writing the fresh copy would change nothing, not even that the stored one counts as old. */
export function isSameRecord(stored: CachedRecordStamps, fresh: object): boolean {
  const fields = listFields(fresh);
  return (
    stored.localForceStale !== true &&
    listFields(stored).length === fields.length &&
    fields.every((field) => isSameValue(Reflect.get(stored, field), Reflect.get(fresh, field)))
  );
}

/** What was undone before it was sent isn't among them: the cloud's copy never knew it. */
const DIRTY_STATUSES = ["pending", "syncing", "failed", "conflict", "local_only"];

interface LocalChangeMarks {
  localOnly?: unknown;
  pendingSync?: unknown;
  syncStatus?: unknown;
  localFirst?: LocalFirstRecordState | null;
}

/** Whether the record holds a change that the cloud hasn't confirmed: no copy from there may replace it. */
export function isLocallyDirtyRecord(record: object): boolean {
  const { localOnly, pendingSync, syncStatus, localFirst }: LocalChangeMarks = record;
  return (
    localOnly === true ||
    pendingSync === true ||
    syncStatus === "pending" ||
    syncStatus === "syncing" ||
    localFirst?.pendingSync === true ||
    DIRTY_STATUSES.includes(String(localFirst?.status).toLowerCase())
  );
}

/**
 * The cloud's record without the marks of an unsent change, which another device may have written into it. This device
 * would take them for a change of its own, and never again accept the cloud's copy. The ids of its changes stay.
 */
export function dropPendingMarks<Row extends object>(record: Row): Row {
  if (!isLocallyDirtyRecord(record) && !isMissingInCloud(record)) return record;
  const { localOnly, pendingSync, syncStatus, localFirst, ...fields }: LocalChangeMarks = record;
  if (!localFirst) return fields as Row;
  const { pendingSync: _, status, restored, ...changes } = localFirst;
  return { ...fields, localFirst: changes } as Row;
}

/**
 * Whether the device's marks of an unsent change were only copied from the cloud's record, as earlier versions did.
 * Nothing waits to be sent then.
 */
export function hasMarksOfCloud(stored: object, sent: object): boolean {
  const listMarks = ({ localOnly, pendingSync, syncStatus, localFirst }: LocalChangeMarks) =>
    [localOnly, pendingSync, syncStatus, localFirst].map((mark) => mark ?? null);
  return isLocallyDirtyRecord(sent) && hasSameContent(listMarks(stored), listMarks(sent));
}

/**
 * Marks a record that came back from a backup or from the device's history. Until somebody changes it, it isn't sent,
 * and the cloud's copy replaces it if there is one.
 */
export function markRestored<Row extends object>(record: Row) {
  const { localFirst } = record as LocalChangeMarks;
  const marks = { pendingSync: false, status: "local_only", restored: true } as const;
  return { ...record, localFirst: { ...localFirst, ...marks } satisfies LocalFirstRecordState };
}

export function isRestoredCopy(record: object): boolean {
  const { localFirst }: LocalChangeMarks = record;
  return localFirst?.restored === true && localFirst.status === "local_only";
}

/**
 * Whether the copy of a sale or an order that waits for the cloud is older than the record in its list: what is paid on store
 * credit changes that one alone. A copy from a backup is always older.
 */
export const isOutdatedCopy = (waiting: { updatedAt?: unknown }, listed: { updatedAt?: unknown }): boolean =>
  isRestoredCopy(waiting) || toText(listed.updatedAt) > toText(waiting.updatedAt);

/**
 * Whether the record came back and the cloud may lack it, so that a change of it needs the record there first. Older versions
 * sent the change alone, and it was refused.
 */
export function isMissingInCloud(record: object): boolean {
  const { localFirst }: LocalChangeMarks = record;
  return localFirst?.restored === true && ["local_only", "conflict"].includes(localFirst.status ?? "");
}

/**
 * Whether the record can't be changed yet, because the cloud hasn't confirmed its last change. One that came back from a
 * backup can: it is sent ahead of the change.
 */
export const hasUnsentChange = (record: object): boolean => isLocallyDirtyRecord(record) && !isMissingInCloud(record);

/** The record on its way to the cloud, like any other that was made here. */
export function markReturning<Row extends object>(record: Row, operation: string, clientMutationId: string) {
  const { localFirst, ...waiting } = markWaiting(dropRecordStamps(record), operation, clientMutationId);
  const { restored, ...marks } = localFirst;
  return { ...waiting, localFirst: marks } as Row & { localFirst: LocalFirstRecordState };
}

/** Whether the record's last change still waits for its turn to reach the cloud. */
export function isLocalFirstPending({ localFirst }: LocalChangeMarks): boolean {
  return localFirst?.pendingSync === true && localFirst.status !== "synced";
}

/** Earlier versions named sales and orders apart, and many records say nothing. */
const CREATIONS = ["", "create", "sale-create", "order-create"];

/** Whether the record's last change on this device is the one that made it. */
export function isNewRecord({ localFirst }: LocalChangeMarks): boolean {
  return CREATIONS.includes(localFirst?.operation ?? "");
}

/** The record with a change that the cloud doesn't know yet. */
export function markWaiting<Row extends object>(record: Row, operation: string, clientMutationId: string) {
  const localFirst: LocalFirstRecordState = {
    ...(record as LocalChangeMarks).localFirst,
    pendingSync: true,
    status: "pending",
    operation,
    clientMutationId,
    updatedAtLocal: new Date().toISOString(),
    conflictReason: "",
  };
  return { ...record, localFirst };
}
