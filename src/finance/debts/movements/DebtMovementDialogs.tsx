/*
 * Opens the dialogs that `panel.windows` asks for, each with its record.
 */
import type { DebtPanel } from "../debtPanel";
import { BalanceIncreaseDialog } from "./BalanceIncreaseDialog";
import { DebtDeletionDialog } from "./DebtDeletionDialog";
import { PaymentEditDialog } from "./PaymentEditDialog";

/** Windows that change a debt's payments and increases, or delete the debt. */
export function DebtMovementDialogs({ panel }: { panel: DebtPanel }) {
  const { increase, paymentEdit, deletionId } = panel.windows;
  const findRecord = (id: string | undefined) => panel.records.find((record) => record.id === id);
  // Records are looked up by id on each render, so a dialog gets the current one and disappears if
  // its record is gone. The order of the names must match the order of the ids.
  const [raised, edited, deleted] = [increase?.debtId, paymentEdit?.debtId, deletionId].map(findRecord);
  return (
    <>
      {increase && raised && <BalanceIncreaseDialog panel={panel} record={raised} adjustment={increase.adjustment} />}
      {paymentEdit && edited && <PaymentEditDialog panel={panel} record={edited} payment={paymentEdit.payment} />}
      {deleted && <DebtDeletionDialog panel={panel} record={deleted} />}
    </>
  );
}
