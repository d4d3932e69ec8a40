/*
 * Shows one open installment as a row that unfolds into its amounts, with a menu of three ways to
 * pay it. The row keeps no state of its own: what is unfolded lives in the panel's windows, and a
 * toggle writes it back through panel.show. The menu entries hand the same panel, record and
 * installment on to the payment code, which either records the payment or opens the dialog.
 */
import { Banknote, EllipsisVertical, HandCoins, TrendingDown } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { toValidDate } from "../../../core/rules/text";
import { MenuEntries, type MenuEntry } from "../../../ui/menu/MenuEntries";
import { DebtMenu } from "../DebtMenu";
import type { DebtPanel } from "../debtPanel";
import { AmountParts, MovementRow } from "../movements/MovementRow";
import type { DebtInstallment, FinanceDebtRecord } from "../records/debtRecord";
import { getInstallmentRest, getSplitTotal } from "../records/loanSchedule";
import { openDebtPaymentDialog } from "./openDebtPaymentDialog";
import { payDebtInstallment } from "./payDebtInstallment";

interface DebtInstallmentRowProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  installment: DebtInstallment;
}

/** An installment that is still to be paid, with its buttons. */
export function DebtInstallmentRow({ panel, record, installment }: DebtInstallmentRowProps) {
  const { unfolded } = panel.windows;
  const { id, index, dueDate, capital, interest, insurance, balanceAfter, received } = installment;
  // One id is kept for the whole panel, so unfolding this row folds any other installment. An
  // empty id stands for none.
  const isUnfolded = unfolded.installmentId === id;
  // The header shows what is left to pay, while the parts below show the capital, interest and
  // insurance of the installment itself.
  const due = getInstallmentRest(installment);
  const parts: [string, string][] = [
    ["Capital", formatMoney(capital)],
    ["Interes", formatMoney(interest)],
    ["Seguro", formatMoney(insurance)],
    ["Saldo", formatMoney(balanceAfter)],
  ];
  // Without an earlier part payment there is nothing to total, so the line is left out.
  if (received) parts.push(["Abonado", formatMoney(getSplitTotal(received))]);
  return (
    <MovementRow
      title={`Cuota ${index}`}
      details={[[toValidDate(dueDate).toLocaleDateString("es-CO"), `capital ${formatMoney(due.capital)}`]]}
      amount={formatMoney(getSplitTotal(due))}
      isUnfolded={isUnfolded}
      onToggle={() => panel.show({ unfolded: { ...unfolded, installmentId: isUnfolded ? "" : id } })}
      menu={
        <DebtMenu
          id={`finance:debt-installment-${id}`}
          label={`Opciones de la cuota ${index}`}
          button={<EllipsisVertical size={18} aria-hidden />}
          className="grid size-11 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2"
        >
          {(close) => <MenuEntries entries={listWaysToPay(panel, record, installment)} onClose={close} />}
        </DebtMenu>
      }
    >
      <AmountParts parts={parts} />
    </MovementRow>
  );
}

/**
 * The direction of the record changes only the labels. The three actions are the same for debts
 * and charges.
 */
function listWaysToPay(panel: DebtPanel, record: FinanceDebtRecord, installment: DebtInstallment): MenuEntry[] {
  const isCharge = record.direction === "charge";
  return [
    {
      label: isCharge ? "Recibir" : "Pagar",
      icon: Banknote,
      // This is the one entry that may pay without a dialog, namely when the record doesn't affect
      // the finances.
      open: () => payDebtInstallment(panel, record, installment),
    },
    {
      label: isCharge ? "Recibir monto inferior" : "Abonar monto inferior",
      icon: HandCoins,
      open: () => openDebtPaymentDialog(panel, record, installment, "partial"),
    },
    {
      label: isCharge ? "Recibir abono a capital" : "Abonar a capital",
      icon: TrendingDown,
      // The kind decides how the dialog treats the amount: "capital" leaves the field empty and
      // offers the ways to reduce the plan.
      open: () => openDebtPaymentDialog(panel, record, installment, "capital"),
    },
  ];
}
