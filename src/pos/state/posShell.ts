import type { TeamProfile } from "../../core/rules/profiles";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { PromotionCampaign } from "../promotions/promotionCampaigns";

/** A record of which the sale screen reads a few fields, each where it is used. */
interface StoreRow {
  id: string;
  storeId?: string;
  [field: string]: unknown;
}

/** What the store has. The lists are replaced when they change, never changed in place. */
export interface PosData {
  activeInventory: readonly InventoryProduct[];
  activeCustomers: readonly CustomerRecord[];
  storeSales: readonly StoreRow[];
  storeFinances: readonly StoreRow[];
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
  discountRequests: readonly StoreRow[];
  shifts: readonly StoreRow[];
  authorizationLogs: readonly StoreRow[];
  catalogOrders: readonly StoreRow[];
}

export interface PosSettings {
  activeStoreId: string;
  shippingOwnerUid: string;
  storeName: string;
  storeAddress: string;
  selectedProfile: TeamProfile | null;
  /** A profile opens a turn before it sells. */
  cashierMode: boolean;
  /** The profile sells for a cashier, who takes the money. */
  sellerMode: boolean;
  restaurantMode: boolean;
  tableServiceEnabled: boolean;
  counterServiceEnabled: boolean;
  fiadosEnabled: boolean;
  inventoryEnabled: boolean;
  canCreateInventoryFromScan: boolean;
  cardSurchargeEnabled: boolean;
  cardSurchargePercent: number;
  scannerModeSetting: string;
  discountMaxVisible: number;
  discountStep: number;
  discountManualEnabled: boolean;
  cashierMaxDiscount: number;
  /** Restaurants decide whether there are discounts at all. */
  restaurantDiscountsEnabled: boolean;
  /** Labels of the accepted methods, in restaurants; empty for all. */
  restaurantPaymentMethods: readonly string[];
  requireCustomerForShipping: boolean;
  freeShippingEnabled: boolean;
  envios99Enabled: boolean;
  isOnline: boolean;
  photoAspectRatio: "1:1" | "3:4";
  customOrdersEnabled: boolean;
  promotionCampaigns: readonly PromotionCampaign[];
  promotionCampaignsEnabled: boolean;
  /** The day that the next sale is recorded under, as YYYY-MM-DD; empty for today. */
  backdatedSaleDate: string;
}

/** What the sale screen asks of the application around it. */
export interface PosActions {
  showNotification: (text: string, type?: "success" | "error" | "warning" | "info") => void;
  onOpenOrders: () => void;
  /** With the code that no product has, or "__new__". */
  onOpenFullProductCreate: (code: string) => void;
  onPersistCustomer: (customer: Partial<CustomerRecord>) => Promise<CustomerRecord>;
}

export interface PosShell {
  data: PosData;
  settings: PosSettings;
  actions: PosActions;
}
