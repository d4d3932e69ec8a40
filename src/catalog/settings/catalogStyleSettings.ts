/*
 * Cleans the catalog's display style and slogan with one function for both reading and saving, so
 * a loaded record and an edited form follow the same rules.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { type CatalogDisplayStyle, normalizeCatalogDisplayStyle } from "../displayStyle";

export interface CatalogStyleValues {
  catalogDisplayStyle: CatalogDisplayStyle;
  /** The slogan below the store's name. Only the list style shows it. */
  catalogSlogan: string;
}

export const LONGEST_SLOGAN = 120;

/**
 * Trims before cutting, so spaces at the start don't use up the 120 characters.
 */
const read = ({ catalogDisplayStyle, catalogSlogan }: Fields) => ({
  catalogDisplayStyle: normalizeCatalogDisplayStyle(catalogDisplayStyle),
  catalogSlogan: toText(catalogSlogan).trim().slice(0, LONGEST_SLOGAN),
});

export const catalogStyleSettings: SettingsGroup<CatalogStyleValues> = {
  read: (store) => read({ ...store }),
  write: (values) => read({ ...values }),
};
