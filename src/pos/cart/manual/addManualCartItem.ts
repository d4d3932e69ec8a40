/*
 * Turns the typed texts of a manual charge into a cart line and returns either the extended cart
 * or a refusal with its reason. The right to type prices is checked first; then the line is built,
 * and its converted values are checked instead of the raw texts. The functions change no state
 * themselves, so the caller has to apply the outcome.
 */
import { generateShortId } from "../../../core/rules/codes";
import { parseAmount } from "../../../core/rules/money";
import { capitalizeWords } from "../../../core/rules/text";
import { UNLIMITED_STOCK } from "../../../goods/stock/availableStock";
import type { CartLine } from "../../../sales/records/cartLine";
import { mayApproveDiscounts } from "../../sale/posDerived";
import type { PosSettings } from "../../sale/posShell";
import { type CartContext, type CartOutcome, refuse } from "../cartOutcome";
import { sortManualCartItemsLast } from "./manualCartItems";

/** A charge or service that is no product of the shop, as it is typed. */
export interface TypedManualItem {
  name: string;
  cost: string;
  salePrice: string;
  madeToOrder: boolean;
}

/** Whether the profile may type prices. That could replace any discount, so it takes the same right. */
export function mayAddManualItems(settings: PosSettings): boolean {
  return !settings.restaurantMode && mayApproveDiscounts(settings);
}

export function addManualCartItem(context: CartContext, typed: TypedManualItem, settings: PosSettings): CartOutcome {
  if (!mayAddManualItems(settings)) return refuse(context, "Solo administradores pueden crear registros manuales.");
  const line = buildManualCartLine(typed, context);
  // The name was trimmed while the line was built, so one that consists of spaces is empty here
  // and refused too.
  if (!line.name) return refuse(context, "Ingresa el nombre del item manual.");
  // A price that parses to 0 is refused. The cost has no such check, so a charge without a cost is
  // accepted.
  if (!line.price) return refuse(context, "Ingresa el valor total de venta.");
  return { cart: sortManualCartItemsLast([...context.cart, line]) };
}

function buildManualCartLine(typed: TypedManualItem, { customOrdersEnabled }: CartContext): CartLine {
  // The cart key is derived from this id and not from name or price, so two equal charges get
  // separate keys.
  const id = `manual-cart-${generateShortId()}`;
  return {
    id,
    productId: "",
    cartKey: `${id}::manual`,
    name: capitalizeWords(typed.name).trim(),
    price: parseAmount(typed.salePrice),
    cost: parseAmount(typed.cost),
    quantity: 1,
    stock: UNLIMITED_STOCK,
    manual: true,
    manualCartItem: true,
    source: "manual_cart_item",
    categoryName: "Registro manual",
    madeToOrder: customOrdersEnabled && typed.madeToOrder,
  };
}
