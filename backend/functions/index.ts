import { type ImportSurroundings, PUBLIC_SITES } from "../catalogImport/readBatch";
import type { FunctionGroup } from "../functionCall";
import { accountDeletionFunctions } from "./accountDeletion";
import { accountStoreFunctions } from "./accountStores";
import { accountTrashFunctions } from "./accountTrash";
import { catalogAnalyticsFunctions } from "./catalogAnalytics";
import { catalogCheckoutFunctions } from "./catalogCheckout";
import { createCatalogImportFunctions } from "./catalogImport";
import { catalogOrderFunctions } from "./catalogOrders";
import { catalogPaymentSettingsFunctions } from "./catalogPaymentSettings";
import { catalogPaymentFunctions } from "./catalogPayments";
import { customerFormFunctions } from "./customerForms";
import { deviceAdministrationFunctions } from "./deviceAdministration";
import { importFunctions } from "./imports";
import { inventoryFunctions } from "./inventory";
import { invitedDeviceFunctions } from "./invitedDevices";
import { invoiceScanFunctions } from "./invoiceScans";
import { mercadoLibreFunctions } from "./mercadoLibre";
import { notificationFunctions } from "./notifications";
import { orderTrackingFunctions } from "./orderTracking";
import { restaurantAccountingFunctions } from "./restaurantAccounting";
import { restaurantAccountFunctions } from "./restaurantAccounts";
import { restaurantAggregatorFunctions } from "./restaurantAggregators";
import { restaurantCateringFunctions } from "./restaurantCatering";
import { restaurantDeliveryFunctions } from "./restaurantDelivery";
import { restaurantDinerFunctions } from "./restaurantDiners";
import { restaurantGuestFlowFunctions } from "./restaurantGuestFlow";
import { restaurantMenuFunctions } from "./restaurantMenu";
import { restaurantOrderNoticeFunctions } from "./restaurantOrderNotices";
import { restaurantOrderFunctions } from "./restaurantOrders";
import { restaurantReportFunctions } from "./restaurantReports";
import { restaurantShiftFunctions } from "./restaurantShifts";
import { restaurantTableFunctions } from "./restaurantTables";
import { shippingFunctions } from "./shipping";
import { shippingConnectorFunctions } from "./shippingConnectors";
import { shippingGuideFunctions } from "./shippingGuides";
import { supplierPurchaseFunctions } from "./supplierPurchases";
import { supportFunctions } from "./support";
import { teamChatFunctions } from "./teamChats";
import { whatsappFunctions } from "./whatsapp";

/**
 * Returns all functions that the application calls, by name. They are the same in the local backend and on a Firebase
 * project.
 */
export function nameFunctions(surroundings = PUBLIC_SITES): ReadonlyMap<string, FunctionGroup[string]> {
  const named = new Map<string, FunctionGroup[string]>();
  for (const [name, run] of listFunctionGroups(surroundings).flatMap((group) => Object.entries(group))) {
    if (named.has(name)) throw new Error(`Two functions are called ${name}.`);
    named.set(name, run);
  }
  return named;
}

const listFunctionGroups = (surroundings: ImportSurroundings): FunctionGroup[] => [
  inventoryFunctions,
  importFunctions,
  supplierPurchaseFunctions,
  accountStoreFunctions,
  accountDeletionFunctions,
  accountTrashFunctions,
  deviceAdministrationFunctions,
  invitedDeviceFunctions,
  notificationFunctions,
  supportFunctions,
  teamChatFunctions,
  catalogPaymentFunctions,
  catalogOrderFunctions,
  catalogCheckoutFunctions,
  catalogPaymentSettingsFunctions,
  catalogAnalyticsFunctions,
  customerFormFunctions,
  mercadoLibreFunctions,
  orderTrackingFunctions,
  restaurantAccountingFunctions,
  restaurantAccountFunctions,
  restaurantDinerFunctions,
  restaurantMenuFunctions,
  restaurantOrderNoticeFunctions,
  restaurantOrderFunctions,
  restaurantReportFunctions,
  restaurantShiftFunctions,
  restaurantTableFunctions,
  restaurantDeliveryFunctions,
  restaurantCateringFunctions,
  restaurantAggregatorFunctions,
  restaurantGuestFlowFunctions,
  invoiceScanFunctions,
  shippingFunctions,
  shippingConnectorFunctions,
  createCatalogImportFunctions(surroundings),
  shippingGuideFunctions,
  whatsappFunctions,
];
