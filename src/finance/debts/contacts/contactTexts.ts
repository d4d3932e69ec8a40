/** The back layer of the form in which a contact is written down, whether for a new debt or in the contact book. */
export const CONTACT_LAYER = {
  backLayerId: "finance:debt-contact-picker",
  backLayerLabel: "Contacto del credito",
  backLayerPriority: 970,
};

export const countCredits = (count: number): string => `${count} credito${count === 1 ? "" : "s"}`;
export const countActive = (count: number): string => `${count} activo${count === 1 ? "" : "s"}`;
export const countPaid = (count: number): string => `${count} pagado${count === 1 ? "" : "s"}`;
