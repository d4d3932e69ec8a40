import { generateShortId } from "../../../core/rules/codes";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import { type DebtContact, pickDebtContactFields } from "../records/debtForms";
import type { FinanceDebtRecord } from "../records/debtRecord";

/**
 * What this device knows about a record whose changes the cloud hasn't confirmed. It lets two devices that changed the
 * same debt agree on its movements without trusting their clocks: a movement that only one of them has is either new or
 * was deleted by the other.
 */
export interface WaitingChange {
  /** What the cloud had when it last confirmed the record. */
  confirmed: ConfirmedDebt | null;
  /** Movements deleted here since, including some that the cloud may have received without answering. */
  removedMovementIds: readonly string[];
  /** True when the whole record was deleted. */
  isDeleted: boolean;
  /** Made once for each deletion. Those that wait since an older version have none. */
  deletionId?: string;
  /** True when a backup had brought the record back before it was changed: the cloud may know all of it, and have deleted it. */
  isRestored?: boolean;
}

interface ConfirmedDebt {
  movementIds: readonly string[];
  revisionId: string;
  /** Missing in notes of earlier versions. */
  contact?: DebtContact;
}

export type WaitingChanges = Readonly<Record<string, WaitingChange>>;

const getKey = (storeId: string) => `quorvi-finance-debts-waiting:${storeId.trim() || "default"}`;

export const readWaitingChanges = (storeId: string): WaitingChanges =>
  (readStoredJson(getKey(storeId)) as WaitingChanges | undefined) ?? {};

export const hasWaitingChanges = (storeId: string): boolean => Object.keys(readWaitingChanges(storeId)).length > 0;

export const saveWaitingChanges = (storeId: string, changes: WaitingChanges): boolean =>
  writeStored(getKey(storeId), JSON.stringify(changes));

export const NOTHING_KNOWN: WaitingChange = { confirmed: null, removedMovementIds: [], isDeleted: false };

export const listMovementIds = ({ payments, balanceAdjustments }: FinanceDebtRecord): string[] =>
  [...payments, ...balanceAdjustments].map(({ id }) => id);

export const noteConfirmed = (record: FinanceDebtRecord): WaitingChange["confirmed"] => ({
  movementIds: listMovementIds(record),
  revisionId: record.revisionId,
  contact: pickDebtContactFields(record),
});

/** Adds the step from one version to the next. Without an `after`, the record was deleted. */
export function noteChange(
  known: WaitingChange | undefined,
  before: FinanceDebtRecord | undefined,
  after: FinanceDebtRecord | undefined,
): WaitingChange {
  const isConfirmed = before?.cloudUpdatedAt && !before.cloudSyncPending;
  const { confirmed, removedMovementIds, isRestored } = known ?? {
    ...NOTHING_KNOWN,
    confirmed: isConfirmed ? noteConfirmed(before) : null,
    // What was made here, and never sent, has its note from the beginning.
    isRestored: before?.cloudUpdatedAt === "",
  };
  const kept = new Set(after && listMovementIds(after));
  const all = new Set([...removedMovementIds, ...(before ? listMovementIds(before) : [])]);
  const change = { confirmed, removedMovementIds: [...all].filter((id) => !kept.has(id)), isRestored };
  return after ? { ...change, isDeleted: false } : { ...change, isDeleted: true, deletionId: generateShortId() };
}

export const listDeletedIds = (waiting: WaitingChanges): string[] =>
  Object.keys(waiting).filter((id) => waiting[id]?.isDeleted);
