/** Something that is sold with a product, as the product's form holds it while it is typed. */
export interface AddonDraft {
  name: string;
  cost: string;
  price: string;
  image: string;
  images: readonly string[];
  /** "custom" is shown as "Personalizado": the buyer writes what it should be. */
  type: "fixed" | "custom";
  requiresDescription: boolean;
  minValue: string;
  maxValue: string;
  helpText: string;
}

/** The form returns to it after every save and every cancel. */
export const emptyAddonDraft: Readonly<AddonDraft> = {
  name: "",
  cost: "",
  price: "",
  image: "",
  images: [],
  type: "fixed",
  requiresDescription: false,
  minValue: "",
  maxValue: "",
  helpText: "",
};
