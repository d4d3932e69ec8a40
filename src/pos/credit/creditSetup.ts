import { isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { readCreditTerms } from "../commit/creditTerms";
import type { CreditTerms } from "../commit/layawayRecord";
import type { CreditDetails, PosSaleState, PosStores } from "../sale/posSaleState";
import type { PosTotals } from "../sale/posTotals";
import { getPosTotals } from "../sale/posTotals";

/** The customer who owes the money, on credit or until the delivery. It has to be somebody the shop knows. */
export function getDebtor({ selectedCustomer }: Pick<PosSaleState, "selectedCustomer">): CustomerRecord | null {
  return selectedCustomer?.id && !isGeneralCustomer(selectedCustomer) ? selectedCustomer : null;
}

/** Divides what is left to pay evenly, once the number of instalments is known. */
export function shareCreditEvenly(sale: PosSaleState, totals: PosTotals): CreditDetails {
  const { fiadoDetails } = sale;
  if (!fiadoDetails.installments) return fiadoDetails;
  const installments = Number(fiadoDetails.installments) >= 1 ? fiadoDetails.installments : "1";
  const details = { ...fiadoDetails, installments, installmentValue: "" };
  const { installmentValue } = readCreditTerms({ sale: { ...sale, fiadoDetails: details }, totals });
  return { ...details, installmentValue: String(installmentValue) };
}

/** A value for each instalment that was typed by hand stands until the other amounts change. */
export function changeCreditDetails({ sale, shell }: PosStores, change: Partial<CreditDetails>): void {
  const state = sale.getState();
  const changed = { ...state, fiadoDetails: { ...state.fiadoDetails, ...change } };
  const isNewShare = "downPayment" in change || "installments" in change;
  const fiadoDetails = isNewShare
    ? shareCreditEvenly(changed, getPosTotals(state, shell.getState()))
    : changed.fiadoDetails;
  sale.setState({ fiadoDetails });
}

/** The terms count from here on, and the sale can be made. */
export function applyCredit({ sale, shell }: PosStores): void {
  const state = sale.getState();
  const totals = getPosTotals(state, shell.getState());
  const terms = readCreditTerms({ sale: state, totals });
  const problem = findTermsProblem(state, terms, totals.cartTotal);
  if (problem) {
    shell.getState().actions.showNotification(problem, "error");
    return;
  }
  const installments = String(Math.max(1, terms.installments));
  const installmentValue = String(terms.installmentValue);
  sale.setState({
    fiadoDetails: { ...state.fiadoDetails, installments, installmentValue },
    isCreditApplied: true,
    dialog: null,
  });
}

function findTermsProblem(sale: PosSaleState, { downPayment, installmentValue }: CreditTerms, total: number): string {
  if (!getDebtor(sale)) return "El fiado requiere un cliente registrado.";
  if (downPayment < 0 || downPayment > total) return "El abono inicial no puede superar el total.";
  return downPayment < total && installmentValue <= 0 ? "Completa cantidad y valor de abonos." : "";
}
