import type { StoreRecord } from "../../core/rules/accountRecords";
import type { CatalogPublication } from "./catalogStatus";

export interface CatalogPanelProps {
  store: StoreRecord;
  restaurantMode: boolean;
  canManageCatalog: boolean;
  catalogUrl: string;
  formUrl: string;
  publication: CatalogPublication;
  /** Missing for whoever may not go there. */
  onOpenAdministration?: () => void;
  onOpenSettings?: () => void;
  copyText: (text: string, message: string) => Promise<void>;
  shareCatalogLink: (store: StoreRecord) => Promise<void>;
  shareCustomerFormLink: (store: StoreRecord) => Promise<void>;
}
