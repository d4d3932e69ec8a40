import { isColombiaStore } from "../../core/rules/storeCountry";
import { sanitizePlainText } from "../../core/rules/text";
import { readSwitches, type SettingsGroup } from "../../store-settings/settingsGroup";
import { getShippingOrigin } from "../quotes/shippingOrigin";

/**
 * The place from which the store sends its parcels. The code is missing for a city that wasn't chosen from the list of
 * municipalities.
 */
export interface WarehouseValues {
  shippingOriginAddress: string;
  shippingOriginCity: string;
  shippingOriginDepartment: string;
  shippingOriginCode: string;
  shippingOriginLabel: string;
}

export interface ShippingValues extends WarehouseValues {
  /** True when the sale screen asks carriers for prices through 99Envios. */
  envios99Enabled: boolean;
}

export const shippingSettings: SettingsGroup<ShippingValues> = {
  read(store) {
    // Older stores have their warehouse in another form, from which carriers are asked for prices.
    const { address, city, department, code, label } = getShippingOrigin(store);
    return {
      ...readSwitches(store, { envios99Enabled: false }),
      shippingOriginAddress: address,
      shippingOriginCity: city,
      shippingOriginDepartment: department,
      shippingOriginCode: code,
      shippingOriginLabel: label,
    };
  },
  write: ({ envios99Enabled, ...warehouse }, store) => ({
    shippingOriginAddress: sanitizePlainText(warehouse.shippingOriginAddress, 180),
    shippingOriginCity: sanitizePlainText(warehouse.shippingOriginCity, 80),
    shippingOriginDepartment: sanitizePlainText(warehouse.shippingOriginDepartment, 80),
    shippingOriginCode: sanitizePlainText(warehouse.shippingOriginCode, 40),
    shippingOriginLabel: sanitizePlainText(warehouse.shippingOriginLabel, 140),
    ...(isColombiaStore(store) && { envios99Enabled }),
  }),
};
