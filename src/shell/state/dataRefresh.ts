import { create } from "zustand";

export interface RefreshFailure {
  module: string;
  message: string;
}

interface RefreshState {
  running: boolean;
  /** The time of the last refresh; empty before the first. */
  lastAt: string;
  lastResult: "" | "success" | "partial" | "failed";
  failures: RefreshFailure[];
}

/** All of the open store's data, read anew because a person asked for it. */
export interface ManualRefreshState extends RefreshState {
  /** What is being read, shown to the person who waits. */
  step: string;
}

/** A device that held nothing of the open store gets it back from the cloud. Each page says what it still waits for. */
export interface CloudRecoveryState extends RefreshState {
  reason: string;
  modules: readonly string[];
}

const idle: RefreshState = { running: false, lastAt: "", lastResult: "", failures: [] };

export const useManualRefresh = create<ManualRefreshState>(() => ({ ...idle, step: "" }));

export const useCloudRecovery = create<CloudRecoveryState>(() => ({ ...idle, reason: "", modules: [] }));

/** Clears the results, which mean nothing to the next account. */
export function forgetDataRefreshes(): void {
  useManualRefresh.setState(useManualRefresh.getInitialState());
  useCloudRecovery.setState(useCloudRecovery.getInitialState());
}
