/*
 * Shows two entries with the current state of the counter's settings, each opening the dialog that
 * edits it. The dialogs get the same props as this component, so their changes go to the owner of
 * the values, and the summaries follow when new values come down.
 */
import { useState } from "react";
import { SettingsEntry } from "../store-settings/SettingsEntry";
import { AcceptedMethodsDialog } from "./AcceptedMethodsDialog";
import type { CounterSettingsProps } from "./counterDialog";
import { DiscountPolicyDialog } from "./DiscountPolicyDialog";
import { getRestaurantPosPaymentLabels, normalizeRestaurantPaymentSettings } from "./settings/paymentSettings";

type CounterDialog = "payments" | "discounts";

/** What the restaurant's counter takes, and how much it may take off. */
export function RestaurantCounterSettings(props: CounterSettingsProps & { openAtFirst?: CounterDialog }) {
  // One state for both dialogs means that at most one is open. openAtFirst counts only at the
  // first render; changing it later opens nothing.
  const [openDialog, setOpenDialog] = useState(props.openAtFirst);
  const close = () => setOpenDialog(undefined);
  const { restaurant } = props.values;
  return (
    <>
      <SettingsEntry
        data-quorvi-restaurant-payment-settings="true"
        title="Medios aceptados"
        text="Define qué puede registrar caja: efectivo, tarjeta y transferencia."
        state={getRestaurantPosPaymentLabels(restaurant).join(" · ")}
        onClick={() => setOpenDialog("payments")}
      />
      <SettingsEntry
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
