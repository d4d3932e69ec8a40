import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";

/** How somebody who waits learns that their table is free. */
export const guestFlowNotifierModes = [
  { id: "mobile_push", label: "Avisador virtual en el teléfono" },
  { id: "manual", label: "Aviso manual" },
  { id: "lrs_connect", label: "LRS Connect (adaptador futuro)" },
  { id: "local_bridge", label: "Puente local / serial (adaptador futuro)" },
] as const;

/** Which tables guests may reserve or wait for, and for how long. */
export interface GuestFlowSettings {
  enabled: boolean;
  reservationsEnabled: boolean;
  /** Guests ask for them on the public menu. */
  publicReservationsEnabled: boolean;
  waitlistEnabled: boolean;
  maxAdvanceDays: number;
  /** The minutes for which a table is taken. */
  defaultTurnMinutes: number;
  defaultQuotedWaitMinutes: number;
  /** Guests who may come at the same time. */
  capacityPerSlot: number;
  readyNotifier: { mode: (typeof guestFlowNotifierModes)[number]["id"]; autoNotifyOnReady: boolean };
}

/** Guests ask for a table by themselves only where all three are on. */
export const takesPublicReservations = (flow: GuestFlowSettings): boolean =>
  flow.enabled && flow.reservationsEnabled && flow.publicReservationsEnabled;

export function normalizeGuestFlowSettings(stored: unknown): GuestFlowSettings {
  const flow = toFields(stored);
  const notifier = toFields(flow.readyNotifier);
  return {
    enabled: flow.enabled === true,
    reservationsEnabled: flow.reservationsEnabled !== false,
    publicReservationsEnabled: flow.publicReservationsEnabled === true,
    waitlistEnabled: flow.waitlistEnabled !== false,
    maxAdvanceDays: numberWithin(1, 365, 60)(flow.maxAdvanceDays),
    defaultTurnMinutes: numberWithin(15, 360, 90)(flow.defaultTurnMinutes),
    defaultQuotedWaitMinutes: numberWithin(0, 360, 20)(flow.defaultQuotedWaitMinutes),
    capacityPerSlot: numberWithin(1, 1_000, 40)(flow.capacityPerSlot),
    readyNotifier: {
      mode: guestFlowNotifierModes.find(({ id }) => id === notifier.mode)?.id ?? "mobile_push",
      autoNotifyOnReady: notifier.autoNotifyOnReady === true,
    },
  };
}
