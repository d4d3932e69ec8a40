import { create } from "zustand";

/** How far the device and the cloud agree on the open store. */
export interface SyncStatus {
  /** Changes that the cloud doesn't know yet. */
  pendingCount: number;
  /** Those that it refused, or that failed again and again. */
  syncIssueCount: number;
  /** Changes have waited for a while though there is a network. */
  isSlow: boolean;
  /** Sales and orders that were voided on the device. */
  reversals: { active: number; manualReview: number };
  /** While a person has asked for everything anew: what is being read. */
  refreshStep: string | null;
}

export const nothingToSync: SyncStatus = {
  pendingCount: 0,
  syncIssueCount: 0,
  isSlow: false,
  reversals: { active: 0, manualReview: 0 },
  refreshStep: null,
};

export const useSyncStatus = create<SyncStatus>(() => nothingToSync);
