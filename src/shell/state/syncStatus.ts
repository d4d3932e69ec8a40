import { create } from "zustand";

/** How far the device and the cloud agree on the open store. */
export interface SyncStatus {
  /** Changes that the cloud doesn't know yet. */
  pendingCount: number;
  /** The changes that are sent without anybody's help. */
  unsentCount: number;
  /** The changes that the cloud refused, or that failed the last time. */
  syncIssueCount: number;
  /** Sales and voids in the cloud whose stock a person has to put right. */
  stockNoteCount: number;
  /** Changes have waited for a while though there is a network. */
  isSlow: boolean;
  /** The store whose changes are on their way just now, also without a person having asked. */
  sendingStoreId: string;
  /** Sales and orders that were voided on the device. */
  reversals: { active: number; manualReview: number };
}

export const nothingToSync: SyncStatus = {
  pendingCount: 0,
  unsentCount: 0,
  syncIssueCount: 0,
  stockNoteCount: 0,
  isSlow: false,
  sendingStoreId: "",
  reversals: { active: 0, manualReview: 0 },
};

export const useSyncStatus = create<SyncStatus>(() => nothingToSync);

/** Draws nothing anew when all is as before: after each sale the outbox changes several times. */
export function updateSyncStatus(changes: Partial<SyncStatus>): void {
  const status = useSyncStatus.getState();
  if (JSON.stringify({ ...status, ...changes }) !== JSON.stringify(status)) useSyncStatus.setState(changes);
}
