/** Why an ingredient is thrown away, or given. */
export const restaurantWasteReasons = [
  { value: "preparacion", label: "Preparación" },
  { value: "vencimiento", label: "Vencimiento" },
  { value: "daño", label: "Daño" },
  { value: "cortesia", label: "Cortesía" },
  { value: "otro", label: "Otro" },
] as const;

export type WasteReason = (typeof restaurantWasteReasons)[number]["value"];

export const LONGEST_WASTE_NOTE = 240;
