import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { getServiceChannel } from "../../../goods/menu/schedulePrices";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { getCatalogProductIdentity } from "../../catalogTokens";
import type { OrderingModes } from "../../orderingModes";
import { countBuyerStep } from "../services/buyerSteps";
import type { ProductSelection, StorefrontProduct } from "../storefrontProps";
import type { TellBuyer } from "../useBuyerNotice";
import { useHourlyPrices } from "../useHourlyPrices";
import { addToCart, describeAddition, lacksVariant, readBuyerCart, setCartQuantity, takeOutOrdered } from "./buyerCart";
import { type KeptCart, keepCart, readKeptCart } from "./keptCart";

export type BuyerCartState = ReturnType<typeof useBuyerCart>;

interface CartSource {
  /**
   * The id of the cart. Each catalog has its own, and so have its prices for other businesses and a restaurant's
   * tables.
   */
  cartId: string;
  products: readonly StorefrontProduct[];
  /** While the store takes no orders, the cart is empty. */
  ordering: Pick<OrderingModes, "isOrderingEnabled" | "offersCart" | "isPending" | "serviceChannel" | "offersFetching">;
  isRestaurant: boolean;
  tell: TellBuyer;
  openProduct: (product: StorefrontProduct) => void;
}

const ADDED_NOTICE_MS = 3_000;
const REFUSED_NOTICE_MS = 8_000;
const REFUSED = { msg: "Este menú no recibe pedidos en este momento.", type: "warning" } as const;

/** Holds the buyer's cart in this catalog. Its lines have the prices and the stock that the page shows. */
export function useBuyerCart(source: CartSource) {
  const { products, cartId } = source;
  const { isOrderingEnabled, offersCart, offersFetching } = source.ordering;
  const [kept, setKept] = useState(() => readKeptCart(cartId));
  const { wishes, promotionCode, isPaidHere, shownSubtotal, payment, sharedDishes, delivery } = kept;
  const isFetched = offersFetching && (kept.isFetched ?? getServiceChannel() === "pickup");
  const serviceChannel = isFetched ? "pickup" : source.ordering.serviceChannel;
  /** The campaigns that have ended, although the catalog still announces them. */
  const [endedCampaigns, setEndedCampaigns] = useState<readonly string[]>([]);
  const wished = useMemo(
    () => wishes.flatMap(({ productId }) => products.find(({ id }) => id === productId) ?? []),
    [wishes, products],
  );
  const hour = useHourlyPrices(...wished);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the prices of dishes depend on the hour
  const cart = useMemo(
    () => readBuyerCart(offersCart ? wishes : [], products, serviceChannel),
    [wishes, products, offersCart, serviceChannel, hour],
  );

  const latest = useRef(source);
  useLayoutEffect(() => {
    latest.current = source;
  });
  const latestCart = useRef(kept);
  // Saves each change at once, because the buyer may be leaving this page for a gateway.
  const change = useCallback((changes: Partial<KeptCart>) => {
    latestCart.current = { ...latestCart.current, ...changes };
    keepCart(latest.current.cartId, latestCart.current);
    setKept(latestCart.current);
  }, []);
  // Guests see their cart before the restaurant has answered whether it takes orders now.
  const hasGoods = cart.lines.length + cart.gone.length > 0;
  const hadGoods = useRef(false);
  const isRefused = source.isRestaurant && !source.ordering.isPending && !isOrderingEnabled;
  useEffect(() => {
    if (isRefused && hadGoods.current) latest.current.tell(REFUSED, REFUSED_NOTICE_MS);
    hadGoods.current = hasGoods;
  }, [isRefused, hasGoods]);
  /**
   * Adds a product. Without a selection, one that offers choices is opened first. The function never changes, because
   * thousands of cards receive it.
   */
  const add = useCallback(
    (product: StorefrontProduct, selection?: ProductSelection, quantity = 1) => {
      const page = latest.current;
      const { isRestaurant } = page;
      // Nobody wants a single gram, so the product opens for the buyer to enter the amount.
      const isWeighedFinely = product.weightUnit === "g";
      const hasChoices = isWeighedFinely || getSelectableVariants(product).length > 0 || product.addons.length > 0;
      if (hasChoices && !selection) return page.openProduct(product);
      const chosen = selection ?? { variantId: "", addonIds: [] };
      if (lacksVariant(product, chosen.variantId)) {
        const missing = isRestaurant
          ? "Selecciona una presentación para agregar este plato o bebida."
          : "Selecciona una variable para agregar este producto.";
        return page.tell({ msg: missing, type: "warning" }, ADDED_NOTICE_MS);
      }
      const { name } = product;
      const goods = { product, selection: chosen, quantity };
      const { wishes: held, added, price } = addToCart(latestCart.current.wishes, page.products, goods);
      change({ wishes: held });
      page.tell(describeAddition({ name, added, wanted: quantity, isRestaurant }), ADDED_NOTICE_MS);
      if (added === 0) return;
      const matter = {
        productId: getCatalogProductIdentity(product),
        productName: name,
        value: price,
        quantity: added,
      };
      countBuyerStep("add_to_cart", matter, { sessionDedupe: false });
    },
    [change],
  );

  return {
    ...cart,
    endedCampaigns,
    endCampaign: (id: string) => setEndedCampaigns((ended) => [...ended, id]),
    isFetched,
    chooseFetching: (wanted: boolean) => change({ isFetched: wanted }),
    /** Where the order goes. Null for one that is fetched, while the guest's address is kept in case they change their mind. */
    delivery: isFetched ? null : delivery,
    changeDelivery: (told: KeptCart["delivery"]) => change({ delivery: told }),
    add,
    promotionCode,
    applyCode: (code: string) => change({ promotionCode: code }),
    isPaidHere,
    shownSubtotal,
    chooseWay: (isPayment: boolean) => change({ isPaidHere: isPayment }),
    /**
     * Continues with the quantities that the cart shows. What the store no longer has is dropped, as the buyer has read
     * there.
     */
    goOn(way: Pick<KeptCart, "isPaidHere" | "shownSubtotal">): void {
      const left = new Map(cart.lines.map(({ cartKey, quantity }) => [cartKey, quantity]));
      const ordered = latestCart.current.wishes.map((wish) => ({ ...wish, quantity: left.get(wish.cartKey) ?? 0 }));
      change({ ...way, wishes: ordered.filter(({ quantity }) => quantity > 0) });
    },
    /** The id of the payment that is open at a gateway. Empty without one. */
    openPaymentId: payment?.sessionId ?? "",
    setQuantity: (cartKey: string, quantity: number) =>
      change({ wishes: setCartQuantity(latestCart.current.wishes, cartKey, quantity) }),
    sharedDishes,
    shareDishes: (cartKeys: readonly string[]) => change({ sharedDishes: cartKeys }),
    clear: () => change({ wishes: [], promotionCode: "", payment: null, sharedDishes: [] }),
    /** Notes that the buyer pays the cart at a gateway. It is kept, because they may come back without having paid. */
    awaitPayment: (sessionId: string) => change({ payment: { sessionId, wishes: latestCart.current.wishes } }),
    /** Forgets a payment that has ended. If it succeeded, the goods that it covered leave the cart. */
    endPayment(sessionId: string, isPaid: boolean): void {
      const { wishes, payment } = latestCart.current;
      if (payment?.sessionId !== sessionId) return;
      const left = { wishes: takeOutOrdered(wishes, payment.wishes), promotionCode: "" };
      change({ ...(isPaid && left), payment: null });
    },
  };
}
