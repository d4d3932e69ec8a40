/*
 * Shows one balance increase as a row that unfolds to delete, edit and share buttons. Which row is
 * unfolded is kept in `panel.windows`, not here. Deleting and sharing call their functions
 * directly, while editing puts the debt's id and the adjustment in `increase`, from which
 * `DebtMovementDialogs` opens the dialog.
 */
import { Pencil, Share2, Trash2 } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import type { DebtPanel } from "../debtPanel";
import { shareDebtMovementImage } from "../files/shareReceipt";
import type { DebtBalanceAdjustment, FinanceDebtRecord } from "../records/debtRecord";
import { deleteBalanceAdjustment } from "./deleteBalanceAdjustment";
import { MovementAction, MovementActions } from "./MovementAction";
import { MovementRow } from "./MovementRow";
import { formatMovementMoment } from "./movementOrder";

interface DebtBalanceAdjustmentRowProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  adjustment: DebtBalanceAdjustment;
}

export function DebtBalanceAdjustmentRow({ panel, record, adjustment }: DebtBalanceAdjustmentRowProps) {
  const { unfolded } = panel.windows;
  const { id, note, amount, balanceBefore, balanceAfter } = adjustment;
  // A single id is stored, so unfolding one increase folds the one before it, and pressing the
  // open row stores an empty id. The copy of `unfolded` keeps its other ids, so an open payment
  // stays open.
  const isUnfolded = unfolded.increaseId === id;
  // The note serves as the title when there is one. Both balances come from the adjustment itself,
  // so they show the moment of the increase and not today's balance.
  return (
    <MovementRow
      title={note || (record.direction === "charge" ? "Aumento de cobro" : "Aumento de deuda")}
      details={[
        [formatMovementMoment(adjustment)],
        [`Saldo anterior ${formatMoney(balanceBefore)}`, `Saldo actual ${formatMoney(balanceAfter)}`],
      ]}
      amount={`+${formatMoney(amount)}`}
      isUnfolded={isUnfolded}
      onToggle={() => panel.show({ unfolded: { ...unfolded, increaseId: isUnfolded ? "" : id } })}
    >
      <MovementActions>
        <MovementAction
          icon={Trash2}
          label="Eliminar aumento de saldo"
          onClick={() => deleteBalanceAdjustment(panel, record, adjustment)}
        />
        <MovementAction
          icon={Pencil}
          label="Editar aumento de saldo"
          onClick={() => panel.show({ increase: { debtId: record.id, adjustment } })}
        />
        <MovementAction
          icon={Share2}
          label="Compartir aumento de saldo"
          onClick={() => shareDebtMovementImage(panel, record, { kind: "balance_adjustment", movement: adjustment })}
        />
      </MovementActions>
    </MovementRow>
  );
}
