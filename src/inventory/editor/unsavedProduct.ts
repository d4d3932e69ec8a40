import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { blankProductForm, type ProductForm } from "./productForm";

/** A new product that somebody began to type, as the device keeps it until it is saved. */
export interface UnsavedProduct extends ProductForm {
  savedAt: string;
}

/** None without a store. */
export function getUnsavedProductKey(localPreferenceUid: string, storeId: string): string {
  return storeId && `quorvi-product-draft:${localPreferenceUid || "anon"}:${storeId}`;
}

/** Photos can be too much for the browser's small storage: what was typed is kept without them then. */
export function keepUnsavedProduct(key: string, form: ProductForm, savedAt = new Date().toISOString()): void {
  if (!key || !hasContent(form)) return;
  const unsaved: UnsavedProduct = { ...form, savedAt };
  if (!writeStored(key, JSON.stringify(unsaved))) writeStored(key, JSON.stringify(omitPhotos(unsaved)));
}

/** What the device still holds of one, if there is anything in it. */
export function readUnsavedProduct(key: string): UnsavedProduct | null {
  if (!key || readStored(key) === null) return null;
  const stored = readStoredJson(key);
  if (stored === undefined) removeStored(key);
  if (!isRecord(stored)) return null;
  const unsaved = { ...adoptForm(stored), savedAt: toText(stored.savedAt) };
  return hasContent(unsaved) ? unsaved : null;
}

/** Another version's form may have had fewer fields, or numbers where this one has texts. */
function adoptForm(stored: Fields): ProductForm {
  const fields = Object.entries(blankProductForm).map(([name, blank]: [string, unknown]) => {
    const value = stored[name] ?? blank;
    if (typeof blank === "string") return [name, toText(value)];
    return [name, Array.isArray(blank) === Array.isArray(value) ? value : blank];
  });
  return Object.fromEntries(fields) as ProductForm;
}

function hasContent(form: ProductForm): boolean {
  const { name, barcode, price, cost, description, images, variants, addons, componentItems } = form;
  const isTyped = [name, barcode, price, cost, description].some((text) => text.trim());
  return isTyped || [images, variants, addons, componentItems].some(({ length }) => length > 0);
}

function omitPhotos(unsaved: UnsavedProduct): UnsavedProduct {
  const omit = <Item extends object>(item: Item) => ({ ...item, image: "", images: [] });
  return {
    ...unsaved,
    images: [],
    variants: unsaved.variants.map(omit),
    addons: unsaved.addons.map(omit),
    componentItems: unsaved.componentItems.map(omit),
  };
}
