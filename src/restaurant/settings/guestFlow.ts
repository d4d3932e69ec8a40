import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";

/** Which tables guests may reserve, and for how long. */
export interface GuestFlowSettings {
  enabled: boolean;
  reservationsEnabled: boolean;
  /** Guests ask for them on the public menu. */
  publicReservationsEnabled: boolean;
  maxAdvanceDays: number;
  /** How long a table is taken. */
  defaultTurnMinutes: number;
}

export function normalizeGuestFlowSettings(stored: unknown): GuestFlowSettings {
  const flow = toFields(stored);
  return {
    enabled: flow.enabled === true,
    reservationsEnabled: flow.reservationsEnabled !== false,
    publicReservationsEnabled: flow.publicReservationsEnabled === true,
    maxAdvanceDays: numberWithin(1, 365, 60)(flow.maxAdvanceDays),
    defaultTurnMinutes: numberWithin(15, 360, 90)(flow.defaultTurnMinutes),
  };
}
