import type { StoreRow } from "../sale/posShell";
import type { SaleInCommit } from "../sale/saleInCommit";
import type { SaleRecord } from "./saleRecords";
import { buildPaymentFields, buildTransactionFields, type SaleAttempt } from "./transactionFields";

/** A completed sale. */
export function buildSaleRecord(commit: SaleInCommit, attempt: SaleAttempt): SaleRecord {
  return {
    id: attempt.clientMutationId,
    ...buildTransactionFields(commit, attempt),
    ...buildPaymentFields(commit),
    shiftId: findOpenShiftId(commit),
    pendingDiscountRequestId: "",
    electronicInvoice: { requested: false, provider: "", status: "offline_not_requested", feeCOP: 0 },
  };
}

/** The turn of whoever sells, where the store works with turns. */
function findOpenShiftId({ shell }: Pick<SaleInCommit, "shell">): string {
  const { activeStoreId, cashierMode, sellerMode, selectedProfile } = shell.settings;
  const isOpenHere = ({ storeId, profileId, status }: StoreRow) =>
    storeId === activeStoreId && profileId === selectedProfile?.id && status === "open";
  const isWithTurns = cashierMode && !sellerMode;
  return (isWithTurns && shell.data.shifts.find(isOpenHere)?.id) || "general";
}
