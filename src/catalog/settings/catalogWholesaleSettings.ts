import {
  limitDiscountPercent,
  limitMinimumQuantity,
  normalizeCatalogWholesaleSettings,
  WHOLESALE_PRICING_MODES,
  type WholesalePricingMode,
} from "../../goods/model/wholesaleSettings";
import type { NumberEntry, SettingsGroup } from "../../store-settings/settingsGroup";

/** The second catalog of a store, for those who buy to sell. */
export interface CatalogWholesaleValues {
  catalogWholesaleEnabled: boolean;
  catalogWholesalePricingConfigured: boolean;
  catalogWholesalePricingMode: WholesalePricingMode;
  catalogWholesaleDiscountPercent: NumberEntry;
  catalogWholesaleMinimumQuantity: NumberEntry;
  catalogWholesaleOnlinePaymentsEnabled: boolean;
  /** Asked for once, with the next save: the store's record doesn't have it. */
  catalogWholesalePublishAllProducts: boolean;
}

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
  write: ({ catalogWholesalePublishAllProducts: _asked, ...values }, store) => ({
    ...values,
    catalogWholesaleEnabled: store.catalogEnabled === true && values.catalogWholesaleEnabled,
    // Where the wholesale catalog is closed, nobody was asked to mend them.
    catalogWholesaleDiscountPercent: limitDiscountPercent(readEntry(values.catalogWholesaleDiscountPercent)),
    catalogWholesaleMinimumQuantity: limitMinimumQuantity(readEntry(values.catalogWholesaleMinimumQuantity)),
  }),
};

const readEntry = (entry: NumberEntry) => (entry === "" ? Number.NaN : Number(entry));

type WholesaleForm = CatalogWholesaleValues & { catalogEnabled: boolean };

const isOpen = ({ catalogEnabled, catalogWholesaleEnabled }: WholesaleForm) =>
  catalogEnabled && catalogWholesaleEnabled;

const isDiscounted = (form: WholesaleForm) =>
  isOpen(form) && form.catalogWholesalePricingMode === WHOLESALE_PRICING_MODES.GLOBAL_DISCOUNT;

export function hasWrongDiscount(form: WholesaleForm): boolean {
  const percent = readEntry(form.catalogWholesaleDiscountPercent);
  return isDiscounted(form) && limitDiscountPercent(percent) !== percent;
}

export function hasWrongMinimum(form: WholesaleForm): boolean {
  const units = readEntry(form.catalogWholesaleMinimumQuantity);
  return isOpen(form) && form.catalogWholesaleOnlinePaymentsEnabled && limitMinimumQuantity(units) !== units;
}

/** Every product is to be sold wholesale, at the one discount. */
export const wantsAllWholesale = (form: WholesaleForm) => isDiscounted(form) && form.catalogWholesalePublishAllProducts;
