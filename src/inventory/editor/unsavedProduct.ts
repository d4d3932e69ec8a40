import { isRecord } from "../../core/rules/cloudValues";
import { hasRichTextContent } from "../../core/rules/richText/sanitizeRichText";
import { toText } from "../../core/rules/text";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { listPhotos } from "../../goods/model/productPhotos";
import { blankComponentItemDraft, type ComponentItemDraft } from "./componentDraft";
import { blankProductForm, type ProductForm } from "./productForm";

/** A new product that somebody has begun to type. The device keeps it until it is saved. */
export interface UnsavedProduct extends ProductForm {
  savedAt: string;
  /** The component in the dialog, while that of a group is open. */
  componentItemDraft?: ComponentItemDraft | null;
}

type TypedProduct = Omit<UnsavedProduct, "savedAt">;

/** Returns an empty text if there is no store. */
export function getUnsavedProductKey(localPreferenceUid: string, storeId: string): string {
  return storeId && `quorvi-product-draft:${localPreferenceUid || "anon"}:${storeId}`;
}

/** Keeps what was typed. Photos can be too large for the browser's small storage, and are left out then. */
export function keepUnsavedProduct(key: string, typed: TypedProduct, savedAt = new Date().toISOString()): void {
  if (!key || !hasContent(typed)) return;
  const componentItemDraft = hasComponent(typed.componentItemDraft) ? typed.componentItemDraft : undefined;
  const unsaved: UnsavedProduct = { ...typed, componentItemDraft, savedAt };
  if (!writeStored(key, JSON.stringify(unsaved))) writeStored(key, JSON.stringify(omitPhotos(unsaved)));
}

/** Returns the unsaved product on the device, or null if there is nothing in it. */
export function readUnsavedProduct(key: string): UnsavedProduct | null {
  if (!key || readStored(key) === null) return null;
  const stored = readStoredJson(key);
  if (stored === undefined) removeStored(key);
  if (!isRecord(stored)) return null;
  const component = adoptFields(blankComponentItemDraft, stored.componentItemDraft);
  const unsaved = {
    ...adoptFields(blankProductForm, stored),
    __importReceiptContext: stored.__importReceiptContext as ProductForm["__importReceiptContext"],
    savedAt: toText(stored.savedAt),
    componentItemDraft: hasComponent(component) ? component : null,
  };
  return hasContent(unsaved) ? unsaved : null;
}

/**
 * Fills a form with stored fields. The form of another version may have had fewer fields, or numbers where this one has
 * texts.
 */
export function adoptFields<Form extends object>(blankForm: Form, stored: unknown): Form {
  const fields = Object.entries(blankForm).map(([name, blank]: [string, unknown]) => {
    const value = (isRecord(stored) ? stored[name] : undefined) ?? blank;
    if (typeof blank === "string") return [name, toText(value)];
    return [name, Array.isArray(blank) === Array.isArray(value) ? value : blank];
  });
  return Object.fromEntries(fields) as Form;
}

function hasContent({ componentItemDraft, ...form }: TypedProduct): boolean {
  const { name, barcode, barcodes, price, cost, description, images, variants, addons, componentItems } = form;
  const isTyped = [name, barcode, price, cost].some((text) => text.trim()) || hasRichTextContent(description);
  const hasParts = [barcodes, images, variants, addons, componentItems].some(({ length }) => length > 0);
  return isTyped || hasParts || hasComponent(componentItemDraft);
}

function hasComponent(draft: UnsavedProduct["componentItemDraft"]): boolean {
  return draft ? [draft.name, draft.stock, ...listPhotos(draft)].some((text) => text.trim()) : false;
}

function omitPhotos(unsaved: UnsavedProduct): UnsavedProduct {
  const omit = <Item extends object>(item: Item) => ({ ...item, image: "", images: [] });
  return {
    ...unsaved,
    images: [],
    variants: unsaved.variants.map(omit),
    addons: unsaved.addons.map(omit),
    componentItems: unsaved.componentItems.map(omit),
    componentItemDraft: unsaved.componentItemDraft && omit(unsaved.componentItemDraft),
  };
}
