import type { StoreRecord } from "../../../core/rules/accountRecords";
import { USUAL_STOCK_THRESHOLD } from "../../../notifications/stockThresholds";
import { type NumberEntry, readSwitches, type SettingsGroup } from "../../../store-settings/settingsGroup";

/** The parts of Quorvi that the store can use, with their defaults. */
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

/** The parts that only work with an inventory. They come back with it in the state that they had. */
const OF_INVENTORY = { suppliersEnabled: true, weightSalesEnabled: true, wholesaleSalesEnabled: true };

function readModules(store: StoreRecord): Record<keyof typeof SWITCHES, boolean> {
  const modules = readSwitches(store, SWITCHES);
  const areAllOff = !modules.suppliersEnabled && !modules.weightSalesEnabled && !modules.wholesaleSalesEnabled;
  // Earlier versions switched these off together with the inventory.
  return !modules.inventoryEnabled && areAllOff ? { ...modules, ...OF_INVENTORY } : modules;
}

export const moduleSettings: SettingsGroup<ModuleValues> = {
  read: (store) => ({
    ...readModules(store),
    customOrdersEnabled:
      typeof store.customOrdersEnabled === "boolean"
        ? store.customOrdersEnabled
        : store.customOrdersModuleHidden !== true,
    stockAlertThreshold: Number(store.stockAlertThreshold) || USUAL_STOCK_THRESHOLD,
  }),
  write: (values) => ({
    ...values,
    customOrdersEnabled: values.customOrdersEnabled && !values.customOrdersModuleHidden,
    stockAlertThreshold: Number(values.stockAlertThreshold) || USUAL_STOCK_THRESHOLD,
  }),
};
