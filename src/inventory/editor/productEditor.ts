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

/** What the editor of products needs of the screen that shows it. */
export interface ProductEditorInputs extends ImportReviewShell {
  storeId: string;
  /** Under whose name the device keeps a product that isn't saved yet. */
  localPreferenceUid: string;
  canEdit: boolean;
  /** Whoever works here, for the history of stock. */
  selectedProfile: CountingProfile | null;
  restaurantMode: boolean;
  madeToOrderSalesEnabled: boolean;
  wholesaleSalesEnabled: boolean;
  wholesaleSettings: CatalogWholesaleSettings;
  /** All of the store's, component groups too. */
  inventory: readonly InventoryProduct[];
  /** As the store's record holds them. */
  catalogCategories: unknown;
  suppliers: readonly NamedRecord[];
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** Answers the product as the device holds it from then on. */
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean; product?: InventoryProduct }>;
  /** The same for a new product that came with an import. */
  queueImportedProduct: (change: ProductChange, context: ImportReceiptContext) => Promise<{ queued: boolean }>;
  createCategory?: (name: string) => Promise<NamedRecord | null>;
  createSupplier?: (name: string, productIds: readonly string[]) => Promise<NamedRecord | null>;
  /** At once and for good. False when it is still there. */
  deleteProduct: (product: InventoryProduct) => Promise<boolean>;
  /** For another screen that asked for a product with a code. */
  onExternalProductCreated?: (product: InventoryProduct) => void;
}

export interface ProductRecovery {
  unsaved: UnsavedProduct;
  recover: () => void;
  discard: () => void;
  /** Decides nothing: the product is offered again next time. */
  close: () => void;
}

/** What `useProductEditor` gives to the screen, and through it to the form. */
export interface ProductEditor {
  editor: EditorState;
  change: SectionProps["change"];
  /** Opens the dialog of a component too, and null closes it. */
  typeComponent: (fields: Partial<ComponentItemDraft> | null) => void;
  save: () => Promise<void>;
  /** Back to the product whose form was set aside for a component group, if there is one. */
  close: () => void;
  /** Offers a product that wasn't saved first, unless there is a code to begin with. */
  openNew: (code?: string, fields?: Partial<ProductForm>) => void;
  openProduct: (product: InventoryProduct) => void;
  /** A product that has a code which was read or typed for the open one. */
  askToOpen: (codeOwner: InventoryProduct) => void;
  openComponentGroup: (id: string) => void;
  /** Sets an open product's form aside. */
  createComponentGroup: (fields?: Partial<ProductForm>) => void;
  /** A group that a restaurant makes without leaving the dish, which is made of it from then on. */
  createSupplyGroup: (group: SupplyGroup) => Promise<void>;
  /** Begins a product that is made of a group's components. */
  createFromGroup: (groupId: string) => void;
  showRecipe: (isRecipeOpen: boolean) => void;
  /** Missing where the store can't make them here. False, after saying why, when nothing was made. */
  createCategory?: (name: string) => Promise<boolean>;
  createSupplier?: (name: string) => Promise<boolean>;
  importReview: ImportReview;
  /** For `RecoveryDialog`, while the person is asked whether to go on with a product that wasn't saved. */
  recovery: ProductRecovery | null;
}
