/*
 * Takes a product, with whatever has been chosen for it, to the cart's next state: a changed cart,
 * a question or a refusal. addProductToCart settles variant, code, extras and weight in a
 * ProductChoice, looks for an open question, and then has the stock checked, the line built, its
 * campaign price settled and the line merged. An answered question comes in again as a fuller
 * selection and passes the same checks from the start. addUnitsToLine reuses this path when a
 * line's own code can't supply more units.
 */
import { parseNonNegative } from "../../core/rules/cloudValues";
import { getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import { evaluateModifierSelection } from "../../goods/menu/modifierSelection";
import { allowsPosSaleWithoutStock } from "../../goods/model/productListing";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { findProductById } from "../../goods/stock/findProduct";
import { getLineAvailableStock } from "../../goods/stock/lineAvailability";
import {
  getLineStockQuantity,
  isWeightPricedProduct,
  normalizeWeightQuantity,
} from "../../goods/stock/productWeightPricing";
import type { CartLine, ProductSelection } from "../../sales/records/cartLine";
import {
  applyPromotionToCartLine,
  listPosPromotionOptions,
  resolvePromotionPrompt,
} from "../promotions/cartPromotions";
import { describeForKitchen } from "../tableService/kitchenDetails";
import { buildCartLine, chooseAddons, isCustomAddon, type ProductChoice, readRecipe } from "./buildCartLine";
import {
  acceptIfInStock,
  changeCartLineQuantity,
  getBackorderQuantity,
  getCartLineKey,
  getMergeKey,
  refuseTooMuchWeight,
  replaceLine,
} from "./cartLines";
import { type CartContext, type CartOutcome, type CartPrompt, refuse, refuseProduct } from "./cartOutcome";

/** A tap on a product, a scanned code or the answer to a question: a line more, a unit more, a question, or a refusal. */
export function addProductToCart(
  context: CartContext,
  product: InventoryProduct,
  selection?: ProductSelection,
): CartOutcome {
  // Tested before anything is asked, so a dish marked this way opens no configurator. The flag has
  // to be literally true, and it counts outside restaurant mode too.
  if (product.restaurantSoldOut === true) {
    return refuseProduct(
      context,
      product,
      "Producto agotado temporalmente (86)",
      "Este plato o bebida no está disponible por el momento",
    );
  }
  const variants = getSelectableVariants(product);
  const hasOptions = variants.length > 0 || Boolean(product.addons?.length);
  // A first tap on a product with variants or extras skips this check, because nobody has had a
  // chance to choose yet. Checking here would refuse the tap instead of letting findOpenQuestion
  // open the configurator.
  const addonProblem = selection || !hasOptions ? findAddonProblem(product, selection?.addonIds ?? []) : "";
  if (addonProblem) return refuse(context, addonProblem);

  const variant = variants.find((candidate) => getVariantKey(candidate) === selection?.variantId);
  // A selection that names no selectable variant, or one that is gone, can't be priced or counted.
  // The outcome then carries both a message and a prompt, and the extras and typed options go
  // along so that they needn't be entered again.
  if (selection && variants.length > 0 && !variant) {
    const refusal = refuse(
      context,
      "Selecciona una variable para agregar este producto.",
      "Selecciona una presentación antes de agregar.",
    );
    return { ...refusal, prompt: askForOptions(product, variants, selection) };
  }
  const choice = readChoice(context, product, variant, selection);
  const prompt = findOpenQuestion(context, choice, variants, selection);
  // Nobody weighs what is sold out, or chooses its extras.
  const isChosen = prompt?.kind !== "code-choice" && (variants.length === 0 || variant !== undefined);
  // Where the choice is settled but sold out, the question is dropped and addChoice runs into the
  // same stock check and refuses. A weighed product with nothing left is refused at once, not
  // after someone has typed a weight.
  const isAsked = prompt && !(isChosen && readStock(context, choice, selection).isSoldOut);
  return isAsked ? { cart: context.cart, prompt } : addChoice(context, choice, selection ?? {});
}

/**
 * The plus of a line, or a larger figure typed there. Where the cart holds all that are counted under the line's code, the
 * next units are the others, as when the code is read again.
 */
export function addUnitsToLine(context: CartContext, lineKey: string, units: number): CartOutcome {
  const outcome = changeCartLineQuantity(context, lineKey, units);
  const line = context.cart.find((candidate) => getCartLineKey(candidate) === lineKey);
  const product = line?.barcodeCode && findProductById(context.inventory, line.id);
  // The second try is for a refused plus on a line that has a code and whose product is still in
  // the inventory. Otherwise the first outcome stands.
  if (!outcome.message || !product) return outcome;
  const { variantId, barcodeCode, addonIds } = line;
  // Each round works on the cart that the round before returned, so areCodesUsedUp counts the
  // units just added. If two of three units go in and the third is refused, the first outcome is
  // returned with the untouched cart: nothing is added by halves.
  let { cart } = context;
  for (let unit = 0; unit < units; unit++) {
    const added = addProductToCart({ ...context, cart }, product, { variantId, barcodeCode, addonIds });
    // The message is tested before the prompt because a refusal over a missing variant carries
    // both.
    if (added.message) return outcome;
    if (added.prompt) return added;
    cart = added.cart;
  }
  return { cart };
}

/**
 * Missing modifiers are reported before surplus ones, so one problem is shown at a time. An empty
 * text means the extras are in order.
 */
function findAddonProblem(product: InventoryProduct, addonIds: readonly string[]): string {
  const { missing, excess } = evaluateModifierSelection(product, addonIds);
  if (missing) return `Selecciona ${missing} ${missing === 1 ? "modificador adicional" : "modificadores adicionales"}.`;
  return excess ? `Retira ${excess} ${excess === 1 ? "modificador" : "modificadores"}.` : "";
}

function askForOptions(
  product: InventoryProduct,
  [firstVariant]: readonly ProductVariant[],
  { addonIds = [], customOptions = {} }: ProductSelection = {},
): CartPrompt {
  // The first selectable variant is preselected. A product that has extras but no variants gets an
  // empty id.
  const variantId = firstVariant ? getVariantKey(firstVariant) : "";
  return { kind: "configurator", product, variantId, addonIds, customOptions };
}

function readChoice(
  context: CartContext,
  product: InventoryProduct,
  variant: ProductVariant | undefined,
  selection: ProductSelection = {},
): ProductChoice {
  const requested = toText(selection.barcodeCode || selection.scannedBarcode).trim();
  // Units without a code are a matter for shops. They are sold when the selection asks for general
  // stock, or when the cart already holds what is counted under the wanted codes.
  const isUncoded =
    !context.restaurantMode &&
    (selection.allowGeneralStock === true || areCodesUsedUp(context, product, variant, requested));
  // An uncoded unit drops even a code that was scanned, so the line doesn't draw on that code's
  // count. A requested code that matches no entry stays in the choice, but productCode and
  // variantCode are then undefined.
  const code = isUncoded ? "" : requested || chooseCode(context, product, variant);
  const hasCode = (entry: { code: string }) => entry.code === code;
  return {
    product,
    variant,
    addons: chooseAddons(product, selection),
    code,
    isUncoded,
    productCode: getProductBarcodeEntries(product).find(hasCode),
    variantCode: variant && getProductBarcodeEntries(variant).find(hasCode),
    weight: isWeightPricedProduct(product) ? normalizeWeightQuantity(selection.weightQuantity) : 0,
  };
}

/**
 * A delivery is often counted without codes, beside units that have one. When the cart holds all that are counted under the
 * code, the next unit is one of the others.
 */
function areCodesUsedUp(
  { cart }: CartContext,
  product: InventoryProduct,
  variant: ProductVariant | undefined,
  requested: string,
): boolean {
  const holder = variant ?? product;
  const entries = getProductBarcodeEntries(holder);
  const wanted = entries.filter(({ code }) => !requested || code === requested);
  // With no matching entry the answer must be no, since the check with every below would be true
  // for an empty list. The stock must also exceed the coded units: 10 in stock with codes for 4
  // and 3 leaves 3 without a code, while a stock of 7 leaves none.
  if (!wanted.length || parseNonNegative(holder.stock) <= sumQuantities(entries)) return false;
  const variantId = variant ? getVariantKey(variant) : "";
  const lines = cart.filter((line) => line.id === product.id && toText(line.variantId) === variantId);
  // Without a requested code, all codes must be used up. With A for 4 and B for 3, a cart with 4
  // of A and 2 of B still leaves a coded unit. A code with quantity 0 counts as used up.
  return wanted.every(({ code, quantity }) => {
    const taken = lines.filter(({ barcodeCode }) => barcodeCode === code).map(getLineStockQuantity);
    // Weights pick up binary dust: 0.7 + 0.1 gives 0.7999999999999999, which unrounded would fall
    // short of 0.8.
    return roundStock(taken.reduce((sum, units) => sum + units, 0)) >= quantity;
  });
}

/**
 * The code to sell from, if nobody has to be asked: in a restaurant the first one with units, in a shop the only one.
 */
function chooseCode({ restaurantMode }: CartContext, product: InventoryProduct, variant?: ProductVariant): string {
  // As long as a product with variants has none chosen, there is no holder and therefore no code.
  const holder = variant ?? (getSelectableVariants(product).length > 0 ? undefined : product);
  const [code = "", ...others] = holder ? listCodesInStock(holder) : [];
  return restaurantMode || !others.length ? code : "";
}

function listCodesInStock(item: InventoryProduct | ProductVariant): string[] {
  return getProductBarcodeEntries(item)
    .filter(({ quantity }) => quantity > 0)
    .map(({ code }) => code);
}

/** The next question that a person has to answer, in their usual order. */
function findOpenQuestion(
  { restaurantMode }: CartContext,
  { product, variant, isUncoded, productCode, variantCode, weight }: ProductChoice,
  variants: readonly ProductVariant[],
  selection: ProductSelection | undefined,
): CartPrompt | undefined {
  // The order matters: product code, options, the variant's code, then weight. Each step returns,
  // so one question is open at a time, and the next comes up when the product is added again.
  const asksCode = !restaurantMode && !isUncoded;
  const needsProductCode = !variants.length && !productCode;
  if (asksCode && needsProductCode && listCodesInStock(product).length > 1) {
    return { kind: "code-choice", product, selection: selection ?? {} };
  }
  if (!selection && (variants.length > 0 || product.addons?.length)) return askForOptions(product, variants);
  // chooseCode has already taken a lone code in stock. This is reached when several codes have
  // units, when none has, or when the requested code isn't one of the variant's.
  if (asksCode && variant && !variantCode && getProductBarcodeEntries(variant).length > 0) {
    return { kind: "code-choice", product, selection: selection ?? {}, variantId: getVariantKey(variant) };
  }
  if (isWeightPricedProduct(product) && !weight) {
    return { kind: "weight", product, selection: selection ?? null, cartKey: "", weightInput: "" };
  }
  return undefined;
}

function addChoice(context: CartContext, choice: ProductChoice, selection: ProductSelection): CartOutcome {
  const { product, addons } = choice;
  // Written as a negated comparison so that a missing or unreadable price, which becomes NaN, is
  // caught along with 0. Extras that aren't custom may be free.
  const unpriced = addons.find((addon) => isCustomAddon(addon) && !(Number(addon.price) > 0));
  if (unpriced) {
    return refuse(
      context,
      `Ingresa el valor de venta del opcional personalizado: ${unpriced.name}`,
      `Ingresa el precio adicional de ${unpriced.name}.`,
    );
  }
  const { available, soldWithoutStock, isSoldOut } = readStock(context, choice, selection);
  if (isSoldOut) {
    return refuseProduct(context, product, "Producto sin stock", "Este plato o bebida no está disponible");
  }
  const line = buildCartLine(choice, { available, soldWithoutStock, restaurantMode: context.restaurantMode });
  // The weight check needs the finished line, because it compares id, variant and code with the
  // other lines of the cart. It returns undefined when it has no objection.
  return refuseTooMuchWeight(context, line, choice.weight) ?? addAtBestPrice(context, product, selection, line);
}

function readStock(context: CartContext, { product, variant, code }: ProductChoice, selection: ProductSelection = {}) {
  // Order matters: the recipe and the settled code overwrite what the selection says. For an
  // uncoded unit the empty code thus replaces a scanned one.
  const item = { ...selection, ...readRecipe(product, variant), barcodeCode: code, scannedBarcode: code };
  const variantId = variant ? getVariantKey(variant) : selection.variantId;
  const available = getLineAvailableStock(product, { ...item, variantId }, context.inventory);
  const soldWithoutStock = allowsPosSaleWithoutStock(product, context);
  return { available, soldWithoutStock, isSoldOut: available <= 0 && !soldWithoutStock };
}

/** Asks once per cart whether campaign prices apply. */
function addAtBestPrice(
  context: CartContext,
  product: InventoryProduct,
  selection: ProductSelection,
  line: CartLine,
): CartOutcome {
  const { restaurantMode, campaigns, paymentMethod, campaignDecision } = context;
  // In restaurant mode the list stays empty, so no campaign is offered when a product is added.
  const options = restaurantMode ? [] : listPosPromotionOptions({ campaigns, item: line, paymentMethod });
  const itemDecision = toText(selection.campaignPriceDecision).trim();
  const { shouldPrompt, option } = resolvePromotionPrompt({ options, cartDecision: campaignDecision, itemDecision });
  const [cheapest] = options;
  if (shouldPrompt && cheapest) {
    const productName = product.name || "este producto";
    const decision = cheapest.campaign.id;
    // The cart goes back unchanged, and the selection travels with the question so that code,
    // extras and weight aren't lost when the answer asks for the product again.
    return {
      cart: context.cart,
      prompt: { kind: "campaign-price", product, selection, options, productName, decision },
    };
  }
  return mergeLine(context, option ? applyPromotionToCartLine(line, option) : line);
}

function mergeLine(context: CartContext, added: CartLine): CartOutcome {
  const { seatLabel } = context;
  const line = seatLabel ? describeForKitchen(added, { notes: "", seatLabel }) : added;
  // The new line stores this key. It already contains the campaign part, so getMergeKey later
  // returns it unchanged and the next equal unit finds the line.
  const cartKey = getMergeKey(line);
  const existing = context.cart.find((candidate) => getMergeKey(candidate) === cartKey);
  if (!existing) return acceptIfInStock(context, [...context.cart, { ...line, cartKey }]);
  // Measured against the stock just read, not the figure stored in the older line. With 3
  // available, a line of 2 grows to 3 and a line of 3 is refused.
  if (existing.quantity >= (line.stock ?? 0)) {
    return refuseProduct(context, added, "Límite de stock alcanzado", "Límite de disponibilidad alcanzado");
  }
  const quantity = existing.quantity + 1;
  const available = existing.availableStockSnapshot ?? line.availableStockSnapshot;
  const backorderQuantity = getBackorderQuantity(context, line, quantity, available);
  // The existing line is kept with its price and extras; just the quantity and the backorder
  // change. With a snapshot of 2 and a new quantity of 3, one unit is on backorder if the product
  // sells without stock, otherwise none.
  return acceptIfInStock(context, replaceLine(context.cart, existing, { ...existing, quantity, backorderQuantity }));
}
