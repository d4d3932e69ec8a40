import { type Fields, toFields } from "../../core/rules/cloudValues";

/** The approved text by which Meta sends the notices of one event. */
export interface ChosenTemplate {
  name: string;
  languageCode: string;
}

/** Which of its customers' notices a store sends by WhatsApp, and how many at most. */
export interface WhatsappNotificationPreferences {
  /** Whether orders send notices by themselves. */
  enabled: boolean;
  /** Nobody gets a notice without having agreed to it. */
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

/** Whatever is stored or sent, all members are there and the limits within their bounds. What else the record says stays. */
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
