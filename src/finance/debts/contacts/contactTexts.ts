/** The back layers of the contact editor: one opens from the form of a new debt, the other from the contact book. */
export const CONTACT_LAYER = {
  backLayerId: "finance:debt-contact-picker",
  backLayerLabel: "Contacto del credito",
  backLayerPriority: 970,
};

export const countCredits = (count: number): string => `${count} credito${count === 1 ? "" : "s"}`;
export const countActive = (count: number): string => `${count} activo${count === 1 ? "" : "s"}`;
export const countPaid = (count: number): string => `${count} pagado${count === 1 ? "" : "s"}`;
