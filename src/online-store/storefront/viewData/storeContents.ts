import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

/** What a store without designed pages shows of itself, and what sections of the same names are filled with. */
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

/** Null for a store that says nothing of where it is. */
export function getPremiumStoreLocation({ location }: PremiumStoreConfig) {
  const { enabled, city, addressPublic, serviceArea, hours, mapUrl } = location;
  return enabled && [city, addressPublic, serviceArea, hours, mapUrl].some(Boolean) ? location : null;
}
