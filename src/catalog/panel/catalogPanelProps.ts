import type { StoreRecord } from "../../core/rules/accountRecords";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ListCompleteness } from "../../ui/EmptyList";
import type { CatalogQrSettings } from "../qrPoster/posterSettings";
import type { CatalogShell } from "./catalogShell";
import type { CatalogPublication } from "./catalogStatus";

export interface CatalogPanelProps {
  store: StoreRecord;
  /** The id of the account's owner. */
  ownerUid: string;
  profileId: string;
  restaurantMode: boolean;
  canManageCatalog: boolean;
  catalogUrl: string;
  formUrl: string;
  publication: CatalogPublication;
  /** The store's whole inventory. */
  inventory: readonly InventoryProduct[];
  productsOnDevice: ListCompleteness;
  shell: CatalogShell;
  /** Missing for people without access. */
  onOpenAdministration?: () => void;
  /** Opens the settings: the catalog's section, unless another one is given. */
  onOpenSettings?: (section?: string) => void;
  /** Opens the list of products without measurements. */
  onOpenUnmeasured?: () => void;
  /** Saves the look of the poster with the catalog's QR code, also for the store's other devices. */
  persistQrSettings: (settings: CatalogQrSettings) => Promise<unknown>;
  copyText: (text: string, message: string) => Promise<void>;
  shareCatalogLink: () => Promise<void>;
  shareCustomerFormLink: () => Promise<void>;
}
