import { USUAL_STOCK_THRESHOLD } from "../../../notifications/stockThresholds";
import { type NumberEntry, readSwitches, type SettingsGroup } from "../../../store-settings/settingsGroup";

/** The parts of Quorvi that the store uses. */
const SWITCHES = {
  fiadosEnabled: false,
  importsEnabled: false,
  catalogEnabled: false,
  inventoryEnabled: true,
  suppliersEnabled: true,
  weightSalesEnabled: true,
  wholesaleSalesEnabled: true,
  customOrdersModuleHidden: false,
};

export interface ModuleValues extends Record<keyof typeof SWITCHES, boolean> {
  customOrdersEnabled: boolean;
  stockAlertThreshold: NumberEntry;
}

export const moduleSettings: SettingsGroup<ModuleValues> = {
  read: (store) => ({
    ...readSwitches(store, SWITCHES),
    customOrdersEnabled:
      typeof store.customOrdersEnabled === "boolean"
        ? store.customOrdersEnabled
        : store.customOrdersModuleHidden !== true,
    stockAlertThreshold: Number(store.stockAlertThreshold) || USUAL_STOCK_THRESHOLD,
  }),
  write: (values) => ({
    ...values,
    // Without products there is nothing for these to work on.
    suppliersEnabled: values.inventoryEnabled && values.suppliersEnabled,
    weightSalesEnabled: values.inventoryEnabled && values.weightSalesEnabled,
    wholesaleSalesEnabled: values.inventoryEnabled && values.wholesaleSalesEnabled,
    customOrdersEnabled: values.customOrdersEnabled && !values.customOrdersModuleHidden,
    stockAlertThreshold: Number(values.stockAlertThreshold) || USUAL_STOCK_THRESHOLD,
  }),
};
