import type { StoreRecord } from "../../core/rules/accountRecords";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CatalogQrSettings } from "../qrPoster/posterSettings";
import type { CatalogShell } from "./catalogShell";
import type { CatalogPublication } from "./catalogStatus";

export interface CatalogPanelProps {
  store: StoreRecord;
  /** Of the account. */
  ownerUid: string;
  profileId: string;
  restaurantMode: boolean;
  canManageCatalog: boolean;
  catalogUrl: string;
  formUrl: string;
  publication: CatalogPublication;
  /** All that the store has. */
  inventory: readonly InventoryProduct[];
  /** False while an empty inventory can also mean that the store wasn't read yet. */
  isInventoryKnown: boolean;
  shell: CatalogShell;
  /** Missing for whoever may not go there. */
  onOpenAdministration?: () => void;
  /** The catalog's own, unless another section is named. */
  onOpenSettings?: (section?: string) => void;
  /** The products without measures. */
  onOpenUnmeasured?: () => void;
  /** How the poster with the catalog's code looks, for the store's other devices. */
  persistQrSettings: (settings: CatalogQrSettings) => Promise<unknown>;
  copyText: (text: string, message: string) => Promise<void>;
  shareCatalogLink: () => Promise<void>;
  shareCustomerFormLink: () => Promise<void>;
}
