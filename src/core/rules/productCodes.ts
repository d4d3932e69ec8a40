import { toAmount } from "./recordAmounts";
import { asArray, toText } from "./text";

/** A product or a variant, by the codes that stand on it. Old records hold amounts as texts. */
interface CodedItem {
  barcode?: string;
  barcodes?: readonly StoredCodeEntry[];
  internalQrEnabled?: boolean;
  internalQrCode?: string;
  stock?: number | string;
}

interface StoredCodeEntry {
  code?: string;
  barcode?: string;
  quantity?: number | string;
  stock?: number | string;
  active?: boolean;
  createdAt?: string;
  updatedAt?: string;
}

interface CodedProduct<Variant extends CodedItem = CodedItem> extends CodedItem {
  variants?: readonly Variant[];
}

/** One of several codes on the same goods, with the units that carry it. */
export interface BarcodeEntry {
  code: string;
  quantity: number;
  active: boolean;
  createdAt: string;
  updatedAt: string;
}

/** The codes that aren't hidden. */
export function getProductBarcodeEntries(item: CodedItem): BarcodeEntry[] {
  return (asArray(item.barcodes) as StoredCodeEntry[]).map(readCodeEntry).filter(({ code, active }) => code && active);
}

export const getVariantBarcodeEntries = getProductBarcodeEntries;

export function readCodeEntry({
  code,
  barcode,
  quantity,
  stock,
  active,
  createdAt,
  updatedAt,
}: StoredCodeEntry): BarcodeEntry {
  return {
    code: toText(code || barcode).trim(),
    quantity: toAmount(quantity ?? stock),
    active: active !== false,
    createdAt: createdAt ?? "",
    updatedAt: updatedAt ?? "",
  };
}

/** A code that was switched off stays in the record, and is found no more. */
export function getProductInternalQrCode({ internalQrEnabled, internalQrCode }: CodedItem): string {
  return internalQrEnabled === false ? "" : sanitizeInternalQrCode(internalQrCode);
}

const LONGEST_INTERNAL_QR_CODE = 64;

/** The code as it is printed. A record may hold a code that was typed by hand, which readers would read differently. */
export function sanitizeInternalQrCode(code: unknown): string {
  return toText(code)
    .toUpperCase()
    .replace(/[^A-Z0-9-]/g, "")
    .slice(0, LONGEST_INTERNAL_QR_CODE);
}

export const getVariantInternalQrCode = getProductInternalQrCode;

export function productMatchesCode(product: CodedProduct, code: string): boolean {
  return listProductCodes(product).includes(code.trim());
}

/** All that a product can be found by: its own codes and those of its variants. */
export function listProductCodes(product: CodedProduct): string[] {
  return [product, ...(product.variants ?? [])]
    .flatMap((item) => [
      toText(item.barcode).trim(),
      getProductInternalQrCode(item),
      ...getProductBarcodeEntries(item).map((entry) => entry.code),
    ])
    .filter(Boolean);
}

/** Finds a variant by its barcode or its internal QR code. */
export function findVariantByCode<Variant extends CodedItem>(
  product: CodedProduct<Variant>,
  code: string,
): Variant | undefined {
  return product.variants?.find((variant) => hasOwnCode(variant, code));
}

export function findVariantBarcodeEntry<Variant extends CodedItem>(
  product: CodedProduct<Variant>,
  code: string,
): { variant: Variant; entry: BarcodeEntry } | undefined {
  for (const variant of product.variants ?? []) {
    const entry = findProductBarcodeEntry(variant, code);
    if (entry) return { variant, entry };
  }
  return undefined;
}

export function findProductBarcodeEntry(item: CodedItem, code: string): BarcodeEntry | undefined {
  if (!item.barcodes?.length) return undefined;
  return getProductBarcodeEntries(item).find((entry) => entry.code === code.trim());
}

function hasOwnCode(item: CodedItem, code: string): boolean {
  const wanted = code.trim();
  return wanted !== "" && (toText(item.barcode).trim() === wanted || getProductInternalQrCode(item) === wanted);
}

/**
 * The stock as earlier versions published it, where coded units replace the plain figure of a product or variant. What is
 * really left is `getProductTotalStock`: often only some of the units carry a code of their own.
 */
export function countProductStock(product: CodedProduct & { restaurantSoldOut?: boolean }): number {
  if (product.restaurantSoldOut === true) return 0;
  const counted: readonly CodedItem[] = product.variants?.length ? product.variants : [product];
  return counted.reduce((total, item) => total + countCodedStock(item), 0);
}

function countCodedStock(item: CodedItem): number {
  const entries = getProductBarcodeEntries(item);
  return entries.length ? sumQuantities(entries) : Number(item.stock) || 0;
}

export function sumQuantities(entries: readonly { quantity: number }[]): number {
  return entries.reduce((total, { quantity }) => total + quantity, 0);
}

/** Whether a product sells without stock. What is made to order does, unless the store says otherwise. */
export function canSellWithoutStock(product: {
  restaurantSoldOut?: boolean;
  madeToOrder?: boolean;
  allowSaleWithoutStock?: boolean;
}): boolean {
  return product.restaurantSoldOut !== true && Boolean(product.madeToOrder) && product.allowSaleWithoutStock !== false;
}
