import { useMemo, useState } from "react";
import type { SplitPaymentMethod } from "../../../core/rules/methodNames";
import { SECOND_TAP_MS } from "../../../core/runtime/justPaid";
import type { CreditEntry } from "../creditList";
import {
  type CreditPaymentShell,
  type CreditRecord,
  createPaymentActions,
  type PaymentActions,
} from "../paymentActions";

/** How one credit is about to be paid: the typed amount, whether the field for it is open, and by which method. */
interface PaymentForm {
  amount: string;
  isOtherAmount: boolean;
  paymentMethod: SplitPaymentMethod;
  /** Its last payment was just taken, so that a tap now would be the second of two. */
  isJustPaid: boolean;
}

const EMPTY_FORM: PaymentForm = { amount: "", isOtherAmount: false, paymentMethod: "Efectivo", isJustPaid: false };

export interface Payments {
  actions: PaymentActions;
  getForm: (layaway: CreditRecord) => PaymentForm;
  changeForm: (layaway: CreditRecord, change: Partial<PaymentForm>) => void;
  isBusy: (layaway: CreditRecord) => boolean;
  /** The name of the account that a transfer goes to. */
  transferAccountName: string;
  /** Returns the credit as it will be while a payment is on its way. */
  foresee: (entry: CreditEntry) => CreditEntry;
}

/** The payments of the page. What was typed stays until it is paid or the page is left. */
export function usePayments(getPaymentShell: () => CreditPaymentShell, transferAccountName: string): Payments {
  const [forms, setForms] = useState<Partial<Record<string, PaymentForm>>>({});
  const [expected, setExpected] = useState<CreditRecord | null>(null);
  const [{ actions, changeForm }] = useState(() => {
    const change: Payments["changeForm"] = ({ id }, changes) =>
      setForms((before) => ({ ...before, [id]: { ...(before[id] ?? EMPTY_FORM), ...changes } }));
    const onTaken = (layaway: CreditRecord) => {
      change(layaway, { amount: "", paymentMethod: "Efectivo", isJustPaid: true });
      setTimeout(() => change(layaway, { isJustPaid: false }), SECOND_TAP_MS);
    };
    const actions = createPaymentActions(getPaymentShell, { showExpected: setExpected, onTaken });
    return { actions, changeForm: change };
  });
  return useMemo(() => {
    const isBusy = ({ id }: CreditRecord) => expected?.id === id;
    return {
      actions,
      changeForm,
      isBusy,
      transferAccountName,
      getForm: ({ id }) => forms[id] ?? EMPTY_FORM,
      foresee: (entry) => (expected && isBusy(entry.layaway) ? { ...entry, layaway: expected } : entry),
    };
  }, [actions, changeForm, forms, expected, transferAccountName]);
}
