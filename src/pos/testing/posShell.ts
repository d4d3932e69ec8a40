/*
 * Builds the surroundings that the sale screen expects, filled with defaults so that a test names
 * only what it depends on. The data holds no records, the settings describe one plain shop, and
 * the actions do nothing or answer with fixed values. createTestShell lays a test's changes over
 * these three sets, one key at a time, and returns new outer objects. The values inside are shared
 * by all shells, so a test should pass its own list instead of pushing into a default one.
 */
import { defaultCustomOrderStatuses } from "../../sales/customOrders/customOrderStatuses";
import { normalizeReceiptPrintSettings } from "../../sales/receipts/paper/printSettings";
import type { PosActions, PosData, PosSettings, PosShell } from "../sale/posShell";
import type { TableList } from "../tableService/tableService";

/**
 * The full PosData type, not a Partial, makes the type check demand a default here as soon as the
 * type gains a required field.
 */
const emptyData: PosData = {
  activeInventory: [],
  activeCustomers: [],
  storeSales: [],
  allSales: [],
  storeFinances: [],
  orders: [],
  layaways: [],
  discountRequests: [],
  shifts: [],
  areShiftsKnown: true,
  authorizationLogs: [],
  catalogOrders: [],
  catalogInboxOpenRequest: null,
  requestedDialog: null,
  orderEditRequest: null,
  invoiceCart: null,
  restaurantSettlement: null,
  envios99ConnectRequestedAt: 0,
};

/**
 * The cashier's limit of 10 lies below the visible maximum of 20, so 15 is on offer yet above that
 * limit without any change of settings.
 */
const shopSettings: PosSettings = {
  activeStoreId: "store",
  shippingOwnerUid: "owner",
  storeName: "Café Alma",
  storeAddress: "Calle 45 # 13-20",
  storeLogo: "",
  storeLogoSources: [],
  receiptPrintSettings: normalizeReceiptPrintSettings({}),
  selectedProfile: null,
  cashierMode: false,
  sellerMode: false,
  restaurantMode: false,
  tableServiceEnabled: false,
  haveTablesNews: false,
  counterServiceEnabled: true,
  fiadosEnabled: true,
  inventoryEnabled: true,
  canCreateInventoryFromScan: true,
  cardSurchargeEnabled: false,
  cardSurchargePercent: 0,
  scannerModeSetting: "barcode",
  discountMaxVisible: 20,
  discountStep: 5,
  discountManualEnabled: true,
  cashierMaxDiscount: 10,
  restaurantDiscountsEnabled: true,
  restaurantPaymentMethods: ["Efectivo", "Tarjeta", "Transferencia"],
  requireCustomerForShipping: true,
  freeShippingEnabled: false,
  envios99Enabled: false,
  isEnvios99Connected: false,
  shippingOrigin: null,
  isOnline: true,
  cloudSyncEnabled: true,
  electronicInvoiceEnabled: false,
  invoiceProvider: "",
  photoAspectRatio: "1:1",
  customOrdersEnabled: true,
  customOrderStatuses: defaultCustomOrderStatuses,
  promotionCampaigns: [],
  promotionCampaignsEnabled: false,
  promotionOffersTitle: "Ofertas del día",
  backdatedSaleDate: "",
};

const noTables: TableList = {
  tables: [],
  transferTargets: [],
  canTransfer: false,
  canCorrect: false,
  canServe: false,
  copy: "",
};

/**
 * Actions that return nothing stay silent. Those with a result need one of the right shape, since
 * callers may wait for it or read from it.
 */
const silentActions: PosActions = {
  showNotification() {},
  setConfirmDialog() {},
  onRestaurantSettlementCompleted() {},
  onRestaurantSettlementDropped() {},
  onOpenOrders() {},
  onAutoGenerateShippingGuide() {},
  onEditOrderAtDoor() {},
  onOpenFullProductCreate() {},
  onOpenCardSurchargeConfig() {},
  onEditShippingOrigin() {},
  onSetBackdatedSaleDate() {},
  onClearBackdatedSaleDate() {},
  onPromotionCampaignsChange: async () => {},
  onOrderEditRequestResolved() {},
  onRefreshCatalogOrders: async () => 0,
  onCatalogOrderDeleted() {},
  onCatalogOrderUpdated() {},
  onCatalogInboxOpenRequestConsumed() {},
  onRequestedDialogOpened() {},
  // Answers true, unlike the silent actions around it, because its caller gets a boolean back.
  onInvoiceCartTaken: () => true,
  onEnvios99ConnectOpened() {},
  onEnvios99AccountConnected() {},
  tableService: {
    listTables: async () => noTables,
    // Reports the ticket as kept and not tried, so a test about a ticket that arrives has to bring
    // its own tableService.
    sendTicket: async () => ({ kind: "kept", wasTried: false }),
    keepTicket: async () => {},
    transferTable: async () => ({ id: "", name: "" }),
    relocateTable: async () => {},
    correctOrder: async () => {},
    markServed: async () => {},
    settleCall: async () => {},
  },
  // The customer is spread last, so an id it brings along replaces "new-customer".
  onPersistCustomer: async (customer) => ({ id: "new-customer", ...customer }),
  saveCustomOrderLocalFirst: async () => {},
  onLocalInventoryPlanApplied() {},
  onLocalSaleCreated() {},
  onLocalOrderCreated() {},
  onLocalLayawayCreated() {},
  onLocalFinanceCreated() {},
  onLocalTransactionCommitted() {},
  onRefreshRecords() {},
  onRemoteInventoryProductsMissing() {},
  onCloudRecordsWritten() {},
  onCloudRecordDeleted() {},
  onCreditNeededInCloud: async () => {},
  onProductNeededInCloud: async () => {},
  onAuthorizationRequested() {},
  onInventoryThresholdNotification() {},
  onOrderNotification() {},
  onCustomOrderNotification() {},
  onShippingNotification() {},
  onRemoteOperationalModulesChanged() {},
};

interface ShellChanges {
  data?: Partial<PosData>;
  settings?: Partial<PosSettings>;
  actions?: Partial<PosActions>;
}

/** What surrounds the sale screen: an empty shop without any application, as far as nothing else is said. */
export function createTestShell({ data, settings, actions }: ShellChanges = {}): PosShell {
  // The merge is one level deep. Passing actions with a tableService replaces that whole object,
  // so it must contain every method the test reaches. A key given as undefined also overrides its
  // default.
  return {
    data: { ...emptyData, ...data },
    settings: { ...shopSettings, ...settings },
    actions: { ...silentActions, ...actions },
  };
}
