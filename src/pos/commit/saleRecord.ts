import { toCloudTime } from "../../core/backend/cloudTime";
import { cutText, firstText } from "../../core/rules/text";
import { getQuoteCarrierName } from "../../sales/parcel/carrierNames";
import type { SaleRecord } from "../../sales/records/saleRecords";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { findOpenTurn, NO_TURN } from "../register/cashTurns";
import type { SaleInCommit } from "../sale/saleInCommit";
import { buildPaymentFields, buildTransactionFields, type SaleAttempt } from "./transactionFields";

/** A completed sale. */
export function buildSaleRecord(commit: SaleInCommit, attempt: SaleAttempt): SaleRecord {
  const note = cutText(commit.sale.orderNote, LONGEST_ORDER_NOTE);
  const fields = buildTransactionFields(commit, attempt);
  const soldAt = toCloudTime(attempt.startedAt);
  return {
    id: attempt.clientMutationId,
    ...fields,
    ...(soldAt !== attempt.startedAt && { soldAt }),
    shipping: nameCarrier(fields.shipping, commit.sale.shippingQuoteSnapshot),
    ...buildPaymentFields(commit),
    // The note is written even if it is empty: a change of the sale can delete it.
    note,
    orderNote: note,
    shiftId: findOpenTurn(commit.shell)?.id ?? NO_TURN,
    pendingDiscountRequestId: "",
    electronicInvoice: { requested: false, provider: "", status: "offline_not_requested", feeCOP: 0 },
  };
}

/**
 * Says in a sale who brings its parcel: the quote itself is only in its order. Without a name, the price of the shipping would
 * be owed to the store's own courier until the parcel has its guide.
 */
export function nameCarrier(
  shipping: SaleRecord["shipping"],
  quote: object | null | undefined,
): SaleRecord["shipping"] {
  if (!shipping.enabled || !quote) return shipping;
  return { ...shipping, carrierName: firstText(getQuoteCarrierName(quote), "99Envios") };
}
