import { matchShownAmount, parseMoneyInput, roundMoneyUp } from "../../core/rules/money";
import { isGeneralCustomer } from "../../customers/customerList";
import type { SaleInCommit } from "../sale/saleInCommit";
import type { CreditTerms } from "./layawayRecord";
import type { SaleProblem } from "./saleChecks";

/** The agreed terms of payment. Without a value for each instalment, they share what is left to pay. */
export function readCreditTerms({ sale, totals }: Pick<SaleInCommit, "sale" | "totals">): CreditTerms {
  const { downPayment: typedPayment, installments: typedCount, installmentValue } = sale.fiadoDetails;
  const downPayment = matchShownAmount(parseMoneyInput(typedPayment), totals.cartTotal);
  const installments = typedCount.trim() ? Math.floor(Number(typedCount)) || 0 : 1;
  return {
    downPayment,
    installments,
    installmentValue: installmentValue.trim()
      ? parseMoneyInput(installmentValue)
      : roundMoneyUp(Math.max(0, totals.cartTotal - downPayment) / Math.max(1, installments)),
  };
}

/** Why this can't be sold on credit. */
export function findCreditProblem(commit: SaleInCommit): SaleProblem | undefined {
  const { sale, totals, customer } = commit;
  if (!customer?.id || isGeneralCustomer(customer)) {
    return { message: "El fiado requiere un cliente real registrado. Cliente General no se puede fiar." };
  }
  if (!sale.isCreditApplied) {
    return { message: "Configura y aplica los datos del fiado antes de procesar.", opens: "credit" };
  }
  const { downPayment, installments, installmentValue } = readCreditTerms(commit);
  const isComplete = downPayment >= 0 && downPayment <= totals.cartTotal && installments >= 1 && installmentValue > 0;
  return isComplete ? undefined : { message: "Completa abono, cantidad y valor de abonos sin superar el total." };
}
