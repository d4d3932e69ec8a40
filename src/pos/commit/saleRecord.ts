import { cutText } from "../../core/rules/text";
import type { SaleRecord } from "../../sales/records/saleRecords";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { findOpenTurn } from "../register/cashTurns";
import type { SaleInCommit } from "../sale/saleInCommit";
import { buildPaymentFields, buildTransactionFields, type SaleAttempt } from "./transactionFields";

/** A completed sale. */
export function buildSaleRecord(commit: SaleInCommit, attempt: SaleAttempt): SaleRecord {
  const note = cutText(commit.sale.orderNote, LONGEST_ORDER_NOTE);
  return {
    id: attempt.clientMutationId,
    ...buildTransactionFields(commit, attempt),
    ...buildPaymentFields(commit),
    // Written without a note too: a change of the sale can delete it.
    note,
    orderNote: note,
    shiftId: findOpenTurn(commit.shell)?.id ?? "general",
    pendingDiscountRequestId: "",
    electronicInvoice: { requested: false, provider: "", status: "offline_not_requested", feeCOP: 0 },
  };
}
