/*
 * Finds the first reason why a settings form can't be saved. Each check in the list either returns
 * a text for the person or a false value, and findSettingsFault stops at the first text. The
 * checks only read the form and the account's stores, so they can run before anything is uploaded
 * or written.
 */
import { hasUnusableNumber } from "../../catalog/settings/catalogContactSettings";
import { hasWrongDiscount, hasWrongMinimum } from "../../catalog/settings/catalogWholesaleSettings";
import { areTooLongForBuyers } from "../../catalog/settings/policiesSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { findStoreWithSameName } from "../../core/settings/storeAddresses";
import type { StoreSettingsForm } from "./storeSettingsForm";

interface CheckedSettings {
  form: StoreSettingsForm;
  storeId: string;
  /** All stores of the account. */
  stores: readonly StoreRecord[];
  restaurantMode: boolean;
}

interface SettingsCheck {
  /** The id of the section with the fault, since the person may have opened another one. */
  sectionId?: string;
  /** Returns what has to be corrected, or a false value. */
  findFault: (settings: CheckedSettings) => string | false;
}

/** The checks in their order. Only the first fault is shown. */
const checks: readonly SettingsCheck[] = [
  {
    // Spaces alone count as no name. This check comes first, so the comparison with other stores'
    // names never sees an empty one.
    findFault: ({ form, restaurantMode }) =>
      !form.name.trim() && `El nombre ${restaurantMode ? "del restaurante" : "de la tienda"} es obligatorio`,
  },
  {
    sectionId: "catalogo",
    findFault: ({ form }) => hasUnusableNumber(form) && "Revisa los números de WhatsApp e incluye el código del país.",
  },
  {
    // The store's own id is passed along because `stores` contains this store too, and its
    // unchanged name mustn't count as taken.
    findFault: ({ form, storeId, stores, restaurantMode }) =>
      findStoreWithSameName(stores, form.name, storeId) !== null &&
      (restaurantMode
        ? "Ya existe un restaurante con ese nombre. Usa uno diferente para evitar conflictos en el menú digital y sus enlaces."
        : "Ya existe una tienda con ese nombre. Usa uno diferente para evitar conflictos en catalogo y formularios."),
  },
  {
    sectionId: "catalogo",
    findFault: ({ form }) => hasWrongDiscount(form) && "Ingresa un porcentaje mayorista entre 1 y 95.",
  },
  {
    sectionId: "catalogo",
    // Fractions are refused as well: "2.5" lies in the range but gets this message.
    findFault: ({ form }) => hasWrongMinimum(form) && "Ingresa una cantidad minima entre 1 y 9999.",
  },
  {
    sectionId: "catalogo",
    // Restaurants skip this check, however long their text is.
    findFault: ({ form, restaurantMode }) =>
      !restaurantMode &&
      areTooLongForBuyers(form) &&
      "El texto de las políticas es demasiado largo: acórtalo para poder publicar el catálogo.",
  },
];

export function findSettingsFault(settings: CheckedSettings): { fault: string; sectionId?: string } | undefined {
  for (const { findFault, sectionId } of checks) {
    const fault = findFault(settings);
    if (fault) return { fault, sectionId };
  }
  return undefined;
}
