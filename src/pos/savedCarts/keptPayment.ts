import { type Fields, toFields } from "../../core/rules/cloudValues";
import { MIXED_PAYMENT_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { firstText, toText } from "../../core/rules/text";
import { toSplitPaymentDraftRows } from "../../sales/records/mixedPayment";
import { type CartFields, emptyCreditDetails } from "../sale/posSaleState";
import { readTypedAmount } from "../storage/draftRecords";

/** How the customer agreed to pay for a cart that was put aside, with what they pay in advance. */
export function readKeptPayment(kept: Fields): Partial<CartFields> & { isCreditApplied: boolean } {
  const paymentMethod = toText(kept.paymentMethod) || "Efectivo";
  const downPaymentMethod = toText(kept.downPaymentMethod);
  const isTransferred = [paymentMethod, downPaymentMethod].some((method) => TRANSFERRED.includes(method));
  const { financeWalletId, paymentWalletId, financeWalletSnapshot } = kept;
  return {
    paymentMethod,
    paymentBreakdown: toSplitPaymentDraftRows(kept.paymentBreakdown),
    // Money goes to the account that was agreed on, not to the one that this device used last.
    ...(isTransferred && {
      financeWalletId: firstText(financeWalletId, paymentWalletId, toFields(financeWalletSnapshot).id),
    }),
    cashReceived: readTypedAmount(kept.cashReceived),
    fiadoDetails: readCreditDetails(kept),
    isCreditApplied: paymentMethod === STORE_CREDIT_METHOD,
    downPaymentOrderDraft: readTypedAmount(kept.downPaymentOrderDraft || kept.madeToOrderDownPaymentAmount || ""),
    downPaymentMethod,
  };
}

const TRANSFERRED = ["Transferencia", MIXED_PAYMENT_METHOD];

export const readCreditDetails = ({ fiadoDetails }: Fields) => ({ ...emptyCreditDetails, ...toFields(fiadoDetails) });
