import type { StoreRecord } from "../../../core/rules/accountRecords";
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

/** Without products there is nothing for these to work on: they come back with the inventory, as they were. */
const OF_INVENTORY = { suppliersEnabled: true, weightSalesEnabled: true, wholesaleSalesEnabled: true };

function readModules(store: StoreRecord): Record<keyof typeof SWITCHES, boolean> {
  const modules = readSwitches(store, SWITCHES);
  const areAllOff = !modules.suppliersEnabled && !modules.weightSalesEnabled && !modules.wholesaleSalesEnabled;
  // Earlier versions switched them off with it.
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
