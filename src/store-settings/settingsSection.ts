import type { StoreRecord } from "../core/rules/accountRecords";
import type { StoreRow } from "../core/rules/storeRow";
import type { InventoryProduct } from "../goods/model/productRecord";
import type { ConfirmRequest } from "../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../ui/feedback/notification";

/** What the shell knows about notices on this device, and its actions for them, which take effect at once. */
export interface DeviceNotices {
  isRegistered: boolean;
  /** Asks the person to allow notices, if that isn't decided yet. */
  onRequestNotifications: () => Promise<void>;
  onDisableNotifications: () => Promise<void>;
  /** Sends a test notice to this device. Only developers have it. */
  onTestPush?: () => Promise<void>;
  isTestPushRunning: boolean;
}

/**
 * What the shell knows about the store's parcels, and its actions for the accounts with carriers, which take effect at
 * once.
 */
export interface StoreShipping {
  ownerUid: string;
  profileId: string;
  orders: readonly StoreRow[];
  /** Reads the orders again after carriers have changed some of them in the cloud. */
  onRefreshOrders: () => unknown;
  /** Leaves the settings to connect an account. Unsaved changes are kept. */
  onConnectEnvios99Account: () => void;
  onDisconnectEnvios99Account: () => Promise<void>;
}

/**
 * The store's products and sales. Both lists can be long, so sections read them only while they show something of them.
 */
export interface StoreGoods {
  products: readonly InventoryProduct[];
  sales: readonly StoreRow[];
  /** Leaves the settings and opens the products without measures. Missing for people who may not change products. */
  onOpenUnmeasured?: () => void;
  /** Marks a restaurant's dish as sold out or available, at once. Resolves to false when that failed. */
  onSoldOutChange: (productId: string, soldOut: boolean) => Promise<boolean>;
}

/** Saves the payments. Resolves to false when something still has to be saved. */
export type SavePayments = () => Promise<boolean>;

/** Payments aren't part of the form, but are saved with the same button. */
interface PaymentsSaving {
  /** True when the current profile may change how buyers pay. */
  canManage: boolean;
  /**
   * Registers the function that the common button calls to save the payments. Call it without one when there is nothing
   * to save.
   */
  onSaveRegistration: (save?: SavePayments) => void;
  /** True when any section has unsaved changes. */
  hasUnsavedSettings: boolean;
  /** Saves all sections. Resolves to false when something still has to be saved. */
  saveSettings: () => Promise<boolean>;
}

/** The props of each section of the settings. A section names only the values of its own groups. */
export interface SettingsSectionProps<Values> {
  values: Values;
  /**
   * Changes values in the form, which saves all sections together. Pass a function when the change comes later, so that
   * it gets the form's current values.
   */
  change: (patch: Partial<Values> | ((values: Values) => Partial<Values>)) => void;
  /** The part of the section that another screen has linked to. Empty when the person opened the section themselves. */
  askedPart: string;
  /** False while the section is hidden and only waits to be saved. */
  isOpen: boolean;
  /** The saved store, without the changes in the form. */
  store: StoreRecord;
  restaurantMode: boolean;
  showNotification: ShowNotification;
  onSectionSelect: (id: string) => void;
  setConfirmDialog: (request: ConfirmRequest) => void;
  deviceNotices: DeviceNotices;
  shipping: StoreShipping;
  goods: StoreGoods;
  payments: PaymentsSaving;
  /** Opens the designer of the online store over the whole page. */
  onDesignStore: () => void;
  /** Leaves the settings to arrange the phone's menu. Unsaved changes are kept. */
  onOpenMobileNavEditor: () => void;
  /** Leaves the settings for the page of the catalog, where it is published. Unsaved changes are kept. */
  onOpenCatalog: () => void;
  /** Leaves the settings for the team's profiles. Unsaved changes are kept. */
  onOpenProfiles: () => void;
  /** Returns to the sales channel from which the person came here. Unsaved changes are kept. */
  onBackToSalesChannels?: () => void;
}
