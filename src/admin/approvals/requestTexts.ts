import { type CredentialMode, normalizeCredentialMode } from "../../core/rules/credentials";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";

const timeStyle = new Intl.DateTimeFormat(undefined, { dateStyle: "medium", timeStyle: "short" });

/** Formats a time as the device is set to write it. */
export const formatRequestTime = (time: Date) => (time.getTime() === 0 ? "Sin fecha" : timeStyle.format(time));

const TYPE_LABELS: Record<string, [shop: string, restaurant?: string]> = {
  cash_base_difference: ["Base de caja"],
  pin_reset: ["Cambio de PIN"],
  sale_adjustment: ["Ajuste de venta", "Ajuste de cobro"],
  sale_date_change: ["Cambio de fecha de venta", "Cambio de fecha de cobro"],
  customer_update: ["Actualización de cliente", "Actualización de comensal"],
  discount: ["Descuento"],
};

export function getAuthorizationTypeLabel(type: string, restaurantMode: boolean): string {
  const [shop, restaurant] = (Object.hasOwn(TYPE_LABELS, type) && TYPE_LABELS[type]) || ["Autorizacion"];
  return (restaurantMode && restaurant) || shop;
}

/** The labels of the answers. "completed" is for things that were done without asking and are only recorded. */
export const ANSWERS = {
  approved: { label: "Aprobado", state: "approved" },
  rejected: { label: "Rechazado", state: "rejected" },
  completed: { label: "Registrado", state: "completed" },
} as const satisfies Record<Exclude<AuthorizationLog["status"], "pending">, object>;

/** Returns the kind of PIN for a person who forgot theirs: the requested one, or else the store's default. */
export const getRequestedMode = ({ securityMode }: AuthorizationLog, storeMode: unknown): CredentialMode =>
  normalizeCredentialMode(securityMode || storeMode);
