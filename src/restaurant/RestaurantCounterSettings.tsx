import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { AcceptedMethodsDialog } from "./AcceptedMethodsDialog";
import type { CounterSettingsProps } from "./counterDialog";
import { DiscountPolicyDialog } from "./DiscountPolicyDialog";
import { getRestaurantPosPaymentLabels, normalizeRestaurantPaymentSettings } from "./settings/paymentSettings";

type CounterDialog = "payments" | "discounts";

/** What the restaurant's counter takes, and how much it may take off. */
export function RestaurantCounterSettings(props: CounterSettingsProps & { openAtFirst?: CounterDialog }) {
  const [openDialog, setOpenDialog] = useState(props.openAtFirst);
  const close = () => setOpenDialog(undefined);
  const { restaurant } = props.values;
  return (
    <>
      <DialogCard
        data-quorvi-restaurant-payment-settings="true"
        title="Medios aceptados"
        text="Define qué puede registrar caja: efectivo, tarjeta y transferencia."
        state={getRestaurantPosPaymentLabels(restaurant).join(" · ")}
        onClick={() => setOpenDialog("payments")}
      />
      <DialogCard
        data-quorvi-restaurant-discount-settings="true"
        title="Descuentos y autorizaciones"
        text="Activa descuentos solo si el restaurante los usa y define límites claros para caja."
        state={normalizeRestaurantPaymentSettings(restaurant).discountsEnabled ? "Activos" : "Desactivados"}
        onClick={() => setOpenDialog("discounts")}
      />
      {openDialog === "payments" && <AcceptedMethodsDialog {...props} onClose={close} />}
      {openDialog === "discounts" && <DiscountPolicyDialog {...props} onClose={close} />}
    </>
  );
}

interface DialogCardProps {
  title: string;
  text: string;
  state: string;
  onClick: () => void;
}

function DialogCard({ title, text, state, ...button }: DialogCardProps) {
  return (
    <button
      {...button}
      type="button"
      className="flex items-center gap-3 rounded-card border border-line bg-surface p-4 text-left hover:border-muted"
    >
      <span className="flex min-w-0 flex-1 flex-col gap-1">
        <span className="font-semibold">{title}</span>
        <span className="text-muted text-small">{text}</span>
        <span className="font-medium text-small">{state}</span>
      </span>
      <ChevronRight size={18} aria-hidden className="shrink-0 text-muted" />
    </button>
  );
}
