/*
 * Turns a store's record into the settings that the point of sale reads. The restaurant, cart and
 * promotion parts are read first through their own modules, and the returned object combines them
 * with fields taken from the record itself. Nothing is written here, so a change to the record
 * shows only when it is read again.
 */
import { normalizePhotoAspectRatio } from "../../../catalog/displayStyle";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { readRawRestaurantSettings } from "../../../core/rules/restaurantMode";
import { isColombiaStore } from "../../../core/rules/storeCountry";
import { toText } from "../../../core/rules/text";
import { limitPercent } from "../../../pos/cart/discountApproval";
import { readStorePromotions } from "../../../pos/promotions/promotionCampaigns";
import type { PosSettings } from "../../../pos/sale/posShell";
import { cartSettings } from "../../../pos/settings/cartSettings";
import { resolveRestaurantOperatingModel } from "../../../restaurant/settings/operatingModel";
import {
  getRestaurantPosPaymentLabels,
  normalizeRestaurantPaymentSettings,
} from "../../../restaurant/settings/paymentSettings";
import { sellsAtCounter } from "../../../restaurant/settings/serviceModes";
import { getStoreCustomOrderStatuses } from "../../../sales/customOrders/customOrderStatuses";
import { normalizeReceiptPrintSettings } from "../../../sales/receipts/paper/printSettings";
import { listReceiptLogoCandidates } from "../../../sales/receipts/picture/receiptLogoCandidates";
import { isEnvios99AccountConnected } from "../../../shipping/account/envios99Connection";
import { getShippingOrigin } from "../../../shipping/quotes/shippingOrigin";

/**
 * Leaves out what this reader doesn't supply, such as the selected profile, the network's state,
 * the modes and the permissions. The caller has to add the required ones to get whole PosSettings.
 */
type StoreSettings = Omit<
  PosSettings,
  | "selectedProfile"
  | "isOnline"
  | "cloudSyncEnabled"
  | "shippingOwnerUid"
  | "restaurantMode"
  | "menu"
  | "sellerMode"
  | "inventoryEnabled"
  | "fiadosEnabled"
  | "customOrdersEnabled"
  | "canCreateInventoryFromScan"
  | "canOpenOrders"
  | "seesCatalogOrders"
  | "backdatedSaleDate"
  | "haveTablesNews"
>;

/** How the store sells, with what holds where its record says nothing. */
export function readPosSettings(store: StoreRecord): StoreSettings {
  const restaurant = toFields(readRawRestaurantSettings(store));
  // Table service comes from the resolved operating model and counter service from sellsAtCounter,
  // both given the same raw fields. The two can be off together: a record with tableService and
  // counterService set to false leaves nobody to serve.
  const { tableService } = resolveRestaurantOperatingModel(restaurant).capabilities;
  // The amounts pass through Number below. A discountStep of 0, or one that isn't a number,
  // becomes 5, because 0 and NaN are both falsy.
  const cart = cartSettings.read(store);
  // Spread late into the result, so a promotion field would win over one of the same name above
  // it. The campaigns' flag is worked out from the list: one campaign is enough to turn it on.
  const promotions = readStorePromotions(store);
  // Flags compared with true stay off when the record says nothing. paysForGuides is turned round:
  // it is on only when the stored automatic discount is exactly false, so a missing value leaves
  // it off too. A store without a name, or with an empty one, appears as Quorvi.
  return {
    activeStoreId: store.id,
    storeName: store.name || "Quorvi",
    storeAddress: store.address ?? "",
    storeLogo: readLogo(store),
    storeLogoSources: listReceiptLogoCandidates([store.customLogoAsset, store.customLogo]),
    receiptPrintSettings: normalizeReceiptPrintSettings(store),
    cashierMode: store.cashierMode === true,
    tableServiceEnabled: tableService,
    counterServiceEnabled: sellsAtCounter(restaurant),
    cardSurchargeEnabled: cart.cardSurchargeEnabled,
    cardSurchargePercent: Number(cart.cardSurchargePercent),
    scannerModeSetting: cart.scannerMode,
    discountMaxVisible: limitPercent(Number(cart.discountMaxVisible)),
    discountStep: Number(cart.discountStep) || 5,
    discountManualEnabled: cart.discountManualEnabled,
    cashierMaxDiscount: limitPercent(Number(cart.cashierMaxDiscount)),
    restaurantDiscountsEnabled: normalizeRestaurantPaymentSettings(restaurant).discountsEnabled,
    restaurantPaymentMethods: getRestaurantPosPaymentLabels(restaurant),
    requireCustomerForShipping: cart.requireCustomerForShipping,
    freeShippingEnabled: cart.freeShippingEnabled,
    hasEnvios99: isColombiaStore(store),
    envios99Enabled: isColombiaStore(store) && store.envios99Enabled === true,
    isEnvios99Connected: isEnvios99AccountConnected(store.shipping99Connection),
    paysForGuides: store.cashOnDeliveryWalletAutoDiscount99Envios === false,
    shippingOrigin: getShippingOrigin(store),
    electronicInvoiceEnabled: store.electronicInvoiceEnabled === true,
    invoiceProvider: toText(store.invoiceProvider),
    photoAspectRatio: normalizePhotoAspectRatio(store.catalogPhotoAspectRatio),
    ...promotions,
    promotionCampaignsEnabled: promotions.promotionCampaigns.length > 0,
    customOrderStatuses: getStoreCustomOrderStatuses(store),
  };
}

/** The logo for receipts. One that the record itself contains is printed without a network. */
function readLogo({ customLogo, customLogoAsset }: StoreRecord): string {
  // The asset's dataUrl comes before its url, and both before customLogo. The || also passes over
  // empty texts, so an asset with an empty dataUrl still gives its url.
  const { dataUrl, url } = toFields(customLogoAsset);
  return toText(dataUrl || url || customLogo);
}
