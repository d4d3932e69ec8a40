import { toValidDate } from "../../../core/rules/text";
import type { DebtBalanceAdjustment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";

interface MovementTexts {
  movementDate: string;
  movementLabel: string;
  concept: string;
}

export type StatementMovement = MovementTexts &
  (({ movementType: "payment" } & DebtPayment) | ({ movementType: "balance_adjustment" } & DebtBalanceAdjustment));

export interface DebtMovements {
  debt: Pick<FinanceDebtRecord, "direction">;
  payments: readonly DebtPayment[];
  balanceAdjustments: readonly DebtBalanceAdjustment[];
}

/** Payments and increases, oldest first. */
export function buildStatementMovements({ debt, payments, balanceAdjustments }: DebtMovements): StatementMovement[] {
  const isCharge = debt.direction === "charge";
  const movements: StatementMovement[] = [
    ...payments.map((payment) => ({
      ...payment,
      movementType: "payment" as const,
      movementDate: payment.appliedAt || payment.date,
      movementLabel: isCharge ? "Pago recibido" : "Pago aplicado",
      concept: payment.note || (isCharge ? "Cobro recibido" : "Pago aplicado"),
    })),
    ...balanceAdjustments.map((adjustment) => ({
      ...adjustment,
      movementType: "balance_adjustment" as const,
      movementDate: adjustment.appliedAt || adjustment.date,
      movementLabel: "Aumento",
      concept: adjustment.note || getIncreaseName(debt),
    })),
  ];
  const getTime = ({ movementDate }: StatementMovement) => toValidDate(movementDate).getTime();
  return movements.sort((one, other) => getTime(one) - getTime(other) || one.id.localeCompare(other.id));
}

export const getIncreaseName = ({ direction }: Pick<FinanceDebtRecord, "direction">): string =>
  direction === "charge" ? "Aumento de cobro" : "Aumento de deuda";
