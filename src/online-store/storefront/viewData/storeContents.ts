import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

/**
 * The sections of a store without designed pages. Sections of designed pages with the same names show the same data.
 */
export type HomeSectionKey = PremiumStoreConfig["sections"]["sectionOrder"][number];

export const isPremiumStoreSectionEnabled = ({ sections }: PremiumStoreConfig, key: string): boolean =>
  key === "catalog" || sections.enabledSections.some((enabled) => enabled === key);

export const listPremiumStoreTestimonials = ({ testimonials }: PremiumStoreConfig) =>
  testimonials.filter(({ visible, name, text }) => visible && (name || text));

const POLICY_TITLES = {
  shipping: "Envios",
  returns: "Cambios y devoluciones",
  payments: "Pagos",
  privacy: "Privacidad",
  customNotes: "Notas de la tienda",
} as const satisfies Record<keyof PremiumStoreConfig["policies"], string>;

export const listPremiumStorePolicies = ({ policies }: PremiumStoreConfig) =>
  (Object.keys(POLICY_TITLES) as (keyof typeof POLICY_TITLES)[])
    .map((id) => ({ id, title: POLICY_TITLES[id], text: policies[id] }))
    .filter(({ text }) => text);

/** Returns null when the store tells nothing about its location. */
export function getPremiumStoreLocation({ location }: PremiumStoreConfig) {
  const { enabled, city, addressPublic, serviceArea, hours, mapUrl } = location;
  return enabled && [city, addressPublic, serviceArea, hours, mapUrl].some(Boolean) ? location : null;
}
