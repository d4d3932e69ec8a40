import type { SaleRecord } from "../../sales/records/saleRecords";
import { findOpenTurn } from "../register/cashTurns";
import type { SaleInCommit } from "../sale/saleInCommit";
import { buildPaymentFields, buildTransactionFields, type SaleAttempt } from "./transactionFields";

/** A completed sale. */
export function buildSaleRecord(commit: SaleInCommit, attempt: SaleAttempt): SaleRecord {
  return {
    id: attempt.clientMutationId,
    ...buildTransactionFields(commit, attempt),
    ...buildPaymentFields(commit),
    shiftId: findOpenTurn(commit.shell)?.id ?? "general",
    pendingDiscountRequestId: "",
    electronicInvoice: { requested: false, provider: "", status: "offline_not_requested", feeCOP: 0 },
  };
}
