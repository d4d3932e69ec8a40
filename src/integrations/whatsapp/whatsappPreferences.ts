import { type Fields, toFields } from "../../core/rules/cloudValues";

/** The approved text that Meta uses for the notices of one event. */
export interface ChosenTemplate {
  name: string;
  languageCode: string;
}

/** Which notices a store sends to its customers by WhatsApp, and how many at most. */
export interface WhatsappNotificationPreferences {
  /** True when orders send notices automatically. */
  enabled: boolean;
  /** Always true, because customers only receive notices if they have agreed to it. */
  consentRequired: true;
  enabledEvents: Record<string, boolean>;
  templates: Record<string, Partial<ChosenTemplate>>;
  limits: Record<WhatsappLimit, number>;
}

export type WhatsappLimit = keyof typeof LIMITS;

const LIMITS = {
  perMinute: { default: 20, most: 60 },
  perDay: { default: 1000, most: 10_000 },
  perRecipientPerDay: { default: 8, most: 20 },
};

/** Returns complete preferences with limits in the allowed range. Unknown fields of the record are kept. */
export function normalizeWhatsappNotificationPreferences(value?: unknown): WhatsappNotificationPreferences {
  const preferences = toFields(value);
  const limits = toFields(preferences.limits);
  return {
    ...preferences,
    enabled: preferences.enabled === true,
    consentRequired: true,
    enabledEvents: { ...toFields(preferences.enabledEvents) } as Record<string, boolean>,
    templates: { ...toFields(preferences.templates) } as WhatsappNotificationPreferences["templates"],
    limits: {
      perMinute: readLimit(limits, "perMinute"),
      perDay: readLimit(limits, "perDay"),
      perRecipientPerDay: readLimit(limits, "perRecipientPerDay"),
    },
  };
}

function readLimit(limits: Fields, name: WhatsappLimit): number {
  const { default: usual, most } = LIMITS[name];
  return Math.min(most, Math.max(1, Number(limits[name]) || usual));
}
