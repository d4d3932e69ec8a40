import { useMemo, useState } from "react";
import type { SplitPaymentMethod } from "../../../core/rules/methodNames";
import { SECOND_TAP_MS } from "../../../core/runtime/justPaid";
import type { CreditEntry } from "../creditList";
import {
  type ChosenManner,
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
  /** The turn whose drawer has the cash, if somebody has chosen it. */
  shiftId?: string;
  /** Its last payment was just taken, so that a tap now would be the second of two. */
  isJustPaid: boolean;
}

const EMPTY_FORM: PaymentForm = { amount: "", isOtherAmount: false, paymentMethod: "Efectivo", isJustPaid: false };

/** The drawers in which cash may lie that somebody else took. */
export interface CashDrawers {
  title: string;
  options: readonly { value: string; label: string }[];
  /** The turn of whoever notes the payment; empty without one. */
  own: string;
}

export interface Payments {
  actions: PaymentActions;
  getForm: (layaway: CreditRecord) => PaymentForm;
  changeForm: (layaway: CreditRecord, change: Partial<PaymentForm>) => void;
  getManner: (layaway: CreditRecord) => ChosenManner;
  /** The turn whose drawer gets the cash, as long as nobody chooses another; empty for none. */
  getDrawer: (layaway: CreditRecord) => string | undefined;
  isBusy: (layaway: CreditRecord) => boolean;
  /** The name of the account that a transfer goes to. */
  transferAccountName: string;
  /** Missing where only whoever notes a payment can have taken it. */
  cashDrawers?: CashDrawers;
  /** Returns the credit as it will be while a payment is on its way. */
  foresee: (entry: CreditEntry) => CreditEntry;
}

/** The payments of the page. What was typed stays until it is paid or the page is left. */
export function usePayments(
  getPaymentShell: () => CreditPaymentShell,
  { transferAccountName, cashDrawers }: Pick<Payments, "transferAccountName" | "cashDrawers">,
): Payments {
  const [forms, setForms] = useState<Partial<Record<string, PaymentForm>>>({});
  const [expected, setExpected] = useState<CreditRecord | null>(null);
  const [lastDrawer, setLastDrawer] = useState("");
  const [{ actions, changeForm }] = useState(() => {
    const change: Payments["changeForm"] = ({ id }, changes) => {
      if (changes.shiftId !== undefined) setLastDrawer(changes.shiftId);
      setForms((before) => ({ ...before, [id]: { ...(before[id] ?? EMPTY_FORM), ...changes } }));
    };
    const onTaken = (layaway: CreditRecord) => {
      change(layaway, { amount: "", paymentMethod: "Efectivo", shiftId: undefined, isJustPaid: true });
      setTimeout(() => change(layaway, { isJustPaid: false }), SECOND_TAP_MS);
    };
    const actions = createPaymentActions(getPaymentShell, { showExpected: setExpected, onTaken });
    return { actions, changeForm: change };
  });
  return useMemo(() => {
    const isBusy = ({ id }: CreditRecord) => expected?.id === id;
    const getForm = ({ id }: CreditRecord) => forms[id] ?? EMPTY_FORM;
    // An owner without a drawer notes what all customers of a Saturday bring to the same one. Its turn may have ended.
    const goesOn = cashDrawers?.options.some(({ value }) => value === lastDrawer);
    const proposed = cashDrawers && (cashDrawers.own || (goesOn ? lastDrawer : ""));
    const getDrawer = (layaway: CreditRecord) => getForm(layaway).shiftId ?? proposed;
    return {
      actions,
      changeForm,
      isBusy,
      transferAccountName,
      cashDrawers,
      getForm,
      getDrawer,
      getManner(layaway) {
        const { paymentMethod } = getForm(layaway);
        return { paymentMethod, ...(paymentMethod === "Efectivo" && { shiftId: getDrawer(layaway) }) };
      },
      foresee: (entry) => (expected && isBusy(entry.layaway) ? { ...entry, layaway: expected } : entry),
    };
  }, [actions, changeForm, forms, expected, lastDrawer, transferAccountName, cashDrawers]);
}
