import { useMemo, useState } from "react";
import type { CreditEntry } from "../creditList";
import {
  type CreditPaymentShell,
  type CreditRecord,
  createPaymentActions,
  type PaymentActions,
} from "../paymentActions";

/** The amount typed for one credit, and whether the field for it is open. */
interface PaymentForm {
  amount: string;
  isOtherAmount: boolean;
}

const EMPTY_FORM: PaymentForm = { amount: "", isOtherAmount: false };

export interface Payments {
  actions: PaymentActions;
  getForm: (layaway: CreditRecord) => PaymentForm;
  changeForm: (layaway: CreditRecord, change: Partial<PaymentForm>) => void;
  isBusy: (layaway: CreditRecord) => boolean;
  /** Returns the credit as it will be while a payment is on its way. */
  foresee: (entry: CreditEntry) => CreditEntry;
}

/** The payments of the page. What was typed stays until it is paid or the page is left. */
export function usePayments(getPaymentShell: () => CreditPaymentShell): Payments {
  const [forms, setForms] = useState<Partial<Record<string, PaymentForm>>>({});
  const [expected, setExpected] = useState<CreditRecord | null>(null);
  const [{ actions, changeForm }] = useState(() => {
    const change: Payments["changeForm"] = ({ id }, changes) =>
      setForms((before) => ({ ...before, [id]: { ...(before[id] ?? EMPTY_FORM), ...changes } }));
    const view = { showExpected: setExpected, onTaken: (layaway: CreditRecord) => change(layaway, { amount: "" }) };
    return { actions: createPaymentActions(getPaymentShell, view), changeForm: change };
  });
  return useMemo(() => {
    const isBusy = ({ id }: CreditRecord) => expected?.id === id;
    return {
      actions,
      changeForm,
      isBusy,
      getForm: ({ id }) => forms[id] ?? EMPTY_FORM,
      foresee: (entry) => (expected && isBusy(entry.layaway) ? { ...entry, layaway: expected } : entry),
    };
  }, [actions, changeForm, forms, expected]);
}
