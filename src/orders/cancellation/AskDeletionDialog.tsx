/*
 * Collects an observation about a paid sale and sends it to the administrators as a request to
 * delete that sale. Submitting looks up the full sale record, sends it under an id that stays the
 * same while the dialog is mounted, and waits for the answer. Success closes the dialog; otherwise
 * it stays as it was, ready for another attempt. While a request is under way, attempts to close
 * are ignored.
 */
import { useState } from "react";
import { generateShortId } from "../../core/rules/codes";
import { formatMoney } from "../../core/rules/money";
import { firstText, toText } from "../../core/rules/text";
import { type AdjustmentShell, askForAdjustment } from "../../pos/commit/adjustmentRequest";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import type { CancellationShell } from "./cancellationShell";

interface AskDeletionDialogProps {
  entry: OrderListEntry;
  shell: Pick<CancellationShell, "data"> & AdjustmentShell;
  onClose: () => void;
}

/**
 * Asks the administrators to delete a completed sale, for people who may not void it alone. Its money counts in the
 * drawer until they agree.
 */
export function AskDeletionDialog({ entry, shell, onClose }: AskDeletionDialogProps) {
  const [observation, setObservation] = useState("");
  const [isSending, setIsSending] = useState(false);
  // Sent again after a lost answer, it is still one request.
  const [id] = useState(generateShortId);
  // Reads the observation from state at the moment of submitting. The field is marked as required,
  // and nothing here checks the text again.
  const ask = async () => {
    const saleId = toText(entry.saleId);
    // Without a loaded sale of that id, the list entry is sent in its place, under the sale's id
    // instead of the entry's own.
    const transaction = shell.data.allSales.find((sale) => sale.id === saleId) ?? { ...entry, id: saleId };
    setIsSending(true);
    const isSent = await askForAdjustment(shell, { id, transaction, requestedAction: "delete", observation });
    // Unlocks the dialog before the result is looked at, so that after a `false` it can be closed
    // or submitted again.
    setIsSending(false);
    if (isSent) onClose();
  };
  return (
    <FormDialog
      tellsFaults
      title="Pedir eliminación"
      onClose={() => !isSending && onClose()}
      onSubmit={ask}
      submitLabel="Pedir eliminación"
      isSaving={isSending}
      backLayerId="orders:ask-deletion"
      backLayerLabel="Pedir eliminación"
      backLayerPriority={950}
    >
      <p>
        Esta venta ya está cobrada. Un administrador decide si se elimina; hasta entonces sigue contando en la caja.
      </p>
      <AmountLine label={firstText(entry.orderNumber, entry.id)} className="font-semibold">
        {formatMoney(entry.total)}
      </AmountLine>
      <QuorviTextArea
        required
        autoFocus
        id="order-deletion-observation"
        label="Observación para el administrador"
        rows={3}
        placeholder="Ej: cobro duplicado, error de registro..."
        value={observation}
        onChange={({ target }) => setObservation(target.value)}
      />
    </FormDialog>
  );
}
