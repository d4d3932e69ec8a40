import { drawRandomCharacters, generateShortId } from "../../core/rules/codes";
import { listProductCodes, sanitizeInternalQrCode } from "../../core/rules/productCodes";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";

type CodedItem = Parameters<typeof listProductCodes>[0];

/** The places in which a new code must not exist yet. */
interface CodeSurroundings {
  storeId: string;
  inventory: readonly InventoryProduct[];
  /** The id of the edited product. Undefined for a new one. */
  productId: string | undefined;
  /** Items that aren't saved yet: the product's form, and the draft of a variant. */
  typed: readonly CodedItem[];
}

const MOST_TRIES = 30;

/**
 * Generates a code for goods without a printed one, for a product ("P") or a variant ("V"). No other goods of the store
 * have it.
 */
export function generateInternalQrCode(
  kind: "P" | "V",
  { storeId, inventory, productId, typed }: CodeSurroundings,
): string {
  const typedCodes = new Set(typed.flatMap(listProductCodes).map(sanitizeInternalQrCode));
  const time = Date.now().toString(36);
  const beginning = `QVQR-${getStoreTag(storeId)}-${kind}-`;
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const code = sanitizeInternalQrCode(`${beginning}${time.slice(-5)}${drawRandomCharacters(5)}`);
    if (!typedCodes.has(code) && !findProductByCode(inventory, code, productId)) return code;
  }
  return sanitizeInternalQrCode(`${beginning}${time}${generateShortId()}`);
}

function getStoreTag(storeId: string): string {
  return storeId.replace(/[^a-z0-9]/gi, "").slice(-4) || "QUOR";
}

export type InternalQrFields = Required<Pick<ProductVariant, "internalQrEnabled" | "internalQrCode">>;

/**
 * Switches the code on or off. Switching it off deletes the code, and labels that were printed with it find nothing any
 * more.
 */
export function switchInternalQr(isOn: boolean, code: string | undefined, generate: () => string): InternalQrFields {
  return { internalQrEnabled: isOn, internalQrCode: isOn ? sanitizeInternalQrCode(code) || generate() : "" };
}

interface CodedProductForm {
  internalQrEnabled: boolean;
  internalQrCode: string;
  variants: readonly ProductVariant[];
}

/** Generates missing codes when a product is saved. Some old records say that there is a code, but hold none. */
export function completeInternalQrCodes<Form extends CodedProductForm>(
  form: Form,
  surroundings: Omit<CodeSurroundings, "typed">,
): Form {
  const complete = <Item extends Partial<InternalQrFields>>(item: Item, kind: "P" | "V"): Item => {
    if (!item.internalQrEnabled || sanitizeInternalQrCode(item.internalQrCode)) return item;
    const typed = [form as CodedItem];
    return { ...item, internalQrCode: generateInternalQrCode(kind, { ...surroundings, typed }) };
  };
  const product = complete(form, "P");
  return { ...product, variants: form.variants.map((variant) => complete(variant, "V")) };
}
