/*
 * Translates the wholesale settings between the store's record and the form, and decides which of
 * the form's entries are wrong. Reading fills the form from normalized settings, and saving limits
 * the numbers again. The checks use the same limits but apply only while the fields concerned are
 * in use.
 */
import {
  limitDiscountPercent,
  limitMinimumQuantity,
  normalizeCatalogWholesaleSettings,
  WHOLESALE_PRICING_MODES,
  type WholesalePricingMode,
} from "../../goods/model/wholesaleSettings";
import type { NumberEntry, SettingsGroup } from "../../store-settings/settingsGroup";

/** The settings of a store's second catalog, for resellers. */
export interface CatalogWholesaleValues {
  catalogWholesaleEnabled: boolean;
  catalogWholesalePricingConfigured: boolean;
  catalogWholesalePricingMode: WholesalePricingMode;
  catalogWholesaleDiscountPercent: NumberEntry;
  catalogWholesaleMinimumQuantity: NumberEntry;
  catalogWholesaleOnlinePaymentsEnabled: boolean;
  /** Requests an action with the next save. It isn't stored on the store's record. */
  catalogWholesalePublishAllProducts: boolean;
}

/**
 * The request to publish all products starts as false at each reading and is taken out when
 * writing, so it lasts no longer than the form.
 */
export const catalogWholesaleSettings: SettingsGroup<CatalogWholesaleValues> = {
  read: (store) => {
    const settings = normalizeCatalogWholesaleSettings(store);
    return {
      catalogWholesaleEnabled: settings.enabled,
      catalogWholesalePricingConfigured: settings.pricingConfigured,
      catalogWholesalePricingMode: settings.pricingMode,
      catalogWholesaleDiscountPercent: settings.discountPercent,
      catalogWholesaleMinimumQuantity: settings.minimumQuantity,
      catalogWholesaleOnlinePaymentsEnabled: settings.onlinePaymentsEnabled,
      catalogWholesalePublishAllProducts: false,
    };
  },
  // The fields after the spread replace the form's values, so their order matters. A store whose
  // catalog is closed is saved with its wholesale catalog off, even if the form still has it on.
  write: ({ catalogWholesalePublishAllProducts: _asked, ...values }, store) => ({
    ...values,
    catalogWholesaleEnabled: store.catalogEnabled === true && values.catalogWholesaleEnabled,
    // Invalid values are limited here, because the form doesn't ask to correct them while the wholesale catalog is off.
    catalogWholesaleDiscountPercent: limitDiscountPercent(readEntry(values.catalogWholesaleDiscountPercent)),
    catalogWholesaleMinimumQuantity: limitMinimumQuantity(readEntry(values.catalogWholesaleMinimumQuantity)),
  }),
};

/**
 * `Number("")` would be 0, so an empty field becomes NaN instead and isn't taken for a typed zero.
 */
const readEntry = (entry: NumberEntry) => (entry === "" ? Number.NaN : Number(entry));

type WholesaleForm = CatalogWholesaleValues & { catalogEnabled: boolean };

const isOpen = ({ catalogEnabled, catalogWholesaleEnabled }: WholesaleForm) =>
  catalogEnabled && catalogWholesaleEnabled;

const isDiscounted = (form: WholesaleForm) =>
  isOpen(form) && form.catalogWholesalePricingMode === WHOLESALE_PRICING_MODES.GLOBAL_DISCOUNT;

/**
 * An entry is wrong when limiting changes it: if 120 is limited to 95, the two differ. An empty
 * field is wrong too, because NaN differs from every number and from itself.
 */
export function hasWrongDiscount(form: WholesaleForm): boolean {
  const percent = readEntry(form.catalogWholesaleDiscountPercent);
  return isDiscounted(form) && limitDiscountPercent(percent) !== percent;
}

/**
 * Compares like `hasWrongDiscount`, but in either pricing mode, and only while online payments are
 * allowed.
 */
export function hasWrongMinimum(form: WholesaleForm): boolean {
  const units = readEntry(form.catalogWholesaleMinimumQuantity);
  return isOpen(form) && form.catalogWholesaleOnlinePaymentsEnabled && limitMinimumQuantity(units) !== units;
}

/** Returns true when all products should be sold wholesale, with the same discount. */
export const wantsAllWholesale = (form: WholesaleForm) => isDiscounted(form) && form.catalogWholesalePublishAllProducts;
