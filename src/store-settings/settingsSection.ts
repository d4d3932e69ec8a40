import type { StoreRecord } from "../core/rules/accountRecords";
import type { StoreRow } from "../core/rules/storeRow";
import type { InventoryProduct } from "../goods/model/productRecord";
import type { ConfirmRequest } from "../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../ui/feedback/notification";

/** What the shell knows of notices on this device, and does about them at once. */
export interface DeviceNotices {
  isRegistered: boolean;
  /** Asks the person to allow notices, where nobody has decided yet. */
  onRequestNotifications: () => Promise<void>;
  onDisableNotifications: () => Promise<void>;
  /** Sends a notice to this device; for developers alone. */
  onTestPush?: () => Promise<void>;
  isTestPushRunning: boolean;
}

/** What the shell knows of the store's parcels, and does about its accounts with carriers at once. */
export interface StoreShipping {
  ownerUid: string;
  profileId: string;
  orders: readonly StoreRow[];
  /** Reads the orders again, after carriers have changed some of them in the cloud. */
  onRefreshOrders: () => unknown;
  /** Leaves the settings to connect an account. What was typed there stays. */
  onConnectEnvios99Account: () => void;
  onDisconnectEnvios99Account: () => Promise<void>;
}

/** What the store sells, and has sold. Both lists can be long: a section reads them only while it shows something of them. */
export interface StoreGoods {
  products: readonly InventoryProduct[];
  sales: readonly StoreRow[];
  /** Leaves the settings for the products without measures. Missing for whoever may not change products. */
  onOpenUnmeasured?: () => void;
  /** Says of a restaurant's dish that there is none left, or some again, at once. False where it stays as it was. */
  onSoldOutChange: (productId: string, soldOut: boolean) => Promise<boolean>;
}

/** False when something is still to be saved. */
export type SavePayments = () => Promise<boolean>;

/** Payments are saved apart from the form, with the same button. */
interface PaymentsSaving {
  /** Whether the profile in use may change how buyers pay. */
  canManage: boolean;
  /** Tells the common button what it saves besides the form; nothing where there is nothing more. */
  onSaveRegistration: (save?: SavePayments) => void;
  /** Whether any section has changes that aren't saved. */
  hasUnsavedSettings: boolean;
  /** Saves all sections. False when something is still to be saved. */
  saveSettings: () => Promise<boolean>;
}

/** What each section of the settings gets. One asks only for the values of its own groups. */
export interface SettingsSectionProps<Values> {
  values: Values;
  /** Changes values in the form. The person saves all sections together. What comes late reads the form as it is by then. */
  change: (patch: Partial<Values> | ((values: Values) => Partial<Values>)) => void;
  /** Part of the section that another screen sent the person to; empty when they came by themselves. */
  askedPart: string;
  /** Whether the section is in sight; a closed one only waits for the general save. */
  isOpen: boolean;
  /** The store as it is saved, without what was typed since. */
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
  /** Leaves the settings to arrange the phone's menu. What was typed there stays. */
  onOpenMobileNavEditor: () => void;
  /** Leaves the settings for the catalog's page, where it is published. What was typed there stays. */
  onOpenCatalog: () => void;
  /** Leaves the settings for the team's profiles. What was typed there stays. */
  onOpenProfiles: () => void;
  /** For whoever came from the sales channels, back to the same one. What was typed here stays. */
  onBackToSalesChannels?: () => void;
}
