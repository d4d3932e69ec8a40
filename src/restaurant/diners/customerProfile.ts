/*
 * Turns whatever is stored about a diner into a complete profile that respects their consent. The
 * consent to preferences is read first and governs the rest: without it lists and texts come out
 * empty, choices become "none" and the consent to promotions is refused too. The option lists and
 * limits are shared with the form, so both sides work with the same values.
 */
import { toFields } from "../../core/rules/cloudValues";
import { asArray, sanitizePlainText } from "../../core/rules/text";

/** Whether a diner has agreed to something, and since when. */
interface Consent {
  accepted: boolean;
  /** The version of the text that the diner has agreed to; empty without consent. */
  version: string;
  /**
   * Empty without consent, while `revokedAt` is empty with it, so at most one of the two is
   * filled.
   */
  acceptedAt: string;
  revokedAt: string;
}

/** What a restaurant knows of how a diner likes to eat: only what they allow it to keep. Functions alone write it. */
export interface RestaurantCustomerProfile {
  version: "restaurant-customer-profile-v1";
  /**
   * A whole number from 0 up. A save sends it back as the revision that it expects to replace.
   */
  revision: number;
  preferenceConsent: Consent;
  /**
   * The channels are empty unless this consent is accepted, and it can't be accepted without
   * `preferenceConsent`.
   */
  marketingConsent: Consent & { channels: string[] };
  dietaryTags: string[];
  allergens: string[];
  favoriteProductIds: string[];
  /** "none" where it doesn't matter, as with the spice. */
  seatingPreference: string;
  spiceLevel: string;
  serviceNotes: string;
  updatedAt: string;
}

export const DIETARY_TAG_OPTIONS = [
  { value: "vegetarian", label: "Vegetariano" },
  { value: "vegan", label: "Vegano" },
  { value: "gluten_free", label: "Sin gluten" },
  { value: "lactose_free", label: "Sin lactosa" },
  { value: "halal", label: "Halal" },
  { value: "kosher", label: "Kosher" },
  { value: "low_sodium", label: "Bajo en sodio" },
  { value: "no_pork", label: "Sin cerdo" },
] as const;

/**
 * "none" has to stay among the values here and in the spice levels, since a profile without a
 * choice is read as "none".
 */
export const SEATING_PREFERENCE_OPTIONS = [
  { value: "none", label: "Sin preferencia" },
  { value: "quiet", label: "Zona tranquila" },
  { value: "window", label: "Ventana" },
  { value: "terrace", label: "Terraza" },
  { value: "accessible", label: "Accesible" },
  { value: "high_chair", label: "Silla para bebé" },
] as const;

export const SPICE_LEVEL_OPTIONS = [
  { value: "none", label: "Sin preferencia" },
  { value: "mild", label: "Suave" },
  { value: "medium", label: "Medio" },
  { value: "hot", label: "Picante" },
] as const;

export const MARKETING_CHANNEL_OPTIONS = [
  { value: "whatsapp", label: "WhatsApp" },
  { value: "email", label: "Correo" },
  { value: "push", label: "Notificaciones" },
] as const;

/** The most entries that each list holds. */
export const profileListLimits = { dietaryTags: 8, allergens: 20, favoriteProductIds: 30, channels: 3 };

/**
 * Used both as the limit of the text field and when a profile is read, so a note that fits the
 * form isn't shortened later.
 */
export const LONGEST_SERVICE_NOTE = 240;
const LONGEST_TIME = 50;

/**
 * Entries are cleaned before duplicates go, so "maní" and " maní " become one. The cut comes last,
 * so blanks and repeats don't use up places.
 */
const cleanTextList = (list: unknown, { most, length }: { most: number; length: number }): string[] =>
  [...new Set(asArray(list).map((entry) => sanitizePlainText(entry, length)))].filter(Boolean).slice(0, most);

/**
 * Only the boolean `true` counts, and `isAllowed` can overrule it. The version is the one passed
 * in, not one found in the stored data.
 */
function readConsent(stored: unknown, version: string, isAllowed = true): Consent {
  const { accepted: given, acceptedAt, revokedAt } = toFields(stored);
  const accepted = isAllowed && given === true;
  return {
    accepted,
    version: accepted ? version : "",
    acceptedAt: accepted ? sanitizePlainText(acceptedAt, LONGEST_TIME) : "",
    revokedAt: accepted ? "" : sanitizePlainText(revokedAt, LONGEST_TIME),
  };
}

/** Whatever is stored, nothing shows without the consent that it needs. */
export function normalizeRestaurantCustomerProfile(stored: unknown): RestaurantCustomerProfile {
  const profile = toFields(stored);
  const preferenceConsent = readConsent(profile.preferenceConsent, "restaurant-preferences-v1");
  const isKept = preferenceConsent.accepted;
  // Has to follow the first consent, because `isKept` decides whether this one may count at all.
  const marketing = readConsent(profile.marketingConsent, "restaurant-marketing-v1", isKept);
  const { channels } = toFields(profile.marketingConsent);
  // The name serves both as the field of the profile and as the key of its limit, so the two must
  // be spelled alike.
  const readList = (name: keyof typeof profileListLimits, length: number) =>
    isKept ? cleanTextList(profile[name], { most: profileListLimits[name], length }) : [];
  const readText = (value: unknown, length: number) => (isKept ? sanitizePlainText(value, length) : "");
  // A revision of 3.7 becomes 3, while a negative one or one that is no number becomes 0.
  // `updatedAt` is kept even without consent.
  return {
    version: "restaurant-customer-profile-v1",
    revision: Math.max(0, Math.trunc(Number(profile.revision)) || 0),
    preferenceConsent,
    marketingConsent: { ...marketing, channels: marketing.accepted ? readChannels(channels) : [] },
    dietaryTags: readList("dietaryTags", 30),
    allergens: readList("allergens", 60),
    favoriteProductIds: readList("favoriteProductIds", 120),
    seatingPreference: readText(profile.seatingPreference, 30) || "none",
    spiceLevel: readText(profile.spiceLevel, 20) || "none",
    serviceNotes: readText(profile.serviceNotes, LONGEST_SERVICE_NOTE),
    updatedAt: sanitizePlainText(profile.updatedAt, LONGEST_TIME),
  };
}

/**
 * Cuts to three first and drops unknown channels afterwards: "sms", "push", "email", "whatsapp"
 * gives "push" and "email".
 */
const readChannels = (stored: unknown): string[] =>
  cleanTextList(stored, { most: profileListLimits.channels, length: 20 }).filter((channel) =>
    MARKETING_CHANNEL_OPTIONS.some(({ value }) => value === channel),
  );
