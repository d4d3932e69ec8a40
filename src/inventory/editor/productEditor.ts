import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CatalogWholesaleSettings } from "../../goods/model/wholesaleSettings";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { CountingProfile } from "../counts/countSession";
import type { ProductChange } from "../sync/productChange";
import type { ComponentItemDraft } from "./componentDraft";
import type { EditorState, SectionProps } from "./editorState";
import type { ImportReview, ImportReviewShell } from "./importReview/importDraft";
import type { ImportReceiptContext, ProductForm, SupplyGroup } from "./productForm";
import type { UnsavedProduct } from "./unsavedProduct";

interface NamedRecord {
  id: string;
  name: string;
}

/** What the product editor needs from the screen that shows it. */
export interface ProductEditorInputs extends ImportReviewShell {
  storeId: string;
  /** The id of the person under which the device keeps a product that isn't saved yet. */
  localPreferenceUid: string;
  canEdit: boolean;
  /** The profile of the person who works here, for the history of stock. */
  selectedProfile: CountingProfile | null;
  restaurantMode: boolean;
  madeToOrderSalesEnabled: boolean;
  wholesaleSalesEnabled: boolean;
  wholesaleSettings: CatalogWholesaleSettings;
  /** All products of the store, including component groups. */
  inventory: readonly InventoryProduct[];
  /** The categories as the store's record holds them. */
  catalogCategories: unknown;
  suppliers: readonly NamedRecord[];
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** Returns the product as the device holds it from then on. */
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean; product?: InventoryProduct }>;
  /** Does the same for a new product that came with an import. */
  queueImportedProduct: (change: ProductChange, context: ImportReceiptContext) => Promise<{ queued: boolean }>;
  createCategory?: (name: string) => Promise<NamedRecord | null>;
  createSupplier?: (name: string, productIds: readonly string[]) => Promise<NamedRecord | null>;
  /** Deletes a product at once and for good. Returns false if it is still there. */
  deleteProduct: (product: InventoryProduct) => Promise<boolean>;
  /** Called for another screen that requested a product with a code. */
  onExternalProductCreated?: (product: InventoryProduct) => void;
}

export interface ProductRecovery {
  unsaved: UnsavedProduct;
  recover: () => void;
  discard: () => void;
  /** Decides nothing, so the product is offered again next time. */
  close: () => void;
}

/** What `useProductEditor` returns to the screen, which passes it on to the form. */
export interface ProductEditor {
  editor: EditorState;
  change: SectionProps["change"];
  /** Changes a component. It also opens the component's dialog, and null closes it. */
  typeComponent: (fields: Partial<ComponentItemDraft> | null) => void;
  save: () => Promise<void>;
  /** Closes the form. If a product was set aside for a component group, it comes back. */
  close: () => void;
  /** Opens the form of a new product. If there is an unsaved one, it is offered first, unless a code is given. */
  openNew: (code?: string, fields?: Partial<ProductForm>) => void;
  openProduct: (product: InventoryProduct) => void;
  /** Asks whether to open another product, whose code was read or typed for the open one. */
  askToOpen: (codeOwner: InventoryProduct) => void;
  openComponentGroup: (id: string) => void;
  /** Opens the form of a new group. The form of an open product is set aside. */
  createComponentGroup: (fields?: Partial<ProductForm>) => void;
  /** Creates a restaurant's group of supplies without leaving the dish, and adds the group to the dish. */
  createSupplyGroup: (group: SupplyGroup) => Promise<void>;
  /** Begins a product that is made of a group's components. */
  createFromGroup: (groupId: string) => void;
  showRecipe: (isRecipeOpen: boolean) => void;
  /**
   * Missing if the store can't create them here. Returns false, after telling the person why, if nothing was created.
   */
  createCategory?: (name: string) => Promise<boolean>;
  createSupplier?: (name: string) => Promise<boolean>;
  importReview: ImportReview;
  /** Given to `RecoveryDialog`, while the person is asked whether to continue with an unsaved product. */
  recovery: ProductRecovery | null;
}
