import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** The texts for the states of a parcel. Only servers change the state. */
const SHIPMENT_STATUS_LABELS = {
  draft: "Borrador",
  quoting: "Cotizando",
  quoted: "Cotizado",
  purchase_pending: "Creando guía",
  purchased: "Guía creada",
  label_ready: "Etiqueta lista",
  in_transit: "En tránsito",
  out_for_delivery: "En reparto",
  delivered: "Entregado",
  exception: "Novedad",
  return_to_sender: "En devolución",
  canceled: "Cancelado",
  attention_required: "Requiere atención",
};

export type ConnectorParcelState = keyof typeof SHIPMENT_STATUS_LABELS;

export const shipmentStatusLabels: Readonly<Partial<Record<string, string>>> = SHIPMENT_STATUS_LABELS;

/**
 * Removes what the cloud's SDK adds to a function's message: "Firebase: La clave no sirve (functions/failed)." Of a
 * function that broke down, there is only a status such as "INTERNAL", which says nothing to a person.
 */
export function cleanShippingErrorMessage(error: unknown): string {
  const text = toText(toFields(error).message)
    .replace(/^firebase:\s*/i, "")
    .replace(/\s*\([^)]*\)\.?$/, "")
    .trim();
  return /^[A-Z_]*$/.test(text) ? "No fue posible completar la operación." : text;
}

export function getShippingProviderCardTone({ status, connected }: { status: string; connected: boolean }) {
  if (status === "planned") return "muted";
  return connected ? "connected" : "plain";
}
