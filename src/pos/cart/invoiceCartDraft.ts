/*
 * Turns an invoice that was scanned and matched to products into cart lines, and lays them into
 * the running sale. Building comes first and refuses the whole invoice if one line can't be sold,
 * so a cart is never half filled. Adding works on the sale as it is at that moment: it merges
 * lines by their key, extends the note and passes the new cart on as a change to it.
 */
import { buildCartLineKey } from "../../core/rules/cartLineKey";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import { cutText, firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getLineAvailableStock } from "../../goods/stock/lineAvailability";
import { isWeightPricedProduct, normalizeWeightQuantity } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import type { PosDraftRequest } from "../../suppliers/invoiceScanner/scannerPanel";
import type { InvoiceCart } from "../sale/pageRequests";
import type { PosSaleState } from "../sale/posSaleState";
import { buildCartLine, readRecipe } from "./buildCartLine";
import { describeCartChange } from "./discounts/discountAgreement";
import { sortManualCartItemsLast } from "./manual/manualCartItems";
import { LONGEST_ORDER_NOTE } from "./notes/orderNote";

/** Throws a code for the first line that can't be sold. */
export function buildInvoiceCart(
  { draft, mappings }: PosDraftRequest,
  inventory: readonly InventoryProduct[],
): InvoiceCart {
  // Lines and mappings belong together by position; a line without a mapping is refused.
  const lines = draft.lines.map((line, position) => buildInvoiceLine(line, mappings[position], inventory));
  return { documentNumber: draft.documentNumber, lines };
}

function buildInvoiceLine(
  { quantity: written, barcode, sku }: PosDraftRequest["draft"]["lines"][number],
  mapping: PosDraftRequest["mappings"][number] | undefined,
  inventory: readonly InventoryProduct[],
): CartLine {
  // A line that is to become a new product can't be sold yet, since the cart needs one from the
  // inventory.
  if (!mapping?.productId || mapping.createNewExplicit) throw refuse("existing-product-required");
  const product = inventory.find(({ id }) => id === mapping.productId);
  if (!product) throw refuse("product-missing");
  const variants = getSelectableVariants(product);
  const variant = variants.find((each) => getVariantKey(each) === mapping.variantId);
  // Products without variants pass with whatever variant id the mapping has; one with variants
  // needs a match.
  if (variants.length > 0 && !variant) throw refuse("variant-required");
  const quantity = Number(written);
  // Written as a negation so that NaN, which fails every comparison, is refused along with zero,
  // negative and infinite quantities.
  if (!(Number.isFinite(quantity) && quantity > 0)) throw refuse("quantity-invalid");

  const variantId = variant ? getVariantKey(variant) : "";
  const available = getLineAvailableStock(product, { variantId, ...readRecipe(product, variant) }, inventory);
  const soldWithoutStock = canSellWithoutStock(product);
  if (!soldWithoutStock && quantity > available) throw refuse("insufficient-stock");

  // Goods sold by weight are one weighing of the invoice's quantity.
  const weight = isWeightPricedProduct(product) ? normalizeWeightQuantity(quantity) : 0;
  const choice = { product, variant, addons: [], code: "", isUncoded: false, weight };
  // The fields after the spread replace what buildCartLine gave. A weighing counts as one unit,
  // while the backorder is reckoned from the invoice's quantity: 12 with 10 available leave 2.
  // Negative stock counts as none, so the backorder never exceeds the quantity.
  const line: CartLine = {
    ...buildCartLine(choice, { available, soldWithoutStock, restaurantMode: false }),
    quantity: weight ? 1 : quantity,
    backorderQuantity: soldWithoutStock ? Math.max(0, quantity - Math.max(0, available)) : 0,
    barcodeCode: firstText(barcode, sku),
  };
  // The key is built last, from the finished line with its barcode, because mergeLine compares by
  // it.
  return { ...line, cartKey: buildCartLineKey(line) };
}

/** Lays the invoice's lines into the cart as it is by now. */
export function addInvoiceToCart(sale: PosSaleState, { lines, documentNumber }: InvoiceCart): Partial<PosSaleState> {
  // Each line is merged into the result of the one before, so equal lines within the invoice also
  // become one.
  const cart = lines.reduce(mergeLine, sale.cart);
  // Blank parts are dropped before joining, so an empty note leaves no separator at the start.
  const notes = [sale.orderNote.trim(), `Preparado desde factura ${documentNumber}`.trim()];
  return {
    ...describeCartChange(sale, sortManualCartItemsLast(cart)),
    orderNote: cutText(notes.filter(Boolean).join(" · "), LONGEST_ORDER_NOTE),
  };
}

/**
 * Returns a new array and leaves the given one as it was. A line that is already in the cart keeps
 * its own price and other fields; just its quantity grows.
 */
function mergeLine(cart: CartLine[], line: CartLine): CartLine[] {
  // A cart line without a stored key is compared by the key that its contents give.
  const isSame = (other: CartLine) => (other.cartKey || buildCartLineKey(other)) === line.cartKey;
  if (!cart.some(isSame)) return [...cart, line];
  return cart.map((other) => (isSame(other) ? { ...other, quantity: other.quantity + line.quantity } : other));
}

const refuse = (reason: string) => new Error(`invoice-scanner-pos-${reason}`);
