import { create } from "zustand";
import { quorviLogger } from "../core/diagnostics/quorviLogger";

/** Why this device may not keep what is entered. */
export type StorageProblem =
  /** The browser offers no database: everything is gone when the page closes. */
  | "memory-only"
  /** Another open page still works with an older version of the database. */
  | "blocked"
  /** There is a database, and it can't be opened. */
  | "unavailable"
  /** Phones end the database of a sleeping page, and Safari gives it back only to a new one. */
  | "lost"
  /** The browser's settings let this site keep nothing. */
  | "refused"
  /** There was no room for the last change. */
  | "full"
  /** A record can't be read any more. */
  | "damaged-record";

/** For the shell, which tells the person. */
export const useStorageHealth = create<{ problem: StorageProblem | null }>(() => ({ problem: null }));

export function reportStorageProblem(problem: StorageProblem, details: unknown = {}): void {
  if (useStorageHealth.getState().problem === problem) return;
  useStorageHealth.setState({ problem });
  quorviLogger.warn("El dispositivo no guarda todo", { problem, details });
}

export function settleStorageProblems(...settled: StorageProblem[]): void {
  const { problem } = useStorageHealth.getState();
  if (problem && settled.includes(problem)) useStorageHealth.setState({ problem: null });
}
