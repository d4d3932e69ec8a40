/** Something that happens to an order and that its customer can be told about. */
export interface WhatsappEvent {
  id: string;
  label: string;
  /** The name that stores usually give to its text at Meta. */
  suggestedTemplate: string;
}

export const whatsappStoreEvents: readonly WhatsappEvent[] = [
  { id: "order_created", label: "Pedido recibido", suggestedTemplate: "pedido_recibido" },
  { id: "order_paid", label: "Pago confirmado", suggestedTemplate: "pago_confirmado" },
  { id: "order_ready", label: "Pedido listo", suggestedTemplate: "pedido_listo" },
  { id: "order_shipped", label: "Pedido enviado", suggestedTemplate: "pedido_enviado" },
  { id: "custom_order_status_changed", label: "Cambio de encargo", suggestedTemplate: "estado_encargo" },
];

/** The events for restaurants. They have no made-to-order work, and they deliver the food themselves. */
export const whatsappRestaurantEvents: readonly WhatsappEvent[] = whatsappStoreEvents
  .filter(({ id }) => id !== "custom_order_status_changed")
  .map((event) => (event.id === "order_shipped" ? { ...event, label: "Pedido en camino" } : event));

/** The labels for the state of a notice. The cloud may have more states than these. */
export const whatsappDeliveryStatusLabels: Readonly<Record<string, string>> = {
  queued: "En cola",
  processing: "Procesando",
  retrying: "Reintentando",
  sent: "Enviado a Meta",
  delivered: "Entregado",
  read: "Leído",
  failed: "Falló",
  rate_limited: "Límite alcanzado",
  queue_failed: "No entró a la cola",
  skipped: "Omitido",
};

export const whatsappRetryableStatuses: readonly string[] = ["failed", "rate_limited", "queue_failed"];

/** The number of digits that a customer's telephone number can have, including the country's code. */
export const numberDigits = { fewest: 8, most: 15 };

export const DEFAULT_TEMPLATE_LANGUAGE = "es_CO";

/** The languages to choose from when Meta gives none for a text. */
export const whatsappTemplateLanguages: readonly string[] = [DEFAULT_TEMPLATE_LANGUAGE, "es", "en_US", "pt_BR"];

export const APPROVED_TEMPLATE = "APPROVED";
