import { create } from "zustand";
import type { LocalPeriodSummary } from "../../local-first/periodSummaries/periodSummary";

/** What the open store adds up to, known before its records are loaded. */
interface LocalSummaries {
  loaded: boolean;
  rebuilding: boolean;
  /** Whether much of what the device holds isn't in these sums yet: on a new phone, all but the first page of sales. */
  isBehind: boolean;
  financeYear: LocalPeriodSummary | null;
  salesMonth: LocalPeriodSummary | null;
  ordersMonth: LocalPeriodSummary | null;
  lastUpdatedAt: string;
}

export const noSummaries: LocalSummaries = {
  loaded: false,
  rebuilding: false,
  isBehind: false,
  financeYear: null,
  salesMonth: null,
  ordersMonth: null,
  lastUpdatedAt: "",
};

export const useLocalSummaries = create<LocalSummaries>(() => noSummaries);
