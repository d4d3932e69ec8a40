import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, sanitizePlainText, toLowerText } from "../../core/rules/text";

/** The texts for what a connector can do. Some only have their technical name. */
export const shippingCapabilityLabels = {
  quotes: "Cotiza",
  labels: "Guías",
  tracking: "Tracking",
  webhooks: "webhooks",
  cash_on_delivery: "Contraentrega",
  pickups: "Recolección",
  drop_off_points: "drop_off_points",
  cancellation: "Cancelación",
  manifests: "Manifiestos",
  insurance: "insurance",
  returns: "Devoluciones",
  multi_parcel: "Multipaquete",
  international: "Internacional",
  customs: "Aduanas",
  address_validation: "address_validation",
  pdf_label: "PDF",
  png_label: "PNG",
  zpl_label: "ZPL",
};

type ShippingCapability = keyof typeof shippingCapabilityLabels;

export const shippingCapabilities = Object.keys(shippingCapabilityLabels) as readonly ShippingCapability[];

const CATEGORIES = ["aggregator", "direct", "certified"] as const;
const STATUSES = ["available", "sandbox", "planned", "disabled"] as const;
const AUTH_TYPES = ["credentials", "api_key", "oauth2", "remote_connector"] as const;

/** Stands for all countries. */
export const ANY_COUNTRY = "XX";

/** The description of a connector to carriers. */
export interface CarrierDescriptor {
  schemaVersion: 2;
  apiVersion: string;
  id: string;
  displayName: string;
  /** The level from 1, a service for many carriers, to 3, a connector that Quorvi certifies. */
  level: number;
  category: (typeof CATEGORIES)[number];
  status: (typeof STATUSES)[number];
  /** How a store signs in to the connector. */
  authType: (typeof AUTH_TYPES)[number];
  countries: string[];
  capabilities: ShippingCapability[];
  /** The addresses of the site and the documentation. Each is empty unless it is secure. */
  websiteUrl: string;
  documentationUrl: string;
  /** The name of the store's feature flag that can hide the connector. */
  featureFlag: string;
  /** True when the connector is only shown while its flag is on. */
  requiresFeatureFlag: boolean;
  requiresCertification: boolean;
}

/** Returns a country code of two capital letters. Anything else stands for all countries. */
export function normalizeCountryCode(code: unknown = "CO"): string {
  const letters = sanitizePlainText(code, 2).toUpperCase();
  return /^[A-Z]{2}$/.test(letters) ? letters : ANY_COUNTRY;
}

/** Completes the description that a server or the registry gives of a connector. */
export function normalizeCarrierDescriptor(given: unknown): CarrierDescriptor {
  const fields = toFields(given);
  return {
    schemaVersion: 2,
    apiVersion: sanitizePlainText(fields.apiVersion, 20) || "1",
    id: readId(fields.id),
    displayName: sanitizePlainText(firstText(fields.displayName, fields.name), 80),
    level: readLevel(fields.level),
    category: pick(CATEGORIES, fields.category) ?? "certified",
    status: pick(STATUSES, fields.status) ?? "planned",
    authType: pick(AUTH_TYPES, fields.authType) ?? "api_key",
    countries: Array.isArray(fields.countries)
      ? unique(fields.countries.map((code) => normalizeCountryCode(code)))
      : [ANY_COUNTRY],
    capabilities: readCapabilities(fields.capabilities),
    websiteUrl: readSecureAddress(fields.websiteUrl),
    documentationUrl: readSecureAddress(fields.documentationUrl),
    featureFlag: sanitizePlainText(fields.featureFlag, 100),
    requiresFeatureFlag: fields.requiresFeatureFlag === true,
    requiresCertification: fields.requiresCertification === true,
  };
}

const unique = <Item>(items: Item[]) => [...new Set(items)];

const pick = <Choice extends string>(choices: readonly Choice[], value: unknown) =>
  choices.find((choice) => choice === value);

function readId(value: unknown): string {
  return sanitizePlainText(value, 120)
    .replace(/[^\w.:]+/g, "-")
    .replace(/^-|-$/g, "");
}

function readLevel(value: unknown): number {
  const level = Math.round(Number(value ?? Number.NaN));
  return Number.isNaN(level) ? 2 : Math.min(3, Math.max(1, level));
}

/** Reads the capabilities from a list or from a record of flags. */
function readCapabilities(value: unknown): ShippingCapability[] {
  const names = isRecord(value) ? Object.keys(value).filter((name) => value[name] === true) : asArray(value);
  const given = unique(names.map((name) => toLowerText(sanitizePlainText(name, 60))));
  return given.flatMap((name) => pick(shippingCapabilities, name) ?? []);
}

function readSecureAddress(value: unknown): string {
  const address = sanitizePlainText(value, 300);
  return /^https:\/\//i.test(address) ? address : "";
}
