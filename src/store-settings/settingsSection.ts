import type { StoreRecord } from "../core/rules/accountRecords";
import type { StoreRow } from "../core/rules/storeRow";
import type { InventoryProduct } from "../goods/model/productRecord";
import type { ConfirmRequest } from "../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../ui/feedback/notification";

/** What the shell knows of notices on this device, and does about them at once. */
export interface DeviceNotices {
  isRegistered: boolean;
  /** Asks where nobody has decided yet. */
  onRequestNotifications: () => Promise<void>;
  onDisableNotifications: () => Promise<void>;
  /** For developers alone. */
  onTestPush?: () => Promise<void>;
  isTestPushRunning: boolean;
}

/** What the shell knows of the store's parcels, and does about its accounts with carriers at once. */
export interface StoreShipping {
  ownerUid: string;
  profileId: string;
  orders: readonly StoreRow[];
  /** Carriers have changed some of them in the cloud. */
  onRefreshOrders: () => unknown;
  /** Leaves the settings, which keep what was typed. */
  onConnectEnvios99Account: () => void;
  onDisconnectEnvios99Account: () => Promise<void>;
}

/** What the store sells, and has sold. Both lists can be long: a section reads them only while it shows something of them. */
export interface StoreGoods {
  products: readonly InventoryProduct[];
  sales: readonly StoreRow[];
}

/** False when something is still to be saved. */
export type SavePayments = () => Promise<boolean>;

/** Payments are saved apart from the form, with the same button. */
interface PaymentsSaving {
  /** The profile in use may change how buyers pay. */
  canManage: boolean;
  onSaveRegistration: (save?: SavePayments) => void;
  /** Of all sections. */
  hasUnsavedSettings: boolean;
  /** False when something is still to be saved. */
  saveSettings: () => Promise<boolean>;
}

/** What each section of the settings gets. One asks only for the values of its own groups. */
export interface SettingsSectionProps<Values> {
  values: Values;
  /** Into the form: the person saves all sections together. */
  change: (patch: Partial<Values>) => void;
  /** What another screen sent the person here for; empty when they came by themselves. */
  askedPart: string;
  /** False for one that only waits for the general save. */
  isOpen: boolean;
  /** As it is saved. */
  store: StoreRecord;
  restaurantMode: boolean;
  showNotification: ShowNotification;
  onSectionSelect: (id: string) => void;
  setConfirmDialog: (request: ConfirmRequest) => void;
  deviceNotices: DeviceNotices;
  shipping: StoreShipping;
  goods: StoreGoods;
  payments: PaymentsSaving;
  /** Leaves the settings, which keep what was typed. */
  onOpenMobileNavEditor: () => void;
  /** Leaves the settings for the team's profiles. What was changed here waits. */
  onOpenProfiles: () => void;
}
