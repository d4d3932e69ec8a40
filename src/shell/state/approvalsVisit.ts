import { useMemo } from "react";
import { create } from "zustand";
import { type DayRange, listPendingRequests, type PendingRequests } from "../../admin/approvals/approvalLists";
import { useCollections } from "./collections";
import { getStoreRecords } from "./storeRecords";

/** What somebody has done about requests since they opened the administration. */
interface ApprovalsVisit {
  /** Requests that were decided. They leave the list at once, before the cloud has answered. */
  decidedIds: readonly string[];
  /** The new PINs that are being typed, by request. */
  credentials: Readonly<Record<string, string>>;
  /** The days that the history shows. */
  days: DayRange;
}

const newVisit: ApprovalsVisit = { decidedIds: [], credentials: {}, days: { from: "", to: "" } };

export const useApprovalsVisit = create<ApprovalsVisit>(() => newVisit);

export const forgetApprovalsVisit = () => useApprovalsVisit.setState(newVisit);

export function usePendingRequests(storeId: string): PendingRequests {
  const discountRequests = useCollections((collections) => getStoreRecords(collections.discount_requests, storeId));
  const authorizationLogs = useCollections((collections) => getStoreRecords(collections.authorization_logs, storeId));
  const decidedIds = useApprovalsVisit((visit) => visit.decidedIds);
  return useMemo(
    () => listPendingRequests({ discountRequests, authorizationLogs }, decidedIds),
    [discountRequests, authorizationLogs, decidedIds],
  );
}
