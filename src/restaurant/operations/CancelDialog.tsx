import { useState } from "react";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { describePaidBeyond } from "../account/restaurantAccount";
import { isAwaitingGuest } from "../orders/orderContract";
import { NOTICE } from "./BoardNotices";
import type { CardPartProps } from "./boardView";
import { ChangeDialog } from "./ChangeDialog";
import { getStatusActionLabel } from "./statusActions";

export interface OrderDialogProps extends CardPartProps {
  onClose: () => void;
}

/** Asks why an order is voided, and for whose sake. One that nobody has taken is voided for the guest's. */
export function CancelDialog({ order, view, isUpdating, onClose }: OrderDialogProps) {
  const isLeft = isAwaitingGuest(order.restaurantStatus);
  const isStarted = order.restaurantStatus === "preparing";
  const paid = describePaidBeyond(order, order.total);
  const [cancellationType, setCancellationType] = useState<"cancel" | "void">(isStarted ? "void" : "cancel");
  const [typed, setTyped] = useState("");
  const reason = typed.trim();
  return (
    <ChangeDialog
      id="cancel-order"
      title={isLeft ? getStatusActionLabel("canceled", order) : "Anular pedido"}
      submitLabel="Confirmar anulación"
      cancelLabel="Conservar pedido"
      isDangerous
      canSubmit={reason !== ""}
      isUpdating={isUpdating}
      onSubmit={() => view.actions.onStatusChange?.(order, "canceled", { reason, cancellationType })}
      onClose={onClose}
    >
      <p className="text-muted">
        {isLeft
          ? "El pedido se anula y ya no se cobra. Lo que se cocinó sigue descontado de las existencias."
          : "Esta acción libera las existencias reservadas y retira el pedido de caja y cocina. El motivo quedará asociado a la operación."}
      </p>
      {isStarted && (
        <p className={NOTICE}>
          Cocina ya lo empezó: si algo se preparó y se pierde, regístralo después como merma en «Menú, recetas e
          insumos».
        </p>
      )}
      {paid && (
        <p className={NOTICE}>
          {paid}, y la anulación no devuelve el dinero: después, reversa el pago en su cuenta o desde «Pedidos
          cerrados».
        </p>
      )}
      {!isLeft && (
        <QuorviSegmentedControl
          label="Tipo de anulación"
          value={cancellationType}
          onChange={setCancellationType}
          options={[
            { value: "cancel", label: "Por comensal" },
            { value: "void", label: "Interna" },
          ]}
        />
      )}
      <ReasonField
        label="Motivo de anulación"
        placeholder={isLeft ? "Ej. No contestó al teléfono" : "Ej. El comensal canceló antes de iniciar la preparación"}
        value={typed}
        onChange={setTyped}
      />
    </ChangeDialog>
  );
}

interface ReasonFieldProps {
  label: string;
  placeholder?: string;
  value: string;
  onChange: (reason: string) => void;
}

export function ReasonField({ onChange, ...field }: ReasonFieldProps) {
  return (
    <QuorviTextArea
      {...field}
      required
      autoFocus
      rows={4}
      maxLength={240}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
