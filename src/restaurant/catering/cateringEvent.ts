import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, sanitizeMultilineText, sanitizePlainText, toText } from "../../core/rules/text";
import type { ServiceChannel } from "../../goods/menu/menuData";

/**
 * A meal for many, or an order for another day. Until it becomes an order it takes nothing from the stock:
 *
 *   quoted ───> confirmed ───> activated ───> completed
 *     │ ▲          │ │
 *     │ └──edited──┘ │
 *     └──> canceled <┘
 *
 * Once its order is voided, it is quoted again.
 */
export const CATERING_STATUS_LABELS = {
  quoted: "Cotizado",
  confirmed: "Confirmado",
  activated: "Pedido creado",
  completed: "Completado",
  canceled: "Cancelado",
} as const;

export type CateringStatus = keyof typeof CATERING_STATUS_LABELS;

/** States that somebody can set. The others follow from saving the event and from sending its order. */
export type AskedCateringStatus = Extract<CateringStatus, "confirmed" | "completed" | "canceled">;

export const cateringStatusMoves: Readonly<Record<AskedCateringStatus, readonly CateringStatus[]>> = {
  confirmed: ["quoted"],
  completed: ["activated"],
  canceled: ["quoted", "confirmed"],
};

export const CATERING_KIND_LABELS = {
  catering: "Catering",
  event: "Evento",
  scheduled_order: "Pedido programado",
} as const;

export const CATERING_SERVICE_MODE_LABELS = {
  pickup: "Recoger",
  delivery: "Domicilio",
  on_site: "Servicio en sitio",
} as const;

export type CateringKind = keyof typeof CATERING_KIND_LABELS;
export type CateringServiceMode = keyof typeof CATERING_SERVICE_MODE_LABELS;

/** The prices that count for each way of serving. At an event with service they are those of a table. */
export const cateringChannels: Readonly<Record<CateringServiceMode, ServiceChannel>> = {
  pickup: "pickup",
  delivery: "delivery",
  on_site: "table",
};

export const CATERING_LIMITS = {
  eventName: 120,
  customerName: 100,
  customerPhone: 40,
  venue: 240,
  notes: 1_000,
  guests: 5_000,
  items: 40,
  addons: 30,
  quantity: 99,
} as const;

export interface CateringItem {
  productId: string;
  /** The chosen presentation; empty for a dish without any. */
  variantId: string;
  addonIds: string[];
  quantity: number;
}

/** What somebody fills in. */
export interface CateringDetails {
  eventName: string;
  customerName: string;
  customerPhone: string;
  kind: CateringKind;
  /** ISO; a form has it by the device's own clock. */
  serviceAt: string;
  serviceMode: CateringServiceMode;
  guestCount: number;
  venue: string;
  notes: string;
  items: CateringItem[];
}

/** What an item costs on the day of the service, as the cloud has priced it. */
export interface CateringLine {
  productId: string;
  /** The dish's name with its presentation and add-ons. */
  name: string;
  quantity: number;
  unitPrice: number;
}

export interface CateringEvent extends CateringDetails {
  id: string;
  /** Raised with each change. */
  revision: number;
  /** One of `CATERING_STATUS_LABELS`, or one of a newer version. */
  status: string;
  lines: CateringLine[];
  total: number;
  /** The number of the event's order; empty until there is one. A voided order's stays until the quote changes. */
  orderNumber: string;
}

/** An event whose day has come, and which nobody has sent to the kitchen. */
export type DueCateringEvent = Pick<CateringEvent, "id" | "revision" | "eventName" | "serviceAt">;

/** Whatever a record or a request holds. Numbers stay beyond their limits: whoever keeps them decides about that. */
export function readCateringDetails(stored: unknown): CateringDetails {
  const event = toFields(stored);
  return {
    eventName: sanitizePlainText(event.eventName, CATERING_LIMITS.eventName),
    customerName: sanitizePlainText(event.customerName, CATERING_LIMITS.customerName),
    customerPhone: sanitizePlainText(event.customerPhone, CATERING_LIMITS.customerPhone),
    kind: readKey(CATERING_KIND_LABELS, event.kind, "catering"),
    serviceAt: toText(event.serviceAt),
    serviceMode: readKey(CATERING_SERVICE_MODE_LABELS, event.serviceMode, "pickup"),
    guestCount: readCount(event.guestCount),
    venue: sanitizePlainText(event.venue, CATERING_LIMITS.venue),
    notes: sanitizeMultilineText(event.notes, CATERING_LIMITS.notes),
    items: asArray(event.items).map((entry) => {
      const item = toFields(entry);
      return {
        productId: toText(item.productId).trim(),
        variantId: toText(item.variantId).trim(),
        addonIds: asArray(item.addonIds).map((id) => toText(id).trim()),
        quantity: readCount(item.quantity),
      };
    }),
  };
}

export function readCateringEvent(stored: unknown): CateringEvent {
  const event = toFields(stored);
  return {
    ...readCateringDetails(event),
    id: toText(event.id),
    revision: toAmount(event.revision),
    status: toText(event.status),
    lines: asArray(event.lines).map((entry) => {
      const line = toFields(entry);
      return {
        productId: toText(line.productId),
        name: toText(line.name),
        quantity: readCount(line.quantity),
        unitPrice: toAmount(line.unitPrice),
      };
    }),
    total: toAmount(event.total),
    orderNumber: toText(event.orderNumber),
  };
}

const readCount = (value: unknown): number => toAmount(value) || 1;

function readKey<Key extends string>(labels: Readonly<Record<Key, string>>, value: unknown, usual: Key): Key {
  const key = toText(value);
  return Object.hasOwn(labels, key) ? (key as Key) : usual;
}
