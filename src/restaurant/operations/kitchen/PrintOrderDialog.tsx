/*
 * Turns the request for a special print into one call of the board's `onPrintOrder`. Order,
 * station and print type come from the request itself; the person at the screen supplies only the
 * reason, which has to hold more than spaces before it can be sent and goes out trimmed.
 */
import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import type { BoardDialog, CardPartProps } from "../boardView";
import { ChangeDialog } from "../ChangeDialog";

interface PrintOrderDialogProps extends Omit<CardPartProps, "order"> {
  dialog: Extract<BoardDialog, { name: "print" }>;
  onClose: () => void;
}

const titles = {
  reprint: "Autorizar reimpresión",
  change: "Imprimir comanda de cambio",
  cancellation: "Imprimir comanda de anulación",
};

/** Asks why a ticket is printed once more. */
export function PrintOrderDialog({ dialog, view, isUpdating, onClose }: PrintOrderDialogProps) {
  const { order, stationId, printType } = dialog;
  // The request's reason is only the first text in the field: a change or a cancellation can bring
  // one along, while a reprint starts empty.
  const [reason, setReason] = useState(dialog.reason);
  return (
    <ChangeDialog
      id="print-order"
      title={titles[printType]}
      label="Autorizar impresión"
      submitLabel="Registrar e imprimir"
      canSubmit={reason.trim() !== ""}
      isUpdating={isUpdating}
      onSubmit={() => view.actions.onPrintOrder?.(order, stationId, reason.trim(), { printType })}
      onClose={onClose}
    >
      <p>La salida quedará identificada, numerada y auditada para evitar duplicados en cocina.</p>
      <QuorviTextField
        label="Motivo obligatorio"
        value={reason}
        onChange={(event) => setReason(event.target.value)}
        maxLength={180}
        required
        autoFocus
      />
    </ChangeDialog>
  );
}
