import { useState } from "react";
import { type OrderDialogProps, ReasonField } from "./CancelDialog";
import { ChangeDialog } from "./ChangeDialog";

/** Asks why a voided order is wanted after all. */
export function ReopenDialog({ order, view, isUpdating, onClose }: OrderDialogProps) {
  const [typed, setTyped] = useState("");
  const reason = typed.trim();
  return (
    <ChangeDialog
      id="reopen-order"
      title="Reabrir pedido"
      submitLabel="Revalidar y reabrir"
      canSubmit={reason !== ""}
      isUpdating={isUpdating}
      onSubmit={() => view.actions.onStatusChange?.(order, "received", { reason })}
      onClose={onClose}
    >
      <p className="text-muted">
        Quorvi volverá a validar la disponibilidad y reservar los insumos necesarios. El pedido regresará a Recibido y
        sus artículos a cola.
      </p>
      <ReasonField label="Motivo de reapertura" value={typed} onChange={setTyped} />
    </ChangeDialog>
  );
}
