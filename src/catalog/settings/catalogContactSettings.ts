import type { SettingsGroup } from "../../admin/settings/settingsGroup";
import { toText } from "../../core/rules/text";

export interface CatalogContactValues {
  /** With which buyers begin when they write to the store. */
  catalogContactMessage: string;
}

export const USUAL_CONTACT_MESSAGE = "Hola, quiero más información";

export const catalogContactSettings: SettingsGroup<CatalogContactValues> = {
  read: (store) => ({ catalogContactMessage: toText(store.catalogContactMessage) || USUAL_CONTACT_MESSAGE }),
  write: ({ catalogContactMessage }) => ({ catalogContactMessage: catalogContactMessage || USUAL_CONTACT_MESSAGE }),
};
