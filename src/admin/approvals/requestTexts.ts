import { type CredentialMode, normalizeCredentialMode } from "../../core/rules/credentials";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";

const timeStyle = new Intl.DateTimeFormat(undefined, { dateStyle: "medium", timeStyle: "short" });

/** As the device writes dates. */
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

/** What somebody did without asking is only on record. */
export const ANSWERS = {
  approved: { label: "Aprobado", state: "approved" },
  rejected: { label: "Rechazado", state: "rejected" },
  completed: { label: "Registrado", state: "completed" },
} as const satisfies Record<Exclude<AuthorizationLog["status"], "pending">, object>;

/** Which kind of PIN somebody who forgot theirs is to get: as they asked, else as the store has it. */
export const getRequestedMode = ({ securityMode }: AuthorizationLog, storeMode: unknown): CredentialMode =>
  normalizeCredentialMode(securityMode || storeMode);
