import { buildCartLineKey } from "../../../core/rules/cartLineKey";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import type { ServiceChannel } from "../../../goods/menu/menuData";
import { findProductVariant, getLineUnitPrice, getSelectedAddons } from "../../../goods/menu/productPrices";
import { getAddonKey } from "../../../goods/model/productAddons";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import type { Notification } from "../../../ui/feedback/notification";
import { getMostToOrder } from "../products/detail/productChoice";
import { countOrderableUnits } from "../products/productState";
import type { ProductSelection, StorefrontProduct } from "../storefrontProps";
import type { CatalogCartLine } from "./catalogCartLine";

/**
 * What a buyer has chosen. It contains neither prices nor stock: whenever the catalog changes, the lines of the cart
 * are read from it again.
 */
export interface CartWish extends ProductSelection {
  cartKey: string;
  productId: string;
  /** The name that is shown when the product is gone. */
  name: string;
  quantity: number;
}

interface BuyerCart {
  lines: CatalogCartLine[];
  /** The wishes of which the store has nothing left. */
  gone: CartWish[];
}

interface Goods {
  product: StorefrontProduct;
  variant: ReturnType<typeof findProductVariant>;
  addons: ReturnType<typeof getSelectedAddons>;
}

export function readBuyerCart(
  wishes: readonly CartWish[],
  products: readonly StorefrontProduct[],
  channel?: ServiceChannel,
): BuyerCart {
  if (wishes.length === 0) return { lines: [], gone: [] };
  const free = new Map<string, number>();
  const cart: BuyerCart = { lines: [], gone: [] };
  for (const wish of wishes) {
    const goods = findGoods(wish, products);
    const place = `${wish.productId}|${wish.variantId}`;
    const left = goods ? (free.get(place) ?? countOrderableUnits(goods.product, goods.variant)) : 0;
    const quantity = goods ? Math.min(wish.quantity, left, getMostUnits(goods.product)) : 0;
    free.set(place, left - quantity);
    if (goods && quantity > 0) cart.lines.push(describeLine(wish, goods, { quantity, channel }));
    else cart.gone.push(wish);
  }
  // A line may grow by the units that no other line has taken.
  for (const line of cart.lines) {
    const left = free.get(`${line.id}|${line.variantId}`) ?? 0;
    line.stock = Math.min(line.quantity + left, getMostUnits(line));
  }
  return cart;
}

/**
 * Finds what was chosen. Undefined when the store has changed the product so that a part of the choice is missing,
 * because that would be a different article.
 */
function findGoods(wish: CartWish, products: readonly StorefrontProduct[]): Goods | undefined {
  const product = products.find(({ id }) => id === wish.productId);
  if (!product) return undefined;
  const variant = findProductVariant(product, wish.variantId);
  const addons = getSelectedAddons(product, wish.addonIds);
  const isWhole = !lacksVariant(product, wish.variantId) && addons.length === wish.addonIds.length;
  return isWhole ? { product, variant, addons } : undefined;
}

/** Returns true when the chosen variant no longer exists, or when the product now has variants and none was chosen. */
export const lacksVariant = (product: StorefrontProduct, variantId: string) =>
  findProductVariant(product, variantId) === null && (variantId !== "" || getSelectableVariants(product).length > 0);

const getMostUnits = (product: StorefrontProduct) =>
  canSellWithoutStock(product) ? getMostToOrder(product.weightUnit) : Number.MAX_SAFE_INTEGER;

interface LineTerms {
  quantity: number;
  channel: ServiceChannel | undefined;
}

function describeLine(
  wish: CartWish,
  { product, variant, addons }: Goods,
  { quantity, channel }: LineTerms,
): CatalogCartLine {
  const { cartKey, variantId, addonIds } = wish;
  return {
    ...product,
    cartKey,
    variantId,
    addonIds,
    quantity,
    stock: quantity,
    missing: wish.quantity - quantity,
    image: variant?.image || product.image,
    thumbnail: variant?.image || product.thumbnail,
    price: getLineUnitPrice(product, addons, variant, { channel }),
    variantName: variant?.name ?? "",
    addonNames: addons.map(({ name }) => name),
    addonsSelected: addons,
  };
}

interface AddedUnits {
  wishes: readonly CartWish[];
  /** How many were added. Fewer than requested if there are no more. */
  added: number;
  /** The price of one unit. */
  price: number;
}

/** Adds a product to the cart. The same product with the same choice stays one line. */
export function addToCart(
  wishes: readonly CartWish[],
  products: readonly StorefrontProduct[],
  { product, selection, quantity }: { product: StorefrontProduct; selection: ProductSelection; quantity: number },
): AddedUnits {
  const variantId = findProductVariant(product, selection.variantId) ? selection.variantId : "";
  const addonIds = getSelectedAddons(product, selection.addonIds).map(getAddonKey);
  const cartKey = buildCartLineKey({ id: product.id, variantId, addonIds });
  const before = readBuyerCart(wishes, products).lines.find((line) => line.cartKey === cartKey)?.quantity ?? 0;
  const wanted = before + Math.max(1, Math.floor(quantity) || 1);
  const wish: CartWish = { cartKey, productId: product.id, name: product.name, variantId, addonIds, quantity: wanted };
  const others = wishes.filter((other) => other.cartKey !== cartKey);
  // The lines that are already in the cart get their units before the new ones.
  const line = readBuyerCart([...others, wish], products).lines.find((line) => line.cartKey === cartKey);
  const { quantity: after = 0, price = 0 } = line ?? {};
  if (after <= before) return { wishes, added: 0, price };
  const held = { ...wish, quantity: after };
  const isNew = others.length === wishes.length;
  const kept = wishes.map((other) => (other.cartKey === cartKey ? held : other));
  return { wishes: isNew ? [...kept, held] : kept, added: after - before, price };
}

interface Addition {
  name: string;
  added: number;
  wanted: number;
  isRestaurant: boolean;
}

/** Returns the notice for a buyer who has tapped "add". */
export function describeAddition({ name, added, wanted, isRestaurant }: Addition): Notification {
  const cart = isRestaurant ? "pedido" : "carrito";
  if (added === 0) return { msg: `No hay más unidades disponibles de ${name}.`, type: "warning" };
  if (added < wanted)
    return { msg: `Agregamos ${added} de ${wanted}: no hay más unidades de ${name}.`, type: "warning" };
  return { msg: `${name} agregado al ${cart}` };
}

/** Removes what was ordered. Anything that the buyer has added since then stays. */
export const takeOutOrdered = (wishes: readonly CartWish[], ordered: readonly CartWish[]): readonly CartWish[] =>
  ordered.reduce((left, { cartKey, quantity }) => {
    const held = left.find((wish) => wish.cartKey === cartKey)?.quantity ?? 0;
    return setCartQuantity(left, cartKey, held - quantity);
  }, wishes);

/** Changes a line's quantity. 0 removes the line. */
export function setCartQuantity(wishes: readonly CartWish[], cartKey: string, quantity: number): CartWish[] {
  return wishes.flatMap((wish) => {
    if (wish.cartKey !== cartKey) return wish;
    return quantity > 0 ? { ...wish, quantity } : [];
  });
}
