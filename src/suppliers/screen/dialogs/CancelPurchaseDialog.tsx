/*
 * Asks for confirmation before a purchase is cancelled and lists the goods, the debt and the
 * expense that go with it. The purchase, the debt and the obstacle are worked out anew on each
 * render, so the dialog reacts when a payment arrives or the connection drops while it is open. An
 * obstacle blocks the submit button and is explained as the form's fault. Saving runs the shell's
 * action and closes the dialog only if that succeeds.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { formatStock } from "../../../inventory/counts/countTexts";
import { AmountLine } from "../../../ui/AmountLine";
import { formatDateFieldLabel } from "../../../ui/controls/calendarDates";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { findCancellationObstacle } from "../../cancellationObstacle";
import { getOpenAmount } from "../../payables";
import type { SupplierPurchaseRecord } from "../../purchases";
import { describeSupplierError, tellFailure } from "../supplierErrors";
import type { SuppliersPanel } from "../suppliersPanel";

interface CancelPurchaseDialogProps {
  panel: SuppliersPanel;
  /**
   * The purchase as it was when the dialog opened. It gives the id, and stands in if the data no
   * longer holds that purchase.
   */
  purchase: SupplierPurchaseRecord;
}

const FAILED = "No se pudo anular la compra. Revisa la conexión e inténtalo de nuevo.";

/** Asks before a purchase is taken back, and says what that changes. */
export function CancelPurchaseDialog({ panel, purchase: opened }: CancelPurchaseDialogProps) {
  const { shell, show } = panel;
  const { isOnline, actorProfile, mayKeepBooks } = shell.settings;
  // The current purchase, since it may reach the cloud while the dialog is open.
  const purchase = shell.data.purchases.find(({ id }) => id === opened.id) ?? opened;
  // Looked up once, when the dialog opens, and kept until it closes. Unlike the debt, it doesn't
  // follow later changes.
  const [expense] = useState(() => shell.actions.findPurchaseExpense(purchase.id));
  // Undefined when no debt belongs to the purchase, and then the dialog shows no debt line.
  const debt = shell.data.payables.find(({ purchaseId }) => purchaseId === purchase.id);
  const facts = { purchase, debt, expense, profileId: actorProfile?.id, mayKeepBooks, isOnline };
  // Empty when nothing stands in the way. Any other value both disables the button and becomes the
  // message, so the two always agree.
  const obstacle = findCancellationObstacle(facts);
  const close = () => show({ cancellationOf: null });
  // The order matters: if the action fails, close is never reached. The dialog then stays open for
  // another try, and tellFailure reports the error.
  const cancel = async () => {
    await shell.actions.onCancelPurchase(purchase);
    close();
  };
  return (
    <SavingFormDialog
      isDangerous
      title="Anular compra"
      backLayerId="suppliers:cancel-purchase"
      backLayerPriority={930}
      cancelLabel="Volver"
      submitLabel="Anular compra"
      savingLabel="Anulando..."
      canSubmit={!obstacle}
      fault={obstacle && describeSupplierError(obstacle)}
      save={() => tellFailure(shell, cancel, FAILED)}
      onClose={close}
    >
      <div>
        <p className="wrap-anywhere font-semibold text-input">
          {firstText(purchase.supplierNameSnapshot) || "Proveedor"}
        </p>
        <p className="text-muted text-small">Compra del {formatDateFieldLabel(firstText(purchase.createdAt))}</p>
      </div>
      <section aria-label="Inventario" className="rounded-card bg-surface-2 px-4 py-3">
        <h3 className="mb-1 font-semibold">Sale del inventario</h3>
        {purchase.items.map(({ productName, quantity }, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two lines can be the same
          <AmountLine key={position} label={<span className="wrap-anywhere">{productName}</span>}>
            {formatStock(quantity)}
          </AmountLine>
        ))}
      </section>
      <section aria-label="Dinero" className="rounded-card bg-surface-2 px-4 py-3">
        {debt && <AmountLine label="Deuda que se quita">{formatMoney(getOpenAmount(debt))}</AmountLine>}
        {expense && <AmountLine label="Gasto que se borra">{formatMoney(expense.amount)}</AmountLine>}
        {!debt && !expense && <p className="text-muted">Si tiene un gasto en Finanzas, también se borra.</p>}
      </section>
      <p className="text-muted text-small">Para corregirla, anúlala y regístrala de nuevo.</p>
    </SavingFormDialog>
  );
}
